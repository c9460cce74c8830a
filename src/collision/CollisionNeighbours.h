#pragma once

class CRect;

// What collision asks of modules that are not there yet. Each call stands at its place already; its body joins the
// module named beside it when that lands.
namespace CollisionNeighbours {

inline bool IsMissionEntityInside(const CRect &area) { return false; } // CTheScripts::MissionCleanUp, see IsWanted()

} // namespace CollisionNeighbours
