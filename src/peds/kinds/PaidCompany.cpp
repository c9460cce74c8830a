// Somebody whom the player picked up keeps him company in his car: off the roads, where it stands, and for money.

#include "peds/kinds/CivilianPed.h"

#include "audio/RzAudio.h"
#include "collision/ColPoint.h"
#include "collision/SurfaceTable.h"
#include "core/player/PlayerInfo.h"
#include "core/world/World.h"
#include "peds/body/PedSpeech.h"
#include "peds/objectives/ObjectiveSteps.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>

// An interval this short also serves as the mark of the end: the next call to Serve sees it and
// lets the ped out.
static const uint32_t LAST_INTERVAL = 250; // ms: then it is over
static const int PAUSE = 3000;             // ms

// Unties both sides before the ped leaves. KeepCompany notices the cleared reference and charges
// nothing more.
static void GetOut(CPed &ped, CPlayerInfo &player, CVehicle &vehicle) {
    ped.bWanderAfterLeavingCar = true;
    SetReference(player.m_pSolicitingPed, nullptr);
    ped.ClearLeader();
    ped.SetObjective(OBJECTIVE_LEAVE_CAR, &vehicle);
}

static bool IsOutOfTheWay(const CVehicle &vehicle) {
    const float STANDS = 0.01f, BOTTOM = -100.0f; // m in a time step, m
    CColPoint ground;
    CEntity *entity = nullptr;
    // Squares are compared, which spares a square root: the limit is 0.01 * 0.01 = 0.0001. A car
    // with no building surface below it does not count as out of the way either.
    if(vehicle.m_vecMoveSpeed.MagnitudeSqr() >= STANDS * STANDS ||
       !CWorld::ProcessVerticalLine(vehicle.GetPosition(), BOTTOM, ground, entity, BUILDINGS))
        return false;
    return ground.surfaceB != SURFACE_DEFAULT && !IsStreet(ground.surfaceB);
}

// Pushes down at the ped's seat and not at the middle, so that the car tips to that side. Height
// is dropped from the offset, and the push varies by a fifth either way.
static void Rock(const CPed &ped, CVehicle &vehicle) {
    CVector seat = ped.GetPosition() - vehicle.GetPosition();
    seat.z = 0.0f;
    const float push = ped.m_fMass * CGeneral::GetRandomNumberInRange(0.8f, 1.2f);
    vehicle.ApplyTurnForce(CVector(0.0f, 0.0f, -push), seat);
    RzAudio.PlayOneShot(vehicle.m_audioEntityId, SOUND_CAR_BOUNCES, 0.0f);
}

// It does him good, faster and faster.
static void Serve(CPed &ped, CPlayerInfo &player, CVehicle &vehicle) {
    const int32_t PRICE = 10;
    const float best = static_cast<float>(player.m_nMaxHealth) + 25.0f;
    CPed &driver = *vehicle.pDriver;
    uint32_t &interval = player.m_nServiceInterval;
    // Without a roof it is over in one step: the driver gets the full health at once and the ped
    // leaves.
    if(!vehicle.CarHasRoof()) {
        driver.m_fHealth = best;
        driver.Say(SPEECH_SERVED);
        GetOut(ped, player, vehicle);
        return;
    }
    Rock(ped, vehicle);
    driver.Say(SPEECH_SERVES);
    ped.Say(SPEECH_SERVES);
    // The price is only a sum that the player must have; nothing is taken here. The money goes bit
    // by bit in KeepCompany.
    if(player.m_nMoney < PRICE || interval <= LAST_INTERVAL) {
        driver.Say(SPEECH_SERVED);
        GetOut(ped, player, vehicle);
        return;
    }
    player.m_nNextServiceTime = Now() + interval;
    // Steps of 30 down to below 350, then steps of 10. From 1000 it goes 970, 940 and so on to
    // 340, then 330 down to 260 and 250. The maximum keeps the last step from going under 250, so
    // the test for equality below is sure to meet it.
    interval = interval >= 350 ? interval - 30 : std::max(interval, LAST_INTERVAL + 10) - 10;
    driver.m_fHealth = std::min(driver.m_fHealth + 1.0f, best);
    // The last round is followed by a longer pause, after which the next call ends the visit.
    if(interval == LAST_INTERVAL)
        player.m_nNextServiceTime = In(PAUSE);
}

void CCivilianPed::KeepCompany() {
    const uint32_t FIRST_INTERVAL = 1000, AFTER_A_MOVE = 1200; // ms
    const int CHARGED_EVERY = 1000;                            // ms
    CPlayerInfo &player = FindPlayerInfo();
    if(m_nPedType != PEDTYPE_PROSTITUTE || player.m_pSolicitingPed != this || !m_pMyVehicle)
        return;
    CVehicle &vehicle = *m_pMyVehicle;
    uint32_t &interval = player.m_nServiceInterval;
    // Two clocks run side by side: this one paces the service, and the one further down takes the
    // money, whether or not the car stands in a fitting place.
    if(HasPassed(player.m_nNextServiceTime)) {
        const CPed *driver = vehicle.pDriver;
        if(!driver || !driver->IsPlayer() || driver->m_nPedState != PED_DRIVING) {
            GetOut(*this, player, vehicle);
            return;
        }
        if(IsOutOfTheWay(vehicle))
            Serve(*this, player, vehicle);
        else {
            // Strictly between the two limits the service was under way, so a move sets the
            // interval to its end mark and the next round is the last. Otherwise it starts again
            // from 1200.
            const bool hasBegun = interval > LAST_INTERVAL && interval < FIRST_INTERVAL;
            interval = hasBegun ? LAST_INTERVAL : AFTER_A_MOVE;
            player.m_nNextServiceTime = In(PAUSE);
        }
    }
    // The ped may have been let go just above, so the tie is tested again before money is taken.
    if(player.m_pSolicitingPed != this || !HasPassed(player.m_nNextChargeTime))
        return;
    // One unit a second, but the last one is left to the player. When no more can be taken, the
    // interval is set to its end mark.
    if(player.m_nMoney > 1)
        player.m_nMoney--;
    else
        interval = LAST_INTERVAL;
    player.m_nNextChargeTime = In(CHARGED_EVERY);
}
