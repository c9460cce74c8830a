#include "extras/pictures/FlyCamera.h"

#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/player/PlayerInfo.h"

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
static bool isHeldByScript;

bool CFlyCamera::IsOn() { return isHeldByScript || (!FindPlayerPed() && TheCamera.m_bFollowingPlayer); }
void CFlyCamera::Hold(bool isHeld) { isHeldByScript = isHeld; }

void CFlyCamera::Place(const CVector &newPosition, float newHeading, float newPitch) {
    position = newPosition;
    heading = newHeading;
    pitch = newPitch;
    flightSpeed = 0.0f;
}

static CVector placeBeside(0.0f, 0.0f, 0.0f); // from where the player is filmed, as seen from him; m

void CFlyCamera::Film(float newHeading, float distance, float height) {
    placeBeside = CVector(-std::sin(newHeading) * distance, std::cos(newHeading) * distance, height);
}

bool CFlyCamera::FindFilmView(CVector &outSource, CVector &outFront) {
    if(placeBeside.MagnitudeSqr2D() == 0.0f || !FindPlayerPed())
        return false;
    outSource = FindPlayerCoors() + placeBeside;
    outFront = -placeBeside;
    return true;
}

int32_t CFlyCamera::FlyTo(const CVector &target, float speed) {
    const CVector way = target - position;
    heading = way.Heading();
    flightTarget = target;
    flightSpeed = speed;
    return static_cast<int32_t>(way.Magnitude() / speed * 1000.0f);
}

static void flyOn() {
    const CVector way = flightTarget - position;
    const float distance = way.Magnitude(), step = flightSpeed * CTimer::ms_fTimeStep / STEPS_PER_SECOND;
    if(distance > step)
        position += way * (step / distance);
    else {
        position = flightTarget;
        flightSpeed = 0.0f;
    }
}

static void steer() {
    CPad &pad = *CPad::GetPad(0);
    const float timeStep = CTimer::ms_fTimeStep;
    heading -= CPad::NewMouseControllerState.x * TURN + pad.LookAroundLeftRight() * STICK_TURN * timeStep;
    pitch += CPad::NewMouseControllerState.y * TURN + pad.LookAroundUpDown() * STICK_TURN * timeStep; // up is positive
    pitch = std::clamp(pitch, -STEEPEST, STEEPEST);

    pad.SetEnabled(PLAYERCONTROL_FLYING);
    const CVector forward(-std::sin(heading) * std::cos(pitch), std::cos(heading) * std::cos(pitch), std::sin(pitch));
    const CVector right(std::cos(heading), std::sin(heading), 0.0f);
    const float step = SPEED * timeStep * (pad.GetSprint() ? FAST : 1.0f);
    position += forward * (-pad.GetPedWalkUpDown() / 127.0f * step);
    position += right * (pad.GetPedWalkLeftRight() / 127.0f * step);
    position.z += ((pad.NewState.Square != 0) - (pad.NewState.LeftShock != 0)) * step;
    if(FindPlayerPed())
        pad.SetDisabled(PLAYERCONTROL_FLYING); // he stays where he is
}

void CFlyCamera::Process(CCam &cam) {
    if(!FindPlayerPed())
        steer();
    if(flightSpeed > 0.0f)
        flyOn();
    cam.Source = position;
    cam.Front = CVector(-std::sin(heading) * std::cos(pitch), std::cos(heading) * std::cos(pitch), std::sin(pitch));
    cam.Up = CrossProduct(CVector(std::cos(heading), std::sin(heading), 0.0f), cam.Front);
    cam.FOV = 70.0f;
}
