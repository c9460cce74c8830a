#include "core/Pad.h"

#include "animation/CutsceneMgr.h"
#include "core/Debug.h"
#include "core/Frontend.h"
#include "core/Game.h"
#include "core/Timer.h"

#include <cstring>

CPad Pads[NUM_PADS];
CMousePointerStateHelper MousePointerStateHelper;

CKeyboardState CPad::OldKeyState, CPad::NewKeyState, CPad::TempKeyState;
CMouseControllerState CPad::OldMouseControllerState, CPad::NewMouseControllerState, CPad::PCTempMouseControllerState;
bool CPad::IsAffectedByController;
bool CPad::bDisplayNoControllerMessage;
bool CPad::bObsoleteControllerMessage;
bool CPad::bOldDisplayNoControllerMessage;
bool CPad::m_bMapPadOneToPadTwo;
bool CPad::m_bDebugCamPCOn;
bool CPad::bHasPlayerCheated;
int8_t CPad::bInvertLook4Pad;

bool CControllerState::CheckForInput() const {
    CControllerState buttons = *this;
    buttons.NetworkTalk = 0;
    const CControllerState none = {};
    return memcmp(&buttons, &none, sizeof(none)) != 0;
}

CMouseControllerState CMousePointerStateHelper::GetMouseSetUp() const {
    return { true, true, true, true, true, false, false, 0.0f, 0.0f };
}

CPad *CPad::GetPad(int pad) { return KX7_CHECK(pad >= 0 && pad < NUM_PADS) ? &Pads[pad] : &Pads[0]; }

void CPad::Initialise() {
    for(CPad &pad : Pads) {
        pad = CPad();
        pad.Clear(true);
    }
    bDisplayNoControllerMessage = bObsoleteControllerMessage = bOldDisplayNoControllerMessage = false;
    m_bMapPadOneToPadTwo = m_bDebugCamPCOn = false;
}

void CPad::Clear(bool enableControls) {
    const int16_t mode = Mode;
    const uint16_t disabled = DisablePlayerControls;
    *this = CPad();
    Mode = mode;
    DisablePlayerControls = enableControls ? static_cast<uint16_t>(PLAYERCONTROL_ENABLED) : disabled;
    memset(CheatString, ' ', sizeof(CheatString));
    LastTimeTouched = CTimer::m_snTimeInMilliseconds;
    ClearKeyBoardHistory();
    ClearMouseHistory();
}

void CPad::ClearMouseHistory() {
    OldMouseControllerState.Clear();
    NewMouseControllerState.Clear();
    PCTempMouseControllerState.Clear();
}

void CPad::ClearKeyBoardHistory() {
    OldKeyState.Clear();
    NewKeyState.Clear();
    TempKeyState.Clear();
}

uint32_t CPad::InputHowLongAgo() const { return CTimer::m_snTimeInMilliseconds - LastTimeTouched; }

void CPad::StartShake(int16_t duration, uint8_t frequency) {
    if(!FrontEndMenuManager.m_PrefsVibration || CCutsceneMgr::ms_running || CGame::playingIntro)
        return;
    if(frequency == 0) {
        ShakeDur = 0;
        ShakeFreq = 0;
    } else if(duration > ShakeDur) {
        ShakeDur = duration;
        ShakeFreq = frequency;
    }
}

void CPad::StopShaking(int16_t) {
    ShakeDur = 0;
    ShakeFreq = 0;
}

void CPad::StopPadsShaking() { GetPad(0)->StopShaking(0); }
