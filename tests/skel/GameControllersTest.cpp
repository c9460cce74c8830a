#include "core/input/Pad.h"
#include "core/menu/Settings.h"
#include "skel/PlatformShell.h"
#include "window/Gamepad.h"

#include <gtest/gtest.h>

static int PlugIn(float stickX, bool isPressed) {
    const int number = platform::plugVirtualGamepad();
    platform::GamepadState state = {};
    state.leftX = stickX;
    state.buttons[platform::PAD_SOUTH] = isPressed;
    platform::moveVirtualGamepad(number, state);
    return number;
}

TEST(GameControllers, TheOneThatThePlayerShowedIsHis) {
    const int16_t &stick = CPad::GetPad(0)->PCTempJoyState.LeftStickX;
    const int other = PlugIn(-1.0f, false), shown = PlugIn(1.0f, true);
    CapturePad(0);
    EXPECT_LT(stick, 0) << "the first one, until he shows another";
    char name[32];
    int32_t numButtons;
    EXPECT_TRUE(psDetectController(name, sizeof(name), numButtons));
    EXPECT_EQ(std::string(gSelectedJoystickName).find(name), 0u) << "the next game knows it again";
    CapturePad(0);
    EXPECT_GT(stick, 0);
    platform::unplugVirtualGamepad(shown);
    CapturePad(0);
    EXPECT_LT(stick, 0) << "better than none";
    platform::unplugVirtualGamepad(other);
}
