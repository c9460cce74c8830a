// Flat water: the sea from 500 m on, and the squares that both passes draw.

#include "core/game/GameInfo.h"
#include "core/game/Profile.h"
#include "core/game/Timer.h"
#include "fakerw/Rw.h"
#include "renderer/effects/Particle.h"
#include "renderer/scene/Lines.h"
#include "renderer/scene/RenderBuffer.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"
#include "renderer/water/WaterView.h"
#include "rw/RwHelper.h"

float _TEXTURE_ADDU, _TEXTURE_ADDV;
float __TEXTURE_MASK_ADDU, __TEXTURE_MASK_ADDV;
float __TEXTURE_WAKE_ADDU, __TEXTURE_WAKE_ADDV;
const float _fWaterZOffset = 0.5f;
static const float _fSeaBedZ = 25.0f; // m that the bed lies below the surface near the camera
bool CWaterLevel::m_bRenderSeaBed = true;
uint8_t _gbDontRenderWater;
extern bool _bSeaLife;

// ---------------------------------------------------------------- squares

void CWaterLevel::RenderAndEmptyRenderBuffer() {
    if(TempBufferVerticesStored > 0)
        LittleTest();
    RenderBuffer::RenderStuffInBuffer();
}

void StoreWaterPoly(const WaterCorner (&corners)[4], const RwRGBA &colour) {
    if(TempBufferIndicesStored + 6 >= RenderBuffer::MAX_INDICES ||
       TempBufferVerticesStored + 4 >= RenderBuffer::MAX_VERTICES)
        CWaterLevel::RenderAndEmptyRenderBuffer();
    static const uint16_t order[] = { 0, 2, 1, 0, 3, 2 };
    uint16_t *indices;
    RwIm3DVertex *vertices;
    RenderBuffer::StartStoring(6, 4, &indices, &vertices);
    std::copy(std::begin(order), std::end(order), indices);
    for(const WaterCorner &corner : corners) {
        RwIm3DVertexSetPos(vertices, corner.x, corner.y, corner.z);
        RwIm3DVertexSetU(vertices, corner.u);
        RwIm3DVertexSetV(vertices, corner.v);
        RwIm3DVertexSetRGBA(vertices++, colour.red, colour.green, colour.blue, corner.alpha);
    }
    RenderBuffer::StopStoring();
}

static const float TEXTURE_SIZE = 32.0f; // m

// depth(x, y): how far a corner lies below z.
template <class Depth, class Alpha>
static void StoreSquare(float x, float y, float z, float size, float u, float v, const RwRGBA &colour, Depth depth,
                        Alpha alpha) {
    const float n = size / TEXTURE_SIZE;
    const auto corner = [&](float dx, float dy) {
        const float cx = x + dx * size, cy = y + dy * size;
        return WaterCorner{ cx, cy, z - _fWaterZOffset - depth(cx, cy), u + dx * n, v + dy * n, alpha(cx, cy) };
    };
    StoreWaterPoly({ corner(0.0f, 0.0f), corner(0.0f, 1.0f), corner(1.0f, 1.0f), corner(1.0f, 0.0f) }, colour);
}

static float onSurface(float, float) { return 0.0f; }

void CWaterLevel::RenderFlatPoly(float x, float y, float z, float size, const RwRGBA &colour) {
    StoreSquare(x, y, z, size, _TEXTURE_ADDU, _TEXTURE_ADDV, colour, onSurface,
                [&](float, float) { return colour.alpha; });
}

// From clear where the waves end to opaque further out. In between it is clearer still, for the waves are drawn with a
// material of their own.
void CWaterLevel::RenderOneFlatSmallWaterPolyBlended(float x, float y, float z, float camX, float camY,
                                                     const RwRGBA &opaque, const RwRGBA &transparent,
                                                     float wavyDistance) {
    static const float _fStartBlendDistanceAdd = 64.0f; // m behind the waves where it turns opaque
    static const float _fFlatWaterBlendRange = 0.05f;   // how fast, in each metre
    static const float _fMinWaterAlphaMult = -30.0f;    // m before that: nothing is clearer than there
    StoreSquare(x, y, z, SMALL_SECTOR_SIZE, _TEXTURE_ADDU, _TEXTURE_ADDV, opaque, onSurface, [&](float cx, float cy) {
        const float beyond = std::hypot(cx - camX, cy - camY) - (wavyDistance + _fStartBlendDistanceAdd);
        const int factor = std::min(truncToInt(_fFlatWaterBlendRange * std::max(beyond, _fMinWaterAlphaMult)), 1);
        return static_cast<uint8_t>(transparent.alpha + factor * (opaque.alpha - transparent.alpha));
    });
}

// Deep near the camera and rising to the surface where the opaque sea begins.
void CWaterLevel::RenderOneSlopedUnderWaterPoly(float x, float y, float z, const RwRGBA &colour) {
    const float FLAT = 140.0f, SLOPE = 240.0f; // m
    const CVector &camera = TheCamera.GetPosition();
    // From high up the depth buffer could not tell it from the surface.
    const float BELOW = 0.1f + 0.01f * std::max(camera.z - z, 0.0f);
    const auto depth = [&](float cx, float cy) {
        const float beyond = std::clamp(std::hypot(cx - camera.x, cy - camera.y) - FLAT, 0.0f, SLOPE);
        return (SLOPE - beyond) * _fSeaBedZ / SLOPE + BELOW;
    };
    StoreSquare(x, y, z, WaterView::BLOCK, 0.0f, 0.0f, colour, depth, [](float, float) { return uint8_t(255); });
}

// ---------------------------------------------------------------- the far pass

static void ScrollTextures() {
    const float phase = GetWavePhase(), frames = CTimer::GetTunedFrames();
    const float step = (CWeather::WindClipped * 0.0005f + 0.0006f) * frames, swing = 0.0005f * frames;
    _TEXTURE_ADDU += step;
    _TEXTURE_ADDV += step;
    __TEXTURE_MASK_ADDU += step * 1.1f + std::sin(phase) * swing;
    __TEXTURE_MASK_ADDV -= step * 1.2f + std::cos(phase * 1.3f) * swing;
    __TEXTURE_WAKE_ADDU -= step + std::sin(phase) * 0.6f * swing;
    __TEXTURE_WAKE_ADDV += step + std::cos(phase * 0.7f) * 0.6f * swing;
    for(float *offset : { &_TEXTURE_ADDU, &_TEXTURE_ADDV, &__TEXTURE_MASK_ADDU, &__TEXTURE_MASK_ADDV,
                          &__TEXTURE_WAKE_ADDU, &__TEXTURE_WAKE_ADDV })
        if(*offset >= 1.0f)
            *offset = 0.0f;
}

// Around the map it goes on, so that it ends nowhere but at the horizon.
void CWaterLevel::RenderOuterSea(const WaterView &view, const RwRGBA &colour) {
    const float SIZE = 256.0f, RADIUS = 362.03867f;
    const int NUM_ROWS = 5; // on each side
    const float NEAR_EDGE = WaterView::NEAR_WATER + SIZE;
    const auto render = [&](float x, float y) {
        if(!TheCamera.IsSphereVisible(CVector(x + SIZE / 2.0f, y + SIZE / 2.0f, 0.0f), RADIUS))
            return;
        RenderOneFlatExtraHugeWaterPoly(x, y, 0.0f, colour);
        // Through near water at the edge of the map one looks in below it.
        if(m_bRenderSeaBed && view.DistanceSq(x + SIZE / 2.0f, y + SIZE / 2.0f) < NEAR_EDGE * NEAR_EDGE)
            for(float dx : { 0.0f, WaterView::BLOCK })
                for(float dy : { 0.0f, WaterView::BLOCK })
                    RenderOneSlopedUnderWaterPoly(x + dx, y + dy, 0.0f, { 0, 0, 0, 255 });
    };
    const float MAP_SIZE = SMALL_SECTOR_SIZE * SMALL_SECTORS, OUTSIDE = SIZE * NUM_ROWS;
    const float west = WORLD_START_X, south = WORLD_START_Y, east = west + MAP_SIZE, north = south + MAP_SIZE;
    for(float x = west - OUTSIDE; x < east + OUTSIDE; x += SIZE)
        for(float from = 0.0f; from < OUTSIDE; from += SIZE) {
            render(x, south - OUTSIDE + from);
            render(x, north + from);
        }
    for(float y = south; y < north; y += SIZE)
        for(float from = 0.0f; from < OUTSIDE; from += SIZE) {
            render(west - OUTSIDE + from, y);
            render(east + from, y);
        }
}

RwRGBA GetWaterColour() {
    const auto channel = [](float value) { return static_cast<uint8_t>(truncToInt(value)); };
    return { channel(CTimeCycle::m_fCurrentWaterRed), channel(CTimeCycle::m_fCurrentWaterGreen),
             channel(CTimeCycle::m_fCurrentWaterBlue), 255 };
}

void CWaterLevel::RenderWater() {
    if(_gbDontRenderWater & 1 || !CGameInfo::CanSeeWaterFromCurrArea())
        return;
    PROFILE("far water");
    if(!CTimer::GetIsPaused())
        ScrollTextures();
    RenderBuffer::ClearRenderBuffer();
    const auto set = [](RwRenderState state, uintptr_t value) {
        RwRenderStateSet(state, reinterpret_cast<void *>(value));
    };
    RwRenderStateSet(rwSTATETEXTURERASTER, gpWaterRaster);
    set(rwSTATETEXTUREADDRESS, rw::Texture::WRAP);
    set(rwSTATETEXTUREFILTER, rw::Texture::LINEAR_MIPLINEAR); // whatever was drawn before: far waves would glitter
    set(rwSTATEFOG, 1);
    set(rwSTATESRCBLEND, rw::BLEND_ONE);
    set(rwSTATEDESTBLEND, rw::BLEND_ZERO);

    const WaterView view;
    const RwRGBA colour = GetWaterColour();
    bool isSeaInView = false;
    view.ForEachBlock([&](int column, int row, float distanceSq) {
        isSeaInView = true;
        const float x = WORLD_START_X + WaterView::BLOCK * static_cast<float>(column);
        const float y = WORLD_START_Y + WaterView::BLOCK * static_cast<float>(row);
        const float z = ms_aWaterZs[WaterView::FindLastLevel(column, row)];
        if(distanceSq >= WaterView::NEAR_WATER * WaterView::NEAR_WATER)
            RenderOneFlatHugeWaterPoly(x, y, z, colour);
        else if(m_bRenderSeaBed)
            RenderOneSlopedUnderWaterPoly(x, y, z, { 0, 0, 0, 255 });
    });
    RenderOuterSea(view, colour);
    RenderAndEmptyRenderBuffer();
    set(rwSTATESRCBLEND, rw::BLEND_SRCALPHA);
    set(rwSTATEDESTBLEND, rw::BLEND_INVSRCALPHA);

    if(isSeaInView) {
        RenderSeaBirds();
        RenderShipsOnHorizon();
        CParticle::HandleShipsAtHorizonStuff();
        HandleBeachToysStuff();
        if(_bSeaLife)
            HandleSeaLifeForms();
        DefinedState();
    }
}
