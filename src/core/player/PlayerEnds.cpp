#include "core/player/PlayerInfo.h"

#include "control/places/KillFrenzy.h"
#include "control/places/Remote.h"
#include "core/game/Timer.h"
#include "core/player/Stats.h"
#include "peds/player/PlayerPed.h"
#include "text/Messages.h"
#include "text/Text.h"
#include "vehicles/base/Vehicle.h"

bool CPlayerInfo::EndLife(eRestartState state) {
    if(m_nRestartState != RESTART_STATE_PLAYING)
        return false;
    m_nRestartState = state;
    m_nRestartStateTime = Now();
    CKillFrenzy::ResetOnPlayerDeath();
    return true;
}

void CPlayerInfo::KillPlayer() {
    if(!EndLife(RESTART_STATE_WASTED))
        return;
    CMessages::AddBigMessage(TheText.Get("DEAD"), 4000, 2);
    CStats::TimesDied++;
}

void CPlayerInfo::ArrestPlayer() {
    if(!EndLife(RESTART_STATE_BUSTED))
        return;
    m_nBustedSpeechState = 0;
    CMessages::AddBigMessage(TheText.Get("BUSTED"), 5000, 2);
    CStats::TimesArrested++;
}

void CPlayerInfo::PlayerFailedCriticalMission() { EndLife(RESTART_STATE_FAILED_CRITICAL_MISSION); }

void CPlayerInfo::BlowUpRCBuggy(bool explode) {
    if(!m_pRemoteVehicle || m_pRemoteVehicle->bRemoveFromWorld)
        return;
    CRemote::TakeRemoteControlledCarFromPlayer(explode);
    if(explode)
        m_pRemoteVehicle->BlowUpCar(m_pPed);
}
