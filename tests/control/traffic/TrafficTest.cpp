#include "control/traffic/TrafficBirth.h"
#include "control/traffic/TrafficWatch.h"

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
        EXPECT_LE(report.touching.size(), 2u) << name;
    }
    if(minutes)
        for(int i = 0; i < NUM_CAR_BIRTH_RESULTS; i++)
            std::printf("  %s: %d\n", CarBirth::GetName(i), CarBirth::ms_results[i]);
}
