// What a player's hands do to the bike.

#include "vehicles/bikes/BikeFrame.h"

#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "vehicles/base/Steering.h"

#include <algorithm>
#include <cmath>

void CBike::ProcessControlInputs(uint8_t padNumber) {
    CPad &pad = *CPad::GetPad(padNumber);
    bIsHandbrakeOn = pad.GetExitVehicle() || pad.GetHandBrake() != 0;
    m_fSteerInput = SteerByHand(pad, m_fSteerInput);
    // The right stick of a controller turns the free camera: who looks up does not lean back.
    const bool turnsCamera = CCamera::bFreeCam && CPad::IsAffectedByController;
    const int push = (turnsCamera ? 0 : pad.GetCarGunUpDown()) - pad.GetSteeringUpDown();
    const float stick = static_cast<float>(push) / 128.0f;
    const float follow = 1.0f - std::pow(0.8f, CTimer::ms_fTimeStep);
    m_leanInput = std::clamp(m_leanInput + (std::clamp(stick, -1.0f, 1.0f) - m_leanInput) * follow, -1.0f, 1.0f);
    if(ProcessPedals(pad.GetAccelerate(), pad.GetBrake()))
        m_doingBurnout = 1;
    m_fSteerAngle = DegToRad(pHandling->m_fSteeringLock) * m_fSteerInput * std::abs(m_fSteerInput);
    if(bErraticSteering)
        SteerErratically();
    if(pad.ArePlayerControlsDisabled())
        StopAtOnce();
}

// The bike has a will of its own, and changes it by the clock.
void CBike::SteerErratically() {
    const uint32_t now = Now();
    const auto bit = [now](int number) { return (now >> number & 1) != 0; };
    if(!(bit(12) && bit(13)))
        m_fGasPedal = 1.0f;
    if((9 - static_cast<int>(now >> 10 & 63)) & 12)
        m_fBrakePedal = 0.0f;
    bIsHandbrakeOn = false;
    m_fSteerAngle += bit(11) ? 0.08f : -0.03f;
}
