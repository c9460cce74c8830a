#pragma once

#include "core/input/Pad.h"

// What was pressed in this frame; the menus listen to the first controller.
inline bool IsNew(int16_t CKeyboardState::*key) { return CPad::NewKeyState.*key && !(CPad::OldKeyState.*key); }
inline bool IsNew(int16_t CControllerState::*button) {
    const CPad &pad = *CPad::GetPad(0);
    return pad.NewState.*button && !(pad.OldState.*button);
}
inline bool IsNew(bool CMouseControllerState::*button) {
    return CPad::NewMouseControllerState.*button && !(CPad::OldMouseControllerState.*button);
}

inline bool IsEnterNew() {
    return IsNew(&CKeyboardState::ENTER) || IsNew(&CKeyboardState::EXTENTER) || IsNew(&CControllerState::Cross);
}
inline bool IsBackNew() { return IsNew(&CKeyboardState::ESC) || IsNew(&CControllerState::Triangle); }
inline bool IsClickOver() { return !CPad::NewMouseControllerState.LMB && CPad::OldMouseControllerState.LMB; }
