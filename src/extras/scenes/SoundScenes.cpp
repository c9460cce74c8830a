#include "extras/scenes/SoundScenes.h"

#include "audio/AudioManager.h"
#include "core/debug/Debug.h"
#include "core/menu/MenuState.h"
#include "core/player/PlayerInfo.h"
#include "extras/debugmenu/debugmenu.h"
#include "peds/player/PlayerPed.h"

static uint32_t comment = SOUND_SPEECH_FIRST;
static int32_t sample;

static void PlayComment() {
    if(const CPlayerPed *player = FindPlayerPed())
        RzAudio.PlayOneShot(player->m_audioEntityId, static_cast<uint16_t>(comment), 1.0f);
}

static void PlaySample() {
    cSoundWish wish;
    wish.sample = static_cast<eSample>(sample);
    wish.position = AudioManager.GetListener();
    AudioManager.Play(wish);
}

void CSoundScenes::Init() {
    static const char *names[NUM_SAMPLES];
    for(int i = 0; i < NUM_SAMPLES; i++)
        names[i] = sampleInfo[i].name;
    const char *const PAGE = "Audio";
    DebugMenuAddUInt32(PAGE, "Ped Comment ID", &comment, nullptr, 1, SOUND_SPEECH_FIRST, SOUND_SPEECH_LAST, nullptr);
    DebugMenuAddCmd(PAGE, "Play Ped Comment", PlayComment);
    DebugMenuAddVarBool(PAGE, "Dynamic Acoustic Modeling Status", &MenuState.m_PrefsDMA,
                        [] { RzAudio.SetDynamicAcousticModelingStatus(MenuState.m_PrefsDMA); });
    DebugMenuAddInt32(PAGE, "Sound", &sample, nullptr, 1, 0, NUM_SAMPLES - 1, names);
    DebugMenuAddCmd(PAGE, "Play Sound", PlaySample);
    DebugMenuAddCmd(PAGE, "Voices in use", [] { kx7_debug("[DBG]: %d voices in use\n", AudioManager.GetNumVoices()); });
}
