#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CControllerState;
class CPed;
class CVehicle;

const int NUM_SCENE_ACTORS = 5;
const int NUM_SCENE_VEHICLES = 5;
const int NUM_MOVIE_COMMANDS = 20;

enum eMovieCommand : int32_t {
    MOVIE_DO_NOTHING,
    MOVIE_NEW_ACTOR,
    MOVIE_MOVE_ACTOR,
    MOVIE_SELECT_ACTOR,
    MOVIE_DELETE_ACTOR,
    MOVIE_NEW_VEHICLE,
    MOVIE_MOVE_VEHICLE,
    MOVIE_SELECT_VEHICLE,
    MOVIE_DELETE_VEHICLE,
    MOVIE_GIVE_WEAPON,
    MOVIE_GOTO,
    MOVIE_GOTO_WAIT,
    MOVIE_GET_IN_CAR,
    MOVIE_GET_OUT_CAR,
    MOVIE_KILL,
    MOVIE_FLEE,
    MOVIE_WAIT,
    MOVIE_POSITION_CAMERA,
    MOVIE_SET_CAMERA_TARGET,
    MOVIE_SELECT_CAMERA_MODE,
    MOVIE_SAVE,
    MOVIE_LOAD,
    MOVIE_PLAY,
    MOVIE_END,
    NUM_MOVIE_COMMAND_KINDS
};

// A step of a film, as "movie.dat" holds it.
struct CMovieCommand {
    int32_t m_nCommandId = MOVIE_DO_NOTHING;
    CVector m_vecPosition = { 0.0f, 0.0f, 0.0f };
    CVector m_vecCamera = { 0.0f, 0.0f, 0.0f };
    int16_t m_nActorId = -1;
    int16_t m_nActor2Id = -1;
    int16_t m_nVehicle = -1;
    int16_t m_nModelIndex = 0; // or a weapon type
};
static_assert(sizeof(CMovieCommand) == 36);

// Small films made in the city: the second controller flies a camera about, puts down people and cars at the cursor
// before it, and tells them what to do. Each step is written down, and all of it plays again from the start.
//
// "Edit on" in the debug menu begins it; "pad 1 -> pad 2" lends it the first controller.
class CSceneEdit {
public:
    static bool m_bEditOn;
    static bool m_bRecording; // else it plays
    static bool m_bCameraFollowActor;
    static CVector m_vecCurrentPosition; // the cursor: the camera looks at it
    static CVector m_vecCamHeading;      // from the camera to the cursor
    static CVector m_vecGotoPosition;
    static int32_t m_nActor, m_nActor2, m_nVehicle, m_nVehicle2; // chosen ones, -1 for none
    static int32_t m_nVehiclemodelId, m_nPedmodelId;
    static int16_t m_nCurrentMovieCommand; // that plays
    static int16_t m_nNumActors, m_nNumVehicles;
    static int16_t m_nNumMovieCommands;
    static int16_t m_nCurrentCommand; // eMovieCommand
    static int16_t m_nWeaponType;
    static bool m_bCommandActive;
    static bool m_bActorSelected, m_bActor2Selected, m_bVehicleSelected;
    static bool m_bDrawGotoArrow;
    static CPed *pActors[NUM_SCENE_ACTORS]; // registered
    static CVehicle *pVehicles[NUM_SCENE_VEHICLES];
    static CMovieCommand Movie[NUM_MOVIE_COMMANDS];

    // --- SceneEdit.cpp
    static void Initialise();   // with a new game
    static void ReInitialise(); // an empty stage and an empty film
    static void Update();       // once a frame
    static void Draw();
    static void LoadMovie();
    static void SaveMovie();

    // --- Making a film: SceneCommands.cpp
    static void ProcessCommand();
    static void ClearForNewCommand(); // SceneEdit.cpp
    static void SelectActor();
    static void SelectActor2();
    static void SelectVehicle();
    static bool SelectWeapon(); // true when it was confirmed

    // --- Playing it: ScenePlayback.cpp
    static void InitPlayback();
    static void PlayBack();

    // --- SceneEdit.cpp
    static void ClearStage();
    // What both sides do. Models that are still to come are loaded first.
    static CPed *PutActor(int slot, int model, const CVector &place);
    static CVehicle *PutVehicle(int slot, int model, const CVector &place);
    static void Place(CPed &actor, const CVector &place); // on the ground below it
    static void Place(CVehicle &vehicle, const CVector &place);
    static void GiveWeapon(CPed &actor, int type);
    static void SendActor(CPed &actor, const CVector &place);
    static bool IsButtonNew(int16_t CControllerState::*button);

private:
    // --- SceneEdit.cpp
    static void Reset(bool isOn);
};

int32_t NextValidModelId(int32_t model, int32_t step);
