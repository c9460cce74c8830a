// All places in use. One is made for the first who comes, and goes with the last.

#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "peds/body/Ped.h"
#include "peds/kinds/PedAttractor.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>

CPedAttractorManager *GetPedAttractorManager() {
    static CPedAttractorManager manager;
    return &manager;
}

void CPedAttractorManager::ComputeEffectPos(const C2dEffect *effect, const CMatrix &matrix, CVector &pos) {
    pos = matrix * effect->pos;
}
void CPedAttractorManager::ComputeEffectQueueDir(const C2dEffect *effect, const CMatrix &matrix, CVector &dir) {
    dir = Multiply3x3(matrix, effect->pedattr.queueDir);
}
void CPedAttractorManager::ComputeEffectUseDir(const C2dEffect *effect, const CMatrix &matrix, CVector &dir) {
    dir = Multiply3x3(matrix, effect->pedattr.useDir);
}

static bool IsPlace(const C2dEffect *effect) { return effect && effect->type == EFFECT_PED_ATTRACTOR; }

// All benches of a model share their effects: only the place tells them apart.
CPedAttractor *CPedAttractorManager::FindAssociatedAttractor(const C2dEffect *effect, const CMatrix &matrix) const {
    CVector place;
    ComputeEffectPos(effect, matrix, place);
    for(const auto &attractor : m_attractors)
        if(attractor->m_pEffect == effect && attractor->m_vecAttractorPos == place)
            return attractor.get();
    return nullptr;
}

bool CPedAttractorManager::IsMine(const CPedAttractor *attractor) const {
    return attractor && std::ranges::any_of(m_attractors, [=](const auto &mine) { return mine.get() == attractor; });
}

bool CPedAttractorManager::IsPedRegisteredWithEffect(CPed *ped) {
    return std::ranges::any_of(m_attractors, [=](const auto &mine) { return mine->IsRegisteredWithPed(ped); });
}

// ---------------------------------------------------------------- coming

bool CPedAttractorManager::HasEmptySlot(const C2dEffect *effect, const CMatrix &matrix) {
    if(!IsPlace(effect))
        return false;
    const CPedAttractor *attractor = FindAssociatedAttractor(effect, matrix);
    return !attractor || attractor->m_apApproachingPeds.size() + attractor->m_apQueuedPeds.size() <
                             static_cast<size_t>(attractor->m_nMaxPeds);
}

// One comes to a machine or a counter from the front, to a seat or a stop as one will sit or stand there.
bool CPedAttractorManager::IsApproachable(C2dEffect *effect, const CMatrix &matrix, int, CPed *ped) {
    const float FACING = 0.25f, STEP = 2.0f; // cosine, m
    if(!IsPlace(effect))
        return false;
    CVector place, front;
    ComputeEffectPos(effect, matrix, place);
    const ePedAttractorType type = effect->pedattr.type;
    if(type == ATTRACTOR_SHELTER)
        return CWorld::GetIsLineOfSightClear(ped->GetPosition(), place, BUILDINGS);
    ComputeEffectUseDir(effect, matrix, front);
    if(type != ATTRACTOR_SEAT && type != ATTRACTOR_STOP)
        front = front * -1.0f;
    CVector way = ped->GetPosition() - place;
    way.Normalise();
    return DotProduct(front, way) > FACING && CWorld::IsWanderPathClear(ped->GetPosition(), place, STEP, 0);
}

CPedAttractor *CPedAttractorManager::RegisterPedWithAttractor(CPed *ped, C2dEffect *effect, const CMatrix &matrix) {
    if(!IsPlace(effect) || IsPedRegisteredWithEffect(ped) || !IsApproachable(effect, matrix, 0, ped))
        return nullptr;
    CPedAttractor *attractor = FindAssociatedAttractor(effect, matrix);
    if(!attractor) {
        std::unique_ptr<CPedAttractor> made = CPedAttractor::Make(effect, matrix);
        if(!made)
            return nullptr;
        attractor = made.get();
        m_attractors.push_back(std::move(made));
    }
    attractor->RegisterPed(ped);
    return attractor;
}

bool CPedAttractorManager::BroadcastArrival(CPed *ped, CPedAttractor *attractor) {
    if(!IsMine(attractor) || !IsPedRegisteredWithEffect(ped))
        return false;
    attractor->BroadcastArrival(ped);
    return true;
}

bool CPedAttractorManager::IsAtHeadOfQueue(CPed *ped, CPedAttractor *attractor) {
    return IsMine(attractor) && IsPedRegisteredWithEffect(ped) && attractor->IsAtHeadOfQueue(ped);
}
bool CPedAttractorManager::IsInQueue(CPed *ped, CPedAttractor *attractor) {
    return IsMine(attractor) && attractor->IsInQueue(ped);
}

// ---------------------------------------------------------------- going

void CPedAttractorManager::RemoveIfEmpty(CPedAttractor *attractor) {
    if(!attractor->m_apApproachingPeds.empty() || !attractor->m_apQueuedPeds.empty())
        return;
    C2dEffect *effect = attractor->m_pEffect;
    std::erase_if(m_attractors, [=](const auto &mine) { return mine.get() == attractor; });
    RemoveIceCreamVanEffects(effect);
}

bool CPedAttractorManager::DeRegisterPed(CPed *ped, CPedAttractor *attractor) {
    if(!IsMine(attractor) || !attractor->IsRegisteredWithPed(ped))
        return false;
    attractor->DeRegisterPed(ped);
    RemoveIfEmpty(attractor);
    return true;
}

bool CPedAttractorManager::BroadcastDeparture(CPed *ped, CPedAttractor *attractor) {
    if(!IsMine(attractor) || !attractor->IsRegisteredWithPed(ped))
        return false;
    attractor->BroadcastDeparture(ped);
    RemoveIfEmpty(attractor);
    return true;
}

// ---------------------------------------------------------------- buses

// The last one stays free, unless there is no other.
bool HasSeatForWhoWaits(const CVehicle &bus) { return bus.m_numPassengers < std::max(bus.m_maxPassengers - 1, 1); }

// ---------------------------------------------------------------- ice-cream vans

static C2dEffect MakeHatch(float x, float y) {
    C2dEffect effect = {};
    effect.type = EFFECT_PED_ATTRACTOR;
    effect.pos = CVector(x, y, 0.0f);
    effect.pedattr.queueDir = effect.pedattr.useDir = CVector(x < 0.0f ? 1.0f : -1.0f, 0.0f, 0.0f);
    effect.pedattr.type = ATTRACTOR_ICECREAM;
    return effect;
}

static const float SIDE = 2.0f, AHEAD = 1.0f, BEHIND = -0.5f; // m

CVehicleToEffect::CVehicleToEffect(CVehicle *van)
    : van(CPools::GetVehicleRef(van)), corners{ MakeHatch(-SIDE, AHEAD), MakeHatch(SIDE, AHEAD),
                                                MakeHatch(-SIDE, BEHIND), MakeHatch(SIDE, BEHIND) } {}

C2dEffect *CVehicleToEffect::ChooseEffect(const CVector &pos) {
    const CVehicle &vehicle = *CPools::GetVehicle(van);
    const CVector way = pos - vehicle.GetPosition();
    const bool isRight = DotProduct(way, vehicle.GetRight()) > 0.0f;
    const bool isAhead = DotProduct(way, vehicle.GetForward()) > 0.0f;
    return &corners[(isAhead ? 0 : 2) + isRight];
}

bool CVehicleToEffect::HasThisEffect(const C2dEffect *effect) const {
    return effect >= corners && effect < std::end(corners);
}

C2dEffect *CPedAttractorManager::GetEffectForIceCreamVan(CVehicle *van, const CVector &pos) {
    if(!van)
        return nullptr;
    const int32_t handle = CPools::GetVehicleRef(van);
    auto found = std::ranges::find_if(m_vans, [=](const auto &known) { return known->van == handle; });
    if(found == m_vans.end())
        found = m_vans.insert(found, std::make_unique<CVehicleToEffect>(van));
    return (*found)->ChooseEffect(pos);
}

bool CPedAttractorManager::SendToIceCreamVan(CPed *ped, CVehicle *van) {
    C2dEffect *corner = GetEffectForIceCreamVan(van, ped->GetPosition());
    if(HasEmptySlot(corner, van->GetMatrix()) && RegisterPedWithAttractor(ped, corner, van->GetMatrix()))
        return true;
    RemoveIceCreamVanEffects(corner); // unless others queue there
    return false;
}

static bool LikesIceCream(CPed &ped) {
    return IsCivilian(ped.m_nPedType) && ped.m_nCreatedBy == PED_CREATED_BY_POPULATION && ped.IsPedInControl() &&
           ped.m_nObjective == OBJECTIVE_NONE && ped.m_nPedState == PED_WANDER_PATH && !ped.bGivenUpOnIceCream;
}

CPed *CPedAttractorManager::CallCustomerToIceCreamVan(CVehicle *van) {
    const float HEARS = 30.0f; // m
    const auto getDistance = [van](const CPed *ped) { return (ped->GetPosition() - van->GetPosition()).Magnitude(); };
    std::vector<CPed *> people;
    for(CPed *ped : *CPools::ms_pPedPool) {
        if(LikesIceCream(*ped) && getDistance(ped) < HEARS)
            people.push_back(ped);
    }
    std::ranges::sort(people, {}, getDistance);
    const auto found = std::ranges::find_if(people, [=, this](CPed *ped) { return SendToIceCreamVan(ped, van); });
    return found != people.end() ? *found : nullptr;
}

CVehicle *CPedAttractorManager::GetIceCreamVanForEffect(C2dEffect *effect) {
    for(const auto &van : m_vans)
        if(van->HasThisEffect(effect))
            return CPools::GetVehicle(van->van);
    return nullptr;
}

void CPedAttractorManager::RemoveIceCreamVanEffects(C2dEffect *effect) {
    std::erase_if(m_vans, [&](const auto &van) {
        return van->HasThisEffect(effect) && std::ranges::none_of(m_attractors, [&](const auto &attractor) {
                   return van->HasThisEffect(attractor->m_pEffect);
               });
    });
}
