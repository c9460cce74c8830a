#pragma once

#include "core/math/Vector.h"
#include "renderer/scene/EffectTextures.h"

#include <cstdint>

class CCutsceneObject;
class CEntity;
class CPed;
class CVehicle;
namespace rw {
struct Texture;
}

enum eShadowType : uint8_t {
    SHADOWTYPE_DARK = 1,     // darkens the ground
    SHADOWTYPE_ADDITIVE = 2, // lights it
};

enum VEH_SHD_TYPE {
    VEH_SHD_TYPE_CAR = 0,
    VEH_SHD_TYPE_HELI = 2,
    VEH_SHD_TYPE_RC = 4,
};

// Pictures laid on the ground: shadows, glows, blood. The front and side vectors (x, y) reach from the centre to the
// middle of two edges. Distances are in m. A picture covers the ground of buildings from its own height down to
// zDistance below. Its colour is that of the light or the stain, its intensity how strong it is, up to 255.
class CShadows {
public:
    static constexpr int MAX_STORED = 256; // in one frame, the nearest ones
    static constexpr int MAX_KEPT = 256;   // static and permanent ones together

    static void Init();
    static void Render();

    // For this frame only.
    static void StoreShadowToBeRendered(uint8_t type, rw::Texture *texture, const CVector *position, float frontX,
                                        float frontY, float sideX, float sideY, int16_t intensity, uint8_t red,
                                        uint8_t green, uint8_t blue, float zDistance, bool drawOnWater = false,
                                        float scale = 1.0f, void *shadowData = nullptr, bool drawOnBuildings = false);
    static void StoreShadowForVehicle(CVehicle *vehicle, VEH_SHD_TYPE type);
    static void StoreCarLightShadow(CVehicle *vehicle, int id, rw::Texture *texture, const CVector *position,
                                    float frontX, float frontY, float sideX, float sideY, uint8_t red, uint8_t green,
                                    uint8_t blue, float reach); // m up and down
    static void StoreShadowForPole(CEntity *entity, float offsetX, float offsetY, float offsetZ, float poleHeight,
                                   float poleWidth, uint32_t subId);

    // The six values are those of the time cycle for the current sun.
    static void StoreShadowForPed(CPed *ped, float displacementX, float displacementY, float frontX, float frontY,
                                  float sideX, float sideY);
    static void RenderExtraPlayerShadows(); // those that the lamps around him throw; for this frame
    static void StoreShadowForPedObject(CEntity *entity, float displacementX, float displacementY, float frontX,
                                        float frontY, float sideX, float sideY);
    static void StoreShadowForCutscenePedObject(CCutsceneObject *object, float displacementX, float displacementY,
                                                float frontX, float frontY, float sideX, float sideY);
    static void CalcPedShadowValues(CVector toSun, float *frontX, float *frontY, float *sideX, float *sideY,
                                    float *displacementX, float *displacementY);

    // Kept by id while it is stored again each frame, a temporary one for 5 more seconds. Its ground is looked up only
    // when it moves. False when there is no room.
    static bool StoreStaticShadow(uint64_t id, uint8_t type, rw::Texture *texture, const CVector *position,
                                  float frontX, float frontY, float sideX, float sideY, int16_t intensity, uint8_t red,
                                  uint8_t green, uint8_t blue, float zDistance, float scale, float drawDistance,
                                  bool temporary, float upDistance);
    static void RenderIndicatorShadow(uint32_t id, uint8_t type, rw::Texture *texture, const CVector *position,
                                      float frontX, float frontY, float sideX, float sideY, int16_t intensity);

    // Stays by itself for lifeTime ms.
    static void AddPermanentShadow(uint8_t type, rw::Texture *texture, const CVector *position, float frontX,
                                   float frontY, float sideX, float sideY, int16_t intensity, uint8_t red,
                                   uint8_t green, uint8_t blue, float zDistance, uint32_t lifeTime, float scale);

    static void UpdateStaticShadows();
    static void UpdatePermanentShadows();
    static void TidyUpShadows(); // drops all permanent ones

    static int GetNumKept();
    static int GetMostPieces(); // of ground under one picture so far: at 96 some of it stays without
};
