#include "TestDemoCity.h"
#include "TestWorld.h"
#include "collision/ColStore.h"
#include "control/paths/PathFind.h"
#include "core/math/General.h"
#include "peds/body/Ped.h"
#include "peds/population/PedPlacement.h"
#include "peds/population/Population.h"

#include <vector>

// People who run to places all over the town.
TEST(Errands, LeadThroughTheTown) {
    const int NUM = 100;
    const float NEAREST = 50.0f, FARTHEST = 120.0f; // m
    CTestWorld world;
    TestDemoCity city;
    CColStore::LoadAllCollision();
    ThePaths.LoadPathFindData();
    ThePaths.PreparePathData();

    struct Errand {
        const CPed *ped;
        CVector goal;
    };
    std::vector<Errand> errands;
    const int first = ThePaths.GetFirstNode(PATH_PED), end = ThePaths.GetNodesEnd(PATH_PED);
    while(std::ssize(errands) < NUM) {
        const CPathNode &from = ThePaths.m_pathNodes[CGeneral::GetRandomNumberInRange(first, end)];
        const CPathNode &to = ThePaths.m_pathNodes[CGeneral::GetRandomNumberInRange(first, end)];
        CVector start = from.GetPosition(), goal = to.GetPosition();
        const float distance = (goal - start).Magnitude();
        if(from.group != to.group || distance < NEAREST || distance > FARTHEST)
            continue;
        start.z += 1.0f;
        CPedPlacement::FindZCoorForPed(&start);
        CPed *ped = CPopulation::AddPed(PEDTYPE_CIVMALE, 7, start);
        ped->m_nCreatedBy = PED_CREATED_BY_MISSION;
        ped->SetObjective(OBJECTIVE_RUN_TO_AREA, goal);
        errands.push_back({ ped, goal });
    }
    world.Run(70.0f, CWorld::Process);
    int numArrived = 0;
    for(const Errand &errand : errands)
        numArrived += (errand.ped->GetPosition() - errand.goal).Magnitude2D() < 3.0f;
    EXPECT_GE(numArrived, NUM * 9 / 10);
}
