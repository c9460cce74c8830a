// What vehicles reflect.

#include "extras/looks/CustomPipes.h"

#include "core/game/Scene.h"
#include "core/player/PlayerInfo.h"
#include "entities/Entity.h"
#include "fakerw/Rp.h"
#include "renderer/scene/Renderer.h"
#include "renderer/sky/TimeCycle.h"
#include "rw/RwHelper.h"

namespace CustomPipes {

bool bRenderingEnvMap;
RwTexture *EnvMapTex;
RwTexture *EnvMaskTex;

static RwCamera *EnvMapCam;
static const int EnvMapSize = 128; // pixels

void DestroyEnvMap() {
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

bool CreateEnvMap() {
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
