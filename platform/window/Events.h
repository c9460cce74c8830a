#pragma once

#include <cstdint>

namespace platform {

// What the input handler of a window is told. The numbers are fixed.
enum InputKind {
    INPUT_KEY = 0,       // key pressed, repeated or released
    INPUT_MODIFIERS = 1, // a modifier key changed
    INPUT_MOUSE_BUTTON = 2,
    INPUT_MOUSE_MOVED = 3, // with or without a button held
    INPUT_SCROLL = 4,
    INPUT_MOUSE_ENTERED = 5,
    INPUT_MOUSE_EXITED = 6,
    INPUT_CURSOR_UPDATE = 7, // the cursor is over the window again: its look may have to be set
    INPUT_SCALE_CHANGED = 8  // comes without an event
};

enum InputModifier : uint32_t {
    MODIFIER_CAPS_LOCK = 0x10000,
    MODIFIER_SHIFT = 0x20000,
    MODIFIER_CONTROL = 0x40000,
    MODIFIER_ALT = 0x80000,
    MODIFIER_COMMAND = 0x100000 // the key with the logo
};

// Keys by their place on the keyboard, named after what stands there on an American one.
enum KeyCode : int {
    KEY_A = 0,
    KEY_S = 1,
    KEY_D = 2,
    KEY_F = 3,
    KEY_H = 4,
    KEY_G = 5,
    KEY_Z = 6,
    KEY_X = 7,
    KEY_C = 8,
    KEY_V = 9,
    KEY_NON_US_BACKSLASH = 10,
    KEY_B = 11,
    KEY_Q = 12,
    KEY_W = 13,
    KEY_E = 14,
    KEY_R = 15,
    KEY_Y = 16,
    KEY_T = 17,
    KEY_1 = 18,
    KEY_2 = 19,
    KEY_3 = 20,
    KEY_4 = 21,
    KEY_6 = 22,
    KEY_5 = 23,
    KEY_EQUALS = 24,
    KEY_9 = 25,
    KEY_7 = 26,
    KEY_MINUS = 27,
    KEY_8 = 28,
    KEY_0 = 29,
    KEY_RIGHT_BRACKET = 30,
    KEY_O = 31,
    KEY_U = 32,
    KEY_LEFT_BRACKET = 33,
    KEY_I = 34,
    KEY_P = 35,
    KEY_RETURN = 36,
    KEY_L = 37,
    KEY_J = 38,
    KEY_QUOTE = 39,
    KEY_K = 40,
    KEY_SEMICOLON = 41,
    KEY_BACKSLASH = 42,
    KEY_COMMA = 43,
    KEY_SLASH = 44,
    KEY_N = 45,
    KEY_M = 46,
    KEY_PERIOD = 47,
    KEY_TAB = 48,
    KEY_SPACE = 49,
    KEY_GRAVE = 50,
    KEY_BACKSPACE = 51,
    KEY_ESCAPE = 53,
    KEY_RIGHT_COMMAND = 54,
    KEY_LEFT_COMMAND = 55,
    KEY_LEFT_SHIFT = 56,
    KEY_CAPS_LOCK = 57,
    KEY_LEFT_ALT = 58,
    KEY_LEFT_CONTROL = 59,
    KEY_RIGHT_SHIFT = 60,
    KEY_RIGHT_ALT = 61,
    KEY_RIGHT_CONTROL = 62,
    KEY_F17 = 64,
    KEY_KEYPAD_POINT = 65,
    KEY_KEYPAD_TIMES = 67,
    KEY_KEYPAD_PLUS = 69,
    KEY_NUM_LOCK = 71,
    KEY_KEYPAD_DIVIDE = 75,
    KEY_KEYPAD_ENTER = 76,
    KEY_KEYPAD_MINUS = 78,
    KEY_F18 = 79,
    KEY_F19 = 80,
    KEY_KEYPAD_EQUALS = 81,
    KEY_KEYPAD_0 = 82,
    KEY_KEYPAD_1 = 83,
    KEY_KEYPAD_2 = 84,
    KEY_KEYPAD_3 = 85,
    KEY_KEYPAD_4 = 86,
    KEY_KEYPAD_5 = 87,
    KEY_KEYPAD_6 = 88,
    KEY_KEYPAD_7 = 89,
    KEY_F20 = 90,
    KEY_KEYPAD_8 = 91,
    KEY_KEYPAD_9 = 92,
    KEY_F5 = 96,
    KEY_F6 = 97,
    KEY_F7 = 98,
    KEY_F3 = 99,
    KEY_F8 = 100,
    KEY_F9 = 101,
    KEY_F11 = 103,
    KEY_PRINT_SCREEN = 105, // F13 where there is no such key
    KEY_F16 = 106,
    KEY_SCROLL_LOCK = 107, // F14
    KEY_F10 = 109,
    KEY_MENU = 110,
    KEY_F12 = 111,
    KEY_PAUSE = 113, // F15
    KEY_INSERT = 114,
    KEY_HOME = 115,
    KEY_PAGE_UP = 116,
    KEY_DELETE = 117,
    KEY_F4 = 118,
    KEY_END = 119,
    KEY_F2 = 120,
    KEY_PAGE_DOWN = 121,
    KEY_F1 = 122,
    KEY_LEFT = 123,
    KEY_RIGHT = 124,
    KEY_DOWN = 125,
    KEY_UP = 126,
    NUM_KEYS = 128,
    KEY_UNKNOWN = -1
};

enum MouseButton : int { MOUSE_LEFT = 0, MOUSE_RIGHT = 1, MOUSE_MIDDLE = 2, MOUSE_EXTRA_1 = 3, MOUSE_EXTRA_2 = 4 };

// Valid during the call of the handler. Fields that a kind does not name are 0.
struct InputEvent {
    InputKind kind = INPUT_KEY;
    uint32_t modifiers = 0; // InputModifier bits held now; of every kind
    int key = 0;            // key, modifiers: KeyCode
    bool down = false;      // key, modifiers, button
    bool repeat = false;    // key: held long enough to come again
    char32_t character = 0; // key: what the player's own keyboard writes there without modifiers, 0 if nothing
    int button = 0;         // button: MouseButton
    float x = 0.0f;         // mouse: pixels of the window's picture from its top left corner
    float y = 0.0f;
    float deltaX = 0.0f; // moved: pixels, y downwards; scroll: lines, y away from the player
    float deltaY = 0.0f;
};

// What becomes of a window without the program's doing.
enum class WindowEvent {
    CLOSE_REQUESTED, // its close box
    QUIT_REQUESTED,  // the whole program is asked to end
    MOVED,
    RESIZED,
    MINIMISED,
    RESTORED,
    FOCUS_GAINED,
    FOCUS_LOST,
    ENTERED_FULL_SCREEN,
    LEFT_FULL_SCREEN
};

} // namespace platform
