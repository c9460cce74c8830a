#include "renderer/sky/Weather.h"

#include "core/camera/Camera.h"
#include "core/math/Random.h"

#include <cmath>

static const float MODIFIER_RANGE = 100.0f; // m from the camera

int32_t CWindModifiers::Number;
CWindModifiers::Modifier CWindModifiers::Array[MAX_MODIFIERS];

void CWindModifiers::RegisterOne(CVector position, int type) {
    if(Number < MAX_MODIFIERS && (position - TheCamera.GetPosition()).Magnitude() < MODIFIER_RANGE)
        Array[Number++] = { position, type };
}

bool CWindModifiers::FindWindModifier(CVector position, float *x, float *y) {
    float pushX = 0.0f, pushY = 0.0f;
    bool found = false;
    for(int i = 0; i < Number; i++) {
        const CVector way = position - Array[i].position;
        const float height = std::fabs(way.z + 15.0f), distance = way.Magnitude();
        if(Array[i].type != 1 || height >= 40.0f || distance >= 50.0f || distance == 0.0f)
            continue;
        const float nearness = distance < 20.0f ? 1.0f : 1.0f - (distance - 20.0f) / 30.0f;
        const float strength = 0.5f * nearness * (1.0f - height / 40.0f);
        pushX = way.x * strength / distance;
        pushY = way.y * strength / distance;
        found = true;
    }
    if(found) {
        const float flutter = 1.0f + 0.0035f * ((myrand() & 31) - 16);
        *x += pushX * flutter;
        *y += pushY * flutter;
    }
    return found;
}
