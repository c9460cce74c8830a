#include "extras/scenes/PhysicsScenes.h"

#include "collision/ColModel.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/pools/Pools.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/scenes/BeforeCamera.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "objects/Object.h"
#include "objects/ObjectData.h"

#include <array>
#include <cmath>

static CObject *MakeObject(const char *modelName, const CVector &position) {
    int id = -1;
    if(!CModelInfo::GetModelInfo(modelName, &id) || id < 0)
        return nullptr; // other data, other things
    CStreaming::LoadNow(id);
    CObject *object = new CObject(id, true);
    if(!object)
        return nullptr;
    const uint32_t LIFE_TIME = 60000; // ms
    object->creatorKind = OBJECT_CREATED_TEMPORARY;
    CObject::nNoTempObjects++;
    object->endOfLifeTime = Now() + LIFE_TIME;
    object->SetPosition(position);
    object->SetOrientation(CGeneral::GetRandomNumberInRange(-0.6f, 0.6f), CGeneral::GetRandomNumberInRange(-0.6f, 0.6f),
                           CGeneral::GetRandomNumberInRange(0.0f, TWOPI));
    object->ShowWhereItIs();
    object->bIsAtRest = false;
    CWorld::Add(object);
    return object;
}

bool CPhysicsScenes::Lay(const char *modelName, const CVector &place, float heading) {
    CObject *object = MakeObject(modelName, place);
    if(!object)
        return false;
    object->creatorKind = OBJECT_CREATED_BY_MISSION; // it stays
    CObject::nNoTempObjects--;
    object->SetOrientation(0.0f, 0.0f, 0.0f);
    const float thickness = object->GetColModel() ? object->GetColModel()->boundingBox.max.y : 0.0f;
    object->SetOrientation(-HALFPI, 0.0f, heading);
    object->SetPosition(place + CVector(0.0f, 0.0f, thickness + 0.1f));
    return true;
}

static void DropThings() {
    static const char *const things[] = {
        "woodcrate1", "oildrum1", "barrel4", "bin1", "trafficcone", "roadworkbarrier1"
    };
    const float DISTANCE = 14.0f, GAP = 1.6f, HEIGHT = 3.0f; // m
    const CVector stage = FindStage(DISTANCE);
    for(int i = 0; i < 18; i++)
        MakeObject(things[i % std::size(things)],
                   stage + CVector((i % 3 - 1) * GAP, (i / 3 % 3 - 1) * GAP, HEIGHT + i / 9 * 2.0f));
}

template <class Visit>
static void ForEachLooseModel(Visit visit) {
    const float FIXED = 99998.0f; // kg
    for(int id = 0; id < NUM_MODELS; id++) {
        const CBaseModelInfo *info = CModelInfo::GetModelInfo(id);
        const bool isThing = info && info->m_objectDataId >= 0 && info->m_objectDataId < NUMOBJECTINFO;
        if(isThing && CObjectData::ms_aObjectInfo[info->m_objectDataId].mass < FIXED)
            visit(info->GetName());
    }
}

// One of each thing that can be knocked over, all on one heap.
static void DropEverything() {
    const float DISTANCE = 16.0f, GAP = 1.5f, HEIGHT = 2.0f; // m
    const int ROW = 5;
    const CVector stage = FindStage(DISTANCE);
    int num = 0;
    ForEachLooseModel([&](const char *name) {
        const CVector place((num % ROW - ROW / 2) * GAP, (num / ROW % ROW - ROW / 2) * GAP,
                            HEIGHT + num / (ROW * ROW) * HEIGHT);
        if(MakeObject(name, stage + place))
            num++;
    });
    kx7_debug("[DBG]: %d things fall\n", num);
}

// The same things, each by itself: do they lie as they should?
static void KnockOverEverything() {
    const float DISTANCE = 30.0f, GAP = 8.0f; // m
    const int ROW = 6;
    const CVector stage = FindStage(DISTANCE);
    int num = 0;
    ForEachLooseModel([&](const char *name) {
        CObject *thing = MakeObject(name, stage);
        if(!thing)
            return;
        const float heading = CGeneral::GetRandomNumberInRange(0.0f, TWOPI), PUSH = 0.08f; // m in a time step
        const CVector way(PUSH * std::cos(heading), PUSH * std::sin(heading), 0.02f);
        const CBox &box = thing->GetColModel()->boundingBox;
        thing->SetHeading(heading * 2.0f);
        thing->Teleport(stage + CVector((num % ROW - ROW / 2) * GAP, (num / ROW - ROW / 2) * GAP, -box.min.z));
        thing->m_vecMoveSpeed = way;
        thing->m_vecTurnSpeed = CrossProduct(CVector(0.0f, 0.0f, 1.5f), way) / std::max(box.max.z, 0.5f);
        kx7_debug("[DBG]: row %d, %d: %s\n", num / ROW, num % ROW, name);
        num++;
    });
}

static void ListMoving() {
    int num = 0, numMoving = 0;
    for(const CObject *object : *CPools::ms_pObjectPool) {
        if(object->creatorKind != OBJECT_CREATED_TEMPORARY || !object->bRespondsToCollision) // broken
            continue;
        num++;
        if(object->bIsAtRest)
            continue;
        numMoving++;
        const CEntity *other = object->m_pDamageEntity;
        kx7_debug("[DBG]:   %-18s %.2f m/s, touches %s\n", CModelInfo::GetModelInfo(object->m_modelIndex)->GetName(),
                  object->m_vecMoveSpeed.Magnitude() * STEPS_PER_SECOND,
                  other ? CModelInfo::GetModelInfo(other->m_modelIndex)->GetName() : "nothing");
    }
    kx7_debug("[DBG]: %d of %d things still move\n", numMoving, num);
}

static const char *DescribeFate(const CObject &object) {
    return !object.bRespondsToCollision ? "broken"
           : !object.bIsAtRest          ? "thrown"
           : object.bRenderDamaged      ? "damaged"
                                        : "stands";
}

static void Explode() {
    const float DISTANCE = 14.0f, RADIUS = 12.0f, POWER = 400.0f;
    const CVector stage = FindStage(DISTANCE) + CVector(0.0f, 0.0f, 0.3f);
    CWorld::TriggerExplosion(stage, RADIUS, POWER, nullptr, false);

    const int MAX_LISTED = 100;
    CEntity *objects[MAX_LISTED];
    int16_t count = 0;
    CWorld::FindObjectsInRange(stage, RADIUS, false, &count, MAX_LISTED, objects, OBJECTS);
    kx7_debug("[DBG]: explosion at %.1f %.1f %.1f\n", stage.x, stage.y, stage.z);
    for(int i = 0; i < count; i++) {
        const CObject &object = *static_cast<CObject *>(objects[i]);
        kx7_debug("[DBG]:   %-18s %4.1f m: %s\n", CModelInfo::GetModelInfo(object.m_modelIndex)->GetName(),
                  (object.GetPosition() - stage).Magnitude(), DescribeFate(object));
    }
}

void CPhysicsScenes::Init() {
    DebugMenuAddCmd("Physics", "Drop things before the camera", DropThings);
    DebugMenuAddCmd("Physics", "Drop one of everything before the camera", DropEverything);
    DebugMenuAddCmd("Physics", "One of everything is knocked over", KnockOverEverything);
    DebugMenuAddCmd("Physics", "Which dropped things still move", ListMoving);
    DebugMenuAddCmd("Physics", "Explosion before the camera, with a list", Explode);
}
