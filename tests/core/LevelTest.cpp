#include "TestDemoCity.h"
#include "core/DataFile.h"

#include <gtest/gtest.h>

#include <fstream>

// Lines of a section, counted without the loader.
static int CountRecords(const char *file, const std::string &section) {
    std::ifstream lines(TestData(file));
    int count = 0;
    bool isInside = false;
    for(std::string line; std::getline(lines, line);) {
        if(line.starts_with("end"))
            isInside = false;
        count += isInside && !line.starts_with("#");
        if(line.starts_with(section))
            isInside = true;
    }
    return count;
}

TEST(Level, EverythingOfTheDemoCityFindsItsPlace) {
    const int badLines = CDataFile::GetNumBadLines();
    TestDemoCity city;
    EXPECT_EQ(CDataFile::GetNumBadLines(), badLines);
    const int numPlaced = CPools::ms_pBuildingPool->GetNoOfUsedSpaces() + CPools::ms_pDummyPool->GetNoOfUsedSpaces();
    EXPECT_EQ(numPlaced, CountRecords("DATA/MAPS/CITY.IPL", "inst"));
}
