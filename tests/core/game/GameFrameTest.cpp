#include "core/game/Game.h"
#include "core/game/Timer.h"

#include <gtest/gtest.h>

TEST(GameFrame, StreetsFillOnlyWhenThereIsTime) {
    static const struct {
        double fixedStep;
        uint32_t streaming, population; // ms
        bool people, cars;
    } rows[] = {
        { 0.0, 2, 1, true, true },   { 0.0, 3, 1, false, false },  { 0.0, 2, 2, true, false },
        { 33.3, 50, 1, true, true }, { 33.3, 50, 2, true, false },
    };
    for(const auto &row : rows) {
        CTimer::ms_fixedStepMs = row.fixedStep;
        const bool people = CGame::HasTimeForNewPeople(row.streaming);
        EXPECT_EQ(people, row.people);
        EXPECT_EQ(CGame::HasTimeForNewCars(people, row.population), row.cars);
    }
    CTimer::ms_fixedStepMs = 0.0;
}
