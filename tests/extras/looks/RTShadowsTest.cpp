#include "extras/looks/RTShadows.h"
#include "TestModels.h"
#include "renderer/sky/TimeCycle.h"

#include <gtest/gtest.h>

#include <cstring>

TEST(RTShadows, KnowPaintedShadowsByTheirName) {
    CTestModel shadow(700, CVector(1, 1, 1)), shed(701, CVector(1, 1, 1));
    strcpy(shadow.m_name, "hotelSHADow");
    strcpy(shed.m_name, "shed");
    EXPECT_TRUE(CRTShadows::IsBakedShadowModel(700));
    EXPECT_FALSE(CRTShadows::IsBakedShadowModel(701));
    EXPECT_FALSE(CRTShadows::IsBakedShadowModel(6500));
    EXPECT_FALSE(CRTShadows::IsBakedShadowModel(-1));
}

TEST(RTShadows, LeaveMoreBakedLightUnderAHighSun) {
    CVector &sun = CTimeCycle::m_VectorToSun[CTimeCycle::m_CurrentStoredValue];
    const CVector before = sun;
    sun.z = 0.0f;
    EXPECT_TRUE(CRTShadows::IsDark());
    EXPECT_FLOAT_EQ(CRTShadows::PrelitMargin(), 0.02f);
    sun.z = 0.25f;
    EXPECT_FLOAT_EQ(CRTShadows::PrelitMargin(), 0.11f);
    sun.z = 0.9f;
    EXPECT_FLOAT_EQ(CRTShadows::PrelitMargin(), 0.2f);
    sun = before;
}
