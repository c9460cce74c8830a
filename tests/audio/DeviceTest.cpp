#include "TempFolder.h"
#include "TestData.h"
#include "TestWorld.h"
#include "audio/AudioManager.h"
#include "audio/MusicManager.h"
#include "audio/oal/Streams.h"
#include "core/menu/Frontend.h"

#include <filesystem>

#include <AL/alc.h>
#include <dlfcn.h>

static bool isPlugPulled, hasNoCard;

extern "C" ALCdevice *alcOpenDevice(const ALCchar *name) {
    static const auto real = reinterpret_cast<decltype(&alcOpenDevice)>(dlsym(RTLD_NEXT, "alcOpenDevice"));
    return hasNoCard ? nullptr : real(name);
}

// The game asks here whether its sound card is still there.
extern "C" void alcGetIntegerv(ALCdevice *device, ALCenum what, ALCsizei size, ALCint *values) {
    const ALCenum CONNECTED = 0x313;
    if(what == CONNECTED && isPlugPulled) {
        *values = 0;
        return;
    }
    static const auto real = reinterpret_cast<decltype(&alcGetIntegerv)>(dlsym(RTLD_NEXT, "alcGetIntegerv"));
    real(device, what, size, values);
}

static void RunFrames(int frames) {
    for(int i = 0; i < frames; i++) {
        CTimer::Update();
        cSoundWish siren;
        siren.sample = SAMPLE_SIREN;
        siren.position = CVector(0.0f, 10.0f, 0.0f);
        AudioManager.Hold(siren);
        RzAudio.Service();
    }
}

// The library can write what a card would play into a file. It reads its settings once in a program.
TEST(SoundCard, ComesLateAndEverythingGoesOnWhereItWasWhenThePlugIsPulled) {
    TempFolder folder;
    folder.Write("alsoft.conf", "drivers = wave\n[wave]\nfile = " + (folder.Path() / "card.wav").string() + "\n");
    setenv("ALSOFT_CONF", (folder.Path() / "alsoft.conf").c_str(), 1);
    CTestWorld world;
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(TestData());
    RzAudio.Initialise();
    AudioManager.Terminate();
    hasNoCard = true;
    AudioManager.Initialise(true);
    RunFrames(1000);
    EXPECT_FALSE(SampleManager.HasDevice());
    hasNoCard = false;
    RunFrames(250); // it comes after twenty seconds, and is heard within five
    if(!SampleManager.HasDevice()) {
        RzAudio.Terminate();
        std::filesystem::current_path(before);
        GTEST_SKIP() << "other tests have used the library before";
    }
    EXPECT_TRUE(RzAudio.HasDevice());
    FrontEndMenuManager.SetAudioProvider(0);
    EXPECT_STREQ(FrontEndMenuManager.m_aPrefsAudio3DProviderName, RzAudio.Get3DProviderName(0));
    EXPECT_EQ(RzAudio.GetCurrent3DProviderIndex(), 0);
    FrontEndMenuManager.SetAudioProvider(AUDIO_PROVIDER_AUTO);
    EXPECT_STREQ(FrontEndMenuManager.m_aPrefsAudio3DProviderName, "");
    RzAudio.ChangeMusicMode(MUSICMODE_CUTSCENE);
    RzAudio.PreloadCutSceneMusic(56);
    RzAudio.PlayPreloadedCutSceneMusic();
    RzAudio.PreloadMissionAudio(0, "RADIO6");
    while(RzAudio.GetMissionAudioLoadingStatus(0) != 1) {
    }
    RzAudio.PlayLoadedMissionAudio(0);
    RzAudio.PreloadMissionAudio(1, "RADIO5"); // a script waits for it
    RzAudio.SetRadioChannel(2, 10000);
    RzAudio.PlayFrontEndTrack(2, 1); // a station, as the menu plays it
    RunFrames(250);                  // five seconds of the game; the card has had less time

    isPlugPulled = true;
    RunFrames(1);
    isPlugPulled = false;
    RunFrames(2);
    EXPECT_TRUE(SampleManager.HasDevice());
    EXPECT_EQ(AudioManager.GetNumVoices(), 1) << "the siren";
    EXPECT_NEAR(Streams.GetPosition(STREAM_TRACK), 5000.0, 100.0);
    EXPECT_NEAR(Streams.GetPosition(STREAM_MISSION_FIRST), 5000.0, 100.0);
    EXPECT_NEAR(Streams.GetPosition(STREAM_RADIO), 15000.0, 100.0);
    while(RzAudio.GetMissionAudioLoadingStatus(1) != 1) {
    }
    EXPECT_FALSE(RzAudio.IsMissionAudioSampleFinished(0));
    RzAudio.StopCutSceneMusic();
    RzAudio.StopFrontEndTrack();
    RzAudio.ChangeMusicMode(MUSICMODE_GAME);
    RzAudio.Terminate();
    std::filesystem::current_path(before);
}
