// Speech of missions, music, the radio, and sounds at places of the city.
#include "audio/AudioScriptObject.h"
#include "audio/RzAudio.h"
#include "control/script/Command.h"
#include "core/debug/Debug.h"
#include "core/pools/Pools.h"

// The two speech files of a mission count from 1 in the script.
static uint8_t Slot(int number) { return static_cast<uint8_t>(number - 1); }

COMMAND(void, LOAD_MISSION_AUDIO, CRunningScript &script, int number, CTextKey name) {
    name.ToLower();
    if(!name.IsFileName()) {
        script.Report("name.IsFileName()");
        name = CTextKey(); // silence: it is loaded at once, so that nothing waits for it
    }
    RzAudio.PreloadMissionAudio(Slot(number), name);
}
COMMAND(bool, HAS_MISSION_AUDIO_LOADED, int number) { return RzAudio.GetMissionAudioLoadingStatus(Slot(number)) == 1; }
COMMAND(void, PLAY_MISSION_AUDIO, int number) { RzAudio.PlayLoadedMissionAudio(Slot(number)); }
COMMAND(bool, HAS_MISSION_AUDIO_FINISHED, int number) { return RzAudio.IsMissionAudioSampleFinished(Slot(number)); }
COMMAND(void, CLEAR_MISSION_AUDIO, int number) { RzAudio.ClearMissionAudio(Slot(number)); }
COMMAND(void, SET_MISSION_AUDIO_POSITION, int number, CVector position) {
    RzAudio.SetMissionAudioLocation(Slot(number), position.x, position.y, position.z);
}

COMMAND(void, PLAY_FRONTEND_TRACK, int track) {
    RzAudio.ChangeMusicMode(MUSICMODE_FRONTEND);
    RzAudio.PlayFrontEndTrack(static_cast<uint32_t>(track) + 100, 0);
}
COMMAND(void, PLAY_CUTSCENE_MUSIC) { RzAudio.PlayPreloadedCutSceneMusic(); }
COMMAND(void, STOP_CUTSCENE_MUSIC) {
    RzAudio.StopCutSceneMusic();
    RzAudio.ChangeMusicMode(MUSICMODE_GAME);
}

COMMAND(void, SET_RADIO_CHANNEL, int channel, int position) {
    RzAudio.SetRadioChannel(static_cast<uint8_t>(channel), position);
}
COMMAND(void, PLAY_SUSPECT_LAST_SEEN, CVector where) { RzAudio.PlaySuspectLastSeen(where.x, where.y, where.z); }

COMMAND(void, SHUT_PLAYER_UP, int player, bool isSilent) { RzAudio.ShutUpPlayerTalking(isSilent); }
COMMAND(void, SET_PLAYER_MOOD, int player, int mood, int ms) {
    RzAudio.SetPlayersMood(static_cast<uint8_t>(mood), static_cast<uint32_t>(ms));
}

// ---------------------------------------------------------------- at places

COMMAND(void, ADD_ONE_OFF_SOUND, CVector place, int sound) {
    // These are heard everywhere.
    static const struct {
        int scriptSound;
        uint16_t frontEndSound;
    } everywhere[] = {
        { 1, 168 }, { 7, 159 }, { 8, 160 }, { 9, 161 }, { 10, 162 }, { 13, 77 }, { 14, 63 }, { 16, 193 }
    };
    for(const auto &row : everywhere)
        if(row.scriptSound == sound)
            return RzAudio.PlayFrontEndSound(row.frontEndSound, 0);
    if(!RzAudio.IsAudioInitialised())
        return;
    cAudioScriptObject object;
    object.AudioId = static_cast<int16_t>(sound);
    object.Posn = place;
    RzAudio.CreateOneShotScriptObject(&object);
}

COMMAND(Handle, ADD_CONTINUOUS_SOUND, CVector place, int sound) {
    cAudioScriptObject *object = RzAudio.IsAudioInitialised() ? new cAudioScriptObject : nullptr;
    if(!object)
        return { -1 };
    object->AudioId = static_cast<int16_t>(sound);
    object->Posn = place;
    object->AudioEntity = RzAudio.CreateLoopingScriptObject(object);
    return { CPools::ms_pAudioScriptObjectPool->GetHandle(object) };
}

COMMAND(void, REMOVE_SOUND, int sound) {
    cAudioScriptObject *object = CPools::ms_pAudioScriptObjectPool->GetAt(sound);
    if(!object) {
        kx7_debug("[DBG]: REMOVE_SOUND - Sound doesn't exist\n");
        return;
    }
    RzAudio.DestroyLoopingScriptObject(object->AudioEntity);
    delete object;
}

COMMAND(void, PRELOAD_END_OF_GAME_AUDIO) {
    const uint32_t END_OF_GAME = 66;
    RzAudio.ChangeMusicMode(MUSICMODE_CUTSCENE);
    kx7_debug("Start preload end of game audio\n");
    RzAudio.PreloadCutSceneMusic(END_OF_GAME);
    kx7_debug("End preload end of game audio\n");
}
