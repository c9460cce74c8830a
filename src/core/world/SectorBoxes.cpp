#include "core/world/SectorBoxes.h"

#include "collision/ColModel.h"
#include "control/places/Garages.h"
#include "core/world/World.h"
#include "entities/Entity.h"
#include "modelinfo/ModelInfo.h"

#include <algorithm>
#include <cmath>

uint32_t CSectorBoxes::ms_generation = 1;

// Four thousand things and their neighbours' share, 1 MB. When it is full, it begins anew.
static const int NUM_FOURS = 8192;
static CSectorBoxes::Four fours[NUM_FOURS];
static int numFours;
static uint32_t generationOfFours;

static struct {
    uint32_t generation;
    int16_t first, numBuildings, numDummies; // in `fours`
} sectors[NUMSECTORS_Y * NUMSECTORS_X];

static CBox BoxInWorld(CEntity &entity) {
    const CColModel *model = entity.GetColModel();
    if(!model) {
        const CVector &position = entity.GetPosition();
        return { position, position };
    }
    const CMatrix &matrix = entity.GetMatrix();
    const CVector half = (model->boundingBox.max - model->boundingBox.min) * 0.5f;
    const CVector centre = matrix * (model->boundingBox.min + half);
    const float margin = 0.01f + 0.001f * half.Magnitude(); // m; a matrix is never quite without scale
    const auto reach = [&](float right, float forward, float up) {
        return std::fabs(right) * half.x + std::fabs(forward) * half.y + std::fabs(up) * half.z + margin;
    };
    const CVector size(reach(matrix.right.x, matrix.forward.x, matrix.up.x),
                       reach(matrix.right.y, matrix.forward.y, matrix.up.y),
                       reach(matrix.right.z, matrix.forward.z, matrix.up.z));
    CBox box = { centre - size, centre + size };
    if(CModelInfo::IsCraneModel(entity.m_modelIndex)) { // wherever it turns
        const CRect all = entity.GetBoundRect();
        box.min.x = all.left, box.min.y = all.top;
        box.max.x = all.right, box.max.y = all.bottom;
    }
    return box;
}

static CSectorBoxes::Four *TakeFour() {
    if(numFours == NUM_FOURS)
        return nullptr;
    fours[numFours].boxes = CFourBoxes();
    return &fours[numFours++];
}

// Of what stands only the doors of garages begin and cease to be solid.
static bool MayBeMet(const CEntity &entity) {
    return entity.bRespondsToCollision || CGarages::IsModelIndexADoor(entity.m_modelIndex);
}

// False when there is no room for all of them.
static bool Pack(const CSector &sector, eSectorList list, int16_t &outNum) {
    const int first = numFours;
    CSectorBoxes::Four *four = nullptr;
    int num = 0;
    for(int i = 0; i < 2; i++)
        for(const CPtrNode *node = sector.m_lists[list + i].first; node; node = node->next) {
            CEntity *entity = static_cast<CEntity *>(node->item);
            if(!MayBeMet(*entity))
                continue;
            if(num % 4 == 0 && !(four = TakeFour()))
                return false;
            four->boxes.Set(num % 4, BoxInWorld(*entity));
            four->entities[num % 4] = entity;
            four->models[num % 4] = entity->GetColModel();
            num++;
        }
    outNum = static_cast<int16_t>(numFours - first);
    return true;
}

CSectorBoxes::Content CSectorBoxes::Get(const CSector &sector) {
    auto &entry = sectors[&sector - &CWorld::ms_aSectors[0][0]];
    if(entry.generation != ms_generation) {
        if(generationOfFours != ms_generation) {
            generationOfFours = ms_generation;
            numFours = 0;
        }
        const auto pack = [&] {
            entry.first = static_cast<int16_t>(numFours);
            return Pack(sector, SECTORLIST_BUILDINGS, entry.numBuildings) &&
                   Pack(sector, SECTORLIST_DUMMIES, entry.numDummies);
        };
        if(!pack()) {
            generationOfFours = ++ms_generation;
            numFours = 0;
            pack(); // the pools of buildings and dummies fit
        }
        entry.generation = ms_generation;
    }
    const Four *buildings = fours + entry.first, *dummies = buildings + entry.numBuildings;
    return { { buildings, dummies }, { dummies, dummies + entry.numDummies } };
}
