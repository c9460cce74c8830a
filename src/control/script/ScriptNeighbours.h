#pragma once

// What the script machine asks of modules that are not there yet. Each call stands at its place in the machine already;
// its body joins the module named beside it when that lands.
namespace ScriptNeighbours {

inline void SaveGameForPause(int kind) {} // the save game

} // namespace ScriptNeighbours
