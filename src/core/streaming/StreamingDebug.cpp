// What streaming is doing, for those who watch.

#include "core/debug/Debug.h"
#include "core/debug/DebugPicture.h"
#include "core/streaming/Streaming.h"
#include "extras/debugmenu/debugmenu.h"

#include <cstdio>

static bool showStreaming;
static bool showVehicles;
static bool printBuffers;

void CStreaming::InitDebug() {
    static bool isDone;
    if(isDone)
        return;
    isDone = true;
    DebugMenuAddVarBool("Debug", "Streaming Debug", &showStreaming, nullptr);
    DebugMenuAddVarBool("Debug", "Streaming Vehicle Debug", &showVehicles, nullptr);
    DebugMenuAddVarBool("Debug", "Printf Streaming Buffer contents", &printBuffers, nullptr);
}

void CStreaming::GetSummary(char *text, size_t size) {
    int numLoaded = 0;
    for(const CStreamingInfo &info : ms_aInfoForModel)
        numLoaded += info.IsLoaded() && info.m_size != 0;
    snprintf(text, size, "%d files, %.1f of %.1f MB, %d requested", numLoaded, ms_memoryUsed / 1048576.0,
             ms_memoryAvailable / 1048576.0, ms_numModelsRequested);
}

void CStreaming::DrawDebug() {
    const int FIRST_LINE = 20; // below the last lines of text
    const int SECOND_COLUMN = 50;
    if(showStreaming) {
        char text[CDebug::TEXT_LINE_LENGTH];
        GetSummary(text, sizeof(text));
        CDebug::PrintAt(text, 1, FIRST_LINE);
        snprintf(text, sizeof(text), "%.1f ms textures, %.1f ms models", timeProcessingTXD, timeProcessingDFF);
        CDebug::PrintAt(text, 1, FIRST_LINE + 1);
    }
    int y = FIRST_LINE;
    for(const int id : ms_vehiclesLoaded)
        if(showVehicles && id != -1)
            CDebug::PrintAt(GetObjectName(id), SECOND_COLUMN, y++);
}

void CStreaming::PrintBuffer(int number) {
    const CStreamingChannel &channel = ms_channel[number];
    for(int i = 0; i < FILES_PER_READ && printBuffers; i++)
        if(channel.streamIds[i] != -1)
            kx7_debug("[DBG]: buffer %d, sector %d: %s\n", number, channel.offsets[i],
                      GetObjectName(channel.streamIds[i]));
}
