#include "Reports.h"

#include "core/debug/Debug.h"

#include <gtest/gtest.h>

static int numTaken;

int TakeReports() {
    const int reports = kx7_assertCount() - numTaken;
    numTaken += reports;
    return reports;
}

class ReportListener : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo &) override { TakeReports(); }
    void OnTestEnd(const testing::TestInfo &) override {
        EXPECT_EQ(TakeReports(), 0) << "failed checks that the test did not expect: see the output";
    }
};

static const bool isListening = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new ReportListener);
    return true;
}();
