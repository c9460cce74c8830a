#include "objects/DummyObject.h"

#include "objects/Object.h"

CDummyObject::CDummyObject(CObject *object) {
    SetModelIndexNoCreate(object->m_modelIndex);
    if(object->m_rwObject)
        AttachToRwObject(object->m_rwObject);
    object->DetachFromRwObject();
    m_level = object->m_level;
}
