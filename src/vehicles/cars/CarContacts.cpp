// What a car touches: the road under its springs, and other things with its body.

#include "collision/ColModel.h"
#include "collision/Collision.h"
#include "collision/SurfaceTable.h"
#include "core/world/World.h"
#include "fakerw/Rw.h"
#include "modelinfo/VehicleModelInfo.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>
#include <cmath>

int CAutomobile::ProcessEntityCollision(CEntity *entity, CColPoint *colPoints) {
    if(m_entityStatus != STATUS_SIMPLE)
        bCollisionProcessed = true;
    CColModel *model = GetSpringModel(), *other = entity->GetColModel();
    if(!model || !other)
        return 0;

    // Wheels do not climb on people, nor on what the car passes through.
    const bool hasSprings = !bSkippedCollision && !bBeingShifted && !entity->IsPed();
    float before[NUM_CAR_WHEELS];
    std::ranges::copy(m_suspensionRatio, before);
    const int8_t numLines = model->numLines;
    if(!hasSprings)
        model->numLines = 0;
    const int numContacts = CCollision::ProcessColModels(GetMatrix(), *model, entity->GetMatrix(), *other, colPoints,
                                                         m_wheelColPoints, m_suspensionRatio);
    model->numLines = numLines;

    bool isCarried = false;
    for(int i = 0; i < NUM_CAR_WHEELS; i++)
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

void CAutomobile::StandOn(int wheel, CEntity *entity) {
    m_surfaceTouched = m_wheelColPoints[wheel].surfaceB;
    CPhysical *&ground = m_wheelGroundPhysical[wheel];
    ground = nullptr;
    if(!entity->IsVehicle() && !entity->IsObject())
        return;
    ground = static_cast<CPhysical *>(entity);
    m_wheelGroundOffset[wheel] = m_wheelColPoints[wheel].point - entity->GetPosition();
    entity->RegisterReference(reinterpret_cast<CEntity **>(&ground));
}

void CAutomobile::RemoveRefsToVehicle(CEntity *entity) {
    std::ranges::replace(m_wheelGroundPhysical, static_cast<CPhysical *>(entity), nullptr);
}

float CAutomobile::GetHeightAboveRoad() const { return m_heightAboveRoad; }
bool CAutomobile::GetAllWheelsOffGround() const { return m_driveWheelsOnGround == 0; }

// ---------------------------------------------------------------- tyres that bullets hit

bool CAutomobile::SetUpWheelColModel(CColModel *model) {
    const eVehicleAppearance appearance = GetVehicleAppearance();
    const CColModel *own = GetColModel();
    if(appearance == VEHICLE_APPEARANCE_HELI || appearance == VEHICLE_APPEARANCE_PLANE || !own)
        return false;
    static const struct {
        eCarNode node;
        uint8_t piece;
    } wheels[] = { { CAR_WHEEL_LF, CAR_PIECE_WHEEL_LF }, { CAR_WHEEL_RF, CAR_PIECE_WHEEL_RF },
                   { CAR_WHEEL_LB, CAR_PIECE_WHEEL_LR }, { CAR_WHEEL_RB, CAR_PIECE_WHEEL_RR },
                   { CAR_WHEEL_LM, CAR_PIECE_WHEEL_LR }, { CAR_WHEEL_RM, CAR_PIECE_WHEEL_RR } };
    model->boundingSphere = own->boundingSphere;
    model->boundingBox = own->boundingBox;
    model->numSpheres = 0;
    const float radius = 0.5f * GetVehicleModelInfo().m_wheelScale;
    for(const auto &wheel : wheels)
        if(RwFrame *frame = m_carNodes[wheel.node])
            model->spheres[model->numSpheres++].Set(radius, CVector(RwFrameGetMatrix(frame)->pos), SURFACE_TYRE,
                                                    wheel.piece);
    return true;
}

// ---------------------------------------------------------------- put down on the road

// Without springs, for cars that are placed: front and rear stand on the ground below them.
void CAutomobile::PlaceOnRoadProperly() {
    const float REACH = 5.0f; // m up and down
    const CBox &box = GetColModel()->boundingBox;
    CVector ends[] = { GetPosition() + GetForward() * box.max.y, GetPosition() + GetForward() * box.min.y };
    float *const known[] = { &m_fMapObjectHeightAhead, &m_fMapObjectHeightBehind };
    for(int i = 0; i < 2; i++) {
        CColPoint ground;
        CEntity *entity = nullptr;
        const CVector above = ends[i] + CVector(0.0f, 0.0f, REACH);
        if(CWorld::ProcessVerticalLine(above, ends[i].z - REACH, ground, entity, true, false, false, false, false,
                                       false, nullptr)) {
            *known[i] = ground.point.z;
            m_pCurGroundEntity = entity;
        }
        ends[i].z = *known[i];
    }
    CVector along = ends[0] - ends[1];
    along.Normalise();
    CVector right(along.y, -along.x, 0.0f);
    right.Normalise();
    GetMatrix().right = right;
    GetMatrix().forward = along;
    GetMatrix().up = CrossProduct(right, along);
    CVector place = GetPosition();
    place.z = (ends[0].z + ends[1].z) / 2.0f + m_heightAboveRoad;
    SetPosition(place);
}
