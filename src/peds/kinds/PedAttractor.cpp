// A place that people use one after the other, and the queue before it.

#include "peds/kinds/PedAttractor.h"

#include "collision/ColPoint.h"
#include "core/math/General.h"
#include "core/world/World.h"
#include "peds/body/Ped.h"
#include "peds/body/PedStates.h"
#include "peds/objectives/ObjectiveSet.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// What differs between the kinds of attractor. The row is found by the effect's type, so the order
// of the rows matters.
struct Kind {
    int maxPeds;
    // The shelter's 6.28 is about a full circle, which suits the random headings that its peds are
    // given.
    float arriveRange, headingRange; // m, radians
    ObjectiveSet objectives;         // of those who are here for it
};
const Kind kinds[] = {
    { 1, 0.2f, 0.15f, { OBJECTIVE_GOTO_ATM } },
    { 1, 0.125f, 0.1f, { OBJECTIVE_GOTO_SEAT } },
    { 5, 0.2f, 0.1f, { OBJECTIVE_WAIT_ON_FOOT, OBJECTIVE_GOTO_BUS_STOP, OBJECTIVE_WAIT_AT_BUS_STOP } },
    { 5, 0.2f, 0.1f, { OBJECTIVE_WAIT_ON_FOOT, OBJECTIVE_GOTO_PIZZA } },
    { 5, 0.5f, 6.28f, { OBJECTIVE_GOTO_SHELTER, OBJECTIVE_WAIT_ON_FOOT_AT_SHELTER } },
    { 1, 0.2f, 0.3f, { OBJECTIVE_GOTO_ICE_CREAM_VAN_ON_FOOT, OBJECTIVE_WAIT_ON_FOOT_AT_ICE_CREAM_VAN } },
};
static_assert(std::size(kinds) == ATTRACTOR_ICECREAM + 1, "one row for each ATTRACTOR_ value, in that order");

const float SPACING = 1.0f;                          // m
const float APPROACH_TIME = 30000, HEAD_TIME = 3000; // ms
// One number serves for both position and heading, as the largest deviation to either side.
const float UNTIDY = 0.1f;                           // m, and radians

class CPedAtmAttractor final : public CPedAttractor {
public:
    using CPedAttractor::CPedAttractor;
    ePedAttractorType GetType() const override { return ATTRACTOR_ATM; }
    void UpdatePedStateOnDeparture(CPed *ped) override {
        const int BANKNOTE = 20, MOST_NOTES = 50;
        // The sum is made as an int and cut at 65535 before it goes back into 16 bits. Otherwise
        // 65500 plus 100 would wrap round to 64.
        const int money = ped->m_nPedMoney + BANKNOTE * CGeneral::GetRandomNumberInRange(1, MOST_NOTES + 1);
        ped->m_nPedMoney = static_cast<uint16_t>(std::min(money, 0xFFFF));
    }
};

class CPedSeatAttractor final : public CPedAttractor {
public:
    using CPedAttractor::CPedAttractor;
    ePedAttractorType GetType() const override { return ATTRACTOR_SEAT; }
};

class CPedStopAttractor final : public CPedAttractor {
public:
    using CPedAttractor::CPedAttractor;
    ePedAttractorType GetType() const override { return ATTRACTOR_STOP; }
};

class CPedPizzaAttractor final : public CPedAttractor {
public:
    using CPedAttractor::CPedAttractor;
    ePedAttractorType GetType() const override { return ATTRACTOR_PIZZA; }
    float GetHeadOfQueueWaitTime() override { return 2000.0f; }
    void UpdatePedStateOnDeparture(CPed *ped) override {
        const int PRICE = 10;
        // Who has less than the price ends with nothing. Without the lower limit, 4 - 10 = -6
        // would turn into 65530 in the unsigned field.
        ped->m_nPedMoney = static_cast<uint16_t>(std::max(ped->m_nPedMoney - PRICE, 0));
    }
};

// Nobody queues for a roof: each stands somewhere below it, and it takes no more than have room there.
class CPedShelterAttractor final : public CPedAttractor {
public:
    // The places are sought here and not in the base class, because the search needs the position
    // and the maximum that the base constructor has set.
    template <class... Arguments>
    explicit CPedShelterAttractor(Arguments... arguments) : CPedAttractor(arguments...) {
        FindPlaces();
    }
    ePedAttractorType GetType() const override { return ATTRACTOR_SHELTER; }
    // There is no order under a roof, so nobody has to wait for another to go first.
    bool IsAtHeadOfQueue(CPed *) override { return true; }
    // The slot is ignored; the first place that no queued ped has as its target is given out.
    // Those still on their way do not count, so several may head for the same place until one
    // arrives and the others are sent on. With no place left it is the middle of the shelter.
    void ComputeAttractPos(int, CVector &pos) override {
        // Also while he who has it was pushed off it: he comes back.
        const auto isFree = [this](const CVector &place) {
            // An exact comparison of vectors, which works only while the target is the very value
            // handed out here.
            return std::ranges::none_of(m_apQueuedPeds,
                                        [&](const CPed *ped) { return ped->m_vecObjectiveTarget == place; });
        };
        const auto place = std::ranges::find_if(m_places, isFree);
        pos = place != m_places.end() ? *place : m_vecAttractorPos;
    }
    void ComputeAttractHeading(int, float &heading) override { heading = CGeneral::Draw() * TWOPI; }
    // Unlike the base version it does not move the others up: a gap under a roof needs no closing,
    // and each keeps his place. Those still coming are sent anew by LeaveQueue.
    bool BroadcastDeparture(CPed *ped) override {
        const auto place = std::ranges::find(m_apQueuedPeds, ped);
        if(place == m_apQueuedPeds.end())
            return false;
        LeaveQueue(ped, static_cast<size_t>(place - m_apQueuedPeds.begin()));
        return true;
    }

private:
    static constexpr float APART = 1.0f; // m

    std::vector<CVector> m_places;

    // Also for who stops as soon as he is near enough.
    static bool IsDry(const CVector &place) {
        const float HIGHEST = 5.0f, BODY = 0.3f, NEAR = kinds[ATTRACTOR_SHELTER].arriveRange; // m
        // Looks straight up from a point beside the place, to 5 m above it, for something
        // overhead.
        const auto hasRoof = [&](float x, float y) {
            CColPoint point;
            CEntity *roof;
            return CWorld::ProcessVerticalLine(place + CVector(x, y, 0.0f), place.z + HIGHEST, point, roof,
                                               BUILDINGS | OBJECTS | DUMMIES);
        };
        // All four points at the arrival range must be covered, since a ped may stop that far from
        // the place. The place itself must also have room for a body of 0.3 m radius.
        return hasRoof(0.0f, NEAR) && hasRoof(0.0f, -NEAR) && hasRoof(NEAR, 0.0f) && hasRoof(-NEAR, 0.0f) &&
               !CWorld::TestSphereAgainstWorld(place, BODY, nullptr, BUILDINGS | OBJECTS);
    }
    void FindPlaces() {
        const int TRIES = 300;
        const float FURTHEST = 2.0f; // m from the middle
        // Random throws, ended by a full set of places or by the number of tries, so that a
        // cramped shelter cannot hold up the game for ever.
        for(int i = 0; i < TRIES && std::ssize(m_places) < m_nMaxPeds; i++) {
            const float angle = CGeneral::Draw() * TWOPI, radius = CGeneral::Draw() * FURTHEST;
            const CVector place = m_vecAttractorPos + CVector(radius * std::cos(angle), radius * std::sin(angle), 0.0f);
            // Places closer than 1 m to one already chosen are dropped, so that peds do not stand
            // in each other.
            const auto isNear = [&](const CVector &other) { return (other - place).Magnitude() < APART; };
            if(std::ranges::none_of(m_places, isNear) && IsDry(place))
                m_places.push_back(place);
        }
        // The limit shrinks to what was found: room for three under a shelter meant for five makes
        // it three. It stays at least one, and that ped gets the middle.
        m_nMaxPeds = std::max(static_cast<int>(std::ssize(m_places)), 1);
    }
};

class CPedIceCreamAttractor final : public CPedAttractor {
public:
    using CPedAttractor::CPedAttractor;
    ePedAttractorType GetType() const override { return ATTRACTOR_ICECREAM; }
};

template <class Attractor>
std::unique_ptr<CPedAttractor> MakeOf(C2dEffect *effect, const CMatrix &matrix) {
    // The type is a valid row here, because Make calls this only from a case that matched.
    const Kind &kind = kinds[effect->pedattr.type];
    return std::make_unique<Attractor>(effect, matrix, kind.maxPeds, SPACING, APPROACH_TIME, HEAD_TIME,
                                       kind.arriveRange, kind.headingRange, UNTIDY, UNTIDY);
}

} // namespace

std::unique_ptr<CPedAttractor> CPedAttractor::Make(C2dEffect *effect, const CMatrix &matrix) {
    // The number picks the class. One that matches no case builds nothing, and the caller must
    // expect null.
    switch(effect->pedattr.type) {
    case ATTRACTOR_ATM: return MakeOf<CPedAtmAttractor>(effect, matrix);
    case ATTRACTOR_SEAT: return MakeOf<CPedSeatAttractor>(effect, matrix);
    case ATTRACTOR_STOP: return MakeOf<CPedStopAttractor>(effect, matrix);
    case ATTRACTOR_PIZZA: return MakeOf<CPedPizzaAttractor>(effect, matrix);
    case ATTRACTOR_SHELTER: return MakeOf<CPedShelterAttractor>(effect, matrix);
    case ATTRACTOR_ICECREAM: return MakeOf<CPedIceCreamAttractor>(effect, matrix);
    default: return nullptr;
    }
}

CPedAttractor::CPedAttractor(C2dEffect *effect, const CMatrix &matrix, int maxPeds, float spacing, float approachTime,
                             float headTime, float arriveRange, float headingRange, float deltaPos, float deltaHeading)
    : m_pEffect(effect), m_nMaxPeds(maxPeds), m_fSpacing(spacing), m_fApproachTime(approachTime), m_fHeadTime(headTime),
      m_fArriveRange(arriveRange), m_fHeadingRange(headingRange), m_fDeltaPos(deltaPos), m_fDeltaHeading(deltaHeading) {
    // Position and directions are worked out once, from the matrix as it is now. All slots are
    // later counted from them.
    CPedAttractorManager::ComputeEffectPos(effect, matrix, m_vecAttractorPos);
    CPedAttractorManager::ComputeEffectQueueDir(effect, matrix, m_vecQueueDir);
    CPedAttractorManager::ComputeEffectUseDir(effect, matrix, m_vecUseDir);
}

// ---------------------------------------------------------------- where they stand

float CPedAttractor::ComputeDeltaPos() const { return (2.0f * CGeneral::Draw() - 1.0f) * m_fDeltaPos; }
float CPedAttractor::ComputeDeltaHeading() const { return (2.0f * CGeneral::Draw() - 1.0f) * m_fDeltaHeading; }
void CPedAttractor::ComputeAttractTime(int, bool isHead, float &time) { time = isHead ? m_fHeadTime : m_fApproachTime; }

void CPedAttractor::ComputeAttractPos(int slot, CVector &pos) {
    // Slot 0 is the attractor itself, and each further slot lies one spacing back against the
    // queue direction. With 1 m of spacing, slot 3 is 3 m behind.
    pos = m_vecAttractorPos - m_vecQueueDir * (static_cast<float>(slot) * m_fSpacing);
    // Only those who wait stand a little untidily; the head has to be exactly at the place.
    if(slot > 0)
        pos += CVector(ComputeDeltaPos(), ComputeDeltaPos(), 0.0f);
}

void CPedAttractor::ComputeAttractHeading(int slot, float &heading) {
    // The head faces what he uses, the others look along the queue.
    heading = slot == 0 ? m_vecUseDir.Heading() : m_vecQueueDir.Heading() + ComputeDeltaHeading();
}

// Position and heading come from virtual methods, so a shelter sends its peds to its own places by
// the same path. The last argument picks the short time for moving up in place of the long one for
// walking here.
void CPedAttractor::SendTo(CPed *ped, size_t slot, bool movesUp) {
    CVector pos;
    float heading, time;
    ComputeAttractPos(static_cast<int>(slot), pos);
    ComputeAttractHeading(static_cast<int>(slot), heading);
    ComputeAttractTime(static_cast<int>(slot), movesUp, time);
    ped->SetNewAttraction(this, pos, heading, time, static_cast<int>(slot));
}

// All go to the first free place; who comes first gets it.
void CPedAttractor::SendAllWhoCome() {
    // The size of the queue is the index of the first free slot: with two standing, all who come
    // are sent to slot 2. It has to be done again whenever the queue grows or shrinks.
    for(CPed *ped : m_apApproachingPeds)
        SendTo(ped, m_apQueuedPeds.size(), false);
}

// ---------------------------------------------------------------- coming

bool CPedAttractor::IsInQueue(CPed *ped) const {
    return std::ranges::find(m_apQueuedPeds, ped) != m_apQueuedPeds.end();
}
bool CPedAttractor::IsRegisteredWithPed(CPed *ped) const {
    return IsInQueue(ped) || std::ranges::find(m_apApproachingPeds, ped) != m_apApproachingPeds.end();
}
bool CPedAttractor::IsAtHeadOfQueue(CPed *ped) { return !m_apQueuedPeds.empty() && m_apQueuedPeds.front() == ped; }

bool CPedAttractor::RegisterPed(CPed *ped) {
    if(std::erase(m_apApproachingPeds, ped) > 0 ||
       m_apApproachingPeds.size() + m_apQueuedPeds.size() >= static_cast<size_t>(m_nMaxPeds))
        return false;
    // Those on the way count towards the maximum as much as those who stand. With a limit of 5,
    // two queued and three coming leave no room for another.
    m_apApproachingPeds.push_back(ped);
    SendTo(ped, m_apQueuedPeds.size(), false);
    return true;
}

bool CPedAttractor::BroadcastArrival(CPed *ped) {
    if(IsInQueue(ped))
        return false;
    // He joins the queue before the others are sent, so that they aim at the slot behind him and
    // not at his.
    m_apQueuedPeds.push_back(ped);
    std::erase(m_apApproachingPeds, ped);
    SendAllWhoCome();
    return true;
}

// ---------------------------------------------------------------- going

bool CPedAttractor::WalkOff(CPed *ped, float x, float y) {
    const auto walk = [ped](float wayX, float wayY) {
        ped->SetWanderPath(static_cast<int8_t>(CGeneral::GetNodeHeadingFromVector(wayX, wayY)));
    };
    // Must be read before the objective is cleared below, since it decides both the walk and the
    // result.
    const bool wasHereForIt = kinds[GetType()].objectives.Has(ped->m_nObjective);
    ped->m_attractor = nullptr;
    ped->m_positionInQueue = -1;
    ped->bLeftAttractor = true;
    // Who has meanwhile got another objective keeps it, and is set walking only if he stands idle.
    if(wasHereForIt) {
        ped->SetObjective(OBJECTIVE_NONE);
        walk(x, y);
    } else if(ped->m_nPedState == PED_NONE || ped->m_nPedState == PED_IDLE)
        walk(-m_vecQueueDir.x, -m_vecQueueDir.y);
    return wasHereForIt;
}

// Handles both lists: one who is still coming is just taken off, with no need to move anybody,
// while one in the queue leaves by BroadcastDeparture. False means that he was in neither.
bool CPedAttractor::DeRegisterPed(CPed *ped) {
    const auto place = std::ranges::find(m_apApproachingPeds, ped);
    if(place == m_apApproachingPeds.end())
        return BroadcastDeparture(ped);
    m_apApproachingPeds.erase(place);
    WalkOff(ped, -m_vecQueueDir.x, -m_vecQueueDir.y);
    return true;
}

void CPedAttractor::LeaveQueue(CPed *ped, size_t place) {
    // Both are settled before the erase, which changes the size. A ped who stands alone is head
    // and last at once, and is then treated as the head.
    const bool isHead = place == 0, isLast = place + 1 == m_apQueuedPeds.size();
    const CVector &queue = m_vecQueueDir;
    m_apQueuedPeds.erase(m_apQueuedPeds.begin() + static_cast<ptrdiff_t>(place));
    // Who has stood at the machine has his money, whatever he does next.
    const bool hasMoney = isHead && GetType() == ATTRACTOR_ATM;
    const bool hasUsedIt = isHead   ? WalkOff(ped, queue.x, queue.y)
                           : isLast ? WalkOff(ped, -queue.x, -queue.y)
                                    : WalkOff(ped, -queue.y, -queue.x);
    if(hasUsedIt || hasMoney)
        UpdatePedStateOnDeparture(ped);
    // The queue is one shorter now, so the free slot at its end has moved forward for those who
    // come.
    SendAllWhoCome();
}

bool CPedAttractor::BroadcastDeparture(CPed *ped) {
    const auto found = std::ranges::find(m_apQueuedPeds, ped);
    if(found == m_apQueuedPeds.end())
        return false;
    const size_t place = static_cast<size_t>(found - m_apQueuedPeds.begin());
    LeaveQueue(ped, place);
    // After the erase, the one behind the gap has its index. If slot 1 leaves, the ped from slot 2
    // is sent to 1 and the one from 3 to 2; those before the gap are not disturbed.
    for(size_t i = place; i < m_apQueuedPeds.size(); i++)
        SendTo(m_apQueuedPeds[i], i, true);
    return true;
}
