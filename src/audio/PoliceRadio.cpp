// What the police say among themselves: a click, "attention", what happened, where, a click.
#include "audio/AudioManager.h"

#include "core/player/PlayerInfo.h"
#include "core/world/Zones.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <array>

enum { WORD_ATTENTION, WORD_LAST_SEEN }; // takes of SAMPLE_DISPATCH

void cAudioManager::ReportOnRadio(int crime, const CVector &position) {
    m_reported = std::max(crime, 0);
    m_reportedArea = CTheZones::FindAudioZone(&position) + 1; // 0: none of those that have a name there
}

void cAudioManager::BeginMessage() {
    const uint32_t PAUSE = 10000;
    if(m_playTime < m_radioUntil)
        return;
    const RadioWord what = m_reported > 0 ? RadioWord{ SAMPLE_DISPATCH_CRIME, m_reported - 1 }
                                          : RadioWord{ SAMPLE_DISPATCH, WORD_LAST_SEEN };
    const RadioWord words[] = { { SAMPLE_RADIO_CLICK, 0 },
                                { SAMPLE_DISPATCH, WORD_ATTENTION },
                                what,
                                { SAMPLE_DISPATCH_AREA, m_reportedArea },
                                { SAMPLE_RADIO_CLICK, 0 } };
    static_assert(std::size(words) == NUM_RADIO_WORDS);
    std::copy(std::begin(words), std::end(words), m_radioWords);
    m_nextRadioWord = 0;
    m_radioWordTime = m_playTime;
    m_radioUntil = m_playTime + PAUSE;
}

// Their own vehicles hear all of it, everybody else only what brought him a new star. That comes after the report, in
// the same frame.
void cAudioManager::ServiceRadio() {
    const CPlayerPed *player = FindPlayerPed();
    const CVehicle *vehicle = FindPlayerVehicle();
    const int stars = player ? player->m_pWanted->m_nWantedLevel : 0;
    const bool isHeard = (vehicle && vehicle->IsLawEnforcementVehicle()) || stars > m_starsBefore;
    m_starsBefore = stars;
    if(m_reported >= 0 && isHeard)
        BeginMessage();
    m_reported = -1;

    if(m_nextRadioWord >= NUM_RADIO_WORDS || m_playTime < m_radioWordTime)
        return;
    const uint32_t BREATH = 80; // ms
    const RadioWord &word = m_radioWords[m_nextRadioWord++];
    const int numTakes = SampleManager.GetNumTakes(word.sample);
    cSoundWish wish;
    wish.sample = word.sample;
    wish.take = word.take;
    Play(wish);
    m_radioWordTime = m_playTime + BREATH + (numTakes ? SampleManager.GetLength(word.sample, word.take % numTakes) : 0);
}
