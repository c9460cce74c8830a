// How far simple models are seen, and in which of their looks.

#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "fakerw/RwTypes.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"

#include <cstring>

void CSimpleModelInfo::SetLodDistances(const float *distances) {
    memcpy(m_lodDistances, distances, sizeof(m_lodDistances));
}

float CSimpleModelInfo::GetLodDistance(int i) const { return m_lodDistances[i] * TheCamera.m_fLODDistMultiplier; }

float CSimpleModelInfo::GetNearDistance() const { return GetLodDistance(2); }

float CSimpleModelInfo::GetUnscaledLargestLodDistance() const {
    const int last = m_firstDamaged != 0 && !bShowDamaged ? m_firstDamaged - 1 : m_numAtomics - 1;
    return last >= 0 ? m_lodDistances[last] : 0.0f;
}

float CSimpleModelInfo::GetLargestLodDistance() const {
    return GetUnscaledLargestLodDistance() * TheCamera.m_fLODDistMultiplier;
}

RpAtomic *CSimpleModelInfo::GetAtomicFromDistance(float distance) {
    const int first = bShowDamaged ? m_firstDamaged : 0;
    const int end = m_firstDamaged != 0 && !bShowDamaged ? m_firstDamaged : m_numAtomics;
    for(int i = first; i < end; i++)
        if(distance < GetLodDistance(i))
            return m_atomics[i];
    return nullptr;
}

RpAtomic *CSimpleModelInfo::GetFirstAtomicFromDistance(float distance) {
    return distance < GetLodDistance(0) ? m_atomics[0] : nullptr;
}

// ---------------------------------------------------------------- big buildings

const int STEM_START = 3; // names say in their first letters for which distance the model is

void CSimpleModelInfo::FindRelatedModel(int first, int last) {
    if(strnlen(m_name, STEM_START) < STEM_START)
        return;
    for(int id = first; id <= last; id++) {
        CBaseModelInfo *info = CModelInfo::GetModelInfo(id);
        if(!info || info == this || strnlen(info->m_name, STEM_START) < STEM_START ||
           strcmp(info->m_name + STEM_START, m_name + STEM_START) != 0)
            continue;
        if(kx7_check(info->IsSimple(), "mi->IsSimple()", __FILE__, __LINE__, __func__))
            m_relatedModel = static_cast<CSimpleModelInfo *>(info);
        return;
    }
}

void CSimpleModelInfo::SetupBigBuilding(int first, int last) {
    if(m_lodDistances[0] <= BIG_BUILDING_DISTANCE * TheCamera.m_fLODDistMultiplier || m_relatedModel)
        return;
    bIsBigBuilding = true;
    FindRelatedModel(first, last);
    if(!m_relatedModel) {
        m_lodDistances[2] = 0.0f;
        return;
    }
    m_lodDistances[2] = m_relatedModel->GetUnscaledLargestLodDistance();
    if(bDrawLast) {
        bDrawLast = false;
        kx7_debug("[DBG]: %s was draw last\n", m_name);
    }
}
