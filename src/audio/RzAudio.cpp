#include "audio/RzAudio.h"

#include "audio/AudioManager.h"
#include "audio/AudioScriptObject.h"
#include "audio/MusicManager.h"
#include "core/debug/CallRecord.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/menu/Frontend.h"
#include "entities/Physical.h"
#include "extras/debugmenu/TweakVars.h"
#include "objects/ParticleObject.h"
#include "peds/body/Ped.h"

#include <algorithm>
#include <array>
#include <cstdlib>

cRzAudio RzAudio;

// Nobody listens to a run without a player, and its sound must not depend on a device.
static bool IsSomebodyThere() {
    return !getenv("DUNX_AUTOSHOT") && !getenv("PELTO_WAV") && CTimer::ms_fixedStepMs <= 0.0;
}

void cRzAudio::Initialise() {
    CMenuManager &menu = FrontEndMenuManager;
    SetEffectsMasterVolume(static_cast<uint8_t>(menu.m_PrefsSfxVolume));
    SetMusicMasterVolume(static_cast<uint8_t>(menu.m_PrefsMusicVolume));
    SetMP3BoostVolume(static_cast<uint8_t>(menu.m_PrefsMP3BoostVolume));
    SampleManager.ChooseDevice(menu.m_aPrefsAudio3DProviderName);
    AudioManager.Initialise(IsSomebodyThere());
    // Older settings know the card by its place in the list only.
    const bool isOld = !menu.m_aPrefsAudio3DProviderName[0] && menu.m_nPrefsAudio3DProviderIndex >= 0;
    if(isOld && SampleManager.HasDevice())
        menu.SetAudioProvider(menu.m_nPrefsAudio3DProviderIndex);
    SetSpeakerConfig(menu.m_PrefsSpeakers);
    SetDynamicAcousticModelingStatus(menu.m_PrefsDMA);
}

void cRzAudio::Terminate() {
    AudioManager.Terminate();
    DestroyAllGameCreatedEntities();
}

void cRzAudio::Service() { AudioManager.Service(); }
bool cRzAudio::HasDevice() const { return AudioManager.IsHeard(); }
void cRzAudio::ResetTimers(uint32_t time) { MusicManager.ResetTimers(time); }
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
    if(!FindEntity(entity))
        return;
    AudioManager.EndEntity(entity);
    m_entities[entity].inUse = false;
}

const cRzAudio::Entity *cRzAudio::FindEntity(int entity) const {
    return entity >= 0 && entity < MAX_ENTITIES && m_entities[entity].inUse ? &m_entities[entity] : nullptr;
}

const CPhysical *cRzAudio::GetPhysicalOwner(int entity) const {
    const Entity *found = FindEntity(entity);
    return found && found->type == AUDIOTYPE_PHYSICAL ? static_cast<const CPhysical *>(found->owner) : nullptr;
}

const cAudioScriptObject *cRzAudio::GetScriptObject(int entity) const {
    const Entity *found = FindEntity(entity);
    return found && found->type == AUDIOTYPE_SCRIPTOBJECT ? static_cast<const cAudioScriptObject *>(found->owner)
                                                          : nullptr;
}

bool cRzAudio::IsHydrant(int entity) const {
    const Entity *found = FindEntity(entity);
    return found && found->type == AUDIOTYPE_HYDRANT;
}

bool cRzAudio::FindPlace(int entity, CVector &place) const {
    const Entity *found = FindEntity(entity);
    if(!found || !found->owner)
        return false;
    switch(found->type) {
    case AUDIOTYPE_PHYSICAL: place = GetPhysicalOwner(entity)->GetPosition(); return true;
    case AUDIOTYPE_GARAGE: place = *static_cast<const CVector *>(found->owner); return true;
    case AUDIOTYPE_HYDRANT: place = static_cast<const CParticleObject *>(found->owner)->GetPosition(); return true;
    case AUDIOTYPE_SCRIPTOBJECT: place = GetScriptObject(entity)->Posn; return true;
    default: return false;
    }
}

void cRzAudio::SetEntityStatus(int entity, uint8_t on) {
    if(FindEntity(entity))
        m_entities[entity].on = on != 0;
}

bool cRzAudio::GetEntityStatus(int entity) const {
    const Entity *found = FindEntity(entity);
    return found && found->on;
}

void cRzAudio::DestroyAllGameCreatedEntities() {
    for(int i = 0; i < MAX_ENTITIES; i++)
        DestroyEntity(i);
}

void cRzAudio::PlayOneShot(int entity, uint16_t sound, float value) {
    const Entity *found = FindEntity(entity);
    AudioCalls.Add("cRzAudio::PlayOneShot", sound, value, ZERO_VECTOR, found ? found->owner : nullptr);
    if(found)
        AudioManager.PlayOneShot(entity, sound, value);
}

void cRzAudio::PlayFrontEndSound(uint16_t sound, uint32_t value) {
    AudioCalls.Add("cRzAudio::PlayFrontEndSound", sound, static_cast<float>(value));
    AudioManager.PlayFrontEndSound(sound, value);
}

void cRzAudio::CreateOneShotScriptObject(cAudioScriptObject *object) {
    AudioCalls.Add("cRzAudio::CreateOneShotScriptObject", object->AudioId, 0.0f, object->Posn);
    AudioManager.PlayAtPoint(object->AudioId, object->Posn);
}

int cRzAudio::CreateLoopingScriptObject(cAudioScriptObject *object) {
    AudioCalls.Add("cRzAudio::CreateLoopingScriptObject", object->AudioId, 0.0f, object->Posn);
    const int entity = CreateEntity(AUDIOTYPE_SCRIPTOBJECT, object);
    SetEntityStatus(entity, true);
    return entity;
}

void cRzAudio::DestroyLoopingScriptObject(int entity) { DestroyEntity(entity); }

void cRzAudio::ReportCollision(CEntity *a, CEntity *b, uint8_t surfaceA, uint8_t surfaceB, float impulse, float speed) {
    AudioCalls.Add("cRzAudio::ReportCollision", surfaceA, impulse, ZERO_VECTOR, a);
    AudioManager.ReportCollision(a, b, surfaceA, surfaceB, impulse, speed);
}

void cRzAudio::ReportCrime(int crime, const CVector &position) {
    AudioCalls.Add("cRzAudio::ReportCrime", crime, 0.0f, position);
    AudioManager.ReportOnRadio(crime, position);
}

void cRzAudio::PlaySuspectLastSeen(float x, float y, float z) {
    AudioCalls.Add("cRzAudio::PlaySuspectLastSeen", 0, 0.0f, CVector(x, y, z));
    AudioManager.ReportOnRadio(0, CVector(x, y, z));
}

void cRzAudio::SetPedTalkingStatus(CPed *ped, uint8_t isSilent) {
    AudioCalls.Add("cRzAudio::SetPedTalkingStatus", isSilent, 0.0f, ZERO_VECTOR, ped);
    if(ped && FindEntity(ped->m_audioEntityId))
        AudioManager.SetSilent(ped->m_audioEntityId, isSilent != 0);
}

void cRzAudio::ShutUpPlayerTalking(uint8_t quiet) {
    AudioCalls.Add("cRzAudio::ShutUpPlayerTalking", quiet);
    AudioManager.ShutUpPlayer(quiet != 0);
}

void cRzAudio::SetPlayersMood(uint8_t mood, uint32_t time) {
    AudioCalls.Add("cRzAudio::SetPlayersMood", mood, static_cast<float>(time));
    AudioManager.SetPlayersMood(mood, time);
}

void cRzAudio::PreloadMissionAudio(uint8_t slot, const char *name) {
    if(!KX7_CHECK(slot < NUM_MISSION_AUDIO_SLOTS))
        return;
    kx7_debug("[DBG]: mission audio %u: %s\n", slot, name);
    AudioCalls.Add("cRzAudio::PreloadMissionAudio", slot);
    MusicManager.PreloadLine(slot, name);
}

// A script waits until the status is 1, so a slot that does not exist must not keep it waiting for ever.
uint8_t cRzAudio::GetMissionAudioLoadingStatus(uint8_t slot) const {
    return slot >= NUM_MISSION_AUDIO_SLOTS || MusicManager.IsLineLoaded(slot);
}

void cRzAudio::PlayLoadedMissionAudio(uint8_t slot) {
    AudioCalls.Add("cRzAudio::PlayLoadedMissionAudio", slot);
    if(slot < NUM_MISSION_AUDIO_SLOTS)
        MusicManager.PlayLine(slot);
}

bool cRzAudio::IsMissionAudioSampleFinished(uint8_t slot) const {
    return slot >= NUM_MISSION_AUDIO_SLOTS || MusicManager.IsLineFinished(slot);
}

void cRzAudio::SetMissionAudioLocation(uint8_t slot, float x, float y, float z) {
    AudioCalls.Add("cRzAudio::SetMissionAudioLocation", slot, 0.0f, CVector(x, y, z));
    if(slot < NUM_MISSION_AUDIO_SLOTS)
        MusicManager.PlaceLine(slot, CVector(x, y, z));
}

void cRzAudio::ClearMissionAudio(uint8_t slot) {
    if(slot < NUM_MISSION_AUDIO_SLOTS)
        MusicManager.ClearLine(slot);
}

void cRzAudio::ChangeMusicMode(uint8_t mode) {
    AudioCalls.Add("cRzAudio::ChangeMusicMode", mode);
    if(mode != m_musicMode && mode != MUSICMODE_CUTSCENE)
        MusicManager.CloseTrack();
    m_musicMode = mode;
}

void cRzAudio::PreloadCutSceneMusic(uint32_t track) {
    AudioCalls.Add("cRzAudio::PreloadCutSceneMusic", static_cast<int32_t>(track));
    MusicManager.OpenTrack(track);
}

void cRzAudio::PlayPreloadedCutSceneMusic() {
    AudioCalls.Add("cRzAudio::PlayPreloadedCutSceneMusic");
    MusicManager.PlayTrack();
}

void cRzAudio::StopCutSceneMusic() {
    AudioCalls.Add("cRzAudio::StopCutSceneMusic");
    MusicManager.CloseTrack();
}

void cRzAudio::PlayFrontEndTrack(uint32_t track, uint8_t) {
    AudioCalls.Add("cRzAudio::PlayFrontEndTrack", static_cast<int32_t>(track));
    if(track < NUM_RADIO_STATIONS)
        return MusicManager.Preview(static_cast<uint8_t>(track));
    MusicManager.OpenTrack(track);
    MusicManager.PlayTrack();
}

void cRzAudio::StopFrontEndTrack() {
    AudioCalls.Add("cRzAudio::StopFrontEndTrack");
    MusicManager.EndPreview();
    MusicManager.CloseTrack();
}

void cRzAudio::SetRadioChannel(uint8_t station, int32_t position) {
    AudioCalls.Add("cRzAudio::SetRadioChannel", station);
    MusicManager.SetStation(station, position);
}

void cRzAudio::SetRadioInCar(uint32_t station) {
    MusicManager.SetStation(static_cast<uint8_t>(std::min<uint32_t>(station, RADIO_OFF)), -1);
}

uint32_t cRzAudio::GetRadioInCar() const { return MusicManager.GetStation(); }
bool cRzAudio::IsMP3RadioChannelAvailable() const { return MusicManager.HasUserMusic(); }

uint8_t cRzAudio::GetFavouriteRadioStation() const {
    return static_cast<uint8_t>(std::max_element(std::begin(m_listenTimes), std::end(m_listenTimes)) - m_listenTimes);
}

uint32_t cRzAudio::GetRadioPosition(uint32_t station) const { return MusicManager.GetStationPosition(station); }

void cRzAudio::SetRadioPosition(uint32_t station, int32_t position) {
    MusicManager.SetStationPosition(station, position);
}

void cRzAudio::SetEffectsMasterVolume(uint8_t volume) { m_effectsMasterVol = volume; }
void cRzAudio::SetMusicMasterVolume(uint8_t volume) { m_musicMasterVol = volume; }
void cRzAudio::SetMP3BoostVolume(uint8_t volume) { m_mp3BoostVol = volume; }
void cRzAudio::SetEffectsFadeVol(uint8_t volume) { m_effectsFadeVol = volume; }
void cRzAudio::SetMusicFadeVol(uint8_t volume) { m_musicFadeVol = volume; }

static bool isTwiceAsLoud;
static CTweakBool tweakVolume("Audio", "Double volume", &isTwiceAsLoud);

// Ears hear a step of the menu's slider as one only when its loudness goes by the square.
float cRzAudio::GetHeardVolume(eHeard what) const {
    const float FULL_SLIDER = 64.0f, FULL_FADE = 127.0f;
    const float master = std::min((what == SOUND_OF_MUSIC ? m_musicMasterVol : m_effectsMasterVol) / FULL_SLIDER, 1.0f);
    float fade = 1.0f;
    if(what == SOUND_OF_WORLD)
        fade = std::min(m_effectsFadeVol / FULL_FADE, 1.0f) * MusicManager.GetLoudnessOfWorld();
    if(what == SOUND_OF_MUSIC)
        fade = std::min(m_musicFadeVol / FULL_FADE, 1.0f) * MusicManager.GetLoudnessOfMusic();
    return master * master * fade * (isTwiceAsLoud ? 2.0f : 1.0f);
}

uint8_t cRzAudio::GetNum3DProvidersAvailable() const {
    return static_cast<uint8_t>(std::min(SampleManager.GetNumDevices(), 100));
}
const char *cRzAudio::Get3DProviderName(uint8_t index) const { return SampleManager.GetDeviceName(index); }
int8_t cRzAudio::GetCurrent3DProviderIndex() const { return static_cast<int8_t>(SampleManager.GetChosenDevice()); }
int8_t cRzAudio::SetCurrent3DProvider(uint8_t index) {
    const int8_t wanted = index < GetNum3DProvidersAvailable() ? static_cast<int8_t>(index) : int8_t(-1);
    if(wanted != GetCurrent3DProviderIndex())
        AudioManager.ChangeDevice(Get3DProviderName(static_cast<uint8_t>(wanted)));
    return wanted;
}

void cRzAudio::SetSpeakerConfig(int32_t config) {
    const int HEADPHONES = 1; // the system knows how many loudspeakers there are
    SampleManager.SetHeadphones(config == HEADPHONES);
}

void cRzAudio::SetDynamicAcousticModelingStatus(uint8_t on) { m_hasEcho = on != 0; }

void PlayOneShotScriptObject(uint8_t sound, const CVector &position) {
    cAudioScriptObject object;
    object.AudioId = sound;
    object.Posn = position;
    RzAudio.CreateOneShotScriptObject(&object);
}
