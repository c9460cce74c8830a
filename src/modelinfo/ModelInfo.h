#pragma once

#include "core/pools/Store.h"
#include "core/streaming/StreamIds.h"

class CBaseModelInfo;
class CClumpModelInfo;
class CPedModelInfo;
class CSimpleModelInfo;
class CTimeModelInfo;
class CVehicleModelInfo;
class CWeaponModelInfo;
struct C2dEffect;

const int NUM_2D_EFFECTS = 1210;

// All models by id and by name. The definition files add them, once for each game; nobody removes a single one.
class CModelInfo {
public:
    static CBaseModelInfo *ms_modelInfoPtrs[NUM_MODELS]; // null where the data defines none; SetModelInfo() writes it

    static CStore<CSimpleModelInfo, 3885> ms_simpleModelStore;
    static CStore<CTimeModelInfo, 385> ms_timeModelStore;
    static CStore<CWeaponModelInfo, 37> ms_weaponModelStore;
    static CStore<CClumpModelInfo, 5> ms_clumpModelStore;
    static CStore<CPedModelInfo, 130> ms_pedModelStore;
    static CStore<CVehicleModelInfo, 110> ms_vehicleModelStore;
    static CStore<C2dEffect, NUM_2D_EFFECTS> ms_2dEffectStore;

    static void Initialise(); // only the models that the program itself makes
    static void ShutDown();

    // A new definition; it takes the place of an older one of that id. Null, after a report, when the kind is full or
    // the id is none.
    static CSimpleModelInfo *AddSimpleModel(int id);
    static CTimeModelInfo *AddTimeModel(int id);
    static CWeaponModelInfo *AddWeaponModel(int id);
    static CClumpModelInfo *AddClumpModel(int id);
    static CPedModelInfo *AddPedModel(int id);
    static CVehicleModelInfo *AddVehicleModel(int id);
    static void SetModelInfo(int id, CBaseModelInfo *info);

    // Null for an id that no definition has, and for numbers that are no ids.
    static CBaseModelInfo *GetModelInfo(int id) { return IsModelId(id) ? ms_modelInfoPtrs[id] : nullptr; }

    // The lowest id of a name, in any letter case; it goes to `id` when that is not null.
    static CBaseModelInfo *GetModelInfo(const char *name, int *id);
    static CBaseModelInfo *GetModelInfo(const char *name, int first, int last);
    static void ForgetNames() { ms_namesAreKnown = false; } // some model was given another name

    static bool IsVehicleModel(int id);
    static bool IsBoatModel(int id);
    static bool IsBikeModel(int id);
    static bool IsCarModel(int id);
    static bool IsHeliModel(int id);
    static bool IsPlaneModel(int id);
    static bool IsCraneModel(int id); // a building that turns about its origin

    static void ReInit2dEffects(); // before they are read again

private:
    static int FindModel(const char *name, int first, int last);

    static bool ms_namesAreKnown;
};
