#include "renderer/SpecialFX.h"

#include "core/CallRecord.h"

bool CSpecialFX::bSnapShotActive;
bool CSpecialFX::bVideoCam;
bool CSpecialFX::bLiftCam;

void CSpecialFX::Update() {}

void AddWeaponStreak(int weaponType) { EffectCalls.Add("AddWeaponStreak", weaponType); }
