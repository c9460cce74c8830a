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

void CBulletTraces::Render() {
    static const float HALF_WIDTH = 0.012f; // m
    static const uint32_t SEEN = 33;        // ms
    PushRendergroup("CBulletTraces::Render");
    const CEffectStates states(CEffectStates::BLEND_ADD);
    CEffectStates::SetTexture(nullptr);
    RenderBuffer::ClearRenderBuffer();
    const CRGBA dark(255, 230, 170, 0), bright(255, 230, 170, 120);
    for(CBulletTrace &trace : aTraces) {
        trace.m_bInUse = trace.m_bInUse && (trace.m_nSeenSince == 0 || Now() - trace.m_nSeenSince < SEEN);
        if(!trace.m_bInUse)
            continue;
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
