/*
 * Gets a loaded person ready to be drawn and to be hit. SetClump() gives the frames their ids,
 * makes a hit model if there is none yet and derives geometries with fewer triangles for use at a
 * distance; DeleteRwObject() gives all of this up again. The two Animate functions move the
 * spheres of the one hit model to the bones of the clump they are given, so a result holds only
 * until the next such call on the same model.
 */
#include "modelinfo/PedModelInfo.h"

#include "animation/AnimManager.h"
#include "collision/ColModel.h"
#include "collision/SurfaceTable.h"
#include "core/debug/Debug.h"
#include "extras/looks/CustomPipes.h"
#include "fakerw/Rp.h"
#include "modelinfo/ModelInfo.h"
#include "rw/CoarserGeometry.h"
#include "rw/RwHelper.h"

#include <algorithm>
#include <array>

CPedModelInfo *CPedModelInfo::Find(int id) {
    CBaseModelInfo *info = CModelInfo::GetModelInfo(id);
    return info && info->m_type == MITYPE_PED ? static_cast<CPedModelInfo *>(info) : nullptr;
}

const RwObjectNameIdAssocation CPedModelInfo::m_pPedIds[] = {
    { "Smid", PED_NODE_MID, 0 },
    { "Shead", PED_NODE_HEAD, 0 },
    { "Supperarml", PED_NODE_UPPERARM_L, 0 },
    { "Supperarmr", PED_NODE_UPPERARM_R, 0 },
    { "SLhand", PED_NODE_HAND_L, 0 },
    { "SRhand", PED_NODE_HAND_R, 0 },
    { "Supperlegl", PED_NODE_UPPERLEG_L, 0 },
    { "Supperlegr", PED_NODE_UPPERLEG_R, 0 },
    { "Sfootl", PED_NODE_FOOT_L, 0 },
    { "Sfootr", PED_NODE_FOOT_R, 0 },
    { "Slowerlegr", PED_NODE_LOWERLEG_R, 0 },
    { nullptr, 0, 0 },
};

// ---------------------------------------------------------------- engine objects

void CPedModelInfo::DeleteRwObject() {
    // Goes before the clump, because m_whole points at a geometry of that clump. Left in place, it
    // could match another geometry that is later made at the same address.
    DeleteCoarser();
    CClumpModelInfo::DeleteRwObject();
    delete m_hitColModel;
    m_hitColModel = nullptr;
}

// The base class has to take the clump first, as MakeCoarser() reads it from m_clump. The hit
// model may exist already, when one of the Animate functions was called earlier, and is then kept.
void CPedModelInfo::SetClump(RpClump *clump) {
    CustomPipes::AttachRimPipe(clump);
    CClumpModelInfo::SetClump(clump);
    SetFrameIds(m_pPedIds);
    if(!m_hitColModel)
        CreateHitColModelSkinned();
    SetAtomicRenderCallbacks();
    MakeCoarser();
}

// ---------------------------------------------------------------- coarser looks

void CPedModelInfo::MakeCoarser() {
    const float shares[NUM_COARSER_DETAILS] = { 0.35f, 0.1f }; // of the triangles: 650 and 180 for most people
    // Frees what an earlier clump left and nulls m_whole. If the function then returns early,
    // GetCoarser() answers null and the whole geometry is drawn.
    DeleteCoarser();
    RpAtomic *atomic = GetFirstAtomic(m_clump);
    RpGeometry *whole = atomic ? RpAtomicGetGeometry(atomic) : nullptr;
    if(!whole || !RpSkinGeometryGetSkin(whole))
        return;
    // Only the geometry of the first atomic gets coarser versions; GetCoarser() compares against
    // this pointer and answers null for others. The pointer is borrowed, while those in m_coarser
    // are owned.
    m_whole = whole;
    for(int i = 0; i < NUM_COARSER_DETAILS; i++)
        m_coarser[i] = MakeCoarserGeometry(whole, shares[i]);
}

void CPedModelInfo::DeleteCoarser() {
    for(RpGeometry *&geometry : m_coarser) {
        if(geometry)
            RpGeometryDestroy(geometry);
        geometry = nullptr;
    }
    m_whole = nullptr;
}

// ---------------------------------------------------------------- what shots and fists hit

namespace {

struct HitSphere {
    ePedNode node;
    uint8_t piece;
    float x, z; // from the bone
    float radius;
};

// The place in this table ties things together: CreateHitColModelSkinned() gives sphere i its
// radius and piece, and MoveSpheres() gives the same i its centre. One body part may have several
// spheres, such as the three on PED_NODE_MID, and a lower leg shares its piece with the foot below
// it.
const HitSphere m_pColNodeInfos[] = {
    { PED_NODE_HEAD, 6, 0.0f, 0.05f, 0.15f },         { PED_NODE_MID, 0, 0.0f, 0.15f, 0.2f },
    { PED_NODE_MID, 0, 0.0f, -0.05f, 0.25f },         { PED_NODE_MID, 1, 0.0f, -0.25f, 0.25f },
    { PED_NODE_UPPERARM_L, 2, 0.03f, -0.05f, 0.16f }, { PED_NODE_UPPERARM_R, 3, -0.03f, -0.05f, 0.16f },
    { PED_NODE_LOWERLEG_L, 4, 0.0f, 0.15f, 0.2f },    { PED_NODE_LOWERLEG_R, 5, 0.0f, 0.15f, 0.2f },
    { PED_NODE_FOOT_L, 4, 0.0f, 0.15f, 0.15f },       { PED_NODE_FOOT_R, 5, 0.0f, 0.15f, 0.15f },
};
const int NUM_HIT_SPHERES = std::size(m_pColNodeInfos);

// toSpace takes the world, where the bones are, into the space that is asked for.
void MoveSpheres(CColModel &model, RpClump *clump, const RwMatrix &toSpace) {
    // Without bones the spheres stay where the last call left them, or at the origin if there was
    // none.
    RpHAnimHierarchy *hierarchy = GetAnimHierarchyFromSkinClump(clump);
    if(!hierarchy || !RpHAnimHierarchyGetMatrixArray(hierarchy))
        return;
    for(int i = 0; i < NUM_HIT_SPHERES; i++) {
        const HitSphere &sphere = m_pColNodeInfos[i];
        // From the node to the bone's tag, and from the tag to its place in the matrix array; that
        // place is -1 when the skeleton lacks the bone.
        const int32_t bone = RpHAnimIDGetIndex(hierarchy, ConvertPedNode2BoneTag(sphere.node));
        const RwMatrix &matrix =
            RpHAnimHierarchyGetMatrixArray(hierarchy)[std::max(bone, 0)]; // the root for a missing one
        RwV3d centre;
        RwV3dTransformPoints(&centre, &matrix.pos, 1, &toSpace);
        // The offset is added after the transform, so it runs along the axes of the space asked
        // for and does not turn with the bone. A head bone at (0, 0, 0.7) puts its sphere at (0,
        // 0, 0.75).
        model.spheres[i].centre = CVector(centre) + CVector(sphere.x, 0.0f, sphere.z);
    }
}

} // namespace

void CPedModelInfo::CreateHitColModelSkinned() {
    m_hitColModel = new CColModel;
    if(!m_hitColModel)
        return;
    CColModel &model = *m_hitColModel;
    const CVector origin(0.0f, 0.0f, 0.0f);
    // Sphere and box are fixed around the origin of the person. MoveSpheres() changes only the
    // small spheres, so these bounds do not follow into the world.
    model.boundingSphere = { origin, 2.0f };
    model.boundingBox = { CVector(-0.5f, -0.5f, -1.2f), CVector(0.5f, 0.5f, 1.2f) };
    model.numSpheres = NUM_HIT_SPHERES;
    // RwMalloc() gives raw memory, so the loop below has to set each sphere in full. The centres
    // are placeholders until MoveSpheres() runs.
    model.spheres = static_cast<CColSphere *>(RwMalloc(NUM_HIT_SPHERES * sizeof(CColSphere)));
    for(int i = 0; i < NUM_HIT_SPHERES; i++)
        model.spheres[i].Set(m_pColNodeInfos[i].radius, origin, SURFACE_PED, m_pColNodeInfos[i].piece);
}

CColModel *CPedModelInfo::AnimatePedColModelSkinned(RpClump *clump) {
    if(!m_hitColModel)
        CreateHitColModelSkinned();
    if(!m_hitColModel)
        return nullptr;
    RwMatrix toClump = {};
    // The bones' matrices are in the world; the inverse of the clump's own matrix brings them into
    // its space.
    RwMatrixInvert(&toClump, RwFrameGetMatrix(RpClumpGetFrame(clump)));
    MoveSpheres(*m_hitColModel, clump, toClump);
    return m_hitColModel;
}

CColModel *CPedModelInfo::AnimatePedColModelSkinnedWorld(RpClump *clump) {
    if(!m_hitColModel)
        CreateHitColModelSkinned();
    if(!m_hitColModel)
        return nullptr;
    RwMatrix world = {};
    // The bones are in the world already, so the identity leaves their positions as they are.
    RwMatrixSetIdentity(&world);
    MoveSpheres(*m_hitColModel, clump, world);
    return m_hitColModel;
}
