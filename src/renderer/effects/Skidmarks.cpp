#include "renderer/effects/Skidmarks.h"

#include "core/camera/Camera.h"
#include "core/debug/CallRecord.h"
#include "core/game/Timer.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"
#include "rw/RwHelper.h"

#include <algorithm>
#include <cmath>

static const uint32_t LIFE = 30000, FADE = 5000; // ms
static const float STEP = 0.45f;                 // m between two points
static const float HALF_WIDTH = 0.1f, LIFT = 0.03f;
static const float RANGE = 60.0f; // m

static struct Strip {
    uint64_t id;
    int numPoints; // 0: unused
    CVector points[CSkidmarks::MAX_POINTS];
    CVector across[CSkidmarks::MAX_POINTS]; // from the middle to the edge
    CRGBA colours[CSkidmarks::MAX_POINTS];  // of the piece that ends there: earth stays on the grass
    uint32_t lastTime;                      // ms
    bool isBloody;
} strips[CSkidmarks::MAX_STRIPS];

void CSkidmarks::Clear() {
    EffectCalls.Add("CSkidmarks::Clear");
    for(Strip &strip : strips)
        strip.numPoints = 0;
}

void CSkidmarks::Update() {
    for(Strip &strip : strips)
        if(Now() - strip.lastTime > LIFE)
            strip.numPoints = 0;
}

static CRGBA findColour(eSkidmarkType type, bool bloody) {
    static const CRGBA colours[] = { CRGBA(12, 12, 12, 130), CRGBA(70, 50, 30, 130), CRGBA(120, 100, 70, 110) };
    return bloody ? CRGBA(110, 8, 8, 150) : colours[std::clamp<int>(type, 0, 2)];
}

static Strip &startStrip(uint64_t id, bool bloody) {
    Strip *strip =
        std::find_if(strips, strips + CSkidmarks::MAX_STRIPS, [](const Strip &s) { return s.numPoints == 0; });
    if(strip == strips + CSkidmarks::MAX_STRIPS)
        strip = std::min_element(strips, strips + CSkidmarks::MAX_STRIPS,
                                 [](const Strip &a, const Strip &b) { return a.lastTime < b.lastTime; });
    strip->id = id;
    strip->numPoints = 0;
    strip->isBloody = bloody;
    return *strip;
}

// Not to where a wheel was put, nor up a kerb, or onto what it has run over.
static bool leadsTo(const CVector &last, const CVector &next) {
    static const float LONGEST = 4.0f, BUMP = 0.1f, STEEP = 0.5f; // m in a frame; m; m for each metre
    const CVector way = next - last;
    return way.MagnitudeSqr() < LONGEST * LONGEST && std::abs(way.z) < BUMP + STEEP * way.Magnitude2D();
}

void CSkidmarks::RegisterOne(uint64_t id, const CVector &pos, float forwardX, float forwardY, eSkidmarkType type,
                             bool *bloody) {
    EffectCalls.Add("CSkidmarks::RegisterOne", type, 0.0f, pos);
    const bool isBloody = bloody && *bloody;
    Strip *strip = std::find_if(strips, strips + MAX_STRIPS, [&](const Strip &s) {
        return s.numPoints > 0 && s.id == id && s.isBloody == isBloody &&
               s.lastTime >= CTimer::m_snPreviousTimeInMilliseconds && leadsTo(s.points[s.numPoints - 1], pos);
    });
    if(strip == strips + MAX_STRIPS)
        strip = &startStrip(id, isBloody);
    else if(strip->numPoints == MAX_POINTS) { // the next one begins where this one ends
        const CVector end = strip->points[MAX_POINTS - 1], across = strip->across[MAX_POINTS - 1];
        strip->id = 0;
        strip = &startStrip(id, isBloody);
        strip->points[0] = end;
        strip->across[0] = across;
        strip->numPoints = 1;
    }
    // The newest point moves along until it is far enough from the one before.
    const int last = strip->numPoints - 1;
    const bool isNear = last >= 1 && (strip->points[last] - strip->points[last - 1]).MagnitudeSqr() < STEP * STEP;
    const int point = isNear ? last : strip->numPoints++;
    const float length = std::max(std::hypot(forwardX, forwardY), 0.001f);
    strip->points[point] = pos + CVector(0.0f, 0.0f, LIFT);
    strip->across[point] = CVector(forwardY / length * HALF_WIDTH, -forwardX / length * HALF_WIDTH, 0.0f);
    strip->colours[point] = findColour(type, isBloody);
    strip->lastTime = Now();
    if(isBloody && strip->numPoints == MAX_POINTS)
        *bloody = false;
}

void CSkidmarks::Render() {
    PushRendergroup("CSkidmarks::Render");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::SetTexture(nullptr);
    RenderBuffer::ClearRenderBuffer();
    for(const Strip &strip : strips) {
        if(strip.numPoints < 2 || (strip.points[0] - TheCamera.GetPosition()).MagnitudeSqr() > RANGE * RANGE)
            continue;
        const uint32_t age = std::min(Now() - strip.lastTime, LIFE);
        for(int i = 1; i < strip.numPoints; i++) {
            const CVector &from = strip.points[i - 1], &to = strip.points[i];
            CRGBA colour = strip.colours[i];
            colour.a = static_cast<uint8_t>(colour.a * std::min(LIFE - age, FADE) / FADE);
            const CVector &fromAcross = strip.across[i - 1], &toAcross = strip.across[i];
            RenderBuffer::StoreQuad({ from - fromAcross, from + fromAcross, to + toAcross, to - toAcross }, colour);
        }
    }
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}
