#include "vehicles/base/Transmission.h"

#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "vehicles/base/HandlingMgr.h"

#include <algorithm>
#include <array>
#include <cmath>

void cTransmission::InitGearRatios() {
    std::fill(std::begin(m_gears), std::end(m_gears), Gear{});
    const int numGears = std::min<int>(m_numGears, NUM_GEARS - 1);
    for(int i = 1; i <= numGears; i++) {
        const float slowest = m_gears[i - 1].m_fMaxVelocity; // 0 for the first gear: reverse is filled in afterwards
        const float fastest = static_cast<float>(i) / numGears * m_fMaxVelocity;
        m_gears[i].m_fMaxVelocity = fastest;
        m_gears[i].m_fChangeUpVelocity = m_fMaxVelocity;
        if(i < numGears) {
            m_gears[i].m_fChangeUpVelocity = slowest + (fastest - slowest) * 0.6667f;
            m_gears[i + 1].m_fChangeDownVelocity = slowest + (fastest - slowest) * 0.42f;
        }
    }
    m_gears[1].m_fChangeDownVelocity = -0.01f;
    m_gears[0] = { m_fMaxReverseVelocity, -0.01f, m_fMaxReverseVelocity };
}

void cTransmission::CalculateGearForSimpleCar(float speed, uint8_t &gear) {
    m_fCurVelocity = speed;
    gear = std::min(gear, m_numGears);
    if(speed > m_gears[gear].m_fChangeUpVelocity) {
        if(gear < m_numGears)
            gear++;
    } else if(speed < m_gears[gear].m_fChangeDownVelocity && gear != 0)
        gear--;
}

float cTransmission::CalculateDriveAcceleration(const float &gasPedal, uint8_t &gear, float &, const float &speed,
                                                bool boost) {
    if(speed < m_fMaxReverseVelocity || speed > m_fMaxVelocity)
        return 0.0f;
    m_fCurVelocity = speed;
    if(!kx7_check(gear <= m_numGears, "gear <= nNumberOfGears", __FILE__, __LINE__, __func__))
        gear = m_numGears;

    const uint8_t gearBefore = gear;
    while(speed > m_gears[gear].m_fChangeUpVelocity && gear < m_numGears && (gear != 0 || gasPedal > 0.0f))
        gear++;
    while(gear > 0 && speed < m_gears[gear].m_fChangeDownVelocity && (gear > 1 || gasPedal < 0.0f))
        gear--;

    float pull, low;
    if(gear == 0) {
        pull = -1.0f;
        low = m_transmissionFlags & HANDLING_STRONG_LOW_GEARS ? 2.0f : 1.0f;
    } else {
        const bool isTopGear = gear == m_numGears;
        pull = isTopGear && m_numGears > 1 ? 1.0f : 4.0f;
        low = 1.0f;
        if(gear == 1 && (m_transmissionFlags & HANDLING_STRONG_FIRST_GEAR))
            low = 2.0f;
        else if(m_transmissionFlags & HANDLING_STRONG_LOW_GEARS)
            low = gear == 1 ? 1.6f : gear == 2 ? 1.3f : 1.0f;
        if(m_numGears == 1)
            pull = low = 1.0f;
    }
    const float factor = boost && gear == gearBefore ? 1.2f : 1.0f;
    const float fastest = factor * m_gears[gear].m_fMaxVelocity;
    if(std::abs(speed) >= std::abs(fastest))
        return 0.0f;
    const float top = pull * fastest;
    return CTimer::ms_fTimeStep * gasPedal * ((top - speed) * low * m_fEngineAcceleration / std::abs(top));
}
