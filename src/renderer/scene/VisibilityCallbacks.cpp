// How vehicles, people and weapons draw themselves.

#include "core/player/PlayerInfo.h"
#include "fakerw/Rp.h"
#include "modelinfo/PedModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "renderer/scene/VisibilityPlugins.h"
#include "rw/RwHelper.h"

#include <cmath>

namespace {

// Of the vehicle that is being drawn.
float vehicleDistance; // square
float cameraElevation; // radians above its horizon
bool isInOnePiece;

CVector PositionOf(RpAtomic *atomic) { return CVector(*RwMatrixGetPos(RwFrameGetLTM(RpAtomicGetFrame(atomic)))); }

RwMatrix &ClumpMatrix(RpAtomic *atomic) { return *RwFrameGetLTM(RpClumpGetFrame(RpAtomicGetClump(atomic))); }

CVector FromCamera(RpAtomic *atomic) { return PositionOf(atomic) - CVector(*CVisibilityPlugins::ms_pCameraPosn); }

// How far the part faces away from the camera; below 0 it faces the camera.
float GetDotProductWithCameraVector(RpAtomic *atomic, uint32_t flags) {
    const CVector v = FromCamera(atomic);
    const RwMatrix &clump = ClumpMatrix(atomic);
    float side = 0.0f;
    if(flags & (ATOMIC_FLAG_FRONT | ATOMIC_FLAG_REAR))
        side = DotProduct(v, clump.up);
    else if(flags & (ATOMIC_FLAG_LEFT | ATOMIC_FLAG_RIGHT))
        side = DotProduct(v, clump.right);
    if(flags & (ATOMIC_FLAG_LEFT | ATOMIC_FLAG_REAR))
        side = -side;
    if(!(flags & (ATOMIC_FLAG_REAR_DOOR | ATOMIC_FLAG_FRONT_DOOR)))
        return side;

    // A door also looks to its end of the vehicle.
    const float along = DotProduct(v, clump.up);
    const float door = flags & ATOMIC_FLAG_REAR_DOOR ? -along : along;
    return (door < 0.0f && side < 0.0f) || (door > 0.0f && side > 0.0f) ? side + door : side;
}

enum CullTest { CULL_FULL, CULL_ALL_THAT_FACE_AWAY };

// Is this the far side of the vehicle, hidden by the rest?
bool IsCulled(float facing, uint32_t flags, CullTest test) {
    if(vehicleDistance <= CVisibilityPlugins::ms_cullCompsDist || (flags & ATOMIC_FLAG_NO_CULL) ||
       cameraElevation >= 0.2f || facing <= 0.0f)
        return false;
    return test == CULL_ALL_THAT_FACE_AWAY || (flags & ATOMIC_FLAG_ANGLE_CULL) ||
           0.1f * vehicleDistance < facing * facing;
}

// ---------------------------------------------------------------- with the clump's alpha

const int MAX_SAVED_ALPHAS = 256;
uint8_t savedAlphas[MAX_SAVED_ALPHAS];
int numSavedAlphas;

RpMaterial *ScaleAlphaCB(RpMaterial *material, void *data) {
    if(numSavedAlphas == MAX_SAVED_ALPHAS)
        return nullptr;
    uint8_t &alpha = material->color.alpha;
    savedAlphas[numSavedAlphas++] = alpha;
    alpha = static_cast<uint8_t>(alpha * *static_cast<int *>(data) / 255);
    return material;
}

RpMaterial *RestoreAlphaCB(RpMaterial *material, void *data) {
    int &next = *static_cast<int *>(data);
    if(next == numSavedAlphas)
        return nullptr;
    material->color.alpha = savedAlphas[next++];
    return material;
}

RpMaterial *SetAlphaCB(RpMaterial *material, void *data) {
    material->color.alpha = static_cast<uint8_t>(*static_cast<int *>(data));
    return material;
}

// Draws with the colours of the materials, which change() prepares and restore() puts back.
template <class Change, class Restore>
void DrawModulated(RpAtomic *atomic, Change change, Restore restore) {
    RpGeometry *geometry = RpAtomicGetGeometry(atomic);
    const uint32_t flags = RpGeometryGetFlags(geometry);
    RpGeometrySetFlags(geometry, flags | RpGeometry::MODULATE);
    change(geometry);
    AtomicDefaultRenderCallBack(atomic);
    restore(geometry);
    RpGeometrySetFlags(geometry, flags);
}

// Each material fades by the same share.
void RenderVehicleAtomicWithClumpAlpha(RpAtomic *atomic) {
    int alpha = CVisibilityPlugins::GetClumpAlpha(RpAtomicGetClump(atomic));
    if(alpha == 255) {
        AtomicDefaultRenderCallBack(atomic);
        return;
    }
    DrawModulated(
        atomic,
        [&](RpGeometry *geometry) {
            numSavedAlphas = 0;
            RpGeometryForAllMaterials(geometry, ScaleAlphaCB, &alpha);
        },
        [](RpGeometry *geometry) {
            int next = 0;
            RpGeometryForAllMaterials(geometry, RestoreAlphaCB, &next);
        });
}

// All materials get the same alpha. Only for models that are solid otherwise.
void RenderWithMaterialAlpha(RpAtomic *atomic, int alpha) {
    DrawModulated(
        atomic, [&](RpGeometry *geometry) { RpGeometryForAllMaterials(geometry, SetAlphaCB, &alpha); },
        [](RpGeometry *geometry) {
            int solid = 255;
            RpGeometryForAllMaterials(geometry, SetAlphaCB, &solid);
        });
}

void RenderSolidWithClumpAlpha(RpAtomic *atomic) {
    const int alpha = CVisibilityPlugins::GetClumpAlpha(RpAtomicGetClump(atomic));
    if(alpha == 255)
        AtomicDefaultRenderCallBack(atomic);
    else
        RenderWithMaterialAlpha(atomic, alpha);
}

// ---------------------------------------------------------------- parts of vehicles

void RenderPart(RpAtomic *atomic, CullTest test) {
    const uint32_t flags = CVisibilityPlugins::GetAtomicId(atomic);
    if(!IsCulled(GetDotProductWithCameraVector(atomic, flags), flags, test))
        RenderVehicleAtomicWithClumpAlpha(atomic);
}

void RenderSorted(RpAtomic *atomic, float key) {
    if(!CVisibilityPlugins::InsertAtomicIntoSortedList(atomic, key))
        RenderVehicleAtomicWithClumpAlpha(atomic);
}

// lastBias: what brings a pane that is drawn last in front of the others.
void RenderGlass(RpAtomic *atomic, CullTest test, bool knowsDrawLast, float lastBias) {
    const uint32_t flags = CVisibilityPlugins::GetAtomicId(atomic);
    const float facing = GetDotProductWithCameraVector(atomic, flags);
    if(IsCulled(facing, flags, test))
        return;
    const bool isLast = knowsDrawLast && (flags & ATOMIC_FLAG_DRAW_LAST);
    RenderSorted(atomic, vehicleDistance + (isLast ? lastBias : facing));
}

bool IsBetweenBigLods() {
    return vehicleDistance >= CVisibilityPlugins::ms_bigVehicleLod0Dist &&
           vehicleDistance < CVisibilityPlugins::ms_bigVehicleLod1Dist;
}

// Is each part there, closed and as it was made?
RpAtomic *IsAsMadeCB(RpAtomic *atomic, void *isAsMade) {
    if(RpAtomicGetRenderCallBack(atomic) == CVisibilityPlugins::RenderWheelAtomicCB)
        return atomic; // wheels always turn, and carry their model instead of flags
    const uint32_t flags = CVisibilityPlugins::GetAtomicId(atomic);
    const bool isShown = RpAtomicGetFlags(atomic) & rw::Atomic::RENDER;
    const bool isDented = isShown && (flags & ATOMIC_FLAG_DAMAGED);
    const bool isPart = flags & ATOMIC_FLAG_IN_BODY;
    const bool isOff = isPart && !isShown;
    if(!isDented && !isOff && !(isPart && CVisibilityPlugins::IsTurned(RwFrameGetMatrix(RpAtomicGetFrame(atomic)))))
        return atomic;
    *static_cast<bool *>(isAsMade) = false;
    return nullptr;
}

bool IsInOnePiece(RpClump *clump) {
    using Plugins = CVisibilityPlugins;
    const CClumpModelInfo *model = Plugins::GetClumpModelInfo(clump);
    const bool isBike = model && model->m_type == MITYPE_VEHICLE &&
                        static_cast<const CVehicleModelInfo *>(model)->m_vehicleKind == VEHICLE_KIND_BIKE;
    const float begins = isBike ? Plugins::ms_bikeBodyDist : Plugins::ms_carBodyDist;
    bool isAsMade = vehicleDistance >= begins && vehicleDistance < Plugins::ms_vehicleLod0Dist;
    if(isAsMade && !isBike) // of those nobody sees any more how their wheels and bars are turned
        RpClumpForAllAtomics(clump, IsAsMadeCB, &isAsMade);
    return isAsMade;
}

bool IsInBody(RpAtomic *atomic) {
    return isInOnePiece && (CVisibilityPlugins::GetAtomicId(atomic) & ATOMIC_FLAG_IN_BODY);
}

} // namespace

bool CVisibilityPlugins::IsTurned(const RwMatrix *part) {
    const float STRAIGHT = 0.9999f; // within a degree
    return part->right.x < STRAIGHT || part->up.y < STRAIGHT;
}

void CVisibilityPlugins::SetupVehicleVariables(RpClump *clump) {
    if(RwObjectGetType(clump) != rpCLUMP)
        return;
    RwFrame *frame = RpClumpGetFrame(clump);
    vehicleDistance = GetDistanceSquaredFromCamera(frame);
    const CVector toCamera = CVector(*ms_pCameraPosn) - CVector(*RwMatrixGetPos(RwFrameGetMatrix(frame)));
    cameraElevation = std::atan2(toCamera.z, toCamera.Magnitude2D());
    isInOnePiece = IsInOnePiece(clump);
}

void CVisibilityPlugins::RenderCarBodyCB(RpAtomic *atomic) {
    if(!isInOnePiece)
        return;
    // Unlike the parts, which show their backs where a door is open. That spares half the triangles.
    rw::SetRenderState(rw::CULLMODE, rw::CULL_BACK);
    RenderVehicleAtomicWithClumpAlpha(atomic);
    rw::SetRenderState(rw::CULLMODE, rw::CULL_NONE);
}

void CVisibilityPlugins::RenderCarBodyGlassCB(RpAtomic *atomic) {
    if(isInOnePiece)
        RenderSorted(atomic, vehicleDistance);
}

void CVisibilityPlugins::RenderVehicleHiDetailCB(RpAtomic *atomic) {
    if(vehicleDistance < ms_vehicleLod0Dist && !IsInBody(atomic))
        RenderPart(atomic, CULL_FULL);
}

void CVisibilityPlugins::RenderVehicleHiDetailAlphaCB(RpAtomic *atomic) {
    if(vehicleDistance < ms_vehicleLod0Dist && !IsInBody(atomic))
        RenderGlass(atomic, CULL_FULL, true, -0.0001f);
}

void CVisibilityPlugins::RenderVehicleHiDetailCB_BigVehicle(RpAtomic *atomic) {
    if(vehicleDistance < ms_bigVehicleLod0Dist)
        RenderPart(atomic, CULL_ALL_THAT_FACE_AWAY);
}

void CVisibilityPlugins::RenderVehicleHiDetailAlphaCB_BigVehicle(RpAtomic *atomic) {
    if(vehicleDistance < ms_bigVehicleLod0Dist)
        RenderGlass(atomic, CULL_FULL, false, 0.0f);
}

void CVisibilityPlugins::RenderVehicleLowDetailCB_BigVehicle(RpAtomic *atomic) {
    if(IsBetweenBigLods())
        RenderPart(atomic, CULL_ALL_THAT_FACE_AWAY);
}

void CVisibilityPlugins::RenderVehicleLowDetailAlphaCB_BigVehicle(RpAtomic *atomic) {
    if(IsBetweenBigLods())
        RenderGlass(atomic, CULL_ALL_THAT_FACE_AWAY, false, 0.0f);
}

void CVisibilityPlugins::RenderVehicleReallyLowDetailCB(RpAtomic *atomic) {
    if(vehicleDistance >= ms_vehicleLod0Dist)
        RenderSolidWithClumpAlpha(atomic);
}

void CVisibilityPlugins::RenderVehicleReallyLowDetailCB_BigVehicle(RpAtomic *atomic) {
    if(vehicleDistance >= ms_bigVehicleLod1Dist)
        AtomicDefaultRenderCallBack(atomic);
}

void CVisibilityPlugins::RenderTrainHiDetailCB(RpAtomic *atomic) {
    if(vehicleDistance < ms_bigVehicleLod1Dist)
        RenderPart(atomic, CULL_FULL);
}

void CVisibilityPlugins::RenderTrainHiDetailAlphaCB(RpAtomic *atomic) {
    if(vehicleDistance < ms_bigVehicleLod1Dist)
        RenderGlass(atomic, CULL_FULL, true, 0.0f);
}

// Blades seen from below are drawn before the cabin's glass, from above after it.
void CVisibilityPlugins::RenderVehicleRotorAlphaCB(RpAtomic *atomic) {
    if(vehicleDistance < ms_bigVehicleLod1Dist)
        RenderSorted(atomic, vehicleDistance + 20.0f * DotProduct(FromCamera(atomic), ClumpMatrix(atomic).at));
}

void CVisibilityPlugins::RenderVehicleTailRotorAlphaCB(RpAtomic *atomic) {
    if(vehicleDistance >= ms_bigVehicleLod0Dist)
        return;
    const RwMatrix &clump = ClumpMatrix(atomic);
    const CVector v = FromCamera(atomic);
    RenderSorted(atomic, vehicleDistance - (DotProduct(v, clump.up) + DotProduct(v, clump.right)));
}

void CVisibilityPlugins::RenderVehicleHiDetailCB_Boat(RpAtomic *atomic) {
    if(vehicleDistance < ms_vehicleLod0Dist)
        RenderVehicleAtomicWithClumpAlpha(atomic);
}

void CVisibilityPlugins::RenderVehicleHiDetailAlphaCB_Boat(RpAtomic *atomic) {
    if(vehicleDistance >= ms_vehicleLod0Dist)
        return;
    if(!(GetAtomicId(atomic) & ATOMIC_FLAG_DRAW_LAST) || !InsertAtomicIntoBoatSortedList(atomic, vehicleDistance))
        RenderVehicleAtomicWithClumpAlpha(atomic);
}

void CVisibilityPlugins::RenderVehicleLoDetailCB_Boat(RpAtomic *atomic) {
    if(vehicleDistance >= ms_vehicleLod0Dist)
        RenderSolidWithClumpAlpha(atomic);
}

void CVisibilityPlugins::RenderWheelAtomicCB(RpAtomic *atomic) {
    CSimpleModelInfo *info = GetAtomicModelInfo(atomic);
    RpAtomic *lod = info ? info->GetAtomicFromDistance(std::sqrt(vehicleDistance)) : nullptr;
    if(!lod)
        return;
    if(RpAtomicGetGeometry(lod) != RpAtomicGetGeometry(atomic))
        RpAtomicSetGeometry(atomic, RpAtomicGetGeometry(lod), RpAtomic::KEEP_SPHERE);
    AtomicDefaultRenderCallBack(atomic);
}

// ---------------------------------------------------------------- people, weapons and others

void CVisibilityPlugins::RenderPedCB(RpAtomic *atomic) {
    RpClump *clump = RpAtomicGetClump(atomic);
    const float distance = GetDistanceSquaredFromCamera(RpClumpGetFrame(clump));
    if(distance >= ms_pedLod1Dist)
        return;
    const CClumpModelInfo *model = GetClumpModelInfo(clump);
    RpGeometry *const whole = RpAtomicGetGeometry(atomic), *coarser = nullptr;
    const bool isFar = distance >= ms_pedFarDist || ms_areInVehicle;
    if(distance >= ms_pedMiddleDist && model && model->m_type == MITYPE_PED)
        coarser = static_cast<const CPedModelInfo *>(model)->GetCoarser(whole, isFar ? CPedModelInfo::DETAIL_FAR
                                                                                     : CPedModelInfo::DETAIL_MIDDLE);
    // For this draw only: everybody else who asks a person for his geometry gets the whole one.
    if(coarser)
        atomic->geometry = coarser;
    RenderSolidWithClumpAlpha(atomic);
    atomic->geometry = whole;
}

static RpMaterial *SetTextureCB(RpMaterial *material, void *data) {
    return RpMaterialSetTexture(material, static_cast<RwTexture *>(data));
}

void CVisibilityPlugins::RenderPlayerCB(RpAtomic *atomic) {
    if(RwTexture *skin = FindPlayerInfo().m_pSkinTexture)
        RpGeometryForAllMaterials(RpAtomicGetGeometry(atomic), SetTextureCB, skin);
    AtomicDefaultRenderCallBack(atomic);
}

void CVisibilityPlugins::RenderWeaponCB(RpAtomic *atomic) {
    const CSimpleModelInfo *info = GetAtomicModelInfo(atomic);
    const float distance = info ? info->GetLodDistance(0) : 0.0f;
    if(GetDistanceSquaredFromCamera(RpAtomicGetFrame(atomic)) < distance * distance)
        AtomicDefaultRenderCallBack(atomic);
}

void CVisibilityPlugins::RenderObjNormalAtomic(RpAtomic *atomic) {
    const CVector v = FromCamera(atomic);
    const float distance = v.Magnitude();
    const bool showsItsBack = DotProduct(v, RwFrameGetLTM(RpAtomicGetFrame(atomic))->up) < -0.3f * distance;
    if(distance <= 8.0f || !showsItsBack)
        AtomicDefaultRenderCallBack(atomic);
}

void CVisibilityPlugins::RenderAlphaAtomic(RpAtomic *atomic, int alpha) { RenderWithMaterialAlpha(atomic, alpha); }

// ---------------------------------------------------------------- sorted lists

void CVisibilityPlugins::Initialise() {
    m_alphaList.Init(20);
    m_alphaBoatAtomicList.Init(20);
    m_alphaEntityList.Init(600);
    m_alphaUnderwaterEntityList.Init(30);
    m_alphaBuildingList.Init(200);
}

void CVisibilityPlugins::Shutdown() {
    m_alphaList.Shutdown();
    m_alphaBoatAtomicList.Shutdown();
    m_alphaEntityList.Shutdown();
    m_alphaUnderwaterEntityList.Shutdown();
    m_alphaBuildingList.Shutdown();
}

void CVisibilityPlugins::InitAlphaAtomicList() { m_alphaList.Clear(); }

bool CVisibilityPlugins::InsertAtomicIntoSortedList(RpAtomic *atomic, float distance) {
    return m_alphaList.InsertSorted({ { atomic }, distance });
}

bool CVisibilityPlugins::InsertAtomicIntoBoatSortedList(RpAtomic *atomic, float distance) {
    return m_alphaBoatAtomicList.InsertSorted({ { atomic }, distance });
}

void CVisibilityPlugins::RenderAtomicList(const CLinkList<AlphaObjectInfo> &list) {
    for(auto *link = list.tail.prev; link != &list.head; link = link->prev)
        RenderVehicleAtomicWithClumpAlpha(link->item.atomic);
}

void CVisibilityPlugins::RenderAlphaAtomics() { RenderAtomicList(m_alphaList); }

void CVisibilityPlugins::RenderBoatAlphaAtomics() {
    SetCullMode(rw::CULL_NONE);
    RenderAtomicList(m_alphaBoatAtomicList);
    SetCullMode(rw::CULL_BACK);
}
