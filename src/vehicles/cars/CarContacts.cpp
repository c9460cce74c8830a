// Tyres that bullets can hit, and cars that are put down on the road.

#include "collision/ColModel.h"
#include "collision/SurfaceTable.h"
#include "core/world/World.h"
#include "fakerw/Rw.h"
#include "modelinfo/VehicleModelInfo.h"
#include "vehicles/cars/Automobile.h"

bool CAutomobile::GetAllWheelsOffGround() const { return m_driveWheelsOnGround == 0; }

// ---------------------------------------------------------------- tyres that bullets hit

bool CAutomobile::SetUpWheelColModel(CColModel *model) {
    const CColModel *own = GetColModel();
    if(IsAircraft() || !own)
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
        if(CWorld::ProcessVerticalLine(above, ends[i].z - REACH, ground, entity, BUILDINGS)) {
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
