#pragma once

#include "core/StreamIds.h"

class CBaseModelInfo;

// All models by id.
class CModelInfo {
public:
    static CBaseModelInfo *ms_modelInfoPtrs[NUM_MODELS]; // null where the data defines none

    // Null for an id that no definition has, and for numbers that are no ids.
    static CBaseModelInfo *GetModelInfo(int id) { return IsModelId(id) ? ms_modelInfoPtrs[id] : nullptr; }

    // The first model of a name, in any letter case; its id goes to `id` when that is not null.
    static CBaseModelInfo *GetModelInfo(const char *name, int *id);
    static CBaseModelInfo *GetModelInfo(const char *name, int first, int last);
};
