#include "extras/FlyCamera.h"

#include "core/Camera.h"
#include "core/Pad.h"
#include "core/Scene.h"
#include "core/Timer.h"
#include "fakerw/Rw.h"

#include <algorithm>
#include <cmath>

static const float SPEED = 0.4f;         // m a time step of 20 ms
static const float FAST = 4.0f;          // times that when sprinting
static const float TURN = 0.0025f;       // radians a pixel
static const float STICK_TURN = 0.0003f; // radians a time step, for each part of the stick's way
static const float STEEPEST = 1.5f;      // radians; straight up has no heading

static CVector position(40.0f, -60.0f, 25.0f);
static float heading, pitch = -0.15f; // 0 looks north

void CFlyCamera::Process() {
    const CPad &pad = *CPad::GetPad(0);
    const float timeStep = CTimer::ms_fTimeStep;
    heading -= CPad::NewMouseControllerState.x * TURN + pad.LookAroundLeftRight() * STICK_TURN * timeStep;
    pitch -= CPad::NewMouseControllerState.y * TURN - pad.LookAroundUpDown() * STICK_TURN * timeStep;
    pitch = std::clamp(pitch, -STEEPEST, STEEPEST);

    const CVector forward(-std::sin(heading) * std::cos(pitch), std::cos(heading) * std::cos(pitch), std::sin(pitch));
    const CVector right(std::cos(heading), std::sin(heading), 0.0f);
    const CVector up = CrossProduct(right, forward);
    const float step = SPEED * timeStep * (pad.GetSprint() ? FAST : 1.0f);
    position += forward * (-pad.GetPedWalkUpDown() / 127.0f * step);
    position += right * (pad.GetPedWalkLeftRight() / 127.0f * step);
    position.z += ((pad.NewState.Square != 0) - (pad.NewState.LeftShock != 0)) * step;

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
