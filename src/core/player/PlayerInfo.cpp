#include "core/player/PlayerInfo.h"

#include "control/replay/Replay.h"
#include "core/camera/Camera.h"
#include "core/world/World.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"

static const CPlayerInfo &PlayerInFocus() { return CWorld::Players[CWorld::PlayerInFocus]; }

static CVehicle *VehicleOf(const CPlayerPed *ped) { return ped && ped->m_bInVehicle ? ped->m_pMyVehicle : nullptr; }

CVector CPlayerInfo::GetPos() const {
    if(!m_pPed)
        return TheCamera.GetPosition();
    const CVehicle *vehicle = VehicleOf(m_pPed);
    return vehicle ? vehicle->GetPosition() : m_pPed->GetPosition();
}

CPlayerPed *FindPlayerPed() { return PlayerInFocus().m_pPed; }

CVehicle *FindPlayerVehicle() { return VehicleOf(FindPlayerPed()); }

CVehicle *FindPlayerTrain() {
    CVehicle *vehicle = FindPlayerVehicle();
    return vehicle && vehicle->IsTrain() ? vehicle : nullptr;
}

CEntity *FindPlayerEntity() {
    if(CVehicle *vehicle = FindPlayerVehicle())
        return vehicle;
    return FindPlayerPed();
}

bool IsPlayerOrHisVehicle(const CEntity *entity) {
    return entity && (entity == FindPlayerPed() || entity == FindPlayerVehicle());
}

CVector FindPlayerCoors() { return CReplay::IsPlayingBack() ? TheCamera.GetPosition() : PlayerInFocus().GetPos(); }

const CVector &FindPlayerSpeed() {
    static const CVector standing(0.0f, 0.0f, 0.0f);
    const CPhysical *body = static_cast<CPhysical *>(FindPlayerEntity());
    return body && !CReplay::IsPlayingBack() ? body->m_vecMoveSpeed : standing;
}

CVector FindPlayerCentreOfWorld(int player) {
    if(CReplay::IsPlayingBack())
        return TheCamera.GetPosition();
    const CPlayerInfo &info = CWorld::Players[player];
    return info.m_pRemoteVehicle ? info.m_pRemoteVehicle->GetPosition() : info.GetPos();
}

CVector FindPlayerCentreOfWorld_NoSniperShift() { return FindPlayerCentreOfWorld(CWorld::PlayerInFocus); }

float FindPlayerHeading() {
    if(const CVehicle *toy = PlayerInFocus().m_pRemoteVehicle)
        return toy->GetHeading();
    const CEntity *body = FindPlayerEntity();
    return body ? body->GetHeading() : 0.0f;
}
