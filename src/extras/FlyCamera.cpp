#include "extras/FlyCamera.h"

#include "core/Camera.h"
#include "core/Pad.h"
#include "core/Scene.h"
#include "core/Timer.h"
#include "fakerw/Rw.h"
#include "skel/PlatformShell.h"

#include <algorithm>
#include <cmath>

static const float SPEED = 0.4f;    // m a time step of 20 ms
static const float FAST = 4.0f;     // times that with Shift
static const float TURN = 0.0025f;  // radians a pixel
static const float STEEPEST = 1.5f; // radians; straight up has no heading

static CVector position(40.0f, -60.0f, 25.0f);
static float heading, pitch = -0.15f; // 0 looks north

void CFlyCamera::Process() {
    static double lastX, lastY;
    static bool isPrimed; // the first place of the mouse is no movement
    double x, y;
    psGetCursorPos(&x, &y);
    if(!isPrimed) {
        isPrimed = true;
        lastX = x;
        lastY = y;
    }
    heading -= float(x - lastX) * TURN;
    pitch = std::clamp(pitch - float(y - lastY) * TURN, -STEEPEST, STEEPEST);
    lastX = x;
    lastY = y;

    const CKeyboardState &keys = CPad::TempKeyState;
    const CVector forward(-std::sin(heading) * std::cos(pitch), std::cos(heading) * std::cos(pitch), std::sin(pitch));
    const CVector right(std::cos(heading), std::sin(heading), 0.0f);
    const CVector up = CrossProduct(right, forward);
    const float step = SPEED * CTimer::ms_fTimeStep * (keys.LSHIFT ? FAST : 1.0f);
    const auto pressed = [&keys](char key) { return keys.VK_KEYS[int(key)] ? 1.0f : 0.0f; };
    position += forward * ((pressed('W') - pressed('S')) * step);
    position += right * ((pressed('D') - pressed('A')) * step);
    position.z += (pressed('E') - pressed('Q')) * step;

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
