// A film plays: each step waits until the one before it is done, or at least begun.

#include "control/replay/SceneEdit.h"
#include "core/camera/Camera.h"
#include "core/input/Pad.h"
#include "core/world/World.h"
#include "peds/body/Ped.h"
#include "peds/population/Population.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <array>

void CSceneEdit::InitPlayback() {
    const int16_t numCommands = m_nNumMovieCommands;
    ClearStage();
    Reset(true);
    m_nNumMovieCommands = numCommands;
    m_nActor = 0;
    m_nCurrentMovieCommand = 0;
}

// Whoever had the number before has gone since then.
template <class T, int size, class Delete>
static int TakeSlot(T *const (&list)[size], int wanted, Delete remove) {
    if(wanted < 0)
        return static_cast<int>(std::find(std::begin(list), std::end(list), nullptr) - list);
    if(list[wanted])
        remove(list[wanted]);
    return wanted;
}

// ---------------------------------------------------------------- the steps. True: the next one may begin.

static bool PlayNewActor(const CMovieCommand &command) {
    const int slot = TakeSlot(CSceneEdit::pActors, command.m_nActorId, CPopulation::RemovePed);
    if(slot < NUM_SCENE_ACTORS && CSceneEdit::PutActor(slot, command.m_nModelIndex, command.m_vecPosition))
        CSceneEdit::m_nNumActors++;
    return true;
}

static bool PlayNewVehicle(const CMovieCommand &command) {
    const int slot = TakeSlot(CSceneEdit::pVehicles, command.m_nVehicle, CWorld::RemoveAndDelete);
    if(slot < NUM_SCENE_VEHICLES && CSceneEdit::PutVehicle(slot, command.m_nModelIndex, command.m_vecPosition))
        CSceneEdit::m_nNumVehicles++;
    return true;
}

static bool PlayGoto(const CMovieCommand &command, CPed &actor) {
    const float NEAR = 5.0f; // m
    const CVehicle *vehicle = actor.GetVehicle();
    if(!vehicle) {
        if(actor.m_nObjective != OBJECTIVE_GOTO_AREA_ON_FOOT)
            CSceneEdit::SendActor(actor, command.m_vecPosition);
        return actor.m_nObjective == OBJECTIVE_GOTO_AREA_ON_FOOT;
    }
    const bool isNear = (vehicle->GetPosition() - command.m_vecPosition).Magnitude() < NEAR;
    if(!vehicle->AutoPilot.IsUnderWay() && !isNear)
        CSceneEdit::SendActor(actor, command.m_vecPosition);
    return true;
}

static bool PlayGetIn(const CMovieCommand &command, CPed &actor) {
    CVehicle *vehicle = command.m_nVehicle >= 0 ? CSceneEdit::pVehicles[command.m_nVehicle] : nullptr;
    if(actor.m_bInVehicle || !vehicle)
        return true;
    if(actor.m_nObjective != OBJECTIVE_ENTER_CAR_AS_DRIVER)
        actor.SetObjective(OBJECTIVE_ENTER_CAR_AS_DRIVER, vehicle);
    return false;
}

static bool PlayGetOut(CPed &actor) {
    CVehicle *vehicle = actor.GetVehicle();
    if(!vehicle)
        return true;
    if(actor.m_nObjective != OBJECTIVE_LEAVE_CAR)
        actor.SetObjective(OBJECTIVE_LEAVE_CAR, vehicle);
    return false;
}

static bool PlayMeeting(const CMovieCommand &command, CPed &actor) {
    const bool kills = command.m_nCommandId == MOVIE_KILL;
    CPed *other = command.m_nActor2Id >= 0 ? CSceneEdit::pActors[command.m_nActor2Id] : nullptr;
    if(!other || other->m_nPedState == PED_DEAD)
        return true;
    const eObjective objective = kills ? OBJECTIVE_KILL_CHAR_ON_FOOT : OBJECTIVE_FLEE_CHAR_ON_FOOT_ALWAYS;
    if(actor.m_nObjective != objective)
        actor.SetObjective(objective, other);
    return !kills;
}

static bool PlayCameraTarget(const CMovieCommand &command, CPed &actor) {
    CSceneEdit::m_bCameraFollowActor = true;
    CSceneEdit::m_nActor = command.m_nActorId;
    TheCamera.GetActiveCam().SetTarget(&actor);
    return true;
}

static bool PlayActor(const CMovieCommand &command, CPed &actor) {
    switch(command.m_nCommandId) {
    case MOVIE_GIVE_WEAPON:
        if(IsWeaponType(command.m_nModelIndex))
            CSceneEdit::GiveWeapon(actor, command.m_nModelIndex);
        return true;
    case MOVIE_GOTO:
    case MOVIE_GOTO_WAIT: return PlayGoto(command, actor);
    case MOVIE_GET_IN_CAR: return PlayGetIn(command, actor);
    case MOVIE_GET_OUT_CAR: return PlayGetOut(actor);
    case MOVIE_KILL:
    case MOVIE_FLEE: return PlayMeeting(command, actor);
    case MOVIE_WAIT: actor.SetObjective(OBJECTIVE_WAIT_ON_FOOT); return true;
    case MOVIE_SET_CAMERA_TARGET: return PlayCameraTarget(command, actor);
    default: return true;
    }
}

static bool Play(const CMovieCommand &command) {
    switch(command.m_nCommandId) {
    case MOVIE_NEW_ACTOR: return PlayNewActor(command);
    case MOVIE_NEW_VEHICLE: return PlayNewVehicle(command);
    case MOVIE_POSITION_CAMERA:
        TheCamera.GetActiveCam().Source = command.m_vecPosition;
        CSceneEdit::m_vecCamHeading = command.m_vecCamera;
        return true;
    case MOVIE_SELECT_CAMERA_MODE: CSceneEdit::m_bCommandActive = false; return true;
    default: break;
    }
    CPed *actor = command.m_nActorId >= 0 ? CSceneEdit::pActors[command.m_nActorId] : nullptr;
    return !actor || PlayActor(command, *actor);
}

void CSceneEdit::PlayBack() {
    if(m_nCurrentMovieCommand < m_nNumMovieCommands) {
        if(Play(Movie[m_nCurrentMovieCommand]))
            m_nCurrentMovieCommand++;
        return;
    }
    if(!IsButtonNew(&CControllerState::Triangle))
        return;
    // Back to work: the stage is empty, but the film is still there.
    ClearStage();
    Reset(true);
}
