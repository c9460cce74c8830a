#pragma once

#include <cstdint>

// Game controllers come and go while the program runs; platform::pollEvents() notices.
namespace platform {

enum GamepadButton { // named after their places: the four on the right are SOUTH, EAST, WEST and NORTH
    PAD_SOUTH = 0,
    PAD_EAST = 1,
    PAD_WEST = 2,
    PAD_NORTH = 3,
    PAD_LEFT_SHOULDER = 4,
    PAD_RIGHT_SHOULDER = 5,
    PAD_BACK = 6,
    PAD_START = 7,
    PAD_GUIDE = 8,
    PAD_LEFT_STICK = 9,
    PAD_RIGHT_STICK = 10,
    PAD_UP = 11,
    PAD_RIGHT = 12,
    PAD_DOWN = 13,
    PAD_LEFT = 14,
    PAD_LEFT_TRIGGER = 15, // pulled at least half way
    PAD_RIGHT_TRIGGER = 16,
    NUM_PAD_BUTTONS = 17
};

const int MAX_GAMEPADS = 16;
const int MAX_RAW_BUTTONS = 33;

struct GamepadState {
    char name[128];
    bool recognised;                    // its layout is known; otherwise only the raw values below are
    uint8_t buttons[NUM_PAD_BUTTONS];   // 1 while held
    float leftX, leftY, rightX, rightY; // -1 to 1, y downwards
    float leftTrigger, rightTrigger;    // 0 to 1
    int numRawButtons;
    uint8_t rawButtons[MAX_RAW_BUTTONS];
};

// A controller keeps its number for as long as it is connected; a new one takes the lowest free number.
bool gamepadState(int number, GamepadState &outState);         // false when there is none of that number
void shakeGamepad(int number, float strength, double seconds); // strength 0 to 1; replaces what it did before

// Controllers without hardware, for runs without a person: everybody else takes them for real ones.
int plugVirtualGamepad(); // its number; -1 when there can be none
void moveVirtualGamepad(int number, const GamepadState &state);
void unplugVirtualGamepad(int number);

} // namespace platform
