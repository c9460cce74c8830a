#pragma once

#include "TestDemoCity.h"
#include "TestWorld.h"
#include "collision/ColStore.h"
#include "control/paths/PathFind.h"
#include "core/events/EventList.h"
#include "core/game/Clock.h"
#include "core/player/PlayerInfo.h"
#include "core/streaming/Streaming.h"
#include "core/world/Zones.h"
#include "peds/body/Ped.h"
#include "peds/kinds/Gangs.h"
#include "peds/population/Population.h"
#include "renderer/scene/Draw.h"
#include "renderer/sky/Weather.h"

// The streets of the demo city at noon, around a camera that looks north.
class Streets : public testing::Test {
protected:
    static constexpr int DENSITY = 20, GROUP = 2;

    Streets() {
        FindPlayerInfo() = {};
        CDraw::ms_fAspectRatio = 4.0f / 3.0f;
        CDraw::SetFOV(70.0f);
        CPopulation::Initialise();
        CEventList::Initialise(); // a shot of the test before would frighten everybody for ever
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
        for(const CPed *ped : *CPools::ms_pPedPool)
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
