#pragma once

#include "TestWorld.h"
#include "animation/AnimatedPeople.h"
#include "collision/Collision.h"
#include "collision/TempColModels.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"
#include "entities/Building.h"
#include "peds/body/Ped.h"
#include "peds/kinds/PedStats.h"
#include "peds/population/Population.h"

#include <algorithm>
#include <memory>

// People of the demo city on a plain at height 0, on which one can put boxes. Their animations are loaded once for all
// tests of a suite.
class PeopleOnFlatGround : public testing::Test {
protected:
    static void SetUpTestSuite() { people = std::make_unique<AnimatedPeople>(); }
    static void TearDownTestSuite() { people.reset(); }

    static constexpr int PERSON = 1, GROUND = 1011;
    static constexpr float SOLES = 1.04f; // m below a ped's position

    PeopleOnFlatGround() {
        CCollision::Init();
        CTempColModels::Initialise();
        CModelInfo::GetModelInfo(PERSON)->SetColModel(&CTempColModels::ms_colModelPed1, false);
        CPedStats::Initialise();
        CTestCity::Place(new CBuilding, GROUND, { 0.0f, 0.0f, -1.0f });
    }
    ~PeopleOnFlatGround() override {
        CWorld::ShutDown();
        CPedStats::Shutdown();
        CCollision::Shutdown();
    }

    // Looks north and does what the test tells him, always at the same pace.
    CPed *AddPed(float x = 0.0f, float y = 0.0f) {
        CPed *ped = CPopulation::AddPed(PEDTYPE_CIVMALE, PERSON, { x, y, SOLES });
        ped->m_nCreatedBy = PED_CREATED_BY_MISSION;
        ped->SetPedState(PED_NONE);
        return ped;
    }
    void AddBox(const CVector &centre, const CVector &halfSize) {
        const int model = GROUND + 1 + m_numBoxes;
        m_boxes[m_numBoxes++] = std::make_unique<CTestModel>(model, halfSize);
        CTestCity::Place(new CBuilding, model, centre);
    }
    void Run(float seconds) { world.Run(seconds, CWorld::Process); }

    CTestWorld world;
    static inline std::unique_ptr<AnimatedPeople> people;
    CTestModel ground{ GROUND, { 300.0f, 300.0f, 1.0f } };

private:
    std::unique_ptr<CTestModel> m_boxes[8];
    int m_numBoxes = 0;
};
