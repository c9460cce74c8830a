#include "extras/scenes/WeaponScenes.h"

#include "core/debug/Debug.h"
#include "core/debug/DebugPicture.h"
#include "core/events/Fire.h"
#include "core/game/Timer.h"
#include "core/world/World.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/scenes/BeforeCamera.h"
#include "modelinfo/ModelIndices.h"
#include "objects/Object.h"
#include "peds/kinds/CivilianPed.h"
#include "renderer/effects/BulletTraces.h"
#include "weapons/Weapon.h"
#include "weapons/WeaponInfo.h"
#include "weapons/shots/Explosion.h"
#include "weapons/shots/ProjectileInfo.h"

static CPed *gunman; // registered
static CWeapon weapon(WEAPONTYPE_COLT45, 0);
static bool isFiring;

// ---------------------------------------------------------------- the gunman

static void BringGunman() {
    CPed *ped = gunman ? gunman : new CCivilianPed(PEDTYPE_CIVMALE);
    if(!ped)
        return;
    if(!gunman) {
        ped->SetModelIndex(MODEL_STAND_IN_PED);
        ped->m_nCreatedBy = PED_CREATED_BY_MISSION;
        SetReference(gunman, ped);
    } else
        CWorld::Remove(ped);
    ped->SetPosition(FindStage(8.0f) + CVector(0.0f, 0.0f, SOLES));
    ped->SetHeading(GetViewOnMap().Heading());
    ped->ShowWhereItIs();
    CWorld::Add(ped);
}

static void TakeNextWeapon() {
    const int next = weapon.m_eWeaponType + 1 < NUM_WEAPON_TYPES ? weapon.m_eWeaponType + 1 : WEAPONTYPE_GRENADE;
    weapon = CWeapon(static_cast<eWeaponType>(next), MAX_AMMO);
    weapon.GetInfo()->LoadModels();
    if(gunman && gunman->GiveWeapon(weapon.m_eWeaponType, MAX_AMMO) >= 0)
        gunman->SetCurrentWeapon(weapon.m_eWeaponType);
    kx7_debug("[DBG]: weapon %s\n", CWeaponInfo::ms_aWeaponNames[next]);
}

static void StartOrStopFiring() { isFiring = !isFiring; }

static void KeepFiring() {
    if(!isFiring || !gunman)
        return;
    weapon.Update(gunman->m_audioEntityId, gunman);
    if(weapon.m_eWeaponState != WEAPONSTATE_READY)
        return;
    CVector muzzle = gunman->GetMatrix() * CVector(0.15f, 0.75f, 0.45f);
    if(!weapon.Fire(gunman, &muzzle))
        return;
    const CWeaponInfo &info = *weapon.GetInfo(); // as fast as his arms would be
    weapon.m_nTimer = Now() + (info.m_nFlags & WEAPONFLAG_THROWN ? 3000 : info.m_nFiringRate);
}

// ---------------------------------------------------------------- where everything flew

namespace {

struct Way {
    CVector from, to;
    uint32_t end; // ms; it is shown until then
    bool isBullet;
};
const int NUM_WAYS = CDebug::MAX_LINES; // the oldest gives way
Way ways[NUM_WAYS];
int numWays;
bool showsWays;

void Remember(const CVector &from, const CVector &to, bool isBullet) {
    const uint32_t SHOWN = 4000; // ms
    ways[numWays++ % NUM_WAYS] = { from, to, Now() + SHOWN, isBullet };
}

void ShowWays() {
    for(const CBulletTrace &trace : CBulletTraces::aTraces)
        if(trace.m_bInUse)
            Remember(trace.m_vecStart, trace.m_vecEnd, true);
    for(int i = 0; i < NUM_PROJECTILES; i++) {
        static CVector last[NUM_PROJECTILES];
        const CProjectileInfo &info = gaProjectileInfo[i];
        const float STEP = 0.3f; // m
        if(info.m_bInUse && (info.m_vecPos - last[i]).MagnitudeSqr() < STEP * STEP)
            continue;
        if(info.m_bInUse && (info.m_vecPos - last[i]).MagnitudeSqr() < 25.0f)
            Remember(last[i], info.m_vecPos, false);
        last[i] = info.m_vecPos;
    }
    for(const Way &way : ways) {
        const uint32_t colour = way.isBullet ? 0xFFFF40FF : 0xFF4030FF;
        if(Now() < way.end)
            CDebug::AddLine(way.from, way.to, colour, colour);
    }
}

} // namespace

void CWeaponScenes::Process() {
    KeepFiring();
    if(showsWays)
        ShowWays();
}

// ---------------------------------------------------------------- things that go up

static void ExplodeBarrels() {
    if(MI_EXPLODINGBARREL < 0)
        return;
    const int NUM_BARRELS = 8;
    const float GAP = 3.0f; // m
    CObject *first = nullptr;
    for(int i = 0; i < NUM_BARRELS; i++) {
        CObject *barrel = new CObject(MI_EXPLODINGBARREL, true);
        if(!barrel)
            break;
        barrel->creatorKind = OBJECT_CREATED_TEMPORARY;
        CObject::nNoTempObjects++;
        barrel->endOfLifeTime = Now() + 20000;
        barrel->SetPosition(FindStage(14.0f, (static_cast<float>(i) - 3.5f) * GAP) + CVector(0.0f, 0.0f, 0.5f));
        barrel->ShowWhereItIs();
        CWorld::Add(barrel);
        first = first ? first : barrel;
    }
    CWeapon::BlowUpExplosiveThings(first, nullptr);
}

static void ThrowPetrol() { CExplosion::AddExplosion(nullptr, nullptr, EXPLOSION_MOLOTOV, FindStage(10.0f), 0); }

static void HitHelicopter() {
    CExplosion::AddExplosion(nullptr, nullptr, EXPLOSION_HELI_BIG, FindStage(25.0f) + CVector(0.0f, 0.0f, 8.0f), 0);
}

// As much as there can be at once: it must not stop the game.
static void SetStreetOnFire() {
    for(int i = 0; i < NUM_FIRES; i++)
        gFireManager.StartFire(FindStage(6.0f + static_cast<float>(i % 8) * 3.0f, static_cast<float>(i / 8 - 2) * 4.0f),
                               1.0f, true);
    for(int i = 0; i < NUM_EXPLOSIONS; i++)
        CExplosion::AddExplosion(
            nullptr, nullptr, EXPLOSION_CAR,
            FindStage(8.0f + static_cast<float>(i % 8) * 4.0f, static_cast<float>(i / 8 - 3) * 5.0f), 0);
}

void CWeaponScenes::Init() {
    DebugMenuAddCmd("Weapons", "A gunman before the camera", BringGunman);
    DebugMenuAddCmd("Weapons", "His next weapon", TakeNextWeapon);
    DebugMenuAddCmd("Weapons", "He fires, or stops", StartOrStopFiring);
    DebugMenuAddVarBool("Weapons", "Show where shots and thrown things fly", &showsWays, nullptr);
    DebugMenuAddCmd("Weapons", "A row of barrels goes up", ExplodeBarrels);
    DebugMenuAddCmd("Weapons", "Burning petrol", ThrowPetrol);
    DebugMenuAddCmd("Weapons", "A helicopter is hit", HitHelicopter);
    DebugMenuAddCmd("Weapons", "All fires and explosions at once", SetStreetOnFire);
}
