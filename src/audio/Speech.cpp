// What people in the street say.
#include "audio/AudioManager.h"

#include "modelinfo/ModelIndices.h"
#include "peds/body/Ped.h"
#include "peds/body/PedSpeech.h"
#include "peds/kinds/PedStats.h"

#include <algorithm>
#include <array>
#include <cstring>

// The mood of each comment; what is not in here is said calmly.
static const struct {
    uint16_t first, last;
    eMood mood;
} moods[] = {
    { SPEECH_DIES, SPEECH_BURNS, MOOD_PAIN },
    { SPEECH_ARRESTS, SPEECH_ON_ROPE, MOOD_ORDER },
    { SPEECH_ORDERS_FROM_HELI, SPEECH_ORDERS_FROM_BOAT, MOOD_ORDER },
    { SPEECH_SHOOTS, SPEECH_LOCKS_ON, MOOD_ANGER },
    { SPEECH_HANDS_UP, SPEECH_FLEES, MOOD_FEAR },
    { SPEECH_TAKES_MONEY, SPEECH_ROBBED, MOOD_ANGER },
    { SPEECH_MUGGED, SPEECH_MUGGED, MOOD_FEAR },
    { SPEECH_COP_AIMS, SPEECH_COP_COMES, MOOD_ORDER },
    { SPEECH_THREATENS, SPEECH_THREATENS, MOOD_ANGER },
    { SPEECH_BEATEN, SPEECH_BEATEN, MOOD_PAIN },
    { SPEECH_JUMPS_ASIDE, SPEECH_RUNS_AWAY, MOOD_FEAR },
    { SPEECH_CRASHES, SPEECH_CURSES_DRIVER, MOOD_ANGER },
};

// What many say at once. One at a time is heard; whoever has waited for so long keeps it to himself.
static const struct {
    uint16_t first, last;
    float earshot;     // m
    uint32_t patience; // ms
} turns[] = {
    { SPEECH_COP_AIMS, SPEECH_COP_COMES, 30.0f, 700 },
    { SPEECH_CHATS, SPEECH_CHATS, 5.0f, 5000 },
};

static eMood FindMood(uint16_t comment) {
    for(const auto &row : moods)
        if(comment >= row.first && comment <= row.last)
            return row.mood;
    return MOOD_CALM;
}

static eSpeaker FindSpeaker(const CPed &ped) {
    const bool isOfficer =
        ped.m_nPedType == PEDTYPE_COP || (ped.m_modelIndex >= MODEL_COP && ped.m_modelIndex <= MODEL_SOLDIER);
    if(isOfficer)
        return SPEAKER_POLICE;
    if(ped.m_pedStats && strstr(ped.m_pedStats->name, "OLD"))
        return SPEAKER_OLD;
    const bool isWoman = IsWoman(ped.m_nPedType);
    return isWoman ? SPEAKER_WOMAN : SPEAKER_MAN;
}

// Everybody has one mouth.
void cAudioManager::EndSpeech(int entity) {
    for(Turn &turn : m_turns)
        if(turn.wish.entity == entity)
            turn = {};
    for(int i = 0; i < NUM_VOICES; i++) {
        const Voice &voice = m_voices[i];
        if(voice.isUsed && voice.wish.entity == entity && sampleInfo[voice.wish.sample].kind == SampleInfo::SPEECH) {
            SampleManager.Stop(i);
            m_voices[i].isUsed = false;
        }
    }
}

bool cAudioManager::IsCrying(const cSoundWish &wish) const {
    const bool isOfPain = wish.sample < SAMPLE_LOUDSPEAKER && (wish.sample - SAMPLE_MAN_CALM) % NUM_MOODS == MOOD_PAIN;
    return isOfPain && std::any_of(std::begin(m_voices), std::end(m_voices), [&wish](const Voice &voice) {
               return voice.isUsed && voice.wish.entity == wish.entity && voice.wish.sample == wish.sample;
           });
}

void cAudioManager::Speak(int entity, const CEntity &owner, uint16_t comment) {
    cSoundWish wish;
    wish.entity = entity;
    if(comment == SPEECH_ORDERS_FROM_HELI || comment == SPEECH_ORDERS_FROM_BOAT || !owner.IsPed())
        wish.sample = SAMPLE_LOUDSPEAKER;
    else {
        const CPed &ped = static_cast<const CPed &>(owner);
        eMood mood = FindMood(comment);
        if(m_isSilent[entity] || (ped.IsPlayer() && m_isPlayerQuiet && mood != MOOD_PAIN))
            return;
        const bool hasMissionMood = ped.IsPlayer() && m_playTime < m_playersMoodUntil;
        if(hasMissionMood && mood == MOOD_CALM)
            mood = static_cast<eMood>(m_playersMood % MOOD_PAIN); // calm, afraid or angry
        const uint32_t model = static_cast<uint32_t>(std::max<int>(ped.m_modelIndex, 0));
        wish.sample = GetSpeech(FindSpeaker(ped), mood);
        wish.pitch = 0.92f + 0.015f * static_cast<float>(model * 7 % 12); // a voice belongs to a face
    }
    if(IsCrying(wish) && comment != SPEECH_DIES) // the next hit does not cut it off
        return;
    EndSpeech(entity);
    for(const auto &row : turns)
        if(comment >= row.first && comment <= row.last)
            return SpeakInTurn(wish, row.earshot, row.patience);
    Play(wish);
}

void cAudioManager::SpeakInTurn(const cSoundWish &wish, float earshot, uint32_t patience) {
    const int numTakes = SampleManager.GetNumTakes(wish.sample);
    if(numTakes == 0 || FindGain(wish) <= 0.0f)
        return;
    const CVector place = FindPlace(wish);
    Turn mine = { wish, m_playTime, 0, true };
    for(const Turn &other : m_turns)
        if(other.until > mine.from && (FindPlace(other.wish) - place).MagnitudeSqr() < earshot * earshot)
            mine.from = other.until + static_cast<uint32_t>(Random(50.0f, 400.0f));
    Turn *const free = std::find_if(std::begin(m_turns), std::end(m_turns),
                                    [this](const Turn &turn) { return turn.until <= m_playTime; });
    if(mine.from - m_playTime > patience || free == std::end(m_turns))
        return;
    mine.wish.take = m_nextTake[wish.sample]++ % numTakes;
    mine.until = mine.from + static_cast<uint32_t>(
                                 static_cast<float>(SampleManager.GetLength(wish.sample, mine.wish.take)) / wish.pitch);
    *free = mine;
}

void cAudioManager::ServiceTurns() {
    for(Turn &turn : m_turns)
        if(turn.isWaiting && m_playTime >= turn.from) {
            turn.isWaiting = false;
            Play(turn.wish);
        }
}

void cAudioManager::SetSilent(int entity, bool isSilent) {
    m_isSilent[entity] = isSilent;
    if(isSilent)
        EndSpeech(entity);
}

void cAudioManager::SetPlayersMood(uint8_t mood, uint32_t ms) {
    m_playersMood = mood;
    m_playersMoodUntil = m_playTime + ms;
}
