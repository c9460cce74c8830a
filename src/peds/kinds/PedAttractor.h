#pragma once

#include "core/math/Matrix.h"
#include "modelinfo/2dEffect.h"

#include <cstdint>
#include <memory>
#include <vector>

class CPed;
class CVehicle;

// A place where peds queue: a cash machine, a seat, a stop, a counter, a shelter, the hatch of an ice-cream van. It
// lives while somebody walks there or stands there. Times are milliseconds.
class CPedAttractor {
public:
    // Null when the effect's kind, which came from a file, is none.
    static std::unique_ptr<CPedAttractor> Make(C2dEffect *effect, const CMatrix &matrix);

    C2dEffect *m_pEffect;
    std::vector<CPed *> m_apApproachingPeds; // in the order in which they came
    std::vector<CPed *> m_apQueuedPeds;      // the head first
    int32_t m_nMaxPeds;                      // in both together
    float m_fSpacing;                        // m in the queue
    float m_fApproachTime;
    float m_fHeadTime; // after moving up
    float m_fArriveRange;
    float m_fHeadingRange;
    float m_fDeltaPos; // how neatly they stand
    float m_fDeltaHeading;
    CVector m_vecAttractorPos;
    CVector m_vecQueueDir;
    CVector m_vecUseDir;

    CPedAttractor(C2dEffect *effect, const CMatrix &matrix, int maxPeds, float spacing, float approachTime,
                  float headTime, float arriveRange, float headingRange, float deltaPos, float deltaHeading);
    virtual ~CPedAttractor() = default;

    virtual float GetHeadOfQueueWaitTime() { return 0.0f; }
    virtual ePedAttractorType GetType() const = 0;
    virtual void UpdatePedStateOnDeparture(CPed *) {} // what he has used changes him
    virtual bool IsAtHeadOfQueue(CPed *ped);
    virtual void ComputeAttractPos(int slot, CVector &pos);
    virtual void ComputeAttractHeading(int slot, float &heading);
    virtual bool BroadcastDeparture(CPed *ped); // he leaves the queue

    bool RegisterPed(CPed *ped);
    bool DeRegisterPed(CPed *ped); // he gives up
    bool BroadcastArrival(CPed *ped);
    bool IsRegisteredWithPed(CPed *ped) const;
    bool IsInQueue(CPed *ped) const;
    void ComputeAttractTime(int slot, bool isHead, float &time);
    float ComputeDeltaPos() const;
    float ComputeDeltaHeading() const;

protected:
    void LeaveQueue(CPed *ped, size_t place);
    void SendTo(CPed *ped, size_t slot, bool movesUp);
    void SendAllWhoCome();
    bool WalkOff(CPed *ped, float x, float y); // true when he was here for this place
};

// An ice-cream van and its hatches, one at each corner.
struct CVehicleToEffect {
    int32_t van; // pool handle
    C2dEffect corners[4];

    explicit CVehicleToEffect(CVehicle *van);
    C2dEffect *ChooseEffect(const CVector &pos); // the corner that one sees from there
    bool HasThisEffect(const C2dEffect *effect) const;
};

// Knows every attractor in use. Answers false or null to an effect or attractor that is null, and to whom it does not
// know.
class CPedAttractorManager {
public:
    static void ComputeEffectPos(const C2dEffect *effect, const CMatrix &matrix, CVector &pos);
    static void ComputeEffectQueueDir(const C2dEffect *effect, const CMatrix &matrix, CVector &dir);
    static void ComputeEffectUseDir(const C2dEffect *effect, const CMatrix &matrix, CVector &dir);

    CPedAttractor *RegisterPedWithAttractor(CPed *ped, C2dEffect *effect, const CMatrix &matrix);
    bool DeRegisterPed(CPed *ped, CPedAttractor *attractor);
    bool BroadcastArrival(CPed *ped, CPedAttractor *attractor);
    bool BroadcastDeparture(CPed *ped, CPedAttractor *attractor);
    bool IsAtHeadOfQueue(CPed *ped, CPedAttractor *attractor);
    bool IsInQueue(CPed *ped, CPedAttractor *attractor);
    bool HasEmptySlot(const C2dEffect *effect, const CMatrix &matrix); // of what it belongs to, as below
    bool IsApproachable(C2dEffect *effect, const CMatrix &matrix, int, CPed *ped);
    bool IsPedRegisteredWithEffect(CPed *ped);
    template <class Visit>
    void ForEachQueueAtStop(Visit visit) const { // with the place of its head
        for(const auto &attractor : m_attractors)
            if(attractor->GetType() == ATTRACTOR_STOP && !attractor->m_apQueuedPeds.empty())
                visit(attractor->m_vecAttractorPos);
    }

    CPed *CallCustomerToIceCreamVan(CVehicle *van);   // the nearest passer-by; null when nobody comes
    bool SendToIceCreamVan(CPed *ped, CVehicle *van); // to the corner that he sees
    C2dEffect *GetEffectForIceCreamVan(CVehicle *van, const CVector &pos);
    CVehicle *GetIceCreamVanForEffect(C2dEffect *effect);
    void RemoveIceCreamVanEffects(C2dEffect *effect);

private:
    CPedAttractor *FindAssociatedAttractor(const C2dEffect *effect, const CMatrix &matrix) const;
    bool IsMine(const CPedAttractor *attractor) const;
    void RemoveIfEmpty(CPedAttractor *attractor);

    std::vector<std::unique_ptr<CPedAttractor>> m_attractors;
    std::vector<std::unique_ptr<CVehicleToEffect>> m_vans; // none moves: attractors point at their effects
};

CPedAttractorManager *GetPedAttractorManager();

bool HasSeatForWhoWaits(const CVehicle &bus); // at a stop
