// Commands about objects, and about everything that stands in an area. Each is called from its own hundred.
#include "collision/ColModel.h"
#include "control/script/Script.h"
#include "control/script/ScriptNeighbours.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "objects/Object.h"
#include "objects/ParticleObject.h"
#include "renderer/effects/Fluff.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

// Carries out script commands on single objects, on areas and on script paths. A known command
// first collects its operands into the shared ScriptParams, which moves m_nIp past them, and only
// then looks up the object or checks the index, so a missing object still leaves the thread at its
// next command. Objects that a mission script creates are noted on the clean-up list until a
// command deletes, hands back or keeps them. Turning and sliding do one frame's share for each
// call, so a script repeats the command until the answer is true.
static const float STEPS_PER_SECOND = 50.0f;
// This is 50 / 30. A step given for one script frame is multiplied by ms_fTimeStep / SCRIPT_STEP:
// at 60 frames a second the time step is about 0.83, so each call moves half as far and the speed
// stays the same.
static const float SCRIPT_STEP = 1.6666666f; // time steps in one of the 30 frames a second that scripts count on

// Changing the matrix alone does not move what is drawn: the values have to go to the RenderWare
// matrix first, and then the frame is told to pass them on. Needed after each direct change of the
// matrix in this file.
static void ShowWhereItIs(CObject &object) {
    object.GetMatrix().UpdateRW();
    object.UpdateRwFrame();
}

// ---------------------------------------------------------------- making and removing

eScriptResult CRunningScript::CreateObject(bool isExactPoint) {
    CollectParameters(&m_nIp, 4);
    const int model = GetScriptModel(ScriptParams[0].i);
    CVector position = FindPoint(1);
    // The model is looked up before anything is built from it, and a failed allocation gives null
    // as well, so both failures end in the one test below.
    CObject *object = CModelInfo::GetModelInfo(model) ? new CObject(model, false) : nullptr;
    if(!object)
        return Answer(-1); // no such model, or the city is full
    object->creatorKind = OBJECT_CREATED_BY_MISSION;
    // The script names the point on the ground while the object is placed by its origin. With an
    // origin 0.5 above the base, a z of 10 becomes 10.5. An exact point is taken as the origin
    // itself.
    if(!isExactPoint)
        position.z += object->GetDistanceFromCentreOfMassToBaseOfModel();
    object->SetPosition(position);
    object->SetOrientation(0.0f, 0.0f, 0.0f);
    ShowWhereItIs(*object);
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(model);
    // Only these two types are known here to be CSimpleModelInfo, so the type has to be tested
    // before the cast below reads bIsBigBuilding.
    const bool isPlain = info->m_type == MITYPE_SIMPLE || info->m_type == MITYPE_TIME;
    if(isPlain && static_cast<const CSimpleModelInfo *>(info)->bIsBigBuilding)
        object->SetupBigBuilding();
    ScriptNeighbours::ClearSpaceForMissionEntity(position, object);
    CWorld::Add(object);
    const int handle = CPools::GetObjectRef(object);
    // Only mission scripts have their objects noted for cleaning up; what another thread creates
    // stays until something else removes it. The same 3 has to stand in the calls that take a
    // handle off the list.
    if(m_bIsMissionScript)
        ScriptNeighbours::AddToCleanUpList(handle, 3);
    return Answer(handle);
}

// The order matters: the object leaves the world and all registered pointers to it are cleared
// while it still exists. Deleting it earlier would leave the world and other entities with
// pointers to freed memory.
static void DeleteObject(CObject *object) {
    CWorld::Remove(object);
    CWorld::RemoveReferencesToDeletedObject(object);
    delete object;
}

// The mission has no more use for it: it goes when nobody looks.
static void HandBack(CObject &object) {
    const uint32_t LONG_LIFE = 20000000; // ms
    // An object that is temporary already, or was never a mission's, is left alone. So handing the
    // same one back twice neither counts it twice in nNoTempObjects nor renews its time.
    if(object.creatorKind != OBJECT_CREATED_BY_MISSION)
        return;
    object.creatorKind = OBJECT_CREATED_TEMPORARY;
    // The 20,000,000 ms are about five and a half hours of game time, counted from now.
    object.endOfLifeTime = CTimer::m_snTimeInMilliseconds + LONG_LIFE;
    object.refModelIndex = -1;
    object.bUseVehicleColours = false;
    CObject::nNoTempObjects++;
}

// ---------------------------------------------------------------- moving by script

static float Approach(float value, float target, float step) {
    // The sign of the step does not matter, only its size; the direction comes from the target.
    // From 0 towards -30 by 4 gives -4, and from -28 it gives -30, not -32. The last step returns
    // the target itself, which is why callers may compare with ==.
    return value < target ? std::min(value + std::abs(step), target) : std::max(value - std::abs(step), target);
}

// Somebody stands where the object would be.
static bool IsInTheWay(const CObject &object, const CMatrix &place) {
    const CColModel *model = object.GetColModel();
    // An object without a collision model has no box to test, so nothing can block it.
    if(!model)
        return false;
    CColBox box;
    box.Set(model->boundingBox.min, model->boundingBox.max, 0, 0);
    // The search square has to hold the model however it is turned, so the distance of the
    // sphere's centre from the origin is added. A radius of 2 with its centre 1 away searches 3 to
    // each side.
    const float radius = model->boundingSphere.radius + model->boundingSphere.centre.Magnitude();
    // Only whether anything was found counts, so room for two results is enough and the list
    // itself is not read.
    int16_t count = 0;
    CEntity *found[2];
    CWorld::FindObjectsIntersectingAngledCollisionBox(box, place, place.pos, place.pos.x - radius, place.pos.y - radius,
                                                      place.pos.x + radius, place.pos.y + radius, &count, 2, found,
                                                      false, true, true, false, false);
    return count > 0;
}

// Both answer whether there is nothing more to do: the object is there, or somebody holds it up.
static bool Rotate(CObject &object, float target, float step, bool checksCollision) {
    // GetHeading may be negative, while scripts count from 0 to 360: -90 becomes 270 before it is
    // compared with the target.
    float heading = RadToDeg(object.GetHeading());
    heading += heading < 0.0f ? 360.0f : 0.0f;
    if(heading == target)
        return true;
    // Takes the shorter way round. From 350 to 10 the difference is -340, which becomes 20, so the
    // object turns forward through 0. A target of 360 with a heading of 0 leaves a way of 0 and
    // counts as reached.
    float way = std::fmod(target - heading, 360.0f);
    way += way > 180.0f ? -360.0f : way < -180.0f ? 360.0f : 0.0f;
    const float turn = Approach(0.0f, way, step * CTimer::ms_fTimeStep / SCRIPT_STEP);
    const bool isThere = turn == way;

    // The new place is tried on a copy, so an object that is held up keeps its old matrix
    // untouched.
    CMatrix place(object.GetMatrix());
    // The last step sets the target itself instead of heading + turn, so that rounding errors do
    // not stay in the final heading.
    place.SetRotateZOnly(DegToRad(isThere ? target : heading + turn));
    if(checksCollision && IsInTheWay(object, place))
        return true;
    object.GetMatrix().CopyOnlyMatrix(place);
    ShowWhereItIs(object);
    return isThere;
}

// These calls of the story count on steps that take no notice of the time.
static bool IsSlideObjectUsedWrongByScript(const CVector &target, const CVector &step) {
    static const CVector calls[][2] = { { { -559.476f, 784.807f, 23.279f }, { 0.0f, 10.0f, 0.0f } },
                                        { { -559.476f, 779.64f, 23.279f }, { 0.0f, 10.0f, 0.0f } },
                                        { { -553.563f, 790.595f, 97.917f }, { 0.0f, 10.0f, 0.0f } },
                                        { { -553.563f, 785.427f, 97.917f }, { 0.0f, 10.0f, 0.0f } },
                                        { { -866.689f, -572.095f, 15.573f }, { 0.0f, 0.0f, 4.5f } } };
    // The coordinates are compared exactly, so an entry matches only when the script gives the
    // very same numbers for both target and step. A changed digit brings the scaling by time back.
    return std::any_of(std::begin(calls), std::end(calls),
                       [&](const CVector(&call)[2]) { return call[0] == target && call[1] == step; });
}

static bool Slide(CObject &object, const CVector &target, CVector step, bool checksCollision) {
    if(object.GetPosition() == target)
        return true;
    // Normally a step of 0.3 at a time step of half SCRIPT_STEP moves 0.15. The listed calls move
    // their whole step on each call, whatever the frame rate.
    if(!IsSlideObjectUsedWrongByScript(target, step))
        step *= CTimer::ms_fTimeStep / SCRIPT_STEP;
    const CVector &from = object.GetPosition();
    CMatrix place(object.GetMatrix());
    // Each axis closes in on its own and stops at its target, so the path need not be straight:
    // with a step of 1 on both axes and 10 and 2 left to go, y arrives after two calls and x after
    // ten. An axis with a step of 0 never moves.
    place.pos = CVector(Approach(from.x, target.x, step.x), Approach(from.y, target.y, step.y),
                        Approach(from.z, target.z, step.z));
    if(checksCollision && IsInTheWay(object, place))
        return true;
    object.Teleport(place.pos);
    // Exact comparison works because Approach ends on the target's own value. If one axis has a
    // step of 0 and is off its target, the answer stays false.
    return place.pos == target;
}

// The two flags have opposite senses, so equal values mean that a change is due: at rest and asked
// to be dynamic, or moving and asked to rest. Otherwise nothing happens, which keeps the object
// from being put on the moving list twice or taken off twice.
static void SetDynamic(CObject &object, bool isDynamic) {
    if(object.bIsAtRest != isDynamic)
        return;
    object.bIsAtRest = !isDynamic;
    if(isDynamic)
        object.AddToMovingList();
    else
        object.RemoveFromMovingList();
}

// ---------------------------------------------------------------- the commands

// One object and up to `numValues` values behind it.
eScriptResult CRunningScript::ProcessObjectCommand(int32_t command) {
    const tScriptParam *values = ScriptParams + 1;
    // Reads the operands when it is called, not when it is made, so take() has to run first.
    const auto vector = [values] { return CVector(values[0].f, values[1].f, values[2].f); };
    // Reads the handle and the values behind it. It has to run exactly once for each command, with
    // the right number, because it moves m_nIp; a wrong number would make the thread read operands
    // as commands.
    const auto take = [&](int16_t numValues) {
        CollectParameters(&m_nIp, static_cast<int16_t>(numValues + 1));
        return CPools::GetObject(ScriptParams[0].i);
    };
    // Reports a missing object but passes the null on, so that each command can still store its
    // answer and go on.
    const auto reported = [&](CObject *object) {
        if(!object)
            Report("pObject", __func__);
        return object;
    };
    switch(command) {
    case 263: return CreateObject(false); // CREATE_OBJECT
    case 667: return CreateObject(true);  // CREATE_OBJECT_AT_EXACT_POINT
    case 264: {                           // DELETE_OBJECT
        CObject *object = take(0);
        // The handle leaves the list even when the object is gone already, so no dead handle stays
        // behind for the clean-up.
        if(m_bIsMissionScript)
            ScriptNeighbours::TakeOffCleanUpList(ScriptParams[0].i, 3);
        if(object)
            DeleteObject(object);
        return SCRIPT_CONTINUE;
    }
    case 452: { // MARK_OBJECT_AS_NO_LONGER_NEEDED
        CObject *object = take(0);
        if(object)
            HandBack(*object);
        if(m_bIsMissionScript)
            ScriptNeighbours::TakeOffCleanUpList(ScriptParams[0].i, 3);
        return SCRIPT_CONTINUE;
    }
    case 455: // DONT_REMOVE_OBJECT
        take(0);
        // Unlike the two commands above, this one does not ask whether the thread is a mission's.
        // The object keeps its creatorKind and merely escapes the clean-up.
        ScriptNeighbours::TakeOffCleanUpList(ScriptParams[0].i, 3);
        return SCRIPT_CONTINUE;
    case 970:
        // A missing object is a proper answer here, not a fault, so it is not reported.
        return Answer(take(0) != nullptr); // DOES_OBJECT_EXIST

    // --- Where it is
    case 374: { // GET_OBJECT_HEADING
        const CObject *object = reported(take(0));
        const float heading = object ? RadToDeg(object->GetHeading()) : 0.0f;
        return Answer(heading < 0.0f ? heading + 360.0f : heading);
    }
    case 375: // SET_OBJECT_HEADING
        if(CObject *object = reported(take(1))) {
            // The object is out of the world while it turns and is added again afterwards, so that
            // the world files it by its new extent and not by the old one.
            CWorld::Remove(object);
            object->SetHeading(DegToRad(values[0].f));
            ShowWhereItIs(*object);
            CWorld::Add(object);
        }
        return SCRIPT_CONTINUE;
    case 1107: // SET_OBJECT_ROTATION
        if(CObject *object = reported(take(3))) {
            CWorld::Remove(object);
            object->SetOrientation(DegToRad(values[0].f), DegToRad(values[1].f), DegToRad(values[2].f));
            ShowWhereItIs(*object);
            CWorld::Add(object);
        }
        return SCRIPT_CONTINUE;
    case 443: { // GET_OBJECT_COORDINATES
        const CObject *object = reported(take(0));
        return Answer(object ? object->GetPosition() : CVector(0.0f, 0.0f, 0.0f));
    }
    case 444: // SET_OBJECT_COORDINATES
        if(CObject *object = reported(take(3))) {
            // The point starts at parameter 1, behind the handle.
            const CVector position = FindPoint(1);
            object->Teleport(position);
            ScriptNeighbours::ClearSpaceForMissionEntity(position, object);
        }
        return SCRIPT_CONTINUE;
    case 1024: { // GET_OFFSET_FROM_OBJECT_IN_WORLD_COORDS
        const CObject *object = reported(take(3));
        // The matrix applies both rotation and position. For an unturned object at (10, 5, 0) the
        // offset (0, 2, 0) gives (10, 7, 0).
        return Answer(object ? object->GetMatrix() * vector() : CVector(0.0f, 0.0f, 0.0f));
    }
    case 845: { // ROTATE_OBJECT
        CObject *object = reported(take(3));
        // A missing object answers true, so a script that repeats this until it is done does not
        // wait forever. The slide below does the same.
        return Answer(!object || Rotate(*object, values[0].f, values[1].f, values[2].i != 0));
    }
    case 846: { // SLIDE_OBJECT
        CObject *object = reported(take(7));
        return Answer(!object ||
                      Slide(*object, vector(), CVector(values[3].f, values[4].f, values[5].f), values[6].i != 0));
    }

    // --- How it moves
    case 897: // SET_OBJECT_VELOCITY
        // Scripts give units per second, the object stores units per time step of 1/50 second: 10
        // becomes 0.2.
        if(CObject *object = reported(take(3)))
            object->m_vecMoveSpeed = vector() / STEPS_PER_SECOND;
        return SCRIPT_CONTINUE;
    case 908: // ADD_TO_OBJECT_VELOCITY
        if(CObject *object = reported(take(3)))
            object->m_vecMoveSpeed += vector() / STEPS_PER_SECOND;
        return SCRIPT_CONTINUE;
    case 914: // SET_OBJECT_DYNAMIC
        if(CObject *object = reported(take(1)))
            SetDynamic(*object, values[0].i != 0);
        return SCRIPT_CONTINUE;
    case 898: // SET_OBJECT_COLLISION
        if(CObject *object = reported(take(1)))
            object->bRespondsToCollision = values[0].i != 0;
        return SCRIPT_CONTINUE;
    case 1294: // SORT_OUT_OBJECT_COLLISION_WITH_CAR
        if(CObject *object = reported(take(1))) {
            // An unknown vehicle handle stores null, which ends an earlier pairing. A vehicle that
            // is found gets the address of this pointer registered, so that the pointer can be
            // cleared when the vehicle is deleted.
            object->collidingEntity = CPools::GetVehicle(values[0].i);
            if(object->collidingEntity)
                object->collidingEntity->RegisterReference(&object->collidingEntity);
        }
        return SCRIPT_CONTINUE;

    // --- What one sees and asks
    case 716: { // IS_OBJECT_ON_SCREEN
        const CObject *object = reported(take(0));
        return Answer(object && object->GetIsOnScreen());
    }
    case 870: { // IS_OBJECT_NOT_VISIBLE_OR_FLAGGED
        const CObject *object = reported(take(0));
        return Answer(object && (!object->bIsVisible || object->bRenderDamaged));
    }
    case 1048: // SET_OBJECT_VISIBILITY_FLAG
        if(CObject *object = reported(take(1)))
            object->bDoNotRender = values[0].i != 0;
        return SCRIPT_CONTINUE;
    case 1241: // SET_OBJECT_SCRIPT_FLAG
        // Only the lowest bit counts, so a value of 2 clears the flag, unlike the commands that
        // test for anything but 0.
        if(CObject *object = reported(take(1)))
            object->bCannotBeLockedOn = values[0].i & 1;
        return SCRIPT_CONTINUE;
    case 1255: { // IS_OBJECT_IN_WATER
        const CObject *object = reported(take(0));
        return Answer(object && object->bIsInWater);
    }
    case 1257:
    case 1258: // IS_OBJECT_IN_AREA
        return IsEntityInArea(reported(take(0)), command == 1258);
    case 1266: { // IS_OBJECT_WAITING_FOR_WORLD_COLLISION
        const CObject *object = reported(take(0));
        return Answer(object && object->bTreatAsStatic);
    }
    default: return ReportUnknownCommand(command);
    }
}

eScriptResult CRunningScript::ProcessAreaCommand(int32_t command) {
    const tScriptParam *p = ScriptParams;
    // Scripts may give any two opposite corners. An x of 10 and then -5 gives low.x = -5 and
    // high.x = 10. Values beyond the first six stay in p[6] and up.
    const auto takeCorners = [&](int16_t numValues, CVector &low, CVector &high) {
        CollectParameters(&m_nIp, numValues);
        low = CVector(std::min(p[0].f, p[3].f), std::min(p[1].f, p[4].f), std::min(p[2].f, p[5].f));
        high = CVector(std::max(p[0].f, p[3].f), std::max(p[1].f, p[4].f), std::max(p[2].f, p[5].f));
    };
    CVector low, high;
    int16_t count = 0;
    switch(command) {
    case 825: // IS_AREA_OCCUPIED
        takeCorners(11, low, high);
        // No list is passed because only the count matters. The five flags choose the kinds of
        // entities that are looked for.
        CWorld::FindObjectsIntersectingCube(low, high, &count, 2, nullptr, p[6].i, p[7].i, p[8].i, p[9].i, p[10].i);
        return Answer(count > 0);
    case 906: { // IS_AREA_OCCUPIED_BY_MISSION_ENTITY
        CollectParameters(&m_nIp, 6);
        // Here the second three values are half sizes, not a corner: a centre x of 100 and a half
        // size of 5 search from 95 to 105.
        const CVector centre(p[0].f, p[1].f, p[2].f), half(p[3].f, p[4].f, p[5].f);
        CWorld::FindMissionEntitiesIntersectingCube(centre - half, centre + half, &count, 2, nullptr, true, true, true);
        return Answer(count > 0);
    }
    case 917: // CLEAR_AREA_OF_EXCITING_STUFF
        CollectParameters(&m_nIp, 5);
        CWorld::ClearExcitingStuffFromArea(FindPoint(0), p[3].f, p[4].i != 0);
        return SCRIPT_CONTINUE;
    case 954: // CLEAR_AREA_OF_CARS
        takeCorners(6, low, high);
        CWorld::ClearCarsFromArea(low.x, low.y, low.z, high.x, high.y, high.z);
        return SCRIPT_CONTINUE;
    case 1067: // CLEAR_AREA_OF_CHARS
        takeCorners(6, low, high);
        CWorld::ClearPedsFromArea(low.x, low.y, low.z, high.x, high.y, high.z);
        return SCRIPT_CONTINUE;
    case 951: // SWITCH_WORLD_PROCESSING
        CollectParameters(&m_nIp, 1);
        // The sense is reversed: the script passes 0 to switch processing off, and that sets the
        // flag.
        CWorld::bProcessCutsceneOnly = p[0].i == 0;
        return SCRIPT_CONTINUE;

    case 925: { // CREATE_PARTICLE_OBJECT
        CollectParameters(&m_nIp, 12);
        const int COLOURED = 16; // the only type that takes a colour
        // All twelve operands are collected for every type, so the colour values are in the script
        // even where they are ignored.
        const CRGBA colour = p[0].i == COLOURED ? CRGBA(static_cast<uint8_t>(p[9].i), static_cast<uint8_t>(p[10].i),
                                                        static_cast<uint8_t>(p[11].i))
                                                : CRGBA(0, 0, 0, 0);
        // A negative p[7] is raised to 0 before it is passed on.
        CParticleObject::AddObject(static_cast<uint16_t>(p[0].i), FindPoint(1), CVector(p[4].f, p[5].f, p[6].f),
                                   std::max(p[7].f, 0.0f), p[8].u, colour, true);
        return SCRIPT_CONTINUE;
    }
    case 942: // REMOVE_PARTICLE_OBJECTS_IN_AREA
        takeCorners(6, low, high);
        for(CParticleObject *list : { CParticleObject::pCloseListHead, CParticleObject::pFarListHead })
            for(CParticleObject *emitter = list, *next; emitter; emitter = next) {
                // The next link is fetched before RemoveObject, which takes the emitter out of the
                // list that this loop walks.
                next = emitter->nextEmitter;
                if(emitter->IsWithinArea(low.x, low.y, low.z, high.x, high.y, high.z))
                    emitter->RemoveObject();
            }
        return SCRIPT_CONTINUE;
    case 1079: // CREATE_SINGLE_PARTICLE
        CollectParameters(&m_nIp, 8);
        // The number is checked before the cast, so a type outside the enumeration never reaches
        // AddParticle.
        if(ArgIndex(p[0].i, NUM_PARTICLE_TYPES, "particle type") >= 0)
            CParticle::AddParticle(static_cast<tParticleType>(p[0].i), CVector(p[1].f, p[2].f, p[3].f),
                                   CVector(p[4].f, p[5].f, p[6].f), nullptr, p[7].f);
        return SCRIPT_CONTINUE;
    default: return ReportUnknownCommand(command);
    }
}

// ---------------------------------------------------------------- objects that follow a path

eScriptResult CRunningScript::ProcessRailCommand(int32_t command) {
    // Clearing takes only the path; the other commands of this group take two operands.
    CollectParameters(&m_nIp, command == 1185 ? 1 : 2);
    if(command == 1180) { // CREATE_SCRIPT_PATH
        const int unused = CScriptPaths::FindUnused();
        // With no unused path nothing is initialised, and the negative index goes to the script as
        // its answer.
        if(unused >= 0)
            CScriptPaths::aArray[unused].InitialiseOne(ScriptParams[0].i, ScriptParams[1].f);
        return Answer(unused);
    }
    const bool attaches = command == 1181;
    // Attaching names the object first and the path second; the other commands begin with the
    // path.
    const int index = ArgIndex(ScriptParams[attaches ? 1 : 0].i, CScriptPaths::NUM_PATHS, "path < NUM_PATHS");
    if(index < 0)
        return SCRIPT_CONTINUE;
    CScriptPath &path = CScriptPaths::aArray[index];
    if(attaches) { // ATTACH_OBJECT_TO_SCRIPT_PATH
        if(CObject *object = CPools::GetObject(ScriptParams[0].i))
            path.SetObjectToControl(object);
        else
            Report("pObj", __func__);
    } else if(command == 1182) // SET_SCRIPT_PATH_SPEED
        path.m_fSpeed = ScriptParams[1].f;
    else if(command == 1183) // SET_SCRIPT_PATH_POSITION
        path.m_fPosition = ScriptParams[1].f;
    else // CLEAR_SCRIPT_PATH
        path.Clear();
    return SCRIPT_CONTINUE;
}
