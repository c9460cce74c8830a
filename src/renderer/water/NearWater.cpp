// Water within 500 m: it lets the ground shine through, moves in waves around the camera, and mirrors the sky.

#include "core/game/GameInfo.h"
#include "core/game/Profile.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/world/ZoneCull.h"
#include "fakerw/Rp.h"
#include "renderer/scene/Occlusion.h"
#include "renderer/scene/RenderBuffer.h"
#include "renderer/scene/Renderer.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"
#include "renderer/water/WaterView.h"
#include "rw/RwHelper.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <span>

RpAtomic *CWaterLevel::ms_pWavyAtomic;
RpAtomic *CWaterLevel::ms_pMaskAtomic;
bool CWaterLevel::WavesCalculatedThisFrame;
int32_t CWaterLevel::m_nRenderWaterLayers;
bool _bSeaLife; // water is near enough for fish

// ---------------------------------------------------------------- the two grids of vertices

static const float GRID_STEP = 2.0f; // m
static const int WAVY_SIZE = 16;     // steps across the waves of one block
static const int MASK_SIZE = 32;
static const float _fEnvScale = 0.5f; // how strongly the sky shows

// The second wave, which runs across the first.
static const float _fWave2InvLength = 0.03f;
static const float _fWave2NormScale = 0.5f; // how steep it looks
static const float _fWave2Ampl = 0.1f;      // m, in full wind
// Corners of the grid wander about their places, or one would see the grid.
static const float _fRandomMoveDiv = 8.0f;
static const float _fRandomDamp = 0.99f;
// The steeper the normals, the more light plays on the water: most of it when one looks along the waves.
static const float _fNormMult = 2.0f, _fNormalDirectionScalar1 = 2.0f;  // of the first wave
static const float _fNormMultB = 1.0f, _fNormalDirectionScalar2 = 1.0f; // and of the second

static RwFrame *wakeEnvFrame;

// A square of steps x steps at the height 0.
static RpAtomic *CreateGrid(int steps) {
    const int stride = steps + 1;
    RpGeometry *geometry = RpGeometryCreate(stride * stride, steps * steps * 2,
                                            RpGeometry::TRISTRIP | RpGeometry::TEXTURED | RpGeometry::PRELIT |
                                                RpGeometry::NORMALS | RpGeometry::MODULATE);
    RpMaterial *material = RpMaterialCreate();
    const RwRGBA colour = { 255, 255, 255, 192 };
    RpMaterialSetTexture(material, gpWaterTex);
    RpMaterialSetColor(material, &colour);

    RpMorphTarget *target = RpGeometryGetMorphTarget(geometry, 0);
    RpTriangle *triangle = RpGeometryGetTriangles(geometry);
    for(int i = 0; i <= steps; i++)
        for(int k = 0; k <= steps; k++) {
            const int vertex = i * stride + k;
            target->vertices[vertex] = { GRID_STEP * static_cast<float>(i), GRID_STEP * static_cast<float>(k), 0.0f };
            target->normals[vertex] = { 0.0f, 0.0f, 1.0f };
            if(i == steps || k == steps)
                continue;
            const auto add = [&](int a, int b, int c) {
                RpGeometryTriangleSetVertexIndices(geometry, triangle, static_cast<uint16_t>(a),
                                                   static_cast<uint16_t>(b), static_cast<uint16_t>(c));
                RpGeometryTriangleSetMaterial(geometry, triangle++, material);
            };
            add(vertex, vertex + 1, vertex + stride + 1);
            add(vertex, vertex + stride + 1, vertex + stride);
        }
    RpMaterialDestroy(material);
    const float half = GRID_STEP * static_cast<float>(steps) / 2.0f;
    const RwSphere sphere = { { half, half, 0.0f }, half * 1.5f };
    RpMorphTargetSetBoundingSphere(target, &sphere);
    RpGeometryUnlock(geometry);

    RpAtomic *atomic = RpAtomicCreate();
    RpAtomicSetGeometry(atomic, geometry, 0);
    RpGeometryDestroy(geometry);
    RpAtomicSetFrame(atomic, RwFrameCreate());
    return atomic;
}

static const int WAVY_STRIDE = WAVY_SIZE + 1;

// Clear water that is drawn over clear water shines twice as bright. So what is nearer is drawn first, and hides the
// rest: among the blocks, and within each one, whose vertices lie in rows that lead away from the camera.
static struct WaveRows {
    bool followX, areReversed; // the first row lies at the western or southern edge, or at the opposite one

    bool operator==(const WaveRows &) const = default;
    int FindVertex(int i, int k) const {
        const int row = followX ? k : i, place = followX ? i : k;
        return (areReversed ? WAVY_SIZE - row : row) * WAVY_STRIDE + place;
    }
} waveRows;

void CWaterLevel::CreateWavyAtomic() {
    waveRows = {}; // as the grid is made
    ms_pWavyAtomic = CreateGrid(WAVY_SIZE);
    ms_pMaskAtomic = CreateGrid(MASK_SIZE);
    wakeEnvFrame = RwFrameCreate();
    RpMaterial *material = RpGeometryGetMaterial(RpAtomicGetGeometry(ms_pMaskAtomic), 0);
    RpMatFXMaterialSetEffects(material, rw::MatFX::ENVMAP);
    RpMatFXMaterialSetupEnvMap(material, gpWaterEnvTex, wakeEnvFrame, true, _fEnvScale);
    RpMatFXMaterialSetEnvMapFrameBufferAlpha(material, true);
    RpMatFXAtomicEnableEffects(ms_pMaskAtomic);
}

void CWaterLevel::DestroyWavyAtomic() {
    for(RpAtomic **atomic : { &ms_pWavyAtomic, &ms_pMaskAtomic }) {
        if(!*atomic)
            continue;
        RwFrame *frame = RpAtomicGetFrame(*atomic);
        RpAtomicDestroy(*atomic);
        RwFrameDestroy(frame);
        *atomic = nullptr;
    }
    if(wakeEnvFrame)
        RwFrameDestroy(wakeEnvFrame);
    wakeEnvFrame = nullptr;
}

static void DrawAt(RpAtomic *atomic, const RwV3d &place) {
    RwFrameTranslate(RpAtomicGetFrame(atomic), &place, rwREPLACE);
    RpAtomicRender(atomic);
}

// ---------------------------------------------------------------- waves

static const int32_t LOCK_LOOKS =
    RpGeometry::LOCK_VERTICES | RpGeometry::LOCK_NORMALS | RpGeometry::LOCK_COLORS | RpGeometry::LOCK_TEXCOORDS;

static void TurnRows(const CVector &forward, RwV3d *vertices) {
    const bool followX = std::fabs(forward.y) > std::fabs(forward.x);
    const WaveRows wanted = { followX, (followX ? forward.y : forward.x) < 0.0f };
    if(wanted == waveRows)
        return;
    waveRows = wanted;
    for(int i = 0; i <= WAVY_SIZE; i++)
        for(int k = 0; k <= WAVY_SIZE; k++)
            vertices[waveRows.FindVertex(i, k)] = { GRID_STEP * static_cast<float>(i),
                                                    GRID_STEP * static_cast<float>(k), 0.0f };
}

// A long wave, which things float on, and a short one across it. Their edges match, so that blocks join.
void CWaterLevel::AnimateWaves(const RwRGBA &colour) {
    if(WavesCalculatedThisFrame)
        return;
    WavesCalculatedThisFrame = true;
    PROFILE("waves");
    const float wind = CWeather::WindClipped, phase = GetWavePhase();
    const CVector &forward = TheCamera.GetForward();
    const float high = 0.4f * wind + 0.2f, low = wind * _fWave2Ampl + 0.05f;
    const float slope1 = high * (_fNormalDirectionScalar1 * std::fabs(forward.x + forward.y) + _fNormMult) * PI / 8.0f;
    const float slope2 = TWOPI / (WAVY_SIZE * _fWave2NormScale) * (0.2f * wind + 0.1f) *
                         (_fNormalDirectionScalar2 * std::fabs(forward.y - forward.x) + _fNormMultB);

    RpGeometry *geometry = RpAtomicGetGeometry(ms_pWavyAtomic);
    RpGeometryLock(geometry, LOCK_LOOKS);
    RpMorphTarget *target = RpGeometryGetMorphTarget(geometry, 0);
    RwTexCoords *texCoords = RpGeometryGetVertexTexCoords(geometry, 1);
    RwRGBA *colours = RpGeometryGetPreLightColors(geometry);
    TurnRows(forward, target->vertices);
    const auto wander = [=](float place, float rest) {
        const float push = LookChance(-1.0f, 1.0f) / (WAVY_SIZE * _fRandomMoveDiv);
        return rest * (1.0f - _fRandomDamp) + _fRandomDamp * (place + push);
    };
    for(int i = 0; i <= WAVY_SIZE; i++)
        for(int k = 0; k <= WAVY_SIZE; k++) {
            const int vertex = waveRows.FindVertex(i, k);
            RwV3d &place = target->vertices[vertex];
            if(i > 0 && i < WAVY_SIZE && k > 0 && k < WAVY_SIZE) {
                place.x = wander(place.x, GRID_STEP * static_cast<float>(i));
                place.y = wander(place.y, GRID_STEP * static_cast<float>(k));
            }
            const float a = i == WAVY_SIZE ? 0.0f : place.x / GRID_STEP;
            const float b = k == WAVY_SIZE ? 0.0f : place.y / GRID_STEP;
            const float angle1 = (a + b) * PI / 8.0f + phase;
            const float angle2 = (b - a) * TWOPI / (WAVY_SIZE * _fWave2InvLength) + phase;
            place.z = high * std::sin(angle1) + low * std::sin(angle2);
            const float g1 = slope1 * std::cos(angle1), g2 = slope2 * std::cos(angle2);
            target->normals[vertex] = rw::normalize({ -(g1 - g2), -(g1 + g2), 1.0f });
            texCoords[vertex] = { static_cast<float>(i) / WAVY_SIZE + _TEXTURE_ADDV,
                                  static_cast<float>(k) / WAVY_SIZE + _TEXTURE_ADDU };
            colours[vertex] = colour;
        }
    RpGeometryUnlock(geometry);
}

void CWaterLevel::RenderOneWavySector(float x, float y, float z, const RwRGBA &colour) {
    const float HALF = SMALL_SECTOR_SIZE / 2.0f, HEIGHT = 4.0f;
    const CVector centre(x + HALF, y + HALF, z), size(SMALL_SECTOR_SIZE, SMALL_SECTOR_SIZE, HEIGHT);
    if(COcclusion::IsAABoxOccluded(centre, size) || CRenderer::IsBoxHidden(centre, size))
        return;
    AnimateWaves(colour);
    const int layers = m_nRenderWaterLayers;
    if(layers != 2 && layers != 4 && layers != 6)
        DrawAt(ms_pWavyAtomic, { x, y, z });
}

// ---------------------------------------------------------------- the mirror before the camera

void CWaterLevel::RenderMaskBeforeCamera(const RwRGBA &colour) {
    if(CCullZones::CurrentFlags_Camera & CULLZONE_CLEAR_WATER || m_nRenderWaterLayers == 1 || m_nRenderWaterLayers == 6)
        return;
    const float HALF = GRID_STEP * MASK_SIZE / 2.0f, AHEAD = 19.2f; // m
    const auto direction = [](float forward) { return forward > 0.3f ? 1 : forward < -0.3f ? -1 : 0; };
    const CVector &camera = TheCamera.GetPosition();
    const int dirX = direction(TheCamera.GetForward().x), dirY = direction(TheCamera.GetForward().y);
    const float x = camera.x - HALF + AHEAD * static_cast<float>(dirX);
    const float y = camera.y - HALF + AHEAD * static_cast<float>(dirY);
    const int column = truncToInt((x - WORLD_START_X) / SMALL_SECTOR_SIZE + 1.0f);
    const int row = truncToInt((y - WORLD_START_Y) / SMALL_SECTOR_SIZE + 1.0f);
    const auto levelAt = [](int i, int k) {
        return i < 0 || i >= SMALL_SECTORS || k < 0 || k >= SMALL_SECTORS ? NO_WATER : aWaterFineBlockList[i][k];
    };
    uint8_t level = NO_WATER;
    for(int i = column; i < column + 3 && level == NO_WATER; i++)
        if(levelAt(i, row) != NO_WATER)
            level = levelAt(i, row);
        else if(levelAt(i, row + 1) != NO_WATER)
            level = levelAt(i, row + 2);
    if(level == NO_WATER)
        return;
    const auto snap = [](float value) { return std::floor(value / GRID_STEP) * GRID_STEP; };
    RenderWavyMask(snap(x), snap(y), ms_aWaterZs[level], WORLD_START_X + SMALL_SECTOR_SIZE * static_cast<float>(column),
                   WORLD_START_Y + SMALL_SECTOR_SIZE * static_cast<float>(row), dirX, dirY, colour);
}

// A place in the grid of the waves, whose last row is the first one again.
static int _RoundValue(int value) {
    while(value < 0)
        value += WAVY_SIZE;
    while(value > WAVY_SIZE)
        value -= WAVY_SIZE;
    return value;
}

// Along one side of the square, the steps that show anything.
struct StepRange {
    int first = MASK_SIZE, last = -1;

    bool IsEmpty() const { return last < first; }
    void Add(int step) {
        first = std::min(first, step);
        last = std::max(last, step);
    }
    int Clamp(int step) const { // one more on each side, where it fades out
        return std::clamp(step, std::max(first - 1, 0), std::min(last + 1, MASK_SIZE));
    }
};

// The same waves once more, just above the others, strongest at the camera and gone at the edges of the square. Where
// the block below is dry it is clear: it may reach into a cellar behind the quay.
void CWaterLevel::RenderWavyMask(float x, float y, float z, float blockX, float blockY, int dirX, int dirY,
                                 const RwRGBA &colour) {
    const float SIZE = GRID_STEP * MASK_SIZE, HEIGHT = 4.0f, ABOVE = 0.05f; // m
    const CVector centre(x + SIZE / 2.0f, y + SIZE / 2.0f, z + HEIGHT / 2.0f);
    if(!TheCamera.IsSphereVisible(centre, SIZE * 0.75f) || COcclusion::IsAABoxOccluded(centre, { SIZE, SIZE, HEIGHT }))
        return;
    AnimateWaves(colour);
    PROFILE("waves");
    const RpMorphTarget *waves = RpGeometryGetMorphTarget(RpAtomicGetGeometry(ms_pWavyAtomic), 0);
    RpGeometry *geometry = RpAtomicGetGeometry(ms_pMaskAtomic);
    RpGeometryLock(geometry, LOCK_LOOKS);
    RpMaterial *material = RpGeometryGetMaterial(geometry, 0);
    RpMatFXMaterialSetEnvMapFrame(material, RwCameraGetFrame(TheCamera.m_pRwCamera));
    const int32_t sky = std::max(CTimeCycle::m_nCurrentSkyBottomGreen, CTimeCycle::m_nCurrentSkyBottomBlue);
    RpMatFXMaterialSetEnvMapCoefficient(material, _fEnvScale * static_cast<float>(sky) / 255.0f); // dark at night
    RpMorphTarget *target = RpGeometryGetMorphTarget(geometry, 0);
    RwTexCoords *texCoords = RpGeometryGetVertexTexCoords(geometry, 1);
    RwRGBA *colours = RpGeometryGetPreLightColors(geometry);

    // Where the camera stands in the square, in steps.
    const auto findCamera = [](int direction) { return direction < 0 ? 25.6f : direction > 0 ? 6.4f : 16.0f; };
    const float cameraI = findCamera(dirX), cameraK = findCamera(dirY);
    const auto fade = [](float place, float camera) {
        const float beyond = place < camera ? (camera - place) / camera : (place - camera) / (MASK_SIZE - camera);
        return std::max(1.0f - beyond, 0.0f);
    };
    const float ripple = (0.5f * CWeather::WindClipped + 0.25f) * (1.0f - 0.04f * CWeather::SunGlare);
    const CVector &forward = TheCamera.GetForward();
    const int firstI = truncToInt((x - blockX) / GRID_STEP), firstK = truncToInt((y - blockY) / GRID_STEP);
    const float u = __TEXTURE_MASK_ADDU + std::fmod(x, SIZE) / SMALL_SECTOR_SIZE;
    const float v = __TEXTURE_MASK_ADDV + std::fmod(y, SIZE) / SMALL_SECTOR_SIZE;
    StepRange seenI, seenK;
    for(int i = 0; i <= MASK_SIZE; i++)
        for(int k = 0; k <= MASK_SIZE; k++) {
            const int vertex = i * (MASK_SIZE + 1) + k;
            const int waveI = _RoundValue(firstI + i), waveK = _RoundValue(firstK + k);
            const int source = waveRows.FindVertex(waveI, waveK);
            const RwV3d &wave = waves->vertices[source], &normal = waves->normals[source];
            target->vertices[vertex] = { wave.x + GRID_STEP * static_cast<float>(i - waveI),
                                         wave.y + GRID_STEP * static_cast<float>(k - waveK), wave.z };
            // Leans with the view: so the slopes towards the camera and away from it show different parts of the sky.
            target->normals[vertex] =
                rw::normalize({ normal.x * ripple * 4.0f + forward.x, normal.y * ripple * 4.0f + forward.y, normal.z });
            texCoords[vertex] = { u + static_cast<float>(i) * 0.0625f, v + static_cast<float>(k) * 0.0625f };
            const float px = x + GRID_STEP * static_cast<float>(i), py = y + GRID_STEP * static_cast<float>(k);
            const bool isWet = FindLevel(px - 1.0f, py - 1.0f) >= 0 && FindLevel(px + 1.0f, py + 1.0f) >= 0;
            const float alpha =
                isWet ? fade(static_cast<float>(i), cameraI) * fade(static_cast<float>(k), cameraK) : 0.0f;
            colours[vertex] = { colour.red, colour.green, colour.blue,
                                static_cast<uint8_t>(truncToInt(colour.alpha * alpha)) };
            if(colours[vertex].alpha > 0) {
                seenI.Add(i);
                seenK.Add(k);
            }
        }
    const bool isSeen = !seenI.IsEmpty();
    // What is clear all over would still cost its pixels, often half the picture: it shrinks to nothing.
    for(int i = 0; isSeen && i <= MASK_SIZE; i++)
        for(int k = 0; k <= MASK_SIZE; k++)
            target->vertices[i * (MASK_SIZE + 1) + k] =
                target->vertices[seenI.Clamp(i) * (MASK_SIZE + 1) + seenK.Clamp(k)];
    RpGeometryUnlock(geometry);
    if(!isSeen || (m_nRenderWaterLayers != 0 && m_nRenderWaterLayers != 2 && m_nRenderWaterLayers != 3))
        return;
    RwRenderStateSet(rwSTATEZWRITE, nullptr); // the waves below have left their depth
    DrawAt(ms_pMaskAtomic, { x, y, z + ABOVE });
    RwRenderStateSet(rwSTATEZWRITE, reinterpret_cast<void *>(1));
}

// ---------------------------------------------------------------- the near pass

static struct WavySector {
    float distanceSq;
    RwV3d place;
} wavySectors[64]; // more than lie within 120 m
static int numWavySectors;
// They are drawn once more deeper down, where a trough at the edge of the waves lets one look in under the surface;
// after all others, or it would shine through them.
static RwV3d besideWaves[64];
static int numBesideWaves;

void CWaterLevel::RenderNearBlock(const WaterView &view, int column, int row, float wavyDistance, const RwRGBA &opaque,
                                  const RwRGBA &transparent) {
    const float LARGE = 2.0f * SMALL_SECTOR_SIZE, RADIUS = 90.50967f, BLENDED = 106.0f; // m
    const auto startX = [](int i, float size) { return WORLD_START_X + size * static_cast<float>(i); };
    const auto startY = [](int k, float size) { return WORLD_START_Y + size * static_cast<float>(k); };
    for(int i = 2 * column; i < 2 * column + 2; i++)
        for(int k = 2 * row; k < 2 * row + 2; k++) {
            const uint8_t level = aWaterBlockList[i][k];
            const float x = startX(i, LARGE), y = startY(k, LARGE);
            const CVector centre(x + LARGE / 2.0f, y + LARGE / 2.0f, 0.0f);
            const float distanceSq = view.DistanceSq(centre.x, centre.y);
            if(level & NO_WATER || distanceSq >= view.farDistance * view.farDistance ||
               !TheCamera.IsSphereVisible(centre, RADIUS))
                continue;
            if(distanceSq >= (wavyDistance + BLENDED) * (wavyDistance + BLENDED)) {
                RenderOneFlatLargeWaterPoly(x, y, ms_aWaterZs[level], opaque);
                continue;
            }
            _bSeaLife = true;
            for(int part = 0; part < 4; part++) {
                const int fineI = 2 * i + part % 2, fineK = 2 * k + part / 2;
                const uint8_t fineLevel = aWaterFineBlockList[fineI][fineK];
                if(fineLevel & NO_WATER)
                    continue;
                const float fineX = startX(fineI, SMALL_SECTOR_SIZE), fineY = startY(fineK, SMALL_SECTOR_SIZE);
                const float z = ms_aWaterZs[fineLevel];
                const float fineDistanceSq =
                    view.DistanceSq(fineX + SMALL_SECTOR_SIZE / 2.0f, fineY + SMALL_SECTOR_SIZE / 2.0f);
                if(fineDistanceSq < wavyDistance * wavyDistance && numWavySectors < int(std::size(wavySectors))) {
                    wavySectors[numWavySectors++] = { fineDistanceSq, { fineX, fineY, z } };
                    continue;
                }
                RenderOneFlatSmallWaterPolyBlended(fineX, fineY, z, view.camera.x, view.camera.y, opaque, transparent,
                                                   wavyDistance);
                const float beside = wavyDistance + 1.5f * SMALL_SECTOR_SIZE;
                if(fineDistanceSq < beside * beside && numBesideWaves < int(std::size(besideWaves)))
                    besideWaves[numBesideWaves++] = { fineX, fineY, z };
            }
        }
}

void CWaterLevel::RenderTransparentWater() {
    _bSeaLife = false;
    if(!CGameInfo::CanSeeWaterFromCurrArea() || !ms_pWavyAtomic)
        return;
    PROFILE("near water");
    PushRendergroup("CWaterLevel::RenderTransparentWater");
    const CVehicle *vehicle = FindPlayerVehicle();
    const float wavyDistance = vehicle && vehicle->IsBoat() ? 120.0f : 70.0f; // m
    RenderBoatWakes(wavyDistance, false);

    const RwRGBA opaque = GetWaterColour();
    RwRGBA transparent = opaque;
    transparent.alpha = static_cast<uint8_t>(truncToInt(CTimeCycle::m_fCurrentWaterAlpha));
    RenderBuffer::ClearRenderBuffer();
    WavesCalculatedThisFrame = false;
    const auto set = [](RwRenderState state, uintptr_t value) {
        RwRenderStateSet(state, reinterpret_cast<void *>(value));
    };
    RwRenderStateSet(rwSTATETEXTURERASTER, gpWaterRaster);
    set(rwSTATETEXTUREADDRESS, rw::Texture::WRAP);
    set(rwSTATETEXTUREFILTER, rw::Texture::LINEAR_MIPLINEAR); // whatever was drawn before: far waves would glitter
    set(rwSTATEVERTEXALPHA, 1);
    set(rwSTATECULLMODE, rw::CULL_NONE); // it is seen from below, too
    set(rwSTATEFOG, 1);
    // Its own colour is that of the far sea, and what lies below shines through besides: over the dark of the deep both
    // are the same.
    set(rwSTATESRCBLEND, rw::BLEND_ONE);
    set(rwSTATEDESTBLEND, rw::BLEND_INVSRCALPHA);
    const WaterView view;
    numWavySectors = numBesideWaves = 0;
    view.ForEachBlock([&](int column, int row, float distanceSq) {
        if(distanceSq < WaterView::NEAR_WATER * WaterView::NEAR_WATER)
            RenderNearBlock(view, column, row, wavyDistance, opaque, transparent);
    });
    std::sort(wavySectors, wavySectors + numWavySectors,
              [](const WavySector &a, const WavySector &b) { return a.distanceSq < b.distanceSq; });
    for(const WavySector &sector : std::span(wavySectors, numWavySectors))
        RenderOneWavySector(sector.place.x, sector.place.y, sector.place.z, transparent);
    const float BELOW_TROUGHS = 1.2f; // m
    for(const RwV3d &place : std::span(besideWaves, numBesideWaves))
        RenderOneFlatSmallWaterPolyBlended(place.x, place.y, place.z - BELOW_TROUGHS, view.camera.x, view.camera.y,
                                           opaque, transparent, wavyDistance);
    RenderAndEmptyRenderBuffer();
    set(rwSTATESRCBLEND, rw::BLEND_SRCALPHA);
    RenderBoatWakes(wavyDistance, true);
    RenderMaskBeforeCamera(transparent);
    DefinedState();
    PopRendergroup();
}
