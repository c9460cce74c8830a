#include "peds/body/Ped.h"

#include "collision/ColPoint.h"
#include "core/math/General.h"
#include "core/math/Random.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "peds/player/PlayerPed.h"
#include "renderer/scene/Renderer.h"
#include "vehicles/base/Vehicle.h"

#include <cmath>

// From 0 up to, but not including, 1.
static float Draw() { return static_cast<float>(myrand() & 0xFFFF) / 65536.0f; }

CPed::CPed(ePedType type) : m_nPedType(type) {
    m_entityType = ENTITY_TYPE_PED;
    bPointMassResponse = true;
    bKeepsCollisionRecords = true;

    m_fMass = 70.0f;
    m_fTurnMass = 100.0f;
    m_fAirResistance = 0.4f / 70.0f;
    m_fElasticity = 0.05f;

    m_delayedResponseTime = 250 + static_cast<uint32_t>(750.0f * Draw());
    bCuriousAboutEvents = (myrand() & 3) == 0;
    bGetUpWhenSunbatheEnds = Draw() > 0.95f;
    m_nPedMoney = (myrand() & 0xFFFF) % 25;
    if(m_nPedMoney == 23)
        m_nPedMoney = 400; // somebody has to be rich
}

CPed::~CPed() = default;

bool CPed::SetupLighting() { return CRenderer::SetupVehiclePedLights(this); }

void CPed::RemoveLighting(bool reset) { CRenderer::RemoveVehiclePedLights(this, reset); }

bool CPed::CheckIfInTheAir() {
    if(m_bInVehicle)
        return false;
    const CVector &pos = GetPosition();
    CColPoint point;
    CEntity *entity = nullptr;
    if(CWorld::ProcessVerticalLine(pos, pos.z - 1.54f, point, entity, true, true, false, true, false, false, nullptr))
        return false;
    if(m_nPedState == PED_JUMP)
        return true;
    const CVector feet = pos - CVector(0.0f, 0.0f, 1.04f);
    return !CWorld::TestSphereAgainstWorld(feet, 0.15f, this, true, false, false, false, false, false);
}

bool CPed::CanSetPedState() const {
    return m_nPedState != PED_DIE && m_nPedState != PED_DEAD && m_nPedState != PED_CARJACK &&
           m_nPedState != PED_ENTER_CAR && m_nPedState != PED_STEAL_CAR && m_nPedState != PED_ARRESTED;
}

bool CPed::CanPedReturnToState() const {
    return m_nPedState <= PED_STATES_NO_AI && m_nPedState != PED_LOOK_ENTITY && m_nPedState != PED_SNIPER_MODE &&
           m_nPedState != PED_ATTACK && m_nPedState != PED_FIGHT && m_nPedState != PED_AIM_GUN &&
           m_nPedState != PED_STEP_AWAY;
}

bool IsPedPointerValid_NotInWorld(CPed *ped) { return CPools::ms_pPedPool->IsInUse(ped); }

bool IsPedPointerValid(CPed *ped) {
    if(!IsPedPointerValid_NotInWorld(ped))
        return false;
    if(ped->m_bInVehicle)
        return IsVehiclePointerValid(ped->m_pMyVehicle);
    return !ped->m_entryInfoList.IsEmpty() || ped == FindPlayerPed();
}

int CPed::GetLocalDirection(const CVector2D &dir) const {
    const float QUARTER = HALFPI;
    float angle = std::atan2(-dir.x, dir.y) - m_fRotationCur + QUARTER / 2.0f;
    while(angle < 0.0f)
        angle += TWOPI;
    return static_cast<int>(angle / QUARTER) % 4;
}
