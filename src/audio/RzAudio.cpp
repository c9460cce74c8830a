#include "audio/RzAudio.h"

#include "audio/AudioManager.h"
#include "audio/AudioScriptObject.h"
#include "core/debug/CallRecord.h"
#include "core/debug/Debug.h"

#include <algorithm>
#include <iterator>

cRzAudio RzAudio;
cAudioManager AudioManager;

static const CVector NOWHERE(0.0f, 0.0f, 0.0f);

void cRzAudio::Initialise() {}
void cRzAudio::Terminate() { DestroyAllGameCreatedEntities(); }
void cRzAudio::Service() {}
void cRzAudio::ResetTimers(uint32_t) {}
void cRzAudio::ReacquireDigitalHandle() {}
void cRzAudio::ReleaseDigitalHandle() {}

int cRzAudio::CreateEntity(eAudioType type, void *owner) {
    for(int i = 0; i < MAX_ENTITIES; i++) {
        if(!m_entities[i].inUse) {
            m_entities[i] = { true, false, type, owner };
            return i;
        }
    }
    return -1;
}

void cRzAudio::DestroyEntity(int entity) {
    if(entity >= 0 && entity < MAX_ENTITIES)
        m_entities[entity].inUse = false;
}

void cRzAudio::SetEntityStatus(int entity, uint8_t on) {
    if(entity >= 0 && entity < MAX_ENTITIES && m_entities[entity].inUse)
        m_entities[entity].on = on != 0;
}

bool cRzAudio::GetEntityStatus(int entity) const {
    return entity >= 0 && entity < MAX_ENTITIES && m_entities[entity].inUse && m_entities[entity].on;
}

void cRzAudio::DestroyAllGameCreatedEntities() {
    for(Entity &entity : m_entities)
        entity.inUse = false;
}

void cRzAudio::PlayOneShot(int entity, uint16_t sound, float value) {
    const bool exists = entity >= 0 && entity < MAX_ENTITIES && m_entities[entity].inUse;
    AudioCalls.Add("cRzAudio::PlayOneShot", sound, value, NOWHERE, exists ? m_entities[entity].owner : nullptr);
}

void cRzAudio::PlayFrontEndSound(uint16_t sound, uint32_t value) {
    AudioCalls.Add("cRzAudio::PlayFrontEndSound", sound, static_cast<float>(value));
}

void cRzAudio::CreateOneShotScriptObject(cAudioScriptObject *object) {
    AudioCalls.Add("cRzAudio::CreateOneShotScriptObject", object->AudioId, 0.0f, object->Posn);
}

int cRzAudio::CreateLoopingScriptObject(cAudioScriptObject *object) {
    AudioCalls.Add("cRzAudio::CreateLoopingScriptObject", object->AudioId, 0.0f, object->Posn);
    const int entity = CreateEntity(AUDIOTYPE_SCRIPTOBJECT, object);
    SetEntityStatus(entity, true);
    return entity;
}

void cRzAudio::DestroyLoopingScriptObject(int entity) { DestroyEntity(entity); }

void cRzAudio::ReportCollision(CEntity *a, CEntity *, uint8_t surfaceA, uint8_t, float impulse, float) {
    AudioCalls.Add("cRzAudio::ReportCollision", surfaceA, impulse, NOWHERE, a);
}

void cRzAudio::ReportCrime(int crime, const CVector &position) {
    AudioCalls.Add("cRzAudio::ReportCrime", crime, 0.0f, position);
}

void cRzAudio::PlaySuspectLastSeen(float x, float y, float z) {
    AudioCalls.Add("cRzAudio::PlaySuspectLastSeen", 0, 0.0f, CVector(x, y, z));
}

void cRzAudio::SetPedTalkingStatus(CPed *ped, uint8_t on) {
    AudioCalls.Add("cRzAudio::SetPedTalkingStatus", on, 0.0f, NOWHERE, ped);
}

void cRzAudio::ShutUpPlayerTalking(uint8_t quiet) { AudioCalls.Add("cRzAudio::ShutUpPlayerTalking", quiet); }

void cRzAudio::SetPlayersMood(uint8_t mood, uint32_t time) {
    AudioCalls.Add("cRzAudio::SetPlayersMood", mood, static_cast<float>(time));
}

void cRzAudio::PreloadMissionAudio(uint8_t slot, const char *name) {
    if(!KX7_CHECK(slot < NUM_MISSION_AUDIO_SLOTS))
        return;
    kx7_debug("[DBG]: mission audio %u: %s\n", slot, name);
    AudioCalls.Add("cRzAudio::PreloadMissionAudio", slot);
    m_missionAudioStatus[slot] = 1;
}

// A script waits until the status is 1, so a slot that does not exist must not keep it waiting for ever.
uint8_t cRzAudio::GetMissionAudioLoadingStatus(uint8_t slot) const {
    return slot < NUM_MISSION_AUDIO_SLOTS ? m_missionAudioStatus[slot] : 1;
}

void cRzAudio::PlayLoadedMissionAudio(uint8_t slot) { AudioCalls.Add("cRzAudio::PlayLoadedMissionAudio", slot); }

bool cRzAudio::IsMissionAudioSampleFinished(uint8_t) const { return true; }

void cRzAudio::SetMissionAudioLocation(uint8_t slot, float x, float y, float z) {
    AudioCalls.Add("cRzAudio::SetMissionAudioLocation", slot, 0.0f, CVector(x, y, z));
}

void cRzAudio::ClearMissionAudio(uint8_t slot) {
    if(slot < NUM_MISSION_AUDIO_SLOTS)
        m_missionAudioStatus[slot] = 0;
}

void cRzAudio::ChangeMusicMode(uint8_t mode) {
    AudioCalls.Add("cRzAudio::ChangeMusicMode", mode);
    m_musicMode = mode;
}

void cRzAudio::PreloadCutSceneMusic(uint32_t track) {
    AudioCalls.Add("cRzAudio::PreloadCutSceneMusic", static_cast<int32_t>(track));
}

void cRzAudio::PlayPreloadedCutSceneMusic() { AudioCalls.Add("cRzAudio::PlayPreloadedCutSceneMusic"); }
void cRzAudio::StopCutSceneMusic() { AudioCalls.Add("cRzAudio::StopCutSceneMusic"); }

void cRzAudio::PlayFrontEndTrack(uint32_t track, uint8_t) {
    AudioCalls.Add("cRzAudio::PlayFrontEndTrack", static_cast<int32_t>(track));
}

void cRzAudio::StopFrontEndTrack() { AudioCalls.Add("cRzAudio::StopFrontEndTrack"); }

void cRzAudio::SetRadioChannel(uint8_t station, int32_t) {
    AudioCalls.Add("cRzAudio::SetRadioChannel", station);
    m_radioInCar = station;
}

void cRzAudio::SetRadioInCar(uint32_t station) { m_radioInCar = station; }

uint8_t cRzAudio::GetFavouriteRadioStation() const {
    return static_cast<uint8_t>(std::max_element(std::begin(m_listenTimes), std::end(m_listenTimes)) - m_listenTimes);
}

uint32_t cRzAudio::GetRadioPosition(uint32_t) const { return 0; }

void cRzAudio::SetEffectsMasterVolume(uint8_t volume) { m_effectsMasterVol = volume; }
void cRzAudio::SetMusicMasterVolume(uint8_t volume) { m_musicMasterVol = volume; }
void cRzAudio::SetMP3BoostVolume(uint8_t volume) { m_mp3BoostVol = volume; }
void cRzAudio::SetEffectsFadeVol(uint8_t volume) { m_effectsFadeVol = volume; }
void cRzAudio::SetMusicFadeVol(uint8_t volume) { m_musicFadeVol = volume; }

const char *cRzAudio::Get3DProviderName(uint8_t) const { return ""; }
int8_t cRzAudio::SetCurrent3DProvider(uint8_t) { return -1; }
void cRzAudio::SetSpeakerConfig(int32_t) {}
void cRzAudio::SetDynamicAcousticModelingStatus(uint8_t) {}

void cAudioManager::PlayerJustGotInCar() {}
void cAudioManager::PlayerJustLeftCar() {}

void PlayOneShotScriptObject(uint8_t sound, const CVector &position) {
    cAudioScriptObject object;
    object.AudioId = sound;
    object.Posn = position;
    RzAudio.CreateOneShotScriptObject(&object);
}
