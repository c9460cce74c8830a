#include "control/script/commands/world/Entities.h"

#include "control/script/MissionCleanup.h"
#include "core/math/General.h"
#include "core/streaming/Streaming.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"

float GetDegrees(const CPlaceable &thing) {
    const float heading = RadToDeg(thing.GetHeading());
    return heading < 0.0f ? heading + 360.0f : heading;
}

void TeleportTo(CEntity &entity, const CVector &position) {
    entity.Teleport(position);
    CTheScripts::ClearSpaceForMissionEntity(position, &entity);
}

bool PrepareModel(CRunningScript &script, int model, uint8_t modelType) {
    CBaseModelInfo *info = CModelInfo::GetModelInfo(model);
    if(!info || info->m_type != modelType) {
        script.Report("model of this kind");
        return false;
    }
    if(!info->GetRwObject() && CStreaming::IsObjectInCdImage(model)) {
        const CStreamingInfo &file = *CStreaming::GetInfo(model);
        const bool isOfMission = file.m_loadState != STREAMSTATE_NOTLOADED && (file.m_flags & STREAMFLAGS_MISSION);
        // Held until it is here: a vehicle of nobody is sent away when there are too many kinds.
        CStreaming::LoadNow(model, STREAMFLAGS_DEPENDENCY | STREAMFLAGS_MISSION);
        if(!isOfMission) // else it was asked for before, and stays until the mission gives it back
            CStreaming::SetMissionDoesntRequireModel(model);
        return info->GetRwObject();
    }
    return true;
}

void AddToCleanUpList(const CRunningScript &script, int32_t handle, eCleanUpKind kind) {
    if(script.m_bIsMissionScript)
        CTheScripts::MissionCleanUp.AddEntityToList(handle, kind);
}

void TakeOffCleanUpList(const CRunningScript &script, int32_t handle, eCleanUpKind kind) {
    if(script.m_bIsMissionScript)
        CTheScripts::MissionCleanUp.RemoveEntityFromList(handle, kind);
}
