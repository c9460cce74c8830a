#pragma once

#include "core/math/Vector.h"
#include "core/math/Vector2D.h"

#include <cstdint>

class CBuilding;
class CEntity;
class CObject;
class CPtrList;
class CVehicle;

const int NUM_CRANES = 8;

enum eCraneActivity : uint8_t { CRANE_IDLE, CRANE_ACTIVATED, CRANE_DEACTIVATED };

enum eCraneStatus : uint8_t {
    CRANE_STATUS_IDLE, // looks for a car
    CRANE_STATUS_GOING_TO_TARGET,
    CRANE_STATUS_CARRYING,
    CRANE_STATUS_LIFTING,
    CRANE_STATUS_DROPPING,
    CRANE_STATUS_RAISING_HOOK
};

// Lifts parked cars from one place and sets them down at another. Angles are radians, distances m.
class CCrane {
public:
    CBuilding *m_pCraneEntity = nullptr;
    CObject *m_pHook = nullptr;
    float m_pickupX1 = 0.0f;
    float m_pickupX2 = 0.0f;
    float m_pickupY1 = 0.0f;
    float m_pickupY2 = 0.0f;
    float m_dropOffX = 0.0f;
    float m_dropOffY = 0.0f;
    float m_dropOffZ = 0.0f;
    float m_dropOffHeading = 0.0f; // 0 or less: any
    float m_pickupAngle = 0.0f;
    float m_dropOffAngle = 0.0f;
    float m_pickupDistance = 0.0f;
    float m_dropOffDistance = 0.0f;
    float m_pickupHeight = 0.0f;
    float m_dropOffHeight = 0.0f;
    float m_armAngle = 0.0f;
    float m_hookOffset = 20.0f; // from the axis
    float m_hookHeight = 20.0f;
    CVector m_hookInitialPos = { 0.0f, 0.0f, 0.0f };
    CVector m_hookPos = { 0.0f, 0.0f, 0.0f };
    CVector2D m_hookVelocity = { 0.0f, 0.0f };
    CVehicle *m_pVehiclePickedUp = nullptr; // registered: what it carries or is after
    uint32_t m_timeForNextCheck = 0;        // ms
    eCraneActivity m_activity = CRANE_IDLE;
    eCraneStatus m_status = CRANE_STATUS_IDLE;
    uint8_t m_carsDelivered = 0;
    bool m_isCrusher = false;
    bool m_isMilitary = false;
    bool m_wasMilitary = false;
    bool m_isTop = false; // its top turns

    void Update();
    bool DoesCranePickUpThisCarType(uint32_t model) const;
    void FindCarInSectorList(CPtrList *list);
    void FindParametersForTarget(float x, float y, float z, float *angle, float *distance, float *height) const;
    bool GoTowardsTarget(float angle, float distance, float height, float rate); // true: it is there
    bool GoTowardsHeightTarget(float height, float rate);
    void CalcHookCoordinates(float *x, float *y, float *z) const;
    void SetHookMatrix();
    bool RotateCarriedCarProperly(); // true: it lies right

    void RenderCable() const;

    bool IsCarrying() const {
        return m_status == CRANE_STATUS_CARRYING || m_status == CRANE_STATUS_LIFTING ||
               m_status == CRANE_STATUS_DROPPING;
    }

private:
    bool IsInPickupArea(const CVector &place) const;
    void LookForCar();
    void TurnArmTo(float angle);
    void SwingIdly();
    void SwingHook(); // with what hangs on it

    void Work();
    void SeekPickup();
    void GoToCar();
    void Release();
};

extern uint32_t TimerForCamInterpolation; // ms: when a car was lifted the last time

class CCranes {
public:
    static CCrane aCranes[NUM_CRANES];
    static int32_t NumCranes;
    static uint32_t CarsCollectedMilitaryCrane; // one bit for each model

    static const uint32_t ALL_MILITARY_CARS = 0x7F;

    static void InitCranes(); // finds those of the map
    static void AddThisOneCrane(CEntity *entity);
    static void UpdateCranes();
    static void Render(); // the cables of those at work

    // The crane that is nearest to a place, if any is.
    static void ActivateCrane(float x1, float x2, float y1, float y2, float dropX, float dropY, float dropZ,
                              float heading, bool crusher, bool military, float posX, float posY);
    static void DeActivateCrane(float x, float y);
    static bool IsThisCarPickedUp(float x, float y, const CVehicle *vehicle);

    static bool IsThisCarBeingCarriedByAnyCrane(const CVehicle *vehicle);
    static bool IsThisCarBeingTargettedByAnyCrane(const CVehicle *vehicle);

    static uint32_t GetMilitaryBit(uint32_t model); // 0: not wanted
    static void RegisterCarForMilitaryCrane(uint32_t model);
    static bool DoesMilitaryCraneHaveThisOneAlready(uint32_t model);
    static bool HaveAllCarsBeenCollectedByMilitaryCrane();

    static void Save(uint8_t *buffer, uint32_t *size);
    static void Load(uint8_t *buffer, uint32_t size);
};
