#include "core/game/Clock.h"
#include "core/game/GameInfo.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/world/ZoneCull.h"
#include "renderer/scene/EffectLight.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"
#include "renderer/scene/SmallShapes.h"
#include "renderer/sky/Weather.h"
#include "renderer/water/WaterCreatures.h"
#include "renderer/water/WaterView.h"
#include "rw/RwHelper.h"

#include <array>

// Gulls circle over each piece of the sea that lies near. Where they are follows from the time alone: nobody has to
// remember them, and they are there again when one comes back.

static const float RANGE = 130.0f, FADES = 40.0f; // m
static const int GULLS = 4;                       // of a flock

// They beat their wings for a while, then glide.
static float findWingAngle(float seconds) {
    static const float GLIDE = 0.18f, BEAT = 0.65f, BEATS_A_SECOND = 2.6f, PERIOD = 5.0f;
    const float phase = seconds - PERIOD * std::floor(seconds / PERIOD);
    const float effort = std::clamp(std::min(phase, 2.5f - phase) * 2.0f, 0.0f, 1.0f);
    return GLIDE + effort * BEAT * std::sin(seconds * TWOPI * BEATS_A_SECOND);
}

static void drawGull(const CVector &place, const CVector &forward, const CVector &right, float wingAngle,
                     float strength) {
    static const float INNER = 0.45f, OUTER = 0.52f, CHORD = 0.16f; // m: larger than life, or nobody sees them
    const CVector up = CrossProduct(right, forward);
    const CRGBA white = Fade(LitByAir(CRGBA(244, 246, 248)), strength),
                grey = Fade(LitByAir(CRGBA(128, 138, 150)), strength);
    const CRGBA black = Fade(LitByAir(CRGBA(50, 52, 56)), strength);
    const CMatrix matrix = [&] {
        CMatrix m;
        m.right = right;
        m.forward = forward;
        m.up = up;
        m.pos = place;
        return m;
    }();
    static const BodyRing body[] = { { 0.38f, 0.01f, 0.01f },
                                     { 0.26f, 0.06f, 0.06f },
                                     { 0.0f, 0.095f, 0.09f },
                                     { -0.23f, 0.05f, 0.045f },
                                     { -0.44f, 0.1f, 0.006f } };
    StoreBody(matrix, body, std::size(body), white, grey);
    for(const float side : { -1.0f, 1.0f }) {
        const auto out = [&](float angle) { return right * (side * std::cos(angle)) + up * std::sin(angle); };
        const CVector root = place + up * 0.03f, elbow = root + out(wingAngle) * INNER;
        const CVector tip = elbow + out(wingAngle * 0.4f - 0.12f) * OUTER - forward * 0.14f;
        const CVector front = forward * CHORD, back = forward * -CHORD;
        RenderBuffer::StoreQuad({ root + front, elbow + front * 1.3f, elbow + back * 0.6f, root + back }, grey);
        RenderBuffer::StoreQuad({ elbow + front * 1.3f, tip, tip + back * 0.3f, elbow + back * 0.6f },
                                { grey, black, black, grey });
    }
}

static void drawFlock(const CVector &centre, uint32_t seed, float distance) {
    static const float SPEED = 7.0f; // m a second
    const float seconds = static_cast<float>(Now() % 3600000) / 1000.0f;
    const float strength = (RANGE - distance) / FADES;
    for(uint32_t i = 0; i < GULLS; i++) {
        const float radius = 9.0f + 16.0f * fraction(seed, i), height = 7.0f + 13.0f * fraction(seed, i + 10);
        const float sense = fraction(seed, i + 20) < 0.5f ? -1.0f : 1.0f, rest = TWOPI * fraction(seed, i + 30);
        const float angle = rest + sense * seconds * SPEED / radius, sway = 0.3f * seconds + rest;
        const float s = std::sin(angle), c = std::cos(angle);
        const CVector place =
            centre + CVector(radius * c + 6.0f * std::sin(sway * 0.37f), radius * s, height + 2.0f * std::sin(sway));
        const CVector forward(-s * sense, c * sense, 0.0f);
        static const float BANK = 0.3f;
        CVector right = CrossProduct(forward, CVector(0.0f, 0.0f, 1.0f));
        right.z = sense * BANK; // into the turn
        right.Normalise();
        drawGull(place, forward, right, findWingAngle(seconds + 3.0f * rest), strength);
    }
}

void CWaterLevel::RenderSeaBirds() {
    static const int SUNRISE = 6, SUNSET = 20;
    const int hour = CClock::ms_nGameClockHours;
    if(hour < SUNRISE || hour >= SUNSET || CWeather::IsRaining() || CGameInfo::currArea != AREA_MAIN_MAP ||
       CCullZones::CurrentFlags_Camera & CULLZONE_ROOFED)
        return;
    PushRendergroup("CWaterLevel::RenderSeaBirds");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::Set(rwSTATEZWRITE, true); // or the water behind them would cover them
    CEffectStates::SetTexture(nullptr);
    RenderBuffer::ClearRenderBuffer();
    static const float SIZE = SMALL_SECTOR_SIZE, SHARE = 0.4f; // with gulls over them
    const CVector &camera = TheCamera.GetPosition();
    const auto block = [](float way) { return std::clamp(truncToInt(way / SIZE), 0, SMALL_SECTORS - 1); };
    for(int column = block(camera.x - RANGE - WORLD_START_X); column <= block(camera.x + RANGE - WORLD_START_X);
        column++)
        for(int row = block(camera.y - RANGE - WORLD_START_Y); row <= block(camera.y + RANGE - WORLD_START_Y); row++) {
            const uint8_t level = aWaterFineBlockList[column][row];
            const uint32_t seed = static_cast<uint32_t>(row * SMALL_SECTORS + column + 1);
            if(level & NO_WATER || fraction(seed, 3) > SHARE)
                continue;
            const CVector centre(WORLD_START_X + SIZE * (static_cast<float>(column) + fraction(seed, 1)),
                                 WORLD_START_Y + SIZE * (static_cast<float>(row) + fraction(seed, 2)),
                                 ms_aWaterZs[level]);
            const float distance = (centre - camera).Magnitude();
            if(distance < RANGE && TheCamera.IsSphereVisible(centre + CVector(0.0f, 0.0f, 18.0f), 35.0f))
                drawFlock(centre, seed, distance);
        }
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}
