// Steps of those who sit down, fetch money, queue, take shelter, or wait for a bus or an ice cream.

#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "peds/kinds/PedAttractor.h"
#include "peds/moves/Ways.h"
#include "peds/objectives/ObjectiveSteps.h"
#include "renderer/sky/Weather.h"
#include "vehicles/base/Vehicle.h"

#include <cmath>

static void GiveUpPlace(CPed &ped) {
    if(ped.m_attractor)
        GetPedAttractorManager()->DeRegisterPed(&ped, ped.m_attractor);
}

static CVehicle *FindIceCreamVan(const CPed &ped) {
    return ped.m_attractor ? GetPedAttractorManager()->GetIceCreamVanForEffect(ped.m_attractor->m_pEffect) : nullptr;
}

// The player sells, as long as he stands there and plays his tune.
static bool SellsIceCream(const CVehicle *van) {
    const float STANDS = 0.05f; // m in a time step
    if(!van || van->m_fDistanceTravelled > STANDS * CTimer::ms_fTimeStep || van->m_entityStatus == STATUS_WRECKED)
        return false;
    const CPed *driver = van->pDriver;
    return driver && driver->IsPlayer() && driver->m_nPedState != PED_ARRESTED && driver->m_nPedState != PED_DEAD &&
           van->m_sirenOrAlarm;
}

// ---------------------------------------------------------------- the way there

static float GetDistanceToPlace(const CPed &ped) {
    return (ped.m_vecObjectiveTarget - ped.GetPosition()).Magnitude2D();
}

static void SlowDownWithin(CPed &ped, float distance) {
    const bool runs = ped.m_nMoveState == PEDMOVE_RUN || ped.m_nMoveState == PEDMOVE_SPRINT;
    if(!runs || GetDistanceToPlace(ped) >= distance)
        return;
    ped.SetMoveState(PEDMOVE_WALK);
    ped.bRunToTarget = false;
}

static bool IsStillWorthIt(CPed &ped) {
    if(ped.m_nObjective == OBJECTIVE_GOTO_ICE_CREAM_VAN_ON_FOOT) {
        SlowDownWithin(ped, 4.0f);
        return SellsIceCream(FindIceCreamVan(ped));
    }
    if(ped.m_nObjective == OBJECTIVE_GOTO_SHELTER) {
        SlowDownWithin(ped, 2.0f);
        return CWeather::IsRaining();
    }
    return true;
}

// True when he faces as he should.
static bool TurnAtPlace(CPed &ped) {
    const float RATE = 3.5f; // degrees in a time step
    const float turn = CGeneral::LimitRadianAngle(ped.m_fObjectiveAngle - ped.m_fRotationCur);
    if(std::fabs(turn) >= ped.m_fAcceptableHeadingOffset) {
        ped.m_fRotationDest = ped.m_fRotationCur + turn;
        ped.m_fHeadingRate = RATE;
        ped.SetMoveState(PEDMOVE_STILL);
        return false;
    }
    ped.m_fRotationDest = ped.m_fRotationCur;
    ped.RestoreHeadingRate();
    return true;
}

// ---------------------------------------------------------------- his turn

static void UsePlace(CPed &ped, eObjective came) {
    switch(came) {
    case OBJECTIVE_GOTO_SEAT:
        ped.ClearObjective();
        ped.SetWaitState(WAITSTATE_SIT_DOWN);
        break;
    case OBJECTIVE_GOTO_ATM:
        ped.ClearObjective();
        ped.SetWaitState(WAITSTATE_USE_ATM);
        break;
    case OBJECTIVE_GOTO_BUS_STOP:
        ped.ClearObjective();
        ped.SetObjective(OBJECTIVE_WAIT_AT_BUS_STOP);
        break;
    case OBJECTIVE_GOTO_PIZZA:
        ped.ClearObjective();
        ped.m_nPrevObjective = OBJECTIVE_NONE;
        ped.SetObjective(OBJECTIVE_WAIT_ON_FOOT);
        ped.m_objectiveTimer = In(static_cast<int>(ped.m_attractor->GetHeadOfQueueWaitTime()));
        break;
    case OBJECTIVE_GOTO_SHELTER:
        ped.m_nPrevObjective = OBJECTIVE_NONE;
        ped.SetObjective(OBJECTIVE_WAIT_ON_FOOT_AT_SHELTER);
        break;
    default:
        ped.m_nPrevObjective = OBJECTIVE_NONE;
        ped.SetObjective(OBJECTIVE_WAIT_ON_FOOT_AT_ICE_CREAM_VAN);
        break;
    }
}

bool GoToAttractor(CPed &ped, const ObjectiveTarget &) {
    if(HasPassed(ped.m_objectiveTimer) || !ped.m_attractor) {
        ped.m_objectiveTimer = 0;
        GiveUpPlace(ped);
        return false;
    }
    if(!IsStillWorthIt(ped)) {
        GiveUpPlace(ped);
        return false;
    }
    const float enough = ped.m_distanceToCountSeekDone;
    if(const float distance = GetDistanceToPlace(ped); distance >= enough) {
        if(IsKeptFrom(ped, nullptr, distance)) { // by tables and stalls
            GiveUpPlace(ped);
            return false;
        }
        if(HasPassed(ped.m_nPedStateTimer) || ped.m_nPedState != PED_SEEK_POS)
            ped.SetSeek(ped.m_vecObjectiveTarget, enough);
        return false;
    }
    ped.m_approachTimer = 0; // what he wants next is another goal
    if(!TurnAtPlace(ped))
        return false;
    ped.bObjectiveDoneForScript = true;
    CPedAttractorManager &manager = *GetPedAttractorManager();
    manager.BroadcastArrival(&ped, ped.m_attractor);
    if(manager.IsAtHeadOfQueue(&ped, ped.m_attractor))
        UsePlace(ped, ped.m_nObjective);
    else {
        ped.m_nPrevObjective = OBJECTIVE_NONE;
        ped.SetObjective(OBJECTIVE_WAIT_ON_FOOT); // those before him move him on
        ped.m_objectiveTimer = 0;
    }
    return false; // what he does now is no end that sends him away
}

// ---------------------------------------------------------------- there

// Who comes in a hurry slips past his place, and others push him off it, out into the rain.
static bool IsOffPlace(const CPed &ped) {
    return ped.m_attractor && GetDistanceToPlace(ped) >= ped.m_attractor->m_fArriveRange;
}

bool WaitInShelter(CPed &ped, const ObjectiveTarget &) {
    ped.SetIdle();
    if(!CWeather::IsRaining())
        GiveUpPlace(ped);
    else if(IsOffPlace(ped)) {
        CPedAttractor &shelter = *ped.m_attractor;
        ped.SetNewAttraction(&shelter, ped.m_vecObjectiveTarget, ped.m_fObjectiveAngle, shelter.m_fApproachTime,
                             ped.m_positionInQueue);
        return false;
    }
    return true;
}

static CVehicle *FindBusAtStop(const CPed &ped) {
    const float REACH = 10.0f;      // m
    const float STANDS = 0.000025f; // m in a time step, squared
    const CVector &pos = ped.GetPosition();
    CVehicle *nearest = nullptr;
    float nearestSqr = REACH * REACH;
    CSectorWalk walk(CRect(pos.x - REACH, pos.y - REACH, pos.x + REACH, pos.y + REACH));
    while(CSector *sector = walk.Next())
        for(const CPtrNode *node = sector->m_lists[SECTORLIST_VEHICLES].first; node; node = node->next) {
            CVehicle *vehicle = static_cast<CVehicle *>(node->item);
            const float distanceSqr = (vehicle->GetPosition() - pos).MagnitudeSqr();
            if(vehicle->bIsBus && vehicle->m_vecMoveSpeed.MagnitudeSqr() < STANDS && distanceSqr < nearestSqr) {
                nearest = vehicle;
                nearestSqr = distanceSqr;
            }
        }
    return nearest;
}

bool WaitForBus(CPed &ped, const ObjectiveTarget &) {
    const int PATIENCE = 10000; // ms, once a full one has stopped
    ped.SetIdle();
    CVehicle *bus = ped.m_attractor ? FindBusAtStop(ped) : nullptr;
    if(!bus)
        return true;
    if(!HasSeatForWhoWaits(*bus)) {
        ped.SetObjective(OBJECTIVE_WAIT_ON_FOOT);
        ped.m_objectiveTimer = In(PATIENCE); // then he walks
        return true;
    }
    GiveUpPlace(ped);
    ped.SetObjective(OBJECTIVE_ENTER_CAR_AS_PASSENGER, bus);
    ped.bMayNotBeDraggedOut = true;
    ped.bRemoveFromWorldWhenSeated = true;
    if(FindPlayerVehicle() == bus)
        ped.bCountForScriptOnEntry = true;
    return true;
}

bool WaitAtIceCreamVan(CPed &ped, const ObjectiveTarget &) {
    const int32_t CHAT = 5000; // ms
    ped.SetIdle();
    if(!ped.m_attractor)
        return true;
    const CVehicle *van = FindIceCreamVan(ped);
    if(ped.m_nWaitState != WAITSTATE_PLAY_CHAT && van && van->pDriver && van->pDriver->IsPlayer()) {
        ped.SetWaitState(WAITSTATE_PLAY_CHAT, &CHAT);
        return false;
    }
    if(!SellsIceCream(van))
        GiveUpPlace(ped);
    return true;
}
