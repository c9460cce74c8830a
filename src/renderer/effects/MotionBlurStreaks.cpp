#include "renderer/effects/MotionBlurStreaks.h"

#include "core/debug/CallRecord.h"
#include "core/game/Timer.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"
#include "rw/RwHelper.h"

#include <algorithm>

static struct Streak {
    uint64_t id;
    CRGBA colour;
    int numEdges;                                                                       // 0: unused
    CVector starts[CMotionBlurStreaks::MAX_EDGES], ends[CMotionBlurStreaks::MAX_EDGES]; // the newest first
    uint32_t lastFrame;
} streaks[CMotionBlurStreaks::MAX_STREAKS];

void CMotionBlurStreaks::RegisterStreak(uint64_t id, uint8_t red, uint8_t green, uint8_t blue, CVector start,
                                        CVector end) {
    EffectCalls.Add("CMotionBlurStreaks::RegisterStreak", 0, 0.0f, start);
    Streak *const last = streaks + MAX_STREAKS;
    Streak *streak = std::find_if(streaks, last, [id](const Streak &s) { return s.numEdges > 0 && s.id == id; });
    if(streak == last) {
        streak = std::find_if(streaks, last, [](const Streak &s) { return s.numEdges == 0; });
        if(streak == last)
            return;
        *streak = {};
    }
    streak->id = id;
    streak->colour = CRGBA(red, green, blue, 160);
    streak->lastFrame = CTimer::m_FrameCounter;
    streak->numEdges = std::min(streak->numEdges + 1, MAX_EDGES);
    std::copy_backward(streak->starts, streak->starts + MAX_EDGES - 1, streak->starts + MAX_EDGES);
    std::copy_backward(streak->ends, streak->ends + MAX_EDGES - 1, streak->ends + MAX_EDGES);
    streak->starts[0] = start;
    streak->ends[0] = end;
}

void CMotionBlurStreaks::Render() {
    PushRendergroup("CMotionBlurStreaks::Render");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::SetTexture(nullptr);
    RenderBuffer::ClearRenderBuffer();
    for(Streak &streak : streaks) {
        if(CTimer::m_FrameCounter - streak.lastFrame > 1)
            streak.numEdges = 0;
        const auto colourAt = [&](int edge) {
            const CRGBA &c = streak.colour;
            return CRGBA(c.r, c.g, c.b, static_cast<uint8_t>(c.a * (MAX_EDGES - 1 - edge) / MAX_EDGES));
        };
        for(int i = 1; i < streak.numEdges; i++)
            RenderBuffer::StoreQuad({ streak.starts[i - 1], streak.ends[i - 1], streak.ends[i], streak.starts[i] },
                                    { colourAt(i - 1), colourAt(i - 1), colourAt(i), colourAt(i) });
    }
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}
