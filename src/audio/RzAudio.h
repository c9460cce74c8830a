#pragma once

#include "audio/Sounds.h"
#include "core/math/Vector.h"

#include <cstdint>

class CEntity;
class CPed;
class CPhysical;
class cAudioScriptObject;

enum eAudioType : uint8_t {
    AUDIOTYPE_PHYSICAL = 0, // vehicles and peds
    AUDIOTYPE_EXPLOSION = 1,
    AUDIOTYPE_FIRE = 2,
    AUDIOTYPE_WEATHER = 3,
    AUDIOTYPE_CRANE = 4,
    AUDIOTYPE_SCRIPTOBJECT = 5,
    AUDIOTYPE_GARAGE = 8,
    AUDIOTYPE_HYDRANT = 9,
};

enum eMusicMode : uint8_t {
    MUSICMODE_FRONTEND = 0,
    MUSICMODE_GAME = 1,
    MUSICMODE_CUTSCENE = 2,
    MUSICMODE_DISABLED = 3,
};

const int NUM_RADIO_STATIONS = 10; // the last one plays the user's own music
const uint8_t RADIO_USER_MUSIC = 9;
const uint8_t RADIO_OFF = 10;
const int NUM_MISSION_AUDIO_SLOTS = 2;

const int NO_AUDIO_ENTITY = -5; // what an entity holds before it was given one; every call ignores it

// The only way from the game to its sound. With a sound card, without one and before Initialise() it answers the same
// at the same moment of the game. Volumes of the menu go from 0 to 64, those of fades from 0 to 127.
class cRzAudio {
public:
    static const int MAX_ENTITIES = 460; // for all vehicles, peds, sounds of scripts, and some places of the city

    void Initialise();
    void Terminate();
    void Service(); // once a frame
    void ResetTimers(uint32_t time);
    void ReacquireDigitalHandle();
    void ReleaseDigitalHandle();
    bool IsAudioInitialised() const { return true; }
    bool HasDevice() const; // what menus offer for it makes sense; true in runs without a player

    // A handle of 0 or more, negative when all are in use. A new entity is off until its status is set.
    int CreateEntity(eAudioType type, void *owner);
    void DestroyEntity(int entity);
    void SetEntityStatus(int entity, uint8_t on);
    bool GetEntityStatus(int entity) const;
    bool FindPlace(int entity, CVector &place) const;            // untouched when it has none
    const CPhysical *GetPhysicalOwner(int entity) const;         // a vehicle or a ped, else null
    const cAudioScriptObject *GetScriptObject(int entity) const; // else null
    bool IsHydrant(int entity) const;                            // a burst one
    void DestroyAllGameCreatedEntities();

    void PlayOneShot(int entity, uint16_t sound, float value);
    void PlayFrontEndSound(uint16_t sound, uint32_t value);
    void CreateOneShotScriptObject(cAudioScriptObject *object);
    int CreateLoopingScriptObject(cAudioScriptObject *object); // its audio entity
    void DestroyLoopingScriptObject(int entity);
    void ReportCollision(CEntity *a, CEntity *b, uint8_t surfaceA, uint8_t surfaceB, float impulse, float speed);

    void ReportCrime(int crime, const CVector &position); // the police radio
    void PlaySuspectLastSeen(float x, float y, float z);

    void SetPedTalkingStatus(CPed *ped, uint8_t isSilent); // null: he is gone
    void ShutUpPlayerTalking(uint8_t quiet);
    void SetPlayersMood(uint8_t mood, uint32_t time);

    // Speech and sounds of missions, one file in each slot. A slot outside the table is ignored: scripts choose it.
    void PreloadMissionAudio(uint8_t slot, const char *name);
    uint8_t GetMissionAudioLoadingStatus(uint8_t slot) const; // 1 loaded, also without a file: that is silence
    void PlayLoadedMissionAudio(uint8_t slot);
    bool IsMissionAudioSampleFinished(uint8_t slot) const;
    void SetMissionAudioLocation(uint8_t slot, float x, float y, float z);
    void ClearMissionAudio(uint8_t slot);

    void ChangeMusicMode(uint8_t mode);
    uint8_t GetMusicMode() const { return m_musicMode; }
    void PreloadCutSceneMusic(uint32_t track);
    void PlayPreloadedCutSceneMusic();
    void StopCutSceneMusic();
    void PlayFrontEndTrack(uint32_t track, uint8_t frontEndVolume); // the first ten are the stations
    void StopFrontEndTrack();

    void SetRadioChannel(uint8_t station, int32_t position);
    void SetRadioInCar(uint32_t station);
    uint32_t GetRadioInCar() const;
    uint8_t GetFavouriteRadioStation() const;                  // the one listened to longest
    float *GetListenTimeArray() { return m_listenTimes; }      // NUM_RADIO_STATIONS, in order of the stations
    uint32_t GetRadioPosition(uint32_t station) const;         // ms: where a station's tape stands
    void SetRadioPosition(uint32_t station, int32_t position); // of a loaded game; -1 leaves it
    bool IsMP3RadioChannelAvailable() const;                   // the user has music of his own

    void SetEffectsMasterVolume(uint8_t volume);
    void SetMusicMasterVolume(uint8_t volume);
    void SetMP3BoostVolume(uint8_t volume);
    float GetMP3Boost() const { return static_cast<float>(m_mp3BoostVol) / 64.0f; } // of the user's own music
    void SetEffectsFadeVol(uint8_t volume);
    void SetMusicFadeVol(uint8_t volume);
    enum eHeard { SOUND_OF_WORLD, SOUND_OF_MENU, SOUND_OF_MISSION, SOUND_OF_MUSIC };
    float GetHeardVolume(eHeard what) const; // 0 to 1, more only from the debug menu

    // The providers are the sound cards. Index -1 leaves the choice to the system.
    uint8_t GetNum3DProvidersAvailable() const;
    const char *Get3DProviderName(uint8_t index) const;
    int8_t GetCurrent3DProviderIndex() const;
    int8_t SetCurrent3DProvider(uint8_t index); // what holds then; nothing sounds for a moment
    void SetSpeakerConfig(int32_t config);
    void SetDynamicAcousticModelingStatus(uint8_t on);
    bool HasEcho() const { return m_hasEcho; }

private:
    struct Entity {
        bool inUse, on;
        eAudioType type;
        void *owner;
    };
    const Entity *FindEntity(int entity) const; // null for a handle of nobody

    Entity m_entities[MAX_ENTITIES] = {};
    float m_listenTimes[NUM_RADIO_STATIONS] = {};
    bool m_hasEcho = true;
    uint8_t m_musicMode = MUSICMODE_DISABLED;
    uint8_t m_effectsMasterVol = 127, m_musicMasterVol = 127, m_mp3BoostVol = 0;
    uint8_t m_effectsFadeVol = 127, m_musicFadeVol = 127;
};

extern cRzAudio RzAudio;

// One sound at a point of the world.
void PlayOneShotScriptObject(uint8_t sound, const CVector &position);
