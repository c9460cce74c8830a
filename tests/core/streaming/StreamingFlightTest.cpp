#include "TestDemoCity.h"
#include "core/game/Clock.h"
#include "core/game/Timer.h"
#include "core/math/General.h"
#include "core/streaming/Streaming.h"
#include "core/world/Zones.h"
#include "entities/Building.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/SimpleModelInfo.h"
#include "renderer/scene/Draw.h"
#include "renderer/scene/Renderer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

// Over the whole demo city, from west to east, with a quarter of the memory that its files need.
class StreamingFlight : public testing::Test {
protected:
    static constexpr int FRAMES_A_SECOND = 30;

    TestDemoCity city;
    std::set<CEntity *> drawn;

    StreamingFlight() {
        CTimer::ms_fixedStepMs = 1000.0 / FRAMES_A_SECOND;
        CTimer::ms_bNoMeasurement = true; // the disk always keeps up
        CDraw::ms_fFarClipZ = 1000.0f;
        CDraw::SetFOV(70.0f);
        CClock::ms_nGameClockHours = 12;
        size_t archive = 0;
        for(const CStreamingInfo &info : CStreaming::ms_aInfoForModel)
            archive += static_cast<size_t>(info.m_size) * CDSTREAM_SECTOR_SIZE;
        CStreaming::ms_memoryAvailable = archive / 4;
    }

    void Frame(const CVector &position) {
        CTimer::Update();
        TheCamera.GetMatrix().SetRotateZ(-HALFPI); // looks east
        TheCamera.SetPosition(position);
        TheCamera.CalculateDerivedValues();
        CTheZones::Update();
        CStreaming::Update();
    }

    static bool IsSeen(const CEntity &entity) {
        const auto *model = static_cast<const CSimpleModelInfo *>(CModelInfo::GetModelInfo(entity.m_modelIndex));
        const float distance = (entity.GetPosition() - TheCamera.GetPosition()).Magnitude();
        return entity.GetIsOnScreen() && distance < model->GetLargestLodDistance();
    }

    // What a renderer does: asks for what is missing and draws the rest.
    void Draw() {
        drawn.clear();
        const CVector &camera = TheCamera.GetPosition();
        for(CBuilding *building : *CPools::ms_pBuildingPool) {
            if(!building->GetIsOnScreen() || !CRenderer::ShouldModelBeStreamed(building, camera))
                continue;
            if(!building->m_rwObject)
                building->CreateRwObject();
            if(building->m_rwObject && IsSeen(*building))
                drawn.insert(building);
            else if(!building->m_rwObject)
                CStreaming::RequestModel(building->m_modelIndex, 0);
        }
    }
};

TEST_F(StreamingFlight, WhatIsOldGoesAndWhatIsDrawnStays) {
    const float SPEED = 40.0f; // m/s
    std::set<int> seenAtFirst;
    for(int frame = 0; frame < 40 * FRAMES_A_SECOND; frame++) {
        const float seconds = static_cast<float>(frame) / FRAMES_A_SECOND;
        Frame(CVector(-700.0f + SPEED * seconds, -100.0f, 20.0f));
        for(CEntity *entity : drawn)
            ASSERT_TRUE(entity->m_rwObject || !IsSeen(*entity)) << GetObjectName(entity->m_modelIndex);
        Draw();
        if(frame < FRAMES_A_SECOND)
            for(const CEntity *entity : drawn)
                seenAtFirst.insert(entity->m_modelIndex);
        if((frame + 1) % FRAMES_A_SECOND == 0) {
            char summary[100];
            CStreaming::GetSummary(summary, sizeof(summary));
            printf("%2.0f s, x %4.0f: %s, %zu drawn\n", seconds, TheCamera.GetPosition().x, summary, drawn.size());
            CStreaming::Validate();
        }
    }
    EXPECT_LE(CStreaming::ms_memoryUsed, CStreaming::ms_memoryAvailable);
    const auto numLeft = std::count_if(seenAtFirst.begin(), seenAtFirst.end(), CStreaming::IsLoaded);
    EXPECT_GT(seenAtFirst.size(), 300u);
    EXPECT_LT(numLeft, 100) << "the city behind is still loaded";
}
