// The director at work: what each entry of the list does while it is active.

#include "control/replay/SceneEdit.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/input/Pad.h"
#include "core/world/World.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "peds/body/Ped.h"
#include "peds/population/Population.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <array>

using Button = int16_t CControllerState::*;
static constexpr Button CONFIRM = &CControllerState::Triangle, CANCEL = &CControllerState::Circle;
static constexpr Button PREVIOUS = &CControllerState::LeftShoulder1, NEXT = &CControllerState::RightShoulder1;

static bool isOnHisWay; // the actor of "Goto"

static void Write(eMovieCommand id, const CVector &position, int model = 0) {
    if(CSceneEdit::m_nNumMovieCommands >= NUM_MOVIE_COMMANDS)
        return; // the film is full
    CMovieCommand &command = CSceneEdit::Movie[CSceneEdit::m_nNumMovieCommands++];
    command.m_nCommandId = id;
    command.m_vecPosition = position;
    command.m_vecCamera = CSceneEdit::m_vecCamHeading;
    command.m_nActorId = static_cast<int16_t>(CSceneEdit::m_nActor);
    command.m_nActor2Id = static_cast<int16_t>(CSceneEdit::m_nActor2);
    command.m_nVehicle = static_cast<int16_t>(CSceneEdit::m_nVehicle);
    command.m_nModelIndex = static_cast<int16_t>(model);
}

static void Write(eMovieCommand id) { Write(id, CSceneEdit::m_vecCurrentPosition); }

static void EndCommand() { CSceneEdit::m_bCommandActive = false; }

// ---------------------------------------------------------------- choosing

static void LookAt(const CVector &place) {
    CSceneEdit::m_vecCurrentPosition = place;
    TheCamera.GetActiveCam().Source = place - CSceneEdit::m_vecCamHeading;
}

// Steps through those who are there, `except` left out.
template <class T, int size>
static void Select(T *const (&list)[size], int count, int32_t &index, bool &isSelected, int32_t except) {
    const auto find = [&](int from, int step) {
        for(int i = 1; i <= size; i++) {
            const int slot = (from + i * step + size * size) % size;
            if(list[slot] && slot != except)
                return slot;
        }
        return -1;
    };
    if(index < 0 || !list[index]) {
        index = find(-1, 1);
        if(index < 0)
            return;
        LookAt(list[index]->GetPosition());
        isSelected = count == 1;
        return;
    }
    const int step = CSceneEdit::IsButtonNew(NEXT) - CSceneEdit::IsButtonNew(PREVIOUS);
    if(step != 0) {
        index = find(index, step);
        LookAt(list[index]->GetPosition());
    } else if(CSceneEdit::IsButtonNew(CONFIRM))
        isSelected = true;
    else if(CSceneEdit::IsButtonNew(CANCEL)) {
        index = -1;
        EndCommand();
    }
}

void CSceneEdit::SelectActor() { Select(pActors, m_nNumActors, m_nActor, m_bActorSelected, -1); }

void CSceneEdit::SelectActor2() {
    if(m_nNumActors < 2)
        return EndCommand();
    Select(pActors, m_nNumActors - 1, m_nActor2, m_bActor2Selected, m_nActor);
}

void CSceneEdit::SelectVehicle() { Select(pVehicles, m_nNumVehicles, m_nVehicle, m_bVehicleSelected, -1); }

bool CSceneEdit::SelectWeapon() {
    const int16_t LAST = WEAPONTYPE_MINIGUN;
    CPed &actor = *pActors[m_nActor];
    int16_t type = m_nWeaponType == 0 ? static_cast<int16_t>(WEAPONTYPE_COLT45) : m_nWeaponType;
    if(IsButtonNew(PREVIOUS))
        type = type == LAST ? 1 : type + 1;
    else if(IsButtonNew(NEXT))
        type = type == 1 ? LAST : type - 1;
    if(type != m_nWeaponType) {
        m_nWeaponType = type;
        GiveWeapon(actor, type);
        return false;
    }
    if(IsButtonNew(CANCEL)) {
        actor.ClearWeapons();
        m_nWeaponType = 0;
        EndCommand();
    }
    return IsButtonNew(CONFIRM);
}

// The one whom the command is about; null as long as he is not chosen, or when there is nobody.
static CPed *ChooseActor() {
    if(!CSceneEdit::m_bActorSelected) {
        CSceneEdit::SelectActor();
        if(CSceneEdit::m_nActor < 0)
            EndCommand();
        return nullptr;
    }
    CPed *actor = CSceneEdit::pActors[CSceneEdit::m_nActor];
    if(!actor)
        EndCommand(); // he has gone meanwhile
    return actor;
}

static CVehicle *ChooseVehicle() {
    if(!CSceneEdit::m_bVehicleSelected) {
        CSceneEdit::SelectVehicle();
        if(CSceneEdit::m_nVehicle < 0)
            EndCommand();
        return nullptr;
    }
    CVehicle *vehicle = CSceneEdit::pVehicles[CSceneEdit::m_nVehicle];
    if(!vehicle)
        EndCommand();
    return vehicle;
}

// ---------------------------------------------------------------- people and vehicles

// In hand it follows the cursor, and the shoulder buttons change what it is.
template <class T, int size, class Put, class Delete>
static void ProcessNew(T *const (&list)[size], int16_t &count, int32_t &index, int32_t &model, int modelType,
                       eMovieCommand id, Put put, Delete remove) {
    const CVector &cursor = CSceneEdit::m_vecCurrentPosition;
    if(index < 0) {
        T *const *free = std::find(std::begin(list), std::end(list), nullptr);
        if(free == std::end(list) || !put(static_cast<int>(free - list), model, cursor))
            return EndCommand();
        index = static_cast<int32_t>(free - list);
        return;
    }
    if(!list[index])
        return EndCommand();
    const int step = CSceneEdit::IsButtonNew(NEXT) - CSceneEdit::IsButtonNew(PREVIOUS);
    if(step != 0) {
        const int32_t before = model;
        do
            model = NextValidModelId(model, step);
        while(CModelInfo::GetModelInfo(model)->m_type != modelType && model != before);
        remove(list[index]);
        index = -1;
    } else if(CSceneEdit::IsButtonNew(CONFIRM)) {
        count++;
        Write(id, cursor, model);
        EndCommand();
    } else if(CSceneEdit::IsButtonNew(CANCEL)) {
        remove(list[index]);
        EndCommand();
    } else
        CSceneEdit::Place(*list[index], cursor);
}

static void ProcessNewActor() {
    ProcessNew(CSceneEdit::pActors, CSceneEdit::m_nNumActors, CSceneEdit::m_nActor, CSceneEdit::m_nPedmodelId,
               MITYPE_PED, MOVIE_NEW_ACTOR, CSceneEdit::PutActor, CPopulation::RemovePed);
}

static void ProcessNewVehicle() {
    ProcessNew(CSceneEdit::pVehicles, CSceneEdit::m_nNumVehicles, CSceneEdit::m_nVehicle, CSceneEdit::m_nVehiclemodelId,
               MITYPE_VEHICLE, MOVIE_NEW_VEHICLE, CSceneEdit::PutVehicle, CWorld::RemoveAndDelete);
}

template <class T>
static void ProcessMove(T *thing) {
    if(!thing)
        return;
    CSceneEdit::Place(*thing, CSceneEdit::m_vecCurrentPosition);
    if(CSceneEdit::IsButtonNew(CONFIRM))
        EndCommand();
}

static void ProcessDeleteActor() {
    if(CPed *actor = ChooseActor()) {
        CPopulation::RemovePed(actor);
        CSceneEdit::m_nNumActors--;
        EndCommand();
    }
}

static void ProcessDeleteVehicle() {
    if(CVehicle *vehicle = ChooseVehicle()) {
        const auto goesWithIt = [vehicle](const CPed *actor) {
            return actor && (actor == vehicle->pDriver || vehicle->IsPassenger(actor));
        };
        CSceneEdit::m_nNumActors -= static_cast<int16_t>(std::ranges::count_if(CSceneEdit::pActors, goesWithIt));
        CWorld::RemoveAndDelete(vehicle);
        CSceneEdit::m_nNumVehicles--;
        EndCommand();
    }
}

// ---------------------------------------------------------------- orders

static bool HasArrived(const CPed &actor) {
    if(const CVehicle *vehicle = actor.GetVehicle())
        return vehicle->AutoPilot.m_nCarMission == CARMISSION_NONE;
    return actor.m_nObjective == OBJECTIVE_NONE;
}

static void ProcessGoto() {
    CPed *actor = ChooseActor();
    CSceneEdit::m_bDrawGotoArrow = actor && !isOnHisWay;
    if(!actor) {
        isOnHisWay = false;
        return;
    }
    if(!isOnHisWay) {
        CSceneEdit::m_vecGotoPosition = CSceneEdit::m_vecCurrentPosition;
        if(CSceneEdit::IsButtonNew(CANCEL))
            return EndCommand();
        if(!CSceneEdit::IsButtonNew(CONFIRM))
            return;
        CSceneEdit::SendActor(*actor, CSceneEdit::m_vecGotoPosition);
        Write(MOVIE_GOTO, CSceneEdit::m_vecGotoPosition);
        isOnHisWay = CSceneEdit::m_bCameraFollowActor = true;
        return;
    }
    if(!HasArrived(*actor) && !CSceneEdit::IsButtonNew(CANCEL)) // who never gets there needs not be waited for
        return;
    isOnHisWay = CSceneEdit::m_bCameraFollowActor = false;
    LookAt(actor->GetPosition());
    actor->ClearObjective();
    EndCommand();
}

static void ProcessGetIn() {
    CPed *actor = ChooseActor();
    CVehicle *vehicle = actor ? ChooseVehicle() : nullptr;
    if(!vehicle)
        return;
    actor->SetObjective(OBJECTIVE_ENTER_CAR_AS_DRIVER, vehicle);
    Write(MOVIE_GET_IN_CAR);
    EndCommand();
}

static void ProcessGetOut() {
    CPed *actor = ChooseActor();
    if(!actor)
        return;
    if(CVehicle *vehicle = actor->GetVehicle()) {
        actor->SetObjective(OBJECTIVE_LEAVE_CAR, vehicle);
        Write(MOVIE_GET_OUT_CAR);
    }
    EndCommand();
}

static void ProcessMeeting(eMovieCommand id, eObjective objective) {
    CPed *actor = ChooseActor();
    if(!actor)
        return;
    if(!CSceneEdit::m_bActor2Selected)
        return CSceneEdit::SelectActor2();
    if(CPed *other = CSceneEdit::pActors[CSceneEdit::m_nActor2]) {
        actor->SetObjective(objective, other);
        Write(id);
    }
    EndCommand();
}

static void ProcessGiveWeapon() {
    if(!ChooseActor() || !CSceneEdit::SelectWeapon())
        return;
    Write(MOVIE_GIVE_WEAPON, CSceneEdit::m_vecCurrentPosition, CSceneEdit::m_nWeaponType);
    EndCommand();
}

static void ProcessWait() {
    if(CPed *actor = ChooseActor()) {
        actor->SetObjective(OBJECTIVE_WAIT_ON_FOOT);
        Write(MOVIE_WAIT);
        EndCommand();
    }
}

static void ProcessPositionCamera() {
    if(CSceneEdit::IsButtonNew(CONFIRM))
        Write(MOVIE_POSITION_CAMERA, TheCamera.GetActiveCam().Source);
    if(CSceneEdit::IsButtonNew(CONFIRM) || CSceneEdit::IsButtonNew(CANCEL))
        EndCommand();
}

static void ProcessCameraTarget() {
    CPed *actor = ChooseActor();
    if(!actor)
        return;
    TheCamera.GetActiveCam().SetTarget(actor);
    if(CSceneEdit::IsButtonNew(CONFIRM))
        Write(MOVIE_SET_CAMERA_TARGET);
    if(CSceneEdit::IsButtonNew(CONFIRM) || CSceneEdit::IsButtonNew(CANCEL))
        EndCommand();
}

// ---------------------------------------------------------------- the list

static void ChooseCommand() {
    int16_t &command = CSceneEdit::m_nCurrentCommand;
    if(CSceneEdit::IsButtonNew(&CControllerState::DPadUp))
        command = command == 1 ? MOVIE_END : command - 1;
    else if(CSceneEdit::IsButtonNew(&CControllerState::DPadDown))
        command = command == MOVIE_END ? 1 : command + 1;
    else if(CSceneEdit::IsButtonNew(CONFIRM)) {
        CSceneEdit::m_bCommandActive = true;
        CSceneEdit::m_nWeaponType = 0;
        isOnHisWay = false;
    }
}

void CSceneEdit::ProcessCommand() {
    if(!m_bCommandActive) {
        ClearForNewCommand();
        return ChooseCommand();
    }
    switch(m_nCurrentCommand) {
    case MOVIE_DO_NOTHING:
    case MOVIE_SELECT_CAMERA_MODE: return EndCommand();
    case MOVIE_NEW_ACTOR: return ProcessNewActor();
    case MOVIE_MOVE_ACTOR: return ProcessMove(ChooseActor());
    case MOVIE_SELECT_ACTOR:
        if(ChooseActor())
            EndCommand();
        return;
    case MOVIE_DELETE_ACTOR: return ProcessDeleteActor();
    case MOVIE_NEW_VEHICLE: return ProcessNewVehicle();
    case MOVIE_MOVE_VEHICLE: return ProcessMove(ChooseVehicle());
    case MOVIE_SELECT_VEHICLE:
        if(ChooseVehicle())
            EndCommand();
        return;
    case MOVIE_DELETE_VEHICLE: return ProcessDeleteVehicle();
    case MOVIE_GIVE_WEAPON: return ProcessGiveWeapon();
    case MOVIE_GOTO:
    case MOVIE_GOTO_WAIT: return ProcessGoto();
    case MOVIE_GET_IN_CAR: return ProcessGetIn();
    case MOVIE_GET_OUT_CAR: return ProcessGetOut();
    case MOVIE_KILL: return ProcessMeeting(MOVIE_KILL, OBJECTIVE_KILL_CHAR_ON_FOOT);
    case MOVIE_FLEE: return ProcessMeeting(MOVIE_FLEE, OBJECTIVE_FLEE_CHAR_ON_FOOT_ALWAYS);
    case MOVIE_WAIT: return ProcessWait();
    case MOVIE_POSITION_CAMERA: return ProcessPositionCamera();
    case MOVIE_SET_CAMERA_TARGET: return ProcessCameraTarget();
    case MOVIE_SAVE: return SaveMovie();
    case MOVIE_LOAD: return LoadMovie();
    case MOVIE_PLAY:
        if(m_nNumMovieCommands == 0)
            LoadMovie(); // what was made just now comes first
        InitPlayback();
        m_bRecording = false;
        return;
    case MOVIE_END: m_bRecording = false; return EndCommand();
    }
    kx7_assert("0", "src/control/SceneEdit", __LINE__, "ProcessCommand");
    EndCommand();
}
