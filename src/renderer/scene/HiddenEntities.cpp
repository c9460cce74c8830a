// What stands behind houses is not drawn. Its lamps and shadows stay, as they reach round corners.

#include "core/game/Scene.h"
#include "extras/looks/CustomPipes.h"
#include "extras/looks/WorldRender.h"
#include "fakerw/Rp.h"
#include "fakerw/Rw.h"
#include "peds/body/Ped.h"
#include "renderer/scene/DepthPicture.h"
#include "renderer/scene/Renderer.h"
#include "renderer/scene/VisibilityPlugins.h"
#include "rw/RwHelper.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>

using Model = rw::mtl::InstanceDataHeader;

static CDepthPicture picture;

static RpAtomic *atomicOf(const CEntity *entity) {
    const bool isAtomic = entity->m_rwObject && RwObjectGetType(entity->m_rwObject) == rpATOMIC;
    return isAtomic ? reinterpret_cast<RpAtomic *>(entity->m_rwObject) : nullptr;
}

static RwMatrix toPicture(RpAtomic *atomic) {
    RwMatrix matrix;
    rw::Matrix::mult(&matrix, RwFrameGetLTM(RpAtomicGetFrame(atomic)), RwCameraGetViewMatrix(Scene.camera));
    return matrix;
}

// ---------------------------------------------------------------- houses

struct House {
    RpAtomic *atomic;
    float distance; // square
};

static int findHouses(CRenderer::EntityList list, House *houses) {
    const float SMALLEST = 0.1f; // radius, of the distance; less hides next to nothing
    int count = 0;
    for(const CEntity *entity : list) {
        RpAtomic *const atomic = entity->IsBuilding() ? atomicOf(entity) : nullptr;
        const float distance = CVisibilityPlugins::GetDistanceSquaredFromCamera(entity->GetBoundCentre());
        const float radius = entity->GetBoundRadius();
        if(atomic && radius * radius > distance * SMALLEST * SMALLEST && WorldRender::IsSolid(atomic))
            houses[count++] = { atomic, distance };
    }
    return count;
}

static void drawHouse(RpAtomic *atomic) {
    const Model *model = rw::mtl::instanceAtomic(atomic);
    const RpGeometry *geometry = RpAtomicGetGeometry(atomic);
    const RwMatrix matrix = toPicture(atomic);
    for(int i = 0; i < model->numBoxes; i++) {
        const int first = i * Model::TRIANGLES_OF_A_BOX;
        const int count = std::min(Model::TRIANGLES_OF_A_BOX, geometry->numTriangles - first);
        if(!picture.Hides(model->boxes[i], matrix))
            picture.Add(geometry->morphTargets[0].vertices, std::span(geometry->triangles + first, count), matrix);
    }
}

// From the camera outwards: most of the far ones are hidden by then.
static void drawHouses() {
    static House houses[CRenderer::MAX_VISIBLE];
    const int count = findHouses(gbNewRenderer ? CRenderer::VisibleBuildings() : CRenderer::VisibleEntities(), houses);
    std::sort(houses, houses + count, [](const House &a, const House &b) { return a.distance < b.distance; });
    for(const House &house : std::span(houses, count))
        drawHouse(house.atomic);
}

// ---------------------------------------------------------------- behind them

static bool isAtomicHidden(RpAtomic *atomic) {
    const Model *model = rw::mtl::instanceAtomic(atomic);
    if(!model)
        return true;
    const RwMatrix matrix = toPicture(atomic);
    return std::all_of(model->boxes, model->boxes + model->numBoxes,
                       [&](const rw::BBox &box) { return picture.Hides(box, matrix); });
}

static bool isBodyHidden(const RpHAnimHierarchy &skeleton) {
    const float AROUND = 1.0f; // m; as far as a weapon reaches out of the hand
    if(!skeleton.matrices || skeleton.numNodes == 0)
        return false;
    rw::BBox box;
    box.initialize(&skeleton.matrices[0].pos);
    for(int i = 1; i < skeleton.numNodes; i++)
        box.addPoint(&skeleton.matrices[i].pos);
    box.inf = box.inf - rw::V3d{ AROUND, AROUND, AROUND };
    box.sup = box.sup + rw::V3d{ AROUND, AROUND, AROUND };
    return picture.Hides(box, *RwCameraGetViewMatrix(Scene.camera));
}

static bool isClumpHidden(RpClump *clump) {
    if(const RpHAnimHierarchy *skeleton = GetAnimHierarchyFromSkinClump(clump))
        return isBodyHidden(*skeleton);
    bool isHidden = true;
    RpClumpForAllAtomics(
        clump,
        [](RpAtomic *atomic, void *data) {
            const bool isSeen = RpAtomicGetFlags(atomic) & rw::Atomic::RENDER && !isAtomicHidden(atomic);
            *static_cast<bool *>(data) = !isSeen;
            return isSeen ? nullptr : atomic;
        },
        &isHidden);
    return isHidden;
}

static bool isHidden(const CEntity *entity) {
    if(!entity || !entity->m_rwObject || !entity->bIsVisible) // panes: the glass is drawn by itself
        return true;
    if(CustomPipes::IsMirrored(entity))
        return false;
    if(RpAtomic *atomic = atomicOf(entity))
        return isAtomicHidden(atomic);
    if(!isClumpHidden(reinterpret_cast<RpClump *>(entity->m_rwObject)))
        return false;
    const CVehicle *vehicle = As<CVehicle>(entity); // whoever sits in it may look out of it
    return !vehicle || (isHidden(vehicle->pDriver) && std::ranges::all_of(vehicle->pPassengers, isHidden));
}

static void leaveOutHidden(CEntity **list, int32_t &count) {
    count = static_cast<int32_t>(std::remove_if(list, list + count, isHidden) - list);
}

bool CRenderer::IsBoxHidden(const CVector &centre, const CVector &size) {
    const rw::BBox box = { centre + size * 0.5f, centre - size * 0.5f };
    return rw::mtl::isBoxHidden && picture.Hides(box, *RwCameraGetViewMatrix(Scene.camera));
}

void CRenderer::LeaveOutHidden() {
    picture.Clear(RwCameraGetNearClipPlane(Scene.camera));
    drawHouses();
    rw::mtl::isBoxHidden = [](const rw::BBox &box, const RwMatrix &toPicture) { return picture.Hides(box, toPicture); };
    leaveOutHidden(ms_aVisibleEntityPtrs, ms_nNoOfVisibleEntities);
    leaveOutHidden(ms_aVisibleVehiclePtrs, ms_nNoOfVisibleVehicles);
    leaveOutHidden(ms_aVisibleBuildingPtrs, ms_nNoOfVisibleBuildings);
    CVisibilityPlugins::LeaveOutFadingEntities(isHidden);
}
