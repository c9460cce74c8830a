#include "extras/looks/RTShadows.h"

#include "core/menu/MenuState.h"
#include "metal/mtl.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "renderer/sky/TimeCycle.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include <strings.h>

bool CRTShadows::Enabled() {
    static const bool isForced = getenv("RW_MTL_RT") != nullptr;
    const bool isWanted = isForced || MenuState.m_PrefsRayTracing;
    static bool wasSaid;
    if(isWanted && !rw::mtl::rtAvailable() && !wasSaid) {
        fprintf(stderr, "Metal: ray-traced shadows are not available on this device\n");
        wasSaid = true;
    }
    return isWanted;
}

static bool HasShadowName(const char *name) {
    for(; *name; name++)
        if(strncasecmp(name, "shad", 4) == 0)
            return true;
    return false;
}

bool CRTShadows::IsBakedShadowModel(int model) {
    enum : uint8_t { UNKNOWN = 0, SHADOW = 1, OTHER = 255 };
    static const int NUM_MODELS = 6500;
    static uint8_t known[NUM_MODELS];
    if(model < 0 || model >= NUM_MODELS)
        return false;
    if(known[model] == UNKNOWN) {
        const CBaseModelInfo *info = CModelInfo::GetModelInfo(model);
        const bool isPlain = info && info->IsOfMap();
        known[model] = isPlain && HasShadowName(info->GetName()) ? SHADOW : OTHER;
    }
    return known[model] == SHADOW;
}

float CRTShadows::PrelitMargin() {
    static const char *const nightText = getenv("RW_MTL_RT_PRELITCAP"), *const dayText =
                                                                            getenv("RW_MTL_RT_PRELITCAP_DAY");
    static const float night = nightText ? std::max(static_cast<float>(atof(nightText)), 0.0f) : 0.02f;
    static const float day = dayText ? std::max(static_cast<float>(atof(dayText)), 0.0f) : std::max(night, 0.2f);
    const float height = std::clamp((CTimeCycle::GetVectorToSun().z - 0.1f) / 0.3f, 0.0f, 1.0f);
    return night + (day - night) * height;
}

bool CRTShadows::IsDark() { return CTimeCycle::GetVectorToSun().z < 0.1f; }
