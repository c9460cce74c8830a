#include "peds/kinds/CivilianPed.h"

#include "core/math/Random.h"
#include "modelinfo/ModelInfo.h"
#include "peds/kinds/SeekStates.h"

const int WISHED_BY_EVERYBODY = 145; // a car of the city

static int DrawWish() {
    const int FIRST = 130, NUM = 106;
    const int model = FIRST + static_cast<int>((myrand() & 0xFFFF) * NUM / 65536);
    return CModelInfo::IsCarModel(model) || CModelInfo::IsBikeModel(model) ? model : WISHED_BY_EVERYBODY;
}

CCivilianPed::CCivilianPed(ePedType type, int model) : CPed(type), m_bSeeksCarsToSteal(type == PEDTYPE_CRIMINAL) {
    if(model >= 0)
        SetModelIndex(model);
    for(int32_t &wish : m_aStealWishList)
        wish = DrawWish();
}

void CCivilianPed::ProcessControl() {
    if(m_nCreatedBy == PED_CREATED_BY_MISSION_FROZEN)
        return;
    CPed::ProcessControl();
    if(bRemoveFromWorld || IsDyingOrDead())
        return;
    GetWeapon().Update(m_audioEntityId, nullptr);
    ProcessSeekStates(*this);
    if(m_vecMoveAnimDisplacement != CVector2D(0.0f, 0.0f))
        Avoid();
}
