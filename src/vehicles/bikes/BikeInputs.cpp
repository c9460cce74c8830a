// What a player's hands do to the bike.

#include "vehicles/bikes/BikeFrame.h"

#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Steering.h"

#include <algorithm>
#include <cmath>

void CBike::ProcessControlInputs(uint8_t padNumber) {
    CPad &pad = *CPad::GetPad(padNumber);
    bIsHandbrakeOn = pad.GetExitVehicle() || pad.GetHandBrake() != 0;
    m_fSteerInput = SteerByHand(pad, m_fSteerInput);
    const float stick = static_cast<float>(pad.GetCarGunUpDown() - pad.GetSteeringUpDown()) / 128.0f;
    const float follow = 1.0f - std::pow(0.8f, CTimer::ms_fTimeStep);
    m_leanInput = std::clamp(m_leanInput + (std::clamp(stick, -1.0f, 1.0f) - m_leanInput) * follow, -1.0f, 1.0f);
    ProcessPedals(pad.GetAccelerate(), pad.GetBrake());
    m_fSteerAngle = DegToRad(pHandling->m_fSteeringLock) * m_fSteerInput * std::abs(m_fSteerInput);
    if(bErraticSteering)
        SteerErratically();
    if(!pad.ArePlayerControlsDisabled())
        return;

    // Whoever took the controls away wants the bike to stop.
    const float FASTEST = 0.28f; // m in a step: 50 km/h
    HoldStill(1.0f);
    if(CPlayerPed *player = FindPlayerPed())
        player->KeepAreaAroundPlayerClear();
    const float speed = m_vecMoveSpeed.Magnitude();
    if(speed > FASTEST)
        m_vecMoveSpeed *= FASTEST / speed;
}

// One pedal drives forwards and the other backwards; against the motion, both brake.
void CBike::ProcessPedals(int accelerate, int brake) {
    const float STANDS = 0.01f; // m in a step: 0.5 m/s
    const int HALF_DOWN = 151;
    const float wish = static_cast<float>(accelerate - brake) / 255.0f;
    const float speed = DotProduct(m_vecMoveSpeed, GetForward());
    m_fGasPedal = wish;
    m_fBrakePedal = 0.0f;
    if(std::abs(speed) < STANDS) {
        if(accelerate >= HALF_DOWN && brake >= HALF_DOWN) { // the wheel spins on the spot
            m_fGasPedal = static_cast<float>(accelerate) / 255.0f;
            m_fBrakePedal = static_cast<float>(brake) / 255.0f;
            m_doingBurnout = 1;
        }
    } else if(speed * wish < 0.0f) {
        m_fGasPedal = 0.0f;
        m_fBrakePedal = std::abs(wish);
    }
}

// The bike has a will of its own, and changes it by the clock.
void CBike::SteerErratically() {
    const uint32_t now = CTimer::m_snTimeInMilliseconds;
    const auto bit = [now](int number) { return (now >> number & 1) != 0; };
    if(!(bit(12) && bit(13)))
        m_fGasPedal = 1.0f;
    if((9 - static_cast<int>(now >> 10 & 63)) & 12)
        m_fBrakePedal = 0.0f;
    bIsHandbrakeOn = false;
    m_fSteerAngle += bit(11) ? 0.08f : -0.03f;
}
