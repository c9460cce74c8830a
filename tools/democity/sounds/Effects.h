#pragma once

#include "audio/Samples.h"
#include "sounds/Synth.h"

namespace democity {

int NumTakes(eSample sample);
Wave MakeEffect(eSample sample, int take);

} // namespace democity
