#pragma once

#include "animation/AnimIds.h"
#include "modelinfo/ClumpModelInfo.h"
#include "peds/kinds/PedType.h"

namespace rw {
struct Geometry;
} // namespace rw

class CPedModelInfo : public CClumpModelInfo {
public:
    AssocGroupId m_animGroup = ANIMGROUP_MAN;
    ePedType m_pedType = PEDTYPE_CIVMALE;
    int32_t m_pedStatType = 0;
    uint32_t m_carsCanDrive = 0;           // one bit for each eVehicleClass
    CColModel *m_hitColModel = nullptr;    // its own; follows the bones
    uint8_t m_radioStations[2] = { 0, 0 }; // that he likes

    static const RwObjectNameIdAssocation m_pPedIds[]; // the ids are ePedNode

    CPedModelInfo() : CClumpModelInfo(MITYPE_PED) {}
    static CPedModelInfo *Find(int id); // null when that model is no person

    void DeleteRwObject() override;
    void SetClump(rw::Clump *clump) override;

    // From afar nobody sees most of a person's triangles, and they cost more than anything else on a busy street.
    enum Detail { DETAIL_MIDDLE, DETAIL_FAR, NUM_COARSER_DETAILS };
    // Null when there is none for this geometry: draw the whole one.
    rw::Geometry *GetCoarser(const rw::Geometry *whole, Detail detail) const {
        return whole == m_whole ? m_coarser[detail] : nullptr;
    }

    // Puts the spheres of the hit model where the bones of this instance are: in the instance's own space, or in the
    // world. All instances share the model, so use it at once. Null, after a report, when there is no room for one.
    CColModel *AnimatePedColModelSkinned(rw::Clump *clump);
    CColModel *AnimatePedColModelSkinnedWorld(rw::Clump *clump);

private:
    void SetAtomicRenderCallbacks(); // renderer/scene/ModelCallbacks.cpp
    void CreateHitColModelSkinned();
    void MakeCoarser();
    void DeleteCoarser();

    const rw::Geometry *m_whole = nullptr; // of the loaded clump, from which the others were made
    rw::Geometry *m_coarser[NUM_COARSER_DETAILS] = {};
};
