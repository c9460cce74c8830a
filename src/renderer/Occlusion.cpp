#include "renderer/Occlusion.h"

#include "core/Debug.h"

COccluder COcclusion::aOccluders[NUM_OCCLUSION_VOLUMES];
int COcclusion::NumOccludersOnMap;

void COcclusion::AddOne(float x, float y, float z, float width, float length, float height, float angle) {
    if(KX7_CHECK(NumOccludersOnMap < NUM_OCCLUSION_VOLUMES))
        aOccluders[NumOccludersOnMap++] = { CVector(x, y, z), width, length, height, angle };
}
