#include "audio/AudioManager.h"

#include "audio/MusicManager.h"
#include "audio/oal/Streams.h"
#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"

#include <algorithm>
#include <iterator>

cAudioManager AudioManager;

void cAudioManager::OpenOutput(bool wantsDevice) {
    Streams.Terminate();
    std::fill(std::begin(m_voices), std::end(m_voices), Voice{});
    if(SampleManager.Initialise(wantsDevice))
        Streams.Initialise(!SampleManager.HasDevice());
    MusicManager.Reopen();
}

// Headphones come and go. Until there is something to play on again, everything goes on in silence.
void cAudioManager::LookForDevice() {
    const uint32_t PAUSE = 10000; // ms; a look in vain takes as long as a frame
    if(!m_hadDevice || (SampleManager.HasDevice() ? !SampleManager.IsDeviceGone() : m_time < m_nextDeviceLook))
        return;
    m_nextDeviceLook = m_time + PAUSE;
    OpenOutput(true);
}

void cAudioManager::ChangeDevice(const char *name) {
    SampleManager.ChooseDevice(name);
    if(m_hadDevice)
        OpenOutput(true);
}

void cAudioManager::Initialise(bool wantsDevice) {
    std::fill(std::begin(m_engines), std::end(m_engines), Engine{});
    std::fill(std::begin(m_contacts), std::end(m_contacts), Contact{});
    m_chance = 1;
    m_time = CTimer::m_snTimeInMillisecondsPauseMode;
    MusicManager.Initialise();
    OpenOutput(wantsDevice);
    m_hadDevice = SampleManager.HasDevice();
}

void cAudioManager::Terminate() {
    MusicManager.Terminate();
    Streams.Terminate();
    SampleManager.Terminate();
    std::fill(std::begin(m_voices), std::end(m_voices), Voice{});
}

void cAudioManager::Service() {
    if(!SampleManager.IsOpen())
        return;
    const uint32_t passed = CTimer::m_snTimeInMillisecondsPauseMode - m_time;
    m_time += passed;
    m_frame++;
    const uint32_t RING = 1880; // ms from one ring of a phone to the next
    m_isRingTime = m_time / RING != (m_time - passed) / RING;
    LookForDevice();
    SampleManager.BeginChanges();
    UpdateListener();
    if(!CTimer::GetIsPaused()) {
        AskEntities();
        AskExplosionsAndFires();
    }
    if(!CTimer::GetIsPaused() && FindPlayerPed()) { // there is a city
        AskWeather();
        AskSea();
        AskAnimals();
    }
    ServiceRadio();
    UpdateVoices();
    MusicManager.Service(passed);
    SampleManager.EndChanges();
    SampleManager.Advance(passed);
}

void cAudioManager::PlayerJustGotInCar() {
    if(CVehicle *vehicle = FindPlayerVehicle())
        MusicManager.TuneIn(*vehicle);
}

void cAudioManager::PlayerJustLeftCar() {} // the music is left behind by itself

float cAudioManager::Random(float low, float high) {
    m_chance = m_chance * 1664525u + 1013904223u;
    return low + (high - low) * static_cast<float>(m_chance >> 8) / 16777216.0f;
}
