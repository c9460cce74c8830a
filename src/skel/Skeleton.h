#pragma once

// The event layer between the game and the machine. Names of the platform stay below it.

// Milliseconds since some moment in the past; never jumps back.
double RsTimer();
