#include "core/pools/Pools.h"

#include "collision/ColModel.h"
#include "core/pools/EntryInfoList.h"
#include "core/pools/PtrList.h"

CPool<CPtrNode> *CPools::ms_pPtrNodePool;
CPool<CEntryInfoNode> *CPools::ms_pEntryInfoNodePool;
CPool<CPed> *CPools::ms_pPedPool;
CPool<CVehicle> *CPools::ms_pVehiclePool;
CPool<CBuilding> *CPools::ms_pBuildingPool;
CPool<CTreadable> *CPools::ms_pTreadablePool;
CPool<CObject> *CPools::ms_pObjectPool;
CPool<CDummy> *CPools::ms_pDummyPool;
CPool<cAudioScriptObject> *CPools::ms_pAudioScriptObjectPool;
CPool<CColModel> *CPools::ms_pColModelPool;

template <class T>
static void PrintLeft(const char *things, const CPool<T> *pool) {
    kx7_debug("[DBG]: %s left %d\n", things, pool->GetNoOfUsedSpaces());
}

template <class T>
static void Free(CPool<T> *&pool) {
    delete pool;
    pool = nullptr;
}

void CPools::ShutDown() {
    PrintLeft("PtrNodes", ms_pPtrNodePool);
    PrintLeft("EntryInfoNodes", ms_pEntryInfoNodePool);
    PrintLeft("Peds", ms_pPedPool);
    PrintLeft("Vehicles", ms_pVehiclePool);
    PrintLeft("Buildings", ms_pBuildingPool);
    PrintLeft("Treadables", ms_pTreadablePool);
    PrintLeft("Objects", ms_pObjectPool);
    PrintLeft("Dummys", ms_pDummyPool);
    PrintLeft("AudioScriptObjects", ms_pAudioScriptObjectPool);
    PrintLeft("ColModels", ms_pColModelPool);

    kx7_debug("Shutdown pool started\n");
    Free(ms_pPtrNodePool);
    Free(ms_pEntryInfoNodePool);
    Free(ms_pPedPool);
    Free(ms_pVehiclePool);
    Free(ms_pBuildingPool);
    Free(ms_pTreadablePool);
    Free(ms_pObjectPool);
    Free(ms_pDummyPool);
    Free(ms_pAudioScriptObjectPool);
    Free(ms_pColModelPool);
    kx7_debug("Shutdown pool done\n");
}

void CPools::CheckPoolsEmpty() {
    KX7_CHECK(ms_pPedPool->GetNoOfUsedSpaces() == 0);
    KX7_CHECK(ms_pVehiclePool->GetNoOfUsedSpaces() == 0);
    kx7_debug("pools have been cleared\n");
}
