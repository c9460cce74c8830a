#include "control/script/ScriptWorld.h"
#include "renderer/hud/Hud.h"
#include "text/Messages.h"
#include "text/Text.h"

#include <string_view>

TEST(ScriptTexts, MessagesAreShown) {
    CScriptWorld world("PRINT_NOW ONE 5000 1\n"
                       "PRINT_WITH_3_NUMBERS TWO 7 8 9 2000 1\n"
                       "PRINT_BIG THREE 3000 2\n"
                       "PRINT_BIG_Q FIVE 4000 2\n"
                       "PRINT_HELP_FOREVER FOUR\n"
                       "WAIT 100\n"
                       "CLEAR_PRINTS\n"
                       "end: WAIT 1000\n"
                       "GOTO end\n");
    CMessages::Init();
    CHud::ReInitialise();
    TheText.Unload();
    world.Run(0.02f);
    EXPECT_EQ(CMessages::BriefMessages[0].m_nTime, 5000u);
    EXPECT_EQ(CMessages::BriefMessages[1].m_numbers, (CMessageNumbers{ { 7, 8, 9, -1, -1, -1 } }));
    EXPECT_EQ(CMessages::BIGMessages[1][0].m_nTime, 3000u) << "styles count from 1";
    EXPECT_EQ(CMessages::BIGMessages[1][1].m_nTime, 4000u);
    EXPECT_EQ(std::u16string_view(CHud::m_HelpMessage), u"FOUR missing");
    EXPECT_TRUE(CHud::m_HelpMessageDisplayForever);
    world.Run(0.2f);
    EXPECT_FALSE(CMessages::BriefMessages[0].m_pText);
}
