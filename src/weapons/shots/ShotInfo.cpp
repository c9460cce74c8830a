#include "weapons/shots/ShotInfo.h"

#include "core/debug/Debug.h"
#include "core/events/Fire.h"
#include "core/game/Timer.h"
#include "core/math/Random.h"
#include "core/world/World.h"
#include "peds/body/Ped.h"
#include "weapons/WeaponInfo.h"

#include <algorithm>
#include <array>
#include <cmath>

CShotInfo gaShotInfo[NUM_SHOTS];
float CShotInfo::ms_afRandTable[NUM_SHOT_RANDOMS];

void CShotInfo::Initialise() {
    kx7_debug("[DBG]: Initialising CShotInfo...\n");
    std::ranges::fill(gaShotInfo, CShotInfo());
    for(int i = 0; i < NUM_SHOT_RANDOMS; i++)
        ms_afRandTable[i] = -0.05f + 0.005f * static_cast<float>(i);
    kx7_debug("[DBG]: CShotInfo ready\n");
}

void CShotInfo::Shutdown() {
    kx7_debug("[DBG]: Shutting down CShotInfo...\n");
    kx7_debug("[DBG]: CShotInfo shut down\n");
}

static float GetRandom() { return CShotInfo::ms_afRandTable[(myrand() & 0xFFFF) % NUM_SHOT_RANDOMS]; }

bool CShotInfo::AddShot(CEntity *source, eWeaponType type, const CVector &start, const CVector &end) {
    CShotInfo *shot = std::ranges::find(gaShotInfo, false, &CShotInfo::m_inUse);
    if(shot == std::end(gaShotInfo))
        return false;
    const CWeaponInfo &info = *CWeaponInfo::GetWeaponInfo(type);
    CVector direction = end - start;
    if(info.m_fSpread != 0.0f) {
        direction.x += GetRandom() * info.m_fSpread;
        direction.y += GetRandom() * info.m_fSpread;
        direction.z += GetRandom();
    }
    direction.Normalise();
    const float speed = info.m_fSpeed + (info.m_nFlags & WEAPONFLAG_SHOT_RANDOM_SPEED ? GetRandom() : 0.0f);

    shot->m_weapon = type;
    shot->m_startPos = start;
    shot->m_areaAffected = direction * speed;
    shot->m_radius = info.m_fRadius;
    SetReference(shot->m_sourceEntity, source);
    shot->m_timeout = static_cast<float>(Now()) + info.m_fLifespan;
    shot->m_inUse = true;
    return true;
}

// ---------------------------------------------------------------- their way

static void Move(CShotInfo &shot) {
    const uint32_t flags = CWeaponInfo::GetWeaponInfo(shot.m_weapon)->m_nFlags;
    if(flags & WEAPONFLAG_SHOT_SLOWS_DOWN)
        shot.m_areaAffected *= std::pow(0.96f, CTimer::ms_fTimeStep);
    if(flags & WEAPONFLAG_SHOT_GROWS)
        shot.m_radius += 0.075f * CTimer::ms_fTimeStep;
    shot.m_startPos += shot.m_areaAffected * CTimer::ms_fTimeStep;
}

// Only those whom the shooter has near himself are looked at.
static void BurnPeds(const CShotInfo &shot) {
    const int PANIC = 10000; // ms
    if(!shot.m_sourceEntity || !KX7_CHECK(shot.m_sourceEntity->IsPed()))
        return;
    const CPed &shooter = *static_cast<CPed *>(shot.m_sourceEntity);
    const float reachSqr = std::max(shot.m_radius, 1.0f);
    for(int i = 0; i < shooter.m_numNearPeds && i < NUM_NEAR_PEDS; i++) {
        CPed *ped = shooter.m_nearPeds[i];
        if(!IsPedPointerValid(ped) || !ped->IsPedInControl() || ped->bFireProof ||
           (ped->GetPosition() - shot.m_startPos).MagnitudeSqr() >= reachSqr)
            continue;
        if(!ped->IsPlayer()) {
            ped->SetFlee(shot.m_sourceEntity, PANIC);
            ped->SetMoveState(PEDMOVE_SPRINT);
        }
        gFireManager.StartFire(ped, shot.m_sourceEntity, 0.8f, true);
    }
}

void CShotInfo::Update() {
    const float CAR_REACH = 4.0f;  // m
    const uint32_t CARS_EVERY = 4; // frames
    for(uint32_t i = 0; i < NUM_SHOTS; i++) {
        CShotInfo &shot = gaShotInfo[i];
        if(!shot.m_inUse)
            continue;
        Move(shot);
        BurnPeds(shot);
        if(CTimer::IsTurn(i, CARS_EVERY)) {
            const CVector &p = shot.m_startPos;
            CWorld::SetCarsOnFire(p.x, p.y, p.z, CAR_REACH, shot.m_sourceEntity);
        }
        if(static_cast<float>(Now()) > shot.m_timeout) {
            SetReference(shot.m_sourceEntity, nullptr);
            shot.m_inUse = false;
        }
    }
}
