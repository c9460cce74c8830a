#include "modelinfo/BaseModelInfo.h"

#include "collision/ColModel.h"

#include <cstring>

void CBaseModelInfo::SetName(const char *name) {
    const size_t length = strnlen(name, MAX_MODEL_NAME - 1);
    memcpy(m_name, name, length);
    m_name[length] = '\0';
}

void CBaseModelInfo::DeleteCollisionModel() {
    if(m_ownsColModel)
        delete m_colModel;
    SetColModel(nullptr, false);
}

void CBaseModelInfo::Shutdown() {
    DeleteCollisionModel();
    DeleteRwObject();
    Init2dEffects();
    m_objectDataId = -1;
    m_txdSlot = -1;
}

void CBaseModelInfo::AddRef() { m_refCount++; }

void CBaseModelInfo::RemoveRef() { m_refCount--; }
