#pragma once

#include "check/Readers.h"

namespace democity {

// Every point of a path must lie on firm ground with nothing above it, or on deep water for boats.
void CheckWays(const ReadFolder &folder, const std::map<std::string, ReadCollision> &collisions);

} // namespace democity
