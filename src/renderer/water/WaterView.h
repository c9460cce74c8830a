#pragma once

#include "core/camera/Camera.h"
#include "core/math/Numbers.h"
#include "renderer/water/WaterLevel.h"

#include <algorithm>
#include <cmath>

namespace rw {
struct Raster;
struct RGBA;
struct Texture;
} // namespace rw

// Which part of the sea the camera may see. Both water passes go through the same squares of 128 m, and each draws its
// own: so nothing between near and far water is left out or drawn twice.
struct WaterView {
    static constexpr float BLOCK = 128.0f;            // m
    static constexpr float NEAR_WATER = 500.0f;       // m, to the centre of a block
    static constexpr float BLOCK_RADIUS = 181.01933f; // around two of them, for blocks that stand higher than the sea

    CVector camera = TheCamera.GetPosition();
    float farDistance = std::clamp((camera.z - 15.0f) * (800.0f / 45.0f) + 1200.0f, 1200.0f, 2000.0f); // m

    float DistanceSq(float x, float y) const {
        return (x - camera.x) * (x - camera.x) + (y - camera.y) * (y - camera.y);
    }

    // Calls draw(column, row, squared distance to the centre) for each block in view that has water.
    template <class Draw>
    void ForEachBlock(Draw draw) const {
        const Range columns = FindRange(camera.x - CWaterLevel::WORLD_START_X);
        const Range rows = FindRange(camera.y - CWaterLevel::WORLD_START_Y);
        for(int column = columns.first; column <= columns.last; column++)
            for(int row = rows.first; row <= rows.last; row++) {
                const CVector centre(CWaterLevel::WORLD_START_X + BLOCK * (static_cast<float>(column) + 0.5f),
                                     CWaterLevel::WORLD_START_Y + BLOCK * (static_cast<float>(row) + 0.5f), 0.0f);
                const float distanceSq = DistanceSq(centre.x, centre.y);
                if(FindLastLevel(column, row) >= 0 && distanceSq < farDistance * farDistance &&
                   TheCamera.IsSphereVisible(centre, BLOCK_RADIUS))
                    draw(column, row, distanceSq);
            }
    }

    // Of the four parts of a block; -1 when all of them are dry.
    static int FindLastLevel(int column, int row) {
        int level = -1;
        for(int part = 0; part < 4; part++) {
            const uint8_t found = CWaterLevel::aWaterBlockList[2 * column + part % 2][2 * row + part / 2];
            if(!(found & CWaterLevel::NO_WATER))
                level = found;
        }
        return level;
    }

private:
    struct Range {
        int first, last;
    };
    // On all sides: a tilted view has ground behind the camera in its lower corners.
    Range FindRange(float position) const {
        const auto clampBlock = [](float block) { return std::clamp(truncToInt(block), 0, 31); };
        return { clampBlock((position - farDistance) / BLOCK), clampBlock((position + farDistance) / BLOCK + 1.0f) };
    }
};

// How far the textures have moved over the water; those of the mask and of the wakes swing on their way.
extern float _TEXTURE_ADDU, _TEXTURE_ADDV;
extern float __TEXTURE_MASK_ADDU, __TEXTURE_MASK_ADDV;
extern float __TEXTURE_WAKE_ADDU, __TEXTURE_WAKE_ADDV;

extern const float _fWaterZOffset; // m that flat water lies below the still surface: waves may reach down to it
extern rw::Texture *gpWaterTex, *gpWaterEnvTex, *gpWaterWakeTex;
extern rw::Raster *gpWaterRaster, *gpWaterWakeRaster; // those of the textures, null without one

float GetWavePhase();      // radians
rw::RGBA GetWaterColour(); // opaque, and the same near and far

// A corner of a piece of flat water; the others share its colour.
struct WaterCorner {
    float x, y, z;
    float u, v;
    uint8_t alpha;
};
// Into the shared buffer, which draws itself when it is full. From the south-west corner northwards and around.
void StoreWaterPoly(const WaterCorner (&corners)[4], const rw::RGBA &colour);
