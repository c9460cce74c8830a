#pragma once

#include <cstdint>
#include <cstdio>

// Measures the phases of a frame. One line at the top of a block is all it takes:
//     { PROFILE("streaming"); CStreaming::Update(); }
// The names appear in the record of an unattended run, so "slow" always has an address. The same name in two places is
// one phase; a phase inside another counts in both.
#define PROFILE(name)                                                                                                  \
    static CProfile::Phase &PROFILE_NAME(profilePhase, __LINE__) = CProfile::FindPhase(name);                          \
    CProfile::Scope PROFILE_NAME(profileScope, __LINE__)(PROFILE_NAME(profilePhase, __LINE__))
#define PROFILE_NAME(name, line)  PROFILE_NAME2(name, line)
#define PROFILE_NAME2(name, line) name##line

class CProfile {
public:
    struct Phase {
        const char *name;
        int depth;         // phases around it when it first ran
        int running;       // entered and not left: a phase inside itself counts once
        uint32_t calls;    // since Reset
        double startTime;  // ms
        double frameTime;  // in the frame at hand
        double lastFrame;  // in the last complete one
        double totalTime;  // since Reset
        double worstFrame; // since Reset
    };

    class Scope {
    public:
        explicit Scope(Phase &phase) : m_phase(phase) { Enter(phase); }
        ~Scope() { Leave(m_phase); }
        Scope(const Scope &) = delete;

    private:
        Phase &m_phase;
    };

    static const int MAX_PHASES = 128;

    static Phase &FindPhase(const char *name); // the name must outlive the program's use of it: a literal
    static void EndFrame();                    // once a frame, outside of every phase
    static void Reset();                       // forgets the times, keeps the phases
    static int GetNumPhases() { return ms_numPhases; }
    static const Phase &GetPhase(int i) { return ms_phases[i]; }
    static void Print(FILE *file); // a table: mean and worst ms a frame, calls a frame

private:
    static void Enter(Phase &phase);
    static void Leave(Phase &phase);

    static Phase ms_phases[MAX_PHASES];
    static int ms_numPhases;
    static int ms_depth;
    static uint32_t ms_numFrames;
};
