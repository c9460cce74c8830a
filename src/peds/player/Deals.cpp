// Deals on the street, honest and others: at the window of a car, at an ice-cream van, and with a knife.

#include "animation/AnimManager.h"
#include "animation/RpAnimBlend.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "modelinfo/2dEffect.h"
#include "peds/body/PedSpeech.h"
#include "peds/kinds/PedAttractor.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"

#include <cmath>

// ---------------------------------------------------------------- at the window of a car

void CPed::SetSolicit(uint32_t ms) {
    if(m_nPedState == PED_SOLICIT || !IsPedInControl() || !m_carInObjective || m_nCreatedBy == PED_CREATED_BY_MISSION ||
       m_carInObjective->bIsBeingCarJacked || Now() >= m_objectiveTimer)
        return;
    const float side = m_vehDoor == CAR_DOOR_LF ? -HALFPI : HALFPI;
    m_fRotationDest = CGeneral::LimitRadianAngle(m_carInObjective->GetHeading() + side);
    if(std::abs(CGeneral::LimitRadianAngle(m_fRotationDest - m_fRotationCur)) >= HALFPI)
        return;
    m_chatTimer = Now() + ms;
    if(!(m_carInObjective->m_gettingInFlags & (DOOR_FLAG_LEFT_FRONT | DOOR_FLAG_LEFT_REAR)))
        m_pVehicleAnim = CAnimManager::BlendAnimation(GetClump(), ANIMGROUP_MAN, ANIM_CAR_HOOKERTALK, 4.0f);
    SetPedState(PED_SOLICIT);
}

static void GiveUpDeal(CPed &ped) {
    ped.RestorePreviousState();
    ped.RestorePreviousObjective();
    ped.SetObjectiveTimer(10000);
}

void CPed::Solicit() {
    const int32_t PRICE = 100;
    const float AT_WINDOW = 1.0f; // m
    if(!m_carInObjective)
        return GiveUpDeal(*this);
    if(Now() > m_chatTimer) {
        if(FindPlayerInfo().m_nMoney <= PRICE) {
            SetReference(m_carInObjective, nullptr);
            return;
        }
        m_pVehicleAnim = nullptr;
        SetLeader(m_carInObjective->pDriver);
        Say(SPEECH_SOLICITS);
        return;
    }
    Say(SPEECH_SOLICITS);
    if(m_carInObjective == FindPlayerVehicle())
        FindPlayerPed()->Say(SPEECH_SOLICITS);
    SetMoveState(PEDMOVE_STILL);
    const CVector way = GetPositionToOpenCarDoor(m_carInObjective, m_vehDoor, 0.0f) - GetPosition();
    m_fRotationDest = way.Heading();
    if(m_fRotationDest < 0.0f)
        m_fRotationDest += TWOPI;
    if(way.Magnitude() <= AT_WINDOW)
        return;
    if(CAnimBlendAssociation *talk = RpAnimBlendClumpGetAssociation(GetClump(), ANIM_CAR_HOOKERTALK)) {
        talk->blendDelta = -1000.0f;
        talk->flags |= ASSOC_DELETE_FADED_OUT;
    }
    GiveUpDeal(*this);
}

void CPed::SetBuyIceCream() {
    if(m_nPedState != PED_BUY_ICECREAM && IsPedInControl() && m_carInObjective)
        SetPedState(PED_BUY_ICECREAM);
}

// ---------------------------------------------------------------- robbery

void CPed::Mug() {
    const uint32_t LAST_WORDS = 2000; // ms before the first blow could fall
    const float TOO_FAR = 3.0f;       // m
    if(!m_pSeekTarget || !m_pSeekTarget->IsPed()) {
        SetPedState(PED_NONE); // nobody turns idle straight out of a robbery
        SetIdle();
        return;
    }
    CPed &victim = static_cast<CPed &>(*m_pSeekTarget);
    if(Now() + LAST_WORDS > m_attackTimer) {
        SetWanderPath(static_cast<int8_t>(CGeneral::GetRandomNumberInRange(0, 8)));
        SetFlee(&victim, 20000);
    } else if((victim.GetPosition() - GetPosition()).Magnitude() > TOO_FAR) {
        m_maxWeaponTypeAllowed = 50;
        Say(SPEECH_TAKES_MONEY);
        victim.Say(SPEECH_MUGGED);
    }
}

// ---------------------------------------------------------------- queues

void CPed::SetNewAttraction(CPedAttractor *attractor, const CVector &pos, float heading, float ms, int queueSlot) {
    if(m_attractor && m_attractor != attractor)
        return;
    m_attractor = attractor;
    eObjective objective;
    switch(attractor->GetType()) {
    case ATTRACTOR_ATM: objective = OBJECTIVE_GOTO_ATM; break;
    case ATTRACTOR_SEAT: objective = OBJECTIVE_GOTO_SEAT; break;
    case ATTRACTOR_STOP: objective = OBJECTIVE_GOTO_BUS_STOP; break;
    case ATTRACTOR_PIZZA: objective = OBJECTIVE_GOTO_PIZZA; break;
    case ATTRACTOR_SHELTER: objective = OBJECTIVE_GOTO_SHELTER; break;
    case ATTRACTOR_ICECREAM: objective = OBJECTIVE_GOTO_ICE_CREAM_VAN_ON_FOOT; break;
    default: return; // its kind came from a file
    }
    SetObjective(objective, heading, pos);
    SetObjectiveTimer(static_cast<int>(ms));
    m_positionInQueue = queueSlot;
}
