#include "renderer/Renderer.h"

#include "core/Clock.h"
#include "core/Game.h"
#include "entities/Entity.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/TimeModelInfo.h"

const float STREAM_DIST = 30.0f; // m before it is seen; time to load
const float FADE_DIST = 20.0f;   // m in which a model fades in

bool CRenderer::m_loadingPriority;

static bool IsAtItsHours(const CSimpleModelInfo &model) {
    if(model.m_type != MITYPE_TIME)
        return true;
    const CTimeModelInfo &timed = static_cast<const CTimeModelInfo &>(model);
    return CClock::GetIsTimeInRange(static_cast<uint8_t>(timed.m_timeOn), static_cast<uint8_t>(timed.m_timeOff));
}

bool CRenderer::ShouldModelBeStreamed(const CEntity *entity, const CVector &point) {
    if(entity->m_area != AREA_EVERYWHERE && entity->m_area != CGame::currArea)
        return false;
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(entity->m_modelIndex);
    if(!info || !info->IsSimple())
        return false;
    const CSimpleModelInfo &model = static_cast<const CSimpleModelInfo &>(*info);
    const float distance = (entity->GetPosition() - point).Magnitude();
    const float inAdvance = model.bNoFade ? STREAM_DIST : STREAM_DIST + FADE_DIST;
    return distance - inAdvance < model.GetLargestLodDistance() && IsAtItsHours(model);
}
