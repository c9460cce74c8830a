#include "renderer/moving/Antennas.h"

#include "core/camera/Camera.h"
#include "core/debug/CallRecord.h"
#include "core/game/Timer.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"
#include "rw/RwHelper.h"

#include <algorithm>
#include <cmath>

static struct Antenna {
    uint64_t id;
    bool isUsed;
    bool isRegistered; // since the last update
    CVector base, direction;
    float length;
    CVector tip, speed; // m, m a time step
} antennas[CAntennas::MAX_ANTENNAS];

void CAntennas::RegisterOne(uint64_t id, CVector direction, CVector base, float length) {
    EffectCalls.Add("CAntennas::RegisterOne", 0, length, base);
    Antenna *const last = antennas + MAX_ANTENNAS;
    Antenna *antenna = std::find_if(antennas, last, [id](const Antenna &a) { return a.isUsed && a.id == id; });
    if(antenna == last) {
        antenna = std::find_if(antennas, last, [](const Antenna &a) { return !a.isUsed; });
        if(antenna == last)
            return;
        antenna->tip = base + direction * length;
        antenna->speed = ZERO_VECTOR;
    }
    antenna->id = id;
    antenna->isUsed = antenna->isRegistered = true;
    antenna->base = base;
    antenna->direction = direction;
    antenna->length = length;
}

void CAntennas::Update() {
    static const float STIFFNESS = 0.25f, DAMPING = 0.8f;    // in a time step
    const float step = std::min(CTimer::ms_fTimeStep, 2.0f); // a long one would throw the tip beyond its rest
    for(Antenna &antenna : antennas) {
        antenna.isUsed = antenna.isUsed && antenna.isRegistered;
        antenna.isRegistered = false;
        if(!antenna.isUsed)
            continue;
        const CVector rest = antenna.base + antenna.direction * antenna.length;
        antenna.speed = (antenna.speed + (rest - antenna.tip) * (STIFFNESS * step)) * std::pow(DAMPING, step);
        CVector whip = antenna.tip + antenna.speed * step - antenna.base;
        whip.Normalise(); // it bends and never grows
        antenna.tip = antenna.base + whip * antenna.length;
    }
}

void CAntennas::Render() {
    static const float HALF_WIDTH = 0.006f; // m
    static const CRGBA colour(40, 40, 42);
    PushRendergroup("CAntennas::Render");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::SetTexture(nullptr);
    RenderBuffer::ClearRenderBuffer();
    const CVector across = TheCamera.GetRight() * HALF_WIDTH;
    for(const Antenna &antenna : antennas) {
        if(!antenna.isUsed)
            continue;
        const CVector middle = antenna.base + antenna.direction * (antenna.length * 0.5f); // straight up to here
        RenderBuffer::StoreQuad({ antenna.base - across, antenna.base + across, middle + across, middle - across },
                                colour);
        RenderBuffer::StoreQuad({ middle - across, middle + across, antenna.tip + across, antenna.tip - across },
                                colour);
    }
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}
