/*
 * Gets traffic moving again when vehicles have stood too long. Notice follows the chain of who
 * waits for whom and, when one of three remedies fits, reserves a timed row in the shared
 * manoeuvres table. Steer later looks that row up and works the wheel and pedals while its time
 * lasts, or returns false so that ordinary driving goes on. Rows free themselves by running out,
 * and Init empties them all at once.
 */
#include "control/steering/Jams.h"

#include "collision/ColModel.h"
#include "control/steering/LaneWay.h"
#include "control/steering/TrafficSpeed.h"
#include "control/traffic/CarCtrl.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cmath>

static const float LEVEL = 3.0f; // m: what is further above or below is on another road

// Before its bumper, or behind the other one: no vehicle, and nobody on foot.
static bool HasRoom(const CVehicle &vehicle, bool isAhead) {
    const float ROOM = 1.5f, TOUCHES = 0.3f, FAR = 15.0f; // m
    const CBox &mine = vehicle.GetColModel()->boundingBox;
    // Measured along the vehicle's own axes, so its heading does not matter. With a front bumper
    // at 2.0 m the strip ahead runs from 1.7 to 3.5 m; the 0.3 m inside the box catches what
    // already touches.
    const auto isThere = [&](const CVector &point) {
        const CVector offset = point - vehicle.GetPosition();
        const float along = DotProduct(offset, vehicle.GetForward());
        return std::abs(DotProduct(offset, vehicle.GetRight())) < mine.max.x + 0.2f && std::abs(offset.z) < LEVEL &&
               (isAhead ? along > mine.max.y - TOUCHES && along < mine.max.y + ROOM
                        : along < mine.min.y + TOUCHES && along > mine.min.y - ROOM);
    };
    // Those in vehicles are skipped, or its own driver could block it; their vehicles count in the
    // next loop.
    for(const CPed *ped : *CPools::ms_pPedPool)
        if(!ped->m_bInVehicle && !ped->IsDyingOrDead() && isThere(ped->GetPosition()))
            return false;
    for(const CVehicle *other : *CPools::ms_pVehiclePool) {
        if(other == &vehicle || !other->GetColModel() ||
           (other->GetPosition() - vehicle.GetPosition()).MagnitudeSqr() > FAR * FAR)
            continue;
        const CBox &his = other->GetColModel()->boundingBox;
        // Fifteen points stand for the other's box. Corners alone would miss a long vehicle
        // standing across the gap with both ends outside the strip.
        for(const float x : { his.min.x, 0.0f, his.max.x })
            for(const float y : { his.min.y, 0.5f * his.min.y, 0.0f, 0.5f * his.max.y, his.max.y })
                if(isThere(other->GetMatrix() * CVector(x, y, 0.0f)))
                    return false;
    }
    return true;
}

bool CJams::IsSomebodyBehind(const CVehicle &vehicle) {
    const float ROOM = 9.0f, LANE = 2.5f; // m
    for(const CVehicle *other : *CPools::ms_pVehiclePool) {
        if(other == &vehicle || IsObstacle(*other)) // that comes no nearer
            continue;
        const CVector offset = other->GetPosition() - vehicle.GetPosition();
        const float along = DotProduct(offset, vehicle.GetForward());
        // With a front 2.5 m from its centre, another vehicle 2 m back is alongside and does not
        // count, while one 5 m back does.
        const bool isBeside = along > -other->GetColModel()->boundingBox.max.y;
        if(!isBeside && along > -ROOM && std::abs(DotProduct(offset, vehicle.GetRight())) < LANE)
            return true;
    }
    // The loop passed over obstacles and people on foot; right at the rear bumper they count after
    // all.
    return !HasRoom(vehicle, false);
}

// ---------------------------------------------------------------- who does something about it

enum eManoeuvre { MANOEUVRE_NONE, MANOEUVRE_GIVE_WAY, MANOEUVRE_TURN_ROUND, MANOEUVRE_PRESS_ON };

// Few do so at a time. While the table is full the others wait a little longer.
struct Manoeuvre {
    // Only compared, never turned back into a vehicle, so a row whose vehicle is gone simply runs
    // out.
    int32_t vehicle; // handle
    eManoeuvre what;
    uint32_t end; // ms
};
static Manoeuvre manoeuvres[8];

void CJams::Init() {
    for(Manoeuvre &row : manoeuvres)
        row = {};
}

// The comparison comes first because the unsigned difference would wrap to a huge time once the
// end has passed.
static uint32_t GetTimeLeft(uint32_t end) { return end > Now() ? end - Now() : 0; }

// Writes timeLeft only when a running row is found; after MANOEUVRE_NONE the caller must not read
// it.
static eManoeuvre GetManoeuvre(const CVehicle &vehicle, uint32_t *timeLeft = nullptr) {
    const int32_t handle = CPools::GetVehicleRef(const_cast<CVehicle *>(&vehicle));
    for(const auto &row : manoeuvres)
        if(row.vehicle == handle && GetTimeLeft(row.end) > 0) {
            if(timeLeft)
                *timeLeft = GetTimeLeft(row.end);
            return row.what;
        }
    return MANOEUVRE_NONE;
}

// Takes the first row that has run out. It does not look for a row this vehicle already holds, so
// Notice checks that beforehand. On false the vehicle is unchanged.
static bool Begin(CVehicle &vehicle, eManoeuvre what, uint32_t duration) {
    for(auto &row : manoeuvres) {
        if(GetTimeLeft(row.end) > 0)
            continue;
        row = { CPools::GetVehicleRef(&vehicle), what, Now() + duration };
        vehicle.m_entityStatus = STATUS_PHYSICS;
        CCarCtrl::SwitchVehicleToRealPhysics(&vehicle);
        return true;
    }
    return false;
}

// ---------------------------------------------------------------- whom it waits for

namespace {

// The chain of those who wait, from a vehicle to the one who keeps them all.
class Chain {
public:
    explicit Chain(CVehicle &first) {
        const auto findNext = [](const CVehicle &vehicle) {
            return IsObstacle(vehicle) ? nullptr : FindBlocker(vehicle);
        };
        for(CVehicle *vehicle = &first; vehicle && m_count < MOST; vehicle = findNext(*vehicle)) {
            const auto end = m_links + m_count;
            // If A waits for B, B for C and C for B, the links are A, B, C and the ring begins at
            // 1. A vehicle not met before gives m_count, and the walk goes on.
            m_ring = static_cast<int>(std::find(m_links, end, vehicle) - m_links);
            if(m_ring < m_count)
                return;
            m_links[m_count++] = vehicle;
        }
        // The last pass left the index one short of the count, which would read as a ring. A chain
        // cut off at MOST also ends here and counts as none.
        m_ring = m_count;
    }
    bool IsRing() const { return m_ring < m_count; }
    bool IsBlockedRoad() const {
        // There is always a last link, since the constructor stores the first vehicle before it
        // looks further.
        const CVehicle &last = *m_links[m_count - 1];
        return !IsRing() && m_count > 1 && (IsObstacle(last) || IsIdler(last) || Hangs(last));
    }
    // The first of the ring who has room; when nobody has, those behind them make some.
    bool IsTurnOfFirst() const {
        const auto canBackOff = [](const CVehicle *vehicle) { return !CJams::IsSomebodyBehind(*vehicle); };
        const CVehicle *chosen = nullptr;
        // Starts at the ring, so those queuing outside it are not candidates. The lowest address
        // wins because each member lists the ring from itself, yet all must settle on the same
        // one.
        for(int i = m_ring; i < m_count; i++)
            if(canBackOff(m_links[i]) && (!chosen || m_links[i] < chosen))
                chosen = m_links[i];
        return chosen ? chosen == m_links[0] : canBackOff(m_links[0]);
    }

private:
    // It would drive on, and something holds it.
    static bool Hangs(const CVehicle &vehicle) {
        const uint32_t LONG = 6000; // ms
        return vehicle.m_entityStatus == STATUS_PHYSICS && vehicle.m_fGasPedal > 0.0f && GetTimeStood(vehicle) > LONG;
    }

    static constexpr int MOST = 12;
    CVehicle *m_links[MOST];
    int m_count = 0, m_ring = 0; // where the ring begins
};

} // namespace

// Others on foot walk on; he may stand there for as long as he likes.
static bool WaitsForPlayer(const CVehicle &vehicle) {
    const float NEAR = 3.0f; // m before its bumper
    const CPlayerPed *player = FindPlayerPed();
    if(!vehicle.AutoPilot.bSlowedForPeds || !player || player->m_bInVehicle)
        return false;
    const CVector offset = player->GetPosition() - vehicle.GetPosition();
    // Measured from the vehicle's centre: with a bound radius of 2.5 m he counts up to 5.5 m away,
    // and only in the front half.
    return DotProduct(offset, vehicle.GetForward()) > 0.0f && offset.Magnitude() < vehicle.GetBoundRadius() + NEAR;
}

// Steer leaves the controls alone during this manoeuvre, so callers learn of it here.
bool CJams::PressesOn(const CVehicle &vehicle) { return GetManoeuvre(vehicle) == MANOEUVRE_PRESS_ON; }

static const uint32_t STAND_ASIDE = 3000; // ms after it has backed off: until then the others are past

void CJams::Notice(CVehicle &vehicle) {
    const uint32_t PATIENCE = 4000, GIVES_UP = 12000;       // ms
    const uint32_t BACK = 2500, TURN = 20000, PRESS = 5000; // ms
    const uint32_t EVERY = 16;                              // frames
    const CAutoPilot &pilot = vehicle.AutoPilot;
    const uint32_t stood = GetTimeStood(vehicle);
    const bool drives = vehicle.DrivesItself();
    // These tests come before the chain because looking for room walks whole pools. The last one
    // keeps a vehicle from holding two rows.
    if(stood < PATIENCE || !drives || pilot.m_nCarMission != CARMISSION_CRUISE || vehicle.IsBoat() ||
       !pilot.IsOnNetwork() || !CTimer::IsTurn(vehicle.m_randomSeed, EVERY) || GetManoeuvre(vehicle) != MANOEUVRE_NONE)
        return;
    const Chain chain(vehicle);
    // The row lasts 5500 ms: 2500 to back off, then 3000 to stand. A ring is dealt with after 4 s;
    // the other remedies wait for more than 12 s.
    if(chain.IsRing() && chain.IsTurnOfFirst())
        Begin(vehicle, MANOEUVRE_GIVE_WAY, BACK + STAND_ASIDE);
    else if(chain.IsBlockedRoad() && stood > GIVES_UP && !IsSomebodyBehind(vehicle) &&
            Begin(vehicle, MANOEUVRE_TURN_ROUND, TURN))
        CCarCtrl::TurnRound(&vehicle);
    else if(stood > GIVES_UP && WaitsForPlayer(vehicle) && Begin(vehicle, MANOEUVRE_PRESS_ON, PRESS))
        vehicle.PlayCarHorn();
}

// ---------------------------------------------------------------- wheel and pedals

static void Roll(const CVehicle &vehicle, float wanted, float *gas, float *brake) {
    const float speed = GetForwardSpeed(vehicle);
    const float STANDS = 0.5f; // m/s
    // Rolling the wrong way faster than 0.5 m/s, it brakes before it reverses the gas. Only one
    // pedal is written, so the caller must have zeroed both.
    if(wanted == 0.0f || (speed * wanted < 0.0f && std::abs(speed) > STANDS))
        *brake = 0.5f;
    else
        *gas = std::copysign(std::clamp(0.2f + 0.5f * (std::abs(wanted) - std::abs(speed)), 0.0f, 1.0f), wanted);
}

// Forwards to the far kerb, back to the near one, and on.
static bool TurnOnRoad(const CVehicle &vehicle, const CLaneWay &way, float *steer, float *gas, float *brake) {
    const float TURNED = 0.6f, OPPOSITE = -0.9f;    // cosines: from here on it drives as usual; it turns left
    const float KERB = 2.3f, OTHER_KERB = -7.3f;    // m to the right of its new lane's middle
    const float SPEED = 3.0f, FAR_FROM_ROAD = 6.0f; // m/s, m
    const LanePoint lane = way.GetPoint(0.0f);
    const CVector2D right(lane.dir.y, -lane.dir.x), forward = vehicle.GetForward();
    const float aside = DotProduct2D(CVector2D(vehicle.GetPosition()) - lane.pos, right);
    const float turned = DotProduct2D(forward, lane.dir);
    // Past about 53 degrees from the lane's direction, or too far off the road, ordinary driving
    // takes over although the row still runs.
    if(turned > TURNED || aside > KERB + FAR_FROM_ROAD || aside < OTHER_KERB - FAR_FROM_ROAD)
        return false;
    const CBox &box = vehicle.GetColModel()->boundingBox;
    // Sideways part of the heading, used to place a bumper across the road. At 2 m left of the
    // middle, pointing squarely left with the front at 2.5 m, that bumper is at -4.5, still short
    // of the far kerb at -7.3.
    const float across = DotProduct2D(forward, right);
    const auto isOnRoad = [&](float bumper, bool goesRight) {
        const float end = aside + across * bumper;
        return goesRight ? end < KERB : end > OTHER_KERB;
    };
    const bool canGoOn = isOnRoad(box.max.y, across > 0.0f) && HasRoom(vehicle, true);
    const bool canBack = isOnRoad(box.min.y, across < 0.0f) && HasRoom(vehicle, false);
    // Last frame's gas remembers the direction. Without it the vehicle would go forwards again as
    // soon as a little room opened, instead of backing as far as it can.
    const bool wasBacking = vehicle.m_fGasPedal < 0.0f;
    const bool backs = canBack && (wasBacking || !canGoOn);
    const float lock = CCarCtrl::FindMaxSteerAngle(&vehicle);
    // Facing almost straight back, the cross product changes sign with the slightest sway, so left
    // is forced. In reverse the lock is swapped, which keeps the nose swinging the same way.
    const bool turnsLeft = turned < OPPOSITE || CrossProduct2D(forward, lane.dir) > 0.0f;
    *steer = turnsLeft != backs ? lock : -lock;
    Roll(vehicle, backs ? -SPEED : canGoOn ? SPEED : 0.0f, gas, brake);
    return true;
}

// True means the three outputs are to be used; on false they are normally zero and the usual
// driving decides.
bool CJams::Steer(const CVehicle &vehicle, const CLaneWay &way, float *steer, float *gas, float *brake) {
    const float BACK = 2.5f; // m/s
    uint32_t timeLeft;
    *steer = *gas = *brake = 0.0f;
    switch(GetManoeuvre(vehicle, &timeLeft)) {
    case MANOEUVRE_NONE:
    case MANOEUVRE_PRESS_ON: return false;
    case MANOEUVRE_TURN_ROUND: return TurnOnRoad(vehicle, way, steer, gas, brake);
    case MANOEUVRE_GIVE_WAY:
        // A wanted speed of zero holds the brake, both while standing aside and when somebody
        // closes up behind during the backing.
        Roll(vehicle, timeLeft > STAND_ASIDE && !IsSomebodyBehind(vehicle) ? -BACK : 0.0f, gas, brake);
        return true;
    }
    return false;
}
