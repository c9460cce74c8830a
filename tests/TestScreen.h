#pragma once

#include "core/game/Scene.h"
#include "fakerw/Rp.h"
#include "fakerw/Rw.h"
#include "metal/mtl.h"
#include "renderer/scene/Draw.h"
#include "rw/MemoryMgr.h"
#include "rw/RwHelper.h"
#include "rw/TxdStore.h"
#include "skel/RsGlobal.h"

#include <filesystem>
#include <string>
#include <vector>

#include <lodepng.h>

// The real device without a window, for tests that look at what was drawn. One at a time, and one a process.
class TestScreen {
public:
    TestScreen(int width, int height)
        : m_width(width), m_height(height), m_widthBefore(RsGlobal.width), m_heightBefore(RsGlobal.height) {
        rw::Engine::backend = &rw::mtl::backend;
        RwEngineInit(&memFuncs, 0, 0);
        RpWorldPluginAttach();
        RwEngineOpenParams params = { &m_window, width, height, "test" };
        RwEngineOpen(&params);
        RwEngineStart();
        RsGlobal.maximumWidth = width;
        RsGlobal.maximumHeight = height;
        CTxdStore::Initialise();
        Scene.world = RpWorldCreate(nullptr);
        Scene.camera = CameraCreate(width, height, true);
        RwRect size = { 0, 0, width, height };
        CameraSize(Scene.camera, &size, 0.7f, 4.0f / 3.0f);
        RwCameraSetNearClipPlane(Scene.camera, 0.9f);
        RwCameraSetFarClipPlane(Scene.camera, 1000.0f);
        RpWorldAddCamera(Scene.world, Scene.camera);
        CDraw::CalculateAspectRatio();
    }
    ~TestScreen() {
        CTxdStore::Shutdown();
        RpWorldRemoveCamera(Scene.world, Scene.camera);
        CameraDestroy(Scene.camera);
        RpWorldDestroy(Scene.world);
        Scene = {};
        RwEngineStop();
        RwEngineClose();
        RwEngineTerm();
        RsGlobal.width = m_widthBefore; // the shape of the picture decides where a camera has room
        RsGlobal.height = m_heightBefore;
    }
    TestScreen(const TestScreen &) = delete;

    template <class Draw>
    void Take(Draw draw) {
        RwRGBA black = { 0, 0, 0, 255 };
        RwCameraClear(Scene.camera, &black, rw::CLEAR_COLOR | rw::CLEAR_DEPTH);
        RwCameraBeginUpdate(Scene.camera);
        DefinedState();
        draw();
        RwCameraEndUpdate(Scene.camera);
        TakeShown([] { RwCameraShowRaster(Scene.camera, nullptr, 0); });
    }
    // For what begins and shows its frame by itself.
    template <class Show>
    void TakeShown(Show show) {
        rw::mtl::mfxRequestOutputCapture();
        show();
        int32_t width, height;
        const uint8_t *pixels;
        while(!(pixels = rw::mtl::mfxOutputCapture(&width, &height)))
            ;
        m_rgb.assign(pixels, pixels + size_t(width) * size_t(height) * 3);
    }

    // Brightness of the brightest colour, 0 to 255.
    int At(int x, int y) const {
        const uint8_t *pixel = &m_rgb[(size_t(y) * m_width + x) * 3];
        return std::max(pixel[0], std::max(pixel[1], pixel[2]));
    }
    // Pixels of a rectangle that are brighter than that.
    int Count(int left, int top, int right, int bottom, int brightness = 128) const {
        int count = 0;
        for(int y = top; y < bottom; y++)
            for(int x = left; x < right; x++)
                count += At(x, y) > brightness;
        return count;
    }
    // build/<preset>/pictures/<name>.png: to look at.
    void Save(const std::string &name) const {
        const std::filesystem::path folder =
            std::filesystem::canonical("/proc/self/exe").parent_path().parent_path() / "pictures";
        std::filesystem::create_directories(folder);
        lodepng::encode(folder / (name + ".png"), m_rgb, unsigned(m_width), unsigned(m_height), LCT_RGB);
    }

private:
    int m_width, m_height;
    int m_widthBefore, m_heightBefore;
    void *m_window = nullptr;
    std::vector<uint8_t> m_rgb;
};
