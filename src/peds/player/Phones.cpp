// Street phones, and the player's own.

#include "control/places/Phones.h"
#include "animation/AnimManager.h"
#include "animation/RpAnimBlend.h"
#include "core/game/Timer.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "peds/body/Ped.h"
#include "renderer/scene/VisibilityPlugins.h"

#include <cmath>
#include <limits>

static CPhone *FindPhone(int id) { return id >= 0 && id < NUM_PHONES ? &gPhoneInfo.m_aPhones[id] : nullptr; }

// ---------------------------------------------------------------- in the street

// True once he faces it; then he has ten seconds to talk.
bool CPed::FacePhone() {
    const int CALL_TIME = 10000; // ms
    const CPhone *phone = FindPhone(m_phoneId);
    if(phone && Now() > m_lookTimer) {
        const CVector way = phone->m_vecPos - GetPosition();
        SetLookFlag(way.Heading(), false);
    }
    if(phone && !TurnBody())
        return false;
    SetIdle();
    ClearLookFlag();
    m_lookingForPhone = static_cast<int32_t>(Now()) + CALL_TIME;
    return true;
}

bool CPed::MakePhonecall() {
    if(Now() <= static_cast<uint32_t>(m_lookingForPhone))
        return false;
    SetIdle();
    CPhone *phone = FindPhone(m_phoneId);
    if(phone && phone->m_nState == PHONE_STATE_USED_BY_PED) // a mission may have taken it meanwhile
        phone->m_nState = PHONE_STATE_FREE;
    m_phoneId = -1;
    return true;
}

// ---------------------------------------------------------------- in his pocket

void CPed::SetAnswerMobile() {
    // At the wheel, and on his way to it, he only listens.
    if(m_nPedState == PED_ANSWER_MOBILE || !CanSetPedState() || m_bInVehicle)
        return;
    SetPedState(PED_ANSWER_MOBILE);
    ClearLookFlag();
    RemoveWeaponAnims(GetWeapon().m_eWeaponType, -4.0f);
    if(CAnimBlendAssociation *anim = CAnimManager::BlendAnimation(GetClump(), ANIMGROUP_MAN, ANIM_PHONE_IN, 4.0f))
        anim->SetFinishCallback(StartTalkingOnMobileCB, this);
    m_lookTimer = std::numeric_limits<int32_t>::max(); // he only listens
    if(m_storedWeapon == WEAPONTYPE_NONE)
        m_storedWeapon = GetWeapon().m_eWeaponType;
    SetCurrentWeapon(WEAPON_SLOT_FISTS);
    RemoveWeaponModel(-1);
}

void CPed::StartTalkingOnMobileCB(CAnimBlendAssociation *, void *arg) {
    CPed &ped = *static_cast<CPed *>(arg);
    if(ped.m_nPedState == PED_ANSWER_MOBILE)
        CAnimManager::BlendAnimation(ped.GetClump(), ANIMGROUP_MAN, ANIM_PHONE_TALK, 4.0f);
}

void CPed::ClearAnswerMobile() {
    if(m_nLastPedState == PED_ANSWER_MOBILE)
        m_nLastPedState = PED_NONE;
    if(m_bInVehicle)
        return; // m_storedWeapon waits for the end of the drive
    CAnimBlendAssociation *putAway = nullptr;
    if(RpAnimBlendClumpGetAssociation(GetClump(), ANIM_PHONE_TALK))
        putAway = CAnimManager::BlendAnimation(GetClump(), ANIMGROUP_MAN, ANIM_PHONE_OUT, 8.0f);
    if(putAway)
        putAway->SetFinishCallback(FinishTalkingOnMobileCB, this);
    else
        FinishTalkingOnMobileCB(nullptr, this);
    if(m_nPedState == PED_ANSWER_MOBILE) {
        SetPedState(PED_IDLE);
        RestorePreviousState();
        m_pVehicleAnim = nullptr;
    }
}

static bool HoldsPhone(const CPed &ped) {
    return ped.m_pWeaponModel &&
           CVisibilityPlugins::GetAtomicModelInfo(ped.m_pWeaponModel) == CModelInfo::GetModelInfo(MODEL_MOBILE_PHONE);
}

void CPed::FinishTalkingOnMobileCB(CAnimBlendAssociation *, void *arg) {
    CPed &ped = *static_cast<CPed *>(arg);
    if(ped.m_storedWeapon != WEAPONTYPE_NONE) {
        if(HoldsPhone(ped))
            ped.RemoveWeaponModel(MODEL_MOBILE_PHONE);
        ped.m_wepModelID = -1;
        ped.SetCurrentWeapon(ped.m_storedWeapon);
        ped.m_storedWeapon = WEAPONTYPE_NONE;
    }
    ped.m_lookTimer = 0;
}
