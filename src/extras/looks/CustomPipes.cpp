#include "extras/looks/CustomPipes.h"

#include "core/debug/Debug.h"
#include "core/game/Scene.h"
#include "core/player/PlayerInfo.h"
#include "entities/Entity.h"
#include "fakerw/Rp.h"
#include "renderer/scene/Renderer.h"
#include "renderer/sky/TimeCycle.h"
#include "rw/RwHelper.h"
#include "rw/TexRead.h"
#include "rw/TxdStore.h"

#include <cstdio>

namespace CustomPipes {

bool bRenderingEnvMap;
RwTexture *EnvMapTex;

static RwTexDictionary *neoTxd;
static RwTexture *EnvMaskTex; // darkens the edges of the reflection
static RwCamera *EnvMapCam;
static const int EnvMapSize = 128; // pixels
static RwTexDictionary *genericTxd;
static rw::Texture::Find defaultFindCB;

// ---------------------------------------------------------------- what materials carry

struct CustomMaterial {
    RwTexture *glossTexture; // the dictionary's
    bool wasLookedUp;
};
static int32_t CustomMatOffset = -1;

static CustomMaterial &DataOf(void *material, int32_t offset) {
    return *reinterpret_cast<CustomMaterial *>(static_cast<uint8_t *>(material) + offset);
}

void CustomPipeRegister() {
    const uint32_t ID_CUSTOM_MATERIAL = 0x253F280;
    CustomMatOffset = rw::Material::s_plglist.registerPlugin(
        sizeof(CustomMaterial), ID_CUSTOM_MATERIAL,
        [](void *object, int32_t offset, int32_t) {
            DataOf(object, offset) = {};
            return object;
        },
        nullptr,
        [](void *dst, void *src, int32_t offset, int32_t) {
            DataOf(dst, offset) = DataOf(src, offset);
            return dst;
        });
}

RwTexture *GetGlossTex(RpMaterial *material) {
    if(!neoTxd || CustomMatOffset < 0)
        return nullptr;
    CustomMaterial &data = DataOf(material, CustomMatOffset);
    if(!data.wasLookedUp) {
        char name[rw::Texture::NAME_SIZE + 8];
        snprintf(name, sizeof(name), "%s_gloss", RwTextureGetName(RpMaterialGetTexture(material)));
        data.glossTexture = RwTexDictionaryFindNamedTexture(neoTxd, name);
        data.wasLookedUp = true;
    }
    return data.glossTexture;
}

// ---------------------------------------------------------------- life cycle

static void LoadDictionary() {
    const char *const PATH = "neo/neo.txd";
    RwStream *stream = RwStreamOpen(rwSTREAMFILENAME, rwSTREAMREAD, PATH);
    if(!stream) {
        printf("Error: couldn't open '%s'\n", PATH);
        return;
    }
    if(RwStreamFindChunk(stream, rw::ID_TEXDICTIONARY, nullptr, nullptr))
        neoTxd = RwTexDictionaryQorStreamRead(stream);
    RwStreamClose(stream, nullptr);
    if(neoTxd)
        EnvMaskTex = RwTexDictionaryFindNamedTexture(neoTxd, "CarReflectionMask");
}

static void DestroyEnvMap() {
    if(EnvMapTex) {
        RwTextureSetRaster(EnvMapTex, nullptr); // it is the camera's
        RwTextureDestroy(EnvMapTex);
        EnvMapTex = nullptr;
    }
    if(EnvMapCam && Scene.world)
        RpWorldRemoveCamera(Scene.world, EnvMapCam);
    CameraDestroy(EnvMapCam);
    EnvMapCam = nullptr;
}

static bool CreateEnvMap() {
    EnvMapCam = RwCameraCreate();
    RwFrame *frame = RwFrameCreate();
    RwRaster *picture = RwRasterCreate(EnvMapSize, EnvMapSize, 0, rw::Raster::CAMERATEXTURE);
    RwRaster *depth = RwRasterCreate(EnvMapSize, EnvMapSize, 0, rw::Raster::ZBUFFER);
    if(EnvMapCam) {
        RwCameraSetFrame(EnvMapCam, frame);
        RwCameraSetRaster(EnvMapCam, picture);
        RwCameraSetZRaster(EnvMapCam, depth);
        RpWorldAddCamera(Scene.world, EnvMapCam);
    }
    if(!EnvMapCam || !frame || !picture || !depth)
        return false;
    RwCameraSetNearClipPlane(EnvMapCam, 0.1f);
    RwCameraSetFarClipPlane(EnvMapCam, 250.0f);
    const RwV2d window = { 2.0f, 2.0f };
    RwCameraSetViewWindow(EnvMapCam, &window);
    EnvMapTex = RwTextureCreate(picture);
    if(!EnvMapTex)
        return false;
    RwTextureSetFilterMode(EnvMapTex, rw::Texture::LINEAR);
    RwTextureSetAddressing(EnvMapTex, rw::Texture::CLAMP);

    RwMatrix *matrix = RwFrameGetMatrix(frame); // straight up
    matrix->right = { -1.0f, 0.0f, 0.0f };
    matrix->up = { 0.0f, -1.0f, 0.0f };
    matrix->at = { 0.0f, 0.0f, 1.0f };
    RwMatrixUpdate(matrix);
    RwFrameUpdateObjects(frame);

    return true;
}

bool CustomPipeInit() {
    LoadDictionary();
    if(!CreateEnvMap()) {
        DestroyEnvMap();
        return false;
    }
    CreateVehiclePipe();
    CreateWorldPipe();
    CreateGlossPipe();
    CreateRimLightPipes();
    return true;
}

void CustomPipeShutdown() {
    DestroyVehiclePipe();
    DestroyWorldPipe();
    DestroyGlossPipe();
    DestroyRimLightPipes();
    DestroyEnvMap();
    if(neoTxd)
        RwTexDictionaryDestroy(neoTxd);
    neoTxd = nullptr;
    EnvMaskTex = nullptr;
    if(defaultFindCB)
        rw::Texture::findCB = defaultFindCB;
    defaultFindCB = nullptr;
    genericTxd = nullptr; // the store takes it with it
}

// ---------------------------------------------------------------- textures that everybody may use

RwTexture *customFindCB(const char *name, const char *mask) {
    RwTexture *found = defaultFindCB ? defaultFindCB(name, mask) : nullptr;
    return found || !genericTxd ? found : RwTexDictionaryFindNamedTexture(genericTxd, name);
}

void SetTxdFindCallback() {
    if(!defaultFindCB) { // a game that starts anew finds everything as it was
        const int slot = CTxdStore::FindTxdSlot("generic");
        if(slot >= 0) {
            CTxdStore::AddRef(slot);
            genericTxd = CTxdStore::GetSlot(slot)->texDict;
        }
        defaultFindCB = rw::Texture::findCB;
    }
    kx7_check(genericTxd, "genericTxd", "src/extras/custompipes", __LINE__, __func__);
    rw::Texture::findCB = customFindCB;
}

// ---------------------------------------------------------------- which pipeline an atomic has

template <void (*Attach)(RpAtomic *)>
static void AttachToAll(RpClump *clump) {
    RpClumpForAllAtomics(
        clump,
        [](RpAtomic *atomic, void *) {
            Attach(atomic);
            return atomic;
        },
        nullptr);
}

static void Attach(RpAtomic *atomic, rw::ObjPipeline *pipeline) {
    if(pipeline) // else nothing is drawn, or everything as the engine does it
        atomic->pipeline = pipeline;
}
void AttachVehiclePipe(RpAtomic *atomic) { Attach(atomic, vehiclePipe); }
void AttachWorldPipe(RpAtomic *atomic) { Attach(atomic, worldPipe); }
void AttachGlossPipe(RpAtomic *atomic) { Attach(atomic, glossPipe); }
void AttachRimPipe(RpAtomic *atomic) {
    Attach(atomic, RpSkinGeometryGetSkin(RpAtomicGetGeometry(atomic)) ? rimSkinPipe : rimPipe);
}
void AttachVehiclePipe(RpClump *clump) { AttachToAll<AttachVehiclePipe>(clump); }
void AttachWorldPipe(RpClump *clump) { AttachToAll<AttachWorldPipe>(clump); }
void AttachGlossPipe(RpClump *clump) { AttachToAll<AttachGlossPipe>(clump); }
void AttachRimPipe(RpClump *clump) { AttachToAll<AttachRimPipe>(clump); }

// ---------------------------------------------------------------- what vehicles reflect

void RenderEnvMapScene() {
    CRenderer::RenderRoads();
    CRenderer::RenderSolidBuildings();
    CRenderer::RenderEverythingBarRoads();
    CRenderer::RenderFadingInEntities();
}

bool IsMirrored(const CEntity *entity) {
    if(VehiclePipeSwitch != 1 || !EnvMapCam || entity->IsVehicle() || entity->IsPed())
        return false;
    const RwSphere sphere = { entity->GetBoundCentre(), entity->GetBoundRadius() };
    return RwCameraFrustumTestSphere(EnvMapCam, &sphere) != rw::SPHERE_OUTSIDE;
}

static void DarkenEdges() {
    const auto set = [](RwRenderState state, uintptr_t value) {
        RwRenderStateSet(state, reinterpret_cast<void *>(value));
    };
    set(rwSTATEVERTEXALPHA, true);
    set(rwSTATESRCBLEND, rw::BLEND_ZERO);
    set(rwSTATEDESTBLEND, rw::BLEND_SRCCOLOR);
    set(rwSTATEZTEST, false);
    set(rwSTATEFOG, false);
    RwRenderStateSet(rwSTATETEXTURERASTER, RwTextureGetRaster(EnvMaskTex));
    Im2DRenderQuad(0.0f, 0.0f, EnvMapSize, EnvMapSize, RwIm2DGetNearScreenZ(),
                   1.0f / RwCameraGetNearClipPlane(EnvMapCam), 0.0f);
    set(rwSTATEZTEST, true);
    set(rwSTATESRCBLEND, rw::BLEND_SRCALPHA);
    set(rwSTATEDESTBLEND, rw::BLEND_INVSRCALPHA);
}

void EnvMapRender() {
    if(VehiclePipeSwitch != 1 || !EnvMapCam)
        return;
    rw::mtl::velocityCapturePause(1);
    RwCameraEndUpdate(Scene.camera);

    RwFrame *frame = RwCameraGetFrame(EnvMapCam);
    RwFrameGetMatrix(frame)->pos = FindPlayerCoors();
    RwMatrixUpdate(RwFrameGetMatrix(frame));
    RwFrameUpdateObjects(frame);
    RwRGBA sky = { static_cast<uint8_t>(CTimeCycle::m_nCurrentSkyBottomRed),
                   static_cast<uint8_t>(CTimeCycle::m_nCurrentSkyBottomGreen),
                   static_cast<uint8_t>(CTimeCycle::m_nCurrentSkyBottomBlue), 255 };
    RwCameraClear(EnvMapCam, &sky, rw::CLEAR_COLOR | rw::CLEAR_DEPTH);
    RwCameraBeginUpdate(EnvMapCam);
    bRenderingEnvMap = true;
    RenderEnvMapScene();
    bRenderingEnvMap = false;
    if(EnvMaskTex)
        DarkenEdges();
    RwCameraEndUpdate(EnvMapCam);
    RwCameraBeginUpdate(Scene.camera);
    rw::mtl::velocityCapturePause(0);
}

} // namespace CustomPipes
