#include "collision/SurfaceTable.h"

#include "collision/ColPoint.h"
#include "core/debug/Debug.h"
#include "core/files/FileMgr.h"
#include "core/files/SharedBuffers.h"

#include <array>
#include <cstdlib>
#include <cstring>

float CSurfaceTable::ms_aAdhesiveLimitTable[NUM_ADHESION_GROUPS][NUM_ADHESION_GROUPS];

struct SurfaceInfo {
    uint8_t adhesionGroup;
    float wetEffect; // what fully wet roads add to the grip
    bool isSoftLanding;
};

static const float SLIPPERY = -0.4f, DAMP = -0.25f, FIRMER = 0.5f;
static const SurfaceInfo surfaceInfo[] = {
    { ADHESIVE_ROAD, DAMP, false },       // 0
    { ADHESIVE_ROAD, DAMP, false },       // tarmac
    { ADHESIVE_LOOSE, SLIPPERY, true },   // grass
    { ADHESIVE_LOOSE, 0.0f, false },      // gravel
    { ADHESIVE_HARD, DAMP, false },       // dirt
    { ADHESIVE_ROAD, DAMP, false },       // 5, pavement
    { ADHESIVE_HARD, SLIPPERY, false },   //
    { ADHESIVE_HARD, SLIPPERY, false },   // glass
    { ADHESIVE_HARD, DAMP, false },       //
    { ADHESIVE_HARD, SLIPPERY, false },   //
    { ADHESIVE_HARD, SLIPPERY, false },   // 10, car panel
    { ADHESIVE_HARD, SLIPPERY, false },   //
    { ADHESIVE_HARD, SLIPPERY, false },   //
    { ADHESIVE_HARD, SLIPPERY, false },   //
    { ADHESIVE_HARD, SLIPPERY, false },   //
    { ADHESIVE_HARD, SLIPPERY, false },   // 15
    { ADHESIVE_HARD, SLIPPERY, false },   //
    { ADHESIVE_RUBBER, SLIPPERY, false }, // ped
    { ADHESIVE_SAND, FIRMER, true },      // sand
    { ADHESIVE_WATER, 0.0f, false },      // water
    { ADHESIVE_ROAD, DAMP, false },       // 20
    { ADHESIVE_ROAD, DAMP, false },       //
    { ADHESIVE_ROAD, DAMP, false },       //
    { ADHESIVE_RUBBER, SLIPPERY, false }, // tyre
    { ADHESIVE_HARD, SLIPPERY, false },   //
    { ADHESIVE_LOOSE, DAMP, false },      // 25
    { ADHESIVE_LOOSE, SLIPPERY, false },  // steep
    { ADHESIVE_HARD, SLIPPERY, false },   //
    { ADHESIVE_HARD, SLIPPERY, false },   //
    { ADHESIVE_RUBBER, SLIPPERY, false }, // loose wheel
    { ADHESIVE_LOOSE, DAMP, false },      // 30
    { ADHESIVE_HARD, DAMP, false },       //
    { ADHESIVE_HARD, SLIPPERY, false },   //
    { ADHESIVE_SAND, FIRMER, true },      // beach
    { ADHESIVE_ROAD, DAMP, false },       // 34, fine sand
};
static_assert(std::size(surfaceInfo) == NUM_SURFACES, "one row for each surface");

// A number that is none of ours behaves like a dry road.
static const SurfaceInfo unknownSurface = { ADHESIVE_ROAD, 0.0f, false };

static const SurfaceInfo &InfoOf(uint8_t surface) {
    return surface < NUM_SURFACES ? surfaceInfo[surface] : unknownSurface;
}

int CSurfaceTable::GetAdhesionGroup(uint8_t surface) { return InfoOf(surface).adhesionGroup; }

float CSurfaceTable::GetAdhesiveLimit(const CColPoint &point) {
    return ms_aAdhesiveLimitTable[GetAdhesionGroup(point.surfaceB)][GetAdhesionGroup(point.surfaceA)];
}

float CSurfaceTable::GetWetMultiplier(uint8_t surface, float wetness) {
    return 1.0f + InfoOf(surface).wetEffect * wetness;
}

bool CSurfaceTable::IsSoftLanding(uint8_t surface) { return InfoOf(surface).isSoftLanding; }

// Row k is a word and k + 1 numbers: the limits of group k against groups 0 to k. A "-" stands for 0, and a ";" before
// a row starts a comment. A row that is too short leaves zeros.
void CSurfaceTable::Initialise(const char *fileName) {
    memset(ms_aAdhesiveLimitTable, 0, sizeof(ms_aAdhesiveLimitTable));
    CFileMgr::SetDir("");
    const char *text = reinterpret_cast<char *>(work_buff);
    if(CFileMgr::LoadFile(fileName, work_buff, sizeof(work_buff)) < 0) {
        kx7_debug("[DBG]: %s is missing: nothing grips\n", fileName);
        return;
    }

    const char *const BLANKS = " \t,";
    const char *const ENDS = " \t,\r\n";
    for(int row = 0; row < NUM_ADHESION_GROUPS; row++) {
        text += strspn(text, " \t\r\n");
        while(*text == ';') {
            text += strcspn(text, "\n");
            text += strspn(text, " \t\r\n");
        }
        text += strcspn(text, ENDS); // the name of the group
        for(int column = 0; column <= row; column++) {
            text += strspn(text, BLANKS);
            const size_t length = strcspn(text, ENDS);
            if(length > 0) // strtof() would go on into the next line
                ms_aAdhesiveLimitTable[row][column] = ms_aAdhesiveLimitTable[column][row] = strtof(text, nullptr);
            text += length;
        }
    }
}
