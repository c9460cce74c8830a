#include "core/game/Timer.h"
#include "core/math/General.h"
#include "renderer/effects/Particle.h"
#include "renderer/hud/Sprite.h"
#include "renderer/scene/EffectLight.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/EffectTextures.h"
#include "renderer/scene/RenderBuffer.h"
#include "renderer/scene/SmallShapes.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"
#include "renderer/water/WaterView.h"
#include "rw/RwHelper.h"

// Freighters and sails pass far out. They keep their distance from whoever looks, and fade where land comes between.

namespace {

enum eKind : uint8_t { FREIGHTER, SAIL };
struct Ship {
    eKind kind;
    float start, speed; // radians around the viewer, and in a second
    float size;         // m of length
    float strength = 0.0f;
    CVector place = ZERO_VECTOR, along = place;
};
Ship ships[] = { { FREIGHTER, 0.4f, 0.0011f, 120.0f },
                 { SAIL, 1.9f, -0.0006f, 34.0f },
                 { FREIGHTER, 3.4f, -0.0009f, 90.0f },
                 { SAIL, 4.5f, 0.0008f, 26.0f },
                 { FREIGHTER, 5.6f, 0.0013f, 140.0f } };

float distanceOut;

// The colour of things behind so much air.
CRGBA inHaze(const CRGBA &colour) {
    const CRGBA fog(static_cast<uint8_t>(CTimeCycle::m_nCurrentFogColourRed),
                    static_cast<uint8_t>(CTimeCycle::m_nCurrentFogColourGreen),
                    static_cast<uint8_t>(CTimeCycle::m_nCurrentFogColourBlue));
    return Mix(LitByAir(colour), fog, 0.55f);
}

bool isOpenSea(const CVector &place) {
    float level;
    const bool isOffMap =
        std::fabs(place.x - CWaterLevel::WORLD_START_X - 2048.0f) > 2048.0f || std::fabs(place.y) > 2048.0f;
    return isOffMap || CWaterLevel::GetWaterLevelNoWaves(place.x, place.y, 0.0f, &level);
}

void sail(Ship &ship) {
    static const float FADES = 0.01f; // in a time step
    const float seconds = static_cast<float>(Now()) / 1000.0f;
    const float angle = std::fmod(ship.start + ship.speed * seconds, TWOPI), s = std::sin(angle), c = std::cos(angle);
    ship.place = TheCamera.GetPosition() + CVector(c, s, 0.0f) * distanceOut;
    ship.place.z = 0.0f;
    ship.along = CVector(-s, c, 0.0f) * (ship.speed < 0.0f ? -1.0f : 1.0f);
    const bool isSeen = isOpenSea(ship.place) && isOpenSea(ship.place + ship.along * ship.size);
    ship.strength = std::clamp(ship.strength + (isSeen ? FADES : -FADES) * CTimer::ms_fTimeStep, 0.0f, 1.0f);
}

void draw(const Ship &ship) {
    const float clear = ship.strength * (1.0f - CWeather::Foggyness) * (1.0f - 0.7f * CWeather::Rain);
    const auto at = [&](float along, float up) {
        return ship.place + ship.along * (along * ship.size) + CVector(0.0f, 0.0f, up * ship.size);
    };
    const auto quad = [&](float from, float to, float low, float high, const CRGBA &colour, float rake = 0.0f) {
        RenderBuffer::StoreQuad({ at(from, high), at(to + rake, high), at(to, low), at(from, low) },
                                Fade(inHaze(colour), clear));
    };
    if(ship.kind == FREIGHTER) {
        quad(-0.5f, 0.46f, 0.0f, 0.07f, CRGBA(96, 44, 38), 0.04f);
        quad(-0.48f, -0.34f, 0.07f, 0.17f, CRGBA(232, 230, 222));
        quad(-0.46f, -0.42f, 0.17f, 0.22f, CRGBA(40, 62, 96));
        static const CRGBA loads[] = { CRGBA(150, 70, 50), CRGBA(60, 96, 120), CRGBA(170, 150, 90) };
        for(int i = 0; i < 5; i++)
            quad(-0.3f + 0.13f * static_cast<float>(i), -0.19f + 0.13f * static_cast<float>(i), 0.07f,
                 i % 2 ? 0.11f : 0.13f, loads[i % 3]);
    } else {
        quad(-0.45f, 0.45f, 0.0f, 0.07f, CRGBA(80, 66, 56), 0.05f);
        const CRGBA cloth = Fade(inHaze(CRGBA(245, 240, 226)), clear);
        StoreTriangle(at(-0.4f, 0.12f), at(0.08f, 0.12f), at(0.08f, 1.1f), cloth);
        StoreTriangle(at(0.11f, 0.12f), at(0.48f, 0.12f), at(0.11f, 0.9f), cloth);
    }
}

} // namespace

void CWaterLevel::RenderShipsOnHorizon() {
    distanceOut = std::min(CTimeCycle::m_fCurrentFarClip * 0.85f, 1500.0f);
    PushRendergroup("CWaterLevel::RenderShipsOnHorizon");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::SetTexture(nullptr);
    RenderBuffer::ClearRenderBuffer();
    for(Ship &ship : ships) {
        sail(ship);
        if(ship.strength > 0.0f && TheCamera.IsSphereVisible(ship.place, ship.size))
            draw(ship);
    }
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}

// The smoke of the freighters, drawn out behind them.
void CParticle::HandleShipsAtHorizonStuff() {
    static const int PUFFS = 6;
    PushRendergroup("CParticle::HandleShipsAtHorizonStuff");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::SetTexture(gpSmokeTex);
    CSprite::InitSpriteBuffer();
    const CRGBA grey = inHaze(CRGBA(120, 118, 116));
    for(const Ship &ship : ships) {
        if(ship.kind != FREIGHTER || ship.strength == 0.0f)
            continue;
        for(int i = 0; i < PUFFS; i++) {
            const float t = static_cast<float>(i) / PUFFS, size = ship.size * (0.025f + 0.06f * t);
            const CVector puff = ship.place - ship.along * (ship.size * (0.44f + 0.5f * t)) +
                                 CVector(0.0f, 0.0f, ship.size * (0.24f + 0.1f * std::sqrt(t)));
            CVector screen;
            float w, h;
            if(CSprite::CalcScreenCoors(puff, &screen, &w, &h, true))
                CSprite::RenderBufferedOneXLUSprite_Rotate_Aspect(
                    screen.x, screen.y, screen.z, w * size, h * size, grey.r, grey.g, grey.b, 255, 1.0f / screen.z,
                    t * 5.0f, static_cast<uint8_t>(110.0f * ship.strength * (1.0f - t) * (1.0f - CWeather::Foggyness)));
        }
    }
    CSprite::FlushSpriteBuffer();
    PopRendergroup();
}
