#pragma once

// What a frame of the game asks of modules that are not there yet. Each call stands at its place in CGame::Process
// already; its body joins the functions named beside it when they land.
namespace GameNeighbours {

inline void UpdateSceneEdit() {}    // CSceneEdit::Update
inline void UpdateReplay() {}       // CReplay::Update

} // namespace GameNeighbours
