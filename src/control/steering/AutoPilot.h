// control/steering: how cars, boats and aircraft without a player find their way and steer.
#pragma once

#include "core/math/Vector2D.h"

#include <cstdint>

class CSaveReader;
class CSaveWriter;
class CVehicle;
struct CPathNode;

const int NUM_AUTOPILOT_PATH_NODES = 8;
const int AUTOPILOT_SAVE_SIZE = 120;

enum eCarMission : uint8_t {
    CARMISSION_NONE,
    CARMISSION_CRUISE,
    CARMISSION_RAMPLAYER_FAR,
    CARMISSION_RAMPLAYER_CLOSE,
    CARMISSION_BLOCKPLAYER_FAR,
    CARMISSION_BLOCKPLAYER_CLOSE,
    CARMISSION_BLOCKPLAYER_HANDBRAKE,
    CARMISSION_WAITFORDELETION,
    CARMISSION_GOTOCOORDS,
    CARMISSION_GOTOCOORDS_STRAIGHT,
    CARMISSION_EMERGENCY_STOP,
    CARMISSION_STOP_FOREVER,
    CARMISSION_GOTOCOORDS_ACCURATE,
    CARMISSION_GOTOCOORDS_STRAIGHT_ACCURATE,
    CARMISSION_GOTOCOORDS_BOAT,
    CARMISSION_RAMCAR_FAR,
    CARMISSION_RAMCAR_CLOSE,
    CARMISSION_BLOCKCAR_FAR,
    CARMISSION_BLOCKCAR_CLOSE,
    CARMISSION_BLOCKCAR_HANDBRAKE,
    CARMISSION_HELI_FLYTOCOORS,
    CARMISSION_BOAT_ATTACKPLAYER,
    CARMISSION_PLANE_FLYTOCOORS,
    CARMISSION_HELI_LAND,
    CARMISSION_SLOWDOWN_GOTOCOORDS,
    CARMISSION_WAIT_NEAR_PLAYER,
    CARMISSION_BLOCKPLAYER_FORWARDBACK,
    NUM_CAR_MISSIONS
};

enum eDrivingStyle : uint8_t {
    DRIVESTYLE_STOP_FOR_CARS,
    DRIVESTYLE_SLOW_DOWN_FOR_CARS,
    DRIVESTYLE_AVOID_CARS,
    DRIVESTYLE_PLOUGH_THROUGH,
    DRIVESTYLE_STOP_FOR_CARS_IGNORE_LIGHTS,
    NUM_DRIVING_STYLES
};

// A short manoeuvre that interrupts the mission.
enum eTempAction : uint8_t {
    TEMPACTION_NONE,
    TEMPACTION_WAIT,
    TEMPACTION_REVERSE,
    TEMPACTION_HANDBRAKETURNLEFT,
    TEMPACTION_HANDBRAKETURNRIGHT,
    TEMPACTION_HANDBRAKESTRAIGHT,
    TEMPACTION_TURNLEFT,
    TEMPACTION_TURNRIGHT,
    TEMPACTION_GOFORWARD,
    TEMPACTION_SWERVELEFT, // to the right, whatever its name says; the next one to the left
    TEMPACTION_SWERVERIGHT,
    NUM_TEMP_ACTIONS
};

// Where a vehicle without a player is on the road network, and what it wants there. Speeds are metres a second.
class CAutoPilot {
public:
    // The stretch of road between two links of the network. Directions: +1 along a link, -1 against it.
    int32_t m_nCurNode = 0;
    int32_t m_nNextNode = 0;
    int32_t m_nPrevNode = 0;
    uint32_t m_nLinkEnterTime = 0;    // ms
    int32_t m_nLinkTravelTime = 1000; // ms at the present speed, never 0
    uint32_t m_nCurLink = 0;
    uint32_t m_nNextLink = 0;
    uint32_t m_nPrevLink = 0;
    uint32_t m_nStopTime = 0; // last movement, or last reason to stand; missions start here
    uint32_t m_nMoveTime = 0;
    int8_t m_nPrevDir = 1;
    int8_t m_nCurDir = 1;
    int8_t m_nNextDir = 1;
    int8_t m_nCurLane = 0; // 0 is next to the middle of the road
    int8_t m_nNextLane = 0;
    int8_t m_nPrevLane = -1; // -1: it comes from nowhere

    eDrivingStyle m_nDrivingStyle = DRIVESTYLE_STOP_FOR_CARS;
    eCarMission m_nCarMission = CARMISSION_NONE;
    eTempAction m_nTempAction = TEMPACTION_NONE;
    uint32_t m_nTempActionEndTime = 0;

    float m_fRailSpeed = 10.0f; // present speed of a car on rails
    uint8_t m_nCruiseSpeed = 10;
    int8_t m_nNodeSpeedClass = 0;
    float m_fSpeedMultiplier = 1.0f;

    bool bSlowedForCars : 1 = false;
    bool bSlowedForPeds : 1 = false;
    bool bStayOnLevel : 1 = false;
    bool bStayInSlowLane : 1 = false;
    bool bIgnorePathfinding : 1 = false;
    bool bHasRightOfWay : 1 = false;  // at the next node, where streets meet
    bool bWaitsForOthers : 1 = false; // there: it would go, but they come one after the other

    uint8_t m_nSwitchDistance = 20; // m: from here on the close form of a mission
    CVector m_vecDestination = { 0.0f, 0.0f, 0.0f };
    CPathNode *m_apPathNodes[NUM_AUTOPILOT_PATH_NODES] = {}; // route, next node first
    int16_t m_nPathNodeCount = 0;
    CVehicle *m_pTargetCar = nullptr; // registered

    uint32_t m_nRightOfWayTime = 0; // ms: since when it has that

    // Round something that stands in its lane: how far to the left of it, until it has passed a place.
    CVector2D m_vecDetour = { 0.0f, 0.0f };
    float m_fDetourAside = 0.0f;   // m
    uint32_t m_nDetourEndTime = 0; // ms; 0: it keeps its lane
    bool IsOnDetour() const { return m_nDetourEndTime != 0; }

    bool IsUnderWay() const;                         // to a place where it was sent
    bool IsReckless() const;                         // in a hurry: neither lights nor others count
    bool IsOnNetwork() const;                        // its nodes and links are some of the city's
    void ModifySpeed(float speed);                   // on rails: stays where it is on its stretch
    void StartStretch();                             // now, at its present speed
    void RemoveOnePathNode();                        // the first: it is reached
    void Interrupt(eTempAction action, uint32_t ms); // it does this first, and then goes on

    void Save(CSaveWriter &writer) const; // the route and the target stay out
    void Load(CSaveReader &reader);
};
