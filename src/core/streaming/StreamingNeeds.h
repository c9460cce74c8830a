// Whether anybody needs a file. For this folder only: others ask for models and give them back.
#pragma once

#include "core/streaming/Streaming.h"

struct CStreaming::Needs {
    // --- What a model needs: its textures, and some need animations
    static void RequestDependencies(int modelId, int flags);
    static bool HasDependencies(int modelId);           // they are loaded
    static bool AreDependenciesOnTheirWay(int modelId); // or at least being read

    // --- Who needs a file
    static bool IsWanted(int id);   // somebody asked for it, or for a model that needs it
    static bool IsInUse(int id);    // it is loaded, and would be missed
    static bool CanGo(int modelId); // it is loaded, and would not be

    template <class Uses>
    static bool AnyRequestedModel(Uses &&uses);
};
