/*
 * Keeps a fixed table of open SDL joysticks whose index is the controller number that callers use.
 * gamepadAdded() and gamepadRemoved() fill and clear its slots; the other functions look a slot up
 * by number and pass its handles to SDL. Virtual controllers sit in the same table, so they are
 * read and shaken like hardware. The table has no lock, so its calls belong on one thread.
 */
#include "window/GamepadSdl.h"
#include "window/Gamepad.h"
#include <SDL.h>
#include <algorithm>
#include <array>
#include <cstdio>

namespace platform {

// A slot is free exactly when its joystick is null, which static storage makes true at the start.
// A taken slot owns its handles until gamepadRemoved() closes them.
static struct {
    SDL_Joystick *joystick;
    SDL_GameController *controller; // null when its layout is not known
} pads[MAX_GAMEPADS];

void gamepadAdded(int deviceIndex) {
    const SDL_JoystickID instance = SDL_JoystickGetDeviceInstanceID(deviceIndex);
    // deviceIndex shifts as devices come and go, so the instance id tells whether this one is
    // already entered. It can be announced twice: plugVirtualGamepad() enters its device directly,
    // and SDL reports it as added too.
    if(std::any_of(std::begin(pads), std::end(pads),
                   [&](const auto &pad) { return pad.joystick && SDL_JoystickInstanceID(pad.joystick) == instance; }))
        return;
    // The first free slot gives the lowest free number; with all 16 taken, the newcomer is
    // ignored.
    auto *free = std::find_if(std::begin(pads), std::end(pads), [](const auto &pad) { return !pad.joystick; });
    if(free == std::end(pads))
        return;
    free->joystick = SDL_JoystickOpen(deviceIndex);
    if(!free->joystick) // gone again, or not ours to open
        return;
    // Null here is no failure: the slot stays taken and offers raw buttons only.
    free->controller = SDL_IsGameController(deviceIndex) ? SDL_GameControllerOpen(deviceIndex) : nullptr;
}

void gamepadRemoved(int32_t instance) {
    for(auto &pad : pads) {
        if(!pad.joystick || SDL_JoystickInstanceID(pad.joystick) != instance)
            continue;
        // SDL accepts null here. The controller holds its own reference to the joystick, so both
        // need closing.
        SDL_GameControllerClose(pad.controller);
        SDL_JoystickClose(pad.joystick);
        pad = {};
    }
}

// Looking for controllers takes a moment, so not before somebody asks. Those that are there come as events.
static bool isOpen() {
    // Runs once, at the first call; a failure is remembered too and not tried again.
    static const bool opened = SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) == 0;
    return opened;
}

// The index is the GamepadButton and the entry its SDL counterpart, so the order must follow that
// enum up to PAD_LEFT.
static const SDL_GameControllerButton buttons[] = {
    SDL_CONTROLLER_BUTTON_A,
    SDL_CONTROLLER_BUTTON_B,
    SDL_CONTROLLER_BUTTON_X,
    SDL_CONTROLLER_BUTTON_Y,
    SDL_CONTROLLER_BUTTON_LEFTSHOULDER,
    SDL_CONTROLLER_BUTTON_RIGHTSHOULDER,
    SDL_CONTROLLER_BUTTON_BACK,
    SDL_CONTROLLER_BUTTON_START,
    SDL_CONTROLLER_BUTTON_GUIDE,
    SDL_CONTROLLER_BUTTON_LEFTSTICK,
    SDL_CONTROLLER_BUTTON_RIGHTSTICK,
    SDL_CONTROLLER_BUTTON_DPAD_UP,
    SDL_CONTROLLER_BUTTON_DPAD_RIGHT,
    SDL_CONTROLLER_BUTTON_DPAD_DOWN,
    SDL_CONTROLLER_BUTTON_DPAD_LEFT,
};
// SDL reports triggers as axes, so the table has to end just before them.
static_assert(std::size(buttons) == PAD_LEFT_TRIGGER);

bool gamepadState(int number, GamepadState &outState) {
    if(!isOpen() || number < 0 || number >= MAX_GAMEPADS || !pads[number].joystick)
        return false;

    const auto &pad = pads[number];
    // Clearing first leaves sticks, triggers and named buttons at 0 when the layout is unknown and
    // the function returns early.
    outState = {};
    const char *name = SDL_JoystickName(pad.joystick);
    snprintf(outState.name, sizeof outState.name, "%s", name ? name : "");
    outState.recognised = pad.controller != nullptr;
    outState.numRawButtons = std::clamp(SDL_JoystickNumButtons(pad.joystick), 0, MAX_RAW_BUTTONS);
    for(int i = 0; i < outState.numRawButtons; i++)
        outState.rawButtons[i] = SDL_JoystickGetButton(pad.joystick, i);
    if(!pad.controller)
        return true;

    for(size_t i = 0; i < std::size(buttons); i++)
        outState.buttons[i] = SDL_GameControllerGetButton(pad.controller, buttons[i]);
    const auto axis = [&](SDL_GameControllerAxis which) {
        // SDL axes run from -32768 to 32767, so the lowest value would give slightly less than -1
        // without the limit.
        return std::max(float(SDL_GameControllerGetAxis(pad.controller, which)) / 32767.0f, -1.0f);
    };
    outState.leftX = axis(SDL_CONTROLLER_AXIS_LEFTX);
    outState.leftY = axis(SDL_CONTROLLER_AXIS_LEFTY);
    outState.rightX = axis(SDL_CONTROLLER_AXIS_RIGHTX);
    outState.rightY = axis(SDL_CONTROLLER_AXIS_RIGHTY);
    outState.leftTrigger = axis(SDL_CONTROLLER_AXIS_TRIGGERLEFT);
    outState.rightTrigger = axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT);
    // A raw value of 16384 gives 0.50002 and counts as held, 16383 gives 0.49998 and does not.
    outState.buttons[PAD_LEFT_TRIGGER] = outState.leftTrigger >= 0.5f;
    outState.buttons[PAD_RIGHT_TRIGGER] = outState.rightTrigger >= 0.5f;
    return true;
}

void shakeGamepad(int number, float strength, double seconds) {
    if(number < 0 || number >= MAX_GAMEPADS || !pads[number].joystick)
        return;
    const uint16_t power = uint16_t(std::clamp(strength, 0.0f, 1.0f) * 65535.0f);
    // SDL wants milliseconds: 0.25 seconds become 250, and anything above a minute is cut to
    // 60000. Both motors get the same power.
    SDL_JoystickRumble(pads[number].joystick, power, power, uint32_t(std::clamp(seconds, 0.0, 60.0) * 1000.0));
}

// ---------------------------------------------------------------- without hardware

int plugVirtualGamepad() {
    SDL_VirtualJoystickDesc desc = {};
    desc.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
    desc.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
    desc.naxes = SDL_CONTROLLER_AXIS_MAX;
    desc.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
    desc.name = "virtual controller";
    const int device = isOpen() ? SDL_JoystickAttachVirtualEx(&desc) : -1;
    if(device < 0)
        return -1;
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1"); // nobody looks at the window
    // Entered at once instead of waiting for SDL's event, so that the number is known on return.
    gamepadAdded(device);
    const SDL_JoystickID instance = SDL_JoystickGetDeviceInstanceID(device);
    for(int i = 0; i < MAX_GAMEPADS; i++)
        if(pads[i].joystick && SDL_JoystickInstanceID(pads[i].joystick) == instance) {
            moveVirtualGamepad(i, {}); // the first values count as its rest
            return i;
        }
    return -1;
}

void moveVirtualGamepad(int number, const GamepadState &state) {
    if(number < 0 || number >= MAX_GAMEPADS || !pads[number].joystick)
        return;
    SDL_Joystick *const joystick = pads[number].joystick;
    // The SDL button value doubles as the raw button number, which fits because the device was
    // made with SDL_CONTROLLER_BUTTON_MAX buttons.
    for(size_t i = 0; i < std::size(buttons); i++)
        SDL_JoystickSetVirtualButton(joystick, buttons[i], state.buttons[i]);
    const auto move = [joystick](SDL_GameControllerAxis axis, float value) {
        SDL_JoystickSetVirtualAxis(joystick, axis, int16_t(std::clamp(value, -1.0f, 1.0f) * 32767.0f));
    };
    move(SDL_CONTROLLER_AXIS_LEFTX, state.leftX);
    move(SDL_CONTROLLER_AXIS_LEFTY, state.leftY);
    move(SDL_CONTROLLER_AXIS_RIGHTX, state.rightX);
    move(SDL_CONTROLLER_AXIS_RIGHTY, state.rightY);
    // Triggers have no SDL button, so a held one is sent as a full pull, even if the state leaves
    // the axis at 0.
    move(SDL_CONTROLLER_AXIS_TRIGGERLEFT, state.buttons[PAD_LEFT_TRIGGER] ? 1.0f : state.leftTrigger);
    move(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, state.buttons[PAD_RIGHT_TRIGGER] ? 1.0f : state.rightTrigger);
    // SDL only stores virtual values until an update; without this the next read would still see
    // the old ones.
    SDL_JoystickUpdate();
}

void unplugVirtualGamepad(int number) {
    if(number < 0 || number >= MAX_GAMEPADS || !pads[number].joystick)
        return;
    // Read before the slot is cleared, since both the search and gamepadRemoved() need it.
    const SDL_JoystickID instance = SDL_JoystickInstanceID(pads[number].joystick);
    for(int device = 0; device < SDL_NumJoysticks(); device++)
        if(SDL_JoystickGetDeviceInstanceID(device) == instance) {
            SDL_JoystickDetachVirtual(device);
            break;
        }
    // Frees the number right away; a later removal report for this instance finds no slot and
    // changes nothing.
    gamepadRemoved(instance);
}

} // namespace platform
