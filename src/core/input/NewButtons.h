#pragma once

#include "core/input/Pad.h"

#include <initializer_list>

// What was pressed in this frame, for whatever asks keys and buttons by themselves; the first controller counts.
inline bool IsNew(int16_t CKeyboardState::*key) { return CPad::NewKeyState.*key && !(CPad::OldKeyState.*key); }
inline bool IsNew(int16_t CControllerState::*button) {
    const CPad &pad = *CPad::GetPad(0);
    return pad.NewState.*button && !(pad.OldState.*button);
}
// Keys press some of its buttons, too.
inline bool IsNewOnController(int16_t CControllerState::*button) {
    return CPad::IsAffectedByController && IsNew(button);
}
inline bool IsNew(bool CMouseControllerState::*button) {
    return CPad::NewMouseControllerState.*button && !(CPad::OldMouseControllerState.*button);
}

inline bool IsEnterHeld() {
    return CPad::NewKeyState.ENTER || CPad::NewKeyState.EXTENTER || CPad::GetPad(0)->NewState.Cross;
}
inline bool IsEnterNew() {
    return IsNew(&CKeyboardState::ENTER) || IsNew(&CKeyboardState::EXTENTER) || IsNew(&CControllerState::Cross);
}
inline bool IsBackNew() { return IsNew(&CKeyboardState::ESC) || IsNew(&CControllerState::Triangle); }
inline bool IsClickOver() { return !CPad::NewMouseControllerState.LMB && CPad::OldMouseControllerState.LMB; }

// The keys that everybody tries, any click, and whatever is bound to one of the four buttons on the right: they end
// films, talk and the credits.
inline bool IsSkipNew() {
    using Pad = CControllerState;
    const bool isSpaceNew = CPad::NewKeyState.VK_KEYS[' '] && !CPad::OldKeyState.VK_KEYS[' '];
    for(const auto button : { &Pad::Start, &Pad::Cross, &Pad::Circle, &Pad::Square, &Pad::Triangle })
        if(IsNew(button))
            return true;
    return IsEnterNew() || isSpaceNew || IsNew(&CKeyboardState::ESC) || IsNew(&CMouseControllerState::LMB);
}
