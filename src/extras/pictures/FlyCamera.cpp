#include "extras/pictures/FlyCamera.h"

#include "core/camera/Camera.h"
#include "core/game/Scene.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "fakerw/Rw.h"

#include <algorithm>
#include <cmath>

static const float SPEED = 0.4f;         // m a time step of 20 ms
static const float FAST = 4.0f;          // times that when sprinting
static const float TURN = 0.0025f;       // radians a pixel
static const float STICK_TURN = 0.0003f; // radians a time step, for each part of the stick's way
static const float STEEPEST = 1.5f;      // radians; straight up has no heading

static CVector position(-150.0f, 200.0f, 40.0f);
static float heading = 3.49f, pitch = -0.14f; // 0 looks north; this is the harbour
static CVector flightTarget;
static float flightSpeed; // m/s, 0 when it does not fly by itself

void CFlyCamera::Place(const CVector &newPosition, float newHeading, float newPitch) {
    position = newPosition;
    heading = newHeading;
    pitch = newPitch;
    flightSpeed = 0.0f;
}

int32_t CFlyCamera::FlyTo(const CVector &target, float speed) {
    const CVector way = target - position;
    heading = std::atan2(-way.x, way.y);
    flightTarget = target;
    flightSpeed = speed;
    return static_cast<int32_t>(way.Magnitude() / speed * 1000.0f);
}

static void flyOn() {
    const CVector way = flightTarget - position;
    const float distance = way.Magnitude(), step = flightSpeed * CTimer::ms_fTimeStep / 50.0f; // 50 time steps a second
    if(distance > step)
        position += way * (step / distance);
    else {
        position = flightTarget;
        flightSpeed = 0.0f;
    }
}

void CFlyCamera::Process() {
    const CPad &pad = *CPad::GetPad(0);
    const float timeStep = CTimer::ms_fTimeStep;
    heading -= CPad::NewMouseControllerState.x * TURN + pad.LookAroundLeftRight() * STICK_TURN * timeStep;
    pitch += CPad::NewMouseControllerState.y * TURN + pad.LookAroundUpDown() * STICK_TURN * timeStep; // up is positive
    pitch = std::clamp(pitch, -STEEPEST, STEEPEST);

    const CVector forward(-std::sin(heading) * std::cos(pitch), std::cos(heading) * std::cos(pitch), std::sin(pitch));
    const CVector right(std::cos(heading), std::sin(heading), 0.0f);
    const CVector up = CrossProduct(right, forward);
    const float step = SPEED * timeStep * (pad.GetSprint() ? FAST : 1.0f);
    position += forward * (-pad.GetPedWalkUpDown() / 127.0f * step);
    position += right * (pad.GetPedWalkLeftRight() / 127.0f * step);
    position.z += ((pad.NewState.Square != 0) - (pad.NewState.LeftShock != 0)) * step;
    if(flightSpeed > 0.0f)
        flyOn();

    TheCamera.m_matrix.right = right;
    TheCamera.m_matrix.forward = forward;
    TheCamera.m_matrix.up = up;
    TheCamera.SetPosition(position);

    // The engine's camera looks along its third row, and its first one points to the left.
    RwMatrix *matrix = RwFrameGetMatrix(RwCameraGetFrame(Scene.camera));
    matrix->right = { -right.x, -right.y, -right.z };
    matrix->up = { up.x, up.y, up.z };
    matrix->at = { forward.x, forward.y, forward.z };
    matrix->pos = { position.x, position.y, position.z };
    RwMatrixUpdate(matrix);
    RwFrameUpdateObjects(RwCameraGetFrame(Scene.camera));
    TheCamera.CalculateDerivedValues();
}
