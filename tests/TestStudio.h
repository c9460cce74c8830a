#pragma once

#include "TestEngine.h"
#include "extras/pictures/Stage.h"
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
    TestStudio(int width, int height)
        : TestEngine(rw::mtl::backend, { &ms_window, width, height, "studio" }), m_stage(width, height) {}
    ~TestStudio() {
        if(m_picture)
            RwImageDestroy(m_picture);
    }

    RwCamera *GetCamera() { return m_stage.GetCamera(); }

    // Stands at one point and looks at another.
    void Take(const std::string &name, const RwV3d &eye, const RwV3d &target, const std::function<void()> &draw) {
        int32_t width, height;
        const uint8_t *pixels = m_stage.Take(eye, target, draw, &width, &height);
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
    RwRGBA At(const RwV3d &point) {
        RwV3d p; // the view matrix gives parts of the screen, times the depth
        RwV3dTransformPoints(&p, &point, 1, RwCameraGetViewMatrix(m_stage.GetCamera()));
        const int x = int(p.x / p.z * RwImageGetWidth(m_picture)), y = int(p.y / p.z * RwImageGetHeight(m_picture));
        if(x < 0 || x >= RwImageGetWidth(m_picture) || y < 0 || y >= RwImageGetHeight(m_picture))
            return { 0, 0, 0, 0 };
        const uint8_t *pixel = RwImageGetPixels(m_picture) + (y * RwImageGetWidth(m_picture) + x) * 3;
        return { pixel[0], pixel[1], pixel[2], 255 };
    }

private:
    static inline void *ms_window;
    CStage m_stage;
    RwImage *m_picture = nullptr;
};
