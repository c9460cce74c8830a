#include "text/Messages.h"

#include "TestWorld.h"
#include "core/player/User.h"
#include "renderer/hud/Hud.h"
#include "text/Pager.h"

#include <string_view>

static std::u16string_view Shown() {
    CMessages::Process();
    CMessages::Display();
    return CHud::m_Message;
}

class Messages : public ::testing::Test {
protected:
    Messages() {
        CMessages::ClearAllMessagesDisplayedByGame();
        CHud::ReInitialise();
    }
    CTestWorld world;
};

TEST_F(Messages, WaitForTheirTurn) {
    CMessages::AddMessage(u"one", 1000, 0);
    CMessages::AddMessage(u"two", 1000, 0);
    CMessages::AddMessageSoon(u"soon", 1000, 0);
    EXPECT_EQ(Shown(), u"one");
    world.Run(1.1f);
    EXPECT_EQ(Shown(), u"soon");
    CMessages::AddMessageJumpQ(u"now", 1000, 0);
    EXPECT_EQ(Shown(), u"now");
    world.Run(1.1f);
    EXPECT_EQ(Shown(), u"two");
    world.Run(1.1f);
    EXPECT_EQ(Shown(), u"");
    EXPECT_EQ(CMessages::PreviousBriefs[0].m_pText, std::u16string_view(u"two"));
}

TEST_F(Messages, FullQueues) {
    for(int i = 0; i < 9; i++)
        CMessages::AddMessage(i == 8 ? u"too much" : u"brief", 1000, 0);
    EXPECT_EQ(CMessages::BriefMessages[7].m_pText, std::u16string_view(u"brief"));
    CMessages::AddMessageSoon(u"soon", 1000, 0);
    EXPECT_EQ(CMessages::BriefMessages[1].m_pText, std::u16string_view(u"soon"));
    for(int i = 0; i < 5; i++)
        CMessages::AddBigMessageQ(i == 4 ? u"too much" : u"big", 1000, 2);
    EXPECT_EQ(CMessages::BIGMessages[2][3].m_pText, std::u16string_view(u"big"));
    CMessages::AddBigMessage(u"nowhere", 1000, 6);
}

TEST_F(Messages, AreTakenBackByWhatTheySay) {
    const std::u16string copy = u"one";
    CMessages::AddMessage(u"one", 1000, 0);
    CMessages::AddMessage(u"two", 1000, 0);
    CMessages::AddMessage(u"one", 1000, 0);
    CMessages::ClearThisPrint(copy.c_str());
    EXPECT_EQ(Shown(), u"two");
    EXPECT_EQ(CMessages::BriefMessages[1].m_pText, nullptr);
    CMessages::AddBigMessage(u"one", 1000, 3);
    CMessages::ClearThisBigPrint(copy.c_str());
    EXPECT_EQ(CMessages::BIGMessages[3][0].m_pText, nullptr);
}

TEST_F(Messages, NumbersStringsAndKeysAreInserted) {
    CMessages::AddMessageWithNumber(u"~1~ of ~1~, ~1~", 1000, 0, 3, 7, -1, -1, -1, -1);
    EXPECT_EQ(Shown(), u"3 of 7, -1");
    CMessages::AddMessageJumpQWithString(u"to ~a~!", 1000, 0, u"the quay");
    EXPECT_EQ(Shown(), u"to the quay!");
    CMessages::AddMessageJumpQ(u"~k~~PED_CYCLE_TARGET_LEFT~ ~k~~NOTHING~", 1000, 0);
    EXPECT_EQ(Shown(), u"[ NOTHING~");

    wchar small[8];
    CMessages::InsertNumberInString(u"much ~1~", 123456, 0, 0, 0, 0, 0, small, 8);
    EXPECT_EQ(std::u16string_view(small), u"much 12");
    const std::u16string endless(400, u'x');
    CMessages::AddMessageJumpQWithString(u"~a~~a~", 1000, 0, endless.c_str());
    EXPECT_EQ(Shown().size(), 255u);
}

TEST_F(Messages, PreviousBriefsAreKeptOnce) {
    static const wchar *const texts[] = { u"0", u"1", u"2", u"3", u"4", u"5" };
    for(const wchar *text : texts) {
        CMessages::AddMessageJumpQ(text, 1000, 0);
        CMessages::AddMessageJumpQ(text, 1000, 0);
    }
    for(int i = 0; i < NUM_PREVIOUS_BRIEFS; i++)
        EXPECT_EQ(CMessages::PreviousBriefs[i].m_pText, texts[5 - i]);
}

TEST_F(Messages, PagerScrolls) {
    CPager &pager = CUserDisplay::Pager;
    pager.Init();
    pager.AddMessage(u"12345678901234567890", 100, 1, 0);
    pager.AddMessage(u"urgent", 100, 2, 0);
    pager.AddMessage(u"later", 100, 1, 0);
    EXPECT_EQ(pager.m_messages[0].m_pText, std::u16string_view(u"urgent"));
    EXPECT_EQ(pager.m_messages[2].m_pText, std::u16string_view(u"later"));
    pager.ClearMessages();
    pager.AddMessage(u"12345678901234567890", 0, 1, 0);
    int steps = 0;
    world.Run(2.0f, [&] {
        pager.Process();
        steps += pager.m_messages[0].m_pText != nullptr;
        if(steps == 16) {
            EXPECT_EQ(std::u16string_view(CHud::m_PagerMessage), u"   12345");
        }
    });
    EXPECT_EQ(steps, 38);
}
