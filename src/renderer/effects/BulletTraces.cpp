#include "renderer/effects/BulletTraces.h"

#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"
#include "rw/RwHelper.h"

#include <algorithm>

CBulletTrace CBulletTraces::aTraces[NUM_BULLET_TRACES];

void CBulletTraces::Init() {
    for(CBulletTrace &trace : aTraces)
        trace.m_bInUse = false;
}

void CBulletTraces::AddTrace(const CVector &start, const CVector &end) {
    CBulletTrace *const last = aTraces + NUM_BULLET_TRACES;
    CBulletTrace *const trace = std::find_if(aTraces, last, [](const CBulletTrace &t) { return !t.m_bInUse; });
    if(trace != last)
        *trace = { start, end, true };
}

float CBulletTrace::GetLight() const {
    const float SEEN = 1000.0f / 30.0f; // ms
    const float frame = CTimer::ms_fTimeStep * (1000.0f / STEPS_PER_SECOND);
    const float left = SEEN - (m_nSeenSince == 0 ? 0.0f : static_cast<float>(Now() - m_nSeenSince));
    return m_bInUse ? std::clamp(left / std::max(frame, 1.0f), 0.0f, 1.0f) : 0.0f;
}

void CBulletTraces::Render() {
    static const float HALF_WIDTH = 0.012f; // m
    PushRendergroup("CBulletTraces::Render");
    const CEffectStates states(CEffectStates::BLEND_ADD);
    CEffectStates::SetTexture(nullptr);
    RenderBuffer::ClearRenderBuffer();
    for(CBulletTrace &trace : aTraces) {
        const float light = trace.GetLight();
        trace.m_bInUse = light > 0.0f;
        if(!trace.m_bInUse)
            continue;
        const CRGBA dark(255, 230, 170, 0), bright(255, 230, 170, static_cast<uint8_t>(120.0f * light));
        if(trace.m_nSeenSince == 0)
            trace.m_nSeenSince = std::max(Now(), 1u);
        CVector across = CrossProduct(trace.m_vecEnd - trace.m_vecStart, TheCamera.GetPosition() - trace.m_vecStart);
        across.Normalise();
        across *= HALF_WIDTH;
        RenderBuffer::StoreQuad(
            { trace.m_vecStart - across, trace.m_vecStart + across, trace.m_vecEnd + across, trace.m_vecEnd - across },
            { dark, dark, bright, bright });
    }
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}
