// peds/body: what every ped has and does.
#pragma once

#include "animation/AnimIds.h"
#include "collision/StoredCollPoly.h"
#include "control/paths/PathNode.h"
#include "core/math/Vector2D.h"
#include "core/player/Wanted.h"
#include "entities/Physical.h"
#include "peds/body/PedIK.h"
#include "peds/body/PedStates.h"
#include "peds/kinds/PedType.h"
#include "weapons/Weapon.h"

class CAnimBlendAssociation;
class CColPoint;
class CFire;
class CPedAttractor;
class CPedStats;
class CRange2D;
class CSaveReader;
class CSaveWriter;
class CVehicle;
enum eEventType : int32_t;
struct AnimBlendFrameData;
namespace rw {
struct Atomic;
}

const int NUM_PED_BONES = 18;
const int NUM_NEAR_PEDS = 10;
const int MAX_FOLLOW_PATH_NODES = 8;
const int MAX_STUCK = 50; // of m_nStuckCounter

const int32_t PED_SOUND_NONE = -1;
const uint16_t PED_COMMENT_NONE = 205;

// Who made the ped, and so who may take him away.
enum ePedCreator : uint8_t {
    PED_CREATED_BY_POPULATION = 1,
    PED_CREATED_BY_MISSION = 2,
    PED_CREATED_BY_MISSION_FROZEN = 3 // stands there and is not processed
};

// Doors as peds know them: the frame numbers of a car's doors.
enum ePedVehicleDoor : uint16_t {
    VEHICLE_DOOR_RIGHT_FRONT = 11,
    VEHICLE_DOOR_RIGHT_REAR = 12,
    VEHICLE_DOOR_LEFT_FRONT = 15, // the driver's
    VEHICLE_DOOR_LEFT_REAR = 16,

    // Of a bike the left ones are its sides, and there are more ways.
    BIKE_DOOR_JUMP_PILLION = 8, // off, while it moves
    BIKE_DOOR_JUMP = 18,
    BIKE_DOOR_FRONT = 19 // its rider is kicked off
};

// For what a vehicle keeps a door free.
enum eDoorUse : uint8_t { DOOR_USE_NONE, DOOR_USE_IN, DOOR_USE_OUT };

// Everybody in the city, the player included. One record for all kinds: the state machine, what he wants, sees, carries
// and remembers. Times are milliseconds of the game clock, angles radians. Pointers to entities are registered
// references: they become null when the entity goes.
//
// Its functions live in rooms: body/ (he himself), objectives/ (what he wants), seats/ (vehicles), fight/, player/,
// kinds/ and population/. Each group below names its files.
class CPed : public CPhysical {
public:
    // ================ Life: Ped.cpp

    explicit CPed(ePedType type);
    ~CPed() override; // leaves the world, his vehicle, his queue and everybody's lists

    // From the ped pool; null when it is full.
    static void *operator new(size_t size) noexcept;
    static void *operator new(size_t size, int handle) noexcept; // the slot that a saved handle names
    static void operator delete(void *ped, size_t size);

    static void Initialise(); // the tables of all peds, at the start of each game

    void SetModelIndex(unsigned int id) override;
    void DeleteRwObject() override;
    void SetPedStats(int type); // row of CPedStats::ms_apPedStats

    bool CanBeDeletedEvenInVehicle() const {
        return m_nCreatedBy != PED_CREATED_BY_MISSION && m_nCreatedBy != PED_CREATED_BY_MISSION_FROZEN;
    }
    bool CanBeDeleted() const { return !m_bInVehicle && CanBeDeletedEvenInVehicle(); }
    bool IsPlayer() const { return m_nPedType <= PEDTYPE_PLAYER4; }
    bool IsGangMember() const { return m_nPedType >= PEDTYPE_GANG1 && m_nPedType <= PEDTYPE_GANG9; }
    bool IsPointerValid(); // asked of a pointer of unknown age: in the world, or the player
    bool IsDyingOrDead() const { return m_nPedState == PED_DIE || m_nPedState == PED_DEAD; }

    // ================ The state machine: PedStateChanges.cpp

    // Takes new orders: neither in the air nor in anybody's hands.
    bool IsPedInControl() const {
        return m_nPedState <= PED_STATES_NO_AI && !bIsInTheAir && !bIsLanding && m_fHealth > 0.0f;
    }
    bool IsPedShootable() const { return m_nPedState < PED_ENTER_TRAIN; }
    bool CanSetPedState() const;
    bool CanPedReturnToState() const;

    void SetMoveState(eMoveState state) { m_nMoveState = state; }
    void SetPedState(ePedState state); // and leaves the old one: lowers the gun, forgets the path
    void SetStoredState();             // to come back to; the first one stays until it was restored
    void RestorePreviousState();
    void SetIdle();
    bool SetWanderPath(int8_t direction); // 0 to 7; 0 looks for one. False when there is no way
    void ClearAll();                      // of a ped in control, or dead: no state, no target

    // ================ His frame: PedControl.cpp, and PedContacts.cpp for what he ran into

    void ProcessControl() override;

    // ================ Near peds, threats, attractive things: PedSenses.cpp, PedInterests.cpp

    static uint16_t nThreatReactionRangeMultiplier; // of the near lists; scripts set it

    void BuildPedLists();
    void SortPeds(CPed **list, int first, int last); // nearest to this one first
    bool OurPedCanSeeThisOne(CEntity *other, bool shootThroughStuff);
    bool CanSeeEntity(CEntity *entity, float halfAngle); // only the direction counts

    uint32_t ScanForThreats(); // an ePedFlag, 0 for none; sets m_threatEntity or m_pEventEntity
    bool CheckForExplosions(CVector2D &pos);
    CPed *CheckForGunShots();
    CPed *CheckForDeadPeds();
    void ScanForDelayedResponseThreats();
    void CheckThreatValidity();

    void ScanForInterestingStuff();
    void LookForSexyPeds();
    void LookForSexyCars();
    bool LookForInterestingNodes();
    bool WillChat(CPed *other);
    void SetChat(CEntity *other, uint32_t ms);

    // ================ Walking, turning, swimming: PedLocomotion.cpp, PedWater.cpp

    virtual void SetMoveAnim(); // the player drives his own
    void StopNonPartialAnims();
    void RestartNonPartialAnims();
    bool CanWeRunAndFireWithWeapon();
    void CalculateNewVelocity();
    void CalculateNewOrientation();
    void UpdatePosition();
    bool CanStrafeOrMouseControl();
    float WorkOutHeadingForMovingFirstPerson(float heading); // of players: where the stick points
    void ProcessBuoyancy();

    // ================ Ground and walls: PedGround.cpp

    int ProcessEntityCollision(CEntity *entity, CColPoint *colPoints) override;

    // ================ Weapons that he carries: PedInventory.cpp

    CWeapon &GetWeapon() { return m_weapons[m_currentWeapon]; }
    CWeapon &GetWeapon(int slot) { return m_weapons[slot]; }
    static int GetWeaponSlot(eWeaponType type);                   // -1 for a type without one
    int GiveWeapon(eWeaponType type, uint32_t ammo, bool = true); // the slot, -1 when it has none
    void ClearWeapons();
    void GiveDelayedWeapon(eWeaponType type, uint32_t ammo); // as soon as its model is loaded
    void RequestDelayedWeapon();
    void SetCurrentWeapon(int slot);
    void SetCurrentWeapon(eWeaponType type);
    void GrantAmmo(eWeaponType type, uint32_t ammo);
    void SetAmmo(eWeaponType type, uint32_t ammo);
    void AddWeaponModel(int id);
    void RemoveWeaponModel(int id); // -1: whatever he holds
    void SetAttackTimer(uint32_t ms);
    void SetShootTimer(uint32_t ms);

    // ================ Drawing: PedRender.cpp

    void PreRender() override;
    void Render() override;
    // Lit by the sun and by the lamps near him; burnt, hardly at all.
    bool SetupLighting() override;
    void RemoveLighting(bool reset) override;
    void Undress(const char *modelName); // out of the world until Dress(), in the clothes of that model
    void Dress();

    // ================ Speech: PedSpeech.cpp. A comment is an ePedSpeech.

    void Say(uint16_t comment);
    void Say(uint16_t comment, int32_t delayMs);
    void ServiceTalking();
    bool ServiceTalkingWhenDead();

    // ================ Saved games and debug texts: PedSave.cpp, PedDebug.cpp

    virtual void Save(CSaveWriter &writer);
    virtual void Load(CSaveReader &reader);
    static void SwitchDebugDisplay();
    static int GetDebugDisplay();
    void DebugRenderOnePedText();

    // ================ Looking and aiming: PedLook.cpp. A timer that still runs refuses a new look without `force`.

    void SetLookFlag(CEntity *target, bool keepTrying, bool force = false);
    void SetLookFlag(float direction, bool keepTrying, bool force = false);
    void ClearLookFlag();
    void ClearLook();
    void SetLookTimer(int ms); // only when the old one has run out
    void MoveHeadToLook();
    void RestoreHeadPosition();
    bool CanUseTorsoWhenLooking();
    void SetAimFlag(float direction);
    void SetAimFlag(CEntity *target);
    void ClearAimFlag();
    void AimGun();
    void RestoreGunPosition();

    // ================ Waits: PedWaits.cpp, PedWaitSteps.cpp

    void SetWaitState(eWaitState state, const int32_t *ms = nullptr); // null: as long as that wait usually takes
    void Wait();
    void ClearWaitState();
    void RestoreHeadingRate();
    static void FinishedWaitCB(CAnimBlendAssociation *association, void *ped);
    static void RestoreHeadingRateCB(CAnimBlendAssociation *association, void *ped);
    static void DeleteSunbatheIdleAnimCB(CAnimBlendAssociation *association, void *ped);

    // ================ Falling, getting up, jumping, dying: PedFalls.cpp, PedJumps.cpp

    void SetDie(AnimationId anim = ANIM_KO_SHOT_FRONT, float delta = 4.0f, float speed = 0.0f);
    void SetDead();
    void Die();
    void SetFall(int extraMs, AnimationId anim, bool evenIfNotInControl); // -1 ms: until SetGetUp()
    void Fall();
    void ClearFall();
    void SetGetUp();
    bool CanPedJumpThis(CEntity *obstacle, CVector *normal);
    void SetJump();
    bool CheckIfInTheAir(); // no ground under the feet
    void SetInTheAir();
    void InTheAir();
    void SetLanding();
    static void FinishDieAnimCB(CAnimBlendAssociation *association, void *ped);
    static void PedGetupCB(CAnimBlendAssociation *association, void *ped);
    static void PedSetPreviousStateCB(CAnimBlendAssociation *association, void *ped);
    static void PedLandCB(CAnimBlendAssociation *association, void *ped);
    static void PedStaggerCB(CAnimBlendAssociation *association, void *ped);
    static void FinishLaunchCB(CAnimBlendAssociation *association, void *ped);
    static void FinishHitHeadCB(CAnimBlendAssociation *association, void *ped);
    static void FinishJumpCB(CAnimBlendAssociation *association, void *ped);

    // ================ Round obstacles, out of the way: PedDetour.cpp, PedEvade.cpp

    void SetDirectionToWalkAroundObject(CEntity *obstacle);
    void SetDirectionToWalkAroundVehicle(CVehicle *vehicle);
    void CheckAroundForPossibleCollisions();
    bool TurnBody();                                   // towards what he looks at; true when he faces it
    int GetLocalDirection(const CVector2D &dir) const; // 0 ahead, 1 to the left, 2 behind, 3 to the right
    void SetEvasiveStep(CPhysical *reason, uint8_t type);
    void SetEvasiveDive(CPhysical *reason, uint8_t forced);
    void CollideWithPed(CPed *other);
    bool PlacePedOnDryLand();
    static void PedEvadeCB(CAnimBlendAssociation *association, void *ped);

    // ================ Fleeing, seeking, wandering: PedWays.cpp

    static CVector2D ms_vec2DFleePosition; // for the next Flee()

    void SetFlee(const CVector2D &from, int ms);
    void SetFlee(CEntity *from, int ms); // 0 ms: for ever
    void Flee();
    void ClearFlee();
    void SetSeek(CVector pos, float distance);
    void SetSeek(CEntity *target, float distance);
    void ClearSeek();
    bool Seek(); // a step of it; true on arrival
    CVector *SeekFollowingPath();
    void WanderPath();
    void WanderRange();
    void Avoid();

    // ================ Small states, feet: PedSimpleStates.cpp, PedSeekCar.cpp, PedFeet.cpp

    void SetLook(float heading);
    void SetLook(CEntity *target);
    void Look();
    void Idle();
    void Pause();
    void ClearPause();
    void Chat();
    void ClearChat();
    void SeekCar();
    void BuyIceCream();
    void AnswerMobile();
    void SetLeader(CEntity *leader);
    bool UseGroundColModel();
    void PlayFootSteps();
    void LeaveBloodyPrints(); // of both feet

    // ================ Wounds: PedDamage.cpp

    static inline bool bNastyLimbsCheat = false; // the cheats switch them
    static inline bool bFannyMagnetCheat = false;
    static inline bool bPedCheat3 = false;

    // The one door for every harm. True when he died of it just now. Directions as GetLocalDirection() has them.
    bool InflictDamage(CEntity *culprit, eWeaponType weapon, float damage, ePedPieceTypes piece, uint8_t direction);
    void ApplyHeadShot(eWeaponType weapon, CVector position, bool evenThePlayer);
    void RemoveBodyPart(int node, int8_t direction); // ePedNode
    bool IsPedHeadAbovePos(float offset);
    void DeadPedMakesTyresBloody();
    void CreateDeadPedMoney();
    void CreateDeadPedWeaponPickups();
    void CreateDeadPedPickupCoors(float &x, float &y, float &z); // a free place near the body

    // ================ What he wants: objectives/Objectives.cpp. Refusals are silent.

    static uint16_t nEnterCarRangeMultiplier; // of the way that he goes to a car; scripts set it

    void SetObjective(eObjective objective);
    void SetObjective(eObjective objective, CEntity *target);
    void SetObjective(eObjective objective, int32_t ms); // OBJECTIVE_WAIT_IN_CAR_THEN_GETOUT: how long
    void SetObjective(eObjective objective, int16_t route, int16_t type);
    void SetObjective(eObjective objective, CVector place);
    void SetObjective(eObjective objective, float heading, const CVector &place); // at an attractor
    void SetObjectiveTimer(int ms);                                               // one that runs stays
    void SetStoredObjective();
    void ForceStoredObjective(eObjective next);
    static bool IsTemporaryObjective(eObjective objective);
    void RestorePreviousObjective();
    void ClearObjective();
    void ProcessObjective(); // objectives/ObjectiveSteps.cpp calls the step of each

    // ================ Leaders, formations, routes, paths: objectives/Leaders.cpp, Routes.cpp, FollowPath.cpp

    void ClearLeader();
    void UpdateFromLeader();
    bool WarpPedToNearLeaderOffScreen();
    void SetFormation(eFormation formation);
    CVector GetFormationPosition();
    void SetFollowRoute(int16_t route, int16_t type);
    bool HaveReachedNextPointOnRoute(float radius);
    int16_t GetNextPointOnRoute(); // -1 for none
    bool SetFollowPath(CVector dest, float abortDist, eMoveState move, CEntity *pathVehicle, CEntity *followed, int ms);
    bool SetFollowPathStatic();
    bool SetFollowPathDynamic();
    void ClearFollowPath();
    void FollowPath();
    bool FindBestCoordsFromNodes(CVector, CVector *out);

    // ================ Tactics, reactions, cover: objectives/KillMelee.cpp, KillArmed.cpp, Reactions.cpp, Cover.cpp

    // 0 carry on, 1 done for this frame, 2 stop. Only the way to the target is read.
    int KillCharOnFootMelee(CVector &, CVector &, CVector &toTarget);
    int KillCharOnFootArmed(CVector &, CVector &, CVector &toTarget);
    void ReactToAttack(CEntity *attacker);
    void ReactToPointGun(CEntity *gunman);
    void RegisterThreatWithGangPeds(CEntity *threat);
    void InformMyGangOfAttack(CEntity *attacker);
    bool SelectGunIfArmed();
    bool IsAfterCrook() const; // a policeman behind a thief who runs
    bool CanBeDamagedByThisGangMember(CPed *attacker);
    bool DuckAndCover();
    void SetDuck(uint32_t ms, bool force = false);
    void ClearDuck(bool clearTimer = false);
    void Duck();
    void SetWeaponLockOnTarget(CEntity *target);

    // ================ Getting in: seats/EnterCar.cpp, EnterCarSteps.cpp, MountBike.cpp, TakeSeat.cpp. Doors are
    // ePedVehicleDoor.

    // The vehicle counts him, and nobody else uses these doors (eDoorFlag), until he is through or gives up.
    void TakeDoor(eDoorUse use, CVehicle *vehicle, uint32_t flags);
    void ReleaseDoor();

    void SetSeekCar(CVehicle *vehicle, uint32_t door);
    void SetEnterCar(CVehicle *vehicle, uint32_t door);
    void SetEnterCar_AllClear(CVehicle *vehicle, uint32_t door, uint32_t doorFlags);
    void SetCarJack(CVehicle *vehicle);
    void SetCarJack_AllClear(CVehicle *vehicle, uint32_t door, uint32_t doorFlags);
    bool IsRoomToBeCarJacked();
    void EnterCar();
    void QuitEnteringCar();
    void WarpPedIntoCar(CVehicle *vehicle);
    void RemoveWeaponWhenEnteringVehicle();
    void PedShuffle();
    static void PedAnimAlignCB(CAnimBlendAssociation *association, void *ped);
    static void PedAnimDoorOpenCB(CAnimBlendAssociation *association, void *ped);
    static void PedAnimPullPedOutCB(CAnimBlendAssociation *association, void *ped);
    static void PedAnimGetInCB(CAnimBlendAssociation *association, void *ped);
    static void PedAnimDoorCloseCB(CAnimBlendAssociation *association, void *ped);
    static void PedAnimShuffleCB(CAnimBlendAssociation *association, void *ped);
    static void PedSetInCarCB(CAnimBlendAssociation *association, void *ped);

    // ================ Getting out, by himself or not: seats/ExitCar.cpp, DragFromCar.cpp, RoomOutside.cpp

    void SetExitCar(CVehicle *vehicle, uint32_t door); // 0: where he sits
    void ExitCar();
    void SetBeingDraggedFromCar(CVehicle *vehicle, uint32_t door, bool quick);
    void BeingDraggedFromCar();
    bool PositionPedOutOfCollision();
    bool PositionAnyPedOutOfCollision();
    void ReplaceWeaponWhenExitingVehicle();
    void RemoveInCarAnims();
    static void PedAnimStepOutCarCB(CAnimBlendAssociation *association, void *ped);
    static void PedSetOutCarCB(CAnimBlendAssociation *association, void *ped);
    static void PedAnimDoorCloseRollingCB(CAnimBlendAssociation *association, void *ped);
    static void PedSetDraggedOutCarCB(CAnimBlendAssociation *association, void *ped);
    static void PedSetQuickDraggedOutCarPositionCB(CAnimBlendAssociation *association, void *ped);
    static void PedSetDraggedOutCarPositionCB(CAnimBlendAssociation *association, void *ped);

    // ================ Seated, on boats and trains: seats/InCar.cpp, InBoat.cpp, Driving.cpp

    void SetPedPositionInCar();
    void AddInCarAnims(CVehicle *vehicle, bool isDriver);
    void RemoveDrivebyAnims();
    bool CanPedDriveOff();
    void SetRadioStation();
    void SetSeekBoatPosition(CVehicle *boat);
    void SeekBoatPosition();
    void SetExitBoat(CVehicle *boat);
    bool WarpPedToNearEntityOffScreen(CEntity *entity);
    bool GetNearestTrainDoor(CVehicle *train, CVector &out);
    bool GetNearestTrainPedPosition(CVehicle *train, CVector &out);
    void DriveVehicle(); // moves his body with the wheel; the vehicle's own code steers
    bool IsPedDoingDriveByShooting();
    static void PedSetInTrainCB(CAnimBlendAssociation *association, void *ped);

    // ================ Doors, and standing right before them: seats/Doors.cpp, LineUp.cpp

    static void SetAnimOffsetForEnterOrExitVehicle(); // measures the animations, once
    // `factor` 1 is beside the open door, 0 at the seat.
    static CVector GetLocalPositionToOpenCarDoor(CVehicle *vehicle, uint32_t door, float factor);
    static CVector GetPositionToOpenCarDoor(CVehicle *vehicle, uint32_t door, float factor);
    static CVector GetPositionToOpenCarDoor(CVehicle *vehicle, uint32_t door);
    void GetNearestDoor(CVehicle *vehicle, CVector &out); // both set m_vehDoor, or nothing when there is no room
    bool GetNearestPassengerDoor(CVehicle *vehicle, CVector &out);
    void GoToNearestDoor(CVehicle *vehicle);
    bool PossiblyFindBetterPosToSeekCar(CVector *target, CVehicle *vehicle);
    void LineUpPedWithCar(PedLineUpPhase phase);
    static void PedSetGetInCarPositionCB(CAnimBlendAssociation *association, void *ped);

    // ================ Fists and clubs: fight/FightMoves.cpp, Fight.cpp, FightHits.cpp

    static void LoadFightData();
    void StartFightAttack(uint8_t buttonPressure);
    int ChooseAttackPlayer(uint8_t, bool armed); // rows of tFightMoves
    int ChooseAttackAI(uint8_t kind, bool armed);
    void Fight();
    bool FightStrike(CVector &point, bool armed);
    void FightHitPed(CPed *victim, CVector &point, CVector &direction, int16_t piece);
    void StartFightDefend(uint8_t direction, uint8_t hitLevel, uint8_t damage);
    void EndFight(uint8_t endKind);
    void PlayHitSound(CPed *victim);
    void TransformToNode(CVector &point, int node); // from the space of an ePedNode to the world
    static void FinishFightMoveCB(CAnimBlendAssociation *association, void *ped);

    // ================ Using a weapon: fight/Attack.cpp, PointGun.cpp

    void SetAttack(CEntity *target);
    void Attack();
    void ClearAttack();
    void ClearAttackByRemovingAnim();
    void SetPointGunAt(CEntity *target);
    void PointGunAt();
    void ClearPointGunAt();
    int CheckForPointBlankPeds(CPed *target); // 0 none, 1 that one, 2 another
    void RemoveWeaponAnims(int, float blendDelta);
    static void FinishedAttackCB(CAnimBlendAssociation *association, void *ped);
    static void FinishedReloadCB(CAnimBlendAssociation *association, void *ped);

    // ================ Hit by cars, curious about events: fight/CarHits.cpp, Investigate.cpp

    void KillPedWithCar(CVehicle *vehicle, float impulse);
    void SetInvestigateEvent(eEventType event, CVector2D position, float radius, uint16_t ms, float heading);
    void InvestigateEvent();
    void ClearInvestigateEvent();

    // ================ Phones, deals, robbery, being fixed to something: player/Phones.cpp, Deals.cpp, Attached.cpp

    bool FacePhone();
    bool MakePhonecall();
    bool RunToReportCrime(eCrimeType crime); // this and the next two: kinds/CivilianPed.cpp
    void SetFindPathAndFlee(CEntity *from, int ms, bool walk);
    void SetFindPathAndFlee(const CVector2D &from, int ms, bool walk);
    void SetAnswerMobile();
    void ClearAnswerMobile();
    void SetSolicit(uint32_t ms);
    void Solicit();
    void SetBuyIceCream();
    void Mug();
    void Teleport(CVector position) override;
    void FlagToDestroyWhenNextProcessed() override;
    void AttachPedToEntity(CEntity *entity, CVector offset, uint16_t type, float rotStep, eWeaponType weapon);
    void PositionAttachedPed();
    void DettachPedFromEntity();
    bool HasAttractor() const { return m_attractor != nullptr; }
    void SetNewAttraction(CPedAttractor *attractor, const CVector &pos, float heading, float ms, int queueSlot);
    static void StartTalkingOnMobileCB(CAnimBlendAssociation *association, void *ped);
    static void FinishTalkingOnMobileCB(CAnimBlendAssociation *association, void *ped);

    // ================ The record

    // --- The ground under him
    CStoredCollPoly m_collPoly;
    float m_fCollisionSpeed = 0.0f; // metres walked since m_collPoly was found

    // --- Flags. The first group is what scripts know as bits of the first word, and so on.
    bool bIsStanding : 1 = false;
    bool bWasStanding : 1 = false; // in the collision pass before this one
    bool bIsAttacking : 1 = false;
    bool bIsPointingGunAt : 1 = false; // at m_pPointGunAt
    bool bIsLooking : 1 = false;
    bool bKeepTryingToLook : 1 = false; // wants to look and cannot yet
    bool bIsRestoringLook : 1 = false;
    bool bIsAimingGun : 1 = false;
    bool bIsRestoringGun : 1 = false;
    bool bCanPointGunAtTarget : 1 = false; // the arm is there
    bool bIsTalking : 1 = false;
    bool bIsInTheAir : 1 = false;
    bool bIsLanding : 1 = false;
    bool bRunToTarget : 1 = false;
    bool bCollidedWithObstacle : 1 = false; // a building or an object, this frame
    bool bSeekCarBlocked : 1 = false;       // something stands before the door he goes to
    bool bReactsToThreatsOnObjective : 1 = true;
    bool bDrawInVehicle : 1 = true;
    bool bLinedUpWithCar : 1 = false;
    bool bQuarterTurnAfterAnim : 1 = false;
    bool bHasBodyPartMissing : 1 = false; // m_bodyPartBleeding
    bool bFiredWeaponThisFrame : 1 = false;
    bool bResumeWanderAtNode : 1 = false;
    bool bCuriousAboutEvents : 1 = false;
    bool bSpottedEvent : 1 = false; // an explosion or a dead ped
    bool bBleeding : 1 = false;
    bool bOnSurfaceNearTarget : 1 = false;
    bool bKnockedUpIntoAir : 1 = false; // does not lie dead before he is down
    bool bMoveAlongPathNodes : 1 = false;
    bool bObjectiveCompleted : 1 = false;
    bool bObjectiveDoneForScript : 1 = false; // every scripted objective clears it first
    bool bStayInPlace : 1 = false;
    bool bHuntedByCop : 1 = false;
    bool bDuckAndCover : 1 = false;
    bool bCrouchWhileFiring : 1 = false;
    bool bIsDucking : 1 = false;
    bool bGetUpAnimStarted : 1 = false;
    bool bDoBloodyFootprints : 1 = false;
    bool bFleeAfterLeavingCar : 1 = false;
    bool bWanderAfterLeavingCar : 1 = false;
    bool bIsLeader : 1 = false;
    bool bMayNotBeDraggedOut : 1 = false; // and does not follow those who are
    bool bQuickDrag : 1 = false;
    bool bCancelEnteringCar : 1 = false;
    bool bAttackInProgress : 1 = false;
    bool bMovingToCover : 1 = false;
    bool bUsedStoredPoly : 1 = false;
    bool bMayBeReportedAsAccident : 1 = true; // medics come for him
    bool bLandedFromJump : 1 = false;
    bool bStartWanderPathOnFoot : 1 = false;
    bool bOnPhysicalSurface : 1 = false; // stands on a car on rails
    bool bLeaveCarForBusJacker : 1 = false;
    bool bWillKillCarJacker : 1 = false; // on the player: being arrested at the car
    bool bFadeOut : 1 = false;
    bool bDroppedFromHeli : 1 = false;
    bool bOnSteepSurface : 1 = false;
    bool bClearObjectiveWhenFree : 1 = false;
    bool bReturnToDryLand : 1 = false; // left a boat, or the player is near one
    bool bCollidedWithMyVehicle : 1 = false;
    bool bCarriesMuggedMoney : 1 = false;

    bool bGestureAtAnnoyer : 1 = false;
    bool bNoLimbShots : 1 = false; // no shot takes a limb off or kills at once
    bool bEnteredVehicleInstantly : 1 = false;
    bool bFellByForce : 1 = false;
    bool bBonesRotated : 1 = false; // by code, this frame
    bool bTurningAtAttractor : 1 = false;
    bool bTurnedAroundOnSeat : 1 = false;
    bool bLeftAttractor : 1 = false;
    bool bChoseCarToSteal : 1 = false;
    bool bCountsAsCarPassenger : 1 = false; // in the population's books
    bool bFleeWhenStanding : 1 = false;
    bool bGotUpOfOwnAccord : 1 = false;
    bool bIsTarvoYarbCop : 1 = false; // in the population's books
    bool bIsInWaterThisFrame : 1 = false;
    bool bDrownsInWater : 1 = true;
    bool bLeaderTooFar : 1 = false;
    bool bLeaveCarWhenStopped : 1 = false;
    bool bReactsToPlayerThreats : 1 = true;
    bool bNeedsClearSpaceCheck : 1 = false; // may stand inside something
    bool bFallFlag23 : 1 = false;           // set by a fall and by scripts
    bool bPassiveFollower : 1 = false;
    bool bFleeFlag25 : 1 = true;
    bool bFleeFlag26 : 1 = true;
    bool bGetUpWhenSunbatheEnds : 1 = false;
    bool bFleesInPanic : 1 = false;
    bool bStruckByCar : 1 = false; // by another than m_pRunOverVehicle
    bool bRemoveFromWorldWhenSeated : 1 = false;
    bool bScriptFlag31 : 1 = false;

    bool bCannotBeLockedOn : 1 = false;
    bool bDuckWhenThreatened : 1 = false;
    bool bKnockedOffBike : 1 = false;
    bool bTargetOnSurface : 1 = false; // goes with bOnSurfaceNearTarget
    bool bCountForScriptOnEntry : 1 = false;
    bool bGivenUpOnIceCream : 1 = false;
    bool bPositionedOutOfCollision : 1 = false;
    bool bGangAttacksPlayerWithCops : 1 = false;

    bool bExtraFarCulling : 1 = false;      // the population lets him live further away
    bool bLiesInFrontOfCar : 1 = false;     // and stays as long as m_carLyingBefore does
    bool bAlreadyRecorded : 1 = false;      // the replay buffer knows what he looks like
    bool bMoneySetByScript : 1 = false;     // drops what the script gave him
    bool bCountsAsCriminalKill : 1 = false; // in the statistics of the player's kills
    bool bPhotographed : 1 = false;         // until a script has asked

    uint8_t m_gangFlags = 0xFF; // one bit for each gang whose members may hurt him
    ePedCreator m_nCreatedBy = PED_CREATED_BY_POPULATION;

    // --- What he wants
    eObjective m_nObjective = OBJECTIVE_NONE;
    eObjective m_nPrevObjective = OBJECTIVE_NONE; // resumed when the present one is done
    CPed *m_pedInObjective = nullptr;
    CVehicle *m_carInObjective = nullptr;
    CVector m_vecObjectiveTarget = { 0.0f, 0.0f, 0.0f };
    float m_fObjectiveAngle = 0.0f;
    CPed *m_leader = nullptr;
    eFormation m_nPedFormation = FORMATION_UNDEFINED;

    // --- What he notices
    uint32_t m_fearFlags = 0; // ePedFlag bits he takes as threats
    CEntity *m_threatEntity = nullptr;
    CVector2D m_eventOrThreat = { 0.0f, 0.0f }; // where it was
    int32_t m_eventType = 0;
    CEntity *m_pEventEntity = nullptr;
    float m_fAngleToEvent = 0.0f;
    uint32_t m_nEventTimer = 0;
    uint32_t m_delayedThreatFlag = 0; // seen, not yet answered
    uint32_t m_delayedResponseTimer = 0;
    uint32_t m_delayedResponseTime = 0; // how long he takes to see what is going on

    // --- Body
    AnimBlendFrameData *m_pFrames[NUM_PED_BONES] = {};
    rw::Atomic *m_pWeaponModel = nullptr; // in his hand
    AssocGroupId m_animGroup = ANIMGROUP_MAN;
    CAnimBlendAssociation *m_pVehicleAnim = nullptr;   // getting in or out, or sitting
    CVector m_vecAnimMoveDelta = { 0.0f, 0.0f, 0.0f }; // the animations' own movement; the blending writes it
    CVector m_vecOffsetToDoor = { 0.0f, 0.0f, 0.0f };  // when an entry starts
    CPedIK m_pedIK{ this };

    // --- State machine
    CVector2D m_vecOffsetSeek = { 0.0f, 0.0f }; // detour round an obstacle
    uint32_t m_nPedStateTimer = 0;              // in the air a count of frames
    ePedState m_nPedState = PED_IDLE;
    ePedState m_nLastPedState = PED_NONE; // to return to; PED_NONE: none stored
    eMoveState m_nMoveState = PEDMOVE_STILL;
    eMoveState m_nPrevMoveState = PEDMOVE_NONE; // the one that plays
    eMoveState m_nStoredMoveState = PEDMOVE_NONE;
    eWaitState m_nWaitState = WAITSTATE_NONE;
    uint32_t m_nWaitTimer = 0;

    // --- Paths: a short one that he follows, and the network on which he wanders
    CPathNode *m_apFollowPathNodes[MAX_FOLLOW_PATH_NODES] = {}; // of the network or of m_aFollowPathPoints
    CPathNode m_aFollowPathPoints[MAX_FOLLOW_PATH_NODES] = {};  // his own way round a vehicle
    int16_t m_nPathNodes = 0;
    int16_t m_nCurPathNode = 0;
    CVehicle *m_pFollowPathVehicle = nullptr; // the one he walks round
    CEntity *m_pFollowPathTarget = nullptr;
    uint32_t m_followPathTimer = 0; // gives up then; 0 never
    CPathNode *m_pCurPathNode = nullptr;
    CVector m_followPathDestPos = { 0.0f, 0.0f, 0.0f };
    float m_followPathAbortDist = 0.0f;
    eMoveState m_followPathMoveState = PEDMOVE_NONE;
    int8_t m_nPathDir = 0; // 0 to 7
    CPathNode *m_pLastPathNode = nullptr;
    CPathNode *m_pNextPathNode = nullptr;
    CPathNode *m_pApproachedNode = nullptr; // the node that the next two are about
    float m_fNearestApproach = 0.0f;        // m
    uint32_t m_approachTimer = 0;           // he gives up unless he gets nearer until then
    CRange2D *m_wanderRange = nullptr;      // not his own

    float m_fHealth = 100.0f;
    float m_fArmour = 0.0f;

    // --- Scripted routes
    int16_t m_nRouteId = -1;
    int16_t m_nRouteStartPoint = 0;
    int16_t m_nRoutePoint = 0; // from the start point
    uint16_t m_nRouteType = 0; // 0 on off the end, 1 stop, 2 turn back, 3 round again
    int16_t m_nRouteDirection = 0;

    // --- Movement
    CVector2D m_vecMoveAnimDisplacement = { 0.0f, 0.0f }; // the speed that the animations ask for
    float m_fRotationCur = 0.0f;
    float m_fRotationDest = 0.0f;
    float m_fHeadingRate = 15.0f; // degrees in a time step
    uint16_t m_vehDoor = VEHICLE_DOOR_LEFT_FRONT;
    uint16_t m_walkAroundType = 0;
    CPhysical *m_pCurrentPhysSurface = nullptr; // a moving thing that he stands on
    CVector m_vecOffsetFromPhysSurface = { 0.0f, 0.0f, 0.0f };
    CEntity *m_pCurSurface = nullptr; // whatever is under his feet
    CVector m_vecStuckCheckPos = { 0.0f, 0.0f, 0.0f };
    float m_fContactImpulse = 0.0f; // m_fDamageImpulse of the last frame, which the physics has cleared since
    float m_fStuckTime = 0.0f;      // time steps that he has walked against something
    uint8_t m_nStuckCounter = 0;    // the same in MAX_STUCK parts

    // --- Targets, vehicle, places he uses
    CVector m_vecSeekPos = { 0.0f, 0.0f, 0.0f };
    CEntity *m_pSeekTarget = nullptr;
    float m_distanceToCountSeekDone = 1.0f;
    float m_fAcceptableHeadingOffset = 0.1f;
    CVehicle *m_pMyVehicle = nullptr; // drives it, rides in it or gets into it
    bool m_bInVehicle = false;
    CVehicle *m_pDoorVehicle = nullptr; // of TakeDoor()
    eDoorUse m_doorUse = DOOR_USE_NONE;
    uint8_t m_doorFlags = 0;
    bool m_bRunningToPhone = false;
    int16_t m_phoneId = -1;
    eCrimeType m_nReportedCrime = CRIME_NONE;
    int32_t m_lookingForPhone = 0;
    CPedAttractor *m_attractor = nullptr;
    int32_t m_positionInQueue = -1;
    CVehicle *m_carLyingBefore = nullptr;

    const ePedType m_nPedType;
    CPedStats *m_pedStats = nullptr;

    // --- Flight and obstacles
    CVector2D m_fleeFrom = { 0.0f, 0.0f };
    CEntity *m_fleeFromEnt = nullptr;
    uint32_t m_fleeTimer = 0;
    CEntity *m_standUpThreat = nullptr; // seen from a seat or a towel
    CEntity *m_pCollidingEntity = nullptr;
    uint32_t m_collidingThingTimer = 0;
    CVehicle *m_pRunOverVehicle = nullptr;

    // --- Weapons and fights
    CWeapon m_weapons[NUM_WEAPON_SLOTS];
    eWeaponType m_storedWeapon = WEAPONTYPE_NONE;  // taken up again after a drive
    eWeaponType m_delayedWeapon = WEAPONTYPE_NONE; // its model is not loaded yet
    uint32_t m_delayedWeaponAmmo = 0;
    uint8_t m_currentWeapon = 0; // slot
    uint8_t m_maxWeaponTypeAllowed = 0;
    uint8_t m_wepAccuracy = 60; // percent
    int32_t m_wepModelID = -1;
    CEntity *m_pPointGunAt = nullptr;   // lock-on target of the player
    CEntity *m_pCoverVehicle = nullptr; // ducks behind it
    int32_t m_curFightMove = 2;         // row of the table of moves: 2 is the guard
    int32_t m_lastFightMove = 2;        // the combos go by it
    CVector m_vecStrikePoint = { 0.0f, 0.0f, 0.0f };
    uint8_t m_queuedAttack = 0;
    int8_t m_strikeStatus = 0; // 0 not yet, 1 missed, -1 hit, -2 the move is over
    uint8_t m_groundAttackWanted = 0;
    uint32_t m_fightIdleTimer = 0;
    uint8_t m_bleedCounter = 0;
    int8_t m_bodyPartBleeding = -1; // bone that was shot off
    CFire *m_pFire = nullptr;
    uint8_t m_lastWepDam = 255; // eWeaponType; 255 for none
    CEntity *m_lastDamEntity = nullptr;

    // --- Looking
    CEntity *m_pLookTarget = nullptr;
    float m_fLookDirection = 0.0f; // 999999 for none

    // --- Timers
    uint32_t m_leaveCarTimer = 0; // many objectives wait for it
    uint32_t m_getUpTimer = 0;
    uint32_t m_lookTimer = 0;
    uint32_t m_chatTimer = 0;
    uint32_t m_attackTimer = 0;
    uint32_t m_shootTimer = 0;
    uint32_t m_carJackTimer = 0;
    uint32_t m_objectiveTimer = 0; // 0: not running
    uint32_t m_duckTimer = 0;
    uint32_t m_duckAndCoverTimer = 0;
    int32_t m_bloodyFootprintCountOrDeathTime = 0;
    uint32_t m_killTimeStart = 0; // gives up a hunt after this start plus this time
    uint32_t m_killTimeLimit = 0;
    uint32_t m_keepAliveTime = 0; // renewed as long as he is in range
    bool m_bBloodPoolPlaced = false;

    // --- Company
    CPed *m_nearPeds[NUM_NEAR_PEDS] = {}; // nearest first, no gap
    uint16_t m_numNearPeds = 0;
    uint16_t m_nPedMoney = 0;

    // --- Fixed to something, as a gunner in a helicopter is
    CEntity *m_attachedTo = nullptr;
    CVector m_vecAttachOffset = { 0.0f, 0.0f, 0.0f };
    uint16_t m_attachType = 0;
    float m_attachRotStep = 0.0f;
    uint32_t m_attachWepAmmo = 0;

    // --- Speech
    int32_t m_queuedSound = PED_SOUND_NONE; // to be asked for at m_queuedSoundTime
    uint32_t m_queuedSoundTime = 0xFFFFFFFF;
    uint32_t m_commentStartTime = 0;
    uint32_t m_commentWaitUntil = 0;
    uint16_t m_lastComment = PED_COMMENT_NONE;
    uint16_t m_pendingComment = PED_COMMENT_NONE;

    // --- Guard
    CVector m_vecGuardPos = { 0.0f, 0.0f, 0.0f };
    float m_fGuardRadius = 0.0f;

private:
    void ForgetNearPeds();
    void ResumeWandering();
    void GiveUpNode();
    bool IsBesideOpenDoor() const;

    // --- Steps of his frame; those with an answer say whether it goes on
    void ProcessFade();
    void ProcessDead();
    void ProcessBloodPool();
    void MakeTyresMuddySectorList(CPtrList &vehicles);
    void CountStuckTime();
    void StartWandering();
    void ProcessPhysics();
    void ProcessMovement();
    void ProcessAimAndLook();
    void ProcessCarJackCancel();
    bool ProcessState();
    void ProcessFleeEntity();
    void ProcessAimedAt();
    void ProcessOnFire();
    bool ProcessDriving();
    void ProcessHandsUp();
    void Bleed();

    // --- What he ran into
    void ProcessContacts();
    void MeetPed(CPed *other);
    void MeetObstacle(CEntity *obstacle);
    void MeetObstacleOnTheWayTo(CPed &target, CEntity *obstacle, float angle);
    void FleeOffWall(CEntity *obstacle);
    void SteerOffWall(const CVector &normal);
    void MeetVehicle(CVehicle *vehicle);
    void MeetStandingVehicle(CVehicle *vehicle);
    void MeetMovingVehicle(CVehicle *vehicle);
    void TakeHitByVehicle(CVehicle *vehicle, float impulse);
    void ProcessStuckInTheAir();
    uint32_t CountJumpTime();
    void GetOffTheEdge(const CVector &moved, bool looksForGround);
    void JumpOffTheEdge();
    void StandOn(float ground);

    // --- Senses
    void CollectNearPeds();
    uint32_t ScanForShooter();
    uint32_t ScanForBody();
    CPed *ScanNearPeds(float &bestDistance);
    CPed *ScanDrivers(float bestDistance);
    void LookForPrey();
    void LookForChat();

    // --- Steps, ground, water
    bool LeaveStance(AssocGroupId group, CAnimBlendAssociation *stance, float delta);
    float GetPace() const;
    void Turn();
    void Strafe();
    void TwistLegs(float angle);
    void WalkOnSteepGround();
    void WalkOnMovingSurface();
    bool TryStoredGround();
    bool FindGroundOn(CEntity *entity, CColPoint &ground);
    void StepOnto(CEntity *entity, const CColPoint &ground);
    void PutOnGround(float height);
    void TakeImpactOfLanding(CEntity *entity);
    void TurnUpright(CColPoint &contact);
    bool GetOutOfTheWater();
    void Splash();

    bool IsHiddenInVehicle() const;
};

// Whether a pointer of unknown age names a ped who is in the world, in a vehicle of it, or the player.
bool IsPedPointerValid(CPed *ped);
bool IsPedPointerValid_NotInWorld(CPed *ped);
