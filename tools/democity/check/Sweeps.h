#pragma once

#include "check/Readers.h"

namespace democity {

// Sends somebody along every way of people, and a car and a coach along every lane: nothing may stand there.
void SweepWays(const ReadFolder &folder, const std::map<std::string, ReadCollision> &collisions);

} // namespace democity
