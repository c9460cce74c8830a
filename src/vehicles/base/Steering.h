#pragma once

class CPad;

// Where the player's hands hold the wheel or the bars, -1 right to 1 left, from where they were in the frame before.
float SteerByHand(CPad &pad, float input);
