#include "control/traffic/TrafficBirth.h"
#include "control/traffic/TrafficWatch.h"
#include "modelinfo/ModelInfo.h"

TEST_F(TrafficFlow, FillsTheStreetsAndKeepsMoving) {
    const char *minutes = std::getenv("PELTO_MINUTES"); // for a long look
    const float seconds = minutes ? static_cast<float>(std::atof(minutes)) * 60.0f : 20.0f;
    const struct {
        const char *name;
        CVector place;
    } places[] = { { "old town", { -60.0f, 110.0f, 14.0f } },
                   { "towers", { 150.0f, -100.0f, 14.0f } },
                   { "hill", { -250.0f, -150.0f, 14.0f } } };
    for(const auto &[name, place] : places) {
        LookFrom(place);
        const TrafficReport report = Watch(seconds);
        report.Print(name);
        EXPECT_GT(report.cars, 5 * report.frames) << name;
        EXPECT_GT(report.speed / report.cars, 4.0) << name;
        EXPECT_EQ(report.numRedLights, 0) << name;
        EXPECT_LE(report.touching.size(), 1u) << name;
    }
    if(minutes)
        for(int i = 0; i < NUM_CAR_BIRTH_RESULTS; i++)
            std::printf("  %s: %d\n", CarBirth::GetName(i), CarBirth::ms_results[i]);
}

TEST_F(TrafficFlow, DebugPlace) {
    LookFrom({ 150.0f, -100.0f, 14.0f });
    Watch(2.0f);
    for(const CVector place : { CVector(128.0f, -10.0f, 11.0f), CVector(136.0f, -46.0f, 11.0f) }) {
        CEntity *found[32];
        int16_t count = 0;
        CWorld::FindObjectsInRange(place, 12.0f, true, &count, 32, found, false, true, false, true, true);
        for(int i = 0; i < count; i++)
            std::printf("thing %d %s at %.1f %.1f type %d\n", found[i]->m_modelIndex,
                        CModelInfo::GetModelInfo(found[i]->m_modelIndex)->GetName(), found[i]->GetPosition().x,
                        found[i]->GetPosition().y, found[i]->m_entityType);
    }
    for(int i = 0; i < ThePaths.m_numCarPathNodes; i++) {
        const CVector p = ThePaths.m_pathNodes[i].GetPosition();
        if(std::abs(p.x - 132.0f) < 30.0f && std::abs(p.y + 15.0f) < 45.0f) {
            std::printf("node %d at %.1f %.1f:", i, p.x, p.y);
            for(int c = ThePaths.m_pathNodes[i].firstLink;
                c < ThePaths.m_pathNodes[i].firstLink + ThePaths.m_pathNodes[i].numLinks; c++) {
                const CCarPathLink &l = ThePaths.m_carPathLinks[ThePaths.m_carPathConnections[c]];
                std::printf(" ->%d (%.1f %.1f lanes %d %d w%d dir %d %d)", ThePaths.GetConnectedIndex(c), l.x / 8.0f,
                            l.y / 8.0f, l.numLeftLanes, l.numRightLanes, l.width, l.dirX, l.dirY);
            }
            std::printf("\n");
        }
    }
}
