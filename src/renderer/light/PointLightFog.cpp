#include "animation/CutsceneMgr.h"
#include "collision/ColPoint.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/math/Numbers.h"
#include "core/world/World.h"
#include "renderer/hud/Sprite.h"
#include "renderer/light/PointLights.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/EffectTextures.h"
#include "renderer/sky/Weather.h"
#include "rw/RwHelper.h"

#include <algorithm>

// Fog that lamps light: soft sprites over the ground, on every other cell of a grid that stands still in the world.

static const float FogSizes[8] = { 1.3f, 2.0f, 1.7f, 2.0f, 1.4f, 2.1f, 1.5f, 2.3f };
static const float RANGE = 22.0f; // m from the camera; the outer half fades

static void addSprite(const CPointLights::CPointLight &light, const CVector &place, float intensity, float size,
                      uint32_t turnTime) {
    CVector screen;
    float w, h;
    if(!CSprite::CalcScreenCoors(place, &screen, &w, &h, true))
        return;
    const auto part = [intensity](float colour) {
        return static_cast<uint8_t>(std::clamp(truncToInt(intensity * colour), 0, 255));
    };
    const float turn = static_cast<float>(Now() % turnTime) * 2.0f * 3.14f / static_cast<float>(turnTime);
    CSprite::RenderBufferedOneXLUSprite_Rotate_Aspect(
        screen.x, screen.y, screen.z, w * size, h * size, part(light.red), part(light.green), part(light.blue),
        static_cast<int16_t>(truncToInt(intensity)), 1.0f / screen.z, turn, 255);
}

// The first multiple of the step at or nearer to 0 than the coordinate.
static int firstCell(float coordinate, int step) {
    const int whole = static_cast<int16_t>(truncToInt(coordinate));
    return whole - whole % step;
}

static void addPool(const CPointLights::CPointLight &light, float fog) {
    static const float REACH = 9.0f;
    float ground;
    if(!CPointLights::ProcessVerticalLineUsingCache(light.coors, &ground))
        return;
    const CVector &camera = TheCamera.GetPosition();
    for(int x = firstCell(light.coors.x - REACH, 2); x <= truncToInt(light.coors.x + REACH) + 2; x += 2)
        for(int y = firstCell(light.coors.y - REACH, 2); y <= truncToInt(light.coors.y + REACH) + 2; y += 2) {
            if(!((x ^ y) & 2))
                continue;
            const CVector place(static_cast<float>(x), static_cast<float>(y), ground + 1.6f);
            const float distance = (place - light.coors).Magnitude2D(), away = (place - camera).Magnitude2D();
            if(distance >= REACH || away >= RANGE)
                continue;
            const float fade = away < RANGE * 0.5f ? 1.0f : 1.0f - (away - RANGE * 0.5f) / (RANGE * 0.5f);
            const float nearness = 1.0f - distance / REACH * (distance / REACH);
            addSprite(light, place, nearness * fog * 132.0f * fade, FogSizes[(x ^ y) >> 2 & 7], 16384);
        }
}

static void addBeam(const CPointLights::CPointLight &light, float fog) {
    static const float LENGTH = 12.0f, WIDTH = 5.0f;
    const CVector &from = light.coors, to = from + light.dir * LENGTH;
    const auto [west, east] = std::minmax(from.x, to.x);
    const auto [south, north] = std::minmax(from.y, to.y);
    for(int x = firstCell(west - WIDTH, 4); x <= truncToInt(east + WIDTH) + 4; x += 4)
        for(int y = firstCell(south - WIDTH, 4); y <= truncToInt(north + WIDTH) + 4; y += 4) {
            const float dx = static_cast<float>(x) - from.x, dy = static_cast<float>(y) - from.y;
            const float along = dx * light.dir.x + dy * light.dir.y;
            if(!((x ^ y) & 4) || along <= 0.0f || along >= LENGTH || dx * dx + dy * dy - along * along >= WIDTH * WIDTH)
                continue;
            CColPoint ground;
            CEntity *entity = nullptr;
            if(!CWorld::ProcessVerticalLine(CVector(from.x + dx, from.y + dy, from.z + 10.0f), from.z - 10.0f, ground,
                                            entity, BUILDINGS | DUMMIES))
                continue;
            const CVector place(static_cast<float>(x), static_cast<float>(y), ground.point.z + 1.3f);
            const CVector offset = place - from;
            const float ahead = DotProduct(offset, light.dir), asideSqr = offset.MagnitudeSqr() - ahead * ahead;
            if(ahead <= 0.0f || ahead >= LENGTH || asideSqr >= WIDTH * WIDTH)
                continue;
            const float end = ahead / LENGTH;
            const float intensity = fog * 158.0f * ahead / offset.Magnitude() * (1.0f - end * end) *
                                    (1.0f - std::max(asideSqr, 0.0f) / (WIDTH * WIDTH));
            addSprite(light, place, intensity, FogSizes[(x ^ y) >> 3 & 7], 8192);
        }
}

void CPointLights::RenderFogEffect() {
    if(CCutsceneMgr::ms_running)
        return;
    PushRendergroup("CPointLights::RenderFogEffect");
    const CEffectStates states(CEffectStates::BLEND_ADD);
    CEffectStates::Set(rwSTATESRCBLEND, rw::BLEND_ONE);
    CEffectStates::SetRaster(gpPointlightRaster);
    CSprite::InitSpriteBuffer();
    for(int i = 0; i < NumLights; i++) {
        const CPointLight &light = aLights[i];
        const float fog = light.fogType == FOG_NORMAL ? CWeather::Foggyness : light.fogType == FOG_ALWAYS ? 1.0f : 0.0f;
        if(fog == 0.0f || light.type == LIGHT_DARK)
            continue;
        if(light.type == LIGHT_DIRECTIONAL)
            addBeam(light, fog);
        else
            addPool(light, fog);
    }
    CSprite::FlushSpriteBuffer();
    PopRendergroup();
}
