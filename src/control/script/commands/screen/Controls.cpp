// The player's pads.
#include "control/script/Command.h"
#include "core/input/NewButtons.h"

#include <algorithm>

COMMAND(bool, IS_BUTTON_PRESSED, CRunningScript &script, int pad, int button) {
    return script.GetPadState(static_cast<uint16_t>(pad), static_cast<uint16_t>(button)) != 0;
}

COMMAND(bool, IS_SKIP_BUTTON_NEW) { return IsSkipNew(); }

COMMAND(Ints<4>, GET_PAD_STICK_STATE, Index<NUM_PADS> pad) {
    const CControllerState &state = CPad::GetPad(pad)->NewState;
    return { state.LeftStickX, state.LeftStickY, state.RightStickX, state.RightStickY };
}

COMMAND(bool, IS_PAD_AFFECTED_BY_CONTROLLER) { return CPad::IsAffectedByController; }
COMMAND(int32_t, GET_PAD_CONTROLLER_MODE) { return CPad::IsAffectedByController ? CPad::GetPad(0)->Mode : 0; }
COMMAND(void, SET_PAD_SCRIPT_FLAG, Index<NUM_PADS> pad, bool isControlled) {
    CPad::GetPad(pad)->bScriptControlled = isControlled;
}

// So many thirtieths of a second late.
COMMAND(void, SET_PAD_DRUNK_STEERING, CRunningScript &script, Index<NUM_PADS> pad, int delay) {
    if(delay < 0 || delay >= DRUNK_BUFFER_SIZE)
        script.Report("ScriptParams[1] < CPad::DRUNK_STEERING_BUFFER_SIZE");
    CPad::GetPad(pad)->DrunkDrivingBufferUsed = std::clamp(delay, 0, DRUNK_BUFFER_SIZE - 1);
}
