// What the law and the statistics do is still to come: these answer as if nobody minded and nothing was written down.

#include "core/events/AccidentManager.h"
#include "core/player/Stats.h"
#include "core/player/Wanted.h"

// ---------------------------------------------------------------- CWanted

void CWanted::Initialise() {}
void CWanted::Reset() {}
void CWanted::Update() {}
void CWanted::UpdateCrimesQ() {}
void CWanted::UpdateWantedLevel() {}
void CWanted::SetWantedLevel(int32_t level) {}
void CWanted::CheatWantedLevel(int32_t level) {}
void CWanted::SetWantedLevelNoDrop(int32_t level) {}
void CWanted::SetMaximumWantedLevel(int32_t level) {}
void CWanted::ClearQdCrimes() {}
bool CWanted::AddCrimeToQ(eCrimeType type, uint32_t id, const CVector &position, bool reported, bool reducedAttention) {
    return false;
}
void CWanted::RegisterCrime(eCrimeType type, const CVector &position, uint32_t id, bool reducedAttention) {}
void CWanted::RegisterCrime_Immediately(eCrimeType type, const CVector &position, uint32_t id, bool reducedAttention) {}
void CWanted::ReportCrimeNow(eCrimeType type, const CVector &position, bool reducedAttention) {}
int CWanted::WorkOutPolicePresence(const CVector &position, float radius) { return 0; }
void CWanted::ResetPolicePursuit() {}
void CWanted::Suspend() {}

// ---------------------------------------------------------------- CStats

static const wchar noText[] = { 0 };

int32_t CStats::FindCriminalRatingNumber() { return 0; }
const wchar *CStats::FindCriminalRatingString() { return noText; }
const wchar *CStats::FindChaseString(float value) { return noText; }
void CStats::PopulateFavoriteRadioStationList() {}
float CStats::GetFavoriteRadioStationList(int32_t station) { return 0.0f; }
int32_t CStats::ConstructStatLine(int32_t index) { return 0; }
void CStats::BuildStatLine(const char *key, const void *stat, int displayType, const void *stat2, int isTime) {}
void CStats::SaveStats(uint8_t *buffer, uint32_t *size) { *size = 0; }
void CStats::LoadStats(uint8_t *buffer, uint32_t size) {}

// ---------------------------------------------------------------- CAccidentManager

CAccidentManager gAccidentManager;

void CAccidentManager::Update() {}
void CAccidentManager::ReportAccident(CPed *victim) {}
CAccident *CAccidentManager::GetNextFreeAccident() { return nullptr; }
bool CAccidentManager::WorkToDoForMedics() const { return false; }
bool CAccidentManager::UnattendedAccidents() const { return false; }
int CAccidentManager::CountActiveAccidents() const { return 0; }
CAccident *CAccidentManager::FindNearestAccident(const CVector &position, float *distance) {
    *distance = 999999.0f;
    return nullptr;
}
