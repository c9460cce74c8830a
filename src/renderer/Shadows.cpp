#include "renderer/Shadows.h"

#include "core/CallRecord.h"

#include <algorithm>

rw::Texture *gpShadowPedTex;
rw::Texture *gpShadowExplosionTex;
rw::Texture *gpShadowHeadLightsTex;
rw::Texture *gpBloodPoolTex;
rw::Texture *gpIndicatorTex;

void CShadows::StoreShadowToBeRendered(uint8_t type, rw::Texture *, const CVector *position, float, float, float, float,
                                       int16_t intensity, uint8_t, uint8_t, uint8_t, float, bool, float, void *, bool) {
    EffectCalls.Add("CShadows::StoreShadowToBeRendered", type, intensity, *position);
}

void CShadows::StoreShadowForVehicle(CVehicle *vehicle, VEH_SHD_TYPE type) {
    EffectCalls.Add("CShadows::StoreShadowForVehicle", type, 0.0f, CVector(0, 0, 0), vehicle);
}

void CShadows::StoreCarLightShadow(CVehicle *vehicle, int id, rw::Texture *, const CVector *position, float, float,
                                   float, float, uint8_t, uint8_t, uint8_t, float) {
    EffectCalls.Add("CShadows::StoreCarLightShadow", id, 0.0f, *position, vehicle);
}

void CShadows::StoreShadowForPole(CEntity *entity, float offsetX, float offsetY, float offsetZ, float poleHeight, float,
                                  uint32_t subId) {
    EffectCalls.Add("CShadows::StoreShadowForPole", static_cast<int32_t>(subId), poleHeight,
                    CVector(offsetX, offsetY, offsetZ), entity);
}

void CShadows::StoreShadowForPed(CPed *ped, float, float, float, float, float, float) {
    EffectCalls.Add("CShadows::StoreShadowForPed", 0, 0.0f, CVector(0, 0, 0), ped);
}

void CShadows::StoreShadowForPedObject(CEntity *entity, float, float, float, float, float, float) {
    EffectCalls.Add("CShadows::StoreShadowForPedObject", 0, 0.0f, CVector(0, 0, 0), entity);
}

void CShadows::StoreShadowForCutscenePedObject(CCutsceneObject *object, float, float, float, float, float, float) {
    EffectCalls.Add("CShadows::StoreShadowForCutscenePedObject", 0, 0.0f, CVector(0, 0, 0), object);
}

// The shadow of an upright body of this size, as a quad whose near end lies under the feet.
static const float PED_HEIGHT = 1.8f;
static const float PED_HALF_WIDTH = 0.35f;
static const float MAX_SHADOW_LENGTH = 5.0f; // a low sun would throw it across the street

void CShadows::CalcPedShadowValues(CVector toSun, float *frontX, float *frontY, float *sideX, float *sideY,
                                   float *displacementX, float *displacementY) {
    const float ground = toSun.Magnitude2D();
    const float awayX = ground > 0.0f ? -toSun.x / ground : 0.0f;
    const float awayY = ground > 0.0f ? -toSun.y / ground : 1.0f;
    const float length =
        ground * PED_HEIGHT < toSun.z * MAX_SHADOW_LENGTH ? ground * PED_HEIGHT / toSun.z : MAX_SHADOW_LENGTH;
    const float halfLength = std::max(length * 0.5f, PED_HALF_WIDTH);
    *frontX = awayX * halfLength;
    *frontY = awayY * halfLength;
    *sideX = awayY * PED_HALF_WIDTH;
    *sideY = -awayX * PED_HALF_WIDTH;
    *displacementX = awayX * (halfLength - PED_HALF_WIDTH);
    *displacementY = awayY * (halfLength - PED_HALF_WIDTH);
}

bool CShadows::StoreStaticShadow(uint64_t id, uint8_t, rw::Texture *, const CVector *position, float, float, float,
                                 float, int16_t intensity, uint8_t, uint8_t, uint8_t, float, float, float, bool,
                                 float) {
    EffectCalls.Add("CShadows::StoreStaticShadow", static_cast<int32_t>(id), intensity, *position);
    return true;
}

void CShadows::RenderIndicatorShadow(uint32_t id, uint8_t, rw::Texture *, const CVector *position, float, float, float,
                                     float, int16_t intensity) {
    EffectCalls.Add("CShadows::RenderIndicatorShadow", static_cast<int32_t>(id), intensity, *position);
}

void CShadows::AddPermanentShadow(uint8_t type, rw::Texture *, const CVector *position, float, float, float, float,
                                  int16_t intensity, uint8_t, uint8_t, uint8_t, float, uint32_t, float) {
    EffectCalls.Add("CShadows::AddPermanentShadow", type, intensity, *position);
}

void CShadows::UpdateStaticShadows() {}
void CShadows::UpdatePermanentShadows() {}
void CShadows::TidyUpShadows() { EffectCalls.Add("CShadows::TidyUpShadows"); }
