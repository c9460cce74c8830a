#pragma once

#include "core/math/Vector.h"
#include "core/pools/LinkList.h"
#include "fakerw/RwTypes.h"

#include <cstdint>

class CClumpModelInfo;
class CEntity;
class CSimpleModelInfo;

// Bits of an atomic's id word: what part of a vehicle it is, and so from where it can be seen.
enum eAtomicFlag : uint32_t {
    ATOMIC_FLAG_OK = 0x1,      // the whole look
    ATOMIC_FLAG_DAMAGED = 0x2, // the dented one
    ATOMIC_FLAG_LEFT = 0x4,
    ATOMIC_FLAG_RIGHT = 0x8,
    ATOMIC_FLAG_FRONT = 0x10,
    ATOMIC_FLAG_REAR = 0x20,
    ATOMIC_FLAG_DRAW_LAST = 0x40, // glass behind which something is seen
    ATOMIC_FLAG_WINDSCREEN = 0x80,
    ATOMIC_FLAG_ANGLE_CULL = 0x100, // not drawn as soon as it faces away
    ATOMIC_FLAG_REAR_DOOR = 0x200,
    ATOMIC_FLAG_FRONT_DOOR = 0x400,
    ATOMIC_FLAG_NO_CULL = 0x800, // open doors
    ATOMIC_FLAG_IN_BODY = 0x1000 // a car that is drawn in one piece has it already
};

// What the game keeps with the engine's atomics, frames and clumps, and how vehicles, people and weapons draw
// themselves: which level of detail, which sides, and glass after everything else.
//
// The callbacks of a vehicle use what SetupVehicleVariables() worked out: draw one vehicle at a time.
class CVisibilityPlugins {
public:
    // --- VisibilityPlugins.cpp, VisibilityCallbacks.cpp
    static bool PluginAttach(); // before the engine is opened
    static void Initialise();
    static void Shutdown();
    static void SetRWCamera(RwCamera *camera); // once a frame, before anything is drawn
    static void InitAlphaAtomicList();         // before each vehicle
    static void SetupVehicleVariables(RpClump *clump);
    static bool IsTurned(const RwMatrix *part); // like a door that is open

    // --- Atomics carry their model, or in clumps an id word: VisibilityPlugins.cpp
    static void SetAtomicModelInfo(RpAtomic *atomic, CSimpleModelInfo *info);
    static CSimpleModelInfo *GetAtomicModelInfo(RpAtomic *atomic);
    static void SetAtomicId(RpAtomic *atomic, uint32_t id);
    static uint32_t GetAtomicId(RpAtomic *atomic);
    static void SetAtomicFlag(RpAtomic *atomic, uint32_t flags);
    static void ClearAtomicFlag(RpAtomic *atomic, uint32_t flags);
    static void SetAtomicRenderCallback(RpAtomic *atomic, RpAtomicRenderCallBack callback); // null: the engine's own

    // --- Frames carry the number by which the game asks for them, 0 for none: VisibilityPlugins.cpp. The root carries
    // the clump's model
    static void SetFrameHierarchyId(RwFrame *frame, intptr_t id);
    static intptr_t GetFrameHierarchyId(RwFrame *frame);

    static void SetClumpModelInfo(RpClump *clump, CClumpModelInfo *info); // and what tells whether it is in sight
    static CClumpModelInfo *GetClumpModelInfo(RpClump *clump);
    static void SetClumpAlpha(RpClump *clump, int alpha); // 0 to 255; a clone starts with 255
    static int GetClumpAlpha(RpClump *clump);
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
    static void RenderCarBodyCB(RpAtomic *atomic); // cars in one piece: CarBody.h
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

    // Where in the engine's objects the game's data lie; -1 before PluginAttach().
    static int32_t ms_atomicPluginOffset;
    static int32_t ms_framePluginOffset;
    static int32_t ms_clumpPluginOffset;
};
