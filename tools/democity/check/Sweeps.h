#pragma once

#include "check/Readers.h"

namespace democity {

// Sends somebody along every way of people, and a car and a coach along every lane: nothing may stand there.
void SweepWays(const ReadFolder &folder, const std::map<std::string, ReadCollision> &collisions);

// Draws all ways over a map of so many metres: of people yellow, their crossings red, of cars blue, of boats white.
void DrawWays(const ReadFolder &folder, Image &map, Vec2 middle, float width);

} // namespace democity
