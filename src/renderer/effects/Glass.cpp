#include "renderer/effects/Glass.h"

#include "audio/RzAudio.h"
#include "audio/Sounds.h"
#include "collision/ColModel.h"
#include "core/camera/Camera.h"
#include "core/debug/CallRecord.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "entities/Entity.h"
#include "fakerw/Rp.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "renderer/effects/Shards.h"
#include "renderer/scene/EffectLight.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"
#include "vehicles/base/FlyingPart.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>
#include <cmath>

static const int MAX_PANES = 128;    // drawn in one frame
static const int MAX_SHATTERED = 32; // remembered for scripts
static const int MAX_BROKEN_AT_ONCE = 16;
static const float SHATTERED_RANGE = 8.0f; // m; scripts name the middle of a shop window

static CEntity *panes[MAX_PANES]; // of this frame only: they may be gone in the next
static int numPanes;

// A pane that was hit and held. It is known by its place, since whoever stands there is the same pane.
static struct Crack {
    bool isUsed;
    CVector pane;
    GlassSheet sheet;
    uint32_t seed;
} cracks[CGlass::MAX_CRACKED];
static int nextCrack;

static CVector shattered[MAX_SHATTERED]; // the newest places, in a ring
static int numShattered;

void CGlass::Init() {
    numPanes = numShattered = nextCrack = 0;
    for(Crack &crack : cracks)
        crack.isUsed = false;
    CShards::Init();
}

void CGlass::Update() { CShards::Update(); }

bool CGlass::IsGlass(const CEntity *entity) {
    const CBaseModelInfo *info = entity ? CModelInfo::GetModelInfo(entity->m_modelIndex) : nullptr;
    if(!info || (info->m_type != MITYPE_SIMPLE && info->m_type != MITYPE_TIME))
        return false;
    const CSimpleModelInfo *model = static_cast<const CSimpleModelInfo *>(info);
    return model->bIsWindow || model->bIsOpaqueGlass;
}

bool CGlass::IsBroken(const CEntity *pane) { return !pane->bRespondsToCollision; }

void CGlass::AskForObjectToBeRenderedInGlass(CEntity *pane) {
    if(!IsBroken(pane) && numPanes < MAX_PANES)
        panes[numPanes++] = pane;
}

static Crack *FindCrack(const CVector &pane) {
    for(Crack &crack : cracks)
        if(crack.isUsed && (crack.pane - pane).MagnitudeSqr() < 0.01f)
            return &crack;
    return nullptr;
}

// From the point that was hit in all directions, each line with two kinks, and two rings between them.
static void DrawCrack(const Crack &crack) {
    static const int NUM_RAYS = 9, NUM_KINKS = 3;
    static const float HALF_WIDTH = 0.003f, RANGE = 30.0f; // m
    const CVector &camera = TheCamera.GetPosition();
    const float distance = (crack.pane - camera).Magnitude();
    if(distance > RANGE)
        return;
    OwnChance chance(crack.seed);
    const CRGBA colour = LitByAir(CRGBA(235, 242, 245, static_cast<uint8_t>(190.0f * (1.0f - distance / RANGE))));
    const float halfWidth = std::max(HALF_WIDTH, 0.0006f * distance); // never thinner than half a pixel
    const auto line = [&](const CVector &from, const CVector &to) {
        CVector across = CrossProduct(to - from, from - camera);
        if(across.MagnitudeSqr() < 1e-8f)
            return;
        across.Normalise();
        across *= halfWidth;
        RenderBuffer::StoreQuad({ from - across, from + across, to + across, to - across }, colour);
    };
    const GlassSheet &sheet = crack.sheet;
    const float hitU = chance(-0.4f, 0.4f), hitV = chance(-0.3f, 0.3f);
    CVector last[NUM_KINKS + 1], first[NUM_KINKS + 1];
    for(int ray = 0; ray <= NUM_RAYS; ray++) {
        CVector points[NUM_KINKS + 1];
        const float angle = TWOPI * (static_cast<float>(ray) + chance(-0.3f, 0.3f)) / NUM_RAYS;
        for(int i = 0; i <= NUM_KINKS; i++) {
            const float part = std::pow(static_cast<float>(i) / NUM_KINKS, 1.5f), bend = angle + chance(-0.12f, 0.12f);
            const float u = std::clamp(hitU + 1.5f * part * std::cos(bend), -1.0f, 1.0f);
            const float v = std::clamp(hitV + 1.5f * part * std::sin(bend), -1.0f, 1.0f);
            points[i] = ray == NUM_RAYS ? first[i] : sheet.middle + sheet.right * u + sheet.up * v;
            if(i > 0 && ray < NUM_RAYS)
                line(points[i - 1], points[i]);
            if(ray > 0 && i > 0 && i < NUM_KINKS)
                line(last[i], points[i]);
        }
        std::copy(points, points + NUM_KINKS + 1, last);
        if(ray == 0)
            std::copy(points, points + NUM_KINKS + 1, first);
    }
}

void CGlass::Render() {
    CEffectStates::Set(rwSTATEZWRITE, false); // it hides nothing, and so needs no second pass for what is nearly clear
    for(int i = 0; i < numPanes; i++) {
        panes[i]->bIsVisible = true;
        panes[i]->Render();
    }
    CEffectStates::Set(rwSTATEZWRITE, true);
    if(std::any_of(cracks, cracks + MAX_CRACKED, [](const Crack &crack) { return crack.isUsed; })) {
        const CEffectStates states(CEffectStates::BLEND_OVER);
        CEffectStates::SetTexture(nullptr);
        RenderBuffer::ClearRenderBuffer();
        for(int i = 0; i < numPanes; i++)
            if(const Crack *crack = FindCrack(panes[i]->GetPosition()))
                DrawCrack(*crack);
        RenderBuffer::RenderStuffInBuffer();
    }
    numPanes = 0;
    CShards::Render();
}

// The two longer sides of its box; the third is how thick it is.
static bool FindSheet(const CEntity &pane, GlassSheet &outSheet) {
    const CColModel *model = pane.GetColModel();
    if(!model)
        return false;
    const CVector half = (model->boundingBox.max - model->boundingBox.min) * 0.5f;
    const CMatrix &matrix = pane.GetMatrix();
    outSheet.middle = matrix * ((model->boundingBox.max + model->boundingBox.min) * 0.5f);
    const CVector x = matrix.right * half.x, y = matrix.forward * half.y, z = matrix.up * half.z;
    if(half.z < half.x && half.z < half.y) { // in a roof
        outSheet.right = x;
        outSheet.up = y;
    } else {
        outSheet.right = half.x > half.y ? x : y;
        outSheet.up = z;
    }
    return true;
}

static void Break(CEntity *pane, const char *cause, const CVector &point, const CVector &speed) {
    if(CGlass::IsBroken(pane))
        return;
    EffectCalls.Add(cause, pane->m_modelIndex, 0.0f, point, pane);
    pane->bRespondsToCollision = false;
    pane->bIsVisible = false;
    shattered[numShattered++ % MAX_SHATTERED] = pane->GetPosition();
    if(Crack *crack = FindCrack(pane->GetPosition()))
        crack->isUsed = false;
    GlassSheet sheet;
    sheet.middle = pane->GetPosition();
    if(FindSheet(*pane, sheet))
        CShards::Add(sheet, point, speed);
    PlayOneShotScriptObject(SCRIPTSOUND_PANE_BREAKS, sheet.middle); // the point may be that of a far blast
}

static const CVector STILL(0.0f, 0.0f, 0.0f);

void CGlass::WindowRespondsToCollision(CEntity *pane, float, CVector speed, CVector point, bool) {
    Break(pane, "CGlass::WindowRespondsToCollision", point, speed);
}

void CGlass::WindowRespondsToExplosion(CEntity *pane, CVector position) {
    static const float BLAST = 0.25f; // m a time step
    CVector away = pane->GetPosition() - position;
    away.Normalise();
    Break(pane, "CGlass::WindowRespondsToExplosion", position, away * BLAST);
}

// Who leans against it does no harm.
void CGlass::WindowRespondsToSoftCollision(CEntity *pane, float impulse) {
    static const float CRACKS = 12.0f;
    EffectCalls.Add("CGlass::WindowRespondsToSoftCollision", pane->m_modelIndex, impulse, pane->GetPosition(), pane);
    GlassSheet sheet;
    if(impulse < CRACKS || !IsGlass(pane) || IsBroken(pane) || FindCrack(pane->GetPosition()) ||
       !FindSheet(*pane, sheet))
        return;
    const uint32_t number = static_cast<uint32_t>(nextCrack++);
    cracks[number % MAX_CRACKED] = { true, pane->GetPosition(), sheet, number * 977u + 5u };
    PlayOneShotScriptObject(SCRIPTSOUND_PANE_CRACKS, sheet.middle);
}

int CGlass::GetNumCracked() {
    return static_cast<int>(
        std::count_if(cracks, cracks + MAX_CRACKED, [](const Crack &crack) { return crack.isUsed; }));
}

void CGlass::WasGlassHitByBullet(CEntity *entity, CVector point) {
    if(IsGlass(entity))
        Break(entity, "CGlass::WasGlassHitByBullet", point, STILL);
}

void CGlass::BreakGlassPhysically(CVector position, float radius) {
    CEntity *near[MAX_BROKEN_AT_ONCE];
    int16_t count = 0;
    CWorld::FindObjectsInRange(position, radius, false, &count, MAX_BROKEN_AT_ONCE, near,
                               BUILDINGS | OBJECTS | DUMMIES);
    for(int i = 0; i < count; i++)
        if(IsGlass(near[i]))
            Break(near[i], "CGlass::BreakGlassPhysically", position, STILL);
}

// Its lower edge lies before the upper one: the sheet leans as the points of its model do.
static bool FindWindscreen(const CAutomobile &car, GlassSheet &outSheet) {
    RwFrame *node = car.m_carNodes[CAR_WINDSCREEN];
    RpAtomic *atomic = FindVisibleAtomic(node);
    const RpGeometry *geometry = atomic ? RpAtomicGetGeometry(atomic) : nullptr;
    if(!geometry || RpGeometryGetNumVertices(geometry) == 0)
        return false;
    const RwV3d *points = RpMorphTargetGetVertices(RpGeometryGetMorphTarget(geometry, 0));
    CVector min(points[0]), max = min;
    for(int i = 1; i < RpGeometryGetNumVertices(geometry); i++) {
        min = CVector(std::min(min.x, points[i].x), std::min(min.y, points[i].y), std::min(min.z, points[i].z));
        max = CVector(std::max(max.x, points[i].x), std::max(max.y, points[i].y), std::max(max.z, points[i].z));
    }
    const CMatrix matrix(RwFrameGetLTM(node), false);
    const CVector half = (max - min) * 0.5f;
    outSheet.middle = matrix * ((max + min) * 0.5f);
    outSheet.right = matrix.right * half.x;
    outSheet.up = matrix.up * half.z - matrix.forward * half.y;
    return true;
}

// The pieces fly on as fast as the car did. One that keeps its shape stays in its frame, cracked all over.
void CGlass::CarWindscreenShatters(CVehicle *vehicle, bool keepsShape) {
    EffectCalls.Add("CGlass::CarWindscreenShatters", keepsShape, 0.0f, ZERO_VECTOR, vehicle);
    GlassSheet sheet;
    if(keepsShape || !vehicle->IsCar() || !FindWindscreen(*static_cast<CAutomobile *>(vehicle), sheet))
        return;
    CShards::Add(sheet, sheet.middle, vehicle->m_vecMoveSpeed * 1.6f);
    PlayOneShotScriptObject(SCRIPTSOUND_PANE_BREAKS, sheet.middle);
}

bool CGlass::HasGlassBeenShatteredAtCoors(float x, float y, float z) {
    const CVector place(x, y, z);
    return std::any_of(shattered, shattered + std::min(numShattered, MAX_SHATTERED), [&](const CVector &position) {
        return (position - place).MagnitudeSqr() < SHATTERED_RANGE * SHATTERED_RANGE;
    });
}
