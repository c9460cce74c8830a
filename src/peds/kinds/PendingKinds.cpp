// Bodies that are still to come: each answers as if nothing had happened. Whoever writes one takes it out of here.

#include "peds/kinds/CivilianPed.h"
#include "peds/kinds/CopPed.h"
#include "peds/kinds/EmergencyPed.h"
#include "peds/kinds/PedAttractor.h"

// --- CCivilianPed
void CCivilianPed::CivilianAI() {}
void CCivilianPed::EnterVacantNearbyCars() {}
void CCivilianPed::UseNearbyAttractors() {}
void CCivilianPed::FindNearbyAttractorsSectorList(CPtrList &list, float &bestDistSq, C2dEffect *&effect,
                                                  CEntity *&entity) {}
bool CCivilianPed::IsAttractedTo(int8_t attractorType) { return false; }
bool CCivilianPed::IsOnStealWishList(int model) { return false; }

// --- CCopPed
void CCopPed::CopAI() {}
void CCopPed::ScanForCrimes() {}
void CCopPed::ProcessHeliSwat() {}
void CCopPed::ProcessStingerCop() {}
void CCopPed::SetPursuit(bool force) {}
void CCopPed::ClearPursuit() {}
void CCopPed::SetArrestPlayer(CPed *player) {}
void CCopPed::ArrestPlayer() {}

// --- CEmergencyPed
void CEmergencyPed::MedicAI() {}
void CEmergencyPed::FiremanAI() {}
bool CEmergencyPed::InRange(CPed *ped) { return false; }

// --- CPedAttractor
CPedAttractor::CPedAttractor(C2dEffect *effect, const CMatrix &matrix, int maxPeds, float spacing, float approachTime,
                             float headTime, float arriveRange, float headingRange, float deltaPos, float deltaHeading)
    : m_pEffect(effect) {}
bool CPedAttractor::IsAtHeadOfQueue(CPed *ped) { return false; }
void CPedAttractor::ComputeAttractPos(int slot, CVector &pos) {}
void CPedAttractor::ComputeAttractHeading(int slot, float &heading) {}
bool CPedAttractor::BroadcastDeparture(CPed *ped) { return false; }
bool CPedAttractor::RegisterPed(CPed *ped) { return false; }
bool CPedAttractor::DeRegisterPed(CPed *ped) { return false; }
bool CPedAttractor::BroadcastArrival(CPed *ped) { return false; }
bool CPedAttractor::IsRegisteredWithPed(CPed *ped) const { return false; }
bool CPedAttractor::IsInQueue(CPed *ped) const { return false; }
void CPedAttractor::ComputeAttractTime(int slot, bool isHead, float &time) {}
float CPedAttractor::ComputeDeltaPos() const { return 0; }
float CPedAttractor::ComputeDeltaHeading() const { return 0; }

// --- CPedAttractorManager
CPedAttractorManager *GetPedAttractorManager() {
    static CPedAttractorManager manager;
    return &manager;
}
void CPedAttractorManager::ComputeEffectPos(const C2dEffect *effect, const CMatrix &matrix, CVector &pos) {}
void CPedAttractorManager::ComputeEffectQueueDir(const C2dEffect *effect, const CMatrix &matrix, CVector &dir) {}
void CPedAttractorManager::ComputeEffectUseDir(const C2dEffect *effect, const CMatrix &matrix, CVector &dir) {}
CPedAttractor *CPedAttractorManager::RegisterPedWithAttractor(CPed *ped, C2dEffect *effect, const CMatrix &matrix) {
    return nullptr;
}
bool CPedAttractorManager::DeRegisterPed(CPed *ped, CPedAttractor *attractor) { return false; }
bool CPedAttractorManager::BroadcastArrival(CPed *ped, CPedAttractor *attractor) { return false; }
bool CPedAttractorManager::BroadcastDeparture(CPed *ped, CPedAttractor *attractor) { return false; }
bool CPedAttractorManager::IsAtHeadOfQueue(CPed *ped, CPedAttractor *attractor) { return false; }
bool CPedAttractorManager::IsInQueue(CPed *ped, CPedAttractor *attractor) { return false; }
bool CPedAttractorManager::HasEmptySlot(const C2dEffect *effect) { return false; }
bool CPedAttractorManager::IsApproachable(C2dEffect *effect, const CMatrix &matrix, int, CPed *ped) { return false; }
bool CPedAttractorManager::IsPedRegisteredWithEffect(CPed *ped) { return false; }
C2dEffect *CPedAttractorManager::GetEffectForIceCreamVan(CVehicle *van, const CVector &pos) { return nullptr; }
CVehicle *CPedAttractorManager::GetIceCreamVanForEffect(C2dEffect *effect) { return nullptr; }
void CPedAttractorManager::RemoveIceCreamVanEffects(C2dEffect *effect) {}

// --- Who saw a crime, and who runs from it
bool CPed::RunToReportCrime(eCrimeType crime) { return false; }
void CPed::SetFindPathAndFlee(CEntity *from, int ms, bool walk) {}
void CPed::SetFindPathAndFlee(const CVector2D &from, int ms, bool walk) {}
