/*
 * Writes figures over the picture, by switches that are read afresh on each call of Draw. The
 * tables of phase times and memory stand in a column at the right and grow downwards; single lines
 * at the left grow upwards from the bottom. A row number is handed from one part to the next, so a
 * part that is switched off leaves no hole. Text goes through PrintLine in character cells, while
 * the bars are drawn in pixels worked out from the same cells.
 */
#include "extras/debugmenu/DebugDisplays.h"

#include "core/camera/Camera.h"
#include "core/debug/DebugPicture.h"
#include "core/game/Profile.h"
#include "core/input/Pad.h"
#include "core/menu/Settings.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "core/streaming/Streaming.h"
#include "extras/debugmenu/TweakVars.h"
#include "renderer/hud/Sprite2d.h"
#include "skel/RsGlobal.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <ctime>

#include <malloc.h>
#include <sys/stat.h>

bool gbShowTimebars;
bool gbPrintMemoryUsage;

bool bDisplayPosn;
bool bDisplayNumOfAtomicsRendered;
static bool bDisplayCheatStr;
static CTweakBool tweakDisplayPosn(nullptr, "bDisplayPosn", &bDisplayPosn);
static CTweakBool tweakDisplayAtomics(nullptr, "bDisplayNumOfAtomicsRendered", &bDisplayNumOfAtomicsRendered);
static CTweakBool tweakDisplayCheatStr(nullptr, "bDisplayCheatStr", &bDisplayCheatStr);

static const int CELL_WIDTH = 8, CELL_HEIGHT = 16; // pixels that PrintAt counts in
static const int TABLE_WIDTH = 44;                 // cells; the tables stand at the right, clear of the debug menu

// A screen 1920 pixels wide has 240 cells, so the tables begin at cell 196.
static int TableColumn() { return RsGlobal.width / CELL_WIDTH - TABLE_WIDTH; }

__attribute__((format(printf, 3, 4))) static void PrintLine(int column, int row, const char *format, ...) {
    char text[CDebug::TEXT_LINE_LENGTH];
    va_list arguments;
    va_start(arguments, format);
    // Longer text is cut at the end of the buffer, with its closing zero kept.
    vsnprintf(text, sizeof(text), format, arguments);
    va_end(arguments);
    CDebug::PrintAt(text, column, row);
}

static int ShowTimebars(int row) {
    const float PIXELS_PER_MS = 10.0f, MAX_WIDTH = TABLE_WIDTH * CELL_WIDTH;
    for(int i = 0; i < CProfile::GetNumPhases(); i++) {
        const CProfile::Phase &phase = CProfile::GetPhase(i);
        // A phase that took no time in the last frame gets no row, so the table closes up.
        if(phase.lastFrame <= 0.0)
            continue;
        const float x = float(TableColumn() * CELL_WIDTH), y = float(row * CELL_HEIGHT);
        // Ten pixels a millisecond: 16.7 ms make 167 pixels, and from 35.2 ms on the bar stays at
        // the table's 352.
        const float width = std::min(float(phase.lastFrame) * PIXELS_PER_MS, MAX_WIDTH);
        const CRGBA colour(uint8_t(80 + phase.depth * 50), 200, uint8_t(255 - phase.depth * 50), 160);
        CSprite2d::DrawRect(CRect(x, y + CELL_HEIGHT - 3.0f, x + width, y + 3.0f), colour);
        // Indent and name field add up to 22 cells, which keeps the times in one column as long as
        // the name fits: at depth 2, two blanks and 20 cells.
        PrintLine(TableColumn(), row++, "%*s%-*s%7.2f ms", phase.depth, "", 22 - phase.depth, phase.name,
                  phase.lastFrame);
    }
    return row + 1;
}

template <class T>
static void ShowPool(int row, const char *name, const CPool<T> *pool) {
    // A null pool shows as 0 of 0.
    PrintLine(TableColumn(), row, "%-18s %5d of %5d", name, pool ? pool->GetNoOfUsedSpaces() : 0,
              pool ? pool->GetSize() : 0);
}

static int ShowMemoryUsage(int row) {
    const struct mallinfo2 heap = mallinfo2();
    const double MB = 1048576.0;
    // uordblks leaves out the large blocks that malloc maps on their own; hblkhd adds them.
    PrintLine(TableColumn(), row++, "%-18s %5.0f MB", "in use", double(heap.uordblks + heap.hblkhd) / MB);
    PrintLine(TableColumn(), row++, "%-18s %5.0f of %5.0f MB", "streamed", double(CStreaming::ms_memoryUsed) / MB,
              double(CStreaming::ms_memoryAvailable) / MB);
    ShowPool(row++, "people", CPools::ms_pPedPool);
    ShowPool(row++, "vehicles", CPools::ms_pVehiclePool);
    ShowPool(row++, "buildings", CPools::ms_pBuildingPool);
    ShowPool(row++, "objects", CPools::ms_pObjectPool);
    ShowPool(row++, "dummies", CPools::ms_pDummyPool);
    ShowPool(row++, "places in lists", CPools::ms_pPtrNodePool);
    ShowPool(row++, "sector entries", CPools::ms_pEntryInfoNodePool);
    ShowPool(row++, "collision models", CPools::ms_pColModelPool);
    return row + 1;
}

// The time of the build tells testers apart what they have in hands.
static void ShowVersion(int row) {
    static char built[32];
    struct stat program;
    // The file is asked only until there is an answer; the static buffer keeps it for later
    // frames.
    if(!built[0] && stat("/proc/self/exe", &program) == 0)
        strftime(built, sizeof(built), "%Y-%m-%d %H:%M", localtime(&program.st_mtime));
    PrintLine(2, row, "%s, built %s", RsGlobal.appName, built);
}

// By the real clock, over half a second at a time: a figure that changes with each frame cannot be read.
static float FramesPerSecond() {
    static double start;
    static int numFrames;
    static float result;
    const double now = RsTimer();
    numFrames++;
    if(now - start >= 500.0) {
        // 30 calls in 500 ms give 60, so this counts frames only if it is called once in each.
        result = float(numFrames * 1000.0 / (now - start));
        start = now;
        numFrames = 0;
    }
    return result;
}

void CDebugDisplays::Draw() {
    int row = 2;
    if(gbShowTimebars)
        row = ShowTimebars(row);
    if(gbPrintMemoryUsage)
        ShowMemoryUsage(row);

    row = RsGlobal.height / CELL_HEIGHT - 2; // from the bottom up
    if(gbDrawVersionText)
        ShowVersion(row--);
    if(bDisplayPosn) {
        const CVector position = FindPlayerCoors();
        const CVector &view = TheCamera.GetForward();
        PrintLine(2, row--, "X %8.2f  Y %8.2f  Z %7.2f  looking to %4.0f", position.x, position.y, position.z,
                  view.Heading() * 57.29578f);
        PrintLine(2, row--, "%5.1f frames a second", FramesPerSecond());
    }
    if(bDisplayNumOfAtomicsRendered)
        PrintLine(2, row--, "%u atomics rendered", rw::mtl::drawStatistics.atomics);
    // The precision ends the print at the array's size, so the string needs no closing zero.
    if(bDisplayCheatStr)
        PrintLine(2, row, "%.*s", int(sizeof(CPad::CheatString)), CPad::GetPad(0)->CheatString);
}
