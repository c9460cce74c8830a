// Which function draws which part of a model.

#include "fakerw/Rp.h"
#include "modelinfo/PedModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "modelinfo/WeaponModelInfo.h"
#include "renderer/scene/VisibilityPlugins.h"
#include "rw/NodeName.h"
#include "vehicles/base/HandlingMgr.h"

#include <algorithm>
#include <cstring>

#include <strings.h>

void CWeaponModelInfo::SetAtomic(int i, RpAtomic *atomic) {
    CSimpleModelInfo::SetAtomic(i, atomic);
    CVisibilityPlugins::SetAtomicRenderCallback(atomic, CVisibilityPlugins::RenderWeaponCB);
}

void CPedModelInfo::SetAtomicRenderCallbacks() {
    const bool isPlayer = strcmp(m_name, "player") == 0;
    const RpAtomicRenderCallBack render =
        isPlayer ? CVisibilityPlugins::RenderPlayerCB : CVisibilityPlugins::RenderPedCB;
    RpClumpForAllAtomics(m_clump, SetAtomicRendererCB, reinterpret_cast<void *>(render));
}

// ---------------------------------------------------------------- vehicles

void CVehicleModelInfo::SetWheelRenderCallback(RpAtomic *atomic) {
    CVisibilityPlugins::SetAtomicRenderCallback(atomic, CVisibilityPlugins::RenderWheelAtomicCB);
}

static RpMaterial *IsClearMaterialCB(RpMaterial *material, void *isClear) {
    if(RpMaterialGetColor(material)->alpha == 255)
        return material;
    *static_cast<bool *>(isClear) = true;
    return nullptr;
}

static bool HasGlass(RpAtomic *atomic) {
    bool isClear = false;
    RpGeometryForAllMaterials(RpAtomicGetGeometry(atomic), IsClearMaterialCB, &isClear);
    return isClear;
}

// The names of frames are written in any case.
static bool BeginsWith(const char *name, const char *start) { return strncasecmp(name, start, strlen(start)) == 0; }
static bool Holds(const char *name, const char *part) { return strcasestr(name, part) != nullptr; }

static RpAtomicRenderCallBack GetRotorCallback(const char *name) {
    using Plugins = CVisibilityPlugins;
    return BeginsWith(name, "toprotor")    ? Plugins::RenderVehicleRotorAlphaCB
           : BeginsWith(name, "rearrotor") ? Plugins::RenderVehicleTailRotorAlphaCB
                                           : nullptr;
}

void CVehicleModelInfo::SetAtomicRenderCallback(RpAtomic *atomic) {
    using Plugins = CVisibilityPlugins;
    const char *name = GetFrameNodeName(RpAtomicGetFrame(atomic));
    const bool isGlass = HasGlass(atomic);
    const bool isExtra = strncasecmp(name, "extra", std::min<size_t>(strlen(name), 5)) == 0;
    const bool isFine = Holds(name, "_hi") || isExtra;
    const bool isRough = Holds(name, "_lo");
    const bool isFar = Holds(name, "_vlo");

    RpAtomicRenderCallBack callback = nullptr;
    bool isDropped = false; // the level between the two that are drawn
    switch(m_vehicleKind) {
    case VEHICLE_KIND_BOAT:
        if(strcasecmp(name, "boat_hi") == 0 || isExtra)
            callback = Plugins::RenderVehicleHiDetailCB_Boat;
        else if(isFine)
            callback = isGlass ? Plugins::RenderVehicleHiDetailAlphaCB_Boat : Plugins::RenderVehicleHiDetailCB;
        else if(isRough)
            isDropped = true;
        else if(isFar)
            callback = Plugins::RenderVehicleLoDetailCB_Boat;
        else if(isGlass)
            callback = Plugins::RenderVehicleHiDetailAlphaCB_Boat;
        break;
    case VEHICLE_KIND_PLANE:
        if(isFine)
            callback = isGlass ? Plugins::RenderVehicleHiDetailAlphaCB_BigVehicle
                               : Plugins::RenderVehicleHiDetailCB_BigVehicle;
        else if(isRough)
            callback = isGlass ? Plugins::RenderVehicleLowDetailAlphaCB_BigVehicle
                               : Plugins::RenderVehicleLowDetailCB_BigVehicle;
        else if(isFar)
            callback = Plugins::RenderVehicleReallyLowDetailCB_BigVehicle;
        break;
    case VEHICLE_KIND_HELI: callback = GetRotorCallback(name); break;
    case VEHICLE_KIND_NONE:
    case VEHICLE_KIND_CAR:
    case VEHICLE_KIND_TRAIN:
    case VEHICLE_KIND_BIKE:
        if(GetHandlingFlags() & HANDLING_IS_HELI)
            callback = GetRotorCallback(name);
        if(callback)
            break;
        if(isFine)
            callback = isGlass || BeginsWith(name, "windscreen") ? Plugins::RenderVehicleHiDetailAlphaCB
                                                                 : Plugins::RenderVehicleHiDetailCB;
        else if(isRough)
            isDropped = true;
        else if(isFar)
            callback = Plugins::RenderVehicleReallyLowDetailCB;
        break;
    }
    if(isDropped) {
        RpClumpRemoveAtomic(m_clump, atomic);
        RpAtomicDestroy(atomic);
        return;
    }
    Plugins::SetAtomicRenderCallback(atomic, callback);
    if(m_vehicleKind == VEHICLE_KIND_HELI)
        return;
    if(Holds(name, "_ok"))
        Plugins::SetAtomicId(atomic, ATOMIC_FLAG_OK);
    else if(Holds(name, "_dam")) {
        Plugins::SetAtomicId(atomic, ATOMIC_FLAG_DAMAGED);
        RpAtomicSetFlags(atomic, 0);
    }
}

void CVehicleModelInfo::SetAtomicRenderCallbacks() {
    const auto setOne = [](RpAtomic *atomic, void *info) {
        static_cast<CVehicleModelInfo *>(info)->SetAtomicRenderCallback(atomic);
        return atomic;
    };
    RpClumpForAllAtomics(m_clump, setOne, this);
}
