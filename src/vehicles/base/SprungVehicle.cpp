// What cars and bikes do alike: stand on things, rest, obey pedals, hoot and burn out.

#include "vehicles/base/SprungVehicle.h"

#include "audio/RzAudio.h"
#include "collision/ColModel.h"
#include "collision/ColStore.h"
#include "collision/Collision.h"
#include "control/traffic/CarAI.h"
#include "control/traffic/CarCtrl.h"
#include "core/camera/Camera.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "core/player/Stats.h"
#include "core/world/World.h"
#include "fakerw/Rw.h"
#include "peds/body/PedSpeech.h"
#include "peds/player/PlayerPed.h"

#include <algorithm>
#include <cmath>

// ---------------------------------------------------------------- contacts

int CSprungVehicle::ProcessEntityCollision(CEntity *entity, CColPoint *colPoints) {
    if(m_entityStatus != STATUS_SIMPLE)
        bCollisionProcessed = true;
    CColModel *model = GetSpringModel(), *other = entity->GetColModel();
    if(!model || !other)
        return 0;

    // Wheels do not climb on people, nor on what the vehicle passes through.
    const bool hasSprings = !bSkippedCollision && !bBeingShifted && !entity->IsPed();
    float before[NUM_SPRINGS];
    std::ranges::copy(m_suspensionRatio, before);
    const int8_t numLines = model->numLines;
    if(!hasSprings)
        model->numLines = 0;
    const int numContacts = CCollision::ProcessColModels(GetMatrix(), *model, entity->GetMatrix(), *other, colPoints,
                                                         m_wheelColPoints, m_suspensionRatio);
    model->numLines = numLines;

    bool isCarried = false;
    for(int i = 0; i < NUM_SPRINGS; i++)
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

void CSprungVehicle::StandOn(int spring, CEntity *entity) {
    m_surfaceTouched = m_wheelColPoints[spring].surfaceB;
    const bool canMove = entity->IsVehicle() || entity->IsObject();
    SetReference(m_wheelGroundPhysical[spring], canMove ? static_cast<CPhysical *>(entity) : nullptr);
    if(canMove)
        m_wheelGroundOffset[spring] = m_wheelColPoints[spring].point - entity->GetPosition();
}

void CSprungVehicle::RemoveRefsToVehicle(CEntity *entity) {
    std::ranges::replace(m_wheelGroundPhysical, static_cast<CPhysical *>(entity), nullptr);
}

float CSprungVehicle::GetHeightAboveRoad() const { return m_heightAboveRoad; }

void CSprungVehicle::Teleport(CVector position) {
    CWorld::Remove(this);
    GetMatrix().ResetOrientation();
    SetPosition(position);
    m_vecMoveSpeed = m_vecTurnSpeed = ZERO_VECTOR;
    m_restTime = 0.0f;
    ResetSuspension();
    CWorld::Add(this);
}

void CSprungVehicle::ResetSuspension() {
    std::ranges::fill(m_suspensionRatio, 1.0f);
    std::ranges::fill(m_wheelGroundTimer, 0.0f);
}

// ---------------------------------------------------------------- the lines of the springs

void CSprungVehicle::MakeSpringLines(CColModel &model) {
    if(model.lines && model.numLines >= NUM_SPRINGS)
        return;
    RwFree(model.lines);
    model.lines = static_cast<CColLine *>(RwMalloc(NUM_SPRINGS * sizeof(CColLine)));
    model.numLines = NUM_SPRINGS;
}

void CSprungVehicle::FitBounds(CColModel &model) {
    CBox &box = model.boundingBox;
    box.min.z = std::min(box.min.z, model.lines[0].p1.z);
    model.boundingSphere.radius = std::max({ model.boundingSphere.radius, box.min.Magnitude(), box.max.Magnitude() });
}

// ---------------------------------------------------------------- rest

// Who stands on something that moves has its turn after it, or it would lag a frame behind and slide off. The collision
// pass finds in each frame what carries a parked vehicle: when that moves or goes, the vehicle wakes up.
bool CSprungVehicle::WaitsForGround() {
    const bool wasCarried = bRestingOnPhysical;
    bRestingOnPhysical = false;
    bool isCarrierStill = true;
    for(const CPhysical *ground : m_wheelGroundPhysical) {
        if(!ground)
            continue;
        bRestingOnPhysical = true;
        isCarrierStill =
            isCarrierStill && ground->m_vecMoveSpeed == ZERO_VECTOR && ground->m_vecTurnSpeed == ZERO_VECTOR;
        const bool isNotProcessedYet = ground->bIsInSafePosition && ground->m_movingListNode;
        if(isNotProcessedYet && !CWorld::bForceProcessControl) {
            bProcessControlAgain = true;
            return true;
        }
    }
    if(wasCarried && !(bRestingOnPhysical && isCarrierStill))
        m_restTime = 0.0f;
    return false;
}

void CSprungVehicle::Rest() {
    m_vecMoveSpeed = m_vecTurnSpeed = m_vecMoveFriction = m_vecTurnFriction = ZERO_VECTOR;
    m_numCollisionRecords = 0;
    m_fDistanceTravelled = 0.0f;
    bHadContact = bHasCollided = bTouchedStatic = false;
    SetDamagedPieceRecord(0, 0.0f, nullptr, ZERO_VECTOR);
    if(bRestingOnPhysical) {
        bIsInSafePosition = false;
        std::ranges::fill(m_suspensionRatio, 1.0f);
        std::ranges::fill(m_wheelGroundPhysical, nullptr);
    }
}

// ---------------------------------------------------------------- no ground

bool CSprungVehicle::HangsInVoid() {
    const bool isPlayers = m_entityStatus == STATUS_PLAYER || m_entityStatus == STATUS_REMOTE_CONTROLLED ||
                           m_entityStatus == STATUS_PLAYER_DISABLED;
    if(IsAircraft() || isPlayers || m_entityStatus == STATUS_SIMPLE || CColStore::HasCollisionLoaded(GetPosition()))
        return false;
    if(m_entityStatus == STATUS_PHYSICS && CCarCtrl::FollowsStreets(AutoPilot)) {
        m_entityStatus = STATUS_SIMPLE;
        m_glides = true;
        return false;
    }
    m_vecMoveSpeed = m_vecTurnSpeed = ZERO_VECTOR;
    return true;
}

// ---------------------------------------------------------------- driving

float CSprungVehicle::MoveOnRails(uint8_t numWheels, uint8_t numDriven, float wheelRadius) {
    CCarAI::UpdateCarAI(this);
    CPhysical::ProcessControl();
    if(m_glides && m_entityStatus == STATUS_SIMPLE) {
        CCarCtrl::GlideAlongStreet(this);
        if(CColStore::HasCollisionLoaded(GetPosition())) // and it has just been put on it
            m_entityStatus = STATUS_PHYSICS;
    } else
        CCarCtrl::UpdateCarOnRails(this);
    m_glides = m_glides && m_entityStatus == STATUS_SIMPLE;
    // It may have run over something: when it leaves the rails, its springs must not push against what lay there.
    std::ranges::fill(m_suspensionRatio, 1.0f);
    std::ranges::fill(m_wheelGroundPhysical, nullptr);
    m_wheelsOnGround = numWheels;
    m_prevDriveWheelsOnGround = m_driveWheelsOnGround;
    m_driveWheelsOnGround = numDriven;
    pHandling->m_transmission.CalculateGearForSimpleCar(AutoPilot.m_fRailSpeed / STEPS_PER_SECOND, m_nCurrentGear);
    return ProcessWheelRotation(WHEEL_STATE_NORMAL, GetForward(), m_vecMoveSpeed, wheelRadius);
}

void CSprungVehicle::HoldStill(float brake) {
    m_fBrakePedal = brake;
    m_fGasPedal = 0.0f;
    bIsHandbrakeOn = true;
}

void CSprungVehicle::StopAtOnce() {
    const float FASTEST = 0.28f; // m in a step: 50 km/h
    HoldStill(1.0f);
    if(CPlayerPed *player = FindPlayerPed())
        player->KeepAreaAroundPlayerClear();
    const float speed = m_vecMoveSpeed.Magnitude();
    if(speed > FASTEST)
        m_vecMoveSpeed *= FASTEST / speed;
}

// One pedal drives forwards and the other backwards; against the motion, both brake.
bool CSprungVehicle::ProcessPedals(int accelerate, int brake) {
    const float STANDS = 0.01f; // m in a step: 0.5 m/s
    const int HALF_DOWN = 151;
    const float wish = static_cast<float>(accelerate - brake) / 255.0f;
    const float speed = GetSpeedAhead();
    m_fGasPedal = wish;
    m_fBrakePedal = 0.0f;
    if(std::abs(speed) >= STANDS) {
        if(speed * wish < 0.0f) {
            m_fGasPedal = 0.0f;
            m_fBrakePedal = std::abs(wish);
        }
        return false;
    }
    if(accelerate < HALF_DOWN || brake < HALF_DOWN)
        return false;
    m_fGasPedal = static_cast<float>(accelerate) / 255.0f;
    m_fBrakePedal = static_cast<float>(brake) / 255.0f;
    return true;
}

// ---------------------------------------------------------------- horn

void CSprungVehicle::ReduceHornCounter() { m_carHornTimer -= std::min(m_carHornTimer, CTimer::GetEffectFrames()); }

int CSprungVehicle::FindMoodToHoot() {
    const bool isFree = IsAlarmSilent() || m_entityStatus == STATUS_WRECKED;
    if(!isFree || m_carHornTimer != 0)
        return -1;
    if(m_carHornDelay > 0) {
        m_carHornDelay -= static_cast<uint8_t>(std::min<uint32_t>(m_carHornDelay, CTimer::GetEffectFrames()));
        return -1;
    }
    m_carHornDelay = static_cast<uint8_t>((myrand() & 127) - 106);
    return m_carHornDelay & 7;
}

void CSprungVehicle::Complain(bool shouts, bool hoots) {
    const uint32_t BLAST = 45;   // frames
    const float PATTERNS = 8.0f; // long, short, twice ...
    if(shouts && pDriver)
        pDriver->Say(SPEECH_CURSES_DRIVER);
    if(!hoots)
        return;
    m_carHornTimer = BLAST;
    m_carHornPattern = static_cast<uint8_t>(LookChance(0.0f, PATTERNS)); // only heard
}

// ---------------------------------------------------------------- damage

void CSprungVehicle::BecomeWreck(bool isByPlayer) {
    if(isByPlayer) {
        CPlayerInfo &player = FindPlayerInfo();
        player.m_nHavocCounter += 20;
        player.m_fChaseValue += 10.0f;
        CStats::PropertyDestroyed += 4000 + static_cast<int32_t>(myrand() % 6000);
    }
    m_vecMoveSpeed.z += 0.13f;
    m_entityStatus = STATUS_WRECKED;
    bIsScorched = true;
    m_timeOfDeath = Now();
}

void CSprungVehicle::LoseCrew(const CEntity *culprit) {
    m_fHealth = m_burnTimer = 0.0f;
    m_bombTimer = 0;
    m_bombType = BOMB_NONE;
    const CVector &place = GetPosition();
    TheCamera.CamShake(0.7f, place.x, place.y, place.z);
    KillPedsInVehicle(culprit);
    bEngineOn = bLightsOn = false;
}

void CSprungVehicle::LoseTyre(bool swerves, float push) {
    CStats::TyresPopped++;
    RzAudio.PlayOneShot(m_audioEntityId, SOUND_TYRE_BURST, 0.0f);
    CCarCtrl::LeaveRails(this);
    if(!swerves)
        return;
    const auto random = [push] { return CGeneral::GetRandomNumberInRange(-push, push); };
    ApplyMoveForce(GetRight() * (m_fMass * random()));
    ApplyTurnForce(GetRight() * (m_fTurnMass * random()), GetForward());
}
