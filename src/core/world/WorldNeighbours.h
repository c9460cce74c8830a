#pragma once

#include "core/math/Vector.h"
#include "core/math/Vector2D.h"
#include "weapons/WeaponType.h"

class CEntity;
class CParticleObject;
class CPed;
class CPhysical;
class CPlayerInfo;
class CVehicle;

// What the moving world asks of modules that are not there yet. Each call stands at its place already; its body joins
// the module named beside it when that lands.
namespace WorldNeighbours {

// --- CPed
inline void KillPedWithCar(CPed *ped, CVehicle *car, float impulse) {}
inline void InflictDamage(CPed *ped, CEntity *culprit, eWeaponType weapon, float damage, int direction) {}
inline void SetFall(CPed *ped, int ms, int animation) {}
inline void SetFlee(CPed *ped, const CVector2D &from, int ms) {}
inline void ClearFollowPath(CPed *ped) {}
inline void SetIdle(CPed *ped) {}
inline void ClearObjective(CPed *ped) {} // SetObjective(OBJECTIVE_NONE)
inline void ClearPursuit(CPed *cop) {}   // CCopPed
inline void EnterCar(CPed *ped) {}
inline void ExitCar(CPed *ped) {}
inline void BeingDraggedFromCar(CPed *ped) {}
inline void QuitEnteringCar(CPed *ped) {}
inline void SetPedPositionInCar(CPed *ped) {}
inline void PositionAttachedPed(CPed *ped) {}
inline void RegisterThreatWithGangPeds(CPed *ped, CPed *culprit) {}

// --- CVehicle, CCarCtrl
inline void InflictDamage(CVehicle *vehicle, CEntity *culprit, eWeaponType weapon, float damage) {}
inline void ExtinguishCarFire(CVehicle *vehicle) {}
inline void SwitchVehicleToRealPhysics(CVehicle *vehicle) {}
inline void RemoveFromInterestingVehicleList(CVehicle *vehicle) {}

// --- Pickups
inline void RemoveUnnecessaryPickups(const CVector &centre, float radius) {} // CPickups
inline void DropMoney(const CVector &position) {} // CPickups::CreateSomeMoney(position, myrand() % 100)

// --- The rest of the frame
inline void ProcessPlayer(CPlayerInfo *player) {} // CPlayerInfo::Process
inline void DeleteCutsceneData() {}               // CCutsceneMgr

// --- Effects
inline void RegisterSplash(CParticleObject *emitter) {} // ScreenDroplets

} // namespace WorldNeighbours
