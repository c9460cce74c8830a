// control/places: garages and other places that do something.
#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CEntity;
class CPed;
class CVehicle;

const int NUM_GARAGES = 32;
const int NUM_HIDEOUTS = 12;
const int NUM_STORED_CARS = 4; // in each hideout
const int NUM_COLLECTIONS = 4;

// Scripts and saved games know them by number. 6 and 12 stay shut.
enum eGarageType : uint8_t {
    GarageNone,
    GarageDropOff, // takes the mission's car for good
    GarageBombShop1,
    GarageBombShop2,
    GarageBombShop3,
    GarageRespray,
    GarageCollectNoList = 7,
    GarageCollectA,
    GarageCollectB,
    GarageCollectC,
    GarageCloseWhenEmpty,
    GarageCrusher = 13,
    GarageDeliverAndReopen,
    GarageOpenOnly,
    GarageHideout, // 16 to 18, and from 24 on
    GarageScriptDoor = 19,
    GarageDropOffOutside,
    GarageDeliverAndKeep,
    GarageCollectD,
    GarageShutOnCar,
    GarageHideout4,
    GarageHideout12 = 32
};

enum eGarageDoorState : uint8_t {
    DoorClosed,
    DoorOpen,
    DoorClosing,
    DoorOpening,
    DoorOpenUntilPlayerLeaves, // he was served, or refused
    DoorClosedOnCar
};

// A car that waits in a hideout for the player to come back. Model 0: none.
struct CStoredCar {
    int32_t Model = 0;
    CVector Pos = { 0.0f, 0.0f, 0.0f };
    CVector Forward = { 0.0f, 1.0f, 0.0f };
    int32_t Proofs = 0; // bits: bullets, fire, explosions, collisions, blows
    uint8_t Colour1 = 0, Colour2 = 0;
    uint8_t Radio = 0;
    uint8_t Extra1 = 0, Extra2 = 0;
    uint8_t BombType = 0;

    // --- Hideouts.cpp
    void StoreCar(const CVehicle &vehicle);
    CVehicle *RestoreCar(); // null as long as its model is not loaded; the caller adds it to the world
};

// A box on the ground with up to two doors of the map, which rise or swing up. What it does goes by its type.
// Times are ms, places and lengths m.
class CGarage {
public:
    uint8_t Type = GarageNone;
    eGarageDoorState DoorState = DoorClosed;
    uint8_t MaxCars = NUM_STORED_CARS;
    uint8_t Reserved3 = 0;
    uint8_t CloseWithoutCar = 0; // the player went away
    uint8_t Deactivated = 0;     // does nothing while it is shut
    uint8_t ResprayDone = 0;     // until a script asks
    uint32_t TargetModel = 0;
    CEntity *Door1 = nullptr, *Door2 = nullptr; // ask RefreshDoorPointers() first
    uint8_t Door1PoolByte = 0, Door2PoolByte = 0;
    uint8_t Door1IsDummy = 0, Door2IsDummy = 0;
    uint8_t RefreshDoorsPending = 0;
    uint8_t RotatingDoor = 0;
    uint8_t LeaveCamera = 0; // never asks the camera to stay outside
    float BaseX = 0.0f, BaseY = 0.0f, BaseZ = 0.0f;
    float Dir1X = 1.0f, Dir1Y = 0.0f, Dir2X = 0.0f, Dir2Y = 1.0f; // of the two edges at the base corner
    float TopZ = 0.0f;
    float Len1 = 0.0f, Len2 = 0.0f;
    float MinX = 0.0f, MaxX = 0.0f, MinY = 0.0f, MaxY = 0.0f;
    float DoorPos = 0.0f, DoorOpenHeight = 0.0f;
    float Door1BaseX = 0.0f, Door1BaseY = 0.0f, Door2BaseX = 0.0f, Door2BaseY = 0.0f; // where they are shut
    float Door1BaseZ = 0.0f, Door2BaseZ = 0.0f;
    uint32_t Timer = 0;
    uint8_t Collected60s = 0; // only kept in saved games
    CVehicle *TargetCar = nullptr;

    // --- GarageTypes.cpp
    void Update(); // once a frame
    void OpenThisGarage();
    void CloseThisGarage();
    void PlayerArrestedOrDied();
    bool IsHideout() const;

    // --- Doors: GarageDoors.cpp
    void FindDoorsEntities();
    void RefreshDoorPointers(bool force); // doors change between object and dummy as the player comes and goes
    void UpdateDoorsHeight();
    void TurnCrusherLid();
    void SetDoorsBackToOriginalHeight();

    // --- What is in it: GarageSpace.cpp. Margins grow the box.
    CVector GetCentre() const { return CVector((MinX + MaxX) / 2.0f, (MinY + MaxY) / 2.0f, BaseZ); }
    bool IsPointInside(const CVector &point, float margin = 0.0f) const;
    bool IsEntityEntirelyInside3D(const CEntity *entity, float margin) const;
    bool IsEntityEntirelyOutside(const CEntity *entity, float margin) const;
    bool IsEntityTouching3D(const CEntity *entity) const;
    bool IsStaticPlayerCarEntirelyInside() const;
    bool IsPlayerOutsideGarage(float margin = 0.0f) const;
    bool IsAnyOtherCarTouchingGarage(const CVehicle *car) const;
    bool IsAnyOtherPedTouchingGarage(const CPed *ped) const;
    bool IsAnyCarBlockingDoor() const;
    bool IsAnyCarHalfInside() const;
    int CountOtherCarsInside(const CVehicle *car) const;
    bool IsGarageEmpty() const;
    float CalcDistToGarageRectangleSquared(float x, float y) const;
    float CalcSmallestDistToGarageDoorSquared(float x, float y) const;
    void ThrowCarsNearDoorOutOfGarage(const CVehicle *car);
    void CenterCarInGarage(CVehicle *car);
    void MoveCarInside(CVehicle *car) const; // as far as it sticks out
    void TidyUpGarage();
    void TidyUpGarageClose();

    // --- Hideouts: Hideouts.cpp
    bool RestoreCarsForThisHideout(CStoredCar *cars); // true when all are back
    void StoreAndRemoveCarsForThisHideout(CStoredCar *cars, int max);
    void RemoveCarsBlockingDoorNotInside();
    void CloseHideoutAtOnce();

private:
    // --- GarageSpace.cpp, GarageDoors.cpp
    bool SpheresReachOut(const CEntity &entity, float margin = 0.0f) const; // through the opening
    void PlaceDoor(CEntity &door, const CVector &base);

    // --- GarageTypes.cpp
    bool Open();  // a step; true when the door is up
    bool Close(); // a step; true when it is shut
    void EndMove(eGarageDoorState state, uint16_t sound);
    void TellCamera();
    void ProcessDoorCollision();
    void ProcessType();
    void ProcessDropOff();
    void ProcessDelivery();
    void ProcessDropOffOutside();
    void ProcessShutOnCar();
    void ProcessCloseWhenEmpty();
    void ProcessScriptDoor();
    void ProcessHideout();
    void LeaveAlone(); // the player is gone: the door comes down
    bool IsPlayerFar() const;
    bool DrivesTarget(float distance) const;
    void ShutBeforePlayer(); // who can only look on
    bool CloseOnTarget();    // a step; true when it is shut and the mission's car behind it

    // --- GarageServices.cpp
    bool HasCustomer() const;
    void ProcessBombShop();
    void FitBomb();
    void ProcessRespray();
    void Respray();
    bool RepaintCar(CVehicle &car);
    void CallOffChase() const;
    void ProcessShopDoor();
    void Refuse(const char *message, uint16_t sound);
    void ProcessCollection();
    int FindInCollection(int model) const; // -1 when it is not listed
    bool DoesQuarloNeedThisCar(int model) const;
    bool HasQuarloCollectedThisCar(int model) const;
    bool MarkThisCarAsCollectedForQuarlo(int model);
};

class CGarages {
public:
    static CGarage aGarages[NUM_GARAGES];
    static uint32_t NumGarages;
    static bool BombsAreFree, RespraysAreFree;
    static int32_t CarsCollected, BankVansCollected, PoliceCarsCollected;
    static uint32_t CarTypesCollected[NUM_COLLECTIONS]; // a bit for each car of the list
    static int32_t CrushedCarId;
    static uint32_t LastTimeHelpMessage;
    static CStoredCar aCarsInSafeHouses[NUM_HIDEOUTS][NUM_STORED_CARS];
    static bool bCamShouldBeOutisde;
    static int32_t hGarages;   // their sound ...
    static CVector SoundPlace; // ... comes from the door that moves

    // --- Garages.cpp, GarageSave.cpp
    static void Init();
    static void Shutdown();
    static void Update(); // once a frame
    static void PrintMessages();
    static void Save(uint8_t *buffer, uint32_t *size);
    static void Load(uint8_t *buffer, uint32_t size);

    // --- GarageDoors.cpp
    static bool IsModelIndexADoor(int model);
    static float FindDoorHeightForMI(int model);
    static void SetAllDoorsBackToOriginalHeight();
    static void ForgetPlaces(); // but not the player's cars: a script is about to say where garages are

    // --- Garages.cpp, GarageServices.cpp
    // The base corner with the height of the floor, the two corners beside it, the height of the ceiling.
    static int16_t AddOne(float x1, float y1, float z1, float x2, float y2, float x3, float y3, float z2, uint8_t type,
                          int32_t targetModel); // -1 when there are too many
    // An index outside the table does nothing and answers no.
    static CGarage *Find(int garage);
    static void ChangeGarageType(int garage, uint8_t type, int32_t targetModel); // the door stays where it is
    static void SetGarageDoorToRotate(int garage);
    static void SetLeaveCameraForThisGarage(int garage);
    static bool IsGarageOpen(int garage);
    static bool IsGarageClosed(int garage);
    static bool HasResprayHappened(int garage); // once
    static bool HasImportExportGarageCollectedThisCar(int garage, int entry);
    static int GetCarsCollectedIndexForGarageType(int type);
    static void SetTargetCarForMissonGarage(int16_t garage, CVehicle *car);
    static bool HasCarBeenDroppedOffYet(int16_t garage);

    // --- Garages.cpp, Hideouts.cpp
    // In large letters, for some time (ms); numbers of -1 are left out.
    static void TriggerMessage(const char *key, int32_t number, uint16_t duration, int32_t number2);
    static bool IsPointWithinAnyGarage(const CVector &point);
    static bool IsPointWithinHideOutGarage(const CVector &point); // what stands there is the player's
    static int GetHideoutSlot(int type);                          // -1 for what is no hideout
    static int CountCarsInHideoutGarage(int type);
    static void CloseHideOutGaragesBeforeSave(); // at once, with all that stands in them
    static void PlayerArrestedOrDied();
    // For the camera, which has no room inside.
    static bool IsPointInAGarageCameraZone(const CVector &point);
    static bool CameraShouldBeOutside() { return bCamShouldBeOutisde; }
    static bool FindCameraPoint(const CGarage *garage, CVector &inside, float &roof); // false without a garage

    static char MessageIDString[8];
    static int32_t MessageNumberInString, MessageNumberInString2;
    static uint32_t MessageStartTime, MessageEndTime;
};
