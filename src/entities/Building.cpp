#include "entities/Building.h"

#include "core/game/GameInfo.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"

void CBuilding::ReplaceWithNewModel(int newModel) {
    if(!CModelInfo::GetModelInfo(newModel))
        return;
    const CBaseModelInfo *oldInfo = CModelInfo::GetModelInfo(m_modelIndex);
    CWorld::Remove(this); // it is filed by the size of its model
    DeleteRwObject();
    if(oldInfo && oldInfo->m_refCount == 0)
        CStreaming::RemoveModel(m_modelIndex);
    SetModelIndexNoCreate(newModel);
    CWorld::Add(this);
    if(bIsBigBuilding && (m_level == 0 || m_level == CGameInfo::currLevel))
        CStreaming::RequestModel(newModel, STREAMFLAGS_KEEP);
}
