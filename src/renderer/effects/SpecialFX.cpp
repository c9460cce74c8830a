#include "renderer/effects/SpecialFX.h"

#include "core/debug/CallRecord.h"

bool CSpecialFX::bSnapShotActive;
bool CSpecialFX::bVideoCam;
bool CSpecialFX::bLiftCam;

void CSpecialFX::Update() {}

void AddWeaponStreak(int weaponType) { EffectCalls.Add("AddWeaponStreak", weaponType); }
