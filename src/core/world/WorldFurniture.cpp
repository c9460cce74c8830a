// Things that the map places roughly and that are put down on the ground once it is there.

#include "collision/ColModel.h"
#include "collision/ColPoint.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "entities/Dummy.h"
#include "modelinfo/ModelIndices.h"

#include <algorithm>
#include <array>

// The indices change with each set of data, so the lists hold where they stand.
static const int16_t *const furniture[] = {
    &MI_PARKINGMETER,  &MI_PHONEBOOTH1,    &MI_WASTEBIN,
    &MI_BIN,           &MI_POSTBOX1,       &MI_NEWSSTAND,
    &MI_TRAFFICCONE,   &MI_DUMP1,          &MI_ROADWORKBARRIER1,
    &MI_BUSSIGN1,      &MI_NOPARKINGSIGN1, &MI_PHONESIGN,
    &MI_FIRE_HYDRANT,  &MI_BOLLARDLIGHT,   &MI_PARKTABLE,
    &MI_PARKINGMETER2, &MI_TELPOLE02,      &MI_PARKBENCH,
    &MI_BARRIER1,      &MI_TREE2,          &MI_TREE3,
    &MI_TREE6,         &MI_TREE8,          &MI_VEG_PALM01,
    &MI_VEG_PALM02,    &MI_VEG_PALM03,     &MI_VEG_PALM04,
    &MI_VEG_PALM05,    &MI_VEG_PALM06,     &MI_VEG_PALM07,
    &MI_VEG_PALM08,
};
// They reach over the road: what counts is where their pole stands.
static const int16_t *const lights[] = {
    &MI_SINGLESTREETLIGHTS1,       &MI_SINGLESTREETLIGHTS2, &MI_SINGLESTREETLIGHTS3, &MI_TRAFFICLIGHTS_TARVO,
    &MI_TRAFFICLIGHTS_TWOVERTICAL, &MI_MLAMPPOST,           &MI_STREETLAMP1,         &MI_STREETLAMP2,
};

template <int SIZE>
static bool Contains(const int16_t *const (&list)[SIZE], int model) {
    return std::any_of(std::begin(list), std::end(list), [model](const int16_t *index) { return *index == model; });
}

static CVector FindFoot(const CColModel &model) {
    if(model.numBoxes == 1)
        return (model.boxes[0].min + model.boxes[0].max) * 0.5f;
    CVector foot(0.0f, 0.0f, 0.0f);
    float lowest = 1000.0f;
    for(int i = 0; i < model.numSpheres; i++)
        if(model.spheres[i].centre.z < lowest) {
            lowest = model.spheres[i].centre.z;
            foot = model.spheres[i].centre;
        }
    return foot;
}

void CWorld::RepositionOneObject(CEntity *entity) {
    const int model = entity->m_modelIndex;
    const CColModel *colModel = model != MODEL_NONE ? entity->GetColModel() : nullptr;
    if(!colModel)
        return;
    const float bottom = colModel->boundingBox.min.z;
    const float height = colModel->boundingBox.max.z - bottom;
    CVector position = entity->GetPosition();
    if(model == MI_BUOY) {
        const float WATER_LEVEL = 6.0f;
        position.z = WATER_LEVEL - 0.3f * height;
    } else {
        CVector from = position;
        if(Contains(lights, model))
            from = entity->GetMatrix() * FindFoot(*colModel);
        else if(!Contains(furniture, model))
            return;
        from.z = position.z + std::max(height, 2.0f);
        CColPoint hit;
        CEntity *ground;
        const bool isFound = ProcessVerticalLine(from, -1000.0f, hit, ground, BUILDINGS);
        position.z = (isFound ? hit.point.z : 0.0f) - bottom;
    }
    entity->SetPosition(position);
    entity->ShowWhereItIs();
}

void CWorld::RepositionCertainDynamicObjects() {
    for(CDummy *dummy : CPools::ms_pDummyPool->Backwards())
        RepositionOneObject(dummy);
}
