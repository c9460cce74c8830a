#include "rw/RwHelper.h"

#include "core/debug/Debug.h"
#include "fakerw/Rp.h"

#include <algorithm>

using namespace rw;

bool gBackfaceCulling = true;
uint8_t gPS2alphaTest = 1;
bool bDebugRenderGroups;

// ---------------------------------------------------------------- drawing

static void setState(RwRenderState state, uint32_t value) {
    RwRenderStateSet(state, reinterpret_cast<void *>(uintptr_t(value)));
}

static uint32_t fogColour = 0xFF000000;

void SetFogColour(int32_t red, int32_t green, int32_t blue) { fogColour = 0xFF000000 | red << 16 | green << 8 | blue; }

void DefinedState() {
    setState(rwSTATETEXTUREADDRESS, Texture::WRAP);
    setState(rwSTATETEXTUREPERSPECTIVE, true);
    setState(rwSTATEZTEST, true);
    setState(rwSTATEZWRITE, true);
    setState(rwSTATESHADEMODE, 2);
    setState(rwSTATETEXTUREFILTER, Texture::LINEAR);
    setState(rwSTATEVERTEXALPHA, false);
    setState(rwSTATESRCBLEND, BLEND_SRCALPHA);
    setState(rwSTATEDESTBLEND, BLEND_INVSRCALPHA);
    setState(rwSTATEBORDERCOLOR, 0xFF000000);
    setState(rwSTATEFOG, false);
    setState(rwSTATEFOGCOLOR, fogColour);
    setState(rwSTATEFOGTYPE, 1);
    setState(rwSTATECULLMODE, CULL_NONE);
    SetRenderState(ALPHATESTFUNC, ALPHATEST_ATLEAST);
    SetRenderState(ALPHATESTREF, 3);
    SetRenderState(GSALPHATEST, gPS2alphaTest);
}

void SetCullMode(uint32_t mode) { setState(rwSTATECULLMODE, gBackfaceCulling ? mode : uint32_t(CULL_NONE)); }

static uint32_t saved_alphafunc, saved_alpharef;

void SetAlphaTest(uint32_t) {
    saved_alphafunc = GetRenderState(ALPHATESTFUNC);
    saved_alpharef = GetRenderState(ALPHATESTREF);
    SetRenderState(ALPHATESTFUNC, ALPHATEST_ATLEAST);
    SetRenderState(ALPHATESTREF, 0);
}

void RestoreAlphaTest() {
    SetRenderState(ALPHATESTFUNC, saved_alphafunc);
    SetRenderState(ALPHATESTREF, saved_alpharef);
}

void PushRendergroup(const char *name) {
    if(bDebugRenderGroups)
        mtl::pushDebugGroup(name);
}

void PopRendergroup() {
    if(bDebugRenderGroups)
        mtl::popDebugGroup();
}

void Im2DRenderQuad(float x1, float y1, float x2, float y2, float z, float recipZ, float uvOffset) {
    RwIm2DVertex corners[4];
    for(int i = 0; i < 4; i++) {
        const bool isRight = i / 2 == 1, isLow = i % 2 == 1;
        RwIm2DVertexSetScreenX(&corners[i], isRight ? x2 : x1);
        RwIm2DVertexSetScreenY(&corners[i], isLow ? y2 : y1);
        RwIm2DVertexSetScreenZ(&corners[i], z);
        RwIm2DVertexSetRecipCameraZ(&corners[i], recipZ);
        RwIm2DVertexSetIntRGBA(&corners[i], 255, 255, 255, 255);
        RwIm2DVertexSetU(&corners[i], uvOffset + isRight, recipZ);
        RwIm2DVertexSetV(&corners[i], uvOffset + isLow, recipZ);
    }
    RwIm2DRenderPrimitive(PRIM_TRISTRIP, corners, 4);
}

// ---------------------------------------------------------------- pictures that the game makes itself

RwRaster *MakeRaster(RwImage *image) {
    if(!image)
        return nullptr;
    int32_t width, height, depth, format;
    RwRaster *raster = nullptr;
    if(RwImageFindRasterFormat(image, Raster::TEXTURE, &width, &height, &depth, &format))
        raster = RwRasterCreate(width, height, depth, format);
    if(raster)
        RwRasterSetFromImage(raster, image);
    RwImageDestroy(image);
    return raster;
}

RwTexture *MakeTexture(RwImage *image) {
    RwRaster *raster = MakeRaster(image);
    return raster ? RwTextureCreate(raster) : nullptr;
}

// ---------------------------------------------------------------- first ones

// For the iterators: remembers the first thing and ends the walk.
template <class T>
static T *takeFirst(T *thing, void *data) {
    *static_cast<T **>(data) = thing;
    return nullptr;
}

RwFrame *GetFirstChild(RwFrame *frame) {
    RwFrame *first = nullptr;
    RwFrameForAllChildren(frame, takeFirst<RwFrame>, &first);
    return first;
}

RwObject *GetFirstObject(RwFrame *frame) {
    RwObject *first = nullptr;
    RwFrameForAllObjects(frame, takeFirst<RwObject>, &first);
    return first;
}

RpAtomic *GetFirstAtomic(RpClump *clump) {
    RpAtomic *first = nullptr;
    RpClumpForAllAtomics(clump, takeFirst<RpAtomic>, &first);
    return first;
}

RwTexture *GetFirstTexture(RwTexDictionary *dictionary) {
    RwTexture *first = nullptr;
    RwTexDictionaryForAllTextures(dictionary, takeFirst<RwTexture>, &first);
    return first;
}

static RpMaterial *SetCompAlphaCB(RpMaterial *material, void *data) {
    RwRGBA color = *RpMaterialGetColor(material);
    color.alpha = static_cast<uint8_t>(*static_cast<int *>(data));
    return RpMaterialSetColor(material, &color);
}

RpAtomic *SetAtomicAlphaCB(RpAtomic *atomic, void *data) {
    RpGeometry *geometry = RpAtomicGetGeometry(atomic);
    RpGeometrySetFlags(geometry, RpGeometryGetFlags(geometry) | RpGeometry::MODULATE);
    RpGeometryForAllMaterials(geometry, SetCompAlphaCB, data);
    return atomic;
}

// ---------------------------------------------------------------- bones

bool IsClumpSkinned(RpClump *clump) {
    RpAtomic *atomic = GetFirstAtomic(clump);
    return atomic && RpSkinGeometryGetSkin(RpAtomicGetGeometry(atomic));
}

RpHAnimHierarchy *GetAnimHierarchyFromSkinClump(RpClump *clump) {
    RpAtomic *atomic = GetFirstAtomic(clump);
    return atomic ? RpSkinAtomicGetHAnimHierarchy(atomic) : nullptr;
}

static RwFrame *findHierarchy(RwFrame *frame, void *data) {
    if(RpHAnimHierarchy *hierarchy = RpHAnimFrameGetHierarchy(frame)) {
        *static_cast<RpHAnimHierarchy **>(data) = hierarchy;
        return nullptr;
    }
    RwFrameForAllChildren(frame, findHierarchy, data);
    return frame;
}

RpHAnimHierarchy *GetAnimHierarchyFromClump(RpClump *clump) {
    RpHAnimHierarchy *hierarchy = nullptr;
    RwFrameForAllChildren(RpClumpGetFrame(clump), findHierarchy, &hierarchy);
    return hierarchy;
}

// Calls the function with each bone behind the first and its parent.
template <class Function>
static void forBones(const RpHAnimHierarchy *hierarchy, int32_t numBones, Function function) {
    const int32_t MAX_OPEN_PARENTS = 64;
    int32_t open[MAX_OPEN_PARENTS], numOpen = 0, parent = 0;
    for(int32_t i = 1; i < std::min(numBones, hierarchy->numNodes); i++) {
        function(i, parent);
        const int32_t flags = hierarchy->nodeInfo[i].flags;
        if((flags & HAnimHierarchy::PUSH) && numOpen < MAX_OPEN_PARENTS)
            open[numOpen++] = parent;
        parent = !(flags & HAnimHierarchy::POP) ? i : numOpen > 0 ? open[--numOpen] : 0;
    }
}

void SkinGetBonePositionsToTable(RpClump *clump, RwV3d *table) {
    if(!table)
        return;
    RpAtomic *atomic = GetFirstAtomic(clump);
    if(!KX7_CHECK(atomic))
        return;
    RpSkin *skin = RpSkinGeometryGetSkin(RpAtomicGetGeometry(atomic));
    if(!KX7_CHECK(skin))
        return;
    RpHAnimHierarchy *hier = GetAnimHierarchyFromSkinClump(clump);
    if(!KX7_CHECK(hier))
        return;
    const RwMatrix *toBone = RpSkinGetSkinToBoneMatrices(skin);
    table[0] = { 0, 0, 0 };
    forBones(hier, RpSkinGetNumBones(skin), [&](int32_t bone, int32_t parent) {
        RwMatrix inverse = {};
        RwMatrixInvert(&inverse, &toBone[bone]);
        RwV3dTransformPoints(&table[bone], &inverse.pos, 1, &toBone[parent]);
    });
}

RpHAnimAnimation *HAnimAnimationCreateForHierarchy(RpHAnimHierarchy *hierarchy) {
    const int32_t numNodes = hierarchy->numNodes;
    RpHAnimAnimation *animation = RpHAnimAnimationCreate(1, 2 * numNodes, 0, 0.0f);
    if(!animation)
        return nullptr;
    RpHAnimKeyFrame *frames = static_cast<RpHAnimKeyFrame *>(animation->keyframes);
    for(int32_t i = 0; i < 2 * numNodes; i++)
        frames[i] = { nullptr, float(i / numNodes), { 0, 0, 0, 1 }, { 0, 0, 0 } };
    return animation;
}

RpAtomic *AtomicRemoveAnimFromSkinCB(RpAtomic *atomic, void *) {
    if(!RpSkinGeometryGetSkin(RpAtomicGetGeometry(atomic)))
        return atomic;
    RpHAnimHierarchy *hierarchy = RpSkinAtomicGetHAnimHierarchy(atomic);
    if(hierarchy && hierarchy->interpolator->currentAnim) {
        RpHAnimAnimationDestroy(hierarchy->interpolator->currentAnim);
        hierarchy->interpolator->currentAnim = nullptr;
    }
    return atomic;
}

void FindBoneParents(const RpHAnimHierarchy *hierarchy, int32_t *parents, int32_t numBones) {
    parents[0] = 0;
    forBones(hierarchy, numBones, [&](int32_t bone, int32_t parent) { parents[bone] = parent; });
}

void RenderSkeleton(RpHAnimHierarchy *hierarchy) {
    const RwMatrix *matrices = RpHAnimHierarchyGetMatrixArray(hierarchy);
    if(!matrices)
        return;
    forBones(hierarchy, hierarchy->numNodes, [&](int32_t bone, int32_t parent) {
        CDebugNotes::AddLine(matrices[parent].pos, matrices[bone].pos, 0xFFFFFFFF, 0xFFFFFFFF);
    });
}

// ---------------------------------------------------------------- bounds

RpClump *RpClumpGetBoundingSphere(RpClump *clump, RwSphere *sphere, bool useLTM) {
    const int32_t numAtomics = clump && sphere ? RpClumpGetNumAtomics(clump) : 0;
    if(numAtomics == 0)
        return nullptr;
    RwFrame *frame = RpClumpGetFrame(clump);
    const RwMatrix *matrix = useLTM ? RwFrameGetLTM(frame) : RwFrameGetMatrix(frame);
    const auto centerOf = [matrix](RpAtomic *atomic) {
        RwV3d center;
        return *RwV3dTransformPoints(&center, &RpAtomicGetBoundingSphere(atomic)->center, 1, matrix);
    };

    RwV3d mean = { 0, 0, 0 };
    for(RpAtomic *atomic : each(clump->atomics, &Atomic::inClump))
        mean = add(mean, scale(centerOf(atomic), 1.0f / numAtomics));
    sphere->radius = 0.0f;
    for(RpAtomic *atomic : each(clump->atomics, &Atomic::inClump))
        sphere->radius =
            std::max(sphere->radius, length(sub(centerOf(atomic), mean)) + RpAtomicGetBoundingSphere(atomic)->radius);
    RwMatrix inverse = {};
    RwMatrixInvert(&inverse, matrix);
    RwV3dTransformPoints(&sphere->center, &mean, 1, &inverse);
    return clump;
}
