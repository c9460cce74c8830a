#include "peds/population/Population.h"
#include "TestDemoCity.h"
#include "TestWorld.h"
#include "collision/ColStore.h"
#include "control/paths/PathFind.h"
#include "core/game/Clock.h"
#include "core/streaming/Streaming.h"
#include "core/world/Zones.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "peds/body/Ped.h"
#include "peds/kinds/Gangs.h"
#include "renderer/sky/Weather.h"

#include <algorithm>
#include <cmath>
#include <set>

// The streets of the demo city at noon, around a camera that looks north.
class Streets : public testing::Test {
protected:
    static constexpr int DENSITY = 20, GROUP = 2;

    Streets() {
        CColStore::LoadAllCollision();
        ThePaths.LoadPathFindData();
        ThePaths.PreparePathData();
        CClock::SetGameClock(12, 0);
        CWeather::Rain = 0.0f;
        for(int i = 0; i < CTheZones::TotalNumberOfInfoZones; i++) {
            CTheZones::SetPedDensity(static_cast<uint16_t>(i), 1, DENSITY);
            CTheZones::SetPedGroup(static_cast<uint16_t>(i), 1, GROUP);
        }
        LookFrom(MARKET);
    }
    void LookFrom(const CVector &place) {
        TheCamera.SetPosition(place);
        TheCamera.CalculateDerivedValues();
    }
    void Run(float seconds) {
        world.Run(seconds, [] {
            CPopulation::Update(true);
            CWorld::Process();
        });
    }
    template <class Is>
    static int Count(Is is) {
        int count = 0;
        for(int i = 0; i < CPools::ms_pPedPool->GetSize(); i++)
            if(const CPed *ped = CPools::ms_pPedPool->GetSlot(i))
                count += is(*ped);
        return count;
    }
    static int CountAll() {
        return Count([](const CPed &) { return true; });
    }
    static void LoadGang(int gang) {
        CStreaming::RequestModel(CGangs::Gang[gang].m_nPedModel1, STREAMFLAGS_DEPENDENCY);
        CStreaming::RequestModel(CGangs::Gang[gang].m_nPedModel2, STREAMFLAGS_DEPENDENCY);
        CStreaming::LoadAllRequestedModels(false);
    }

    static inline const CVector MARKET{ -88.0f, 92.0f, 9.0f }, EAST{ 230.0f, -60.0f, 9.0f };
    CTestWorld world;
    TestDemoCity city;
};

TEST_F(Streets, FillAtOnceAndGoWithThePlayer) {
    Run(0.1f);
    EXPECT_GE(CountAll(), DENSITY / 2) << "the first picture is of a living street";
    Run(20.0f);
    EXPECT_GE(CountAll(), DENSITY - 3);
    EXPECT_LE(CountAll(), DENSITY + 6) << "a group may come last";

    LookFrom(EAST);
    Run(0.1f);
    EXPECT_GE(CountAll(), DENSITY / 2);
    EXPECT_EQ(Count([](const CPed &ped) { return (ped.GetPosition() - EAST).Magnitude2D() > 90.0f; }), 0);

    // By foot nobody sees them come or go.
    for(float way = 0.0f; way < 120.0f; way += 0.5f) {
        LookFrom(EAST + CVector(0.0f, way, 0.0f));
        Run(0.1f);
    }
    EXPECT_EQ(CPopulation::ms_nNumSeenComeOrGo, 0);
    CPopulation::PedDensityMultiplier = 0.0f;
    LookFrom(MARKET);
    Run(1.0f);
    EXPECT_EQ(CountAll(), 0);
    CPopulation::CountEverybody();
    EXPECT_EQ(CPopulation::ms_nTotalPeds, 0);
}

TEST_F(Streets, HaveRoomForGangsAsAWhole) {
    LoadGang(0);
    CPopulation::ms_bScreenIsDark = true;
    CVector place = MARKET;
    const struct {
        void (*make)(ePedType, int, const CVector &);
        int wanted, least;
    } gangs[] = {
        { CPopulation::PlaceGangMembersInFormation, 2, 0 }, // two are no gang
        { CPopulation::PlaceGangMembersInFormation, 5, 3 },
        { CPopulation::PlaceGangMembersInCircle, 1, 0 },
        { CPopulation::PlaceGangMembersInCircle, 5, 3 },
    };
    for(const auto &gang : gangs) {
        gang.make(PEDTYPE_GANG1, gang.wanted, place);
        const int count = CountAll();
        EXPECT_LE(count, gang.wanted);
        EXPECT_GE(count, gang.least);
        EXPECT_EQ(Count([](const CPed &ped) { return ped.m_leader != nullptr; }), std::max(count - 1, 0));
        const int chatting = Count([](const CPed &ped) { return ped.m_nPedState == PED_CHAT; });
        EXPECT_EQ(chatting, gang.make == CPopulation::PlaceGangMembersInCircle ? count / 2 * 2 : 0);
        for(int i = 0; i < CPools::ms_pPedPool->GetSize(); i++)
            if(CPed *ped = CPools::ms_pPedPool->GetSlot(i))
                CPopulation::RemovePed(ped);
    }
    CPopulation::ms_bScreenIsDark = false;
}

TEST_F(Streets, ShowWhoBelongsThere) {
    std::set<int> inSun, inRain, men, women;
    for(int i = 0; i < 300; i++) {
        inSun.insert(CPopulation::ChooseCivilianOccupation(GROUP));
        int man, woman;
        CPopulation::ChooseCivilianCoupleOccupations(GROUP, man, woman);
        if(man != -1 && woman != -1) {
            men.insert(man);
            women.insert(woman);
        }
    }
    CWeather::Rain = 0.5f;
    int numBathers = 0;
    for(int i = 0; i < 300; i++) {
        numBathers += CPopulation::IsSunbather(CPopulation::ChooseCivilianOccupation(GROUP));
        EXPECT_FALSE(CPopulation::IsSunbather(CPopulation::ChooseNextCivilianOccupation(GROUP)));
    }
    EXPECT_EQ(inSun.size(),
              std::set<int>(CPopulation::ms_pPedGroups[GROUP], CPopulation::ms_pPedGroups[GROUP + 1]).size());
    EXPECT_LT(numBathers, 40) << "bathers stay at home in the rain";
    EXPECT_TRUE(std::ranges::all_of(men, CPopulation::IsMale));
    EXPECT_TRUE(std::ranges::all_of(women, CPopulation::IsFemale));
    EXPECT_GE(women.size(), 2u);
    EXPECT_EQ(CPopulation::ChooseCivilianOccupation(NUM_PED_GROUPS), -1) << "scripts may name any group";
}
