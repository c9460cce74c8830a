#pragma once

// How hard things fall, in metres per time step, each time step.
const float GRAVITY = 0.008f;
