#include "renderer/effects/MotionBlurStreaks.h"

#include "core/debug/CallRecord.h"
#include "core/game/Timer.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/RenderBuffer.h"
#include "rw/RwHelper.h"

#include <algorithm>

static const uint32_t EDGE_MS = 33, LIFE = (CMotionBlurStreaks::MAX_EDGES - 1) * EDGE_MS;

static struct Streak {
    uint64_t id;
    CRGBA colour;
    int numEdges;                                                                       // 0: unused
    CVector starts[CMotionBlurStreaks::MAX_EDGES], ends[CMotionBlurStreaks::MAX_EDGES]; // the newest first
    uint32_t times[CMotionBlurStreaks::MAX_EDGES];                                      // ms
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
    // The newest edge moves along until it is far enough in time from the one before.
    if(streak->numEdges < 2 || streak->times[0] - streak->times[1] >= EDGE_MS) {
        streak->numEdges = std::min(streak->numEdges + 1, MAX_EDGES);
        const auto makeRoom = [](auto &values) {
            std::copy_backward(values, values + MAX_EDGES - 1, values + MAX_EDGES);
        };
        makeRoom(streak->starts);
        makeRoom(streak->ends);
        makeRoom(streak->times);
    }
    streak->starts[0] = start;
    streak->ends[0] = end;
    streak->times[0] = Now();
}

void CMotionBlurStreaks::Render() {
    PushRendergroup("CMotionBlurStreaks::Render");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::SetTexture(nullptr);
    RenderBuffer::ClearRenderBuffer();
    for(Streak &streak : streaks) {
        if(streak.times[0] < CTimer::m_snPreviousTimeInMilliseconds)
            streak.numEdges = 0;
        const auto colourAt = [&](int edge) {
            const CRGBA &c = streak.colour;
            const uint32_t age = std::min(Now() - streak.times[edge], LIFE);
            return CRGBA(c.r, c.g, c.b, static_cast<uint8_t>(c.a * (LIFE - age) / (LIFE + EDGE_MS)));
        };
        for(int i = 1; i < streak.numEdges; i++)
            RenderBuffer::StoreQuad({ streak.starts[i - 1], streak.ends[i - 1], streak.ends[i], streak.starts[i] },
                                    { colourAt(i - 1), colourAt(i - 1), colourAt(i), colourAt(i) });
    }
    RenderBuffer::RenderStuffInBuffer();
    PopRendergroup();
}
