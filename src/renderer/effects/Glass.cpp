#include "renderer/effects/Glass.h"

#include "core/debug/CallRecord.h"
#include "core/world/World.h"
#include "entities/Entity.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"

#include <algorithm>

static const int MAX_PANES = 128;    // drawn in one frame
static const int MAX_SHATTERED = 32; // remembered for scripts
static const int MAX_BROKEN_AT_ONCE = 16;
static const float SHATTERED_RANGE = 8.0f; // m; scripts name the middle of a shop window

static CEntity *panes[MAX_PANES]; // of this frame only: they may be gone in the next
static int numPanes;
static CVector shattered[MAX_SHATTERED]; // the newest places, in a ring
static int numShattered;

void CGlass::Init() { numPanes = numShattered = 0; }

void CGlass::Update() {}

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

void CGlass::Render() {
    for(int i = 0; i < numPanes; i++) {
        panes[i]->bIsVisible = true;
        panes[i]->Render();
    }
    numPanes = 0;
}

static void Break(CEntity *pane, const char *cause, const CVector &point) {
    if(CGlass::IsBroken(pane))
        return;
    EffectCalls.Add(cause, pane->m_modelIndex, 0.0f, point, pane);
    pane->bRespondsToCollision = false;
    pane->bIsVisible = false;
    shattered[numShattered++ % MAX_SHATTERED] = pane->GetPosition();
}

void CGlass::WindowRespondsToCollision(CEntity *pane, float, CVector, CVector point, bool) {
    Break(pane, "CGlass::WindowRespondsToCollision", point);
}

void CGlass::WindowRespondsToExplosion(CEntity *pane, CVector position) {
    Break(pane, "CGlass::WindowRespondsToExplosion", position);
}

void CGlass::WindowRespondsToSoftCollision(CEntity *pane, float impulse) {
    EffectCalls.Add("CGlass::WindowRespondsToSoftCollision", pane->m_modelIndex, impulse, pane->GetPosition(), pane);
}

void CGlass::WasGlassHitByBullet(CEntity *entity, CVector point) {
    if(IsGlass(entity))
        Break(entity, "CGlass::WasGlassHitByBullet", point);
}

void CGlass::BreakGlassPhysically(CVector position, float radius) {
    CEntity *near[MAX_BROKEN_AT_ONCE];
    int16_t count = 0;
    CWorld::FindObjectsInRange(position, radius, false, &count, MAX_BROKEN_AT_ONCE, near, true, false, false, true,
                               true);
    for(int i = 0; i < count; i++)
        if(IsGlass(near[i]))
            Break(near[i], "CGlass::BreakGlassPhysically", position);
}

void CGlass::CarWindscreenShatters(CVehicle *vehicle, bool keepsShape) {
    EffectCalls.Add("CGlass::CarWindscreenShatters", keepsShape, 0.0f, CVector(0.0f, 0.0f, 0.0f), vehicle);
}

bool CGlass::HasGlassBeenShatteredAtCoors(float x, float y, float z) {
    const CVector place(x, y, z);
    return std::any_of(shattered, shattered + std::min(numShattered, MAX_SHATTERED), [&](const CVector &position) {
        return (position - place).MagnitudeSqr() < SHATTERED_RANGE * SHATTERED_RANGE;
    });
}
