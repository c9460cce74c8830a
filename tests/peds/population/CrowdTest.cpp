#include "TestDemoCity.h"
#include "TestWorld.h"
#include "collision/ColStore.h"
#include "control/paths/PathFind.h"
#include "core/streaming/Streaming.h"
#include "peds/body/Ped.h"
#include "peds/population/PedPlacement.h"
#include "peds/population/Population.h"

#include <algorithm>
#include <cstdlib>

// People all over the demo city who go their ways, or run for their lives.
class Crowd : public testing::Test {
protected:
    static constexpr int NUM = 130;

    Crowd() {
        CTimer::ms_fixedStepMs = 1000.0 / 30.0;
        CColStore::LoadAllCollision();
        ThePaths.LoadPathFindData();
        ThePaths.PreparePathData();
        CStreaming::RequestModel(1, STREAMFLAGS_DEPENDENCY | STREAMFLAGS_MISSION);
        CStreaming::LoadAllRequestedModels(false);
        const int first = ThePaths.GetFirstNode(PATH_PED), count = ThePaths.GetNodesEnd(PATH_PED) - first;
        for(int i = 0; i < NUM; i++) {
            CVector place = ThePaths.m_pathNodes[first + i * count / NUM].GetPosition();
            place.z += 1.0f;
            CPedPlacement::FindZCoorForPed(&place);
            peds[i] = CPopulation::AddPed(PEDTYPE_CIVMALE, 1, place);
        }
    }
    // PELTO_CROWD: so many seconds, for a thorough measurement.
    static float GetSeconds(float usual) {
        const char *seconds = getenv("PELTO_CROWD");
        return seconds ? static_cast<float>(atof(seconds)) : usual;
    }
    void Run(float seconds) {
        for(float t = 0.0f; t < seconds; t += 1.0f / 30.0f) {
            CTimer::Update();
            CWorld::Process();
        }
    }
    // How many get less than so many metres from where they are.
    int CountResting(float seconds, float metres) {
        CVector before[NUM];
        for(int i = 0; i < NUM; i++)
            before[i] = peds[i]->GetPosition();
        Run(seconds);
        int count = 0;
        for(int i = 0; i < NUM; i++) {
            const bool rests = (peds[i]->GetPosition() - before[i]).Magnitude2D() < metres;
            count += rests;
            if(rests && getenv("PELTO_CROWD"))
                printf("%d at %.1f %.1f %.1f: state %d wait %d pace %d\n", i, before[i].x, before[i].y, before[i].z,
                       int(peds[i]->m_nPedState), peds[i]->m_nWaitState, peds[i]->m_nMoveState);
        }
        return count;
    }

    CTestWorld world;
    TestDemoCity city;
    CPed *peds[NUM];
};

TEST_F(Crowd, GoesItsWaysAndNobodyStands) {
    for(int i = 0; i < NUM; i++)
        peds[i]->SetWanderPath(static_cast<int8_t>(i % 8));
    Run(GetSeconds(20.0f));
    EXPECT_LT(CountResting(20.0f, 2.0f), NUM / 15);
}

TEST_F(Crowd, GetsAwayFromWhoeverThreatensIt) {
    CPed *danger[NUM / 2];
    for(int i = 0; i < NUM / 2; i++) {
        danger[i] = peds[2 * i];
        peds[2 * i + 1]->SetPosition(danger[i]->GetPosition() + CVector(1.0f, 1.0f, 0.0f));
        peds[2 * i + 1]->SetFlee(danger[i], 0);
    }
    Run(10.0f);
    int numNear = 0;
    for(int i = 0; i < NUM / 2; i++) {
        const float distance = (peds[2 * i + 1]->GetPosition() - danger[i]->GetPosition()).Magnitude2D();
        numNear += distance < 15.0f;
        if(distance < 15.0f && getenv("PELTO_CROWD"))
            printf("%d at %.1f %.1f: %.1f m, wait %d\n", i, danger[i]->GetPosition().x, danger[i]->GetPosition().y,
                   distance, peds[2 * i + 1]->m_nWaitState);
    }
    EXPECT_LT(numNear, NUM / 20);
}
