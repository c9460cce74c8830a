#include "extras/debugmenu/debugmenu.h"

#include <gtest/gtest.h>

TEST(DebugMenu, PathsMakeTheTree) {
    static int32_t value;
    EXPECT_TRUE(DebugMenuAddInt32("B|b", "first", &value, nullptr, 1, 0, 9, nullptr));
    EXPECT_TRUE(DebugMenuAddInt32("B|a", "second", &value, nullptr, 1, 0, 9, nullptr));
    EXPECT_TRUE(DebugMenuAddInt32("A", "third", &value, nullptr, 1, 0, 9, nullptr));
    EXPECT_STREQ(toplevel.entries->name, "A"); // the top is sorted, the rest keeps its order
    EXPECT_STREQ(findMenu("B")->entries->name, "b");
    EXPECT_EQ(findMenu("B")->numEntries, 2);

    EXPECT_FALSE(DebugMenuAddCmd("A|third|x", "nowhere", nullptr)); // "third" is a value
    EXPECT_EQ(findMenu("A")->numEntries, 1);
    DebugMenuEntrySetWrap(nullptr, true);
}

// Presses an arrow key on an entry and answers what it then shows.
static std::string Press(MenuEntry *entry, bool right) {
    menuInput = {};
    menuInput.left = !right;
    menuInput.right = right;
    static_cast<MenuEntry_Var *>(entry)->processInput(false, true);
    char text[32];
    static_cast<MenuEntry_Var *>(entry)->getValStr(text, sizeof(text));
    return text;
}

TEST(DebugMenu, ValuesStopOrWrapAtTheirBounds) {
    static int8_t small = 120;
    MenuEntry *entry = DebugMenuAddInt8("", "small", &small, nullptr, 10, -5, 127, nullptr);
    EXPECT_EQ(Press(entry, true), " 127"); // 130 does not fit the type
    DebugMenuEntrySetWrap(entry, true);
    EXPECT_EQ(Press(entry, true), "  -5");
    EXPECT_EQ(Press(entry, false), " 127");

    static uint8_t count = 3;
    entry = DebugMenuAddUInt8("", "count", &count, nullptr, 5, 0, 9, nullptr);
    EXPECT_EQ(Press(entry, false), "   0");

    static bool on;
    static int changes;
    entry = DebugMenuAddVarBool("", "on", &on, [] { changes++; });
    EXPECT_EQ(Press(entry, true), " On");
    EXPECT_EQ(Press(entry, true), "Off");
    EXPECT_EQ(changes, 2);

    static float speed = 1.0f;
    entry = DebugMenuAddFloat32("", "speed", &speed, nullptr, 0.25f, 0.0f, 1.5f);
    EXPECT_EQ(Press(entry, true), "      1.250");
}
