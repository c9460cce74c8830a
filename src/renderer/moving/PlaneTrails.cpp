#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "renderer/moving/MovingThings.h"
#include "renderer/scene/EffectLight.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/EffectTextures.h"
#include "renderer/scene/RenderBuffer.h"
#include "renderer/scene/SmallShapes.h"
#include "rw/RwHelper.h"

#include <array>

#include <algorithm>
#include <cmath>

void CMovingThings::Init() {
    CPlaneTrails::Init();
    CPlaneBanners::Init();
    CScrollBar::Init();
    CTownClocks::Init();
}

void CMovingThings::Update() {
    CPlaneTrails::Update();
    CPlaneBanners::Update();
}

void CMovingThings::Render() {
    CScrollBar::Render();
    CTownClocks::Render();
    CPlaneTrails::Render();
    CPlaneBanners::Render();
}

// ---------------------------------------------------------------- trails

static const uint32_t TRAIL_TIME = 15000, POINT_TIME = 500; // ms
static const int NUM_POINTS = TRAIL_TIME / POINT_TIME + 1;

static struct Trail {
    int numPoints;
    CVector points[NUM_POINTS]; // the newest first
    uint32_t times[NUM_POINTS];
} trails[CPlaneTrails::MAX_TRAILS];

void CPlaneTrails::Init() {
    for(Trail &trail : trails)
        trail.numPoints = 0;
}

void CPlaneTrails::RegisterPoint(const CVector &plane, uint32_t number) {
    static const float JUMP = 500.0f; // m between two points: it began its round anew
    Trail &trail = trails[number % MAX_TRAILS];
    const uint32_t now = Now();
    if(trail.numPoints > 0 && (trail.points[0] - plane).MagnitudeSqr() > JUMP * JUMP)
        trail.numPoints = 0;
    if(trail.numPoints < 2 || now - trail.times[1] >= POINT_TIME) { // the first one goes along with the plane
        trail.numPoints = std::min(trail.numPoints + 1, NUM_POINTS);
        std::copy_backward(trail.points, trail.points + NUM_POINTS - 1, trail.points + NUM_POINTS);
        std::copy_backward(trail.times, trail.times + NUM_POINTS - 1, trail.times + NUM_POINTS);
    }
    trail.points[0] = plane;
    trail.times[0] = now;
}

void CPlaneTrails::Update() {
    for(Trail &trail : trails)
        while(trail.numPoints > 0 && Now() - trail.times[trail.numPoints - 1] > TRAIL_TIME)
            trail.numPoints--;
}

// Narrow and white behind the engines, then wide and thin.
void CPlaneTrails::Render() {
    static const float START = 12.0f, NARROW = 0.6f, WIDE = 3.5f; // m behind the plane's middle; m
    if(std::none_of(trails, trails + MAX_TRAILS, [](const Trail &trail) { return trail.numPoints > 1; }))
        return;
    PushRendergroup("CPlaneTrails::Render");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::SetTexture(nullptr);
    RenderBuffer::ClearRenderBuffer();
    const CVector &camera = TheCamera.GetPosition();
    const CRGBA white = LitByAir(CRGBA(255, 255, 255, 150));
    for(const Trail &trail : trails) {
        CVector lastMiddle = camera, lastAcross = camera;
        float lastAge = -1.0f; // there is none yet
        for(int i = 0; i < trail.numPoints; i++) {
            const CVector way = trail.points[std::max(i - 1, 0)] - trail.points[std::min(i + 1, trail.numPoints - 1)];
            CVector middle = trail.points[i], across = CrossProduct(way, middle - camera);
            if(across.MagnitudeSqr() < 1e-6f)
                continue;
            if(i == 0 && trail.numPoints > 1)
                middle -= way * (START / way.Magnitude());
            const float age = static_cast<float>(Now() - trail.times[i]) / TRAIL_TIME;
            across.Normalise();
            across *= NARROW + (WIDE - NARROW) * age;
            if(lastAge >= 0.0f) {
                // Soft on both sides: the middle carries the colour.
                const CRGBA here = Fade(white, 1.0f - age), before = Fade(white, 1.0f - lastAge);
                const CRGBA hereEdge = Fade(white, 0.0f), beforeEdge = hereEdge;
                RenderBuffer::StoreQuad({ lastMiddle - lastAcross, lastMiddle, middle, middle - across },
                                        { beforeEdge, before, here, hereEdge });
                RenderBuffer::StoreQuad({ lastMiddle, lastMiddle + lastAcross, middle + across, middle },
                                        { before, beforeEdge, hereEdge, here });
            }
            lastMiddle = middle;
            lastAcross = across;
            lastAge = age;
        }
    }
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}

// ---------------------------------------------------------------- banners

static const int NUM_QUADS = 8;
static const float ROPE = 9.0f, LENGTH = 24.0f, HALF_HEIGHT = 1.5f; // m

static struct Banner {
    bool isUsed;
    uint32_t lastTime;            // ms
    CVector nodes[NUM_QUADS + 1]; // from the rope on; each follows the one before it
} banners[CPlaneBanners::MAX_BANNERS];

void CPlaneBanners::Init() {
    for(Banner &banner : banners)
        banner.isUsed = false;
}

void CPlaneBanners::RegisterPoint(const CVector &plane, uint32_t number) {
    static const float JUMP = 100.0f; // m
    Banner &banner = banners[number % MAX_BANNERS];
    if(!banner.isUsed || (banner.nodes[0] - plane).MagnitudeSqr() > JUMP * JUMP)
        std::fill(std::begin(banner.nodes), std::end(banner.nodes), plane);
    banner.isUsed = true;
    banner.lastTime = Now();
    CVector ahead = plane;
    float distance = ROPE;
    for(CVector &node : banner.nodes) {
        const CVector way = node - ahead;
        const float length = way.Magnitude();
        if(length > distance)
            node = ahead + way * (distance / length);
        ahead = node;
        distance = LENGTH / NUM_QUADS;
    }
}

void CPlaneBanners::Update() {
    static const uint32_t PATIENCE = 500; // ms: planes far away move in a few frames only
    for(Banner &banner : banners)
        banner.isUsed = banner.isUsed && Now() - banner.lastTime < PATIENCE;
}

bool CPlaneBanners::FindEnds(uint32_t number, CVector &outFront, CVector &outBack) {
    const Banner &banner = banners[number % MAX_BANNERS];
    outFront = banner.nodes[0];
    outBack = banner.nodes[NUM_QUADS];
    return banner.isUsed;
}

// It flutters more towards its end. The words can be read from both sides.
void CPlaneBanners::Render() {
    static const float RANGE = 400.0f; // m
    PushRendergroup("CPlaneBanners::Render");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::Set(rwSTATEZWRITE, true);
    CEffectStates::SetTexture(gpBannerTex);
    RenderBuffer::ClearRenderBuffer();
    const CVector up(0.0f, 0.0f, 1.0f), &camera = TheCamera.GetPosition();
    const CRGBA light = LitByAir(CRGBA(255, 255, 255));
    const float seconds = static_cast<float>(Now() % 3600000) / 1000.0f;
    for(const Banner &banner : banners) {
        const CVector way = banner.nodes[NUM_QUADS] - banner.nodes[0];
        if(!banner.isUsed || way.MagnitudeSqr() < 1.0f || (banner.nodes[0] - camera).MagnitudeSqr() > RANGE * RANGE)
            continue;
        CVector aside = CrossProduct(way, up);
        aside.Normalise();
        const bool readsBackwards = DotProduct(aside, camera - banner.nodes[0]) < 0.0f;
        CVector middles[NUM_QUADS + 1];
        for(int i = 0; i <= NUM_QUADS; i++) {
            const float part = static_cast<float>(i) / NUM_QUADS;
            middles[i] = banner.nodes[i] + aside * (0.5f * part * std::sin(seconds * 7.0f - part * 9.0f));
        }
        for(int i = 0; i < NUM_QUADS; i++) {
            uint16_t *index;
            RwIm3DVertex *vertex;
            RenderBuffer::StartStoring(6, 4, &index, &vertex);
            for(int corner = 0; corner < 4; corner++) {
                const int along = i + (corner == 1 || corner == 2);
                const CVector point = middles[along] + up * (corner < 2 ? HALF_HEIGHT : -HALF_HEIGHT);
                const float u = static_cast<float>(along) / NUM_QUADS;
                RwIm3DVertexSetPos(&vertex[corner], point.x, point.y, point.z);
                RwIm3DVertexSetRGBA(&vertex[corner], light.r, light.g, light.b, 255);
                RwIm3DVertexSetU(&vertex[corner], readsBackwards ? 1.0f - u : u);
                RwIm3DVertexSetV(&vertex[corner], corner < 2 ? 0.0f : 1.0f);
            }
            for(const uint16_t corner : { 0, 1, 2, 0, 2, 3 })
                *index++ = corner;
            RenderBuffer::StopStoring();
        }
    }
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}
