#include "core/game/Timer.h"
#include "core/math/General.h"
#include "renderer/effects/Particle.h"
#include "renderer/scene/EffectLight.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"
#include "renderer/scene/SmallShapes.h"
#include "renderer/water/WaterCreatures.h"
#include "renderer/water/WaterView.h"
#include "rw/RwHelper.h"

#include <array>

// Fish swim in small schools under the surface near the camera, and now and then dolphins leap further out.

static CMatrix makePlace(const CVector &position, const CVector &forward) {
    CMatrix place;
    place.forward = forward;
    place.right = CrossProduct(forward, CVector(0.0f, 0.0f, 1.0f));
    place.right.Normalise();
    place.up = CrossProduct(place.right, forward);
    place.pos = position;
    return place;
}

// ---------------------------------------------------------------- fish

static const float FISH_RANGE = 30.0f; // m

// The tail swings; the whole school turns in a wide circle.
static void drawSchool(const CVector &centre, uint32_t seed, float strength) {
    static const uint32_t FISH = 7;
    static const BodyRing body[] = { { 0.2f, 0.005f, 0.01f },
                                     { 0.12f, 0.025f, 0.045f },
                                     { 0.0f, 0.03f, 0.06f },
                                     { -0.14f, 0.012f, 0.02f },
                                     { -0.2f, 0.003f, 0.06f } };
    const float seconds = static_cast<float>(Now() % 3600000) / 1000.0f;
    const CRGBA top = Fade(LitByAir(CRGBA(30, 48, 54)), strength),
                belly = Fade(LitByAir(CRGBA(96, 122, 124)), strength);
    const float radius = 4.0f + 5.0f * fraction(seed, 1), sense = fraction(seed, 2) < 0.5f ? -1.0f : 1.0f;
    for(uint32_t i = 0; i < FISH; i++) {
        const float away = radius + 1.2f * fraction(seed, 10 + i) + 0.2f * std::sin(seconds + static_cast<float>(i));
        const float angle =
            sense * seconds * 0.9f / radius + 0.16f * static_cast<float>(i) + 0.1f * fraction(seed, 20 + i);
        const float s = std::sin(angle), c = std::cos(angle);
        const float deep = 0.5f + 0.7f * fraction(seed, 30 + i);
        const float swing = 0.18f * std::sin(seconds * 9.0f + static_cast<float>(i) * 1.7f);
        CVector forward(-s * sense - c * swing, c * sense - s * swing, 0.0f);
        forward.Normalise();
        StoreBody(makePlace(centre + CVector(away * c, away * s, -deep), forward), body, std::size(body), top, belly);
    }
}

static void drawFish() {
    const CVector &camera = TheCamera.GetPosition();
    const int firstX =
        truncToInt((camera.x - FISH_RANGE - CWaterLevel::WORLD_START_X) / CWaterLevel::SMALL_SECTOR_SIZE);
    const int firstY =
        truncToInt((camera.y - FISH_RANGE - CWaterLevel::WORLD_START_Y) / CWaterLevel::SMALL_SECTOR_SIZE);
    for(int column = std::max(firstX, 0); column < std::min(firstX + 4, CWaterLevel::SMALL_SECTORS); column++)
        for(int row = std::max(firstY, 0); row < std::min(firstY + 4, CWaterLevel::SMALL_SECTORS); row++) {
            const uint8_t level = CWaterLevel::aWaterFineBlockList[column][row];
            const uint32_t seed = static_cast<uint32_t>(column * 128 + row + 1);
            if(level & CWaterLevel::NO_WATER || fraction(seed, 3) > 0.6f)
                continue;
            const CVector centre(
                CWaterLevel::WORLD_START_X + CWaterLevel::SMALL_SECTOR_SIZE * (static_cast<float>(column) + 0.5f),
                CWaterLevel::WORLD_START_Y + CWaterLevel::SMALL_SECTOR_SIZE * (static_cast<float>(row) + 0.5f),
                CWaterLevel::ms_aWaterZs[level]);
            const float distance = (centre - camera).Magnitude();
            if(distance < FISH_RANGE && TheCamera.IsSphereVisible(centre, 12.0f))
                drawSchool(centre, seed, (FISH_RANGE - distance) / 10.0f);
        }
}

// ---------------------------------------------------------------- dolphins

static const uint32_t PERIOD = 24000; // ms between two visits

static struct Pod {
    uint32_t visit; // which it was
    bool isThere;
    CVector place, forward;
    bool wasUp[3];
} pod;

void CWaterCreatures::RemoveAll() { pod = {}; }

// Somewhere in view, with room to swim for the time that they stay.
static void comeBy(uint32_t visit) {
    static const float NEAREST = 45.0f, FURTHEST = 120.0f, WAY = 70.0f; // m
    pod = {};
    pod.visit = visit;
    const float turn = (fraction(visit, 1) - 0.5f) * 1.2f,
                distance = NEAREST + (FURTHEST - NEAREST) * fraction(visit, 2);
    const CVector &look = TheCamera.GetForward();
    const float angle = std::atan2(look.y, look.x) + turn, across = angle + (fraction(visit, 3) < 0.5f ? -1.4f : 1.4f);
    pod.forward = CVector(std::cos(across), std::sin(across), 0.0f);
    pod.place = TheCamera.GetPosition() + CVector(std::cos(angle), std::sin(angle), 0.0f) * distance -
                pod.forward * (0.5f * WAY);
    for(float way = 0.0f; way <= WAY; way += 10.0f) {
        const CVector at = pod.place + pod.forward * way;
        if(!CWaterLevel::GetWaterLevelNoWaves(at.x, at.y, 0.0f, &pod.place.z))
            return;
    }
    pod.isThere = true;
}

static void drawDolphins() {
    static const float SPEED = 5.0f, JUMP = 1.3f, DIVE = 2.2f, HEIGHT = 2.0f, BELOW = 0.9f; // m a second; s; m
    static const BodyRing body[] = { { 1.15f, 0.02f, 0.025f, -0.05f }, { 0.98f, 0.05f, 0.05f, -0.04f },
                                     { 0.85f, 0.13f, 0.14f },          { 0.45f, 0.21f, 0.23f },
                                     { -0.1f, 0.22f, 0.24f },          { -0.65f, 0.11f, 0.13f },
                                     { -1.05f, 0.035f, 0.05f } };
    const uint32_t time = Now(), visit = time / PERIOD;
    if(visit != pod.visit)
        comeBy(visit);
    const float seconds = static_cast<float>(time % PERIOD) / 1000.0f;
    if(!pod.isThere || seconds > 14.0f)
        return;
    const CRGBA back = LitByAir(CRGBA(74, 90, 106)), belly = LitByAir(CRGBA(200, 208, 214));
    for(int i = 0; i < 3; i++) {
        const float own = seconds - 0.55f * static_cast<float>(i), phase = std::fmod(std::max(own, 0.0f), JUMP + DIVE);
        const bool isUp = own > 0.0f && phase < JUMP;
        const CVector aside = CrossProduct(pod.forward, CVector(0.0f, 0.0f, 1.0f)) * (1.6f * static_cast<float>(i));
        CVector place = pod.place + aside + pod.forward * (SPEED * std::max(own, 0.0f));
        if(isUp != pod.wasUp[i])
            for(int drop = 0; drop < 5; drop++)
                CParticle::AddParticle(PARTICLE_FOAM, place + pod.forward * (0.3f * static_cast<float>(drop - 2)),
                                       CVector(0.0f, 0.0f, 0.03f), { .size = 0.35f });
        pod.wasUp[i] = isUp;
        if(!isUp)
            continue;
        const float angle = PI * phase / JUMP;
        place.z += HEIGHT * std::sin(angle) - BELOW;
        CVector forward = pod.forward * SPEED + CVector(0.0f, 0.0f, HEIGHT * std::cos(angle) * PI / JUMP);
        forward.Normalise();
        const CMatrix matrix = makePlace(place, forward);
        StoreBody(matrix, body, std::size(body), back, belly);
        const auto fin = [&](const CVector &a, const CVector &b, const CVector &c) {
            StoreTriangle(matrix * a, matrix * b, matrix * c, back);
        };
        fin({ 0.0f, 0.2f, 0.2f }, { 0.0f, -0.2f, 0.2f }, { 0.0f, -0.28f, 0.48f });
        for(const float side : { -1.0f, 1.0f }) {
            fin({ 0.0f, -0.95f, 0.0f }, { side * 0.34f, -1.3f, 0.0f }, { 0.0f, -1.15f, 0.0f });
            fin({ side * 0.16f, 0.5f, -0.1f }, { side * 0.46f, 0.2f, -0.22f }, { side * 0.18f, 0.28f, -0.12f });
        }
    }
}

void CWaterLevel::HandleSeaLifeForms() {
    PushRendergroup("CWaterLevel::HandleSeaLifeForms");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::Set(rwSTATEZWRITE, true); // the surface is drawn later, over those below it
    CEffectStates::SetTexture(nullptr);
    RenderBuffer::ClearRenderBuffer();
    drawFish();
    drawDolphins();
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}
