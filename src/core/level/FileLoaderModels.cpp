// Model files: who gets the atomics and clumps in them.

#include "core/debug/Debug.h"
#include "core/level/FileLoader.h"
#include "fakerw/Rp.h"
#include "modelinfo/ClumpModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "renderer/scene/VisibilityPlugins.h"
#include "rw/ClumpRead.h"
#include "rw/NodeName.h"
#include "rw/RwHelper.h"

#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <cstring>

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

static void InitClump(RpClump *clump) { RpClumpForAllAtomics(clump, ConvertPlatformAtomic, nullptr); }

static RpClump *ReadClump(RwStream *stream) {
    RpClump *clump = RpClumpStreamRead(stream);
    if(clump)
        InitClump(clump);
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
    if(!info->GetColModel()) { // the vehicles' own way: without springs none of them can stand
        kx7_debug("[DBG]: %s has no collision and is left out of the town\n", info->GetName());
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
    InitClump(clump);
    info->SetClump(clump);
    return true;
}

// ---------------------------------------------------------------- by path

// Gives take() each clump of a file, until it answers false.
template <class Take>
static void ForAllClumps(const char *path, Take take) {
    kx7_debug("[DBG]: Loading model file %s\n", path);
    RwStream *stream = RwStreamOpen(rwSTREAMFILENAME, rwSTREAMREAD, path);
    if(!stream) {
        kx7_debug("[DBG]: There is no file %s\n", path);
        return;
    }
    while(FindClump(stream)) {
        RpClump *clump = ReadClump(stream);
        if(!clump || !take(clump))
            break;
    }
    RwStreamClose(stream, nullptr);
}

RpClump *CFileLoader::LoadAtomicFile2Return(const char *path) {
    RpClump *found = nullptr;
    ForAllClumps(path, [&](RpClump *clump) {
        found = clump;
        return false;
    });
    return found;
}

// The model whose name a frame has, its level of detail aside.
static CBaseModelInfo *FindModel(RwFrame *frame, int &level) {
    char name[NODE_NAME_SIZE];
    strcpy(name, GetFrameNodeName(frame));
    if(const char *suffix = FindLodSuffix(name, level))
        name[suffix - name] = '\0';
    return CModelInfo::GetModelInfo(name, nullptr);
}

static RpAtomic *FindRelatedModelInfoCB(RpAtomic *atomic, void *) {
    int level;
    CBaseModelInfo *mi = FindModel(RpAtomicGetFrame(atomic), level);
    if(!mi)
        kx7_debug("[DBG]: Can't find Atomic %s\n", GetFrameNodeName(RpAtomicGetFrame(atomic)));
    else if(KX7_CHECK(mi->IsSimple()))
        GiveToModel(atomic, *static_cast<CSimpleModelInfo *>(mi), level);
    return atomic;
}

void CFileLoader::LoadModelFile(const char *path) {
    ForAllClumps(path, [](RpClump *clump) {
        RpClumpForAllAtomics(clump, FindRelatedModelInfoCB, nullptr);
        RpClumpDestroy(clump);
        return false; // the others are not looked at
    });
}

void CFileLoader::LoadClumpFile(const char *path) {
    ForAllClumps(path, [](RpClump *clump) {
        int level;
        CBaseModelInfo *mi = FindModel(RpClumpGetFrame(clump), level);
        if(mi && KX7_CHECK(mi->IsClump()))
            static_cast<CClumpModelInfo *>(mi)->SetClump(clump);
        else
            RpClumpDestroy(clump);
        return true;
    });
}
