#include "core/debug/CallRecord.h"
#include "core/math/General.h"
#include "renderer/scene/EffectLight.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"
#include "renderer/scene/SmallShapes.h"
#include "renderer/water/WaterView.h"
#include "rw/RwHelper.h"

#include <array>

// What sunbathers bring along: towels, and a ball here and there. Each stays until nobody is near any more.

static const int MAX_TOYS = 32;
static const float RANGE = 90.0f, FADES = 15.0f; // m

static struct Toy {
    bool isUsed;
    int kind;
    CVector position;
    float heading;
    uint32_t number; // chooses its colours
} toys[MAX_TOYS];

static float distanceTo(const Toy &toy) { return (toy.position - TheCamera.GetPosition()).Magnitude(); }

void CWaterLevel::CreateBeachToy(const CVector &position, int kind, float heading) {
    static uint32_t count;
    EffectCalls.Add("CWaterLevel::CreateBeachToy", kind, heading, position);
    Toy *toy = std::find_if(toys, toys + MAX_TOYS, [](const Toy &t) { return !t.isUsed; });
    if(toy == toys + MAX_TOYS) // the furthest one is missed least
        toy = std::max_element(toys, toys + MAX_TOYS,
                               [](const Toy &a, const Toy &b) { return distanceTo(a) < distanceTo(b); });
    *toy = { true, kind, position, heading, count++ };
}

void CWaterLevel::RemoveBeachToys() {
    for(Toy &toy : toys)
        toy.isUsed = false;
}

static void drawTowel(const Toy &toy, float strength) {
    static const float HALF_WIDTH = 0.42f, HALF_LENGTH = 0.95f; // m
    static const CRGBA colours[][2] = { { CRGBA(214, 76, 66), CRGBA(246, 240, 228) },
                                        { CRGBA(58, 120, 176), CRGBA(244, 214, 106) },
                                        { CRGBA(66, 150, 120), CRGBA(240, 240, 236) },
                                        { CRGBA(232, 150, 60), CRGBA(120, 70, 120) } };
    static const int STRIPES = 7;
    const float s = std::sin(toy.heading), c = std::cos(toy.heading);
    const CVector right = CVector(c, s, 0.0f) * HALF_WIDTH, forward = CVector(-s, c, 0.0f) * HALF_LENGTH;
    for(int i = 0; i < STRIPES; i++) {
        const auto at = [&](int edge) { return forward * (2.0f * static_cast<float>(edge) / STRIPES - 1.0f); };
        const CVector from = toy.position + at(i), to = toy.position + at(i + 1);
        RenderBuffer::StoreQuad({ to - right, to + right, from + right, from - right },
                                Fade(LitByAir(colours[toy.number % std::size(colours)][i % 2]), strength));
    }
}

static void drawBall(const Toy &toy, float strength) {
    static const float RADIUS = 0.17f; // m
    BodyRing rings[7];
    for(int i = 0; i < 7; i++) {
        const float angle = PI * static_cast<float>(i) / 6.0f, width = std::max(RADIUS * std::sin(angle), 0.004f);
        rings[i] = { RADIUS * std::cos(angle), width, width };
    }
    CMatrix place;
    const float s = std::sin(toy.heading), c = std::cos(toy.heading);
    place.right = CVector(c, s, 0.0f);
    place.forward = CVector(-s * 0.6f, c * 0.6f, 0.8f);
    place.up = CrossProduct(place.right, place.forward);
    place.pos = toy.position + CVector(0.0f, 0.0f, RADIUS);
    StoreBody(place, rings, std::size(rings), Fade(LitByAir(CRGBA(226, 70, 60)), strength),
              Fade(LitByAir(CRGBA(245, 240, 225)), strength));
}

void CWaterLevel::HandleBeachToysStuff() {
    static const int TOWEL = 11;
    if(std::none_of(toys, toys + MAX_TOYS, [](const Toy &toy) { return toy.isUsed; }))
        return;
    PushRendergroup("CWaterLevel::HandleBeachToysStuff");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::Set(rwSTATEZWRITE, true);
    CEffectStates::SetTexture(nullptr);
    RenderBuffer::ClearRenderBuffer();
    for(Toy &toy : toys) {
        const float distance = toy.isUsed ? distanceTo(toy) : RANGE;
        toy.isUsed = distance < RANGE;
        if(toy.isUsed && TheCamera.IsSphereVisible(toy.position, 1.0f))
            (toy.kind == TOWEL ? drawTowel : drawBall)(toy, (RANGE - distance) / FADES);
    }
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}
