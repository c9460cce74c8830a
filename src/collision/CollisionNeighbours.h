#pragma once

class CRect;

// What collision asks of modules that are not there yet. Each call stands at its place already; its body joins the module
// named beside it when that lands.
namespace CollisionNeighbours {

inline bool IsStreamingDisabled() { return false; }                    // CStreaming::ms_disableStreaming
inline void RequestModel(int streamId, int flags) {}                   // CStreaming::RequestModel
inline void RemoveModel(int streamId) {}                               // CStreaming::RemoveModel
inline void LoadAllRequestedModels(bool priorityOnly) {}               // CStreaming::LoadAllRequestedModels
inline bool IsLoaded(int streamId) { return true; }                    // CStreaming::ms_aInfoForModel: state loaded
inline bool IsKept(int streamId) { return false; }                     // the same: flag keep or mission
inline void ShowMessageScreen(const char *key) {}                      // FrontEndMenuManager.MessageScreen(key, false)
inline void ShowIslandScreen(const char *levelKey) {}                  // LoadingIslandScreen
inline bool IsMissionEntityInside(const CRect &area) { return false; } // CTheScripts::MissionCleanUp, see IsWanted()

} // namespace CollisionNeighbours
