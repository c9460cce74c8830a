// core/pools: where entities live, the lists they lie on, and how they refer to each other.
#pragma once

#include "core/pools/Pool.h"

class CBuilding;
class cAudioScriptObject;
class CColModel;
class CDummy;
class CEntryInfoNode;
class CObject;
class CPed;
class CPtrNode;
class CTreadable;
class CVehicle;

const int NUM_PTR_NODES = 50000;
const int NUM_ENTRY_INFO_NODES = 3200;
const int NUM_PEDS = 140;
const int NUM_VEHICLES = 110;
const int NUM_BUILDINGS = 7000;
const int NUM_TREADABLES = 1;
const int NUM_OBJECTS = 460;
const int NUM_DUMMIES = 2340;
const int NUM_AUDIO_SCRIPT_OBJECTS = 192;
const int NUM_COL_MODELS = 4400;

// Everything that there are many of lives in one of these. Made when a game starts, gone when it ends.
class CPools {
public:
    static CPool<CPtrNode> *ms_pPtrNodePool;
    static CPool<CEntryInfoNode> *ms_pEntryInfoNodePool;
    static CPool<CPed> *ms_pPedPool;
    static CPool<CVehicle> *ms_pVehiclePool;
    static CPool<CBuilding> *ms_pBuildingPool;
    static CPool<CTreadable> *ms_pTreadablePool;
    static CPool<CObject> *ms_pObjectPool;
    static CPool<CDummy> *ms_pDummyPool;
    static CPool<cAudioScriptObject> *ms_pAudioScriptObjectPool;
    static CPool<CColModel> *ms_pColModelPool;

    static void Initialise();
    static void ShutDown();        // prints what is still in use
    static void CheckPoolsEmpty(); // no ped and no vehicle may have outlived the world

    // Entities and the handles that scripts and saved games know them by. -1 is no entity; a handle whose entity is
    // gone gives null.
    static int GetPedRef(CPed *ped) { return ms_pPedPool->GetHandle(ped); }
    static int GetVehicleRef(CVehicle *vehicle) { return ms_pVehiclePool->GetHandle(vehicle); }
    static int GetObjectRef(CObject *object) { return ms_pObjectPool->GetHandle(object); }
    static CPed *GetPed(int handle) { return ms_pPedPool->GetAt(handle); }
    static CVehicle *GetVehicle(int handle) { return ms_pVehiclePool->GetAt(handle); }
    static CObject *GetObject(int handle) { return ms_pObjectPool->GetAt(handle); }

    // Saved games hold the player with what he drives, and what missions have made.
    static void SavePedPool(uint8_t *buffer, uint32_t *size);
    static bool LoadPedPool(uint8_t *buffer, uint32_t size); // false: there is no player
    static void SaveVehiclePool(uint8_t *buffer, uint32_t *size);
    static void LoadVehiclePool(uint8_t *buffer, uint32_t size);
    static void SaveObjectPool(uint8_t *buffer, uint32_t *size);
    static void LoadObjectPool(uint8_t *buffer, uint32_t size);
    static void MakeSureSlotInObjectPoolIsEmpty(int slot); // its object moves elsewhere, and gets another handle
};
