/*
 * Reads the ped statistics from a text file into a table and finds a record's number by its name.
 * All records live in one block, and the pointer table only points into it, so entry 0 stands for
 * the whole allocation. Initialise sets up the pointers before LoadPedStats writes through them,
 * and Shutdown frees the block and clears them all.
 */
#include "peds/kinds/PedStats.h"

#include "core/debug/Debug.h"
#include "core/files/FileMgr.h"
#include "core/files/SharedBuffers.h"
#include "core/files/TextWalk.h"

#include <cstdio>
#include <cstring>

CPedStats *CPedStats::ms_apPedStats[NUM_PED_STATS];

void CPedStats::Initialise() {
    kx7_debug("[DBG]: Initialising CPedStats...\n");
    // Frees the block of an earlier run; on the first run the pointer is null and this does
    // nothing.
    delete[] ms_apPedStats[0];
    CPedStats *stats = new CPedStats[NUM_PED_STATS];
    for(int i = 0; i < NUM_PED_STATS; i++)
        ms_apPedStats[i] = &stats[i];
    kx7_debug("[DBG]: Loading pedstats data...\n");
    LoadPedStats();
    kx7_debug("[DBG]: CPedStats ready\n");
}

void CPedStats::Shutdown() {
    kx7_debug("[DBG]: Shutting down CPedStats...\n");
    delete[] ms_apPedStats[0];
    for(CPedStats *&stats : ms_apPedStats)
        stats = nullptr;
    kx7_debug("[DBG]: CPedStats shut down\n");
}

// Line n is record n.
void CPedStats::LoadPedStats() {
    CFileMgr::SetDir("DATA");
    const int size = CFileMgr::LoadFile("PEDSTATS.DAT", work_buff, sizeof(work_buff));
    CFileMgr::SetDir("");
    char *text = reinterpret_cast<char *>(work_buff);
    if(size <= 0)
        return;
    for(int i = 0; char *line = TakeDataLine(text); i++) {
        if(!KX7_CHECK(i < NUM_PED_STATS))
            break;
        CPedStats &stats = *ms_apPedStats[i];
        // sscanf needs whole ints, but the fields are narrower. The present values go in first, so
        // that a line which breaks off early leaves the rest unchanged.
        int fear = stats.fear, temper = stats.temper, lawfulness = stats.lawfulness, sexiness = stats.sexiness;
        int flags = stats.flags;
        sscanf(line, "%23s %f %f %d %d %d %d %f %f %d", stats.name, &stats.spareDistance, &stats.headingChangeRate,
               &fear, &temper, &lawfulness, &sexiness, &stats.attackStrength, &stats.defendWeakness, &flags);
        stats.statType = i;
        stats.fear = static_cast<int8_t>(fear);
        stats.temper = static_cast<int8_t>(temper);
        stats.lawfulness = static_cast<int8_t>(lawfulness);
        stats.sexiness = static_cast<int8_t>(sexiness);
        stats.flags = static_cast<uint16_t>(flags);
    }
}

int CPedStats::GetPedStatType(const char *name) {
    for(int i = 0; i < NUM_PED_STATS; i++)
        if(ms_apPedStats[i] && strcmp(ms_apPedStats[i]->name, name) == 0)
            return i;
    // One past the last record means that the name was not found, so callers must test for it
    // before using the result as an index.
    return NUM_PED_STATS;
}
