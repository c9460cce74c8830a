#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/input/ControllerConfig.h"
#include "core/input/Pad.h"
#include "core/menu/MenuState.h"
#include "core/menu/Settings.h"
#include "skel/InputScript.h"
#include "skel/KeyCodes.h"
#include "skel/PlatformShell.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstring>

// Game controllers, from what the platform reports to what the pads read once a frame. Controller 0 moves pad 0, which
// plays, and controller 1 pad 1, which serves debugging.

using namespace platform;
static_assert(MAX_GAMEPAD_BUTTONS == NUM_PAD_BUTTONS && MAX_JOY_BUTTONS == MAX_RAW_BUTTONS);

// Sticks never rest exactly in the middle, and whatever moves would take the keys their turn.
static const float IDLE = 0.2f; // of the way

static void moveStick(float x, float y, int16_t &outX, int16_t &outY) {
    const float distance = std::hypot(x, y);
    if(distance <= IDLE)
        return;
    const float scale = (std::min(distance, 1.0f) - IDLE) / (1.0f - IDLE) / distance;
    outX = static_cast<int16_t>(std::min(x * scale * 128.0f, 127.0f));
    outY = static_cast<int16_t>(std::min(y * scale * 128.0f, 127.0f));
}

// The player's is the one that he showed last, wherever it is plugged in now; else the first.
static int playersController;

static void findPlayersController() {
    GamepadState state = {};
    const auto isChosen = [&state](int number) {
        return psGetGamepadState(number, state) && strcmp(state.name, gSelectedJoystickName) == 0;
    };
    if(isChosen(playersController))
        return;
    playersController = MAX_GAMEPADS - 1;
    while(playersController > 0 && !isChosen(playersController))
        playersController--;
}

static int findController(int32_t pad) { return pad == 0 ? playersController : pad == playersController ? 0 : pad; }

bool psDetectController(char *outName, int size, int32_t &outNumButtons) {
    for(int i = 0; i < MAX_GAMEPADS; i++) {
        GamepadState state = {};
        const auto isPressed = [](uint8_t button) { return button != 0; };
        if(!psGetGamepadState(i, state) || (std::none_of(state.buttons, std::end(state.buttons), isPressed) &&
                                            std::none_of(state.rawButtons, std::end(state.rawButtons), isPressed)))
            continue;
        playersController = i;
        snprintf(gSelectedJoystickName, sizeof(gSelectedJoystickName), "%s", state.name);
        snprintf(outName, static_cast<size_t>(size), "%s", state.name);
        outNumButtons = state.recognised ? NUM_JOY_BUTTONS : state.numRawButtons;
        return true;
    }
    return false;
}

static void keepSnapshot(int number, const GamepadState &state) {
    CControllerConfigManager &controls = ControlsManager;
    CJoyState now = {};
    now.id = number;
    now.isGamepad = state.recognised;
    now.numButtons = state.recognised ? NUM_JOY_BUTTONS : state.numRawButtons;
    std::copy_n(state.rawButtons, MAX_RAW_BUTTONS, now.rawButtons);
    std::copy_n(state.buttons, NUM_PAD_BUTTONS, now.gamepadButtons);
    controls.m_OldState = controls.m_bFirstCapture ? now : controls.m_NewState;
    controls.m_NewState = now;
    controls.m_bFirstCapture = false;
}

static const int FIRST_DPAD_BUTTON = 13;

// In play a button does what is bound to it. The direction pad also keeps its own meaning where nothing is.
static void pressButtons(int32_t pad) {
    ControlsManager.UpdateJoyButtonState(pad);
    CControllerState &state = CPad::GetPad(pad)->PCTempJoyState;
    for(int i = 0; i < NUM_JOY_BUTTONS; i++) {
        if(!ControlsManager.m_aJoyButtons[i])
            continue;
        const CControllerState before = state;
        if(!MenuState.m_bMenuActive)
            ControlsManager.AffectControllerStateOn_ButtonDown(i + 1, JOYSTICK);
        const bool didNothing = memcmp(&before, &state, sizeof(state)) == 0;
        if(MenuState.m_bMenuActive || (didNothing && i + 1 >= FIRST_DPAD_BUTTON))
            CControllerConfigManager::UpdateJoyInConfigMenus_ButtonDown(i + 1, pad);
    }
}

static void shake(int32_t number, CPad &pad) {
    static uint32_t lastTime[NUM_PADS];
    static uint8_t lastStrength[NUM_PADS];
    const uint32_t now = CTimer::m_snTimeInMillisecondsPauseMode;
    const uint32_t passed = now - lastTime[number];
    lastTime[number] = now;
    const uint8_t strength = pad.ShakeDur > 0 ? pad.ShakeFreq : 0;
    if(strength || lastStrength[number])
        shakeGamepad(findController(number), strength / 255.0f, pad.ShakeDur / 1000.0);
    lastStrength[number] = strength;
    pad.ShakeDur = static_cast<int16_t>(std::max<int64_t>(int64_t(pad.ShakeDur) - passed, 0));
}

static void showProblem(bool isGone, bool isUseless) {
    CPad::bDisplayNoControllerMessage = isGone;
    CPad::bObsoleteControllerMessage = isUseless;
    if(!MenuState.m_bMenuActive) // which pauses by itself
        isGone || isUseless ? CTimer::StartUserPause() : CTimer::EndUserPause();
}

// Who plays with a controller can do nothing without it: the game waits until it is back, or until any key or mouse
// button says that he goes on with those.
static void waitForController(const GamepadState *now, bool wasConnected) {
    const int FEWEST_BUTTONS = 4;
    const bool isPlaying = !MenuState.m_bMenuActive && !MenuState.m_bGameNotLoaded;
    const bool isGone = !now && wasConnected && CPad::IsAffectedByController;
    const bool isUseless = now && !wasConnected && !now->recognised && now->numRawButtons < FEWEST_BUTTONS;
    if(isPlaying && (isGone || isUseless))
        return showProblem(isGone, isUseless);
    int32_t key;
    CPad::EditCodesForControls(&key, 1);
    const bool isBack = CPad::bDisplayNoControllerMessage && now;
    const bool isAnswered = key != rsNULL || CPad::NewMouseControllerState.LMB || CPad::NewMouseControllerState.RMB;
    if((CPad::bDisplayNoControllerMessage || CPad::bObsoleteControllerMessage) && (isBack || isAnswered))
        showProblem(false, false);
}

void CapturePad(int32_t number) {
    static bool wasConnected[NUM_PADS];
    CPad &pad = *CPad::GetPad(number);
    if(number == 0)
        findPlayersController();
    GamepadState state = {};
    bool isConnected = psGetGamepadState(findController(number), state);
    if(isConnected != wasConnected[number])
        kx7_debug("[DBG]: game controller %d: %s\n", number, isConnected ? state.name : "gone");
    if(isConnected && !wasConnected[number] && number == 0)
        ControlsManager.InitDefaultControlConfigJoyPad(state.recognised ? NUM_JOY_BUTTONS : state.numRawButtons);
    if(number == 0)
        waitForController(isConnected ? &state : nullptr, wasConnected[number]);
    wasConnected[number] = isConnected;
    pad.PCTempJoyState.Clear();
    if(number == 0)
        keepSnapshot(number, state);
    shake(number, pad);
    if(CPad::m_bMapPadOneToPadTwo) { // the only controller does the work of the second
        if(number == 0)
            return;
        isConnected = isConnected || psGetGamepadState(playersController, state);
    }
    if(!isConnected)
        return;

    moveStick(state.leftX, state.leftY, pad.PCTempJoyState.LeftStickX, pad.PCTempJoyState.LeftStickY);
    moveStick(state.rightX, state.rightY, pad.PCTempJoyState.RightStickX, pad.PCTempJoyState.RightStickY);
    if(number == 0)
        pressButtons(number);
    else
        for(int id = 0; id < NUM_PAD_BUTTONS; id++)
            if(state.buttons[id])
                CControllerConfigManager::UpdateJoyInConfigMenus_ButtonDown(
                    CControllerConfigManager::MapIdToButtonId(id), number);
}
