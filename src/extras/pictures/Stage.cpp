#include "extras/pictures/Stage.h"

#include "fakerw/Rp.h"
#include "metal/mtl.h"
#include "rw/RwHelper.h"

const RwRGBA CStage::BACKGROUND = { 130, 160, 190, 255 };

CStage::CStage(int width, int height) {
    m_world = RpWorldCreate(nullptr);
    m_camera = CameraCreate(width, height, true);
    RwRect size = { 0, 0, width, height };
    CameraSize(m_camera, &size, VIEW, static_cast<float>(width) / static_cast<float>(height));
    RwCameraSetNearClipPlane(m_camera, 0.05f);
    RwCameraSetFarClipPlane(m_camera, 1000.0f);
    RpWorldAddCamera(m_world, m_camera);
    m_sky = AddLight(m_world, rw::Light::AMBIENT, 0.55f);
    m_sun = AddLight(m_world, rw::Light::DIRECTIONAL, 0.65f);
    const RwV3d up = { 0, 0, 1 }, across = { 1, 0, 0 };
    RwFrameRotate(m_sun->getFrame(), &across, 125.0f, rwREPLACE);
    RwFrameRotate(m_sun->getFrame(), &up, -30.0f, rwPOSTCOMBINE);
}

CStage::~CStage() {
    for(RpLight *light : { m_sky, m_sun })
        RemoveLight(m_world, light);
    RpWorldRemoveCamera(m_world, m_camera);
    CameraDestroy(m_camera);
    RpWorldDestroy(m_world);
}

RpLight *CStage::AddLight(RpWorld *world, int32_t type, float brightness) {
    RpLight *light = rw::Light::create(type);
    light->setColor(brightness, brightness, brightness);
    light->setFrame(RwFrameCreate());
    RpWorldAddLight(world, light);
    return light;
}

void CStage::RemoveLight(RpWorld *world, RpLight *light) {
    RpWorldRemoveLight(world, light);
    RwFrame *frame = light->getFrame();
    light->destroy();
    RwFrameDestroy(frame);
}

const uint8_t *CStage::Take(const RwV3d &eye, const RwV3d &target, const std::function<void()> &draw, int32_t *outWidth,
                            int32_t *outHeight) {
    RwMatrix view;
    RwMatrixSetIdentity(&view);
    view.at = rw::normalize(rw::sub(target, eye));
    view.right = rw::normalize(rw::cross({ 0, 0, 1 }, view.at)); // the engine's right row points to the left
    view.up = rw::cross(view.at, view.right);
    view.pos = eye;
    RwMatrixUpdate(&view);
    RwFrameTransform(RwCameraGetFrame(m_camera), &view, rwREPLACE);

    RwRGBA background = BACKGROUND;
    RwCameraClear(m_camera, &background, rw::CLEAR_COLOR | rw::CLEAR_DEPTH);
    RwCameraBeginUpdate(m_camera);
    DefinedState();
    draw();
    RwCameraEndUpdate(m_camera);
    rw::mtl::mfxRequestOutputCapture();
    RwCameraShowRaster(m_camera, nullptr, 0);
    const uint8_t *pixels;
    while(!(pixels = rw::mtl::mfxOutputCapture(outWidth, outHeight)))
        ;
    return pixels;
}
