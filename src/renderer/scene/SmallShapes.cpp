#include "renderer/scene/SmallShapes.h"

#include "core/math/General.h"
#include "fakerw/Rw.h"
#include "renderer/scene/RenderBuffer.h"

#include <algorithm>
#include <cmath>

static void SetVertex(RwIm3DVertex &vertex, const CVector &point, const CRGBA &colour) {
    RwIm3DVertexSetPos(&vertex, point.x, point.y, point.z);
    RwIm3DVertexSetRGBA(&vertex, colour.r, colour.g, colour.b, colour.a);
}

CRGBA Mix(const CRGBA &a, const CRGBA &b, float share) {
    const auto part = [share](uint8_t from, uint8_t to) {
        return static_cast<uint8_t>(static_cast<float>(from) + static_cast<float>(to - from) * share);
    };
    return { part(a.r, b.r), part(a.g, b.g), part(a.b, b.b), part(a.a, b.a) };
}

CRGBA Fade(CRGBA colour, float strength) {
    colour.a = static_cast<uint8_t>(static_cast<float>(colour.a) * std::clamp(strength, 0.0f, 1.0f));
    return colour;
}

void StoreTriangle(const CVector &a, const CVector &b, const CVector &c, const CRGBA &colour) {
    uint16_t *index;
    RwIm3DVertex *vertex;
    RenderBuffer::StartStoring(3, 3, &index, &vertex);
    SetVertex(vertex[0], a, colour);
    SetVertex(vertex[1], b, colour);
    SetVertex(vertex[2], c, colour);
    for(uint16_t i = 0; i < 3; i++)
        index[i] = i;
    RenderBuffer::StopStoring();
}

void StoreBody(const CMatrix &place, const BodyRing *rings, int numRings, const CRGBA &top, const CRGBA &bottom) {
    static const int SIDES = 6;
    uint16_t *index;
    RwIm3DVertex *vertex;
    RenderBuffer::StartStoring((numRings - 1) * SIDES * 6, numRings * SIDES, &index, &vertex);
    for(int i = 0; i < numRings; i++)
        for(int side = 0; side < SIDES; side++) {
            const float angle = TWOPI * static_cast<float>(side) / SIDES, up = std::sin(angle);
            const BodyRing &ring = rings[i];
            const CVector point =
                place * CVector(std::cos(angle) * ring.width, ring.along, up * ring.height + ring.lift);
            SetVertex(*vertex++, point, Mix(bottom, top, 0.5f + 0.5f * up));
        }
    for(int i = 0; i + 1 < numRings; i++)
        for(int side = 0; side < SIDES; side++) {
            const int next = (side + 1) % SIDES, here = i * SIDES, there = here + SIDES;
            for(const int corner : { here + side, here + next, there + next, here + side, there + next, there + side })
                *index++ = static_cast<uint16_t>(corner);
        }
    RenderBuffer::StopStoring();
}
