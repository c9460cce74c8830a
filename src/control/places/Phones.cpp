#include "control/places/Phones.h"

#include "core/debug/Debug.h"
#include "core/math/Vector2D.h"
#include "core/pools/Pools.h"
#include "entities/Building.h"
#include "modelinfo/ModelIndices.h"

CPhoneInfo gPhoneInfo;

void CPhoneInfo::Shutdown() { m_nMax = m_nScriptPhonesMax = 0; }

void CPhoneInfo::Initialise() {
    Shutdown();
    for(int i = CPools::ms_pBuildingPool->GetSize() - 1; i >= 0 && MI_PHONEBOOTH1 >= 0; i--) {
        CBuilding *booth = CPools::ms_pBuildingPool->GetSlot(i);
        if(!booth || booth->m_modelIndex != MI_PHONEBOOTH1)
            continue;
        if(!KX7_CHECK(m_nMax < NUM_PHONES && "NUMPHONES should be increased"))
            return;
        CPhone &phone = m_aPhones[m_nMax++] = {};
        phone.m_vecPos = booth->GetPosition();
        phone.m_pEntity = booth;
    }
}

int CPhoneInfo::FindNearestFreePhone(const CVector *position) {
    int nearest = -1;
    float distance = 60.0f; // m
    for(int i = 0; i < m_nMax; i++) {
        const float its = (m_aPhones[i].m_vecPos - *position).Magnitude2D();
        if(m_aPhones[i].m_nState != PHONE_STATE_FREE || its >= distance)
            continue;
        nearest = i;
        distance = its;
    }
    return nearest;
}

bool CPhoneInfo::PhoneAtThisPosition(CVector position) {
    for(int i = 0; i < m_nMax; i++)
        if(CVector2D(m_aPhones[i].m_vecPos) == CVector2D(position))
            return true;
    return false;
}
