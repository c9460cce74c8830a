#pragma once

#include <optional>

class CPlayerPed;

// Whoever runs away from what he shoots at cannot point an arm at it: he turns to face it and runs backwards. The
// heading in which he runs; nothing while he runs as always.
std::optional<float> FindWayOfBackwardRun(const CPlayerPed &player);
