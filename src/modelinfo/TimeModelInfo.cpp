/*
 * Pairs the night and day versions of a model by swapping the suffix in its name and searching the
 * ids for a time model of that name.
 */
#include "modelinfo/TimeModelInfo.h"

#include "modelinfo/ModelInfo.h"

#include <cstring>

CTimeModelInfo *CTimeModelInfo::FindOtherTimeModel() {
    char name[MAX_MODEL_NAME];
    strcpy(name, m_name);
    const char *otherSuffix = "_dy";
    char *suffix = strstr(name, "_nt");
    if(!suffix) {
        otherSuffix = "_nt";
        suffix = strstr(name, "_dy");
    }
    if(!suffix)
        return nullptr;
    // Also cuts off what followed: "lamp_nt01" becomes "lamp_dy", which the comparison of
    // beginnings below matches with "lamp_dy01".
    strcpy(suffix, otherSuffix); // as long as the one it replaces

    for(int id = 0; id < NUM_MODELS; id++) {
        CBaseModelInfo *info = CModelInfo::GetModelInfo(id);
        if(info && info->m_type == MITYPE_TIME && strncmp(info->m_name, name, strlen(name)) == 0) {
            m_otherTimeModel = id;
            return static_cast<CTimeModelInfo *>(info);
        }
    }
    return nullptr;
}
