#include "objects/Stinger.h"

#include "animation/AnimManager.h"
#include "animation/RpAnimBlend.h"
#include "collision/ColPoint.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "peds/kinds/CopPed.h"
#include "renderer/effects/Particle.h"
#include "vehicles/bikes/Bike.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>
#include <cmath>

int32_t NumOfStingerSegments;

static const float UNROLL_TIME = 2500.0f; // ms
static const float FULL_THROW = 60.0f;    // degrees

CStingerSegment::CStingerSegment() {
    creatorKind = OBJECT_CREATED_BY_SPIKE_STRIP;
    NumOfStingerSegments++;
}

CStingerSegment::~CStingerSegment() { NumOfStingerSegments--; }

// ---------------------------------------------------------------- life

// How long he has been throwing, in seconds; below 0 while he does not.
static float GetThrowTime(const CPed &ped) {
    rw::Clump *clump = ped.m_rwObject ? ped.GetClump() : nullptr;
    const CAnimBlendAssociation *animation =
        clump ? RpAnimBlendClumpGetAssociation(clump, ANIM_WEAPON_THROWU) : nullptr;
    return animation ? animation->currentTime : -1.0f;
}

void CStinger::Deploy(CPed *ped) {
    if(NumOfStingerSegments >= MAX_STINGER_SEGMENTS || isDeployed || ped->m_bInVehicle || !ped->IsPedInControl() ||
       GetThrowTime(*ped) >= 0.0f)
        return;
    Init(ped);
    if(!isDeployed)
        return;
    ped->SetPedState(PED_DEPLOY_STINGER);
    if(ped->m_rwObject)
        CAnimManager::AddAnimation(ped->GetClump(), ANIMGROUP_MAN, ANIM_WEAPON_THROWU);
}

void CStinger::Init(CPed *ped) {
    if(MI_PLC_STINGER < 0)
        return;
    for(CStingerSegment *&segment : segments) {
        segment = new CStingerSegment;
        if(!segment) {
            isDeployed = true; // what there is of it
            Remove();
            return;
        }
        segment->SetModelIndex(MI_PLC_STINGER);
        segment->bRespondsToCollision = false;
        segment->RegisterReference(reinterpret_cast<CEntity **>(&segment)); // the end of a game may take it first
    }
    SetReference(owner, ped);
    isDeployed = true;
    basePosition = ped->GetPosition() - CVector(0.0f, 0.0f, 1.0f);
    baseAngle = ped->GetHeading() + HALFPI;
    for(CStingerSegment *segment : segments) {
        segment->SetHeading(ped->GetHeading());
        segment->SetPosition(basePosition);
    }
    const float LONGEST_STEP = 1.8f; // m
    for(int i = 0; i < static_cast<int>(std::size(unrollOffsets)); i++) {
        const float step = LONGEST_STEP * std::sin(DegToRad(static_cast<float>(i)));
        unrollOffsets[i] = CVector2D(ped->GetForward().x * step, ped->GetForward().y * step);
    }
    SetState(SPIKE_WAITING_FOR_THROW);
}

void CStinger::Remove() {
    if(!isDeployed)
        return;
    for(CStingerSegment *&segment : segments) {
        if(segment)
            CWorld::RemoveAndDelete(segment);
        segment = nullptr;
    }
    isDeployed = false;
}

void CStinger::SetState(eSpikeState state) {
    spikeState = state;
    deployTime = Now();
}

// ---------------------------------------------------------------- each frame

void CStinger::Process() {
    if(!isDeployed)
        return;
    const float progress = static_cast<float>(Now() - deployTime) / UNROLL_TIME;
    switch(spikeState) {
    case SPIKE_WAITING_FOR_THROW: {
        const float LEAVES_HAND = 0.39f; // seconds into the animation
        if(owner && !owner->m_bInVehicle && owner->m_nPedState == PED_DEPLOY_STINGER &&
           GetThrowTime(*owner) > LEAVES_HAND) {
            SetState(SPIKE_UNROLLING);
            for(CStingerSegment *segment : segments)
                CWorld::Add(segment);
            owner->SetIdle();
        }
        break;
    }
    case SPIKE_UNROLLING:
        if(progress > 1.0f)
            SetState(SPIKE_LAID);
        else
            PlaceSegments(progress);
        break;
    case SPIKE_LAID:
        if(owner && owner->m_nPedType == PEDTYPE_COP)
            static_cast<CCopPed *>(owner)->m_bDeploysStinger = false;
        break;
    case SPIKE_ROLLING_IN:
        if(progress > 1.0f)
            SetState(SPIKE_TO_BE_REMOVED);
        else
            PlaceSegments(1.0f - progress);
        break;
    case SPIKE_TO_BE_REMOVED: Remove(); return;
    }
    CheckForBurstTyres();
}

void CStinger::PlaceSegments(float progress) {
    const float angle = FULL_THROW * progress;
    const int last = static_cast<int>(std::size(unrollOffsets)) - 1;
    const CVector2D offset = unrollOffsets[std::clamp(static_cast<int>(angle), 0, last)];

    CColPoint ground;
    CEntity *entity;
    float height = basePosition.z;
    if(CWorld::ProcessVerticalLine(basePosition + CVector(0.0f, 0.0f, 1.0f), basePosition.z - 10.0f, ground, entity,
                                   BUILDINGS))
        height = ground.point.z + 0.15f;

    const float FLATTEST = 25.0f; // degrees between two links
    const float bend = DegToRad(std::clamp(angle, -FLATTEST, FLATTEST));
    CVector place(basePosition.x, basePosition.y, height);
    for(int i = 0; i < NUM_STINGER_SEGMENTS; i++) {
        const bool isEven = i % 2 == 0;
        if(isEven) {
            const CVector next = place + CVector(offset.x, offset.y, 0.0f);
            if(!CWorld::TestSphereAgainstWorld(next + CVector(0.0f, 0.0f, 0.6f), 0.3f, nullptr, BUILDINGS | OBJECTS))
                place = next;
        }
        CStingerSegment &segment = *segments[i];
        segment.SetHeading(CGeneral::LimitRadianAngle(isEven ? baseAngle + bend : baseAngle - bend));
        segment.SetPosition(place);
        segment.ShowWhereItIs();
        segment.RemoveAndAdd();
    }
}

// ---------------------------------------------------------------- tyres

static void BurstAt(CVehicle &vehicle, const CStinger &stinger, const CVector &contact, uint8_t tyre) {
    const CBaseModelInfo *info = CModelInfo::GetModelInfo(vehicle.m_modelIndex);
    if(!info || info->m_type != MITYPE_VEHICLE)
        return;
    const float reach = static_cast<const CVehicleModelInfo *>(info)->m_wheelScale + 0.1f;
    for(const CStingerSegment *segment : stinger.segments) {
        if((segment->GetPosition() - contact).Magnitude() >= reach * reach)
            continue;
        vehicle.BurstTyre(tyre, true);
        for(int i = 0; i < 4; i++)
            CParticle::AddParticle(PARTICLE_CONTACT_SPARK, contact + CVector(0.0f, 0.0f, 0.15f),
                                   CVector(CGeneral::GetRandomNumberInRange(-0.1f, 0.1f),
                                           CGeneral::GetRandomNumberInRange(-0.1f, 0.1f), 0.05f));
    }
}

void CStinger::CheckForBurstTyres() {
    const CVector first = segments[0]->GetPosition(), last = segments[NUM_STINGER_SEGMENTS - 1]->GetPosition();
    const float length = (last - first).Magnitude();
    if(length < 0.1f)
        return;
    const int MAX_VEHICLES = 15;
    CEntity *vehicles[MAX_VEHICLES];
    int16_t count = 0;
    CWorld::FindObjectsInRange((first + last) * 0.5f + CVector(0.0f, 0.0f, 0.2f), length, true, &count, MAX_VEHICLES,
                               vehicles, VEHICLES);
    for(int i = 0; i < count; i++) {
        CVehicle &vehicle = *static_cast<CVehicle *>(vehicles[i]);
        if(vehicle.IsCar()) {
            const uint8_t tyres[NUM_CAR_WHEELS] = { CAR_PIECE_WHEEL_LF, CAR_PIECE_WHEEL_LR, CAR_PIECE_WHEEL_RF,
                                                    CAR_PIECE_WHEEL_RR };
            const CAutomobile &car = static_cast<CAutomobile &>(vehicle);
            for(int wheel = 0; wheel < NUM_CAR_WHEELS; wheel++)
                if(car.m_suspensionRatio[wheel] < 1.0f)
                    BurstAt(vehicle, *this, car.m_wheelColPoints[wheel].point, tyres[wheel]);
        } else if(const CBike *bike = As<CBike>(&vehicle)) {
            for(int line = 0; line < NUM_BIKE_LINES; line++)
                if(bike->m_suspensionRatio[line] < 1.0f)
                    BurstAt(vehicle, *this, bike->m_wheelColPoints[line].point,
                            line < NUM_BIKE_LINES / 2 ? CAR_PIECE_WHEEL_LF : CAR_PIECE_WHEEL_LR);
        }
    }
}
