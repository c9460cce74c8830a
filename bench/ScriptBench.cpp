#include "control/script/Script.h"

#include <benchmark/benchmark.h>

#include <cstring>

// A loop of six simple commands, as most of a mission's waiting is. Items are commands.
static void RunScriptCommands(benchmark::State &state) {
    static const uint8_t loop[] = {
        0x08, 0x00, 0x02, 0x08, 0x00, 0x04, 0x01,                   // ADD_INT_TO_GLOBAL $8 1
        0x0b, 0x00, 0x03, 0x00, 0x00, 0x06, 0x00, 0x00, 0x80, 0x3f, // ADD_FLOAT_TO_LOCAL @0 1.0
        0x18, 0x00, 0x02, 0x08, 0x00, 0x04, 0x00,                   // IS_GLOBAL_INT_GREATER_THAN_INT $8 0
        0x4d, 0x00, 0x01, 0x10, 0x00, 0x00, 0x00,                   // GOTO_IF_FALSE 16
        0x5a, 0x00, 0x03, 0x01, 0x00, 0x03, 0x02, 0x00,             // ADD_LOCAL_INT_TO_LOCAL_INT @1 @2
        0x02, 0x00, 0x01, 0x10, 0x00, 0x00, 0x00,                   // GOTO 16
    };
    CTheScripts::Init();
    CTheScripts::ScriptSpace[3] = 16; // two globals, then the loop
    memcpy(CTheScripts::ScriptSpace + 16, loop, sizeof(loop));
    CTheScripts::MainScriptBytes = 16 + sizeof(loop);
    CRunningScript *script = CTheScripts::StartNewScript(16);
    for(auto _ : state)
        for(int i = 0; i < 6000; i++)
            script->ProcessOneCommand();
    state.SetItemsProcessed(state.iterations() * 6000);
}
BENCHMARK(RunScriptCommands);
