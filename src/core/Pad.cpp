#include "core/Pad.h"

#include "animation/CutsceneMgr.h"
#include "core/Debug.h"
#include "core/Frontend.h"
#include "core/Game.h"
#include "core/Timer.h"
#include "skel/KeyCodes.h"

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

int16_t *CKeyboardState::Find(int code) {
    if(code >= 0 && code < 255)
        return &VK_KEYS[code];
    if(code >= rsF1 && code <= rsF12)
        return &F[code - rsF1];
    switch(code) {
    case rsESC: return &ESC;
    case rsINS: return &INS;
    case rsDEL: return &DEL;
    case rsHOME: return &HOME;
    case rsEND: return &END;
    case rsPGUP: return &PGUP;
    case rsPGDN: return &PGDN;
    case rsUP: return &UP;
    case rsDOWN: return &DOWN;
    case rsLEFT: return &LEFT;
    case rsRIGHT: return &RIGHT;
    case rsDIVIDE: return &DIV;
    case rsTIMES: return &MUL;
    case rsPLUS: return &ADD;
    case rsMINUS: return &SUB;
    case rsPADDEL: return &DECIMAL;
    case rsPADEND: return &NUM1;
    case rsPADDOWN: return &NUM2;
    case rsPADPGDN: return &NUM3;
    case rsPADLEFT: return &NUM4;
    case rsPAD5: return &NUM5;
    case rsNUMLOCK: return &NUMLOCK;
    case rsPADRIGHT: return &NUM6;
    case rsPADHOME: return &NUM7;
    case rsPADUP: return &NUM8;
    case rsPADPGUP: return &NUM9;
    case rsPADINS: return &NUM0;
    case rsPADENTER: return &ENTER;
    case rsSCROLL: return &SCROLLLOCK;
    case rsPAUSE: return &PAUSE;
    case rsBACKSP: return &BACKSP;
    case rsTAB: return &TAB;
    case rsCAPSLK: return &CAPSLOCK;
    case rsENTER: return &EXTENTER;
    case rsLSHIFT: return &LSHIFT;
    case rsRSHIFT: return &RSHIFT;
    case rsSHIFT: return &SHIFT;
    case rsLCTRL: return &LCTRL;
    case rsRCTRL: return &RCTRL;
    case rsLALT: return &LALT;
    case rsRALT: return &RALT;
    case rsLWIN: return &LWIN;
    case rsRWIN: return &RWIN;
    case rsAPPS: return &APPS;
    default: return nullptr;
    }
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
