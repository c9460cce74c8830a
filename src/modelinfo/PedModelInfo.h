#pragma once

#include "animation/AnimIds.h"
#include "modelinfo/ClumpModelInfo.h"
#include "peds/PedType.h"

class CPedModelInfo : public CClumpModelInfo {
public:
    AssocGroupId m_animGroup = ANIMGROUP_MAN;
    ePedType m_pedType = PEDTYPE_CIVMALE;
    int32_t m_pedStatType = 0;
    uint32_t m_carsCanDrive = 0;           // one bit for each eVehicleClass
    CColModel *m_hitColModel = nullptr;    // its own; follows the bones
    uint8_t m_radioStations[2] = { 0, 0 }; // that he likes

    CPedModelInfo() : CClumpModelInfo(MITYPE_PED) {}
};
