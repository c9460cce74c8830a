#include "weapons/shots/BulletInfo.h"

#include "collision/Collision.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Stats.h"
#include "core/world/World.h"
#include "entities/Entity.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/air/Heli.h"
#include "weapons/Weapon.h"
#include "weapons/WeaponInfo.h"
#include "weapons/WeaponTraits.h"
#include "weapons/shots/Round.h"

#include <algorithm>
#include <array>

CBulletInfo gaBulletInfo[NUM_BULLETS];
bool bPlayerSniperBullet;
CVector PlayerSniperBulletStart(0.0f, 0.0f, 0.0f);
CVector PlayerSniperBulletEnd(0.0f, 0.0f, 0.0f);

void CBulletInfo::Initialise() {
    kx7_debug("[DBG]: Initialising CBulletInfo...\n");
    std::ranges::fill(gaBulletInfo, CBulletInfo());
    bPlayerSniperBullet = false;
    kx7_debug("[DBG]: CBulletInfo ready\n");
}

void CBulletInfo::Shutdown() {
    kx7_debug("[DBG]: Shutting down CBulletInfo...\n");
    kx7_debug("[DBG]: CBulletInfo shut down\n");
}

bool CBulletInfo::AddBullet(CEntity *source, eWeaponType type, const CVector &position, const CVector &speed) {
    const uint32_t LIFE_TIME = 1000; // ms
    CBulletInfo *bullet = std::ranges::find(gaBulletInfo, false, &CBulletInfo::m_bInUse);
    if(bullet == std::end(gaBulletInfo))
        return false;
    bullet->m_eWeaponType = type;
    SetReference(bullet->m_pSource, source);
    bullet->m_nTimer = Now() + LIFE_TIME;
    bullet->m_bInUse = true;
    bullet->m_vecPosition = position;
    bullet->m_vecSpeed = speed;
    bullet->m_nDamage = static_cast<int16_t>(CWeaponInfo::GetWeaponInfo(type)->m_nDamage);
    return true;
}

static void Move(CBulletInfo &bullet) {
    const CVector start = bullet.m_vecPosition;
    CVector end = start + bullet.m_vecSpeed * (0.5f * CTimer::ms_fTimeStep);
    if(!IsOnMap(end)) {
        bullet.m_bInUse = false;
        return;
    }
    const CRound round = { bullet.m_pSource, bullet.m_eWeaponType, static_cast<float>(bullet.m_nDamage), start, end };
    const CHit hit = CWeapon::ProcessLineOfSight(round);
    if(hit.entity) {
        end = hit.point.point;
        bullet.m_bInUse = false;
        if(CWeapon::DoBulletImpact(round, hit) && bullet.m_pSource && bullet.m_pSource == FindPlayerPed())
            CStats::BulletsThatHit++;
    }
    if(GetWeaponTraits(bullet.m_eWeaponType).shot == SHOT_SNIPER) {
        bPlayerSniperBullet = true;
        PlayerSniperBulletStart = start;
        PlayerSniperBulletEnd = end;
        CHeli::TestSniperCollision(&start, &end);
    }
    bullet.m_vecPosition = end;
}

void CBulletInfo::Update() {
    bPlayerSniperBullet = false;
    for(CBulletInfo &bullet : gaBulletInfo) {
        if(!bullet.m_bInUse)
            continue;
        const bool isOver = Now() > bullet.m_nTimer; // it still moves in this frame
        Move(bullet);
        bullet.m_bInUse &= !isOver;
        if(!bullet.m_bInUse)
            SetReference(bullet.m_pSource, nullptr);
    }
}

bool CBulletInfo::TestForSniperBullet(float x1, float x2, float y1, float y2, float z1, float z2) {
    const CBox box = { CVector(x1, y1, z1), CVector(x2, y2, z2) };
    return bPlayerSniperBullet &&
           CCollision::TestLineBox(CColLine(PlayerSniperBulletStart, PlayerSniperBulletEnd), box);
}
