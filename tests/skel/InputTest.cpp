#include "core/input/Pad.h"
#include "skel/KeyCodes.h"
#include "skel/PsGlobal.h"
#include "skel/Skeleton.h"
#include "window/Events.h"

#include <gtest/gtest.h>

// Keys between two frames.
class Keys : public testing::Test {
protected:
    Keys() {
        CPad::Initialise();
        AttachInputDevices();
        CPad::TempKeyState.Clear();
    }
    ~Keys() override {
        CPad::TempKeyState.Clear();
        CPad::UpdatePads();
        gbQuitRequested = false;
    }

    static void Press(int key, bool isDown, uint32_t modifiers = 0) {
        platform::InputEvent event = {};
        event.kind = platform::INPUT_KEY;
        event.key = key;
        event.down = isDown;
        event.modifiers = modifiers;
        psInputEvent(event.kind, &event);
    }
    static bool IsSeen(int code) {
        CPad::UpdatePads();
        return *CPad::NewKeyState.Find(code) != 0;
    }
};

TEST_F(Keys, TapsWithinOneFrameCount) {
    Press(platform::KEY_W, true);
    Press(platform::KEY_W, false);
    EXPECT_TRUE(IsSeen('W'));
    EXPECT_FALSE(IsSeen('W'));

    Press(platform::KEY_W, true);
    EXPECT_TRUE(IsSeen('W'));
    EXPECT_TRUE(IsSeen('W'));
    Press(platform::KEY_W, false); // let go and pressed again: it never was up for a frame
    Press(platform::KEY_W, true);
    EXPECT_TRUE(IsSeen('W'));
    Press(platform::KEY_W, false);
    EXPECT_FALSE(IsSeen('W'));
}

TEST_F(Keys, ThoseOfTheWindowDoNotReachTheGame) {
    Press(platform::KEY_F4, true, platform::MODIFIER_ALT);
    EXPECT_TRUE(gbQuitRequested);
    EXPECT_FALSE(IsSeen(rsF1 + 3));
}
