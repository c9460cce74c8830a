#pragma once

#include "fakerw/RwTypes.h"

#include <cstdint>
#include <functional>

// A small stage with a sky, a sun and a camera, where tests and tools take pictures of models. The engine must run, on
// a device that draws.
class CStage {
public:
    static constexpr float VIEW = 0.42f; // half the picture's width, seen from one metre
    static const RwRGBA BACKGROUND;

    CStage(int width, int height); // pixels
    ~CStage();
    CStage(const CStage &) = delete;

    // Stands at one point and looks at another. Three bytes a pixel; they stay until the next picture.
    const uint8_t *Take(const RwV3d &eye, const RwV3d &target, const std::function<void()> &draw, int32_t *outWidth,
                        int32_t *outHeight);

    RwCamera *GetCamera() { return m_camera; }

    // A light with a frame of its own, for any world.
    static RpLight *AddLight(RpWorld *world, int32_t type, float brightness);
    static void RemoveLight(RpWorld *world, RpLight *light);

private:
    RpWorld *m_world;
    RwCamera *m_camera;
    RpLight *m_sky, *m_sun;
};
