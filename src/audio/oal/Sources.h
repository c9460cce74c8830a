#pragma once

#include <AL/al.h>

// All sources are made here: recordings that run at another rate than the sound card keep their treble, and get no
// hiss on top of it. False: the library has not so many, and made none.
bool MakeSources(int count, ALuint *sources);
