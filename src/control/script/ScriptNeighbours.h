#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CEntity;

// What the script machine asks of modules that are not there yet. Each call stands at its place in the machine already;
// its body joins the module named beside it when that lands.
namespace ScriptNeighbours {

inline void ClearShortCut() {}                    // CGameLogic
inline void SaveGameForPause(int kind) {}         // the save game
inline void RemoveScriptTextures() {}             // CTheScripts::RemoveScriptTextureDictionary
inline void InitMissionHelpers() {}               // MissionCleanUp, UpsideDownCars, StuckCars
inline void ProcessMissionCleanUp() {}            // MissionCleanUp
inline void ProcessMissionHelpers(uint32_t ms) {} // the same three, once a frame

inline void AddToCleanUpList(int32_t handle, int kind) {}                           // MissionCleanUp
inline void TakeOffCleanUpList(int32_t handle, int kind) {}                         // MissionCleanUp
inline void ClearSpaceForMissionEntity(const CVector &position, CEntity *entity) {} // CTheScripts

} // namespace ScriptNeighbours
