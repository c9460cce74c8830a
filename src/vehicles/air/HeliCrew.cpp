// What its crew does: light, gun, and men on ropes.

#include "audio/RzAudio.h"
#include "audio/Sounds.h"
#include "control/replay/Replay.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Wanted.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "core/world/ZoneCull.h"
#include "modelinfo/ModelIndices.h"
#include "peds/body/PedSpeech.h"
#include "peds/kinds/CopPed.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/Population.h"
#include "renderer/moving/Ropes.h"
#include "vehicles/air/Heli.h"
#include "weapons/FiringRate.h"
#include "weapons/Weapon.h"

#include <algorithm>
#include <array>
#include <cmath>

// ---------------------------------------------------------------- the search light

// The spot follows the player some seconds late, but is ahead of him when he goes straight.
void CHeli::PointSearchLight() {
    const uint32_t SECOND = 1000; // ms
    const bool isOff = m_status == HELI_STATUS_FLY_AWAY || m_heliKind == HELI_FLY_BY ||
                       (CCullZones::CurrentFlags_Player & CULLZONE_ROOFED);
    if(isOff) {
        m_searchLightIntensity = 0.0f;
        return;
    }
    const CVector player = FindPlayerCoors();
    const int delay = std::min<int>(m_heliIndex, NUM_SEARCH_LIGHT_SAMPLES - 3) + 2; // s
    while(Now() - m_lightTrailTime > SECOND) {
        std::copy_backward(m_lightTrailX, std::end(m_lightTrailX) - 1, std::end(m_lightTrailX));
        std::copy_backward(m_lightTrailY, std::end(m_lightTrailY) - 1, std::end(m_lightTrailY));
        const CVector ahead = FindPlayerSpeed() * (50.0f * static_cast<float>(delay));
        m_lightTrailX[0] = player.x + ahead.x;
        m_lightTrailY[0] = player.y + ahead.y;
        m_lightTrailTime += SECOND;
    }
    const float part = static_cast<float>(Now() - m_lightTrailTime) / SECOND;
    m_searchLightX = m_lightTrailX[delay] * (1.0f - part) + m_lightTrailX[delay - 1] * part;
    m_searchLightY = m_lightTrailY[delay] * (1.0f - part) + m_lightTrailY[delay - 1] * part;

    const float FULL = 40.0f, NONE = 60.0f, BRIGHT = 0.9f, RADIUS = 7.0f; // m
    const CVector2D spot(m_searchLightX, m_searchLightY);
    const float reach = (spot - CVector2D(GetPosition())).Magnitude();
    m_searchLightIntensity = std::clamp((NONE - reach) / (NONE - FULL), 0.0f, 1.0f);
    if(m_searchLightIntensity < BRIGHT || (spot - CVector2D(player)).Magnitude() >= RADIUS)
        m_shootTimer = Now();
    else if(Now() > m_nextShoutTime) {
        RzAudio.PlayOneShot(m_audioEntityId, SPEECH_ORDERS_FROM_HELI, 0.0f);
        m_nextShoutTime = Now() + 4500 + (myrand() & 0xFFF);
    }
    if(!CReplay::IsPlayingBack())
        ShootAtPlayer();
}

// ---------------------------------------------------------------- the gun

// How long he must be in the light before it fires.
static uint32_t GetPatience(eHeliKind kind, const CWanted *wanted) {
    const uint32_t intervals[] = { 10000, 5000, 3500, 2000 }, NEVER = 999999; // ms, from three stars on
    const int FIRST_LEVEL = 3;
    const int level = wanted ? wanted->m_nWantedLevel - FIRST_LEVEL : -1;
    uint32_t patience = kind != HELI_RANDOM                                            ? 1500
                        : level >= 0 && level < static_cast<int>(std::size(intervals)) ? intervals[level]
                                                                                       : NEVER;
    if(CCullZones::CurrentFlags_Player & CULLZONE_NO_POLICE)
        patience /= 2;
    return patience;
}

void CHeli::ShootAtPlayer() {
    const uint32_t BETWEEN_SHOTS = 200; // ms
    const CPlayerPed *player = FindPlayerPed();
    const CWanted *wanted = player ? player->m_pWanted : nullptr;
    if(!wanted || wanted->m_bIgnoredByCops || wanted->m_bIgnoredByEveryone)
        m_shootTimer = Now();
    const uint32_t start = m_shootTimer + GetPatience(m_heliKind, wanted);
    if(CTimer::m_snPreviousTimeInMilliseconds < start && start <= Now()) {
        if(SeesPlayer()) {
            if(m_status == HELI_STATUS_HOVER_AROUND)
                m_status = HELI_STATUS_HOVER;
        } else {
            m_shootTimer = Now();
            if(m_status == HELI_STATUS_HOVER)
                m_status = HELI_STATUS_HOVER_AROUND;
            return;
        }
    }
    if(Now() >= start && Now() > m_lastShotTime + BETWEEN_SHOTS) {
        FireOneRound();
        m_lastShotTime = GetTimeOfShot(m_lastShotTime + BETWEEN_SHOTS);
    }
}

void CHeli::FireOneRound() {
    const float MUZZLE = 3.0f; // m
    const int DAMAGE = 20;
    const CVector player = FindPlayerCoors();
    CVector direction = player - GetPosition();
    direction.Normalise();
    const auto spread = [] { return CGeneral::GetRandomNumberInRange(-2.56f, 2.56f); };
    CVector start = GetPosition() + direction * MUZZLE;
    const float aside = spread(), along = spread();
    CVector end = player + CVector(aside, along, 0.0f);
    // Its own body stands in no way, nor does the next one of the police.
    ms_isFiring = true;
    bRespondsToCollision = false;
    FireOneInstantHitRound(&start, &end, DAMAGE);
    bRespondsToCollision = true;
    ms_isFiring = false;
    RzAudio.PlayOneShot(m_audioEntityId, SOUND_SHOT, 0.0f);
}

// ---------------------------------------------------------------- men on ropes

static const CVector ropeOffsets[NUM_HELI_ROPES] = {
    { -1.2f, -1.0f, -0.5f }, { 1.2f, -1.0f, -0.5f }, { -1.2f, 1.0f, -0.5f }, { 1.2f, 1.0f, -0.5f }
};

CVector CHeli::FindSwatPositionRelativeToHeli(int rope) {
    return rope >= 0 && rope < NUM_HELI_ROPES ? ropeOffsets[rope] : ZERO_VECTOR;
}

static uintptr_t GetRopeId(const CHeli &heli, int rope) { return heli.GetEffectId() + static_cast<uintptr_t>(rope); }

bool CHeli::SendDownSwat() {
    const float NEAR = 50.0f, SAME_HEIGHT = 2.5f, SLOW = 0.1f; // m, m, m in a step: nobody is dragged through the town
    const uint8_t ROPE_TIME = 255;
    const CVector player = FindPlayerCoors();
    if(m_swatLeft == 0 || m_vecMoveSpeed.Magnitude2D() > SLOW || !CStreaming::IsLoaded(MODEL_SWAT) ||
       !CTimer::HappensIn(128) || (player - GetPosition()).Magnitude() >= NEAR)
        return false;
    const int rope = m_swatLeft - 1;
    const CVector top = GetMatrix() * ropeOffsets[rope];
    bool isFound = false;
    const float ground = CWorld::FindGroundZFor3DCoord(top.x, top.y, top.z, &isFound);
    if(!isFound || std::fabs(ground - player.z) >= SAME_HEIGHT || !CRopes::RegisterRope(GetRopeId(*this, rope), top))
        return false;
    CCopPed *swat = static_cast<CCopPed *>(CPopulation::AddPed(PEDTYPE_COP, COPTYPE_ROPE_SWAT, top));
    if(!swat)
        return false;
    swat->HangOnRope(GetRopeId(*this, rope), this);
    m_swatLeft--;
    m_ropeCountdown[rope] = ROPE_TIME;
    return true;
}

void CHeli::HoldRopes() {
    for(int i = 0; i < NUM_HELI_ROPES; i++) {
        uint8_t &countdown = m_ropeCountdown[i];
        if(countdown == 0)
            continue;
        countdown -= std::min<uint32_t>(countdown, CTimer::GetEffectFrames());
        CRopes::RegisterRope(GetRopeId(*this, i), GetMatrix() * ropeOffsets[i]);
        if(countdown > 0)
            continue;
        // Thrown off, each to its side.
        const CVector &offset = ropeOffsets[i];
        const CVector away(std::copysign(0.06f, offset.x), std::copysign(0.05f, offset.y), -0.025f);
        CRopes::SetSpeedOfTopNode(GetRopeId(*this, i), Multiply3x3(GetMatrix(), away));
    }
}
