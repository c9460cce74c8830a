#include "CommandStage.h"
#include "audio/RzAudio.h"
#include "control/script/Script.h"
#include "core/camera/ZoomDistances.h"
#include "core/debug/CallRecord.h"
#include "core/game/GameInfo.h"
#include "core/game/LoadingScreen.h"
#include "core/player/User.h"
#include "renderer/effects/SpecialFX.h"
#include "renderer/hud/Credits.h"
#include "renderer/hud/Hud.h"
#include "renderer/hud/Radar.h"
#include "renderer/hud/Sprite2d.h"
#include "renderer/sky/TimeCycle.h"
#include "rw/TxdStore.h"
#include "text/Messages.h"
#include "text/Text.h"

static const CMessage &Brief() { return CMessages::BriefMessages[0]; }
static const CIntroTextLine &Line() { return CTheScripts::IntroTextLines[0]; }
static const sRadarTrace &BlipIn(char variable) {
    return CRadar::ms_RadarTrace[std::max(CRadar::GetActualBlipArrayIndex(Int(variable)), 0)];
}

// The picture that is loaded now; without a name none is loaded anew.
static bool IsSplash(const char *name) {
    const CSprite2d *splash = LoadSplash(nullptr);
    return splash->m_pTexture && strcasecmp(splash->m_pTexture->name, name) == 0;
}

static const CommandTable screen(
    {
        // --- messages
        DOES("PRINT_WITH_2_NUMBERS_NOW M_PASS 3 4 5000 1", Brief().m_numbers.n[1] == 4),
        DOES("CLEAR_THIS_PRINT M_PASS", !Brief().m_pText),
        DOES("PRINT_WITH_3_NUMBERS M_PASS 3 4 5 5000 1", Brief().m_numbers.n[2] == 5),
        DOES("CLEAR_SMALL_MESSAGES\nPRINT_WITH_4_NUMBERS M_PASS 3 4 5 6 5000 1", Brief().m_numbers.n[3] == 6),
        DOES("CLEAR_SMALL_MESSAGES\nPRINT_WITH_6_NUMBERS M_PASS 3 4 5 6 7 8 5000 1", Brief().m_numbers.n[5] == 8),
        DOES("PRINT_STRING_IN_STRING_NOW M_PASS M_FAIL 5000 1", Brief().m_pString),
        DOES("CLEAR_SMALL_MESSAGES", !Brief().m_pText),
        DOES("PRINT_WITH_2_NUMBERS_BIG M_PASS 3 4 5000 1", CMessages::BIGMessages[0][0].m_numbers.n[1] == 4),
        DOES("CLEAR_THIS_BIG_PRINT M_PASS", !CMessages::BIGMessages[0][0].m_pText),
        DOES("PRINT_HELP HELLO", CHud::m_HelpMessage[0] && !CHud::m_HelpMessageDisplayForever),
        DOES("PRINT_HELP_FOREVER M_FAIL", CHud::m_HelpMessageDisplayForever),
        DOES("CLEAR_HELP", !CHud::m_HelpMessage[0]),
        DOES("FLASH_HUD_OBJECT 8", CHud::m_ItemToFlash == HUD_ITEM_RADAR),
        DOES("FLASH_HUD_OBJECT -1", CHud::m_ItemToFlash == HUD_ITEM_NONE),
        DOES("PRINT_WITH_2_NUMBERS_NOW M_PASS 3 4 5000 1\nLOAD_MISSION_TEXT duchess",
             [] {
                 char name[CTextKey::LENGTH + 1];
                 TheText.GetNameOfLoadedMissionText(name);
                 return CTextKey(name).EqualsIgnoringCase("DUCHESS") &&
                        !Brief().m_pText; // it might point at freed text
             }()),
        DOES("DISPLAY_ONSCREEN_TIMER_WITH_STRING $a 1 M_FAIL", CUserDisplay::OnscnTimer.m_sClock.m_nTimerOffset != 0),
        DOES("CLEAR_ONSCREEN_TIMER $a\nDISPLAY_ONSCREEN_COUNTER_WITH_STRING $b 0 M_FAIL",
             CUserDisplay::OnscnTimer.m_sCounters[0].m_nCounterOffset != 0),
        DOES("CLEAR_ONSCREEN_COUNTER $b\nDISPLAY_ONSCREEN_COUNTER_WITH_STRING_1271 $c 0 2 M_FAIL",
             CUserDisplay::OnscnTimer.m_sCounters[1].m_nCounterOffset != 0),

        // --- lines and pictures that scripts draw
        DOES("SET_TEXT_COMMANDS_MODE 1", CTheScripts::UseTextCommands == 2),
        DOES("SET_TEXT_SCALE 2.0 3.0\nSET_TEXT_COLOUR 1 2 3 4\nSET_TEXT_JUSTIFY 1\nSET_TEXT_CENTRE 1\n"
             "SET_TEXT_WRAPX 99.0\nSET_TEXT_BACKGROUND 1\nSET_TEXT_PROPORTIONAL 0\nSET_TEXT_RIGHT_JUSTIFY 1\n"
             "DISPLAY_TEXT 10.0 20.0 M_FAIL",
             Line().m_fScaleY == 3.0f && Line().m_sColor.b == 3 && Line().m_bJustify && Line().m_bCentered &&
                 Line().m_fWrapX == 99.0f && Line().m_bBackground && !Line().m_bTextProportional &&
                 Line().m_bRightJustify && Line().m_fAtY == 20.0f && Line().m_Text[0]),
        DOES("DISPLAY_TEXT_WITH_NUMBER 1.0 2.0 M_PASS 5\nDISPLAY_TEXT_WITH_TWO_NUMBERS 1.0 2.0 M_PASS 5 6",
             CTheScripts::NumberOfIntroTextLinesThisFrame == 2),
        DOES("LOAD_TEXTURE_DICTIONARY hud\nLOAD_SPRITE 0 FIST\nSET_SPRITES_DRAW_BEFORE_FADE 1\n"
             "DRAW_SPRITE 1 1.0 2.0 3.0 4.0 5 6 7 8\nDRAW_RECT 1.0 2.0 3.0 4.0 5 6 7 8",
             CTheScripts::ScriptSprites[0]
                         .m_pTexture &&CTheScripts::IntroRectangles[0]
                         .m_bBeforeFade &&CTheScripts::IntroRectangles[0]
                         .m_nTextureId == 0 &&
                 CTheScripts::IntroRectangles[1].m_nTextureId == -1),
        DOES("REMOVE_TEXTURE_DICTIONARY", !CTheScripts::ScriptSprites[0].m_pTexture),
        DOES("LOAD_SPLASH_SCREEN LOADSC3", IsSplash("loadsc3")),
        DOES("START_CREDITS", CCredits::bCreditsGoing),
        DOES("STOP_CREDITS", !CCredits::bCreditsGoing),

        // --- the radar
        DOES("ADD_SPRITE_BLIP_FOR_COORD_KIND5 X Y Z 4 $a",
             BlipIn('a').m_eBlipType == BLIP_CONTACT_POINT && BlipIn('a').m_eRadarSprite == 4),
        DOES("ADD_SPRITE_BLIP_FOR_COORD_KIND4 X Y Z 5 $a",
             BlipIn('a').m_eBlipType == BLIP_COORD && BlipIn('a').m_eRadarSprite == 5),
        DOES("ADD_SHORT_RANGE_SPRITE_BLIP X Y Z 6 $a", BlipIn('a').m_bShortRange &&BlipIn('a').m_eRadarSprite == 6),
        DOES("ADD_SHORT_RANGE_SPRITE_BLIP_2 X Y Z 7 $a", BlipIn('a').m_bShortRange &&BlipIn('a').m_eRadarSprite == 7),

        // --- the camera
        DOES("SWITCH_WIDESCREEN 1", TheCamera.m_bWideScreenOn),
        DOES("SWITCH_WIDESCREEN 0", TheCamera.m_bWantsWideScreenOff),
        DOES("SET_CAMERA_BEHIND_PLAYER", TheCamera.m_bCamDirectlyBehind),
        DOES("SET_CAMERA_IN_FRONT_OF_PLAYER", TheCamera.m_bCamDirectlyInFront),
        DOES("SET_CAMERA_MUSIC_FADE_FLAG 0", TheCamera.m_bNoMusicFadeWithScreenFade),
        DOES("SET_CAMERA_MUSIC_FADE_FLAG 1", !TheCamera.m_bNoMusicFadeWithScreenFade),
        DOES("SET_NEAR_CLIP 0.7", TheCamera.m_bNearClipScript &&TheCamera.m_fNearClipScript == 0.7f),
        DOES("SET_CAMERA_INTERPOLATION 40.0 1000", TheCamera.m_fScriptPercentageInterToCatchUp > 0.0f),
        DOES("GET_CAMERA_POSITION $a $b $c\nGET_CAMERA_POINT_AHEAD $d $e $f",
             Float('a') == TheCamera.GetActiveCam().Source.x &&
                 IsNear(Float('e') - Float('b'), TheCamera.GetActiveCam().Front.y)),
        DOES_AFTER(TheCamera.GetActiveCam().Mode = MODE_FOLLOW_PED, "SET_CAMERA_ZOOM 2",
                   TheCamera.m_bUseScriptZoomValuePed &&TheCamera.m_fPedZoomValueScript == pedZoomDistances[2]),
        DOES("SET_FIXED_CAMERA_POSITION X Y 20.0 0.0 0.0 0.0\nPOINT_CAMERA_AT_POINT X 0.0 9.0 1\n"
             "RESTORE_CAMERA_JUMPCUT",
             TheCamera.m_bRestoreByJumpCut &&TheCamera.m_nTypeOfSwitch == JUMP_CUT),
        DOES("SET_VIDEO_CAMERA_EFFECT 1\nSET_LIFT_CAMERA_EFFECT 1", CSpecialFX::bVideoCam &&CSpecialFX::bLiftCam),
        DOES("SET_VIDEO_CAMERA_EFFECT 0\nSET_LIFT_CAMERA_EFFECT 0", !CSpecialFX::bVideoCam && !CSpecialFX::bLiftCam),
        DOES("SET_EXTRA_COLOURS 1 0", CTimeCycle::m_bExtraColourOn),
        DOES("CLEAR_EXTRA_COLOURS 0", !CTimeCycle::m_bExtraColourOn),

        // --- sound
        DOES("LOAD_MISSION_AUDIO 1 NONE\nHAS_MISSION_AUDIO_LOADED 1\nGOTO_IF_FALSE end\n"
             "SET_MISSION_AUDIO_POSITION 1 X Y Z\nPLAY_MISSION_AUDIO 1\nSET_GLOBAL_INT $a 1",
             Int('a') == 1 && AudioCalls.Count("cRzAudio::PlayLoadedMissionAudio") == 1),
        DOES("CLEAR_MISSION_AUDIO 1\nHAS_MISSION_AUDIO_FINISHED 1\nGOTO_IF_FALSE end\nSET_GLOBAL_INT $a 1",
             Int('a') == 1),
        DOES("PLAY_FRONTEND_TRACK 1", AudioCalls.Count("cRzAudio::PlayFrontEndTrack") == 1),
        DOES("PRELOAD_END_OF_GAME_AUDIO\nPLAY_CUTSCENE_MUSIC",
             AudioCalls.Count("cRzAudio::PreloadCutSceneMusic", 66) == 1),
        DOES("STOP_CUTSCENE_MUSIC", RzAudio.GetMusicMode() == MUSICMODE_GAME),
        DOES("SET_RADIO_CHANNEL 3 -1", AudioCalls.Count("cRzAudio::SetRadioChannel", 3) == 1),
        DOES("PLAY_SUSPECT_LAST_SEEN X Y Z", AudioCalls.Count("cRzAudio::PlaySuspectLastSeen") == 1),
        DOES("SHUT_PLAYER_UP $player 1", AudioCalls.Count("cRzAudio::ShutUpPlayerTalking") == 1),
        DOES("SET_PLAYER_MOOD $player 2 1000", AudioCalls.Count("cRzAudio::SetPlayersMood") == 1),
    },
    {
        ASKS("not ARE_CREDITS_FINISHED", CCredits::bCreditsGoing = true),
        ASKS("ARE_CREDITS_FINISHED", CCredits::bCreditsGoing = false),
        ASKS("IS_SKIP_BUTTON_NEW", CPad::NewKeyState.ENTER = 1),
        ASKS("not IS_SKIP_BUTTON_NEW", CPad::NewKeyState.ENTER = 0),
        ASKS("IS_FRENCH_GAME", CGameInfo::frenchGame = true),
        ASKS("not IS_FRENCH_GAME", CGameInfo::frenchGame = false),
        ASKS("IS_GERMAN_GAME", CGameInfo::germanGame = true),
        ASKS("not IS_GERMAN_GAME", CGameInfo::germanGame = false),
    });

TEST_F(CommandStage, ScreenShowsWhatCommandsSay) { Check(screen); }
