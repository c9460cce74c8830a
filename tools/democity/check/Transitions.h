#pragma once
#include "check/Riders.h"

namespace democity {

// Motions that the game plays one after the other without a blend: the next begins in the pose in which the last ended.
void CheckTransitions(const Riders &riders);

} // namespace democity
