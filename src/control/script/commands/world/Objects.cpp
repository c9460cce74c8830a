// Objects of missions: made, moved, asked about.
#include "collision/ColModel.h"
#include "control/script/MissionCleanup.h"
#include "control/script/commands/world/Entities.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "objects/Object.h"
#include "peds/player/PlayerPed.h"
#include "renderer/moving/Fluff.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

static const float SCRIPT_STEP = 1.6666666f; // time steps in one of the 30 frames a second that scripts count on

// ---------------------------------------------------------------- making and removing

static CObject *CreateObject(CRunningScript &script, int model, CVector position, bool isExactPoint) {
    CObject *object = CModelInfo::GetModelInfo(model) ? new CObject(model, false) : nullptr;
    if(!object)
        return nullptr; // no such model, or the city is full
    object->creatorKind = OBJECT_CREATED_BY_MISSION;
    if(!isExactPoint)
        position = RaiseToStand(*object, position);
    object->SetPosition(position);
    object->SetOrientation(0.0f, 0.0f, 0.0f);
    object->ShowWhereItIs();
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(model);
    const bool isPlain = info->IsOfMap();
    if(isPlain && static_cast<const CSimpleModelInfo *>(info)->bIsBigBuilding)
        object->SetupBigBuilding();
    CTheScripts::ClearSpaceForMissionEntity(position, object);
    CWorld::Add(object);
    AddToCleanUpList(script, CPools::GetObjectRef(object), CLEANUP_OBJECT);
    return object;
}

// It stands on the point; or its middle is there.
COMMAND(CObject *, CREATE_OBJECT, CRunningScript &script, Model model, Place position) {
    return CreateObject(script, model, position, false);
}
COMMAND(CObject *, CREATE_OBJECT_AT_EXACT_POINT, CRunningScript &script, Model model, Place position) {
    return CreateObject(script, model, position, true);
}

COMMAND(void, DELETE_OBJECT, CRunningScript &script, ScriptHandle<CObject> object) {
    TakeOffCleanUpList(script, object.handle, CLEANUP_OBJECT);
    CTheScripts::RemoveThisObject(object.entity);
}
COMMAND(void, MARK_OBJECT_AS_NO_LONGER_NEEDED, CRunningScript &script, ScriptHandle<CObject> object) {
    CTheScripts::CleanUpThisObject(object.entity);
    TakeOffCleanUpList(script, object.handle, CLEANUP_OBJECT);
}
COMMAND(void, DONT_REMOVE_OBJECT, int object) {
    CTheScripts::MissionCleanUp.RemoveEntityFromList(object, CLEANUP_OBJECT);
}

COMMAND(bool, DOES_OBJECT_EXIST, CObject *object) { return object; }

// ---------------------------------------------------------------- where it is

COMMAND(CVector, GET_OBJECT_COORDINATES, CObject &object) { return object.GetPosition(); }
COMMAND(void, SET_OBJECT_COORDINATES, CObject &object, Place position) { TeleportTo(object, position); }
COMMAND(CVector, GET_OFFSET_FROM_OBJECT_IN_WORLD_COORDS, CObject &object, CVector offset) {
    return object.GetMatrix() * offset;
}

COMMAND(float, GET_OBJECT_HEADING, CObject &object) { return GetDegrees(object); }
COMMAND(void, SET_OBJECT_HEADING, CObject &object, float degrees) {
    CWorld::Remove(&object);
    object.SetHeading(DegToRad(degrees));
    object.ShowWhereItIs();
    CWorld::Add(&object);
}
COMMAND(void, SET_OBJECT_ROTATION, CObject &object, CVector degrees) {
    CWorld::Remove(&object);
    object.SetOrientation(DegToRad(degrees.x), DegToRad(degrees.y), DegToRad(degrees.z));
    object.ShowWhereItIs();
    CWorld::Add(&object);
}

// ---------------------------------------------------------------- moving by script, a step in each frame

// Somebody stands where the object would be.
static bool IsInTheWay(const CObject &object, const CMatrix &place) {
    const CColModel *model = object.GetColModel();
    if(!model)
        return false;
    CColBox box;
    box.Set(model->boundingBox.min, model->boundingBox.max, 0, 0);
    const float radius = model->boundingSphere.radius + model->boundingSphere.centre.Magnitude();
    int16_t count = 0;
    CEntity *found[2];
    CWorld::FindObjectsIntersectingAngledCollisionBox(box, place, place.pos, place.pos.x - radius, place.pos.y - radius,
                                                      place.pos.x + radius, place.pos.y + radius, &count, 2, found,
                                                      VEHICLES | PEDS);
    return count > 0;
}

// Both answer whether there is nothing more to do: the object is there, or somebody holds it up. A script waits for
// that, so an object that is gone is there too.
COMMAND(bool, ROTATE_OBJECT, CRunningScript &script, CObject *object, float target, float step, bool checksCollision) {
    if(!object) {
        script.Report("pObject");
        return true;
    }
    const float heading = GetDegrees(*object);
    if(heading == target)
        return true;
    float way = std::fmod(target - heading, 360.0f);
    way += way > 180.0f ? -360.0f : way < -180.0f ? 360.0f : 0.0f;
    float turn = 0.0f;
    const bool isThere = CGeneral::StepTowards(turn, way, std::abs(step * CTimer::ms_fTimeStep / SCRIPT_STEP));

    CMatrix place(object->GetMatrix());
    place.SetRotateZOnly(DegToRad(isThere ? target : heading + turn));
    if(checksCollision && IsInTheWay(*object, place))
        return true;
    object->GetMatrix().CopyOnlyMatrix(place);
    object->ShowWhereItIs();
    return isThere;
}

// These calls of the story count on steps that take no notice of the time.
static bool IsSlideObjectUsedWrongByScript(const CVector &target, const CVector &step) {
    static const CVector calls[][2] = { { { -559.476f, 784.807f, 23.279f }, { 0.0f, 10.0f, 0.0f } },
                                        { { -559.476f, 779.64f, 23.279f }, { 0.0f, 10.0f, 0.0f } },
                                        { { -553.563f, 790.595f, 97.917f }, { 0.0f, 10.0f, 0.0f } },
                                        { { -553.563f, 785.427f, 97.917f }, { 0.0f, 10.0f, 0.0f } },
                                        { { -866.689f, -572.095f, 15.573f }, { 0.0f, 0.0f, 4.5f } } };
    return std::any_of(std::begin(calls), std::end(calls),
                       [&](const CVector(&call)[2]) { return call[0] == target && call[1] == step; });
}

COMMAND(bool, SLIDE_OBJECT, CRunningScript &script, CObject *object, CVector target, CVector step,
        bool checksCollision) {
    if(!object)
        script.Report("pObject");
    if(!object || object->GetPosition() == target)
        return true;
    if(!IsSlideObjectUsedWrongByScript(target, step))
        step *= CTimer::ms_fTimeStep / SCRIPT_STEP;
    CMatrix place(object->GetMatrix());
    CGeneral::StepTowards(place.pos.x, target.x, std::abs(step.x));
    CGeneral::StepTowards(place.pos.y, target.y, std::abs(step.y));
    CGeneral::StepTowards(place.pos.z, target.z, std::abs(step.z));
    if(checksCollision && IsInTheWay(*object, place))
        return true;
    object->Teleport(place.pos);
    return place.pos == target;
}

// ---------------------------------------------------------------- how it moves by itself

COMMAND(void, SET_OBJECT_VELOCITY, CObject &object, CVector perSecond) {
    object.m_vecMoveSpeed = perSecond / STEPS_PER_SECOND;
}
COMMAND(void, ADD_TO_OBJECT_VELOCITY, CObject &object, CVector perSecond) {
    object.m_vecMoveSpeed += perSecond / STEPS_PER_SECOND;
}

COMMAND(void, SET_OBJECT_DYNAMIC, CObject &object, bool isDynamic) {
    if(object.bIsAtRest != isDynamic)
        return;
    object.bIsAtRest = !isDynamic;
    isDynamic ? object.AddToMovingList() : object.RemoveFromMovingList();
}

// Nothing moves it, and it pushes others.
COMMAND(void, SET_OBJECT_FLAG_PAIR, CObject &object, int flags) { object.bUnmovable = object.bFrozen = flags & 1; }

COMMAND(bool, HAS_OBJECT_BEEN_UPROOTED, CObject &object) { return object.bHasBeenUprooted; }
COMMAND(void, SET_OBJECT_BYTE_SETTING, CObject &object, int damageEffect) { // what a blow does to it
    object.collisionDamageEffect = static_cast<uint8_t>(damageEffect);
}

COMMAND(void, PLACE_OBJECT_RELATIVE_TO_CAR, CObject &object, CVehicle &vehicle, CVector offset) {
    CPhysical::PlacePhysicalRelativeToOtherPhysical(&vehicle, &object, offset);
}

COMMAND(void, SET_OBJECT_COLLISION, CObject &object, bool on) { object.bRespondsToCollision = on; }
COMMAND(void, SORT_OUT_OBJECT_COLLISION_WITH_CAR, CObject &object, CVehicle *vehicle) {
    SetReference(object.collidingEntity, vehicle);
}

// ---------------------------------------------------------------- what one sees and asks

COMMAND(bool, IS_OBJECT_ON_SCREEN, CObject &object) { return object.GetIsOnScreen(); }
COMMAND(bool, IS_OBJECT_NOT_VISIBLE_OR_FLAGGED, CObject &object) { return !object.bIsVisible || object.bRenderDamaged; }
COMMAND(void, SET_OBJECT_VISIBILITY_FLAG, CObject &object, bool isHidden) { object.bDoNotRender = isHidden; }
COMMAND(void, SET_OBJECT_SCRIPT_FLAG, CObject &object, int flags) { object.bCannotBeLockedOn = flags & 1; }
COMMAND(void, MAKE_OBJECT_TARGETTABLE, CRunningScript &script, ScriptHandle<CObject> object) {
    CPlayerPed *player = FindPlayerPed();
    if(script.Check(player, "pPlayerPed") && script.Check(object.entity, "pObject"))
        player->MakeObjectTargettable(object.handle);
}
COMMAND(bool, IS_OBJECT_IN_WATER, CObject &object) { return object.bIsInWater; }
COMMAND(bool, IS_OBJECT_WAITING_FOR_WORLD_COLLISION, CObject &object) { return object.bTreatAsStatic; }

// ---------------------------------------------------------------- objects that follow a path

COMMAND(Handle, CREATE_SCRIPT_PATH, int number, float objectLength) {
    const int unused = CScriptPaths::FindUnused();
    if(unused >= 0)
        CScriptPaths::aArray[unused].InitialiseOne(number, objectLength);
    return { unused };
}
COMMAND(void, ATTACH_OBJECT_TO_SCRIPT_PATH, Expected<CObject, "pObj"> object, Index<CScriptPaths::NUM_PATHS> path) {
    CScriptPaths::aArray[path].SetObjectToControl(&*object);
}
COMMAND(void, SET_SCRIPT_PATH_SPEED, Index<CScriptPaths::NUM_PATHS> path, float speed) {
    CScriptPaths::aArray[path].m_fSpeed = speed;
}
COMMAND(void, SET_SCRIPT_PATH_POSITION, Index<CScriptPaths::NUM_PATHS> path, float position) {
    CScriptPaths::aArray[path].m_fPosition = position;
}
COMMAND(void, CLEAR_SCRIPT_PATH, Index<CScriptPaths::NUM_PATHS> path) { CScriptPaths::aArray[path].Clear(); }
