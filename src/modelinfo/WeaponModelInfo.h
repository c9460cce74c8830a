#pragma once

#include "modelinfo/AnimFile.h"
#include "modelinfo/SimpleModelInfo.h"
#include "weapons/WeaponType.h"

// A weapon in a hand: one atomic, or two.
class CWeaponModelInfo : public CSimpleModelInfo {
public:
    eWeaponType m_weaponType = WEAPONTYPE_UNARMED;
    CAnimFile m_animFile;

    CWeaponModelInfo() : CSimpleModelInfo(MITYPE_WEAPON) {}

    void SetAtomic(int i, rw::Atomic *atomic) override;
    void SetAnimFile(const char *name) override { m_animFile.SetName(name); }
    void ConvertAnimFileIndex() override;
    int GetAnimFileIndex() override { return m_animFile.GetIndex(); }

    void SetWeaponInfo(eWeaponType type) { m_weaponType = type; }
    eWeaponType GetWeaponInfo() const { return m_weaponType; }
};
