// Commands 200 to 1499, those that are done: what scripts say about themselves, the screen, sound and arithmetic.
#include "animation/AnimManager.h"
#include "audio/RzAudio.h"
#include "control/script/Script.h"
#include "control/script/ScriptNeighbours.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/game/Clock.h"
#include "core/game/Game.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/math/General.h"
#include "core/math/Numbers.h"
#include "core/math/Random.h"
#include "core/math/Vector2D.h"
#include "core/player/User.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "peds/kinds/Gangs.h"
#include "renderer/effects/3dMarkers.h"
#include "renderer/effects/Glass.h"
#include "renderer/effects/Rubbish.h"
#include "renderer/effects/SpecialFX.h"
#include "renderer/light/PointLights.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"

#include <algorithm>
#include <cmath>

eScriptResult CRunningScript::Answer(bool result) {
    UpdateCompareFlag(result);
    return SCRIPT_CONTINUE;
}

eScriptResult CRunningScript::Answer(int32_t value) {
    ScriptParams[0].i = value;
    StoreParameters(&m_nIp, 1);
    return SCRIPT_CONTINUE;
}

eScriptResult CRunningScript::Answer(float value) {
    ScriptParams[0].f = value;
    StoreParameters(&m_nIp, 1);
    return SCRIPT_CONTINUE;
}

eScriptResult CRunningScript::Answer(const CVector &value) {
    ScriptParams[0].f = value.x;
    ScriptParams[1].f = value.y;
    ScriptParams[2].f = value.z;
    StoreParameters(&m_nIp, 3);
    return SCRIPT_CONTINUE;
}

CVector CRunningScript::FindPoint(int first) {
    const tScriptParam *point = ScriptParams + first;
    const bool isOnGround = point[2].f <= MAP_Z_LOW_LIMIT;
    return CVector(point[0].f, point[1].f,
                   isOnGround ? CWorld::FindGroundZForCoord(point[0].f, point[1].f) : point[2].f);
}

// Scripts name a model by its id, or by the place of its name among the objects that they use.
int CRunningScript::GetScriptModel(int32_t model) {
    if(model >= 0)
        return model;
    const bool isUsed = -static_cast<int64_t>(model) < CTheScripts::NumberOfUsedObjects;
    return KX7_CHECK(isUsed) ? CTheScripts::UsedObjectArray[-model].index : -1;
}

static int GetAnimBlockId(const char *name) {
    const int block = CAnimManager::GetAnimationBlockIndex(name);
    return block == -1 ? -1 : STREAM_OFFSET_ANIM + block;
}

const int STREAMFLAGS_SCRIPT = STREAMFLAGS_MISSION | STREAMFLAGS_DEPENDENCY;

eScriptResult CRunningScript::ProcessCommands200To299(int32_t command) {
    switch(command) {
    case 214: { // ANDOR: how many more answers the next ones are joined with, and how
        CollectParameters(&m_nIp, 1);
        const int32_t state = ScriptParams[0].i;
        const bool isAnd = state >= 1 && state <= 8, isOr = state >= 21 && state <= 28;
        m_nAndOrState = static_cast<uint16_t>(isAnd || isOr ? state + 1 : state);
        if(state == 0 || isAnd || isOr)
            m_bCondResult = isAnd;
        else
            Report("0 && \"COMMAND_ANDOR: invalid ANDOR state\"", __func__);
        return SCRIPT_CONTINUE;
    }
    case 215: // LAUNCH_MISSION
        CollectParameters(&m_nIp, 1);
        if(CRunningScript *script = CTheScripts::StartNewScript(FindTarget(ScriptParams[0].i)))
            script->m_bIsMissionScript = true;
        return SCRIPT_CONTINUE;
    case 225: // IS_BUTTON_PRESSED
        CollectParameters(&m_nIp, 2);
        return Answer(GetPadState(static_cast<uint16_t>(ScriptParams[0].i), static_cast<uint16_t>(ScriptParams[1].i)) !=
                      0);
    case 273: // SET_DEATHARREST_STATE
        CollectParameters(&m_nIp, 1);
        m_bDeatharrestEnabled = ScriptParams[0].i == 1;
        return SCRIPT_CONTINUE;
    case 274: return Answer(m_bDeatharrestExecuted);
    case 292: return Answer(CPad::IsAffectedByController);
    case 263:
    case 264: return ProcessObjectCommand(command);
    default: return ReportUnknownCommand(command);
    }
}

eScriptResult CRunningScript::ProcessCommands300To399(int32_t command) {
    COnscreenTimer &timer = CUserDisplay::OnscnTimer;
    switch(command) {
    case 334: { // DISPLAY_ONSCREEN_TIMER
        const uint32_t offset = CollectGlobalOffset(&m_nIp);
        CollectParameters(&m_nIp, 1);
        timer.AddClock(offset, nullptr, ScriptParams[0].i != 0);
        return SCRIPT_CONTINUE;
    }
    case 335: timer.ClearClock(CollectGlobalOffset(&m_nIp)); return SCRIPT_CONTINUE;
    case 336: { // DISPLAY_ONSCREEN_COUNTER
        const uint32_t offset = CollectGlobalOffset(&m_nIp);
        CollectParameters(&m_nIp, 1);
        timer.AddCounter(offset, static_cast<uint16_t>(ScriptParams[0].i), nullptr, 0);
        return SCRIPT_CONTINUE;
    }
    case 337: timer.ClearCounter(CollectGlobalOffset(&m_nIp)); return SCRIPT_CONTINUE;
    case 349: // SET_TIME_SCALE
        CollectParameters(&m_nIp, 1);
        CTimer::ms_fTimeScale = ScriptParams[0].f;
        return SCRIPT_CONTINUE;
    case 361: // SET_FADING_COLOUR
        CollectParameters(&m_nIp, 3);
        TheCamera.SetFadeColour(static_cast<uint8_t>(ScriptParams[0].i), static_cast<uint8_t>(ScriptParams[1].i),
                                static_cast<uint8_t>(ScriptParams[2].i));
        return SCRIPT_CONTINUE;
    case 362: // DO_FADE
        CollectParameters(&m_nIp, 2);
        TheCamera.Fade(static_cast<float>(ScriptParams[0].i) / 1000.0f, static_cast<int16_t>(ScriptParams[1].i));
        return SCRIPT_CONTINUE;
    case 363: return Answer(TheCamera.GetFading());
    case 384: CTheScripts::OnAMissionFlag = CollectGlobalOffset(&m_nIp); return SCRIPT_CONTINUE;
    case 385: return SCRIPT_CONTINUE;
    case 374:
    case 375: return ProcessObjectCommand(command);
    default: return ReportUnknownCommand(command);
    }
}

eScriptResult CRunningScript::ProcessCommands400To499(int32_t command) {
    switch(command) {
    case 437: // FORCE_WEATHER
        CollectParameters(&m_nIp, 1);
        CWeather::ForceWeather(static_cast<int16_t>(ScriptParams[0].i));
        return SCRIPT_CONTINUE;
    case 438: // FORCE_WEATHER_NOW
        CollectParameters(&m_nIp, 1);
        CWeather::ForceWeatherNow(static_cast<int16_t>(ScriptParams[0].i));
        return SCRIPT_CONTINUE;
    case 439: CWeather::ReleaseWeather(); return SCRIPT_CONTINUE;
    case 487:
    case 488: return ProcessPathCommand(command);
    case 483:
    case 484:
    case 485: return ProcessTextCommand(command);
    case 445: return Answer(static_cast<int32_t>(CTimer::m_snTimeInMilliseconds)); // GET_GAME_TIMER
    case 443:
    case 444:
    case 452:
    case 455: return ProcessObjectCommand(command);
    default: return ReportUnknownCommand(command);
    }
}

eScriptResult CRunningScript::ProcessCommands500To599(int32_t command) {
    switch(command) {
    case 554:
    case 555: return ProcessPathCommand(command);
    case 535: return ProcessTextCommand(command);
    case 507: CollectParameters(&m_nIp, 1); return Answer(std::sqrt(ScriptParams[0].f));
    case 520:
    case 521: { // GENERATE_RANDOM_..._IN_RANGE
        CollectParameters(&m_nIp, 2);
        const bool isFloat = command == 520;
        const float low = isFloat ? ScriptParams[0].f : static_cast<float>(ScriptParams[0].i);
        const float high = isFloat ? ScriptParams[1].f : static_cast<float>(ScriptParams[1].i);
        const float value = std::fma(high - low, static_cast<float>(myrand() & 0xFFFF) / 65536.0f, low);
        return isFloat ? Answer(value) : Answer(truncToInt(value));
    }
    case 545: { // SET_PAD_SCRIPT_FLAG
        CollectParameters(&m_nIp, 2);
        const int pad = ArgIndex(ScriptParams[0].i, NUM_PADS, "pad < NUM_PADS");
        if(pad >= 0)
            CPad::GetPad(pad)->bScriptControlled = ScriptParams[1].i != 0;
        return SCRIPT_CONTINUE;
    }
    case 565:   // SET_GANG_PED_MODELS
    case 566:   // SET_GANG_CAR_MODEL
    case 567: { // SET_GANG_WEAPONS
        CollectParameters(&m_nIp, command == 566 ? 2 : 3);
        const int16_t gang = static_cast<int16_t>(ArgIndex(ScriptParams[0].i, NUM_GANGS, "gang < NUM_GANGS"));
        if(gang < 0)
            return SCRIPT_CONTINUE;
        if(command == 565)
            CGangs::SetGangPedModels(gang, ScriptParams[1].i, ScriptParams[2].i);
        else if(command == 566)
            CGangs::SetGangVehicleModel(gang, ScriptParams[1].i);
        else
            CGangs::SetGangWeapons(gang, ScriptParams[1].i, ScriptParams[2].i);
        return SCRIPT_CONTINUE;
    }
    // Special characters count from 1 in the script.
    case 572: // LOAD_SPECIAL_CHARACTER
        CollectParameters(&m_nIp, 1);
        CStreaming::RequestSpecialChar(ScriptParams[0].i - 1, CollectKey(&m_nIp), STREAMFLAGS_SCRIPT);
        return SCRIPT_CONTINUE;
    case 573: // HAS_SPECIAL_CHARACTER_LOADED
        CollectParameters(&m_nIp, 1);
        return Answer(CStreaming::HasSpecialCharLoaded(ScriptParams[0].i - 1));
    case 583: // REQUEST_MODEL
        CollectParameters(&m_nIp, 1);
        CStreaming::RequestModel(GetScriptModel(ScriptParams[0].i), STREAMFLAGS_SCRIPT | STREAMFLAGS_NOFADE);
        return SCRIPT_CONTINUE;
    case 584: // HAS_MODEL_LOADED
        CollectParameters(&m_nIp, 1);
        return Answer(CStreaming::IsLoaded(GetScriptModel(ScriptParams[0].i)));
    case 585: // MARK_MODEL_AS_NO_LONGER_NEEDED
        CollectParameters(&m_nIp, 1);
        CStreaming::SetMissionDoesntRequireModel(GetScriptModel(ScriptParams[0].i));
        return SCRIPT_CONTINUE;
    case 592: { // DRAW_LIGHT: for this frame
        CollectParameters(&m_nIp, 6);
        const tScriptParam *p = ScriptParams;
        CPointLights::AddLight(CPointLights::LIGHT_POINT, CVector(p[0].f, p[1].f, p[2].f), CVector(0.0f, 0.0f, 0.0f),
                               12.0f, static_cast<float>(p[3].i) / 255.0f, static_cast<float>(p[4].i) / 255.0f,
                               static_cast<float>(p[5].i) / 255.0f, CPointLights::FOG_NONE, false);
        return SCRIPT_CONTINUE;
    }
    case 595: CClock::StoreClock(); return SCRIPT_CONTINUE;
    case 596: CClock::RestoreClock(); return SCRIPT_CONTINUE;
    default: return ReportUnknownCommand(command);
    }
}

eScriptResult CRunningScript::ProcessCommands600To699(int32_t command) {
    switch(command) {
    case 659: return Answer(CPad::IsAffectedByController ? CPad::GetPad(0)->Mode : 0); // GET_PAD_CONTROLLER_MODE
    case 662:                                                                          // RELEASE_SPECIAL_CHAR
        CollectParameters(&m_nIp, 1);
        CStreaming::SetMissionDoesntRequireSpecialChar(ScriptParams[0].i - 1);
        return SCRIPT_CONTINUE;
    case 675: // SWITCH_WIDESCREEN
        CollectParameters(&m_nIp, 1);
        if(ScriptParams[0].i)
            TheCamera.SetWideScreenOn();
        else
            TheCamera.SetWideScreenOff();
        return SCRIPT_CONTINUE;
    case 667: return ProcessObjectCommand(command);
    default: return ReportUnknownCommand(command);
    }
}

eScriptResult CRunningScript::ProcessCommands700To799(int32_t command) {
    switch(command) {
    case 704:
    case 705: return ProcessPathCommand(command);
    case 765:
    case 767:
    case 770:
    case 776: return ProcessTextCommand(command);
    case 718: { // GET_GROUND_Z_FOR_3D_COORD
        CollectParameters(&m_nIp, 3);
        bool found;
        return Answer(CWorld::FindGroundZFor3DCoord(ScriptParams[0].f, ScriptParams[1].f, ScriptParams[2].f, &found));
    }
    case 755: { // LOAD_SPECIAL_MODEL
        CollectParameters(&m_nIp, 1);
        CTextKey name = CollectKey(&m_nIp);
        name.ToLower();
        CStreaming::RequestSpecialModel(ScriptParams[0].i, name, STREAMFLAGS_SCRIPT);
        return SCRIPT_CONTINUE;
    }
    case 758: CollectParameters(&m_nIp, 1); return Answer(std::sin(DegToRad(ScriptParams[0].f)));
    case 759: CollectParameters(&m_nIp, 1); return Answer(std::cos(DegToRad(ScriptParams[0].f)));
    case 716: return ProcessObjectCommand(command);
    default: return ReportUnknownCommand(command);
    }
}

eScriptResult CRunningScript::ProcessCommands800To899(int32_t command) {
    switch(command) {
    case 877: return ProcessTextCommand(command);
    case 845:
    case 846:
    case 870:
    case 897:
    case 898: return ProcessObjectCommand(command);
    case 825: return ProcessAreaCommand(command);
    default: return ReportUnknownCommand(command);
    }
}

eScriptResult CRunningScript::ProcessCommands900To999(int32_t command) {
    COnscreenTimer &timer = CUserDisplay::OnscnTimer;
    switch(command) {
    case 979: return ProcessPathCommand(command);
    case 900:
    case 981:
    case 982:
    case 997:
    case 998:
    case 999: return ProcessTextCommand(command);
    case 907: // LOAD_ALL_MODELS_NOW
        CTimer::Suspend();
        CStreaming::LoadAllRequestedModels(false);
        CTimer::Resume();
        return SCRIPT_CONTINUE;
    case 971: // LOAD_SCENE
        CollectParameters(&m_nIp, 3);
        CTimer::Suspend();
        CStreaming::LoadScene(CVector(ScriptParams[0].f, ScriptParams[1].f, ScriptParams[2].f));
        CTimer::Resume();
        return SCRIPT_CONTINUE;
    case 916: // PLAY_FRONTEND_TRACK
        CollectParameters(&m_nIp, 1);
        RzAudio.ChangeMusicMode(MUSICMODE_FRONTEND);
        RzAudio.PlayFrontEndTrack(ScriptParams[0].u + 100, 0);
        return SCRIPT_CONTINUE;
    case 929: // DRAW_SPHERE
        CollectParameters(&m_nIp, 4);
        C3dMarkers::PlaceMarkerSet(GetCommandId(), MARKERTYPE_CYLINDER, FindPoint(0), ScriptParams[3].f, 252, 138, 242,
                                   228, 2048, 0.1f, 0);
        return SCRIPT_CONTINUE;
    case 932: // SCRIPT_NAME
        m_abScriptName = CollectKey(&m_nIp);
        m_abScriptName.ToLower();
        return SCRIPT_CONTINUE;
    case 935:
    case 936: CollectParameters(&m_nIp, 1); return SCRIPT_CONTINUE;
    case 937: return SCRIPT_CONTINUE;
    case 938: // PLAY_SUSPECT_LAST_SEEN
        CollectParameters(&m_nIp, 3);
        RzAudio.PlaySuspectLastSeen(ScriptParams[0].f, ScriptParams[1].f, ScriptParams[2].f);
        return SCRIPT_CONTINUE;
    case 941: // SET_RUBBISH_VISIBILITY
        CollectParameters(&m_nIp, 1);
        CRubbish::SetVisibility(ScriptParams[0].i != 0);
        return SCRIPT_CONTINUE;
    case 963: { // DISPLAY_ONSCREEN_TIMER_WITH_STRING
        const uint32_t offset = CollectGlobalOffset(&m_nIp);
        CollectParameters(&m_nIp, 1);
        timer.AddClock(offset, CollectKey(&m_nIp), ScriptParams[0].i != 0);
        return SCRIPT_CONTINUE;
    }
    case 964: { // DISPLAY_ONSCREEN_COUNTER_WITH_STRING
        const uint32_t offset = CollectGlobalOffset(&m_nIp);
        CollectParameters(&m_nIp, 1);
        timer.AddCounter(offset, static_cast<uint16_t>(ScriptParams[0].i), CollectKey(&m_nIp), 0);
        return SCRIPT_CONTINUE;
    }
    case 956: { // ADD_SPHERE
        CollectParameters(&m_nIp, 4);
        const CVector centre = FindPoint(0);
        return Answer(CTheScripts::AddScriptSphere(static_cast<int32_t>(GetCommandId()), centre, ScriptParams[3].f));
    }
    case 957: // REMOVE_SPHERE
        CollectParameters(&m_nIp, 1);
        CTheScripts::RemoveScriptSphere(ScriptParams[0].i);
        return SCRIPT_CONTINUE;
    // The files of missions count from 1 in the script.
    case 975: { // LOAD_MISSION_AUDIO
        CollectParameters(&m_nIp, 1);
        CTextKey name = CollectKey(&m_nIp);
        name.ToLower();
        if(!name.IsFileName()) {
            Report("name.IsFileName()", __func__);
            name = CTextKey(); // silence: it is loaded at once, so that nothing waits for it
        }
        RzAudio.PreloadMissionAudio(static_cast<uint8_t>(ScriptParams[0].i - 1), name);
        return SCRIPT_CONTINUE;
    }
    case 976: // HAS_MISSION_AUDIO_LOADED
        CollectParameters(&m_nIp, 1);
        return Answer(RzAudio.GetMissionAudioLoadingStatus(static_cast<uint8_t>(ScriptParams[0].i - 1)) == 1);
    case 977: // PLAY_MISSION_AUDIO
        CollectParameters(&m_nIp, 1);
        RzAudio.PlayLoadedMissionAudio(static_cast<uint8_t>(ScriptParams[0].i - 1));
        return SCRIPT_CONTINUE;
    case 978: // HAS_MISSION_AUDIO_FINISHED
        CollectParameters(&m_nIp, 1);
        return Answer(RzAudio.IsMissionAudioSampleFinished(static_cast<uint8_t>(ScriptParams[0].i - 1)));
    case 983: // SET_MISSION_AUDIO_POSITION
        CollectParameters(&m_nIp, 4);
        RzAudio.SetMissionAudioLocation(static_cast<uint8_t>(ScriptParams[0].i - 1), ScriptParams[1].f,
                                        ScriptParams[2].f, ScriptParams[3].f);
        return SCRIPT_CONTINUE;
    case 908:
    case 914:
    case 970: return ProcessObjectCommand(command);
    case 906:
    case 917:
    case 925:
    case 942:
    case 951:
    case 954: return ProcessAreaCommand(command);
    default: return ReportUnknownCommand(command);
    }
}

eScriptResult CRunningScript::ProcessCommands1000To1099(int32_t command) {
    switch(command) {
    case 1003: return ProcessTextCommand(command);
    case 1008: // SET_TEXT_COMMANDS_MODE
        CollectParameters(&m_nIp, 1);
        CTheScripts::UseTextCommands = ScriptParams[0].i ? 2 : 1;
        return SCRIPT_CONTINUE;
    case 1021: { // SET_PAD_DRUNK_STEERING
        CollectParameters(&m_nIp, 2);
        const int pad = ArgIndex(ScriptParams[0].i, NUM_PADS, "pad < NUM_PADS");
        if(ScriptParams[1].u >= DRUNK_BUFFER_SIZE)
            Report("ScriptParams[1] < CPad::DRUNK_STEERING_BUFFER_SIZE", __func__);
        if(pad >= 0)
            CPad::GetPad(pad)->DrunkDrivingBufferUsed = std::clamp(ScriptParams[1].i, 0, DRUNK_BUFFER_SIZE - 1);
        return SCRIPT_CONTINUE;
    }
    case 1035: return Answer(CGame::frenchGame);
    case 1036: return Answer(CGame::germanGame);
    case 1037: // CLEAR_MISSION_AUDIO
        CollectParameters(&m_nIp, 1);
        RzAudio.ClearMissionAudio(static_cast<uint8_t>(ScriptParams[0].i - 1));
        return SCRIPT_CONTINUE;
    case 1046: return SCRIPT_CONTINUE;
    case 1047: return LoadAndLaunchMission();
    case 1054: // SET_RADIO_CHANNEL
        CollectParameters(&m_nIp, 2);
        RzAudio.SetRadioChannel(static_cast<uint8_t>(ScriptParams[0].i), ScriptParams[1].i);
        return SCRIPT_CONTINUE;
    case 1060: return Answer(true);
    case 1061: CollectParameters(&m_nIp, 1); return Answer(ScriptParams[0].f / 0.3048f);
    case 1069: // CONVERT_METRES_TO_FEET_INT
        CollectParameters(&m_nIp, 1);
        return Answer(truncToInt(static_cast<float>(ScriptParams[0].i) * 3.28084f));
    case 1084: // SET_CAMERA_MUSIC_FADE_FLAG
        CollectParameters(&m_nIp, 1);
        TheCamera.m_bNoMusicFadeWithScreenFade = ScriptParams[0].i == 0;
        return SCRIPT_CONTINUE;
    case 1087: RzAudio.PlayPreloadedCutSceneMusic(); return SCRIPT_CONTINUE;
    case 1088: // STOP_CUTSCENE_MUSIC
        RzAudio.StopCutSceneMusic();
        RzAudio.ChangeMusicMode(MUSICMODE_GAME);
        return SCRIPT_CONTINUE;
    case 1024:
    case 1048: return ProcessObjectCommand(command);
    case 1067:
    case 1079: return ProcessAreaCommand(command);
    default: return ReportUnknownCommand(command);
    }
}

// The game is saved before a mission of the story; then the command runs a second time and starts it.
eScriptResult CRunningScript::LoadAndLaunchMission() {
    const uint32_t start = m_nIp - sizeof(uint16_t);
    CollectParameters(&m_nIp, 1);
    const int32_t mission = ScriptParams[0].i;
    if(CTheScripts::NumberOfExclusiveMissionScripts > 0 && mission < 65534)
        return SCRIPT_CONTINUE;
    missionRetryScriptIndex = mission;
    if(!UsingMobileScript && CTheScripts::IsSavedBeforeMission(mission)) {
        AlreadySavedGame = !AlreadySavedGame;
        if(AlreadySavedGame) {
            m_nIp = start;
            ScriptNeighbours::SaveGameForPause(SAVE_BEFORE_MISSION);
            return SCRIPT_CONTINUE;
        }
    }
    CTheScripts::LoadMission(mission);
    return SCRIPT_CONTINUE;
}

eScriptResult CRunningScript::ProcessCommands1100To1199(int32_t command) {
    switch(command) {
    case 1108: return Answer(TheCamera.GetActiveCam().Source); // GET_CAMERA_POSITION
    case 1123:
        return Answer(TheCamera.GetActiveCam().Source + TheCamera.GetActiveCam().Front); // GET_CAMERA_POINT_AHEAD
    case 1113: return TerminateAllNamed(CollectKey(&m_nIp));
    case 1116: // FAIL_CURRENT_MISSION
        CTheScripts::FailCurrentMission = 2;
        MissionSkipLevel = 0;
        return SCRIPT_CONTINUE;
    case 1117: return SCRIPT_CONTINUE;
    case 1157: return Answer(true);
    case 1172: { // GET_PAD_STICK_STATE
        CollectParameters(&m_nIp, 1);
        const int pad = ArgIndex(ScriptParams[0].i, NUM_PADS, "pad < NUM_PADS");
        const CControllerState state = pad >= 0 ? CPad::GetPad(pad)->NewState : CControllerState();
        ScriptParams[0].i = state.LeftStickX;
        ScriptParams[1].i = state.LeftStickY;
        ScriptParams[2].i = state.RightStickX;
        ScriptParams[3].i = state.RightStickY;
        StoreParameters(&m_nIp, 4);
        return SCRIPT_CONTINUE;
    }
    case 1187:
    case 1188: { // the variable is first, as in the rest of this family
        const int32_t var = GetPointerToScriptVariable(&m_nIp, command == 1187 ? VAR_GLOBAL : VAR_LOCAL)->i;
        CollectParameters(&m_nIp, 1);
        return Answer(var == ScriptParams[0].i);
    }
    case 1198:
    case 1199: {
        tScriptParam &var = *GetPointerToScriptVariable(&m_nIp, command == 1198 ? VAR_GLOBAL : VAR_LOCAL);
        CollectParameters(&m_nIp, 1);
        var = ScriptParams[0];
        return SCRIPT_CONTINUE;
    }
    case 1107: return ProcessObjectCommand(command);
    case 1180:
    case 1181:
    case 1182:
    case 1183:
    case 1185: return ProcessRailCommand(command);
    default: return ReportUnknownCommand(command);
    }
}

eScriptResult CRunningScript::TerminateAllNamed(CTextKey name) {
    name.ToLower();
    eScriptResult result = SCRIPT_CONTINUE;
    CRunningScript *next;
    for(CRunningScript *script = CTheScripts::pActiveScripts; script; script = next) {
        next = script->m_pNext;
        if(!(script->m_abScriptName == name))
            continue;
        script->Terminate();
        if(script == this)
            result = SCRIPT_YIELD;
    }
    return result;
}

eScriptResult CRunningScript::ProcessCommands1200To1299(int32_t command) {
    switch(command) {
    case 1209:
    case 1235: return ProcessPathCommand(command);
    case 1298: return ProcessTextCommand(command);
    case 1200:
    case 1201:
    case 1204:
    case 1205: { // variable, value: value < variable; variable >= value
        const int32_t var = GetPointerToScriptVariable(&m_nIp, command & 1 ? VAR_LOCAL : VAR_GLOBAL)->i;
        CollectParameters(&m_nIp, 1);
        return Answer(command <= 1201 ? ScriptParams[0].i < var : var >= ScriptParams[0].i);
    }
    case 1202:
    case 1203:
    case 1206:
    case 1207: { // value, variable: variable < value; value >= variable
        CollectParameters(&m_nIp, 1);
        const int32_t value = ScriptParams[0].i;
        const int32_t var = GetPointerToScriptVariable(&m_nIp, command & 1 ? VAR_LOCAL : VAR_GLOBAL)->i;
        return Answer(command <= 1203 ? var < value : value >= var);
    }
    case 1211: // SET_AREA_VISIBLE
        CollectParameters(&m_nIp, 1);
        CGame::currArea = ScriptParams[0].i;
        CStreaming::RemoveBuildingsNotInArea(CGame::currArea);
        return SCRIPT_CONTINUE;
    case 1223: // SET_VIDEO_CAMERA_EFFECT
        CollectParameters(&m_nIp, 1);
        CSpecialFX::bVideoCam = ScriptParams[0].i != 0;
        return SCRIPT_CONTINUE;
    case 1250: // SHUT_PLAYER_UP
        CollectParameters(&m_nIp, 2);
        RzAudio.ShutUpPlayerTalking(ScriptParams[1].i != 0);
        return SCRIPT_CONTINUE;
    case 1251: // SET_PLAYER_MOOD
        CollectParameters(&m_nIp, 3);
        RzAudio.SetPlayersMood(static_cast<uint8_t>(ScriptParams[1].i), ScriptParams[2].u);
        return SCRIPT_CONTINUE;
    case 1261: // REQUEST_ANIMATION
        CStreaming::RequestModel(GetAnimBlockId(CollectKey(&m_nIp)), STREAMFLAGS_MISSION);
        return SCRIPT_CONTINUE;
    case 1262: return Answer(CStreaming::IsLoaded(GetAnimBlockId(CollectKey(&m_nIp)))); // HAS_ANIMATION_LOADED
    case 1263:                                                                          // REMOVE_ANIMATION
        CStreaming::RemoveModel(GetAnimBlockId(CollectKey(&m_nIp)));
        return SCRIPT_CONTINUE;
    case 1271: { // DISPLAY_ONSCREEN_COUNTER_WITH_STRING: in any place, counted from 1
        const uint32_t offset = CollectGlobalOffset(&m_nIp);
        CollectParameters(&m_nIp, 2);
        const CTextKey key = CollectKey(&m_nIp);
        const int slot = ArgIndex(ScriptParams[1].i - 1, NUM_ONSCREEN_COUNTERS, "slot < NUM_ONSCREEN_COUNTERS");
        if(slot >= 0)
            CUserDisplay::OnscnTimer.AddCounter(offset, static_cast<uint16_t>(ScriptParams[0].i), key,
                                                static_cast<uint16_t>(slot));
        return SCRIPT_CONTINUE;
    }
    case 1273: // SET_EXTRA_COLOURS: counted from 1
        CollectParameters(&m_nIp, 2);
        CTimeCycle::StartExtraColour(ScriptParams[0].i - 1, ScriptParams[1].i != 0);
        return SCRIPT_CONTINUE;
    case 1274: // CLEAR_EXTRA_COLOURS
        CollectParameters(&m_nIp, 1);
        CTimeCycle::StopExtraColour(ScriptParams[0].i != 0);
        return SCRIPT_CONTINUE;
    case 1287: // SET_LIFT_CAMERA_EFFECT
        CollectParameters(&m_nIp, 1);
        CSpecialFX::bLiftCam = ScriptParams[0].i != 0;
        return SCRIPT_CONTINUE;
    case 1289: // GET_DISTANCE_BETWEEN_COORDS_2D
        CollectParameters(&m_nIp, 4);
        return Answer(
            CVector2D(ScriptParams[0].f - ScriptParams[2].f, ScriptParams[1].f - ScriptParams[3].f).Magnitude());
    case 1290: // GET_DISTANCE_BETWEEN_COORDS_3D
        CollectParameters(&m_nIp, 6);
        return Answer((CVector(ScriptParams[0].f, ScriptParams[1].f, ScriptParams[2].f) -
                       CVector(ScriptParams[3].f, ScriptParams[4].f, ScriptParams[5].f))
                          .Magnitude());
    case 1241:
    case 1255:
    case 1257:
    case 1258:
    case 1266:
    case 1294: return ProcessObjectCommand(command);
    default: return ReportUnknownCommand(command);
    }
}

eScriptResult CRunningScript::ProcessCommands1300To1399(int32_t command) {
    switch(command) {
    case 1356: return ProcessTextCommand(command);
    case 1301: return SCRIPT_CONTINUE;
    case 1315: // HAS_GLASS_BEEN_SHATTERED_NEARBY
        CollectParameters(&m_nIp, 3);
        return Answer(CGlass::HasGlassBeenShatteredAtCoors(ScriptParams[0].f, ScriptParams[1].f, ScriptParams[2].f));
    case 1361: // SET_PLAYER_HAS_MET_VELMORA
        CollectParameters(&m_nIp, 1);
        CTheScripts::bPlayerHasMetVelmora = ScriptParams[0].i != 0;
        return SCRIPT_CONTINUE;
    case 1362: // SET_RIOT_INTENSITY
        CollectParameters(&m_nIp, 1);
        CTheScripts::RiotIntensity = static_cast<uint8_t>(ScriptParams[0].i);
        return SCRIPT_CONTINUE;
    default: return ReportUnknownCommand(command);
    }
}

eScriptResult CRunningScript::ProcessCommands1400To1499(int32_t command) {
    return command >= 1453 && command <= 1456 ? SCRIPT_CONTINUE : ReportUnknownCommand(command);
}
