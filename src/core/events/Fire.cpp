#include "core/events/Fire.h"

#include "core/game/Timer.h"
#include "core/math/General.h"
#include "entities/Entity.h"
#include "peds/body/Ped.h"
#include "peds/body/PedStates.h"
#include "renderer/effects/Particle.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <array>

CFireManager gFireManager;

// ---------------------------------------------------------------- a fire ends

static void GetOverFire(CPed &ped) {
    ped.m_pFire = nullptr;
    if(!ped.CanSetPedState() || ped.m_nPedState == PED_FALL || ped.m_nPedState == PED_DRIVING)
        return;
    ped.SetIdle();
    if(!ped.IsPlayer())
        ped.SetWaitState(WAITSTATE_FINISH_FLEE); // and walks on after that
}

void CFire::Extinguish() {
    if(!m_bActive)
        return;
    if(!m_bScript)
        gFireManager.m_nTotalFires--;
    m_bActive = false;
    m_nExtinguishTime = 0;
    CEntity *target = m_pTarget;
    SetReference(m_pTarget, nullptr);
    SetReference(m_pSource, nullptr);
    if(target && target->IsVehicle() && static_cast<CVehicle *>(target)->m_pCarFire == this)
        static_cast<CVehicle *>(target)->m_pCarFire = nullptr;
    else if(target && target->IsPed() && static_cast<CPed *>(target)->m_pFire == this)
        GetOverFire(*static_cast<CPed *>(target));
}

static bool IsNear(const CFire &fire, const CVector &position, float radius) {
    return fire.m_bActive && (fire.m_vecPosition - position).MagnitudeSqr() < radius * radius;
}

void CFireManager::ExtinguishPoint(const CVector &position, float radius) {
    for(CFire &fire : m_aFires)
        if(IsNear(fire, position, radius))
            fire.Extinguish();
}

bool CFireManager::ExtinguishPointWithWater(const CVector &position, float radius) {
    CFire *fire = std::ranges::find_if(m_aFires, [&](const CFire &f) { return IsNear(f, position, radius); });
    if(fire == std::end(m_aFires))
        return false;
    fire->m_fIntensity -= 0.012f * CTimer::ms_fTimeStep;
    for(const auto &[speed, size] : { std::pair{ 0.2f, 0.5f }, { 0.1f, 0.8f } }) {
        if(CTimer::GetEffectFrames() == 0)
            break;
        const float x = CGeneral::Draw() - 0.5f, y = CGeneral::Draw() - 0.5f;
        CParticle::AddParticle(PARTICLE_STEAM, fire->m_vecPosition + CVector(x, y, 0.0f), CVector(0.0f, 0.0f, speed),
                               { .size = size });
    }
    if(fire->m_fIntensity < 0.0f)
        fire->Extinguish();
    return true;
}

// ---------------------------------------------------------------- fires of scripts

static bool IsFire(int32_t index) { return index >= 0 && index < NUM_FIRES; }

bool CFireManager::IsScriptFireExtinguish(int32_t index) const { return !IsFire(index) || !m_aFires[index].m_bActive; }

void CFireManager::RemoveScriptFire(int32_t index) {
    if(!IsFire(index) || !m_aFires[index].m_bScript)
        return;
    m_aFires[index].Extinguish();
    m_aFires[index].m_bScript = false;
}

void CFireManager::RemoveAllScriptFires() {
    for(int32_t i = 0; i < NUM_FIRES; i++)
        RemoveScriptFire(i);
}

void CFireManager::SetScriptFireAudio(int32_t index, bool on) {
    if(IsFire(index))
        m_aFires[index].m_bAudio = on;
}

// ---------------------------------------------------------------- questions

CFire *CFireManager::FindNearestFire(const CVector &position, float *distance) {
    CFire *nearest = nullptr;
    *distance = 999999.0f;
    for(CFire &fire : m_aFires) {
        const float d = (fire.m_vecPosition - position).Magnitude2D();
        if(!fire.m_bActive || fire.m_bScript || d >= *distance)
            continue;
        *distance = d;
        nearest = &fire;
    }
    return nearest;
}

CFire *CFireManager::FindFurthestFire_NeverMindFireMen(const CVector &position, float minRange, float maxRange) {
    CFire *furthest = nullptr;
    float distance = minRange;
    for(CFire &fire : m_aFires) {
        const float d = (fire.m_vecPosition - position).Magnitude2D();
        if(!fire.m_bActive || fire.m_bScript || d <= distance || d >= maxRange)
            continue;
        distance = d;
        furthest = &fire;
    }
    return furthest;
}
