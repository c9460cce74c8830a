/*
 * Turns SDL's events into the program's own and passes them to two handlers, one for input and one
 * for windows. pollEvents() drives it: each SDL event goes through handle() to the function for
 * its kind, which fills in an InputEvent or picks a WindowEvent and calls the handler on the spot.
 * Window events that the program queues itself wait in pendingEvents and go out at the end of the
 * same or the next poll. Handlers and queue are plain globals without a lock, so all of this
 * belongs on one thread. Without a handler, events are dropped.
 */
#include "window/Events.h"
#include "window/GamepadSdl.h"
#include "window/WindowSdl.h"
#include <SDL.h>
#include <cmath>
#include <vector>

namespace platform {

static void (*inputHandler)(int, void *);
static void (*windowHandler)(WindowEvent, Window *);

struct PendingEvent {
    WindowEvent event;
    Window *window;
};
static std::vector<PendingEvent> pendingEvents;

void setInputHandler(void (*handler)(int, void *)) { inputHandler = handler; }
void setWindowHandler(void (*handler)(WindowEvent, Window *)) { windowHandler = handler; }
void queueWindowEvent(WindowEvent event, Window *window) { pendingEvents.push_back({ event, window }); }

// Removes the queued events of a window, so that none is delivered with a pointer to it once it is
// gone.
void forgetWindowEvents(Window *window) {
    std::erase_if(pendingEvents, [&](const PendingEvent &one) { return one.window == window; });
}

// Goes by the place of the key on the keyboard, not by what is printed on it: the key to the right
// of Tab is KEY_Q on a French keyboard too. Several places may share one code, as F13 and Print
// Screen do, or the two keys that give KEY_BACKSLASH. Places that are not listed give KEY_UNKNOWN.
static int keyCode(SDL_Scancode place) {
    static const struct {
        SDL_Scancode place;
        KeyCode key;
    } keys[] = {
        { SDL_SCANCODE_A, KEY_A },
        { SDL_SCANCODE_B, KEY_B },
        { SDL_SCANCODE_C, KEY_C },
        { SDL_SCANCODE_D, KEY_D },
        { SDL_SCANCODE_E, KEY_E },
        { SDL_SCANCODE_F, KEY_F },
        { SDL_SCANCODE_G, KEY_G },
        { SDL_SCANCODE_H, KEY_H },
        { SDL_SCANCODE_I, KEY_I },
        { SDL_SCANCODE_J, KEY_J },
        { SDL_SCANCODE_K, KEY_K },
        { SDL_SCANCODE_L, KEY_L },
        { SDL_SCANCODE_M, KEY_M },
        { SDL_SCANCODE_N, KEY_N },
        { SDL_SCANCODE_O, KEY_O },
        { SDL_SCANCODE_P, KEY_P },
        { SDL_SCANCODE_Q, KEY_Q },
        { SDL_SCANCODE_R, KEY_R },
        { SDL_SCANCODE_S, KEY_S },
        { SDL_SCANCODE_T, KEY_T },
        { SDL_SCANCODE_U, KEY_U },
        { SDL_SCANCODE_V, KEY_V },
        { SDL_SCANCODE_W, KEY_W },
        { SDL_SCANCODE_X, KEY_X },
        { SDL_SCANCODE_Y, KEY_Y },
        { SDL_SCANCODE_Z, KEY_Z },
        { SDL_SCANCODE_1, KEY_1 },
        { SDL_SCANCODE_2, KEY_2 },
        { SDL_SCANCODE_3, KEY_3 },
        { SDL_SCANCODE_4, KEY_4 },
        { SDL_SCANCODE_5, KEY_5 },
        { SDL_SCANCODE_6, KEY_6 },
        { SDL_SCANCODE_7, KEY_7 },
        { SDL_SCANCODE_8, KEY_8 },
        { SDL_SCANCODE_9, KEY_9 },
        { SDL_SCANCODE_0, KEY_0 },
        { SDL_SCANCODE_RETURN, KEY_RETURN },
        { SDL_SCANCODE_ESCAPE, KEY_ESCAPE },
        { SDL_SCANCODE_BACKSPACE, KEY_BACKSPACE },
        { SDL_SCANCODE_TAB, KEY_TAB },
        { SDL_SCANCODE_SPACE, KEY_SPACE },
        { SDL_SCANCODE_MINUS, KEY_MINUS },
        { SDL_SCANCODE_EQUALS, KEY_EQUALS },
        { SDL_SCANCODE_LEFTBRACKET, KEY_LEFT_BRACKET },
        { SDL_SCANCODE_RIGHTBRACKET, KEY_RIGHT_BRACKET },
        { SDL_SCANCODE_BACKSLASH, KEY_BACKSLASH },
        { SDL_SCANCODE_NONUSHASH, KEY_BACKSLASH },
        { SDL_SCANCODE_NONUSBACKSLASH, KEY_NON_US_BACKSLASH },
        { SDL_SCANCODE_SEMICOLON, KEY_SEMICOLON },
        { SDL_SCANCODE_APOSTROPHE, KEY_QUOTE },
        { SDL_SCANCODE_GRAVE, KEY_GRAVE },
        { SDL_SCANCODE_COMMA, KEY_COMMA },
        { SDL_SCANCODE_PERIOD, KEY_PERIOD },
        { SDL_SCANCODE_SLASH, KEY_SLASH },
        { SDL_SCANCODE_CAPSLOCK, KEY_CAPS_LOCK },
        { SDL_SCANCODE_F1, KEY_F1 },
        { SDL_SCANCODE_F2, KEY_F2 },
        { SDL_SCANCODE_F3, KEY_F3 },
        { SDL_SCANCODE_F4, KEY_F4 },
        { SDL_SCANCODE_F5, KEY_F5 },
        { SDL_SCANCODE_F6, KEY_F6 },
        { SDL_SCANCODE_F7, KEY_F7 },
        { SDL_SCANCODE_F8, KEY_F8 },
        { SDL_SCANCODE_F9, KEY_F9 },
        { SDL_SCANCODE_F10, KEY_F10 },
        { SDL_SCANCODE_F11, KEY_F11 },
        { SDL_SCANCODE_F12, KEY_F12 },
        { SDL_SCANCODE_F13, KEY_PRINT_SCREEN },
        { SDL_SCANCODE_F14, KEY_SCROLL_LOCK },
        { SDL_SCANCODE_F15, KEY_PAUSE },
        { SDL_SCANCODE_F16, KEY_F16 },
        { SDL_SCANCODE_F17, KEY_F17 },
        { SDL_SCANCODE_F18, KEY_F18 },
        { SDL_SCANCODE_F19, KEY_F19 },
        { SDL_SCANCODE_F20, KEY_F20 },
        { SDL_SCANCODE_PRINTSCREEN, KEY_PRINT_SCREEN },
        { SDL_SCANCODE_SCROLLLOCK, KEY_SCROLL_LOCK },
        { SDL_SCANCODE_PAUSE, KEY_PAUSE },
        { SDL_SCANCODE_INSERT, KEY_INSERT },
        { SDL_SCANCODE_HOME, KEY_HOME },
        { SDL_SCANCODE_PAGEUP, KEY_PAGE_UP },
        { SDL_SCANCODE_DELETE, KEY_DELETE },
        { SDL_SCANCODE_END, KEY_END },
        { SDL_SCANCODE_PAGEDOWN, KEY_PAGE_DOWN },
        { SDL_SCANCODE_LEFT, KEY_LEFT },
        { SDL_SCANCODE_RIGHT, KEY_RIGHT },
        { SDL_SCANCODE_DOWN, KEY_DOWN },
        { SDL_SCANCODE_UP, KEY_UP },
        { SDL_SCANCODE_NUMLOCKCLEAR, KEY_NUM_LOCK },
        { SDL_SCANCODE_KP_DIVIDE, KEY_KEYPAD_DIVIDE },
        { SDL_SCANCODE_KP_MULTIPLY, KEY_KEYPAD_TIMES },
        { SDL_SCANCODE_KP_MINUS, KEY_KEYPAD_MINUS },
        { SDL_SCANCODE_KP_PLUS, KEY_KEYPAD_PLUS },
        { SDL_SCANCODE_KP_ENTER, KEY_KEYPAD_ENTER },
        { SDL_SCANCODE_KP_EQUALS, KEY_KEYPAD_EQUALS },
        { SDL_SCANCODE_KP_PERIOD, KEY_KEYPAD_POINT },
        { SDL_SCANCODE_KP_0, KEY_KEYPAD_0 },
        { SDL_SCANCODE_KP_1, KEY_KEYPAD_1 },
        { SDL_SCANCODE_KP_2, KEY_KEYPAD_2 },
        { SDL_SCANCODE_KP_3, KEY_KEYPAD_3 },
        { SDL_SCANCODE_KP_4, KEY_KEYPAD_4 },
        { SDL_SCANCODE_KP_5, KEY_KEYPAD_5 },
        { SDL_SCANCODE_KP_6, KEY_KEYPAD_6 },
        { SDL_SCANCODE_KP_7, KEY_KEYPAD_7 },
        { SDL_SCANCODE_KP_8, KEY_KEYPAD_8 },
        { SDL_SCANCODE_KP_9, KEY_KEYPAD_9 },
        { SDL_SCANCODE_APPLICATION, KEY_MENU },
        { SDL_SCANCODE_LCTRL, KEY_LEFT_CONTROL },
        { SDL_SCANCODE_RCTRL, KEY_RIGHT_CONTROL },
        { SDL_SCANCODE_LSHIFT, KEY_LEFT_SHIFT },
        { SDL_SCANCODE_RSHIFT, KEY_RIGHT_SHIFT },
        { SDL_SCANCODE_LALT, KEY_LEFT_ALT },
        { SDL_SCANCODE_RALT, KEY_RIGHT_ALT },
        { SDL_SCANCODE_LGUI, KEY_LEFT_COMMAND },
        { SDL_SCANCODE_RGUI, KEY_RIGHT_COMMAND },
    };
    for(const auto &key : keys)
        if(key.place == place)
            return key.key;
    return KEY_UNKNOWN;
}

// Relies on the codes of the modifier keys lying side by side in KeyCode, between these two. A
// code moved into that range would be reported as a modifier.
static bool isModifier(int key) { return key >= KEY_RIGHT_COMMAND && key <= KEY_RIGHT_CONTROL; }

static uint32_t modifiersOf(int held) {
    const struct {
        // SDL's masks for shift, control, alt and GUI each cover the left and the right key, so
        // either one sets the modifier. Num Lock is not passed on.
        int sdl;
        uint32_t modifier;
    } table[] = { { KMOD_CAPS, MODIFIER_CAPS_LOCK },
                  { KMOD_SHIFT, MODIFIER_SHIFT },
                  { KMOD_CTRL, MODIFIER_CONTROL },
                  { KMOD_ALT, MODIFIER_ALT },
                  { KMOD_GUI, MODIFIER_COMMAND } };
    uint32_t modifiers = 0;
    for(const auto &row : table)
        modifiers |= held & row.sdl ? row.modifier : 0;
    return modifiers;
}

static int mouseButton(uint8_t button) {
    switch(button) {
    case SDL_BUTTON_LEFT: return MOUSE_LEFT;
    case SDL_BUTTON_RIGHT: return MOUSE_RIGHT;
    case SDL_BUTTON_MIDDLE: return MOUSE_MIDDLE;
    case SDL_BUTTON_X1: return MOUSE_EXTRA_1;
    // Takes in SDL_BUTTON_X2 and whatever further buttons a mouse has.
    default: return MOUSE_EXTRA_2;
    }
}

// `held`: the modifier keys at the time of the event, which may be up again by now.
static void tellInput(InputEvent event, int held = SDL_GetModState()) {
    // The event is this function's own copy. The handler gets a pointer to it that is valid only
    // during the call, so it must copy what it wants to keep.
    event.modifiers = modifiersOf(held);
    if(inputHandler)
        inputHandler(event.kind, &event);
}

static void tellWindow(WindowEvent event, Window *window) {
    if(windowHandler)
        windowHandler(event, window);
}

static void handleKey(const SDL_KeyboardEvent &key) {
    InputEvent event = {};
    event.key = keyCode(key.keysym.scancode);
    // Modifier keys are told as INPUT_MODIFIERS both when pressed and when released; down tells
    // which.
    event.kind = isModifier(event.key) ? INPUT_MODIFIERS : INPUT_KEY;
    event.down = key.state == SDL_PRESSED;
    event.repeat = key.repeat;
    // Keys without a character, such as the arrows, have SDLK_SCANCODE_MASK set in their code, and
    // Return, Tab, Escape and Backspace lie below the space; both kinds give 0, as does Delete at
    // 127. The character follows the keyboard layout but not Shift: Shift and A still give 'a'.
    const bool isCharacter =
        key.keysym.sym >= ' ' && key.keysym.sym < SDLK_SCANCODE_MASK && key.keysym.sym != SDLK_DELETE;
    event.character = isCharacter ? char32_t(key.keysym.sym) : 0;
    tellInput(event, key.keysym.mod);
}

static void handleMouse(const SDL_Event &event) {
    InputEvent input = {};
    const WindowSdl *window = findWindow(event.motion.windowID); // in the same place of all mouse events
    // Turns SDL's window coordinates into pixels: at a scale of 2, x = 100 becomes 200. An event
    // for a window that is not known is passed on unscaled.
    const float scale = window ? window->scale() : 1.0f;
    int x, y;
    // This is where the mouse is now, and only scrolling uses it. Moves and buttons carry their
    // own position, which replaces it below, as the mouse may have gone on since.
    SDL_GetMouseState(&x, &y);
    if(event.type == SDL_MOUSEWHEEL) {
        // SDL marks wheels whose direction the system has turned round. Multiplying by -1 undoes
        // that, so a wheel step of 1 marked as flipped arrives as -1.
        const float direction = event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED ? -1.0f : 1.0f;
        input.kind = INPUT_SCROLL;
        // Scroll amounts are in steps of the wheel, possibly fractions, and so are not scaled to
        // pixels as movements are.
        input.deltaX = event.wheel.preciseX * direction;
        input.deltaY = event.wheel.preciseY * direction;
    } else if(event.type == SDL_MOUSEMOTION) {
        input.kind = INPUT_MOUSE_MOVED;
        x = event.motion.x;
        y = event.motion.y;
        input.deltaX = float(event.motion.xrel) * scale;
        input.deltaY = float(event.motion.yrel) * scale;
    } else {
        input.kind = INPUT_MOUSE_BUTTON;
        x = event.button.x;
        y = event.button.y;
        input.button = mouseButton(event.button.button);
        input.down = event.button.state == SDL_PRESSED;
    }
    input.x = float(x) * scale;
    input.y = float(y) * scale;
    tellInput(input);
}

static void handleWindow(const SDL_WindowEvent &event) {
    WindowSdl *window = findWindow(event.windowID);
    // Events can still arrive for a window that is no longer known; they are left out.
    if(!window)
        return;
    switch(event.event) {
    case SDL_WINDOWEVENT_CLOSE: tellWindow(WindowEvent::CLOSE_REQUESTED, window); break;
    case SDL_WINDOWEVENT_MOVED: tellWindow(WindowEvent::MOVED, window); break;
    // SDL sends this one for every change of size, also when the program itself asked for it;
    // SDL_WINDOWEVENT_RESIZED would miss those.
    case SDL_WINDOWEVENT_SIZE_CHANGED: tellWindow(WindowEvent::RESIZED, window); break;
    case SDL_WINDOWEVENT_MINIMIZED: tellWindow(WindowEvent::MINIMISED, window); break;
    case SDL_WINDOWEVENT_RESTORED: tellWindow(WindowEvent::RESTORED, window); break;
    case SDL_WINDOWEVENT_FOCUS_GAINED: tellWindow(WindowEvent::FOCUS_GAINED, window); break;
    case SDL_WINDOWEVENT_FOCUS_LOST: tellWindow(WindowEvent::FOCUS_LOST, window); break;
    case SDL_WINDOWEVENT_ENTER:
        // Entering gives two events, in this order: first that the mouse is inside, then that the
        // cursor's shape is to be chosen. Neither carries a position.
        tellInput({ .kind = INPUT_MOUSE_ENTERED });
        tellInput({ .kind = INPUT_CURSOR_UPDATE });
        break;
    case SDL_WINDOWEVENT_LEAVE: tellInput({ .kind = INPUT_MOUSE_EXITED }); break;
    default: break;
    }
    const float scale = window->scale();
    // Compared after any event of the window, since no case above stands for a change of scale.
    // lastScale makes sure that each change is told once.
    if(scale != window->lastScale) {
        window->lastScale = scale;
        if(inputHandler)
            inputHandler(INPUT_SCALE_CHANGED, nullptr);
    }
}

static void handle(const SDL_Event &event) {
    switch(event.type) {
    case SDL_KEYDOWN:
    case SDL_KEYUP: handleKey(event.key); break;
    case SDL_MOUSEMOTION:
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
    case SDL_MOUSEWHEEL: handleMouse(event); break;
    case SDL_WINDOWEVENT: handleWindow(event.window); break;
    // Concerns the whole program, so the window is null and the handler must expect that.
    case SDL_QUIT: tellWindow(WindowEvent::QUIT_REQUESTED, nullptr); break;
    // SDL gives different numbers here: the index of the device when it is added, but its instance
    // id when it is removed. The two must not be compared.
    case SDL_JOYDEVICEADDED: gamepadAdded(event.jdevice.which); break;
    case SDL_JOYDEVICEREMOVED: gamepadRemoved(event.jdevice.which); break;
    default: break;
    }
}

// Waits up to timeout seconds for a first event, then handles everything that has piled up without
// waiting again. With 0 or less it does not wait at all.
void pollEvents(double timeout) {
    SDL_Event event;
    // Rounded up to whole milliseconds: 0.0004 s would otherwise become 0, and a caller polling in
    // a loop would spin instead of sleeping.
    if(timeout > 0.0 && SDL_WaitEventTimeout(&event, int(ceil(timeout * 1000.0))))
        handle(event);
    while(SDL_PollEvent(&event))
        handle(event);
    std::vector<PendingEvent> pending;
    // Swapped out first because a handler may call queueWindowEvent(), which would otherwise grow
    // the vector during the loop and invalidate its iterators. What is queued now waits for the
    // next call, so a handler that queues again cannot keep this loop going for ever.
    pending.swap(pendingEvents);
    for(const PendingEvent &one : pending)
        tellWindow(one.event, one.window);
}

} // namespace platform
