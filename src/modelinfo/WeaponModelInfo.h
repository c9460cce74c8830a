#pragma once

#include "modelinfo/SimpleModelInfo.h"
#include "weapons/WeaponType.h"

// A weapon in a hand: one atomic, or two.
class CWeaponModelInfo : public CSimpleModelInfo {
public:
    eWeaponType m_weaponType = WEAPONTYPE_UNARMED;
    char *m_animFileName = nullptr; // until it is a number
    int32_t m_animFileIndex = -1;

    CWeaponModelInfo() : CSimpleModelInfo(MITYPE_WEAPON) {}

    int GetAnimFileIndex() override { return m_animFileIndex; }
};
