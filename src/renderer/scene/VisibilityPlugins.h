#pragma once

#include "core/math/Vector.h"
#include "core/pools/LinkList.h"
#include "rw/EngineTags.h"

#include <cstdint>

class CEntity;
class CSimpleModelInfo;

// How vehicles, people and weapons draw themselves: which level of detail, which sides, and glass after everything
// else.
//
// The callbacks of a vehicle use what SetupVehicleVariables() worked out: draw one vehicle at a time.
class CVisibilityPlugins : public CEngineTags {
public:
    // --- VisibilityPlugins.cpp, VisibilityCallbacks.cpp
    static void Initialise();
    static void Shutdown();
    static void SetRWCamera(RwCamera *camera); // once a frame, before anything is drawn
    static void InitAlphaAtomicList();         // before each vehicle
    static void SetupVehicleVariables(RpClump *clump);
    static bool IsTurned(const RwMatrix *part); // like a door that is open

    static void SetAtomicRenderCallback(RpAtomic *atomic, RpAtomicRenderCallBack callback); // null: the engine's own
    static bool IsClumpVisible(RpClump *clump);

    static float GetDistanceSquaredFromCamera(const CVector &position);
    static float GetDistanceSquaredFromCamera(RwFrame *frame);

    // --- Glass waits on lists that are drawn from the farthest to the nearest: VisibilityCallbacks.cpp. False when the
    // list is full
    static bool InsertAtomicIntoSortedList(RpAtomic *atomic, float distance);
    static bool InsertAtomicIntoBoatSortedList(RpAtomic *atomic, float distance);
    static void RenderAlphaAtomics();
    static void RenderBoatAlphaAtomics();

    // --- So do entities that fade in or can be seen through: FadingEntities.cpp. Those of the last scan
    static void InitAlphaEntityList();
    static bool InsertEntityIntoSortedList(CEntity *entity, float distance); // true also when there is nothing to draw
    static void PreRenderFadingEntities();
    static void LeaveOutFadingEntities(bool (*isHidden)(const CEntity *entity));
    static void RenderFadingEntities();
    static void RenderFadingUnderwaterEntities();
    static void RenderFadingAtomic(RpAtomic *atomic, float distance);
    static uint32_t GetFadeAlpha(const CSimpleModelInfo *info, float distance); // 255: it is wholly there
    static RpAtomic *GetFadeAtomic(CSimpleModelInfo *info, float distance);     // null: none for this distance
    static int GetNumFadingEntities();

    // --- Render callbacks: VisibilityCallbacks.cpp
    static void RenderCarBodyCB(RpAtomic *atomic); // cars in one piece: CarBody.cpp
    static void RenderCarBodyGlassCB(RpAtomic *atomic);
    static void RenderVehicleHiDetailCB(RpAtomic *atomic);
    static void RenderVehicleHiDetailAlphaCB(RpAtomic *atomic);
    static void RenderVehicleHiDetailCB_BigVehicle(RpAtomic *atomic);
    static void RenderVehicleHiDetailAlphaCB_BigVehicle(RpAtomic *atomic);
    static void RenderVehicleLowDetailCB_BigVehicle(RpAtomic *atomic);
    static void RenderVehicleLowDetailAlphaCB_BigVehicle(RpAtomic *atomic);
    static void RenderVehicleReallyLowDetailCB(RpAtomic *atomic);
    static void RenderVehicleReallyLowDetailCB_BigVehicle(RpAtomic *atomic);
    static void RenderTrainHiDetailCB(RpAtomic *atomic);
    static void RenderTrainHiDetailAlphaCB(RpAtomic *atomic);
    static void RenderVehicleRotorAlphaCB(RpAtomic *atomic);
    static void RenderVehicleTailRotorAlphaCB(RpAtomic *atomic);
    static void RenderVehicleHiDetailCB_Boat(RpAtomic *atomic);
    static void RenderVehicleHiDetailAlphaCB_Boat(RpAtomic *atomic);
    static void RenderVehicleLoDetailCB_Boat(RpAtomic *atomic);
    static void RenderWheelAtomicCB(RpAtomic *atomic);
    static void RenderPedCB(RpAtomic *atomic);
    static void RenderPlayerCB(RpAtomic *atomic);
    static void RenderWeaponCB(RpAtomic *atomic);
    static void RenderObjNormalAtomic(RpAtomic *atomic);
    static void RenderAlphaAtomic(RpAtomic *atomic, int alpha);

    // --- Visibility callbacks of clumps: VisibilityPlugins.cpp
    static bool DefaultVisibilityCB(RpClump *clump);
    static bool FrustumSphereCB(RpClump *clump);
    static bool VehicleVisibilityCB(RpClump *clump);
    static bool VehicleVisibilityCB_BigVehicle(RpClump *clump);

    static RwCamera *ms_pCamera;
    static RwV3d *ms_pCameraPosn;

    // Where one level of detail gives way to the next: squares of metres.
    static float ms_cullCompsDist; // further away, parts that face away are left out
    static float ms_carBodyDist;   // cars in one piece
    static float ms_bikeBodyDist;  // and motorbikes
    static float ms_vehicleLod0Dist;
    static float ms_vehicleLod1Dist;
    static float ms_bigVehicleLod0Dist;
    static float ms_bigVehicleLod1Dist;
    static float ms_pedMiddleDist; // a coarser look from here on
    static float ms_pedFarDist;    // and from here on the coarsest
    static float ms_pedLod1Dist;
    static bool ms_areInVehicle; // the people drawn now: little of them is seen, so the coarsest look comes early

    // --- VisibilityCallbacks.cpp
    struct AlphaObjectInfo {
        union {
            RpAtomic *atomic;
            CEntity *entity;
        };
        float sort;
    };
    static void RenderAtomicList(const CLinkList<AlphaObjectInfo> &list); // from the farthest to the nearest

    static CLinkList<AlphaObjectInfo> m_alphaList;
    static CLinkList<AlphaObjectInfo> m_alphaBoatAtomicList;
    static CLinkList<AlphaObjectInfo> m_alphaEntityList;
    static CLinkList<AlphaObjectInfo> m_alphaUnderwaterEntityList;
    static CLinkList<AlphaObjectInfo> m_alphaBuildingList;
};
