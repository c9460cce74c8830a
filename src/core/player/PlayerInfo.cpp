#include "core/player/PlayerInfo.h"

#include "control/replay/Replay.h"
#include "control/traffic/CarCtrl.h"
#include "core/camera/Camera.h"
#include "core/world/World.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"

#include <cstring>

CPlayerInfo CWorld::Players[NUM_PLAYERS];
uint8_t CWorld::PlayerInFocus;

void CPlayerInfo::Clear() {
    if(m_pMarkedVehicle)
        m_pMarkedVehicle->bUsesPlayerColModel = false;
    SetReference(m_pMarkedVehicle, nullptr);
    SetReference(m_pRemoteVehicle, nullptr);
    SetReference(m_pSolicitingPed, nullptr);
    SetReference(m_pPed, nullptr);

    CPlayerInfo fresh;
    fresh.m_ColModel = m_ColModel;
    memcpy(fresh.m_aSavedBytes, m_aSavedBytes, sizeof(m_aSavedBytes));
    fresh.m_nPedFleeTime = m_nPedFleeTime;
    memcpy(fresh.m_aSkinName, m_aSkinName, sizeof(m_aSkinName));
    fresh.m_pSkinTexture = m_pSkinTexture;
    *this = fresh;
}

CVector CPlayerInfo::GetPos() const {
    if(!m_pPed)
        return TheCamera.GetPosition();
    const CVehicle *vehicle = m_pPed->GetVehicle();
    return vehicle ? vehicle->GetPosition() : m_pPed->GetPosition();
}

CPlayerInfo &FindPlayerInfo() { return CWorld::Players[CWorld::PlayerInFocus]; }
CPlayerPed *FindPlayerPed() { return FindPlayerInfo().m_pPed; }

CVehicle *FindPlayerVehicle() {
    const CPlayerPed *ped = FindPlayerPed();
    return ped ? ped->GetVehicle() : nullptr;
}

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

CVector FindPlayerCoors() { return CReplay::IsPlayingBack() ? TheCamera.GetPosition() : FindPlayerInfo().GetPos(); }

const CVector &FindPlayerSpeed() {
    static const CVector standing(0.0f, 0.0f, 0.0f);
    const CPhysical *body = static_cast<CPhysical *>(FindPlayerEntity());
    return body && !CReplay::IsPlayingBack() ? body->m_vecMoveSpeed : standing;
}

CVector FindPlayerCentreOfWorld(int player) {
    if(CReplay::IsPlayingBack() || CCarCtrl::bCarsGeneratedAroundCamera || TheCamera.IsFlying())
        return TheCamera.GetPosition();
    const CPlayerInfo &info = CWorld::Players[player];
    return info.m_pRemoteVehicle ? info.m_pRemoteVehicle->GetPosition() : info.GetPos();
}

CVector FindPlayerCentreOfWorld() { return FindPlayerCentreOfWorld(CWorld::PlayerInFocus); }
CVector FindPlayerCentreOfWorld_NoSniperShift() { return FindPlayerCentreOfWorld(); }

float FindPlayerHeading() {
    if(const CVehicle *toy = FindPlayerInfo().m_pRemoteVehicle)
        return toy->GetHeading();
    const CEntity *body = FindPlayerEntity();
    return body ? body->GetHeading() : 0.0f;
}
