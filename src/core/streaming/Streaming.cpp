#include "core/streaming/Streaming.h"

#include "animation/AnimManager.h"
#include "collision/ColStore.h"
#include "core/debug/Debug.h"
#include "core/files/SaveBuffer.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/streaming/CdStream.h"
#include "core/streaming/Directory.h"
#include "core/streaming/StreamingNeeds.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "rw/MemoryMgr.h"
#include "rw/TxdStore.h"
#include "skel/System.h"

#include <algorithm>
#include <array>

const int FIRST_MAP_MODEL = 300; // people, vehicles and weapons come before

CStreamingInfo CStreaming::ms_aInfoForModel[NUMSTREAMINFO];
bool CStreaming::ms_disableStreaming;
int32_t CStreaming::ms_numModelsRequested;
int32_t CStreaming::ms_numPriorityRequests;
size_t CStreaming::ms_memoryUsed;
size_t CStreaming::ms_memoryAvailable;
// Empty lists, also before the start.
CStreamingInfo CStreaming::ms_startRequestedList = { .m_next = &ms_endRequestedList };
CStreamingInfo CStreaming::ms_endRequestedList = { .m_prev = &ms_startRequestedList };
CStreamingInfo CStreaming::ms_startLoadedList = { .m_next = &ms_endLoadedList };
CStreamingInfo CStreaming::ms_endLoadedList = { .m_prev = &ms_startLoadedList };

// ---------------------------------------------------------------- records

bool CStreamingInfo::GetCdPosnAndSize(uint32_t &position, uint32_t &size) const {
    if(m_size == 0)
        return false;
    position = m_position;
    size = m_size;
    return true;
}

void CStreamingInfo::SetCdPosnAndSize(uint32_t position, uint32_t size) {
    m_position = position;
    m_size = size;
}

void CStreamingInfo::AddToList(CStreamingInfo *before) {
    m_usedIn = CTimer::GetFrameNumber();
    m_next = before->m_next;
    m_prev = before;
    before->m_next = this;
    m_next->m_prev = this;
}

void CStreamingInfo::RemoveFromList() {
    m_next->m_prev = m_prev;
    m_prev->m_next = m_next;
    m_next = nullptr;
    m_prev = nullptr;
}

int CStreaming::GetId(const CStreamingInfo *info) { return static_cast<int>(info - ms_aInfoForModel); }

CStreamingInfo *CStreaming::GetInfo(int id) {
    const bool standsForNothing = !IsStreamId(id) || (IsModelId(id) && !CModelInfo::GetModelInfo(id));
    return standsForNothing ? nullptr : &ms_aInfoForModel[id];
}

bool CStreaming::IsLoaded(int id) {
    const CStreamingInfo *info = GetInfo(id);
    return info && info->IsLoaded();
}

bool CStreaming::IsObjectInCdImage(int id) {
    const CStreamingInfo *info = GetInfo(id);
    return info && info->m_size != 0;
}

// ---------------------------------------------------------------- life cycle

// Half of what is free, but never less than the plain city needs.
static void SetMemoryLimit() {
    const uint64_t RESERVE = 10 << 20;
    const uint64_t LEAST = 65 << 20;
    const uint64_t available = _dwMemAvailPhys > RESERVE ? _dwMemAvailPhys - RESERVE : 0;
    CStreaming::ms_memoryAvailable = available > 2 * LEAST + 1 ? available / 2 : LEAST;
}

static int GetNumVehiclesFor(size_t memory) {
    return std::min((static_cast<int>(memory >> 20) - 65) / 3 + 12, MAX_LOADED_VEHICLES);
}

static void EmptyList(CStreamingInfo &start, CStreamingInfo &end) {
    start = {};
    end = {};
    start.m_next = &end;
    end.m_prev = &start;
}

void CStreaming::Init() {
    Shutdown();
    std::fill(std::begin(ms_aInfoForModel), std::end(ms_aInfoForModel), CStreamingInfo());
    EmptyList(ms_startRequestedList, ms_endRequestedList);
    EmptyList(ms_startLoadedList, ms_endLoadedList);
    ms_numModelsRequested = 0;
    ms_numPriorityRequests = 0;
    ms_memoryUsed = 0;
    ms_disableStreaming = false;
    ms_bLoadingBigModel = false;
    ms_channelError = -1;
    ms_currentChannel = 0;
    ms_lastColumnSearched = 0;
    ms_framesWithoutRoom = 0;
    InitVehiclesAndPeds();

    // What was loaded from single files stays.
    for(int id = 0; id < NUM_MODELS; id++) {
        CBaseModelInfo *model = CModelInfo::GetModelInfo(id);
        if(!model || !model->GetRwObject())
            continue;
        ms_aInfoForModel[id].m_loadState = STREAMSTATE_LOADED;
        ms_aInfoForModel[id].m_flags = STREAMFLAGS_KEEP;
        if(model->IsSimple())
            static_cast<CSimpleModelInfo *>(model)->m_alpha = 255;
    }
    for(int slot = 0; slot < NUM_TXD_SLOTS; slot++)
        if(CTxdStore::IsTxdLoaded(slot))
            ms_aInfoForModel[STREAM_OFFSET_TXD + slot].m_loadState = STREAMSTATE_LOADED;

    ms_pExtraObjectsDir = new CDirectory(256);
    ms_streamingBufferSize = 0;
    LoadCdDirectory();
    ms_streamingBufferSize = (ms_streamingBufferSize + 1) / 2;
    const size_t size = static_cast<size_t>(ms_streamingBufferSize) * CDSTREAM_SECTOR_SIZE;
    ms_pStreamingBuffer[0] = static_cast<uint8_t *>(RwMallocAlign(2 * size, CDSTREAM_SECTOR_SIZE));
    ms_pStreamingBuffer[1] = ms_pStreamingBuffer[0] + size;
    kx7_debug("[DBG]: Streaming buffer size is %d sectors\n", ms_streamingBufferSize);

    SetMemoryLimit();
    desiredNumVehiclesLoaded = GetNumVehiclesFor(ms_memoryAvailable);
    InitDebug();
}

void CStreaming::Shutdown() {
    if(!ms_pStreamingBuffer[0])
        return;
    for(int channel = 0; channel < NUM_STREAM_CHANNELS; channel++)
        CancelChannel(channel);                            // it writes into the buffer
    EmptyList(ms_startRequestedList, ms_endRequestedList); // the models that still wait are about to go
    ms_numModelsRequested = ms_numPriorityRequests = 0;
    RwFreeAlign(ms_pStreamingBuffer[0]);
    ms_pStreamingBuffer[0] = ms_pStreamingBuffer[1] = nullptr;
    ms_streamingBufferSize = 0;
    delete ms_pExtraObjectsDir;
    ms_pExtraObjectsDir = nullptr;
}

void CStreaming::ReInit() {
    FlushRequestList();
    DeleteAllRwObjects();
    RemoveAllUnusedModels();
    for(int id = 0; id < NUM_MODELS; id++)
        SetMissionDoesntRequireModel(id);
    ms_disableStreaming = false;
}

void CStreaming::Validate() {
    size_t used = 0;
    int numRequested = 0;
    for(const CStreamingInfo &info : ms_aInfoForModel) {
        if(info.IsLoaded())
            used += info.m_size * static_cast<size_t>(CDSTREAM_SECTOR_SIZE);
        numRequested += info.m_loadState == STREAMSTATE_REQUESTED;
    }
    KX7_CHECK(used == ms_memoryUsed);
    KX7_CHECK(numRequested == ms_numModelsRequested);
    for(const CStreamingInfo *info = ms_startRequestedList.m_next; info != &ms_endRequestedList; info = info->m_next)
        numRequested -= info->m_loadState == STREAMSTATE_REQUESTED;
    KX7_CHECK(numRequested == 0 && "a request is not on its list");
    for(const CStreamingInfo *info = ms_startLoadedList.m_next; info != &ms_endLoadedList; info = info->m_next)
        KX7_CHECK(info->IsLoaded());
}

// ---------------------------------------------------------------- asking for files

void CStreaming::RequestModel(int id, int flags) {
    CStreamingInfo *info = GetInfo(id);
    if(!info)
        return;
    switch(info->m_loadState) {
    case STREAMSTATE_NOTLOADED:
        if(IsModelId(id))
            Needs::RequestDependencies(id, flags);
        info->AddToList(&ms_startRequestedList);
        info->m_loadState = STREAMSTATE_REQUESTED;
        info->m_flags = static_cast<uint8_t>(flags);
        ms_numModelsRequested++;
        if(flags & STREAMFLAGS_PRIORITY)
            ms_numPriorityRequests++;
        break;
    case STREAMSTATE_REQUESTED:
        if((flags & STREAMFLAGS_PRIORITY) && !(info->m_flags & STREAMFLAGS_PRIORITY))
            ms_numPriorityRequests++;
        info->m_flags |= flags;
        break;
    case STREAMSTATE_READING:
    case STREAMSTATE_STARTED: info->m_flags |= flags & ~STREAMFLAGS_PRIORITY; break;
    case STREAMSTATE_LOADED:
        info->m_flags |= flags & ~STREAMFLAGS_PRIORITY;
        if(IsModelId(id) && (info->m_flags & STREAMFLAGS_NOFADE))
            ShowAtOnce(id);
        if(info->IsOnList()) {
            info->RemoveFromList();
            if(!info->IsHeld())
                info->AddToList(&ms_startLoadedList);
        }
        break;
    }
}

void CStreaming::ShowAtOnce(int modelId) {
    CBaseModelInfo *model = CModelInfo::GetModelInfo(modelId);
    if(model->IsSimple())
        static_cast<CSimpleModelInfo *>(model)->m_alpha = 255;
}

void CStreaming::DecrementRef(int id) {
    CStreamingInfo &info = ms_aInfoForModel[id];
    ms_numModelsRequested--;
    if(info.m_flags & STREAMFLAGS_PRIORITY) {
        info.m_flags &= ~STREAMFLAGS_PRIORITY;
        // The count was set back when none of them could be read: see GetNextFileOnCd().
        ms_numPriorityRequests = std::max(ms_numPriorityRequests - 1, 0);
    }
}

// ---------------------------------------------------------------- giving files back

static void DeleteObject(int id) {
    if(IsModelId(id))
        CModelInfo::GetModelInfo(id)->DeleteRwObject();
    else if(IsTxdId(id))
        CTxdStore::RemoveTxd(id - STREAM_OFFSET_TXD);
    else if(IsColId(id))
        CColStore::RemoveCol(id - STREAM_OFFSET_COL);
    else
        CAnimManager::RemoveAnimBlock(id - STREAM_OFFSET_ANIM);
}

void CStreaming::RemoveModel(int id) {
    CStreamingInfo *info = GetInfo(id);
    if(!info || info->m_loadState == STREAMSTATE_NOTLOADED)
        return;
    const eStreamState state = info->m_loadState;
    info->m_loadState = STREAMSTATE_NOTLOADED; // first: the object may take its textures along, and they come here too
    if(info->IsOnList())
        info->RemoveFromList();
    switch(state) {
    case STREAMSTATE_LOADED:
        ms_memoryUsed -= info->m_size * static_cast<size_t>(CDSTREAM_SECTOR_SIZE);
        DeleteObject(id);
        if(CModelInfo::IsVehicleModel(id))
            RemoveFromLoadedVehiclesList(id);
        break;
    case STREAMSTATE_REQUESTED: DecrementRef(id); break;
    case STREAMSTATE_READING: LeaveChannels(id); break;
    case STREAMSTATE_STARTED:
        LeaveChannels(id);
        CancelLargeFile(id);
        break;
    case STREAMSTATE_NOTLOADED: break;
    }
}

void CStreaming::SetModelIsDeletable(int id) { ReleaseModel(id, STREAMFLAGS_KEEP); }

void CStreaming::SetMissionDoesntRequireModel(int id) { ReleaseModel(id, STREAMFLAGS_MISSION); }

void CStreaming::SetModelTxdIsDeletable(int modelId) {
    const CBaseModelInfo *model = CModelInfo::GetModelInfo(modelId);
    if(model && model->m_txdSlot != -1)
        SetModelIsDeletable(STREAM_OFFSET_TXD + model->m_txdSlot);
}

void CStreaming::ReleaseModel(int id, int flag) {
    CStreamingInfo *info = GetInfo(id);
    if(!info)
        return;
    info->m_flags &= ~flag;
    if(info->IsHeld() || CModelInfo::IsVehicleModel(id)) // vehicles have a ring of their own
        return;
    if(!info->IsLoaded())
        RemoveModel(id);
    else if(!info->IsOnList())
        info->AddToList(&ms_startLoadedList);
}

// ---------------------------------------------------------------- making room

bool CStreaming::RemoveLeastUsedModel(int excludedFlags) {
    for(const CStreamingInfo *info = ms_endLoadedList.m_prev; info != &ms_startLoadedList; info = info->m_prev) {
        const int id = GetId(info);
        if(!(info->m_flags & excludedFlags) && !Needs::IsInUse(id)) {
            if(CTimer::GetFrameNumber() - info->m_usedIn <= 1) // it would come back at once, and drive out another
                ms_framesWithoutRoom = FRAMES_WITHOUT_ROOM;
            RemoveModel(id);
            return true;
        }
    }
    const int fewestVehicles = CGameInfo::currArea == AREA_MAIN_MAP ? 8 : 5;
    return ms_numVehiclesLoaded >= fewestVehicles && RemoveLoadedVehicle();
}

void CStreaming::MakeSpaceFor(size_t bytes) {
    if(ms_memoryAvailable == 0)
        SetMemoryLimit();
    const size_t limit = ms_memoryAvailable > bytes ? ms_memoryAvailable - bytes : 0;
    while(ms_memoryUsed >= limit)
        if(!RemoveLeastUsedModel(0)) {
            DeleteRwObjectsBehindCamera(limit);
            break;
        }
}

void CStreaming::RemoveAllUnusedModels() {
    for(int i = 0; i < MAX_LOADED_VEHICLES; i++)
        RemoveLoadedVehicle();
    for(int id = FIRST_MAP_MODEL; id < NUM_MODELS; id++) {
        const bool canComeBack = IsObjectInCdImage(id);
        if(canComeBack && IsLoaded(id) && !Needs::IsInUse(id))
            RemoveModel(id);
    }
}

// ---------------------------------------------------------------- saved games

// One byte for each model id: the flags, of which only "the mission holds it" counts.
void CStreaming::MemoryCardSave(uint8_t *buffer, uint32_t *size) {
    CSaveWriter writer(buffer);
    for(int id = 0; id < NUM_MODELS; id++) {
        const CStreamingInfo &info = ms_aInfoForModel[id];
        const bool isHeld = info.m_loadState != STREAMSTATE_NOTLOADED && (info.m_flags & STREAMFLAGS_MISSION);
        writer.Write<uint8_t>(isHeld ? STREAMFLAGS_MISSION : 0);
    }
    *size = writer.GetCount();
}

void CStreaming::MemoryCardLoad(const uint8_t *buffer, uint32_t size) {
    if(!KX7_CHECK(size == NUM_MODELS))
        return;
    const auto isHeldVehicle = [buffer](int id) {
        return buffer[id] & STREAMFLAGS_MISSION && CModelInfo::IsVehicleModel(id);
    };
    int numVehicles = 0;
    for(int id = 0; id < NUM_MODELS; id++)
        numVehicles += isHeldVehicle(id);
    if(numVehicles > MAX_LOADED_VEHICLES) { // no mission can, and to read the whole city would take its time
        kx7_debug("[DBG]: the saved game holds %d vehicles at once: damaged\n", numVehicles);
        return;
    }
    for(int id = 0; id < NUM_MODELS; id++)
        if(buffer[id] & STREAMFLAGS_MISSION)
            RequestModel(id, STREAMFLAGS_MISSION);
}
