#include "animation/CutsceneMgr.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/math/Random.h"
#include "core/player/PlayerInfo.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/EffectTextures.h"
#include "renderer/scene/RenderBuffer.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"
#include "rw/RwHelper.h"

#include <algorithm>

// Falling rain: columns of drops in front of the camera, each as high as it falls in its life, so that some of its
// drops are before the eye at any time.

static const int NUM_STREAKS = 35;
static const int NUM_DROPS = 36;                   // of a column
static const float GAP = 1.35f;                    // m between them
static const float WIDTH = 3.6f;                   // m that a column is wide
static const float HIGHEST = 9.0f, LOWEST = -7.0f; // m from the eye: further ones are not seen
static const float LENGTH = 1.1f;                  // m
static const float LIFE = 4.0f, FADE = 0.3f;       // s
// Half the width of a drop in m: a bright core lies in a soft edge, or nobody would see it by day.
static const float halfWidths[] = { 0.016f, 0.010f, 0.006f };

static struct {
    CVector start;
    CVector speed;
    uint32_t startTime; // ms; 0: free
} streaks[NUM_STREAKS];

static void startStreak(int i) {
    const auto scatter = [] { return 0.04f * static_cast<float>((myrand() & 0xFF) - 128); };
    CVector start = TheCamera.GetPosition() + TheCamera.GetForward() * 6.0f + CVector(0.0f, 0.0f, 8.0f);
    if(CCutsceneMgr::ms_running) { // the camera flies there, nobody walks
        const CVector moved = (TheCamera.GetPosition() - TheCamera.m_vecPreviousCameraPosition) * 20.0f;
        start += CVector(moved.x, moved.y, 0.0f);
    } else if(FindPlayerPed()) {
        const CVector &speed = FindPlayerSpeed();
        start += CVector(speed.x * 120.0f, speed.y * 120.0f, 0.0f);
    }
    start.x += scatter();
    start.y += scatter();
    streaks[i] = { start, CVector(0.0f, 0.0f, -12.0f), std::max(Now(), 1u) };
}

static void storeDrop(const CVector &low, float halfWidth, uint8_t alpha) {
    const CVector across = TheCamera.GetRight() * halfWidth, up(0.0f, 0.0f, LENGTH);
    RenderBuffer::StoreQuad({ low - across + up, low + across + up, low + across, low - across },
                            CRGBA(255, 255, 255, alpha));
}

static void storeStreak(int number, const CVector &place, uint8_t alpha) {
    const float eye = TheCamera.GetPosition().z;
    for(int i = 0; i < NUM_DROPS; i++) {
        const auto scatter = [&](int factor) { // the same for a drop as long as it falls
            return static_cast<float>((i * factor + number * 13) % 64 - 32) / 64.0f;
        };
        const CVector drop =
            place + CVector(scatter(37) * WIDTH, scatter(23) * WIDTH, (static_cast<float>(i) + scatter(11)) * GAP);
        if(drop.z < eye + HIGHEST && drop.z > eye + LOWEST)
            for(const float halfWidth : halfWidths)
                storeDrop(drop, halfWidth, alpha);
    }
}

void CWeather::RenderRainStreaks() {
    if(CTimer::m_CodePause)
        return;
    const int intensity = (64 - CTimeCycle::m_FogReduction) * static_cast<int>(Rain * 255.0f) / 64;
    const float FAR_AWAY = 2.5f; // m; the usual view of a car has 2
    const bool isFarAway = FindPlayerVehicle() && TheCamera.m_fCarZoomValue > FAR_AWAY;
    if(intensity == 0 || isFarAway)
        return;
    PushRendergroup("CWeather::RenderRainStreaks");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::SetTexture(gpRaindropTex);
    RenderBuffer::ClearRenderBuffer();
    for(int i = 0; i < NUM_STREAKS; i++) {
        auto &streak = streaks[i];
        if(streak.startTime == 0) {
            if(CTimer::HappensIn(16))
                startStreak(i);
            continue;
        }
        const float age = static_cast<float>(Now() - streak.startTime) / 1024.0f;
        if(age > LIFE) {
            streak.startTime = 0;
            continue;
        }
        const float fade = std::clamp(std::min(age, LIFE - age) / FADE, 0.0f, 1.0f);
        storeStreak(i, streak.start + streak.speed * age,
                    static_cast<uint8_t>(static_cast<float>(intensity) * 0.25f * fade));
    }
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}
