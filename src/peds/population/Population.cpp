#include "peds/population/Population.h"

#include "core/debug/Debug.h"

#include <algorithm>
#include <array>
#include <numeric>

int32_t CPopulation::NumTarvoYarbCops;

// ---------------------------------------------------------------- counts

// Null for types that are not counted.
static int32_t *GetCount(ePedType type) {
    switch(type) {
    case PEDTYPE_CIVMALE:
    case PEDTYPE_CRIMINAL: return &CPopulation::ms_nNumCivMale;
    case PEDTYPE_CIVFEMALE:
    case PEDTYPE_PROSTITUTE: return &CPopulation::ms_nNumCivFemale;
    case PEDTYPE_COP: return &CPopulation::ms_nNumCop;
    case PEDTYPE_EMERGENCY:
    case PEDTYPE_FIREMAN: return &CPopulation::ms_nNumEmergency;
    case PEDTYPE_UNNAMED_22: return &CPopulation::ms_nNumDummy;
    case PEDTYPE_PLAYER1:
    case PEDTYPE_PLAYER2:
    case PEDTYPE_PLAYER3:
    case PEDTYPE_PLAYER4:
    case PEDTYPE_UNNAMED_19:
    case PEDTYPE_SPECIAL: return nullptr;
    default: break;
    }
    if(IsGang(type))
        return &CPopulation::ms_nNumGang[type - PEDTYPE_GANG1];
    kx7_debug("[ERROR]: Unknown ped type, UpdatePedCount, Population");
    return nullptr;
}

void CPopulation::UpdatePedCount(ePedType type, bool remove) {
    if(int32_t *count = GetCount(type))
        *count += remove ? -1 : 1;
}

void CPopulation::CountEverybody() {
    ms_nTotalCivPeds = ms_nNumCivMale + ms_nNumCivFemale;
    ms_nTotalGangPeds = std::accumulate(std::begin(ms_nNumGang), std::end(ms_nNumGang), 0);
    ms_nTotalPeds =
        ms_nTotalCivPeds + ms_nTotalGangPeds + ms_nNumDummy + ms_nNumEmergency + ms_nNumCop - ms_nTotalCarPassengerPeds;
}

void CPopulation::Initialise() {
    kx7_debug("[DBG]: Initialising CPopulation...\n");
    for(int32_t *count : { &ms_nNumCivMale, &ms_nNumCivFemale, &ms_nNumCop, &ms_nNumEmergency, &ms_nNumDummy,
                           &ms_nTotalCarPassengerPeds, &ms_nTotalMissionPeds, &ms_nNumSeenComeOrGo })
        *count = 0;
    std::fill(std::begin(ms_nNumGang), std::end(ms_nNumGang), 0);
    CountEverybody();
    m_CountDownToPedsAtStart = 2;
    bZoneChangeHasHappened = false;
    m_AllRandomPedsThisType = -1;
    PedDensityMultiplier = 1.0f;
    LoadPedGroups();
    kx7_debug("[DBG]: CPopulation ready\n");
}
