#pragma once

#include "collision/ColPoint.h"
#include "vehicles/base/Vehicle.h"

const int NUM_SPRINGS = 4; // a wheel of a car has one, a wheel of a bike two

// What the steps of one frame tell each other.
struct SpringFrame {
    CColModel *model = nullptr; // whose lines the springs are

    float forwardSpeed = 0.0f; // m in a step
    float engine = 0.0f;       // speed that it adds in this frame
    float brake = 0.0f;
    float traction = 0.0f;

    // By spring, relative to the vehicle. One that hangs free has its point at the end of its line.
    CVector springPoint[NUM_SPRINGS];
    CVector springDir[NUM_SPRINGS]; // towards the ground
    CVector groundSpeed[NUM_SPRINGS];
    CVector contactSpeed[NUM_SPRINGS];
};

// What cars and bikes share: a body that stands on four springs, each of which looks for the ground along a line of the
// collision model.
class CSprungVehicle : public CVehicle {
public:
    CColPoint m_wheelColPoints[NUM_SPRINGS] = {};
    float m_suspensionRatio[NUM_SPRINGS] = { 1.0f, 1.0f, 1.0f, 1.0f }; // 1: hangs free
    float m_prevSuspensionRatio[NUM_SPRINGS] = { 1.0f, 1.0f, 1.0f, 1.0f };
    float m_wheelGroundTimer[NUM_SPRINGS] = {}; // grips while positive
    float m_suspensionTravel[NUM_SPRINGS] = {};
    float m_suspensionLineLength[NUM_SPRINGS] = {};
    float m_heightAboveRoad = 0.0f;
    CPhysical *m_wheelGroundPhysical[NUM_SPRINGS] = {}; // what moves under it
    CVector m_wheelGroundOffset[NUM_SPRINGS] = {};
    uint8_t m_wheelsOnGround = 0;
    uint8_t m_driveWheelsOnGround = 0;
    uint8_t m_prevDriveWheelsOnGround = 0;
    float m_tractionBoost = 1.0f;

    float m_burnTimer = 0.0f; // ms
    CEntity *m_burnCulprit = nullptr;

    using CVehicle::CVehicle;

    void Teleport(CVector position) override;
    int ProcessEntityCollision(CEntity *entity, CColPoint *colPoints) override;
    void RemoveRefsToVehicle(CEntity *entity) override;
    float GetHeightAboveRoad() const override;
    virtual void ResetSuspension();
    void ReduceHornCounter();

protected:
    virtual CColModel *GetSpringModel() { return GetColModel(); }

    // --- Making one
    static void MakeSpringLines(CColModel &model); // room for them
    static void FitBounds(CColModel &model);       // round the springs too

    // --- Rest
    bool WaitsForGround();
    void Rest();

    // --- Far from the player, where the streets are not solid
    bool HangsInVoid();    // true: it stays as it is, until they are
    bool m_glides = false; // along its street, and drives again as soon as there is ground

    // --- Driving
    float MoveOnRails(uint8_t numWheels, uint8_t numDriven, float wheelRadius); // radians that its wheels turn
    void HoldStill(float brake);
    void StopAtOnce();                             // whoever took the controls away wants that
    bool ProcessPedals(int accelerate, int brake); // true when both are down at a standstill: wheels spin on the spot

    // --- Springs and tyres (Springs.cpp)
    void TurnFlatTyres(float speed);
    bool TakeSpringRatio(int spring, int wheel, int wheelStatus); // false: it hangs free
    void SinkIn(int spring, float depth);                         // in shares of the wheel
    void FindSpringPoints(SpringFrame &frame) const;
    void DampSprings(SpringFrame &frame);
    float GetShareOfAxle(float bias, bool isFront) const;
    static void SpinFreeWheel(float engine, float &speed, float &rotation);
    void UpdateTractionBoost(bool isWarming);

    // --- Horn
    bool IsAlarmSilent() const { return m_alarmState == 0 || m_alarmState == -1; }
    int FindMoodToHoot(); // 0 to 7; -1 while the driver keeps quiet
    void Complain(bool shouts, bool hoots);

    // --- Damage
    void BecomeWreck(bool isByPlayer);
    void LoseCrew(const CEntity *culprit); // and the bomb, in the explosion
    void LoseTyre(bool swerves, float push);

private:
    void StandOn(int spring, CEntity *entity);
    void FindContactSpeeds(SpringFrame &frame) const;
};
