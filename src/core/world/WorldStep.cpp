// One frame of everything that moves. The order of the passes is what makes driving, falling and standing feel right.

#include "animation/CutsceneMgr.h"
#include "animation/RpAnimBlend.h"
#include "audio/RzAudio.h"
#include "control/replay/Replay.h"
#include "control/steering/Record.h"
#include "core/debug/Debug.h"
#include "core/game/Profile.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/References.h"
#include "core/world/World.h"
#include "entities/PhysicalPasses.h"
#include "fakerw/Rp.h"
#include "objects/CutsceneObject.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/Population.h"
#include "text/Messages.h"
#include "vehicles/base/Vehicle.h"

#include <cmath>

// Whatever an entity does, it and others may leave the list meanwhile.
template <class Act>
static void ForEachMoving(Act act) {
    CPtrListWalk walk(CWorld::ms_listMovingEntityPtrs);
    while(CPhysical *entity = walk.Next<CPhysical>())
        act(*entity);
}

// ---------------------------------------------------------------- animation and control

static void Animate(CPhysical &entity) {
    if(entity.bRemoveFromWorld || !entity.m_rwObject || RwObjectGetType(entity.m_rwObject) != rpCLUMP)
        return;
    rw::Clump *clump = entity.GetClump();
    if(!RpAnimBlendClumpGetFirstAssociation(clump))
        return;
    if(entity.IsObject()) {
        RpAnimBlendClumpUpdateAnimations(clump, CTimer::ms_fTimeStepNonClipped / STEPS_PER_SECOND, true);
        return;
    }
    if(!entity.bOffscreen)
        entity.bOffscreen = !entity.GetIsOnScreen();
    RpAnimBlendClumpUpdateAnimations(clump, CTimer::ms_fTimeStep / STEPS_PER_SECOND, !entity.bOffscreen);
}

static void Control(CPhysical &entity) {
    if(entity.bRemoveFromWorld) {
        CWorld::RemoveEntityInsteadOfProcessingIt(&entity);
        return;
    }
    if(entity.m_entityStatus == STATUS_PLAYBACK)
        return; // it neither thinks nor falls
    entity.ProcessControl();
    if(entity.bIsAtRest || entity.bTreatAsStatic)
        entity.RemoveFromMovingList();
}

static void ControlAll() {
    ForEachMoving(Control);
    // Who stands on something that moves waits for it.
    CWorld::bForceProcessControl = true;
    ForEachMoving([](CPhysical &entity) {
        if(entity.bProcessControlAgain)
            Control(entity);
    });
    CWorld::bForceProcessControl = false;
}

// ---------------------------------------------------------------- collision

static void Collide(CPhysical &entity) {
    entity.ProcessCollision();
    entity.ShowWhereItIs();
}

template <class Act>
static void ForEachUnsettled(Act act) {
    ForEachMoving([&](CPhysical &entity) {
        if(!entity.bIsInSafePosition)
            act(entity);
    });
}

// The first pass moves nearly everybody. Who met something has other speeds now and tries again; who still is not free
// in the last one is a wall to the others.
static void CollideAll() {
    const int NUM_TORQUE_FREE_PASSES = 4;
    CWorld::bNoMoreCollisionTorque = false;
    ForEachUnsettled(Collide);
    CWorld::bNoMoreCollisionTorque = true;
    for(int i = 0; i < NUM_TORQUE_FREE_PASSES; i++)
        ForEachUnsettled(Collide);
    ForEachUnsettled([](CPhysical &entity) {
        entity.bIsStuck = true;
        Collide(entity);
        if(!entity.bIsInSafePosition)
            entity.bIsStuck = true;
    });
}

static void Shift(CPhysical &entity) {
    entity.ProcessShift();
    entity.ShowWhereItIs();
    if(!entity.bIsInSafePosition)
        entity.bIsStuck = true;
}

static void ShiftAll() {
    CWorld::bSecondShift = false;
    ForEachUnsettled(Shift);
    CWorld::bSecondShift = true;
    ForEachUnsettled([](CPhysical &entity) {
        Shift(entity);
        if(entity.bIsInSafePosition || entity.m_entityStatus != STATUS_PLAYER)
            return;
        kx7_debug("STUCK: Final Step: Player Entity %d Is Stuck\n", entity.m_modelIndex);
        const CMatrix from(entity.GetMatrix());
        entity.m_vecMoveSpeed *= std::pow(0.707f, CTimer::ms_fTimeStep);
        entity.ApplyMoveSpeed();
        entity.ApplyTurnSpeed();
        IsHeldByWall(entity, from);
    });
}

// ---------------------------------------------------------------- people in vehicles

static bool FollowsVehicle(const CPed &ped) {
    return ped.m_bInVehicle ? ped.m_nPedState != PED_EXIT_TRAIN : ped.IsGettingIn();
}

static void PlaceInVehicle(CPed &ped) {
    switch(ped.m_nPedState) {
    case PED_CARJACK:
    case PED_ENTER_CAR: ped.EnterCar(); break;
    case PED_DRAG_FROM_CAR: ped.BeingDraggedFromCar(); break;
    case PED_EXIT_CAR: ped.ExitCar(); break;
    case PED_ARRESTED:
        if(ped.m_nLastPedState == PED_DRAG_FROM_CAR)
            ped.BeingDraggedFromCar();
        else
            ped.SetPedPositionInCar();
        break;
    default: ped.SetPedPositionInCar(); break;
    }
}

// After the vehicles have found their place.
static void PlacePassenger(CPhysical &entity) {
    if(!entity.IsPed())
        return;
    CPed &ped = static_cast<CPed &>(entity);
    if(FollowsVehicle(ped)) {
        if(!ped.m_pMyVehicle) {
            ped.m_bInVehicle = false;
            ped.QuitEnteringCar();
            return;
        }
        PlaceInVehicle(ped);
    } else if(ped.m_attachedTo)
        ped.PositionAttachedPed();
    else
        return;
    ped.ShowWhereItIs();
}

// ---------------------------------------------------------------- the frame

static void ProcessCutsceneObjects() {
    for(int i = 0; i < CCutsceneMgr::ms_numCutsceneObjs; i++) {
        CCutsceneObject *object = CCutsceneMgr::ms_pCutsceneObjects[i];
        if(!object || object->m_entryInfoList.IsEmpty())
            continue;
        Animate(*object);
        object->ProcessControl();
        Collide(*object);
    }
    CRecordDataForChase::ProcessControlCars();
    CRecordDataForChase::SaveOrRetrieveCarPositions();
}

void CWorld::Process() {
    const uint32_t PRUNE_TURNS = 64, FALLEN_TURNS = 8; // frames
    if(CTimer::IsTurn(0, PRUNE_TURNS))
        CReferences::PruneAllReferencesInWorld();
    if(bProcessCutsceneOnly) {
        ProcessCutsceneObjects();
        return;
    }
    {
        PROFILE("world: animation");
        ForEachMoving(Animate);
    }
    {
        PROFILE("world: control");
        ControlAll();
    }
    if(CReplay::IsPlayingBack())
        ForEachMoving([](CPhysical &entity) {
            entity.bIsInSafePosition = true;
            entity.ShowWhereItIs();
        });
    else {
        {
            PROFILE("world: collision");
            CollideAll();
        }
        PROFILE("world: shift");
        ShiftAll();
    }
    ForEachMoving(PlacePassenger);

    CMessages::Process();
    Players[PlayerInFocus].Process();
    CRecordDataForChase::SaveOrRetrieveCarPositions();
    switch(CTimer::GetTurn(FALLEN_TURNS)) {
    case 1: RemoveFallenPeds(); break;
    case 3: RemoveFallenObjects(); break;
    case 5: RemoveFallenCars(); break;
    }
}

void CWorld::RemoveEntityInsteadOfProcessingIt(CEntity *entity) {
    if(entity->IsPed() && entity != FindPlayerPed()) {
        CPopulation::RemovePed(static_cast<CPed *>(entity));
        return;
    }
    Remove(entity);
    if(!entity->IsPed())
        delete entity;
}
