#pragma once

#include "core/math/Vector2D.h"
#include "core/world/Zones.h"

#include <cstdint>

class CVehicle;

// How a try to make a car of the traffic ended. Most of them fail, and the streets are filled all the same; when they
// stay empty, the counts say why.
enum eCarBirthResult {
    CAR_CREATED,
    CAR_ENOUGH,
    CAR_NO_MODEL,
    CAR_NO_PLACE,
    CAR_QUIET_ROAD,
    CAR_PLACE_TAKEN,
    CAR_DETOUR, // by road it is much further
    CAR_NO_LANE,
    CAR_POOL_FULL,
    CAR_NO_GROUND,
    CAR_IN_VIEW,
    CAR_TOO_FAR,
    CAR_NO_ROOM,
    CAR_DRIVES_AWAY,
    NUM_CAR_BIRTH_RESULTS
};

// One try to make a car of the traffic.
class CarBirth {
public:
    explicit CarBirth(uint32_t turn); // turns alternate between far and near places
    static CarBirth ForDarkScreen();  // anywhere: nobody sees where it comes from
    eCarBirthResult Try();

    static int32_t ms_results[NUM_CAR_BIRTH_RESULTS];
    static const char *GetName(int result);

private:
    void ChooseRing(uint32_t turn);
    eCarBirthResult Prepare();
    bool IsRoomForMore();
    bool IsPoliceDue();
    eCarBirthResult ChooseModel();
    bool FindPlace();
    bool IsTaken(float radius) const;
    bool ChooseBoat();
    bool FindLink();

    eCarBirthResult Finish();
    void SetOutOnTheStreets() const;
    void ChooseSpeed() const;
    bool PutOnRoad();
    eCarBirthResult LookWhoSees() const;
    bool HasRoom() const;
    bool ComesCloser() const;
    void SeatPeople() const;
    void DriveRecklessly() const;
    void GiveCharacter() const;
    void RunSomebodyOver() const;

    CVector m_centre; // of the player's world
    CZoneInfo m_zone = {};
    bool m_isFirstFill = false;
    int32_t m_stars = 0;

    // --- The ring around him on which it appears
    CVector2D m_direction = { 0.0f, 1.0f };
    float m_range = 0.0f, m_spread = 0.0f; // m, cosine
    bool m_isInFront = true, m_isNear = false;

    // --- The road
    CVector m_place = { 0.0f, 0.0f, 0.0f };
    int m_node1 = 0, m_node2 = 0;
    float m_fraction = 0.0f; // of the way between them
    int m_link = -1, m_lanes = 0;
    bool m_isOnWater = false;

    int m_class = 0, m_model = -1;
    CVehicle *m_vehicle = nullptr;
};
