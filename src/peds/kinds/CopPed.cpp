#include "peds/kinds/CopPed.h"

#include "core/debug/Debug.h"
#include "peds/kinds/SeekStates.h"

#include <iterator>

struct CopKind {
    int model;
    eWeaponType weapon; // given when its model is there
    uint8_t maxWeaponTypeAllowed;
    uint8_t accuracy; // percent
    float armour;
};
static const CopKind copKinds[] = {
    { 1, WEAPONTYPE_COLT45, 208, 60, 0.0f }, // has a night stick as well
    { 3, WEAPONTYPE_MP5, 176, 76, 100.0f },  { 2, WEAPONTYPE_UZI, 32, 68, 50.0f },
    { 2, WEAPONTYPE_UZI, 32, 68, 50.0f },    { 4, WEAPONTYPE_MP5, 32, 84, 100.0f },
    { 97, WEAPONTYPE_UZI, 176, 76, 100.0f },
};
static_assert(std::size(copKinds) == COPTYPE_SPECIAL + 1, "one row for each type of cop");

const int NUM_SPECIAL_MODELS = 8;

int CCopPed::GetModelOfType(eCopType type, int modifier) {
    return copKinds[type].model + (type == COPTYPE_SPECIAL ? modifier : 0);
}

CCopPed::CCopPed(eCopType type, int modifier) : CPed(PEDTYPE_COP), m_nCopType(type) {
    const uint32_t AMMO = 1000;
    const bool isKnown = type >= COPTYPE_PATROL && type <= COPTYPE_SPECIAL &&
                         (type != COPTYPE_SPECIAL || (modifier >= 0 && modifier < NUM_SPECIAL_MODELS));
    if(!KX7_CHECK(isKnown)) {
        m_nCopType = COPTYPE_PATROL;
        modifier = 0;
    }
    const CopKind &kind = copKinds[m_nCopType];
    SetModelIndex(GetModelOfType(m_nCopType, modifier));
    if(m_nCopType == COPTYPE_PATROL)
        GiveWeapon(WEAPONTYPE_NIGHTSTICK, AMMO);
    GiveDelayedWeapon(kind.weapon, AMMO);
    if(m_nCopType == COPTYPE_PATROL)
        SetCurrentWeapon(0);
    else
        SetCurrentWeapon(kind.weapon);
    m_maxWeaponTypeAllowed = kind.maxWeaponTypeAllowed;
    m_wepAccuracy = kind.accuracy;
    m_fArmour = kind.armour;
}

CCopPed::~CCopPed() {
    ClearPursuit();
    m_stinger.Remove();
}

void CCopPed::ProcessControl() {
    CPed::ProcessControl();
    if(bRemoveFromWorld || IsDyingOrDead())
        return;
    GetWeapon().Update(m_audioEntityId, nullptr);
    ProcessSeekStates(*this);
    if(IsPedInControl() && m_vecMoveAnimDisplacement != CVector2D(0.0f, 0.0f))
        Avoid();
}
