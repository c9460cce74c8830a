// What people say in missions.
#include "audio/AudioManager.h"
#include "audio/MusicFiles.h"
#include "audio/MusicManager.h"
#include "audio/oal/Streams.h"
#include "control/replay/Replay.h"
#include "core/game/Timer.h"

#include <algorithm>

static const uint32_t SILENT_LINE = 3000; // ms; so that the text of a line without a file can be read
static const float REACH = 40.0f;         // m
static const float LOUDNESS = 0.8f;       // as loud as the radio, which is softer meanwhile

static int GetStream(int slot) { return STREAM_MISSION_FIRST + slot; }

void cMusicManager::PreloadLine(uint8_t slot, const char *name) {
    m_lines[slot] = {};
    m_lines[slot].isAskedFor = true;
    m_lines[slot].path = *name ? cMusicFiles::Get(name) : "";
    Streams.Open(GetStream(slot), m_lines[slot].path, 0, false);
}

void cMusicManager::ReopenLine(int slot) {
    const Line &line = m_lines[slot];
    if(!line.isAskedFor || (line.isPlaying && IsLineFinished(static_cast<uint8_t>(slot))))
        return;
    Streams.Open(GetStream(slot), line.path, line.isPlaying ? Now() - line.start : 0, false);
    if(line.isPlaying)
        Streams.Play(GetStream(slot));
}

// Nobody waits for ever: what cannot be loaded is loaded too, and silent.
bool cMusicManager::IsLineLoaded(uint8_t slot) const {
    const Line &line = m_lines[slot];
    if(!line.isAskedFor)
        return false;
    uint32_t length;
    if(line.length == 0 && Streams.IsLoaded(GetStream(slot), length))
        line.length = length > 0 ? length : SILENT_LINE;
    return line.length > 0;
}

void cMusicManager::PlayLine(uint8_t slot) {
    Line &line = m_lines[slot];
    if(!IsLineLoaded(slot) || line.isPlaying)
        return;
    line.isPlaying = true;
    line.start = Now();
    Streams.Play(GetStream(slot));
}

bool cMusicManager::IsLineFinished(uint8_t slot) const {
    const Line &line = m_lines[slot];
    return !line.isPlaying || Now() - line.start >= line.length;
}

void cMusicManager::PlaceLine(uint8_t slot, const CVector &position) {
    m_lines[slot].hasPlace = true;
    m_lines[slot].position = position;
}

void cMusicManager::ClearLine(uint8_t slot) {
    m_lines[slot] = {};
    Streams.Close(GetStream(slot));
}

// A replay has a time of its own: the line goes on behind it.
void cMusicManager::ServiceLines(bool isPaused, float seconds) {
    const float BEGINS = 0.3f, ENDS = 0.8f; // seconds; between two lines the music hardly comes back
    const bool isHeld = isPaused || CReplay::IsPlayingBack();
    float speech = 0.0f;
    for(int slot = 0; slot < NUM_MISSION_AUDIO_SLOTS; slot++) {
        const Line &line = m_lines[slot];
        if(!line.isPlaying)
            continue;
        const CVector place = line.hasPlace ? line.position - AudioManager.GetListener() : ZERO_VECTOR;
        const float near = 0.2f * REACH;
        const float gain = std::clamp((REACH - place.Magnitude()) / (REACH - near), 0.0f, 1.0f);
        Streams.SetPlace(GetStream(slot), place);
        Streams.SetVolume(GetStream(slot), LOUDNESS * gain * RzAudio.GetHeardVolume(cRzAudio::SOUND_OF_MISSION));
        Streams.Pause(GetStream(slot), isHeld);
        if(!isHeld && *line.path && !IsLineFinished(static_cast<uint8_t>(slot)))
            speech = std::max(speech, gain);
    }
    if(!isPaused) {
        m_speech += std::clamp(speech - m_speech, -seconds / ENDS, seconds / BEGINS);
    }
}
