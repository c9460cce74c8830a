#pragma once

class CAutomobile;

// What cars ask of modules that are not there yet. Each call stands at its place already; its body joins the module
// named beside it when that lands.
namespace CarNeighbours {

inline void RegisterCarBlownUpByPlayer(CAutomobile *car) {} // CKillFrenzy
inline void TakeRemoteControlledCarFromPlayer() {}          // CRemote

} // namespace CarNeighbours
