// What a bike touches: the road under its springs, and other things with its body.

#include "vehicles/bikes/BikeFrame.h"

#include "collision/ColModel.h"
#include "collision/Collision.h"
#include "collision/SurfaceTable.h"
#include "fakerw/Rw.h"
#include "modelinfo/VehicleModelInfo.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>

int CBike::ProcessEntityCollision(CEntity *entity, CColPoint *colPoints) {
    if(m_entityStatus != STATUS_SIMPLE)
        bCollisionProcessed = true;
    CColModel *model = GetColModel(), *other = entity->GetColModel();
    if(!model || !other)
        return 0;

    // Wheels do not climb on people, nor on what the bike passes through.
    const bool hasSprings = !bSkippedCollision && !bBeingShifted && !entity->IsPed();
    float before[NUM_BIKE_LINES];
    std::ranges::copy(m_suspensionRatio, before);
    const int8_t numLines = model->numLines;
    if(!hasSprings)
        model->numLines = 0;
    const int numContacts = CCollision::ProcessColModels(GetMatrix(), *model, entity->GetMatrix(), *other, colPoints,
                                                         m_wheelColPoints, m_suspensionRatio);
    model->numLines = numLines;

    bool isCarried = false;
    for(int i = 0; i < NUM_BIKE_LINES; i++)
        if(m_suspensionRatio[i] < 1.0f && m_suspensionRatio[i] < before[i]) {
            isCarried = true;
            StandOn(i, entity);
        }
    if(numContacts <= 0 && !isCarried)
        return 0;
    AddCollisionRecord(entity);
    if(!entity->IsBuilding())
        static_cast<CPhysical *>(entity)->AddCollisionRecord(this);
    const bool isFixed = entity->IsBuilding() || (entity->IsPhysical() && static_cast<CPhysical *>(entity)->bUnmovable);
    if(numContacts > 0 && isFixed)
        bTouchedStatic = true;
    return numContacts;
}

void CBike::StandOn(int line, CEntity *entity) {
    m_surfaceTouched = m_wheelColPoints[line].surfaceB;
    const bool canMove = entity->IsVehicle() || entity->IsObject();
    SetReference(m_wheelGroundPhysical[line], canMove ? static_cast<CPhysical *>(entity) : nullptr);
    if(canMove)
        m_wheelGroundOffset[line] = m_wheelColPoints[line].point - entity->GetPosition();
}

void CBike::RemoveRefsToVehicle(CEntity *entity) {
    std::ranges::replace(m_wheelGroundPhysical, static_cast<CPhysical *>(entity), nullptr);
}

// Tyres that bullets hit.
bool CBike::SetUpWheelColModel(CColModel *model) {
    const CColModel *own = GetColModel();
    if(!own || !m_bikeNodes[BIKE_WHEEL_FRONT] || !m_bikeNodes[BIKE_WHEEL_REAR])
        return false;
    model->boundingSphere = own->boundingSphere;
    model->boundingBox = own->boundingBox;
    const float radius = 0.5f * GetVehicleModelInfo().m_wheelScale;
    const CMatrix toBike = Invert(GetMatrix());
    const auto place = [&](eBikeNode node) { return toBike * CVector(RwFrameGetLTM(m_bikeNodes[node])->pos); };
    model->spheres[0].Set(radius, place(BIKE_WHEEL_FRONT), SURFACE_TYRE, CAR_PIECE_WHEEL_LF);
    model->spheres[1].Set(radius, place(BIKE_WHEEL_REAR), SURFACE_TYRE, CAR_PIECE_WHEEL_LR);
    model->numSpheres = NUM_BIKE_WHEELS;
    return true;
}
