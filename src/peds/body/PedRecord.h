#pragma once

#include "animation/AnimIds.h"
#include "collision/StoredCollPoly.h"
#include "control/paths/PathNode.h"
#include "core/math/Vector2D.h"
#include "core/player/Wanted.h"
#include "peds/body/PedStates.h"
#include "vehicles/cars/CarNodes.h"
#include "weapons/Weapon.h"

class CAnimBlendAssociation;
class CEntity;
class CFire;
class CPed;
class CPedAttractor;
class CPedStats;
class CPhysical;
class CRange2D;
class CVehicle;
struct AnimBlendFrameData;
namespace rw {
struct Atomic;
}

const int NUM_PED_BONES = 18;
const int NUM_NEAR_PEDS = 10;
const int MAX_FOLLOW_PATH_NODES = 8;
const int MAX_STUCK = 50;  // of m_nStuckCounter
const float SOLES = 1.04f; // m below a ped's position

const int32_t PED_SOUND_NONE = -1;
const uint16_t PED_COMMENT_NONE = 205;

const float LOOK_AT_TARGET = 999999.0f;
const int LOOK_FOR_EVER = 0x7FFFFFFF; // ms

// What somebody does. Everybody may read it, but only CPed::SetPedState() changes it, and copies of whole records.
class CPedState {
public:
    operator ePedState() const { return m_state; }

private:
    friend class CPed;
    ePedState m_state = PED_IDLE;
};

// What a ped wants, sees, carries and remembers. Times are milliseconds of the game clock, angles radians. Pointers to
// entities are registered references: they become null when the entity goes.
struct CPedRecord {
    // --- The ground under him
    CStoredCollPoly m_collPoly;
    float m_fCollisionSpeed = 0.0f; // metres walked since m_collPoly was found

    // --- Flags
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
    bool bBonesRotated : 1 = false; // by code, this frame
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
    bool bPassiveFollower : 1 = false;
    bool bGetUpWhenSunbatheEnds : 1 = false;
    bool bFleesInPanic : 1 = false;
    bool bStruckByCar : 1 = false; // by another than m_pRunOverVehicle
    bool bRemoveFromWorldWhenSeated : 1 = false;

    bool bCannotBeLockedOn : 1 = false;
    bool bDuckWhenThreatened : 1 = false;
    bool bKnockedOffBike : 1 = false;
    bool bCountForScriptOnEntry : 1 = false;
    bool bGivenUpOnIceCream : 1 = false; // has had one, or given it up: he wants no other
    bool bPositionedOutOfCollision : 1 = false;
    bool bGangAttacksPlayerWithCops : 1 = false;

    bool bExtraFarCulling : 1 = false;      // the population lets him live further away
    bool bLiesInFrontOfCar : 1 = false;     // and stays as long as m_carLyingBefore does
    bool bAlreadyRecorded : 1 = false;      // the replay buffer knows what he looks like
    bool bMoneySetByScript : 1 = false;     // drops what the script gave him
    bool bCountsAsCriminalKill : 1 = false; // in the statistics of the player's kills
    bool bPhotographed : 1 = false;         // until a script has asked
    bool bStopsAtEdge : 1 = false;          // one step further he would fall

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

    // --- State machine
    CVector2D m_vecOffsetSeek = { 0.0f, 0.0f }; // detour round an obstacle
    uint32_t m_nPedStateTimer = 0;              // in the air a count of thirtieths of a second
    CPedState m_nPedState;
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
    uint16_t m_vehDoor = CAR_DOOR_LF;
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
    eStrikeStatus m_strikeStatus = STRIKE_TO_COME;
    uint8_t m_groundAttackWanted = 0;
    uint32_t m_fightIdleTimer = 0;
    uint8_t m_bleedCounter = 0;
    int8_t m_bodyPartBleeding = -1; // bone that was shot off
    CFire *m_pFire = nullptr;
    uint8_t m_lastWepDam = 255; // eWeaponType; 255 for none
    CEntity *m_lastDamEntity = nullptr;

    // --- Looking
    CEntity *m_pLookTarget = nullptr;
    float m_fLookDirection = 0.0f; // LOOK_AT_TARGET: wherever m_pLookTarget is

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
    uint32_t m_keepAliveTime = 0; // renewed as long as he is in range; it decides nothing
    bool m_bBloodPoolPlaced = false;

    // --- Company
    CPed *m_nearPeds[NUM_NEAR_PEDS] = {}; // nearest first, no gap; not registered: who goes is taken off
    uint16_t m_numNearPeds = 0;
    uint16_t m_nPedMoney = 0;

    // --- Fixed to something, as a gunner in a helicopter is
    CEntity *m_attachedTo = nullptr;
    CVector m_vecAttachOffset = { 0.0f, 0.0f, 0.0f };
    uint16_t m_attachType = 0;
    float m_attachRotStep = 0.0f;
    eWeaponType m_attachWepType = WEAPONTYPE_UNARMED; // what the mounted gun took the place of, and its rounds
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
};
