#include "TestModels.h"
#include "TestWorld.h"
#include "core/camera/views/CamMath.h"
#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "entities/Building.h"
#include "objects/Object.h"
#include "peds/kinds/CivilianPed.h"
#include "peds/player/PlayerPed.h"

#include <algorithm>
#include <cmath>

// The player on a flat floor, who looks along +y, in one view after the other.
class FateCamera : public testing::Test {
protected:
    enum { FLOOR = 1000, PERSON, SIGN };

    CTestWorld world;
    CTestCity city;
    CTestModel floor{ FLOOR, { 60.0f, 60.0f, 1.0f } };
    CTestModel person{ PERSON, { 0.3f, 0.3f, 0.9f } };
    CPlayerPed *player = nullptr;

    void SetUp() override {
        city.Place(new CBuilding, FLOOR, { 0.0f, 0.0f, -1.0f });
        player = city.Place(new CPlayerPed, PERSON, { 0.0f, 0.0f, 1.04f });
        FindPlayerInfo().m_pPed = player;
        Watch(0.1f);
    }
    void TearDown() override {
        DebugCamMode = MODE_NONE;
        TheCamera.Init();
        FindPlayerInfo().m_pPed = nullptr;
        CPad::GetPad(0)->Clear(true);
    }

    // How far the picture jumped at most in one frame.
    float Watch(float seconds) {
        float most = 0.0f;
        world.Run(seconds, [&] {
            const CVector before = TheCamera.GetPosition();
            TheCamera.Process();
            most = std::max(most, (TheCamera.GetPosition() - before).Magnitude());
        });
        return most;
    }
    void Show(eCamMode mode) {
        DebugCamMode = mode;
        Watch(0.02f);
    }
    CPed *PlaceNearPed(const CVector &place) {
        CPed *ped = city.Place(new CCivilianPed(PEDTYPE_CIVMALE, PERSON), PERSON, place);
        player->m_nearPeds[0] = ped;
        player->m_numNearPeds = 1;
        return ped;
    }
    float Away() const { return (TheCamera.GetPosition() - player->GetPosition()).Magnitude(); }
};

TEST_F(FateCamera, SomebodyBeforeHisNoseIsNotCutOpen) {
    Show(MODE_ROCKET);
    CPed *other = PlaceNearPed({ 0.0f, 5.0f, 1.04f });
    const struct {
        float distance, nearClip;
    } rows[] = { { 1.0f, 0.65f }, { 1.2f, 0.85f }, { 2.0f, 0.9f }, { -1.0f, 0.9f } };
    for(const auto &row : rows) {
        other->SetPosition(CVector(0.0f, TheCamera.GetPosition().y + row.distance, 1.04f));
        Watch(0.02f);
        EXPECT_NEAR(CDraw::ms_fNearClipZ, row.nearClip, 0.001f) << row.distance;
    }
}

TEST_F(FateCamera, LooksDownOnTheDeadAndRises) {
    Show(MODE_DEAD_BABY);
    const float start = TheCamera.GetPosition().z;
    EXPECT_LT(TheCamera.GetForward().z, -0.99f);
    EXPECT_LT(Watch(2.0f), 0.2f);
    EXPECT_NEAR(TheCamera.GetPosition().z - start, 4.0f, 0.2f);
    EXPECT_TRUE(TheCamera.IsSphereVisible(player->GetPosition(), 0.3f));
}

// An awning, a tree, the hull of a boat.
TEST_F(FateCamera, LooksFromAsideAtADeadManWhomSomethingCovers) {
    CTestModel awning(SIGN, { 1.5f, 1.5f, 0.1f });
    city.Place(new CBuilding, SIGN, { 0.0f, 0.0f, 2.5f });
    Show(MODE_DEAD_BABY);
    EXPECT_LT(Watch(3.0f), 0.2f);
    EXPECT_GT(Away(), 1.5f);
    EXPECT_TRUE(CWorld::GetIsLineOfSightClear(TheCamera.GetPosition(), player->GetPosition(), BUILDINGS));
    EXPECT_TRUE(TheCamera.IsSphereVisible(player->GetPosition(), 0.3f));
}

TEST_F(FateCamera, NoGlideLeadsToWhoWasPutElsewhere) {
    player->SetPosition(CVector(-50.0f, 0.0f, 1.04f));
    Show(MODE_FOLLOW_PED);
    Watch(1.0f);
    player->SetPosition(CVector(50.0f, 0.0f, 1.04f));
    Show(MODE_PLAYER_FALLEN_WATER);
    EXPECT_LT(Away(), 15.0f);
}

TEST_F(FateCamera, ArrestIsSeenFromASideThatIsFree) {
    CTestModel sign(SIGN, { 0.1f, 0.1f, 4.0f });
    CObject *signs[] = { city.Place(new CObject, SIGN, { 40.0f, 0.0f, 4.0f }),
                         city.Place(new CObject, SIGN, { 40.0f, 5.0f, 4.0f }) };
    for(CObject *object : signs)
        object->cameraAvoids = true;
    PlaceNearPed({ 2.0f, 3.0f, 1.04f })->SetPedState(PED_ARREST_PLAYER);
    for(uint32_t seed = 1; seed < 12; seed++) { // each kind of view comes up
        mysrand(seed * 7919);
        Show(MODE_FOLLOW_PED);
        Show(MODE_ARREST_ONE);
        EXPECT_GT(Away(), 7.0f);
        const float heading = HeadingOf(TheCamera.GetPosition() - player->GetPosition());
        for(int i = 0; i < 2; i++) // a view that goes round him passes one of them
            signs[i]->Teleport(FromAngles(heading + (i == 0 ? 0.2f : -0.2f), 0.0f) * 3.0f + CVector(0.0f, 0.0f, 4.0f));
        EXPECT_LT(Watch(3.0f), 0.3f);
        for(CObject *object : signs)
            object->Teleport({ 40.0f, 0.0f, 4.0f });
        EXPECT_TRUE(TheCamera.IsSphereVisible(player->GetPosition(), 0.3f));
        EXPECT_GT(TheCamera.GetPosition().z, 0.3f);
    }
}

// The car in which he is arrested still rolls, and a house comes between.
TEST_F(FateCamera, ArrestIsSeenFromAnewWhenAHouseHidesIt) {
    enum { HOUSE = SIGN + 1 };
    CTestModel house(HOUSE, { 1.5f, 1.5f, 8.0f });
    PlaceNearPed({ 2.0f, 3.0f, 1.04f })->SetPedState(PED_ARREST_PLAYER);
    Show(MODE_ARREST_ONE);
    const CVector middle = (TheCamera.GetPosition() + player->GetPosition()) * 0.5f;
    city.Place(new CBuilding, HOUSE, { middle.x, middle.y, 6.0f });
    Watch(0.6f);
    EXPECT_TRUE(CWorld::GetIsLineOfSightClear(TheCamera.GetPosition(), player->GetPosition(), BUILDINGS));
    EXPECT_TRUE(TheCamera.IsSphereVisible(player->GetPosition(), 0.3f));
}

TEST_F(FateCamera, FightIsSeenFromTheSideWhereItWas) {
    CCamera::m_bUseMouse3rdPerson = false;
    Show(MODE_FIGHT);
    Watch(12.0f); // it takes its time
    const CVector way = TheCamera.GetPosition() - player->GetPosition();
    EXPECT_NEAR(way.Magnitude2D(), 3.0f, 0.2f);
    EXPECT_NEAR(std::abs(Wrapped(HeadingOf(way) - HALFPI)), DegToRad(125.0f), 0.05f);
    CCamera::m_bUseMouse3rdPerson = true;
}
