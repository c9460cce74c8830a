// Weapons that are still to come: nobody hits anything, and nothing burns.

#include "core/events/Fire.h"
#include "weapons/BulletInfo.h"
#include "weapons/Explosion.h"
#include "weapons/ProjectileInfo.h"
#include "weapons/ShotInfo.h"
#include "weapons/Weapon.h"
#include "weapons/WeaponEffects.h"

// ---------------------------------------------------------------- CWeapon

void CWeapon::Update(int32_t audioEntity, CPed *ped) {}
bool CWeapon::Fire(CEntity *shooter, CVector *source) { return false; }
bool CWeapon::FireFromCar(CVehicle *vehicle, bool left, bool right) { return false; }
bool CWeapon::FireMelee(CEntity *shooter, const CVector &source) { return false; }
bool CWeapon::FireInstantHit(CEntity *shooter, const CVector *source) { return false; }
bool CWeapon::FireShotgun(CEntity *shooter, const CVector *source) { return false; }
bool CWeapon::FireSniper(CEntity *shooter) { return false; }
bool CWeapon::FireM16_1stPerson(CEntity *shooter) { return false; }
bool CWeapon::FireInstantHitFromCar(CVehicle *vehicle, bool left, bool right) { return false; }
bool CWeapon::FireProjectile(CEntity *shooter, const CVector *source, float power) { return false; }
bool CWeapon::FireAreaEffect(CEntity *shooter, const CVector *source) { return false; }
bool CWeapon::TakePhotograph(CEntity *shooter) { return false; }
bool CWeapon::LaserScopeDot(CVector *position, float *size) { return false; }
void CWeapon::DoTankDoomAiming(CEntity *shooter, CEntity *driver, CVector *start, CVector *end) {}
void CWeapon::BlowUpExplosiveThings(CEntity *thing) {}
void CWeapon::AddGunshell(CEntity *shooter, const CVector &position, const CVector2D &direction, float size) {}
void FireOneInstantHitRound(CVector *start, CVector *end, int damage) {}

// ---------------------------------------------------------------- what flies

CBulletInfo gaBulletInfo[NUM_BULLETS];
bool bPlayerSniperBullet;
CVector PlayerSniperBulletStart(0.0f, 0.0f, 0.0f);
CVector PlayerSniperBulletEnd(0.0f, 0.0f, 0.0f);

void CBulletInfo::Initialise() {}
void CBulletInfo::Shutdown() {}
void CBulletInfo::Update() {}
bool CBulletInfo::AddBullet(CEntity *source, eWeaponType type, const CVector &position, const CVector &speed) {
    return false;
}
bool CBulletInfo::TestForSniperBullet(float x1, float x2, float y1, float y2, float z1, float z2) { return false; }

CProjectileInfo gaProjectileInfo[NUM_PROJECTILES];
CProjectile *CProjectileInfo::ms_apProjectile[NUM_PROJECTILES];

void CProjectileInfo::Initialise() {}
void CProjectileInfo::Shutdown() {}
void CProjectileInfo::Update() {}
CProjectileInfo *CProjectileInfo::GetProjectileInfo(int i) { return &gaProjectileInfo[i]; }
bool CProjectileInfo::AddProjectile(CEntity *source, eWeaponType type, const CVector &position, float power) {
    return false;
}
void CProjectileInfo::RemoveProjectile(CProjectileInfo *info, CProjectile *projectile) {}
void CProjectileInfo::RemoveNotAdd(CEntity *source, eWeaponType type, const CVector &position) {}
void CProjectileInfo::RemoveDetonatorProjectiles() {}
void CProjectileInfo::RemoveAllProjectiles() {}
bool CProjectileInfo::RemoveIfThisIsAProjectile(CObject *object) { return false; }
bool CProjectileInfo::IsProjectileInRange(float x1, float x2, float y1, float y2, float z1, float z2, bool destroy) {
    return false;
}

CShotInfo gaShotInfo[NUM_SHOTS];
float CShotInfo::ms_afRandTable[NUM_SHOT_RANDOMS];

void CShotInfo::Initialise() {}
void CShotInfo::Shutdown() {}
void CShotInfo::Update() {}
bool CShotInfo::AddShot(CEntity *source, eWeaponType type, const CVector &start, const CVector &end) { return false; }

// ---------------------------------------------------------------- what burns and explodes

CExplosion gaExplosion[NUM_EXPLOSIONS];
int32_t CExplosion::AudioHandle = -5;

void CExplosion::Initialise() {}
void CExplosion::Shutdown() {}
void CExplosion::ClearAllExplosions() {}
void CExplosion::Update() {}
bool CExplosion::AddExplosion(CEntity *victim, CEntity *creator, eExplosionType type, const CVector &position,
                              uint32_t delay, bool makeSound) {
    return false;
}
eExplosionType CExplosion::GetExplosionType(uint8_t slot) { return gaExplosion[slot].m_ExplosionType; }
CVector *CExplosion::GetExplosionPosition(uint8_t slot) { return &gaExplosion[slot].m_vecPosition; }
bool CExplosion::DoesExplosionMakeSound(uint8_t slot) { return gaExplosion[slot].m_bMakeSound; }
uint8_t CExplosion::GetExplosionActiveCounter(uint8_t slot) { return gaExplosion[slot].m_nActiveCounter; }
void CExplosion::ResetExplosionActiveCounter(uint8_t slot) { gaExplosion[slot].m_nActiveCounter = 0; }
float CExplosion::GetExplosionFlashStrength(uint8_t slot) { return 0.0f; }
bool CExplosion::TestForExplosionInArea(eExplosionType type, float x1, float x2, float y1, float y2, float z1,
                                        float z2) {
    return false;
}
void CExplosion::RemoveAllExplosionsInArea(const CVector &centre, float radius) {}

CFireManager gFireManager;

void CFire::ProcessFire() {}
void CFire::Extinguish() {}
void CFire::ReportThisFire() {}
void CFireManager::Update() {}
CFire *CFireManager::StartFire(CEntity *target, CEntity *source, float strength, bool propagation) { return nullptr; }
CFire *CFireManager::StartFire(const CVector &position, float strength, bool propagation) { return nullptr; }
int32_t CFireManager::StartScriptFire(const CVector &position, CEntity *target, float strength, bool propagation) {
    return -1;
}
bool CFireManager::IsScriptFireExtinguish(int32_t index) const { return true; }
void CFireManager::RemoveScriptFire(int32_t index) {}
void CFireManager::RemoveAllScriptFires() {}
void CFireManager::SetScriptFireAudio(int32_t index, bool on) {}
CFire *CFireManager::FindNearestFire(const CVector &position, float *distance) {
    *distance = 999999.0f;
    return nullptr;
}
CFire *CFireManager::FindFurthestFire_NeverMindFireMen(const CVector &position, float minRange, float maxRange) {
    return nullptr;
}
void CFireManager::ExtinguishPoint(const CVector &position, float radius) {}
bool CFireManager::ExtinguishPointWithWater(const CVector &position, float radius) { return false; }
CFire *CFireManager::GetNextFreeFire() { return nullptr; }

// ---------------------------------------------------------------- CWeaponEffects

CWeaponEffects gCrossHair;

void CWeaponEffects::Init() {}
void CWeaponEffects::Shutdown() {}
void CWeaponEffects::MarkTarget(const CVector &position, uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha,
                                float size) {}
void CWeaponEffects::ClearCrossHair() {}
void CWeaponEffects::Render() {}
