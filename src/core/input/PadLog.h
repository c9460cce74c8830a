#pragma once

// What pad 0 holds and what it answers, a line on standard output for each frame in which that changes. Debug menu:
// "Debug|Log the pad".
class CPadLog {
public:
    static void Initialise(); // adds it to the debug menu
    static void Process();    // once a frame, behind CPad::UpdatePads()
    static bool ms_bOn;
};
