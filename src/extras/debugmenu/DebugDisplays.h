#pragma once

// Numbers over the picture for those who look inside the game: each has its switch in the debug menu.
class CDebugDisplays {
public:
    static void Draw(); // once a frame
};

extern bool bDisplayPosn; // and how many frames a second
extern bool bDisplayNumOfAtomicsRendered;
extern bool gbShowTimebars;     // how long each phase of the frame took
extern bool gbPrintMemoryUsage; // memory, and how full the pools are
