#include "core/game/Profile.h"

#include "core/debug/Debug.h"
#include "skel/RsGlobal.h"

#include <algorithm>
#include <cstring>

CProfile::Phase CProfile::ms_phases[MAX_PHASES];
int CProfile::ms_numPhases;
int CProfile::ms_depth;
uint32_t CProfile::ms_numFrames;

CProfile::Phase &CProfile::FindPhase(const char *name) {
    for(int i = 0; i < ms_numPhases; i++)
        if(strcmp(ms_phases[i].name, name) == 0)
            return ms_phases[i];
    if(!KX7_CHECK(ms_numPhases < MAX_PHASES))
        return ms_phases[MAX_PHASES - 1]; // the rest shares the last line
    Phase &phase = ms_phases[ms_numPhases++];
    phase = {};
    phase.name = name;
    phase.depth = ms_depth;
    return phase;
}

void CProfile::Enter(Phase &phase) {
    ms_depth++;
    phase.calls++;
    if(phase.running++ == 0)
        phase.startTime = RsTimer();
}

void CProfile::Leave(Phase &phase) {
    ms_depth--;
    if(--phase.running == 0)
        phase.frameTime += RsTimer() - phase.startTime;
}

void CProfile::EndFrame() {
    for(int i = 0; i < ms_numPhases; i++) {
        Phase &phase = ms_phases[i];
        phase.lastFrame = phase.frameTime;
        phase.totalTime += phase.frameTime;
        phase.worstFrame = std::max(phase.worstFrame, phase.frameTime);
        phase.frameTime = 0.0;
    }
    ms_numFrames++;
}

void CProfile::Reset() {
    for(int i = 0; i < ms_numPhases; i++) {
        Phase &phase = ms_phases[i];
        phase.calls = 0;
        phase.frameTime = phase.lastFrame = phase.totalTime = phase.worstFrame = 0.0;
    }
    ms_numFrames = 0;
}

void CProfile::Print(FILE *file) {
    const double frames = std::max(ms_numFrames, 1u);
    fprintf(file, "%-32s %9s %9s %9s\n", "phase", "mean ms", "worst ms", "calls");
    for(int i = 0; i < ms_numPhases; i++) {
        const Phase &phase = ms_phases[i];
        fprintf(file, "%*s%-*s %9.3f %9.3f %9.1f\n", phase.depth * 2, "", std::max(32 - phase.depth * 2, 1), phase.name,
                phase.totalTime / frames, phase.worstFrame, phase.calls / frames);
    }
}
