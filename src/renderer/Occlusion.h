#pragma once

#include "core/Vector.h"

const int NUM_OCCLUSION_VOLUMES = 350;

// An upright box inside of something solid: what lies behind it cannot be seen.
struct COccluder {
    CVector centre;
    float width, length, height;
    float angle; // degrees from the y axis
};

// The volumes of the map. Nothing is hidden by them yet.
class COcclusion {
public:
    static COccluder aOccluders[NUM_OCCLUSION_VOLUMES];
    static int NumOccludersOnMap;

    static void Init() { NumOccludersOnMap = 0; }
    static void AddOne(float x, float y, float z, float width, float length, float height, float angle);
};
