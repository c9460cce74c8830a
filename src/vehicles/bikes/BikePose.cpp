// How a bike leans, and how its forks, wheels and bars stand in this frame.

#include "vehicles/bikes/BikeFrame.h"

#include "collision/ColModel.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "fakerw/Rw.h"
#include "modelinfo/VehicleModelInfo.h"

#include <algorithm>
#include <cmath>

// The nose goes down a little in a bend.
static CMatrix MakeLean(float angle) {
    CMatrix nose, side;
    nose.SetRotateX(-0.05f * std::abs(angle));
    side.SetRotateY(angle);
    return side * nose;
}

void CBike::CalculateLeanMatrix() {
    if(m_leanMatrixValid)
        return;
    const CColModel *model = GetColModel();
    const float wheels = model ? model->boundingBox.min.z : 0.0f; // it leans about the point where they stand
    m_leanMatrix.CopyOnlyMatrix(GetMatrix() * MakeLean(m_renderLeanAngle));
    m_leanMatrix.pos += GetUp() * ((1.0f - std::cos(m_renderLeanAngle)) * wheels);
    m_leanMatrixValid = true;
}

void CBike::RollWheels() {
    if(CTimer::GetIsPaused() || CTimer::ms_fTimeStep <= 0.0f || m_entityStatus == STATUS_SIMPLE)
        return;
    const float radius = 0.5f * GetVehicleModelInfo().m_wheelScale;
    const bool isDown[] = { IsFrontDown(), IsRearDown() };
    for(int wheel = 0; wheel < NUM_BIKE_WHEELS; wheel++) {
        if(!isDown[wheel])
            continue;
        const CVector speed = GetSpeed(m_wheelColPoints[FindLine(wheel)].point - GetPosition());
        const float turn = ProcessWheelRotation(wheel == BIKEWHEEL_FRONT ? WHEEL_STATE_NORMAL : m_wheelState[wheel],
                                                GetForward(), speed, radius);
        m_wheelSpeed[wheel] = turn / CTimer::GetTunedFrames();
        m_wheelRotation[wheel] += turn;
    }
}

// ---------------------------------------------------------------- frames

static CVector TurnAbout(const CVector &axis, float angle, const CVector &v) {
    const float cosine = std::cos(angle);
    return v * cosine + CrossProduct(axis, v) * std::sin(angle) + axis * (DotProduct(axis, v) * (1.0f - cosine));
}

static CMatrix MakeTurn(const CVector &axis, float angle) {
    CMatrix turn;
    turn.right = TurnAbout(axis, angle, { 1.0f, 0.0f, 0.0f });
    turn.forward = TurnAbout(axis, angle, { 0.0f, 1.0f, 0.0f });
    turn.up = TurnAbout(axis, angle, { 0.0f, 0.0f, 1.0f });
    turn.pos = ZERO_VECTOR;
    return turn;
}

static CVector GetPlace(RwFrame *frame) { return CVector(RwFrameGetMatrix(frame)->pos); }

static void Pose(RwFrame *frame, const CMatrix &turn, const CVector &place) {
    CMatrix matrix(RwFrameGetMatrix(frame), false);
    matrix.CopyOnlyMatrix(turn);
    matrix.pos = place;
    matrix.UpdateRW();
    RwFrameUpdateObjects(frame);
}

static CMatrix MakeWheelTurn(float rotation, bool isBurst, float wobble) {
    CMatrix turn;
    turn.SetRotate(rotation, 0.0f, isBurst ? wobble * std::sin(rotation) : 0.0f);
    return turn;
}

void CBike::PoseParts() {
    const CVehicleModelInfo &info = GetVehicleModelInfo();
    const CColModel *model = GetColModel();
    if(!info.m_clump || !model || !model->lines)
        return;
    RwFrame *rest[NUM_BIKE_NODES] = {}; // of the model
    CClumpModelInfo::FillFrameArray(info.m_clump, rest);
    if(std::any_of(rest + 1, rest + NUM_BIKE_NODES, [](const RwFrame *frame) { return !frame; }) ||
       std::any_of(m_bikeNodes + 1, m_bikeNodes + NUM_BIKE_NODES, [](const RwFrame *frame) { return !frame; }))
        return;
    CMatrix straight;
    straight.SetUnity();

    const float rake = DegToRad(info.m_bikeSteerAngle);
    const CMatrix steering = MakeTurn(CVector(0.0f, std::sin(rake), -std::cos(rake)), -m_bikeSteerAngle);
    const bool isLeft = m_entityStatus == STATUS_ABANDONED || m_entityStatus == STATUS_WRECKED;
    Pose(m_bikeNodes[BIKE_FORKS_FRONT], steering, GetPlace(rest[BIKE_FORKS_FRONT]));
    Pose(m_bikeNodes[BIKE_HANDLEBARS], isLeft ? steering : straight, GetPlace(rest[BIKE_HANDLEBARS]));

    const float sunk = m_wheelPosition[BIKEWHEEL_FRONT] - m_wheelRestPosition[BIKEWHEEL_FRONT];
    const CVector shift(0.0f, -m_frontForkSlope * sunk, sunk); // along the fork
    Pose(m_bikeNodes[BIKE_WHEEL_FRONT],
         MakeWheelTurn(m_wheelRotation[BIKEWHEEL_FRONT], m_wheelStatus[BIKEWHEEL_FRONT] == WHEEL_STATUS_BURST, 0.05f),
         GetPlace(rest[BIKE_WHEEL_FRONT]) + shift);
    Pose(m_bikeNodes[BIKE_MUDGUARD], straight, GetPlace(rest[BIKE_MUDGUARD]) + shift);

    const float lift = m_wheelPosition[BIKEWHEEL_REAR] - m_wheelRestPosition[BIKEWHEEL_REAR];
    CMatrix swing;
    swing.SetRotateX(-std::asin(std::clamp(lift / std::max(m_fRearForkLength, 0.01f), -1.0f, 1.0f)));
    Pose(m_bikeNodes[BIKE_FORKS_REAR], swing, GetPlace(rest[BIKE_FORKS_REAR]));
    Pose(m_bikeNodes[BIKE_WHEEL_REAR],
         MakeWheelTurn(m_wheelRotation[BIKEWHEEL_REAR], m_wheelStatus[BIKEWHEEL_REAR] == WHEEL_STATUS_BURST, 0.07f),
         GetPlace(rest[BIKE_WHEEL_REAR]));

    const float drop = 0.9f * model->boundingBox.min.z * (1.0f - std::cos(m_renderLeanAngle));
    Pose(m_bikeNodes[BIKE_CHASSIS], MakeLean(m_renderLeanAngle),
         GetPlace(rest[BIKE_CHASSIS]) + CVector(0.0f, 0.0f, drop));
}
