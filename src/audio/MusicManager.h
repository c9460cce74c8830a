#pragma once

#include "audio/RzAudio.h"

#include <cstdint>

class CVehicle;

// Radio, music of menus and cutscenes, and the lines of missions: everything that is too long to lie in memory.
//
// All stations run on, heard or not: where a tape stands follows from the game's clock alone. So do the lines of
// missions: a script that waits for one waits equally long with a sound card, without one, and without the file.
class cMusicManager {
public:
    void Initialise(bool isHeard); // looks for files; main thread, from the root of the data
    void Terminate();
    void Service(uint32_t passed); // ms, also while paused
    void ResetTimers(uint32_t time);
    void Reopen(); // the output is another one: everything goes on there, where it was

    // ---- radio
    void TuneIn(CVehicle &vehicle);                     // the player got in
    void SetStation(uint8_t station, int32_t position); // -1 ms: the tape stays where it is
    uint8_t GetStation() const { return m_station; }
    uint32_t GetStationPosition(uint32_t station) const; // ms
    void SetStationPosition(uint32_t station, int32_t position);
    bool HasUserMusic() const;
    const char *GetStationNameToShow() const;              // text key, null most of the time
    void Preview(uint8_t station) { m_preview = station; } // in the menus, also while the game stands
    void EndPreview() { m_preview = NOTHING; }

    // ---- music of a cutscene or a menu; it plays once
    void OpenTrack(uint32_t track, uint32_t position = 0);
    void PlayTrack();
    void CloseTrack();

    // ---- lines of missions
    void PreloadLine(uint8_t slot, const char *name);
    bool IsLineLoaded(uint8_t slot) const;
    void PlayLine(uint8_t slot);
    bool IsLineFinished(uint8_t slot) const;
    void PlaceLine(uint8_t slot, const CVector &position);
    void ClearLine(uint8_t slot);
    // While somebody speaks all others are softer, and music gives way to him.
    float GetLoudnessOfWorld() const { return 1.0f - 0.5f * m_speech; }
    float GetLoudnessOfMusic() const { return 1.0f - 0.8f * m_speech; }

private:
    struct Line {
        const char *path;
        bool isAskedFor, isPlaying, hasPlace;
        CVector position;
        uint32_t start; // game time
        mutable uint32_t length;
    };
    enum { NOTHING = 255, MENU_MUSIC = 100 };

    uint8_t FindWanted() const; // a station, MENU_MUSIC or NOTHING
    void ChangeStation();
    void OpenMusic(uint8_t music);
    void KeepTrackInTime();
    void EndTrackOfScript();
    void ReopenLine(int slot);
    void ServiceLines(bool isPaused, float seconds);

    Line m_lines[NUM_MISSION_AUDIO_SLOTS] = {};
    float m_speech = 0.0f; // how much of it is heard, to 1
    uint8_t m_station = RADIO_OFF;
    uint8_t m_playing = NOTHING;
    uint8_t m_preview = NOTHING;
    const CVehicle *m_lastVehicle = nullptr; // for comparing only: it may be gone
    float m_fade = 0.0f;                     // 0 to 1
    uint32_t m_nameUntil = 0;
    uint32_t m_time = 0;                            // game time of the last frame
    uint32_t m_tapeStarts[NUM_RADIO_STATIONS] = {}; // position at game time 0
    static const uint32_t NO_TRACK = ~0u;
    uint32_t m_track = NO_TRACK;
    uint32_t m_trackPosition = 0; // ms from where on it was opened
    uint32_t m_trackStart = 0;    // game time at which it would have begun
    bool m_isTrackPlaying = false;
    uint32_t m_nextTrackCheck = 0; // game time
    int m_userFile = -1;           // the one of the player's own that plays
};

extern cMusicManager MusicManager;
