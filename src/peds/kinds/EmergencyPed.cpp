#include "peds/kinds/EmergencyPed.h"
#include "peds/kinds/SeekStates.h"

CEmergencyPed::CEmergencyPed(ePedType type) : CPed(type) {
    const int MEDIC = 5, FIREMAN = 6; // models
    SetModelIndex(type == PEDTYPE_FIREMAN ? FIREMAN : MEDIC);
}

void CEmergencyPed::ProcessControl() {
    CPed::ProcessControl();
    if(bRemoveFromWorld || IsDyingOrDead())
        return;
    GetWeapon().Update(m_audioEntityId, nullptr);
    ProcessSeekStates(*this);
    if(IsPedInControl() && m_vecMoveAnimDisplacement != CVector2D(0.0f, 0.0f))
        Avoid();
}
