#include "control/places/Phones.h"

#include "core/files/SaveBuffer.h"
#include "entities/Building.h"
#include "modelinfo/ModelIndices.h"
#include "peds/player/PlayerOnFlatGround.h"
#include "text/Messages.h"

#include <utility>

// A booth a step before him, open on his side.
class Phones : public PlayerOnFlatGround {
protected:
    static constexpr int BOOTH = 1042;
    Phones() : m_oldBooth(std::exchange(MI_PHONEBOOTH1, BOOTH)) {
        booth = CTestCity::Place(new CBuilding, BOOTH, { 0.0f, 1.1f, 0.0f });
        gPhoneInfo.Initialise();
        number = gPhoneInfo.GrabPhone(0.0f, 0.0f);
    }
    ~Phones() override {
        gPhoneInfo.Shutdown();
        CMessages::Init();
        MI_PHONEBOOTH1 = m_oldBooth;
    }
    void Pass(float seconds) {
        for(float t = 0.0f; t < seconds; t += 0.02f) {
            Run(0.02f);
            gPhoneInfo.Update();
        }
    }

    CTestModel boothModel{ BOOTH, { 0.1f, 0.1f, 1.2f } };
    CBuilding *booth;
    int number;

private:
    int16_t m_oldBooth;
};

TEST_F(Phones, WhoAnswersListensAndHasHisHandsBack) {
    ASSERT_EQ(number, 0);
    EXPECT_EQ(gPhoneInfo.GrabPhone(0.0f, 0.0f), -1) << "there is no second one";
    gPhoneInfo.SetPhoneMessage_Repeatedly(number, u"Tallow?", u"Wrong number.", nullptr, nullptr, nullptr, nullptr);
    Pass(2.5f);
    EXPECT_EQ(player->m_nPedState, PED_MAKE_CALL);
    EXPECT_TRUE(gPhoneInfo.IsMessageBeingDisplayed(number));
    EXPECT_FALSE(gPhoneInfo.HasMessageBeenDisplayed(number));
    EXPECT_TRUE(pad.DisablePlayerControls & PLAYERCONTROL_PHONE);
    Pass(8.0f);
    EXPECT_TRUE(gPhoneInfo.HasMessageBeenDisplayed(number));
    EXPECT_EQ(player->m_nPedState, PED_IDLE);
    EXPECT_EQ(pad.DisablePlayerControls, 0);

    player->SetPosition({ 0.0f, 3.5f, SOLES }); // behind the booth
    Pass(61.0f);
    EXPECT_EQ(gPhoneInfo.m_aPhones[number].m_nState, PHONE_STATE_REPEATED_DUE);
    EXPECT_EQ(player->m_nPedState, PED_IDLE);
}

TEST_F(Phones, WhoIsTornAwayIsFree) {
    gPhoneInfo.SetPhoneMessage_JustOnce(number, u"Tallow?", nullptr, nullptr, nullptr, nullptr, nullptr);
    Pass(2.0f);
    ASSERT_EQ(player->m_nPedState, PED_MAKE_CALL);
    player->SetPedState(PED_IDLE);
    player->SetPosition({ 0.0f, -5.0f, SOLES });
    Pass(0.1f);
    EXPECT_EQ(pad.DisablePlayerControls, 0);
}

TEST_F(Phones, BlockKeepsBoothAndState) {
    gPhoneInfo.SetPhoneMessage_JustOnce(number, u"Tallow?", nullptr, nullptr, nullptr, nullptr, nullptr);
    static uint8_t block[2608];
    uint32_t size = 0;
    gPhoneInfo.Save(block, &size);
    ASSERT_EQ(size, sizeof(block));
    gPhoneInfo.m_aPhones[number] = {};
    gPhoneInfo.Load(block, size);
    EXPECT_EQ(gPhoneInfo.m_aPhones[number].m_pEntity, booth);
    EXPECT_EQ(gPhoneInfo.m_aPhones[number].m_nState, PHONE_STATE_MESSAGE_ONCE);
    EXPECT_EQ(gPhoneInfo.m_nScriptPhonesMax, 1);
}
