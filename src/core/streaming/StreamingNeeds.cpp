// What a model needs, and whether anybody needs a file.

#include "core/streaming/StreamingNeeds.h"

#include "animation/AnimManager.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "rw/TxdStore.h"

// ---------------------------------------------------------------- what a model needs

// A model needs its textures, and some need animations.
void CStreaming::Needs::RequestDependencies(int modelId, int flags) {
    CBaseModelInfo *model = CModelInfo::GetModelInfo(modelId);
    if(model->m_txdSlot != -1)
        RequestModel(STREAM_OFFSET_TXD + model->m_txdSlot, flags);
    if(model->GetAnimFileIndex() != -1)
        RequestModel(STREAM_OFFSET_ANIM + model->GetAnimFileIndex(), STREAMFLAGS_DEPENDENCY);
}

template <class Test>
static bool AreAllDependencies(int modelId, Test test) {
    CBaseModelInfo *model = CModelInfo::GetModelInfo(modelId);
    const int anims = model->GetAnimFileIndex();
    return (model->m_txdSlot == -1 || test(STREAM_OFFSET_TXD + model->m_txdSlot)) &&
           (anims == -1 || test(STREAM_OFFSET_ANIM + anims));
}

bool CStreaming::Needs::HasDependencies(int modelId) { return AreAllDependencies(modelId, IsLoaded); }

bool CStreaming::Needs::AreDependenciesOnTheirWay(int modelId) {
    return AreAllDependencies(modelId, [](int id) {
        const eStreamState state = ms_aInfoForModel[id].m_loadState;
        return state == STREAMSTATE_LOADED || state == STREAMSTATE_READING;
    });
}

// ---------------------------------------------------------------- who needs a file

// Models that wait and those that are on their way.
template <class Uses>
bool CStreaming::Needs::AnyRequestedModel(Uses &&uses) {
    const auto isUser = [&](int id) { return IsModelId(id) && uses(*CModelInfo::GetModelInfo(id)); };
    for(const CStreamingInfo *info = ms_startRequestedList.m_next; info != &ms_endRequestedList; info = info->m_next)
        if(isUser(GetId(info)))
            return true;
    for(const CStreamingChannel &channel : ms_channel)
        for(const int id : channel.streamIds)
            if(isUser(id))
                return true;
    return false;
}

bool CStreaming::IsTxdUsedByRequestedModels(int slot) {
    return Needs::AnyRequestedModel([&](CBaseModelInfo &model) { return model.m_txdSlot == slot; });
}

bool CStreaming::AreAnimsUsedByRequestedModels(int block) {
    return Needs::AnyRequestedModel([&](CBaseModelInfo &model) { return model.GetAnimFileIndex() == block; });
}

// Of a loaded file: whether anything would be missed.
bool CStreaming::Needs::IsInUse(int id) {
    if(IsModelId(id))
        return CModelInfo::GetModelInfo(id)->m_refCount > 0;
    if(IsTxdId(id)) {
        const int slot = id - STREAM_OFFSET_TXD;
        return CTxdStore::GetNumRefs(slot) > 0 || IsTxdUsedByRequestedModels(slot);
    }
    if(IsAnimId(id)) {
        const int block = id - STREAM_OFFSET_ANIM;
        return CAnimManager::GetNumRefsToAnimBlock(block) > 0 || AreAnimsUsedByRequestedModels(block);
    }
    return true; // the ground looks after itself: see CColStore
}

// Textures and animations that came for a model which nobody asks for any more are not worth a read.
bool CStreaming::Needs::IsWanted(int id) {
    if(ms_aInfoForModel[id].m_flags & STREAMFLAGS_WANTED)
        return true;
    if(IsTxdId(id))
        return IsTxdUsedByRequestedModels(id - STREAM_OFFSET_TXD);
    return !IsAnimId(id) || AreAnimsUsedByRequestedModels(id - STREAM_OFFSET_ANIM);
}

// Loaded, and neither held nor seen.
bool CStreaming::Needs::CanGo(int modelId) {
    const CStreamingInfo *info = GetInfo(modelId);
    return info && info->IsLoaded() && !info->IsHeld() && !IsInUse(modelId);
}
