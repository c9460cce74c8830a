#include "renderer/scene/VisibilityPlugins.h"

#include "collision/ColModel.h"
#include "core/camera/Camera.h"
#include "fakerw/Rp.h"
#include "modelinfo/VehicleModelInfo.h"

RwCamera *CVisibilityPlugins::ms_pCamera;
RwV3d *CVisibilityPlugins::ms_pCameraPosn;
float CVisibilityPlugins::ms_cullCompsDist;
float CVisibilityPlugins::ms_carBodyDist;
float CVisibilityPlugins::ms_bikeBodyDist;
float CVisibilityPlugins::ms_vehicleLod0Dist;
float CVisibilityPlugins::ms_vehicleLod1Dist;
float CVisibilityPlugins::ms_bigVehicleLod0Dist;
float CVisibilityPlugins::ms_bigVehicleLod1Dist;
float CVisibilityPlugins::ms_pedMiddleDist;
float CVisibilityPlugins::ms_pedFarDist;
float CVisibilityPlugins::ms_pedLod1Dist;
bool CVisibilityPlugins::ms_areInVehicle;
int32_t CVisibilityPlugins::ms_atomicPluginOffset = -1;
int32_t CVisibilityPlugins::ms_framePluginOffset = -1;
int32_t CVisibilityPlugins::ms_clumpPluginOffset = -1;
CLinkList<CVisibilityPlugins::AlphaObjectInfo> CVisibilityPlugins::m_alphaList;
CLinkList<CVisibilityPlugins::AlphaObjectInfo> CVisibilityPlugins::m_alphaBoatAtomicList;

// ---------------------------------------------------------------- what the engine's objects carry

namespace {

union AtomicData {
    CSimpleModelInfo *model;
    uint32_t id; // of a part of a clump
};

union FrameData {
    intptr_t id;
    CClumpModelInfo *model; // at the root of a clump
};

struct ClumpData {
    bool (*isVisible)(RpClump *clump);
    int32_t alpha;
};

const uint32_t ID_ATOMIC_DATA = 0x253F200;
const uint32_t ID_CLUMP_DATA = 0x253F201;
const uint32_t ID_FRAME_DATA = 0x253F202;

template <class Data>
Data &DataOf(void *object, int32_t offset) {
    return *reinterpret_cast<Data *>(static_cast<uint8_t *>(object) + offset);
}
AtomicData &DataOf(RpAtomic *atomic) { return DataOf<AtomicData>(atomic, CVisibilityPlugins::ms_atomicPluginOffset); }
FrameData &DataOf(RwFrame *frame) { return DataOf<FrameData>(frame, CVisibilityPlugins::ms_framePluginOffset); }
ClumpData &DataOf(RpClump *clump) { return DataOf<ClumpData>(clump, CVisibilityPlugins::ms_clumpPluginOffset); }

template <class Data>
void *ClearData(void *object, int32_t offset, int32_t) {
    DataOf<Data>(object, offset) = {};
    return object;
}

template <class Data>
void *CopyData(void *dst, void *src, int32_t offset, int32_t) {
    DataOf<Data>(dst, offset) = DataOf<Data>(src, offset);
    return dst;
}

void *ClumpConstructor(void *object, int32_t offset, int32_t) {
    DataOf<ClumpData>(object, offset) = { CVisibilityPlugins::DefaultVisibilityCB, 255 };
    return object;
}

void *ClumpCopyConstructor(void *dst, void *src, int32_t offset, int32_t) {
    DataOf<ClumpData>(dst, offset).isVisible = DataOf<ClumpData>(src, offset).isVisible;
    return dst;
}

} // namespace

bool CVisibilityPlugins::PluginAttach() {
    ms_atomicPluginOffset = RpAtomicRegisterPlugin(sizeof(AtomicData), ID_ATOMIC_DATA, ClearData<AtomicData>, nullptr,
                                                   CopyData<AtomicData>);
    ms_framePluginOffset =
        RwFrameRegisterPlugin(sizeof(FrameData), ID_FRAME_DATA, ClearData<FrameData>, nullptr, CopyData<FrameData>);
    ms_clumpPluginOffset =
        RpClumpRegisterPlugin(sizeof(ClumpData), ID_CLUMP_DATA, ClumpConstructor, nullptr, ClumpCopyConstructor);
    return ms_atomicPluginOffset != -1 && ms_clumpPluginOffset != -1;
}

void CVisibilityPlugins::SetAtomicModelInfo(RpAtomic *atomic, CSimpleModelInfo *info) { DataOf(atomic).model = info; }
CSimpleModelInfo *CVisibilityPlugins::GetAtomicModelInfo(RpAtomic *atomic) { return DataOf(atomic).model; }
void CVisibilityPlugins::SetAtomicId(RpAtomic *atomic, uint32_t id) { DataOf(atomic).id = id; }
uint32_t CVisibilityPlugins::GetAtomicId(RpAtomic *atomic) { return DataOf(atomic).id; }
void CVisibilityPlugins::SetAtomicFlag(RpAtomic *atomic, uint32_t flags) { DataOf(atomic).id |= flags; }
void CVisibilityPlugins::ClearAtomicFlag(RpAtomic *atomic, uint32_t flags) { DataOf(atomic).id &= ~flags; }

void CVisibilityPlugins::SetAtomicRenderCallback(RpAtomic *atomic, RpAtomicRenderCallBack callback) {
    RpAtomicSetRenderCallBack(atomic, callback);
}

void CVisibilityPlugins::SetFrameHierarchyId(RwFrame *frame, intptr_t id) { DataOf(frame).id = id; }
intptr_t CVisibilityPlugins::GetFrameHierarchyId(RwFrame *frame) { return DataOf(frame).id; }

void CVisibilityPlugins::SetClumpModelInfo(RpClump *clump, CClumpModelInfo *info) {
    DataOf(RpClumpGetFrame(clump)).model = info;
    if(info->m_type != MITYPE_VEHICLE)
        return;
    switch(static_cast<CVehicleModelInfo *>(info)->m_vehicleKind) {
    case VEHICLE_KIND_TRAIN:
    case VEHICLE_KIND_HELI:
    case VEHICLE_KIND_PLANE: DataOf(clump).isVisible = VehicleVisibilityCB_BigVehicle; break;
    case VEHICLE_KIND_NONE:
    case VEHICLE_KIND_CAR:
    case VEHICLE_KIND_BOAT:
    case VEHICLE_KIND_BIKE: DataOf(clump).isVisible = VehicleVisibilityCB; break;
    }
}

CClumpModelInfo *CVisibilityPlugins::GetClumpModelInfo(RpClump *clump) { return DataOf(RpClumpGetFrame(clump)).model; }
void CVisibilityPlugins::SetClumpAlpha(RpClump *clump, int alpha) { DataOf(clump).alpha = alpha; }
int CVisibilityPlugins::GetClumpAlpha(RpClump *clump) { return clump ? DataOf(clump).alpha : 255; }

// ---------------------------------------------------------------- distances

void CVisibilityPlugins::SetRWCamera(RwCamera *camera) {
    const auto square = [](float metres) {
        const float scaled = metres * TheCamera.m_fLODDistMultiplier;
        return scaled * scaled;
    };
    ms_pCamera = camera;
    ms_pCameraPosn = RwMatrixGetPos(RwFrameGetMatrix(RwCameraGetFrame(camera)));

    const int16_t mode = TheCamera.GetActiveCam().Mode;
    const bool looksDown = mode == MODE_TOP_DOWN || mode == MODE_TOP_DOWN_PED;
    ms_cullCompsDist = looksDown ? 1000000.0f : square(20.0f);
    ms_carBodyDist = square(15.0f);
    ms_bikeBodyDist = square(30.0f);
    ms_vehicleLod0Dist = square(70.0f);
    ms_vehicleLod1Dist = square(90.0f);
    ms_bigVehicleLod0Dist = square(60.0f);
    ms_bigVehicleLod1Dist = square(150.0f);
    ms_pedMiddleDist = square(15.0f);
    ms_pedFarDist = square(30.0f);
    ms_pedLod1Dist = square(60.0f);
}

float CVisibilityPlugins::GetDistanceSquaredFromCamera(const CVector &position) {
    return (position - CVector(*ms_pCameraPosn)).MagnitudeSqr();
}

float CVisibilityPlugins::GetDistanceSquaredFromCamera(RwFrame *frame) {
    return GetDistanceSquaredFromCamera(CVector(*RwMatrixGetPos(RwFrameGetLTM(frame))));
}

// ---------------------------------------------------------------- is a clump in sight?

bool CVisibilityPlugins::IsClumpVisible(RpClump *clump) { return DataOf(clump).isVisible(clump); }

bool CVisibilityPlugins::DefaultVisibilityCB(RpClump *) { return true; }

bool CVisibilityPlugins::FrustumSphereCB(RpClump *clump) {
    const CClumpModelInfo *info = GetClumpModelInfo(clump);
    const CColModel *model = info ? info->GetColModel() : nullptr;
    if(!model)
        return true; // nothing says how large it is
    RwSphere sphere;
    sphere.radius = model->boundingSphere.radius;
    const RwV3d centre = model->boundingSphere.centre;
    RwV3dTransformPoints(&sphere.center, &centre, 1, RwFrameGetLTM(RpClumpGetFrame(clump)));
    return RwCameraFrustumTestSphere(ms_pCamera, &sphere) != rw::SPHERE_OUTSIDE;
}

bool CVisibilityPlugins::VehicleVisibilityCB(RpClump *clump) {
    return GetDistanceSquaredFromCamera(RpClumpGetFrame(clump)) <= ms_vehicleLod1Dist && FrustumSphereCB(clump);
}

bool CVisibilityPlugins::VehicleVisibilityCB_BigVehicle(RpClump *clump) { return FrustumSphereCB(clump); }
