/*
 * Decides in each frame what the long streams play: a station or the menu music on one, a track on
 * another, and the mission lines on their own. Service reads the clock, notices a new vehicle or a
 * turned knob, asks FindWanted, and opens or fades the radio to match before it sets volumes and
 * pauses. A station's position is its entry in m_tapeStarts plus m_time, in unsigned ms that may
 * wrap, so a tape is moved by changing its start. m_playing tells what the radio stream holds;
 * resetting it makes the next frame open the stream again.
 */
#include "audio/MusicManager.h"

#include "animation/CutsceneMgr.h"
#include "audio/AudioManager.h"
#include "audio/MusicFiles.h"
#include "audio/oal/Streams.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/menu/MenuState.h"
#include "core/player/PlayerInfo.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>

cMusicManager MusicManager;

static const uint32_t NAME_TIME = 2500;  // ms that the name of a station is shown
static const float FADE_TIME = 0.5f;     // seconds
static const float MENU_LOUDNESS = 0.4f; // nobody came for it
static const float RADIO_LOUDNESS = 0.8f;

void cMusicManager::Initialise(bool isHeard) {
    cMusicFiles::Find();
    m_playing = NOTHING;
    // Spreads the stations so that they do not all begin at 0: station 3 starts at 39000 ms.
    for(int i = 0; i < NUM_RADIO_STATIONS; i++)
        m_tapeStarts[i] = static_cast<uint32_t>(i) * 13000;
    if(isHeard) // nobody wants the same song first each day
        m_tapeStarts[RADIO_USER_MUSIC] = static_cast<uint32_t>(time(nullptr) % 100000) * 1000;
}

void cMusicManager::Terminate() {
    for(Line &line : m_lines)
        line = {};
    m_speech = 0.0f;
    m_playing = NOTHING;
    m_track = NO_TRACK;
    m_isTrackPlaying = false;
}

void cMusicManager::Reopen() {
    m_playing = NOTHING; // radio and menu: the next frame opens them
    // Kept in a local because OpenTrack clears the member, and PlayTrack must follow only if the
    // track was running.
    const bool isTrackPlaying = m_isTrackPlaying;
    if(m_track != NO_TRACK)
        OpenTrack(m_track, isTrackPlaying ? m_time - m_trackStart : m_trackPosition);
    if(isTrackPlaying)
        PlayTrack();
    for(int slot = 0; slot < NUM_MISSION_AUDIO_SLOTS; slot++)
        ReopenLine(slot);
}

// The clock was set: the tapes do not notice.
void cMusicManager::ResetTimers(uint32_t time) {
    // The sum of start and time has to stay the same. With start 13000, going from time 50000 to
    // 10000 makes the start 53000, and the position is 63000 before and after.
    for(uint32_t &start : m_tapeStarts)
        start += m_time - time;
    m_time = time;
}

// ---------------------------------------------------------------- radio

static bool HasRadio(const CVehicle &vehicle) {
    return !vehicle.IsLawEnforcementVehicle() && !vehicle.IsTrain() && vehicle.m_entityStatus != STATUS_WRECKED;
}

bool cMusicManager::HasUserMusic() const { return cMusicFiles::HasTape(); }

// Many a car stands on the user's own music before there is any.
static uint8_t GetPlayable(uint32_t station, bool hasUserMusic) {
    if(station >= RADIO_OFF)
        return RADIO_OFF;
    // Without files of the player's own, the station just before takes the place of user music.
    return station == RADIO_USER_MUSIC && !hasUserMusic ? RADIO_USER_MUSIC - 1 : static_cast<uint8_t>(station);
}

// The playable station is written back to the vehicle, so the two agree from then on.
void cMusicManager::TuneIn(CVehicle &vehicle) {
    m_station = GetPlayable(vehicle.m_radioStation, HasUserMusic());
    vehicle.m_radioStation = m_station;
    if(HasRadio(vehicle))
        m_nameUntil = m_time + NAME_TIME;
}

void cMusicManager::SetStation(uint8_t station, int32_t position) {
    m_station = GetPlayable(station, HasUserMusic());
    // A negative position is turned away there, so the tape runs on untouched.
    SetStationPosition(m_station, position);
    CVehicle *vehicle = FindPlayerVehicle();
    if(vehicle)
        vehicle->m_radioStation = m_station;
}

void cMusicManager::SetStationPosition(uint32_t station, int32_t position) {
    if(position < 0 || station >= NUM_RADIO_STATIONS)
        return;
    // The subtraction may wrap below zero, which does no harm: position 5000 set at time 60000
    // gives 5000 again once 60000 is added.
    m_tapeStarts[station] = static_cast<uint32_t>(position) - m_time;
    if(m_playing == station)
        OpenMusic(NOTHING); // the next frame begins anew, elsewhere, if it is still wanted
}

uint32_t cMusicManager::GetStationPosition(uint32_t station) const {
    return station < NUM_RADIO_STATIONS ? m_tapeStarts[station] + m_time : 0;
}

void cMusicManager::ChangeStation() {
    // Goes round through the stations, then user music if there is any, then off, and back to 0.
    uint8_t next = m_station >= RADIO_OFF ? 0 : m_station + 1;
    if(next == RADIO_USER_MUSIC && !HasUserMusic())
        next = RADIO_OFF;
    SetStation(next, -1);
    MenuState.m_PrefsRadioStation = static_cast<int8_t>(std::min<uint8_t>(next, RADIO_USER_MUSIC));
    m_nameUntil = m_time + NAME_TIME;
    RzAudio.PlayFrontEndSound(SOUND_MENU_RADIO_STOPS, 0);
}

const char *cMusicManager::GetStationNameToShow() const {
    static const char *const names[] = { "FEA_FM0", "FEA_FM1", "FEA_FM2", "FEA_FM3", "FEA_FM4", "FEA_FM5",
                                         "FEA_FM6", "FEA_FM7", "FEA_FM8", "FEA_MP3", "FEA_ROF" };
    const CVehicle *vehicle = FindPlayerVehicle();
    const bool isShown = vehicle && HasRadio(*vehicle) && m_time < m_nameUntil && !CTimer::GetIsPaused();
    return isShown ? names[std::min(m_station, RADIO_OFF)] : nullptr;
}

// ---------------------------------------------------------------- what plays

uint8_t cMusicManager::FindWanted() const {
    // The first match wins: a preview in the menu, then menu music while there is no player yet,
    // then the radio of the car he sits in.
    if(m_preview != NOTHING)
        return m_preview;
    const bool isBeforeGame = MenuState.m_bMenuActive && !FindPlayerPed();
    const uint8_t mode = RzAudio.GetMusicMode();
    if(isBeforeGame && mode != MUSICMODE_CUTSCENE)
        return MENU_MUSIC;
    const CVehicle *vehicle = FindPlayerVehicle();
    if(mode != MUSICMODE_GAME || !vehicle || !HasRadio(*vehicle) || m_station >= RADIO_OFF)
        return NOTHING;
    return m_station;
}

void cMusicManager::OpenMusic(uint8_t music) {
    m_playing = music;
    // New music starts at full volume; only leaving it fades.
    m_fade = 1.0f;
    if(music == NOTHING)
        return Streams.Close(STREAM_RADIO);
    char name[16];
    snprintf(name, sizeof(name), music == MENU_MUSIC ? "menu" : "radio%d", music);
    if(music == RADIO_USER_MUSIC) {
        const cMusicFiles::Place place = cMusicFiles::FindOnTape(GetStationPosition(music));
        // The file is -1 when nothing on the tape can be played. Its path is then empty, and
        // Service does not look for its end.
        m_userFile = place.file;
        Streams.Open(STREAM_RADIO, cMusicFiles::GetTapeFile(place.file), place.start, false);
    } else
        Streams.Open(STREAM_RADIO, cMusicFiles::Get(name), music == MENU_MUSIC ? 0 : GetStationPosition(music), true);
    Streams.Play(STREAM_RADIO);
}

void cMusicManager::Service(uint32_t passed) {
    const bool isPaused = CTimer::GetIsPaused();
    const float seconds = static_cast<float>(passed) / 1000.0f;
    // Read once and used for the whole frame, so all positions worked out in it agree.
    m_time = Now();
    CVehicle *vehicle = FindPlayerVehicle();
    if(vehicle && vehicle != m_lastVehicle) // also when a script put him there
        TuneIn(*vehicle);
    m_lastVehicle = vehicle;
    const bool canTurnKnob = vehicle && HasRadio(*vehicle) && RzAudio.GetMusicMode() == MUSICMODE_GAME && !isPaused;
    if(canTurnKnob && CPad::GetPad(0)->ChangeStationJustDown())
        ChangeStation();

    const uint8_t wanted = FindWanted();
    // Fades over FADE_TIME: a frame of 100 ms takes off 0.2, so the stream closes after about
    // five. If the same music is wanted again before that, the last branch raises the volume
    // without opening it anew.
    if(wanted == NOTHING && m_playing != NOTHING) { // it is left behind in the car
        m_fade -= seconds / FADE_TIME;
        if(m_fade <= 0.0f)
            OpenMusic(NOTHING);
    } else if(wanted != m_playing)
        OpenMusic(wanted);
    else
        m_fade = std::min(m_fade + seconds / FADE_TIME, 1.0f);
    // The clock of the game and that of the sound card differ a little: the next file begins when this one is over.
    if(m_playing == RADIO_USER_MUSIC && m_userFile >= 0 && Streams.IsAtEnd(STREAM_RADIO)) {
        // Moves the tape to the start of the next file. That call also closes the stream, since
        // user music is playing, so OpenMusic has to follow. Behind the last file the position
        // wraps to the first.
        SetStationPosition(RADIO_USER_MUSIC, static_cast<int32_t>(cMusicFiles::GetStartOnTape(m_userFile + 1)));
        OpenMusic(RADIO_USER_MUSIC);
    }
    // Menu music and NOTHING have numbers above the stations; the test keeps them from being used
    // as an index.
    if(m_playing < NUM_RADIO_STATIONS && !isPaused)
        RzAudio.GetListenTimeArray()[m_playing] += seconds;

    const float volume = RzAudio.GetHeardVolume(cRzAudio::SOUND_OF_MUSIC);
    const float loudness = m_playing == MENU_MUSIC         ? MENU_LOUDNESS
                           : m_playing == RADIO_USER_MUSIC ? RADIO_LOUDNESS + RzAudio.GetMP3Boost()
                                                           : RADIO_LOUDNESS;
    Streams.SetVolume(STREAM_RADIO, volume * m_fade * loudness);
    // Menu music and previews are heard while the game is paused, so they are exempt from the
    // pause below.
    const bool isOfMenu = m_playing == MENU_MUSIC || m_preview != NOTHING;
    Streams.Pause(STREAM_RADIO, isPaused && !isOfMenu);
    Streams.SetVolume(STREAM_TRACK, volume);
    Streams.Pause(STREAM_TRACK, isPaused && RzAudio.GetMusicMode() != MUSICMODE_FRONTEND);
    if(!isPaused) {
        KeepTrackInTime();
        EndTrackOfScript();
    }
    // Called while paused too, because it is what pauses the streams of the lines.
    ServiceLines(isPaused, seconds);
    Streams.Service(passed);
}

// Only opens the track; it stays silent until PlayTrack, which needs the position stored here.
// Track 7 is looked up as "track007".
void cMusicManager::OpenTrack(uint32_t track, uint32_t position) {
    char name[16];
    snprintf(name, sizeof(name), "track%03u", track);
    Streams.Open(STREAM_TRACK, cMusicFiles::Get(name), position, false);
    m_track = track;
    m_trackPosition = position;
    m_isTrackPlaying = false;
}

void cMusicManager::PlayTrack() {
    Streams.Play(STREAM_TRACK);
    m_isTrackPlaying = true;
    // Set back by the position, so that time minus start is the place in the track. Opened at
    // 20000 and played at time 50000, it starts at 30000, and at 55000 Reopen goes on from 25000.
    m_trackStart = m_time - m_trackPosition;
}

void cMusicManager::CloseTrack() {
    Streams.Close(STREAM_TRACK);
    m_track = NO_TRACK;
    m_isTrackPlaying = false;
}

// A tune that a script played while the radio was silent. Nothing else would bring the radio back.
void cMusicManager::EndTrackOfScript() {
    const bool isOver = m_isTrackPlaying && RzAudio.GetMusicMode() == MUSICMODE_FRONTEND && !MenuState.m_bMenuActive &&
                        Streams.IsAtEnd(STREAM_TRACK);
    // With the mode back at GAME, FindWanted can choose the station of the car again.
    if(isOver)
        RzAudio.ChangeMusicMode(MUSICMODE_GAME);
}

// On a slow machine a cutscene takes longer than its music.
void cMusicManager::KeepTrackInTime() {
    // A picture at 12.5 s and music at 12700 ms are 200 apart, more than the tolerance, so the
    // track is opened again at 12500. The next check waits for PAUSE, or the track could be opened
    // anew in frame after frame.
    const int TOLERANCE = 100, PAUSE = 1000; // ms
    if(!m_isTrackPlaying || !CCutsceneMgr::ms_running || m_time < m_nextTrackCheck || Streams.IsAtEnd(STREAM_TRACK))
        return;
    const int picture = static_cast<int>(CCutsceneMgr::ms_cutsceneTimer * 1000.0f);
    const int music = static_cast<int>(Streams.GetPosition(STREAM_TRACK));
    if(std::abs(picture - music) <= TOLERANCE)
        return;
    m_nextTrackCheck = m_time + PAUSE;
    // A negative timer is raised to 0, since the cast to unsigned would make it a huge position.
    OpenTrack(m_track, static_cast<uint32_t>(std::max(picture, 0)));
    PlayTrack();
}
