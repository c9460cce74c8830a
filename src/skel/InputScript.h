#pragma once

#include "window/Gamepad.h"

// A text file of timed key presses, mouse movements and controller states that plays in place of a person.
bool psInputScriptInit(); // false: there is one, and it cannot be read; nobody would ever end that game
void psInputScriptFrame();
bool psIsInputScripted();

// A controller that is connected, or one that the script moves. False when there is none of that number.
bool psGetGamepadState(int number, platform::GamepadState &outState);
