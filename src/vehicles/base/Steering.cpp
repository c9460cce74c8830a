// A player's hands: a stick that they follow, or a mouse that moves them.

#include "vehicles/base/Steering.h"

#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

// The hands follow the stick by a third in a frame of 1/30 s.
static float FollowStick(float input, float stick) {
    return input + (stick - input) * CTimer::GetTunedShare(1.0f / 3.0f);
}

static float MoveHands(CPad &pad, float input) {
    static bool wasMouse; // what steered last
    const float stick = -pad.GetSteeringLeftRight() / 128.0f;
    if(!TheCamera.m_bUseMouse3rdPerson || CVehicle::m_bDisableMouseSteering) {
        wasMouse = false;
        return FollowStick(input, stick);
    }
    const float PER_PIXEL = -0.0035f, NEARLY_STRAIGHT = 0.35f, RETURN = 0.975f;
    const float mouse = pad.ArePlayerControlsDisabled() ? 0.0f : CPad::NewMouseControllerState.x;
    if(mouse != 0.0f) {
        wasMouse = true;
        input += mouse * PER_PIXEL;
        return std::abs(input) < NEARLY_STRAIGHT ? input * std::pow(RETURN, CTimer::ms_fTimeStep) : input;
    }
    if(stick == 0.0f && wasMouse)
        return input;
    wasMouse = false;
    return FollowStick(input, stick);
}

float SteerByHand(CPad &pad, float input) { return std::clamp(MoveHands(pad, input), -1.0f, 1.0f); }
