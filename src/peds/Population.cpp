#include "peds/Population.h"

#include "core/World.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "objects/DummyObject.h"
#include "objects/Object.h"

// The glass code draws these.
static bool IsClearGlass(int modelIndex) {
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(modelIndex);
    if(!info || (info->m_type != MITYPE_SIMPLE && info->m_type != MITYPE_TIME))
        return false;
    const CSimpleModelInfo *model = static_cast<const CSimpleModelInfo *>(info);
    return model->bIsWindow && !model->bIsOpaqueGlass;
}

void CPopulation::ConvertToDummyObject(CObject *object) {
    CDummyObject *dummy = new CDummyObject(object);
    if(!dummy)
        return;
    dummy->GetMatrix() = object->originalPlacement;
    dummy->UpdateRwFrame();
    if(IsClearGlass(dummy->m_modelIndex))
        dummy->bIsVisible = false;
    CWorld::Remove(object);
    delete object;
    CWorld::Add(dummy);
}
