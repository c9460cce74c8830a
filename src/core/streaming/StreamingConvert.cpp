// From the bytes of a file to the engine's objects.

#include "animation/AnimManager.h"
#include "collision/ColStore.h"
#include "core/debug/Debug.h"
#include "core/files/DataFile.h"
#include "core/level/FileLoader.h"
#include "core/streaming/CdStream.h"
#include "core/streaming/StreamingNeeds.h"
#include "fakerw/Rw.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "rw/ClumpRead.h"
#include "rw/TxdStore.h"
#include "skel/RsGlobal.h"

#include <set>
#include <string>

const float SLOW_CONVERSION = 5.0f; // ms: a frame has 33
const int MAX_FAILURES = 3;

float CStreaming::timeProcessingTXD;
float CStreaming::timeProcessingDFF;

// One function for each kind of file, and how it ends.
struct CStreaming::Conversion {
    static void ConvertModel(uint8_t *buffer, int id);
    static void ConvertTxd(uint8_t *buffer, int id);
    static void ConvertCol(uint8_t *buffer, int id);
    static void ConvertAnims(uint8_t *buffer, int id);
    static void AddLoaded(int id);
    static void Failed(int id);
};

// The file in memory as a stream of the engine.
class CFileStream {
public:
    CFileStream(uint8_t *buffer, uint32_t numSectors) : m_block{ buffer, numSectors * CDSTREAM_SECTOR_SIZE } {
        m_stream = RwStreamOpen(rwSTREAMMEMORY, rwSTREAMREAD, &m_block);
    }
    ~CFileStream() { RwStreamClose(m_stream, nullptr); }
    CFileStream(const CFileStream &) = delete;
    operator RwStream *() const { return m_stream; }

private:
    RwMemoryBlock m_block;
    RwStream *m_stream;
};

// Adds the time since its start to a sum of this frame, and names a file that took long.
class CConversionTimer {
public:
    explicit CConversionTimer(int id) : m_id(id) {}
    ~CConversionTimer() {
        const float time = static_cast<float>(RsTimer() - m_start);
        if(IsModelId(m_id))
            CStreaming::timeProcessingDFF += time;
        else if(IsTxdId(m_id))
            CStreaming::timeProcessingTXD += time;
        if(time > SLOW_CONVERSION)
            kx7_debug("[DBG]: %s took %d ms\n", GetObjectName(m_id), static_cast<int>(time));
    }

private:
    int m_id;
    double m_start = RsTimer();
};

// While it lives, the terminal hears which textures the model names and nobody has: it is white there.
class CMissingTextures {
public:
    explicit CMissingTextures(const CBaseModelInfo &model) {
        ms_model = &model;
        rw::Texture::readCB = Read;
    }
    ~CMissingTextures() { rw::Texture::readCB = ms_usualReadCB; }
    CMissingTextures(const CMissingTextures &) = delete;

private:
    static RwTexture *Read(const char *name, const char *mask) {
        RwTexture *texture = ms_usualReadCB(name, mask); // from a picture
        const std::string txd = GetObjectName(STREAM_OFFSET_TXD + ms_model->m_txdSlot);
        if(!texture && *name && ms_told.insert(txd + "/" + name).second)
            CDataFile::BadLine("neither %s nor generic.txd has the texture %s for %s", txd.c_str(), name,
                               ms_model->GetName());
        return texture;
    }

    static inline const CBaseModelInfo *ms_model;
    static inline const rw::Texture::Read ms_usualReadCB = rw::Texture::readCB;
    static inline std::set<std::string> ms_told; // models come and go
};

// While a model is converted, nobody may take its textures and animations away.
static void HoldDependencies(CBaseModelInfo &model) {
    if(model.m_txdSlot != -1) {
        CTxdStore::AddRef(model.m_txdSlot);
        CTxdStore::SetCurrentTxd(model.m_txdSlot);
    }
    if(model.GetAnimFileIndex() != -1)
        CAnimManager::AddAnimBlockRef(model.GetAnimFileIndex());
}

static void ReleaseDependencies(CBaseModelInfo &model) {
    if(model.m_txdSlot != -1)
        CTxdStore::RemoveRefWithoutDelete(model.m_txdSlot);
    if(model.GetAnimFileIndex() != -1)
        CAnimManager::RemoveAnimBlockRefWithoutDelete(model.GetAnimFileIndex());
}

void CStreaming::ConvertBufferToObject(uint8_t *buffer, int id) {
    const CConversionTimer timer(id);
    if(IsModelId(id))
        Conversion::ConvertModel(buffer, id);
    else if(!Needs::IsWanted(id)) // whoever asked for its model has changed his mind
        RemoveModel(id);
    else if(IsTxdId(id))
        Conversion::ConvertTxd(buffer, id);
    else if(IsColId(id))
        Conversion::ConvertCol(buffer, id);
    else
        Conversion::ConvertAnims(buffer, id);
}

void CStreaming::Conversion::ConvertModel(uint8_t *buffer, int id) {
    CStreamingInfo &info = ms_aInfoForModel[id];
    CBaseModelInfo &model = *CModelInfo::GetModelInfo(id);
    if(!Needs::HasDependencies(id)) {
        RequestAgain(id);
        return;
    }
    HoldDependencies(model);
    const CFileStream stream(buffer, info.m_size);
    const CMissingTextures missingTextures(model);
    bool isLoaded;
    if(model.IsSimple()) {
        isLoaded = CFileLoader::LoadAtomicFile(stream, id);
    } else if(model.m_type == MITYPE_VEHICLE) {
        if(CFileLoader::StartLoadClumpFile(stream, id)) {
            info.m_loadState = STREAMSTATE_STARTED;
            return;
        }
        isLoaded = false;
    } else {
        isLoaded = CFileLoader::LoadClumpFile(stream, id);
    }
    ReleaseDependencies(model);
    if(!isLoaded) {
        Failed(id);
        return;
    }
    if(model.IsSimple()) {
        CSimpleModelInfo &simple = static_cast<CSimpleModelInfo &>(model);
        if(!simple.bIsBigBuilding)
            simple.m_alpha = info.m_flags & STREAMFLAGS_NOFADE ? 255 : 0;
    }
    AddLoaded(id);
}

void CStreaming::Conversion::ConvertTxd(uint8_t *buffer, int id) {
    CStreamingInfo &info = ms_aInfoForModel[id];
    const int slot = id - STREAM_OFFSET_TXD;
    const CFileStream stream(buffer, info.m_size);
    if(ms_bLoadingBigModel || info.m_size > LARGE_FILE) {
        if(CTxdStore::StartLoadTxd(slot, stream))
            info.m_loadState = STREAMSTATE_STARTED;
        else
            Failed(id);
    } else if(CTxdStore::LoadTxd(slot, stream)) {
        AddLoaded(id);
    } else {
        Failed(id);
    }
}

void CStreaming::Conversion::ConvertCol(uint8_t *buffer, int id) {
    const CStreamingInfo &info = ms_aInfoForModel[id];
    const int slot = id - STREAM_OFFSET_COL, size = static_cast<int>(info.m_size * CDSTREAM_SECTOR_SIZE);
    if(!CColStore::LoadCol(slot, buffer, size)) {
        if(info.m_numFailures < MAX_FAILURES - 1) {
            Failed(id);
            return;
        }
        CColStore::GetSlot(slot)->isLoaded = true; // the ground before the damaged place is better than none
    }
    AddLoaded(id);
}

void CStreaming::Conversion::ConvertAnims(uint8_t *buffer, int id) {
    const CFileStream stream(buffer, ms_aInfoForModel[id].m_size);
    if(!CAnimManager::LoadAnimFile(stream, true, nullptr)) {
        Failed(id);
        return;
    }
    CAnimManager::CreateAnimAssocGroups();
    AddLoaded(id);
}

void CStreaming::FinishLoadingLargeFile(uint8_t *buffer, int id) {
    CStreamingInfo &info = ms_aInfoForModel[id];
    if(info.m_loadState != STREAMSTATE_STARTED) // removed meanwhile
        return;
    const CConversionTimer timer(id);
    const CFileStream stream(buffer, info.m_size);
    info.m_loadState = STREAMSTATE_READING; // what the first half left behind is taken over here, whatever comes of it
    bool isLoaded = false;
    if(IsTxdId(id)) {
        const int slot = id - STREAM_OFFSET_TXD;
        CTxdStore::AddRef(slot);
        isLoaded = CTxdStore::FinishLoadTxd(slot, stream);
        CTxdStore::RemoveRefWithoutDelete(slot);
    } else if(IsModelId(id)) {
        CBaseModelInfo &model = *CModelInfo::GetModelInfo(id);
        if(model.m_txdSlot != -1)
            CTxdStore::SetCurrentTxd(model.m_txdSlot);
        const CMissingTextures missingTextures(model);
        isLoaded = CFileLoader::FinishLoadClumpFile(stream, id);
        ReleaseDependencies(model);
    } else {
        kx7_assert("0 && \"invalid streamId\"", __FILE__, __LINE__, __func__);
    }
    if(!isLoaded) {
        Conversion::Failed(id);
        return;
    }
    Conversion::AddLoaded(id);
    if(!IsModelId(id) || AddToLoadedVehiclesList(id))
        return;
    if(info.IsHeld())
        RequestAgain(id);
    else
        RemoveModel(id);
}

// Its record says already that nothing is loaded.
void CStreaming::CancelLargeFile(int id) {
    if(IsTxdId(id)) {
        CTxdStore::RemoveTxd(id - STREAM_OFFSET_TXD);
    } else {
        RpClumpQorCancelStream();
        ReleaseDependencies(*CModelInfo::GetModelInfo(id));
    }
}

void CStreaming::Conversion::AddLoaded(int id) {
    CStreamingInfo &info = ms_aInfoForModel[id];
    info.m_loadState = STREAMSTATE_LOADED;
    info.m_numFailures = 0;
    ms_memoryUsed += static_cast<size_t>(info.m_size) * CDSTREAM_SECTOR_SIZE;

    // Vehicles, people and the ground are kept in numbers of their own; they do not compete with the houses.
    const ModelInfoType type = IsModelId(id) ? CModelInfo::GetModelInfo(id)->m_type : MITYPE_NONE;
    const bool competes = type != MITYPE_VEHICLE && type != MITYPE_PED && !IsColId(id);
    if(competes && !info.IsHeld())
        info.AddToList(&ms_startLoadedList);
}

// Files are read again, in case that the bytes were damaged on their way; but not for ever.
void CStreaming::Conversion::Failed(int id) {
    CStreamingInfo &info = ms_aInfoForModel[id];
    kx7_debug("[DBG]: Failed to load %s\n",
              IsModelId(id) ? CModelInfo::GetModelInfo(id)->GetName() : GetObjectName(id));
    if(++info.m_numFailures < MAX_FAILURES)
        RequestAgain(id);
    else
        GiveUpFile(id);
}
