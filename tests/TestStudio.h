#pragma once

#include "TestEngine.h"
#include "metal/mtl.h"
#include "rw/RwHelper.h"

#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <string>

// The engine on the real device, with a camera and light, to take pictures of what the game makes. The variable
// PICTURES names a folder that keeps them.
class TestStudio : public TestEngine {
public:
    TestStudio(int width, int height) : TestEngine(rw::mtl::backend, { &ms_window, width, height, "studio" }) {
        m_world = RpWorldCreate(nullptr);
        m_camera = CameraCreate(width, height, true);
        RwRect size = { 0, 0, width, height };
        CameraSize(m_camera, &size, VIEW, float(width) / float(height));
        RwCameraSetNearClipPlane(m_camera, 0.1f);
        RwCameraSetFarClipPlane(m_camera, 1000.0f);
        RpWorldAddCamera(m_world, m_camera);
        m_sky = AddLight(rw::Light::AMBIENT, 0.55f);
        m_sun = AddLight(rw::Light::DIRECTIONAL, 0.65f);
        const RwV3d up = { 0, 0, 1 }, across = { 1, 0, 0 };
        RwFrameRotate(m_sun->getFrame(), &across, 125.0f, rwREPLACE);
        RwFrameRotate(m_sun->getFrame(), &up, -30.0f, rwPOSTCOMBINE);
    }
    ~TestStudio() {
        if(m_picture)
            RwImageDestroy(m_picture);
        for(RpLight *light : { m_sky, m_sun }) {
            RpWorldRemoveLight(m_world, light);
            RwFrame *frame = light->getFrame();
            light->destroy();
            RwFrameDestroy(frame);
        }
        RpWorldRemoveCamera(m_world, m_camera);
        CameraDestroy(m_camera);
        RpWorldDestroy(m_world);
    }

    RwCamera *GetCamera() { return m_camera; }

    // Stands at one point and looks at another.
    template <class Draw>
    void Take(const std::string &name, const RwV3d &eye, const RwV3d &target, Draw draw) {
        RwMatrix view;
        RwMatrixSetIdentity(&view);
        view.at = rw::normalize(rw::sub(target, eye));
        view.right = rw::normalize(rw::cross({ 0, 0, 1 }, view.at)); // the engine's right row points to the left
        view.up = rw::cross(view.at, view.right);
        view.pos = eye;
        RwMatrixUpdate(&view);
        RwFrameTransform(RwCameraGetFrame(m_camera), &view, rwREPLACE);

        RwRGBA background = { 130, 160, 190, 255 };
        RwCameraClear(m_camera, &background, rw::CLEAR_COLOR | rw::CLEAR_DEPTH);
        RwCameraBeginUpdate(m_camera);
        DefinedState();
        draw();
        RwCameraEndUpdate(m_camera);
        rw::mtl::mfxRequestOutputCapture();
        RwCameraShowRaster(m_camera, nullptr, 0);
        int32_t width, height;
        const uint8_t *pixels = nullptr;
        while(!(pixels = rw::mtl::mfxOutputCapture(&width, &height)))
            ;
        if(m_picture)
            RwImageDestroy(m_picture);
        m_picture = RwImageCreate(width, height, 24);
        RwImageAllocatePixels(m_picture);
        memcpy(m_picture->pixels, pixels, size_t(width) * height * 3);
        if(const char *folder = getenv("PICTURES")) {
            std::filesystem::create_directories(folder);
            rw::writePNG(m_picture, (std::filesystem::path(folder) / (name + ".png")).c_str());
        }
    }

    // The colour of the last picture where a point of the world lies.
    RwRGBA At(const RwV3d &point) const {
        RwV3d p; // the view matrix gives parts of the screen, times the depth
        RwV3dTransformPoints(&p, &point, 1, RwCameraGetViewMatrix(m_camera));
        const int x = int(p.x / p.z * RwImageGetWidth(m_picture)), y = int(p.y / p.z * RwImageGetHeight(m_picture));
        if(x < 0 || x >= RwImageGetWidth(m_picture) || y < 0 || y >= RwImageGetHeight(m_picture))
            return { 0, 0, 0, 0 };
        const uint8_t *pixel = RwImageGetPixels(m_picture) + (y * RwImageGetWidth(m_picture) + x) * 3;
        return { pixel[0], pixel[1], pixel[2], 255 };
    }

private:
    static constexpr float VIEW = 0.42f; // half the picture's width, seen from one metre

    RpLight *AddLight(int32_t type, float brightness) {
        RpLight *light = rw::Light::create(type);
        light->setColor(brightness, brightness, brightness);
        light->setFrame(RwFrameCreate());
        RpWorldAddLight(m_world, light);
        return light;
    }

    static inline void *ms_window;
    RpWorld *m_world;
    RwCamera *m_camera;
    RpLight *m_sky, *m_sun;
    RwImage *m_picture = nullptr;
};
