// What changes the speeds of a body while nothing touches it: rest, gravity, drag, springs, pushes.

#include "collision/ColPoint.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "entities/Physical.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

uint8_t gGravityCheat;

static bool IsSlowerThan(const CVector &speed, float limit) { return speed.MagnitudeSqr() < limit * limit; }

// ---------------------------------------------------------------- one frame

void CPhysical::ProcessControl() {
    if(!IsPed())
        bIsInWater = false;
    bHadContact = false;
    bIsInSafePosition = false;
    bProcessControlAgain = false;
    bTouchedStatic = false;
    if(m_entityStatus == STATUS_SIMPLE)
        return;

    m_numCollisionRecords = 0;
    bHasCollided = false;
    SetDamagedPieceRecord(0, 0.0f, nullptr, m_vecDamageNormal); // people on a slope still ask for the normal

    if(NoticeRest())
        return;
    ApplyGravity();
    ApplyFriction();
    ApplyAirResistance();
}

bool CPhysical::CountRest(bool isStill) {
    m_restTime = isStill ? std::min(m_restTime + CTimer::ms_fTimeStep, RESTS_AFTER) : 0.0f;
    return IsResting();
}

// A body without a mass has no data about how it moves, and so it does not.
bool CPhysical::NoticeRest() {
    const bool mayRest = (IsObject() || (IsPed() && !bPointMassResponse)) && !bIsStuck;
    if(!mayRest)
        return false;
    m_vecMoveSpeedAvg = (m_vecMoveSpeedAvg + m_vecMoveSpeed) / 2.0f;
    m_vecTurnSpeedAvg = (m_vecTurnSpeedAvg + m_vecTurnSpeed) / 2.0f;

    const float quiet = 0.003f * std::max(CTimer::ms_fTimeStep, 1.0f);
    const bool isStill = IsSlowerThan(m_vecMoveSpeedAvg, quiet) && IsSlowerThan(m_vecTurnSpeedAvg, quiet);
    if(!CountRest(isStill) && m_fMass > 0.0f)
        return false;
    bIsAtRest = true;
    bHadContact = bIsStuck = bIsInSafePosition = bProcessControlAgain = bHasCollided = false;
    m_vecMoveSpeed = m_vecTurnSpeed = m_vecMoveFriction = m_vecTurnFriction = ZERO_VECTOR;
    return true;
}

// The cheat lets the player's car drive up walls: it falls towards what is under its wheels.
static CVector FindDown(CPhysical &car) {
    static CVector up(0.0f, 0.0f, 1.0f);
    CVector target(0.0f, 0.0f, 1.0f);
    CColPoint hit;
    CEntity *entity;
    if(CWorld::ProcessLineOfSight(car.GetPosition(), car.GetPosition() - 2.0f * car.GetUp(), hit, entity, BUILDINGS))
        target = hit.normal;
    const float share = std::clamp(CTimer::ms_fTimeStep / 2.0f, 0.05f, 0.8f);
    up = up * (1.0f - share) + target * share;
    if(up.MagnitudeSqr() < 0.1f) // from the ceiling to the ground: any way round will do
        up = CVector(0.0f, 0.0f, 1.0f);
    else
        up.Normalise();
    return -up;
}

void CPhysical::ApplyGravity() {
    if(!bUsesGravity)
        return;
    if(gGravityCheat == 1 && IsVehicle() && this == FindPlayerVehicle())
        m_vecMoveSpeed += FindDown(*this) * (GRAVITY * CTimer::ms_fTimeStep);
    else
        m_vecMoveSpeed.z -= GRAVITY * CTimer::ms_fTimeStep;
}

void CPhysical::ApplyFriction() {
    m_vecMoveSpeed += m_vecMoveFriction;
    m_vecTurnSpeed += m_vecTurnFriction;
    m_vecMoveFriction = m_vecTurnFriction = ZERO_VECTOR;
}

// Objects name the share of their speed that they keep in a step; vehicles a coefficient, far below 0.1.
void CPhysical::ApplyAirResistance() {
    if(m_fAirResistance > 0.1f) {
        const float left = std::pow(m_fAirResistance, CTimer::ms_fTimeStep);
        m_vecMoveSpeed *= left;
        m_vecTurnSpeed *= left;
    } else if(m_entityStatus != STATUS_NO_DRAG) {
        const float drag = std::abs(1.0f + 0.5f * m_fAirResistance * m_vecMoveSpeed.MagnitudeSqr());
        m_vecMoveSpeed *= std::pow(1.0f / drag, CTimer::ms_fTimeStep);
        m_vecTurnSpeed *= std::pow(0.99f, CTimer::GetTunedFrames());
    }
}

// ---------------------------------------------------------------- motion

CVector CPhysical::GetSpeed(const CVector &point) const {
    return m_vecMoveSpeed + m_vecMoveFriction + CrossProduct(m_vecTurnSpeed + m_vecTurnFriction, point);
}

void CPhysical::ApplyMoveSpeed() {
    if(bFrozen)
        m_vecMoveSpeed = ZERO_VECTOR;
    else
        SetPosition(GetPosition() + m_vecMoveSpeed * CTimer::ms_fTimeStep);
}

void CPhysical::ApplyTurnSpeed() {
    if(bFrozen) {
        m_vecTurnSpeed = ZERO_VECTOR;
        return;
    }
    const CVector turn = m_vecTurnSpeed * CTimer::ms_fTimeStep;
    for(CVector *axis : { &GetMatrix().right, &GetMatrix().forward, &GetMatrix().up })
        *axis += CrossProduct(turn, *axis);
}

void CPhysical::UnsetIsInSafePosition() {
    m_vecMoveSpeed *= -1.0f;
    m_vecTurnSpeed *= -1.0f;
    if(!bFrozen) {
        ApplyTurnSpeed();
        ApplyMoveSpeed();
    }
    m_vecMoveSpeed *= -1.0f;
    m_vecTurnSpeed *= -1.0f;
    m_fDistanceTravelled = 0.0f;
    bIsInSafePosition = false;
}

// ---------------------------------------------------------------- pushes

CVector CPhysical::GetArm(const CVector &point) const { return point - Multiply3x3(GetMatrix(), m_vecCentreOfMass); }

void CPhysical::ApplyTurnForce(const CVector &force, const CVector &point) {
    m_vecTurnSpeed += CrossProduct(GetArm(point), force) / m_fTurnMass;
}

void CPhysical::ApplyFrictionTurnForce(const CVector &force, const CVector &point) {
    m_vecTurnFriction += CrossProduct(GetArm(point), force) / m_fTurnMass;
}

void CPhysical::PlacePhysicalRelativeToOtherPhysical(CPhysical *base, CPhysical *other, CVector offset) {
    const CVector place =
        base->GetMatrix() * offset + base->m_vecMoveSpeed * (0.9f * CTimer::ms_fTimeStep); // where it will be
    CWorld::Remove(other);
    other->GetMatrix().CopyOnlyMatrix(base->GetMatrix());
    other->SetPosition(place);
    other->m_vecMoveSpeed = base->m_vecMoveSpeed;
    other->ShowWhereItIs();
    CWorld::Add(other);
}

// ---------------------------------------------------------------- springs

// A long frame must not shoot a car into the air.
static float GetSpringStep() { return std::min(CTimer::ms_fTimeStep, 3.0f); }

bool CPhysical::ApplySpringCollision(float springConst, const CVector &dir, const CVector &point, float springRatio,
                                     float bias) {
    const float compression = 1.0f - springRatio;
    if(compression <= 0.0f)
        return true;
    const float impulse = -2.0f * bias * compression * springConst * m_fMass * GRAVITY * GetSpringStep();
    ApplyMoveForce(dir * impulse);
    ApplyTurnForce(dir * impulse, point);
    return true;
}

bool CPhysical::ApplySpringCollisionAlt(float springConst, const CVector &dir, const CVector &point, float springRatio,
                                        float bias, CVector &normal) {
    const float compression = 1.0f - springRatio;
    if(compression <= 0.0f)
        return true;
    if(DotProduct(dir, normal) > 0.0f)
        normal = -normal;
    const float impulse =
        springConst * m_fMass * GRAVITY * GetSpringStep() * compression * bias * (bHeavy ? 1.5f : 2.0f);
    ApplyMoveForce(normal * impulse);
    ApplyTurnForce(normal * impulse, point);
    return true;
}

bool CPhysical::ApplySpringDampening(float damping, const CVector &dir, const CVector &point, const CVector &speed) {
    const float bodySpeed = DotProduct(GetSpeed(point), dir);
    if(bodySpeed == 0.0f)
        return true;
    float impulse = (DotProduct(speed, dir) + bodySpeed) * damping * 0.5f * m_fMass * GetSpringStep() * -0.53f;
    if(bHeavy)
        impulse *= 2.0f;

    // More than this would turn the motion round instead of slowing it.
    const float limit = std::min(m_fTurnMass / (2.0f * m_fMass * (1.0f + point.MagnitudeSqr())), 1.0f);
    const float share = std::abs(impulse / (bodySpeed * m_fMass));
    if(share > limit)
        impulse *= limit / share;
    ApplyMoveForce(dir * impulse);
    ApplyTurnForce(dir * impulse, point);
    return true;
}
