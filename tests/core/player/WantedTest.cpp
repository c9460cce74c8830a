#include "TestVehicles.h"
#include "core/events/AccidentManager.h"
#include "core/events/EventList.h"
#include "core/player/Stats.h"
#include "core/pools/Pools.h"
#include "modelinfo/ModelIndices.h"
#include "peds/kinds/CopPed.h"
#include "weapons/FiringRange.h"

// The player on the firing range, and officers who only watch.
class Wanted : public FiringRange {
protected:
    Wanted() {
        CWanted::SetMaximumWantedLevel(6);
        player.m_pWanted->Initialise();
    }
    CPed *AddOfficer(const CVector &position) {
        CPed *ped = AddPed(position, PEDTYPE_COP);
        ped->m_modelIndex = MODEL_COP;
        return ped;
    }
    void Pass(float seconds) {
        world.Run(seconds, [this] {
            CEventList::Update();
            gAccidentManager.Update();
            wanted.Update();
        });
    }
    // The seconds in which stars are to be seen.
    float PassUntilCalm() {
        float seconds = 0.0f;
        for(; wanted.m_nWantedLevel > 0 && seconds < 200.0f; seconds += 0.1f)
            Pass(0.1f);
        return seconds;
    }

    CPlayerPed &player = *AddPlayer({ 0.0f, 0.0f, 1.0f });
    CWanted &wanted = *player.m_pWanted;
};

TEST_F(Wanted, StarsFollowThePoints) {
    const struct {
        int points, stars, cops, cars, roadBlocks;
    } rows[] = { { 49, 0, 0, 0, 0 },     { 50, 1, 1, 1, 0 },     { 179, 1, 1, 1, 0 },   { 180, 2, 3, 2, 0 },
                 { 550, 3, 4, 2, 12 },   { 1200, 4, 6, 2, 18 },  { 2400, 5, 8, 3, 24 }, { 4799, 5, 8, 3, 24 },
                 { 4800, 6, 10, 3, 30 }, { 99999, 6, 10, 3, 30 } };
    for(const auto &row : rows) {
        wanted.m_nPoints = row.points;
        wanted.UpdateWantedLevel();
        EXPECT_EQ(wanted.m_nWantedLevel, row.stars) << row.points;
        EXPECT_EQ(wanted.m_nMaxCopsInPursuit, row.cops);
        EXPECT_EQ(wanted.m_nMaxCopCars, row.cars);
        EXPECT_EQ(wanted.m_nRoadBlockDensity, row.roadBlocks);
    }
    EXPECT_EQ(CStats::WantedStarsAttained, 6);

    wanted.SetWantedLevel(9);
    EXPECT_EQ(wanted.m_nPoints, 4820);
    wanted.SetWantedLevelNoDrop(2);
    EXPECT_EQ(wanted.m_nWantedLevel, 6);
    CWanted::SetMaximumWantedLevel(2);
    CWanted::SetMaximumWantedLevel(7); // no such level
    for(int i = 0; i < 10; i++)
        wanted.ReportCrimeNow(CRIME_DESTROY_PLANE, {}, false);
    EXPECT_EQ(wanted.m_nPoints, 365);
    EXPECT_EQ(wanted.m_nWantedLevel, 2);
    CWanted::SetMaximumWantedLevel(6);
}

TEST_F(Wanted, UnseenCrimesCountOnceAndLate) {
    CPed *victim = AddPed({ 5.0f, 0.0f, 1.0f });
    for(int i = 0; i < 3; i++)
        CEventList::RegisterEvent(EVENT_SHOOT_PED, EVENT_ENTITY_PED, victim, &player, 10000);
    EXPECT_EQ(wanted.m_nPoints, 0);
    Pass(2.5f);
    EXPECT_GE(wanted.m_nPoints, 28); // 30, of which a second or two take one each
    EXPECT_LE(wanted.m_nPoints, 30);
    Pass(3.0f);
    EXPECT_LE(wanted.m_nPoints, 27);

    for(uint32_t i = 0; i < 20; i++)
        wanted.RegisterCrime(CRIME_SHOOT_PED, {}, 100 + i, false);
    wanted.m_nPoints = 0;
    Pass(1.5f);
    EXPECT_GE(wanted.m_nPoints, 15 * 30 - 2) << "no more than the queue holds";
    EXPECT_LE(wanted.m_nPoints, 16 * 30);
}

TEST_F(Wanted, PoliceSeeItAtOnceAndForgetOneStar) {
    CPed *officer = AddOfficer({ 0.0f, 13.0f, 1.0f });
    CTestCar *car = AddCar({ 4.0f, 0.0f, 1.0f });
    CEventList::RegisterEvent(EVENT_STEAL_CAR, EVENT_ENTITY_VEHICLE, car, &player, 1500);
    EXPECT_EQ(wanted.m_nWantedLevel, 1);
    EXPECT_EQ(wanted.m_nPoints, 70);
    Pass(30.0f);
    EXPECT_EQ(wanted.m_nPoints, 70) << "as long as he stands there";
    officer->SetPedState(PED_DEAD);
    EXPECT_NEAR(PassUntilCalm(), 21.0f, 1.2f);
    EXPECT_EQ(CStats::WantedStarsEvaded, 1);

    CEventList::RegisterEvent(EVENT_SHOOT_COP, EVENT_ENTITY_PED, officer, &player, 1000);
    EXPECT_EQ(wanted.m_nWantedLevel, 2);
    Pass(60.0f);
    EXPECT_EQ(wanted.m_nWantedLevel, 2) << "two do not fade";
}

TEST_F(Wanted, NewCrimeBringsSuspendedStarsBack) {
    for(const float wait : { 10.0f, 21.0f }) {
        wanted.SetWantedLevel(3);
        wanted.RegisterCrime(CRIME_HIT_PED, {}, 1, false); // just before the paint
        wanted.Suspend();
        Pass(wait);
        EXPECT_EQ(wanted.m_nWantedLevel, 0);
        EXPECT_EQ(wanted.m_nMaxCopCars, 0);
        wanted.ReportCrimeNow(CRIME_HIT_PED, {}, false);
        EXPECT_EQ(wanted.m_nWantedLevel, wait < 20.0f ? 3 : 0);
    }
}

TEST_F(Wanted, PursuitEndsForAllWhoTakePart) {
    CCopPed *cops[] = { new CCopPed, new CCopPed };
    for(CCopPed *cop : cops) {
        city.Place(cop, BODY, { 30.0f, 0.0f, 1.0f });
        cop->m_bIsInPursuit = true;
        cop->m_nObjective = OBJECTIVE_KILL_CHAR_ON_FOOT;
    }
    wanted.m_apCopsInPursuit[1] = cops[0];
    wanted.m_apCopsInPursuit[4] = cops[1];
    Pass(1.1f);
    EXPECT_EQ(wanted.m_nCopsInPursuit, 2);
    EXPECT_EQ(wanted.m_apCopsInPursuit[0], cops[0]);
    EXPECT_EQ(wanted.m_apCopsInPursuit[1], cops[1]);
    EXPECT_EQ(wanted.m_apCopsInPursuit[4], nullptr);
    wanted.Reset();
    EXPECT_EQ(wanted.m_apCopsInPursuit[0], nullptr);
    EXPECT_FALSE(cops[0]->m_bIsInPursuit);
    EXPECT_EQ(cops[1]->m_nObjective, OBJECTIVE_NONE);
}

// ---------------------------------------------------------------- whom medics hear of

TEST_F(Wanted, MedicsHearOfEverybodyWhoDied) {
    gAccidentManager = {};
    CPed *dead[23];
    for(int i = 0; i < 23; i++) {
        dead[i] = AddPed({ 10.0f + static_cast<float>(i), 0.0f, 1.0f });
        dead[i]->m_fHealth = 0.0f;
    }
    dead[0]->m_nCreatedBy = PED_CREATED_BY_MISSION;
    dead[1]->bHasBodyPartMissing = true;
    for(CPed *ped : dead)
        for(int i = 0; i < 2; i++)
            CEventList::RegisterEvent(EVENT_PED_DIED, EVENT_ENTITY_PED, ped, nullptr, 250);
    Pass(0.1f);
    EXPECT_EQ(gAccidentManager.CountActiveAccidents(), NUM_ACCIDENTS);

    float distance;
    CAccident *nearest = gAccidentManager.FindNearestAccident({ 0.0f, 0.0f, 1.0f }, &distance);
    ASSERT_TRUE(nearest);
    EXPECT_EQ(nearest->m_pVictim, dead[2]);
    EXPECT_FLOAT_EQ(distance, 12.0f);
    nearest->m_nMedicsAttending = 2;
    nearest->m_nMedicsReviving = 1;
    EXPECT_EQ(gAccidentManager.FindNearestAccident({ 0.0f, 0.0f, 1.0f }, &distance)->m_pVictim, dead[3]);

    CWorld::Remove(dead[2]);
    delete dead[2];
    EXPECT_EQ(gAccidentManager.CountActiveAccidents(), NUM_ACCIDENTS - 1);
    gAccidentManager.ReportAccident(dead[22]);
    EXPECT_EQ(nearest->m_pVictim, dead[22]);
    EXPECT_EQ(nearest->m_nMedicsReviving, 0) << "the last victim's medic is not his";
    gAccidentManager.ReportAccident(dead[22]);
    EXPECT_EQ(gAccidentManager.CountActiveAccidents(), NUM_ACCIDENTS);
}
