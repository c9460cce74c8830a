#include "objects/ObjectData.h"

#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "objects/Object.h"

CObjectInfo CObjectData::ms_aObjectInfo[NUMOBJECTINFO];

void CObjectData::SetObjectData(int modelIndex, CObject &object) {
    const CBaseModelInfo *model = CModelInfo::GetModelInfo(modelIndex);
    if(!model || model->m_objectDataId < 0 || model->m_objectDataId >= NUMOBJECTINFO)
        return;
    const CObjectInfo &info = ms_aObjectInfo[model->m_objectDataId];
    object.m_fMass = info.mass;
    object.m_fTurnMass = info.turnMass;
    object.m_fAirResistance = info.airResistance;
    object.m_fElasticity = info.elasticity;
    object.m_fBuoyancy = info.buoyancy;
    object.uprootLimit = info.uprootLimit;
    object.collisionDamageMultiplier = info.collisionDamageMultiplier;
    object.collisionDamageEffect = info.collisionDamageEffect;
    object.specialCollisionResponse = info.specialCollisionResponse;
    object.cameraAvoids = info.cameraAvoids;

    const float FIXED_TO_THE_GROUND = 99998.0f; // kg
    if(info.mass >= FIXED_TO_THE_GROUND) {
        object.bUsesGravity = false;
        object.bUnmovable = true;
        object.bUnmovableStatic = true;
        object.bExplosionProof = true;
    }
}
