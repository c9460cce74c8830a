// Bodies that are still to come: each answers as if nothing had happened. Whoever writes one takes it out of here.

#include "peds/kinds/CopPed.h"
#include "peds/kinds/EmergencyPed.h"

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
