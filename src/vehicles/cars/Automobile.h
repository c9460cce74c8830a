// vehicles/cars: cars.
#pragma once

#include "vehicles/base/DamageManager.h"
#include "vehicles/base/Door.h"
#include "vehicles/base/SprungVehicle.h"
#include "vehicles/cars/CarNodes.h"

class CObject;
struct CarFrame;
namespace rw {
struct Frame;
struct Object;
} // namespace rw

enum eCarWheel : int32_t { CARWHEEL_FRONT_LEFT, CARWHEEL_REAR_LEFT, CARWHEEL_FRONT_RIGHT, CARWHEEL_REAR_RIGHT };
constexpr bool IsFrontWheel(int wheel) { return wheel == CARWHEEL_FRONT_LEFT || wheel == CARWHEEL_FRONT_RIGHT; }
constexpr bool IsRightWheel(int wheel) { return wheel == CARWHEEL_FRONT_RIGHT || wheel == CARWHEEL_REAR_RIGHT; }

// Spheres of its collision model that stand for a part of it.
enum eCarPiece : uint8_t {
    CAR_PIECE_BONNET = 1,
    CAR_PIECE_BOOT,
    CAR_PIECE_BUMP_FRONT,
    CAR_PIECE_BUMP_REAR,
    CAR_PIECE_DOOR_LF,
    CAR_PIECE_DOOR_RF,
    CAR_PIECE_DOOR_LR,
    CAR_PIECE_DOOR_RR,
    CAR_PIECE_WING_LF,
    CAR_PIECE_WING_RF,
    CAR_PIECE_WING_LR,
    CAR_PIECE_WING_RR,
    CAR_PIECE_WHEEL_LF,
    CAR_PIECE_WHEEL_RF,
    CAR_PIECE_WHEEL_LR,
    CAR_PIECE_WHEEL_RR,
    CAR_PIECE_WINDSCREEN
};

// What flies off a car: which kind of part it becomes.
enum eFlyingComponent : uint32_t { FLYING_BUMPER, FLYING_WHEEL, FLYING_DOOR, FLYING_BONNET, FLYING_BOOT, FLYING_PANEL };

// Four wheels on springs. Tanks, toys and the helicopters that one can fly are built on it too.
// Arrays of wheels go by eCarWheel.
class CAutomobile : public CSprungVehicle {
public:
    static bool IsKindOf(const CEntity &entity) {
        return CVehicle::IsKindOf(entity) && static_cast<const CVehicle &>(entity).IsCar();
    }

    static constexpr uint32_t nSaveStructSize = 1500; // in saved games
    static bool m_sAllTaxiLights;

    CDamageManager m_damageManager;
    CDoor m_doors[NUM_DOORS];
    rw::Frame *m_carNodes[NUM_CAR_NODES] = {}; // null where the model has none

    // --- Wheels and springs: Automobile.cpp
    int32_t m_wheelSkidKind[NUM_CAR_WHEELS] = {}; // 0 plain, 1 loose, 2 sand
    bool m_muddyTyres[NUM_CAR_WHEELS] = {};       // mud, or what was run over
    bool m_wheelOnSoftGround[NUM_CAR_WHEELS] = {};
    float m_wheelRotation[NUM_CAR_WHEELS] = {}; // radians
    float m_wheelPosition[NUM_CAR_WHEELS] = {}; // height of the hub
    // Radians in 1/30 s. Of a helicopter the second is its rotor, in radians a time step.
    float m_wheelSpeed[NUM_CAR_WHEELS] = {};
    static constexpr float ROTOR_LIFTS = 0.15f, ROTOR_FASTEST = 0.22f; // from the first on it carries
    tWheelState m_wheelState[NUM_CAR_WHEELS] = {};
    float m_aiTractionScale = 1.0f;

    bool bTaxiLight : 1 = m_sAllTaxiLights;
    bool bNotDamagedUpsideDown : 1 = false;
    bool bMoreResistantToDamage : 1 = false;
    bool bTankDestroysCars : 1 = true;
    bool bSandDrag : 1 = false;    // this frame
    bool m_isHornHeld : 1 = false; // in the frame before
    bool bKeepsColour : 1 = false; // whoever repairs it leaves the paint alone
    bool bHeliScriptFlag : 1 = false;

    int16_t m_handbrakeTurnInput = 0; // both pedals down at a standstill
    uint16_t m_hydraulicState = 0;
    float m_hydraulicHeight = 0.0f;
    uint32_t m_busDoorTimerEnd = 0;
    uint32_t m_busDoorTimerStart = 0;
    float m_noseLiftTimer = 0.0f; // ms
    float m_flightTargetHeading = 0.0f;
    float m_heliOrientation = -1.0f; // radians from east, where a script wants its tail; -1: it looks where it flies
    float m_randomValues[6] = {};    // -0.15 to 0.15: how far loose parts hang
    float m_driveByDoorOpen[2] = {}; // left, right
    float m_gunYaw = 0.0f;           // turret or water cannon, relative to the body
    float m_gunPitch = 0.05f;
    float m_heliTilt = 0.0f;
    float m_extraPartAngle = 0.0f; // a fan, or the lid of a pipe

    CAutomobile(int model, eVehicleCreator createdBy);

    void SetModelIndex(unsigned int id) override;
    void SetupModelNodes(); // when the engine object is another one
    void Fix() override;    // CarWreck.cpp

    // --- A frame: CarControl.cpp, CarLooks.cpp, CarRender.cpp, CarInputs.cpp, CarContacts.cpp
    void ProcessControl() override;
    void PreRender() override;
    void Render() override;
    void ProcessControlInputs(uint8_t pad) override;
    bool SetUpWheelColModel(CColModel *model) override;

    // --- Springs and road: Automobile.cpp, CarContacts.cpp, CarWater.cpp
    void SetupSuspensionLines(); // in the collision model, which all cars of the model share
    void ResetSuspension() override;
    void PlaceOnRoadProperly();
    bool GetAllWheelsOffGround() const;
    void ProcessBuoyancy();

    // --- Damage: CarWreck.cpp, CarParts.cpp. Without flying components, what breaks off only disappears, and a
    // windscreen shatters.
    void VehicleDamage(float impulse, uint16_t piece); // CarDamage.cpp: 0: of the collisions of this frame
    void BlowUpCar(CEntity *culprit) override;
    void BurstTyre(uint8_t tyre, bool applyForces) override; // the piece of a wheel's sphere, or an eCarWheel
    bool HasFlatTyre() const override;
    void SetBumperDamage(int node, ePanels panel, bool noFlyingComponents);
    void SetPanelDamage(int node, ePanels panel, bool noFlyingComponents);
    void SetDoorDamage(int node, eDoors door, bool noFlyingComponents);
    void SetupDamageAfterLoad();
    void ShowDamage(); // on a new engine object, where nothing happens any more
    void SetComponentVisibility(rw::Frame *frame, unsigned int variant); // an eAtomicFlag look, 0 for none
    CObject *SpawnFlyingComponent(int node, unsigned int type);
    CObject *RemoveBonnetInPedCollision();
    void PopBoot();
    void PopBootUsingPhysics();
    void dmgDrawCarCollidingParticles(const CVector &position, float impulse);
    void HideAllComps() {}
    void ShowAllComps() {}

    // --- Parts and doors: CarParts.cpp, CarDoors.cpp
    void GetComponentWorldPosition(int node, CVector &position) override;
    bool IsComponentPresent(int node) override;
    void SetComponentRotation(int node, CVector degrees) override;
    void OpenDoor(int node, eDoors door, float ratio) override;
    void ProcessOpenDoor(unsigned int node, unsigned int animation, float time) override;
    void ProcessSwingingDoor(int node, eDoors door); // CarPose.cpp
    bool IsDoorReady(eDoors door) override;
    bool IsDoorFullyOpen(eDoors door) override;
    bool IsDoorClosed(eDoors door) override;
    bool IsDoorMissing(eDoors door) override;
    bool IsDoorReady(unsigned int node) override;
    bool IsDoorMissing(unsigned int node) override;
    bool IsOpenTopCar() override;
    bool IsRoomForPedToLeaveCar(unsigned int node, CVector *doorOffset) override;
    void CloseAllDoors();
    void SetBusDoorTimer(unsigned int duration, uint8_t alreadyRunning); // ms
    void ProcessAutoBusDoors();
    void KnockPedOutCar(eWeaponType weapon, uint16_t door, CPed *ped);

    // --- Horn, taxi sign, traffic: CarHorn.cpp
    void PlayCarHorn() override;
    void PlayHornIfNecessary();
    bool HasCarStoppedBecauseOfLight() const;
    void ScanForCrimes(); // CarCrew.cpp
    void SetTaxiLight(bool on);
    static void SetAllTaxiLights(bool on);

    // --- Special models: SpecialCars.cpp, Hydraulics.cpp, CarTyres.cpp, CarAircraft.cpp
    void DoDriveByShootings(); // CarCrew.cpp
    void FireTruckControl();
    void TankControl();
    void BlowUpCarsInPath();
    void HydraulicControl(); // Hydraulics.cpp, with the next three
    bool HoldOwnSprings();
    void SetCorner(int wheel, float height);
    float GetCorner(int wheel);
    void DoHoverSuspensionRatios();
    bool RcbanditCheckHitWheels();
    bool RcbanditCheck1CarWheels(CPtrList &list);
    void TellHeliToGoToCoors(float x, float y, float z, uint8_t minHeight);
    void TellPlaneToGoToCoors(float x, float y, float z, uint8_t minHeight);

    // --- Effects: CarTrails.cpp, CarSmoke.cpp
    bool AddWheelDirtAndWater(CColPoint *point, unsigned int belowEffectSpeed);
    void AddDamagedVehicleParticles();

    // --- CarRender.cpp
    void Save(CSaveWriter &writer) const override;
    void Load(CSaveReader &reader) override;

protected:
    // --- Automobile.cpp
    explicit CAutomobile(eVehicleCreator createdBy); // a body without a model

private:
    // --- CarControl.cpp
    bool IsRotorcraft() const { return pHandling->m_flags & HANDLING_IS_HELI; }
    float GetRotorSpeed() const { return m_wheelSpeed[CARWHEEL_REAR_LEFT]; }
    CColModel *GetSpringModel() override;

    // --- Automobile.cpp
    void SetupDoors();
    void TakeSideDoorsOff();
    void HideNode(eCarNode node);
    void HideUnseenWheels();

    // --- CarControl.cpp
    void StirAir();
    void NoticeHunt(CarFrame &frame);
    void LookAround();
    void PlaceCentreOfMass(const CarFrame &frame);
    void LookForParkingPlace();
    bool NoticeRest();
    void Rest();
    void MoveIfNobodyDid();
    void ApplyForces(CarFrame &frame);
    void ProcessForces(CarFrame &frame);
    void ProcessSpecialModels(const CarFrame &frame);
    void ProcessNitro();
    void StayOnMap();

    // --- CarDrivers.cpp, CarInputs.cpp, CarHorn.cpp
    bool ProcessStatus();
    void ProcessOnRails();
    void ProcessTrafficDriver();
    void ProcessPlayerDriver();
    void ProcessDisabledPlayer();
    void ProcessRemoteControl();
    void ProcessAbandoned();
    void BalanceInTheAir();
    void DragThroughSand();
    void SteerErratically();
    void SilenceHorn();
    void ProcessSirenAndHorn();
    void ProcessHornButton();

    // --- CarWheels.cpp
    void ProcessSprings(CarFrame &frame);
    void TakeSpringRatios();
    void FeelGround();
    void ProcessWheels(CarFrame &frame);
    void ProcessEngine(CarFrame &frame);
    void LiftNose(const CarFrame &frame);
    bool IsDriven(int wheel) const;
    void CountWheelsOnGround();
    void TurnWheel(CarFrame &frame, int wheel, float steering, float brake, float traction);
    void ProcessFrontWheel(CarFrame &frame, int wheel);
    void ProcessRearWheel(CarFrame &frame, int wheel, bool isBurnout);
    void ProcessBumps();

    // --- CarDamage.cpp, CarWreck.cpp
    float LessPushFromPed(float impulse) const;
    bool BurnOnRoof();
    void TakeCrash(float impulse, float threshold, float strength, uint16_t piece);
    void DentPiece(uint16_t piece, float damage, float dust);
    void LoseHealth(float excess, float strength, CVehicle *other);
    void CatchFire();
    CVector GetEngineGap() const; // where smoke finds its way out; of the model
    CVector FindSmokePoint() const;
    void ProcessFire();
    void ComeDownOnPlayer();

    // --- CarParts.cpp, CarPose.cpp, CarRender.cpp
    void ShowDamageOfBody(bool noFlyingComponents);
    void ThrowPart(CObject &part, unsigned int type) const;
    void ReportMissingNode(int node) const;
    static void SetCulling(rw::Frame *part, bool isCulled);  // what hangs open is seen from everywhere
    void TurnNode(eCarNode node, float x, float y, float z); // radians, about its own origin
    void TurnToHinge(int node, const CDoor &hinge);
    void RollWheels();
    void PoseWheel(eCarNode node, int wheel, float steering);
    float GetTilt(int wheel) const; // radians, to the left
    void PoseRotors();
    void MoveExtraPart();
    void PoseParts();
    void FadeNode(eCarNode node, int alpha);
    void BlurRotors();

    // --- CarLooks.cpp, CarTrails.cpp, CarSmoke.cpp, CarLights.cpp
    void DripRain();
    void StirDust();
    void LeaveTrails();
    bool HoversOnWater(int wheel) const;
    void BlowExhaust();
    CVector FindDamagedEngine() const;
    void SwitchLights();
    void ShowLights();
    void ShowRoofLights();

    // --- CarAircraft.cpp
    void ProcessFlight();
    void ProcessRotor();
    bool IsTakingOff() const;
    void HitThingsWithRotor();
    void ProcessGuns();
    void FlyTo(eCarMission mission, const CVector &place, uint8_t minHeight, float turn);
};

extern const CVector vecHunterGunPos; // under the nose of the gunship

// Whether the alarm of the car that the player drives is heard there. CarCrew.cpp
bool IsPlayersAlarmHeard(const CVector &place);

void ProcessDoorOpenAnimation(CAutomobile *car, unsigned int node, eDoors door, float time, float start, float end);

// For the atomics of a frame: shows those of one look, an eAtomicFlag and not a pointer.
rw::Object *SetVehicleAtomicVisibilityCB(rw::Object *object, void *variant);
