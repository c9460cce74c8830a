// Model files: who gets the atomics and clumps in them.

#include "core/Debug.h"
#include "core/FileLoader.h"
#include "fakerw/Rp.h"
#include "modelinfo/ClumpModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "renderer/VisibilityPlugins.h"
#include "rw/ClumpRead.h"
#include "rw/NodeName.h"
#include "rw/RwHelper.h"

#include <cctype>
#include <cstdio>
#include <cstdlib>

// "bench_l1" is the model "bench" in its level of detail 1. Answers where the suffix begins; null and level 0 without
// one.
static const char *FindLodSuffix(const char *frameName, int &level) {
    const char *suffix = nullptr;
    for(const char *c = frameName; *c; c++)
        if(c[0] == '_' && (c[1] == 'l' || c[1] == 'L') && isdigit(static_cast<unsigned char>(c[2])))
            suffix = c;
    level = suffix ? atoi(suffix + 2) : 0;
    return suffix;
}

// The atomic leaves its clump and becomes one of the model's. Stays where it is when the model has no such level.
static void GiveToModel(RpAtomic *atomic, CSimpleModelInfo &info, int level) {
    if(!KX7_CHECK(level < MAX_MODEL_ATOMICS))
        return;
    CVisibilityPlugins::SetAtomicRenderCallback(atomic, nullptr);
    RpClumpRemoveAtomic(RpAtomicGetClump(atomic), atomic);
    RpAtomicSetFrame(atomic, RwFrameCreate());
    CVisibilityPlugins::SetAtomicModelInfo(atomic, &info);
    info.SetAtomic(level, atomic);
}

static RpClump *ReadClump(RwStream *stream) {
    RpClump *clump = RpClumpStreamRead(stream);
    if(clump)
        RpClumpForAllAtomics(clump, ConvertPlatformAtomic, nullptr);
    return clump;
}

static bool FindClump(RwStream *stream) { return RwStreamFindChunk(stream, rw::ID_CLUMP, nullptr, nullptr); }

// ---------------------------------------------------------------- from the archive

static RpAtomic *SetRelatedModelInfoCB(RpAtomic *atomic, void *info) {
    int level;
    FindLodSuffix(GetFrameNodeName(RpAtomicGetFrame(atomic)), level);
    GiveToModel(atomic, *static_cast<CSimpleModelInfo *>(info), level);
    return atomic;
}

bool CFileLoader::LoadAtomicFile(RwStream *stream, int id) {
    CBaseModelInfo *mi = CModelInfo::GetModelInfo(id);
    if(!KX7_CHECK(mi && mi->IsSimple()))
        return false;
    if(!FindClump(stream))
        return true;
    RpClump *clump = ReadClump(stream);
    if(!clump)
        return false;
    RpClumpForAllAtomics(clump, SetRelatedModelInfoCB, static_cast<CSimpleModelInfo *>(mi));
    RpClumpDestroy(clump);
    return true;
}

static CClumpModelInfo *GetClumpModel(int id) {
    CBaseModelInfo *mi = CModelInfo::GetModelInfo(id);
    return KX7_CHECK(mi && mi->IsClump()) ? static_cast<CClumpModelInfo *>(mi) : nullptr;
}

bool CFileLoader::LoadClumpFile(RwStream *stream, int id) {
    CClumpModelInfo *info = GetClumpModel(id);
    RpClump *clump = info && FindClump(stream) ? ReadClump(stream) : nullptr;
    if(clump)
        info->SetClump(clump);
    return clump;
}

bool CFileLoader::StartLoadClumpFile(RwStream *stream, int id) {
    const CClumpModelInfo *info = GetClumpModel(id);
    if(!info || !FindClump(stream)) {
        printf("FAILED");
        return false;
    }
    printf("Start loading %s\n", info->GetName());
    return RpClumpQorStreamRead1(stream);
}

bool CFileLoader::FinishLoadClumpFile(RwStream *stream, int id) {
    CClumpModelInfo *info = GetClumpModel(id);
    if(!info) {
        RpClumpQorCancelStream();
        return false;
    }
    printf("Finish loading %s\n", info->GetName());
    RpClump *clump = RpClumpQorStreamRead2(stream);
    if(!clump) {
        printf("FAILED");
        return false;
    }
    RpClumpForAllAtomics(clump, ConvertPlatformAtomic, nullptr);
    info->SetClump(clump);
    return true;
}

// ---------------------------------------------------------------- by path

RpClump *CFileLoader::LoadAtomicFile2Return(const char *path) {
    kx7_debug("[DBG]: Loading model file %s\n", path);
    RwStream *stream = RwStreamOpen(rwSTREAMFILENAME, rwSTREAMREAD, path);
    if(!stream)
        return nullptr;
    RpClump *clump = FindClump(stream) ? ReadClump(stream) : nullptr;
    RwStreamClose(stream, nullptr);
    return clump;
}
