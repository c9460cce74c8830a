#include "modelinfo/ModelInfo.h"

#include "modelinfo/BaseModelInfo.h"

#include <algorithm>

#include <strings.h>

CBaseModelInfo *CModelInfo::ms_modelInfoPtrs[NUM_MODELS];

static int FindModel(const char *name, int first, int last) {
    last = std::min(last, NUM_MODELS - 1);
    for(int id = std::max(first, 0); id <= last; id++) {
        const CBaseModelInfo *info = CModelInfo::ms_modelInfoPtrs[id];
        if(info && strcasecmp(info->m_name, name) == 0)
            return id;
    }
    return -1;
}

CBaseModelInfo *CModelInfo::GetModelInfo(const char *name, int *id) {
    const int found = FindModel(name, 0, NUM_MODELS - 1);
    if(id && found >= 0)
        *id = found;
    return GetModelInfo(found);
}

CBaseModelInfo *CModelInfo::GetModelInfo(const char *name, int first, int last) {
    return GetModelInfo(FindModel(name, first, last));
}
