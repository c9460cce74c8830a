// What the springs and tyres of cars and bikes have in common.

#include "collision/ColModel.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "vehicles/base/DamageManager.h"
#include "vehicles/base/SprungVehicle.h"

#include <algorithm>
#include <cmath>

// What they do lasts 1/30 s: pulls that changed sides sooner would cancel each other out, and the rims would rattle
// faster.
void CSprungVehicle::TurnFlatTyres(float speed) {
    if(!HasFlatTyre() || CTimer::GetEffectFrames() == 0)
        return;
    const int range = static_cast<int>(40.0f * speed) + 98;
    for(auto &tyre : m_flatTyres) {
        tyre.pull = CGeneral::GetRandomNumberInRange(-1.0f, 1.0f);
        tyre.isOnRim = CGeneral::GetRandomNumberInRange(0, range) <= 99;
    }
}

// The collision pass tells where the line of a spring met the ground; the spring is shorter than its line by the wheel.
bool CSprungVehicle::TakeSpringRatio(int spring, int wheel, int wheelStatus) {
    float &ratio = m_suspensionRatio[spring];
    const float length = m_suspensionLineLength[spring], travel = m_suspensionTravel[spring];
    if(wheelStatus == WHEEL_STATUS_MISSING || ratio >= 1.0f || travel <= 0.0f) {
        ratio = 1.0f;
        return false;
    }
    const float start = (length - travel) / length;
    ratio = (ratio - start) / (1.0f - start);
    if(wheelStatus == WHEEL_STATUS_BURST && m_flatTyres[wheel].isOnRim)
        SinkIn(spring, 0.3f);
    return true;
}

void CSprungVehicle::SinkIn(int spring, float depth) {
    const float travel = m_suspensionTravel[spring], wheel = m_suspensionLineLength[spring] - travel;
    m_suspensionRatio[spring] = std::min(m_suspensionRatio[spring] + depth * wheel / travel, 1.0f);
}

void CSprungVehicle::FindSpringPoints(SpringFrame &frame) const {
    for(int i = 0; i < NUM_SPRINGS; i++) {
        const CColLine &line = frame.model->lines[i];
        frame.springDir[i] = Multiply3x3(GetMatrix(), line.p1 - line.p0);
        frame.springDir[i].Normalise();
        const bool isDown = m_suspensionRatio[i] < 1.0f;
        frame.springPoint[i] = isDown ? m_wheelColPoints[i].point - GetPosition() : Multiply3x3(GetMatrix(), line.p1);
        const CPhysical *ground = m_wheelGroundPhysical[i];
        frame.groundSpeed[i] = ground ? ground->GetSpeed(m_wheelGroundOffset[i]) : ZERO_VECTOR;
    }
}

// Along the ground's normal: along the spring, a bike on its rear wheel would brake itself.
void CSprungVehicle::FindContactSpeeds(SpringFrame &frame) const {
    const float FLAT = 0.35f; // upward part of the normal of what one can stand on
    for(int i = 0; i < NUM_SPRINGS; i++) {
        frame.contactSpeed[i] = GetSpeed(frame.springPoint[i]) - frame.groundSpeed[i];
        if(m_suspensionRatio[i] < 1.0f && m_wheelColPoints[i].normal.z > FLAT)
            frame.springDir[i] = -m_wheelColPoints[i].normal;
    }
}

void CSprungVehicle::DampSprings(SpringFrame &frame) {
    FindContactSpeeds(frame);
    for(int i = 0; i < NUM_SPRINGS; i++)
        if(m_suspensionRatio[i] < 0.99999f)
            ApplySpringDampening(pHandling->m_fSuspensionDamping, frame.springDir[i], frame.springPoint[i],
                                 frame.contactSpeed[i]);
    FindContactSpeeds(frame);
    std::ranges::fill(m_wheelGroundPhysical, nullptr);
}

// Traffic of some models brakes and grips with all wheels alike.
float CSprungVehicle::GetShareOfAxle(float bias, bool isFront) const {
    const bool isPlayers = m_entityStatus == STATUS_PLAYER || m_entityStatus == STATUS_REMOTE_CONTROLLED;
    if(!isPlayers && (pHandling->m_flags & HANDLING_EVEN_AXLES_FOR_AI))
        return 1.0f;
    return isFront ? 2.0f * bias : 2.0f - 2.0f * bias;
}

// Off the ground a driven wheel races, up to a limit, and the others run down.
void CSprungVehicle::SpinFreeWheel(float engine, float &speed, float &rotation) {
    const float frames = CTimer::GetTunedFrames(), FASTEST = 2.0f; // radians a frame
    if(engine == 0.0f)
        speed *= std::pow(0.95f, frames);
    else if(engine > 0.0f)
        speed = speed > -FASTEST ? std::max(speed - 0.2f * frames, -FASTEST) : speed;
    else
        speed = speed < FASTEST ? std::min(speed + 0.1f * frames, FASTEST) : speed;
    rotation += speed * frames;
}

// Tyres that spin on the spot get warm and grip better afterwards.
void CSprungVehicle::UpdateTractionBoost(bool isWarming) {
    if(isWarming)
        m_tractionBoost = std::min(m_tractionBoost + 0.001f * CTimer::ms_fTimeStep, 3.0f);
    else
        m_tractionBoost = 1.0f + (m_tractionBoost - 1.0f) * std::pow(0.995f, CTimer::ms_fTimeStep);
}
