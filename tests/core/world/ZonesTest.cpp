#include "core/world/Zones.h"

#include "Reports.h"
#include "core/game/Clock.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

class Zones : public testing::Test {
protected:
    Zones() { CTheZones::Init(); }

    static void Create(const char *label, eZoneType type, CVector from, CVector to, eLevelName level = LEVEL_GENERIC) {
        std::string name = label;
        CTheZones::CreateZone(name.data(), type, from.x, from.y, from.z, to.x, to.y, to.z, level);
    }
    static std::string Name(CVector point, bool type0 = true, bool type1 = true) {
        const CZone *zone = CTheZones::FindSmallestNavigationZoneForPosition(&point, type0, type1);
        return zone ? zone->label : "";
    }
    static int Level(CVector point) { return CTheZones::GetLevelFromPosition(&point); }
};

TEST_F(Zones, WholeMapIsAZoneFromTheStart) {
    const CVector here(0.0f, 0.0f, 0.0f);
    EXPECT_EQ(Name(here, true, false), "YARB_C");
    EXPECT_EQ(Name(here, false, true), "");
    EXPECT_EQ(Level(here), LEVEL_GENERIC);
    EXPECT_STREQ(CTheZones::FindInformationZoneForPosition(&here)->label, "CITYINF");
    EXPECT_EQ(CTheZones::GetZoneInfo(&here, 0), CTheZones::GetZoneInfo(&here, 1));
    EXPECT_EQ(CTheZones::GetZoneInfo(&here, 0)->carRatingThreshold[8], 1000);
}

TEST_F(Zones, FirstMapZoneGivesTheLevel) {
    Create("west", ZONE_MAP, { 0, 100, 100 }, { -100, -100, -100 }, LEVEL_1); // corners in any order
    Create("all", ZONE_MAP, { -200, -200, -100 }, { 200, 200, 100 }, LEVEL_2);
    EXPECT_EQ(Level({ -50, 0, 0 }), LEVEL_1);
    EXPECT_EQ(Level({ 0, 100, 100 }), LEVEL_1); // faces belong to it
    EXPECT_EQ(Level({ 0.1f, 100, 100 }), LEVEL_2);
    EXPECT_EQ(Level({ 0, 0, 101 }), LEVEL_GENERIC);
}

TEST_F(Zones, NavigationZonesFormATree) {
    Create("Harbour", ZONE_NAVIGATION_0, { 0, 0, 0 }, { 100, 100, 100 });
    Create("pier", ZONE_NAVIGATION_1, { 10, 10, 0 }, { 20, 20, 100 });
    Create("town and more", ZONE_NAVIGATION_0, { -100, -100, 0 }, { 100, 100, 100 }); // made after what lies in it
    CTheZones::PostZoneCreation();

    EXPECT_EQ(Name({ 15, 15, 1 }), "PIER");
    EXPECT_EQ(Name({ 15, 15, 1 }, true, false), "HARBOUR");
    EXPECT_EQ(Name({ 50, 50, 1 }), "HARBOUR");
    EXPECT_EQ(Name({ -50, 50, 1 }), "TOWN AN");
    EXPECT_EQ(Name({ -50, 50, 1 }, false, true), "");
    const CZone *zones = CTheZones::NavigationZoneArray;
    EXPECT_EQ(zones[2].parentZone, &zones[1]);
    EXPECT_EQ(zones[1].parentZone, &zones[3]);

    // Children come before their parents.
    EXPECT_EQ(CTheZones::NumberOfAudioZones, 3);
    const CVector harbour(50, 50, 1), sea(-1000, 0, 0);
    EXPECT_EQ(CTheZones::FindAudioZone(&harbour), 0);
    EXPECT_EQ(CTheZones::FindAudioZone(&sea), 2);
}

TEST_F(Zones, StreetsChangeWithTheHour) {
    Create("dock", ZONE_INFO, { 0, 0, 0 }, { 100, 100, 100 });
    Create("shops", ZONE_INFO, { 200, 0, 0 }, { 300, 100, 100 });
    Create("dock", ZONE_INFO, { 50, 0, 0 }, { 400, 100, 100 });
    const int16_t shares[NUM_ZONE_GANGS] = { 1, 2, 3, 4, 5, 6, 7, 8, 9 };
    int numDocks = 0;
    for(int zone = CTheZones::FindZoneByLabelAndReturnIndex("DOCK", ZONE_INFO); zone >= 0;
        zone = CTheZones::FindNextZoneByLabelAndReturnIndex("DOCK", ZONE_INFO), numDocks++) {
        CTheZones::SetZoneCarInfo(zone, 1, 10, 100, shares);
        CTheZones::SetZoneCarInfo(zone, 0, 40, 100, shares);
        CTheZones::SetPedGroup(zone, 1, 5);
        CTheZones::SetPedGroup(zone, 0, 9);
    }
    EXPECT_EQ(numDocks, 2);

    const CVector dock(60, 50, 50); // in both
    const struct {
        int hour, carDensity, pedGroup;
    } cases[] = { { 8, 10, 5 },  { 18, 10, 5 }, { 19, 10, 9 }, { 20, 20, 9 }, { 21, 30, 9 },
                  { 22, 40, 9 }, { 4, 40, 9 },  { 5, 40, 5 },  { 6, 29, 5 },  { 7, 19, 5 } }; // cut, not rounded
    for(const auto &c : cases) {
        CClock::ms_nGameClockHours = static_cast<uint8_t>(c.hour);
        CZoneInfo info;
        CTheZones::GetZoneInfoForTimeOfDay(&dock, &info);
        EXPECT_EQ(info.carDensity, c.carDensity) << c.hour;
        EXPECT_EQ(info.pedGroup, c.pedGroup) << c.hour;
        EXPECT_NEAR(info.gangCarThreshold[8], 145, 1) << c.hour;
    }

    CTheZones::SetCarDensity(99, 1, 7); // there is none
    EXPECT_EQ(TakeReports(), 1);
}

TEST_F(Zones, FullArraysRefuseMore) {
    for(int i = 0; i < NUMINFOZONES; i++)
        Create("dock", ZONE_INFO, { 0, 0, 0 }, { 1, 1, 1 });
    EXPECT_EQ(CTheZones::TotalNumberOfInfoZones, NUMINFOZONES);
    EXPECT_EQ(CTheZones::TotalNumberOfZoneInfos, NUMZONEINFOS - 1);
    EXPECT_EQ(TakeReports(), 1);
}

// ---------------------------------------------------------------- saved games

class SavedZoneBlock : public Zones {
protected:
    SavedZoneBlock() : block(35808) {
        Create("town", ZONE_NAVIGATION_0, { 0, 0, 0 }, { 100, 100, 100 });
        Create("pier", ZONE_NAVIGATION_1, { 10, 10, 0 }, { 20, 20, 100 });
        Create("dock", ZONE_INFO, { 0, 0, 0 }, { 100, 100, 100 });
        Create("west", ZONE_MAP, { 0, 0, 0 }, { 100, 100, 100 }, LEVEL_2);
        CTheZones::PostZoneCreation();
        CTheZones::SetPedDensity(1, 1, 77);
        CTheZones::FindZoneByLabelAndReturnIndex("DOCK", ZONE_INFO);
        uint32_t size = 0;
        CTheZones::SaveAllZones(block.data(), &size);
        EXPECT_EQ(size, block.size());
    }
    template <class T>
    T &At(int offset) {
        return *reinterpret_cast<T *>(&block[offset]);
    }
    std::vector<uint8_t> block;
};

TEST_F(SavedZoneBlock, BringsEverythingBack) {
    EXPECT_EQ(memcmp(block.data(), "ZNS", 4), 0);
    EXPECT_EQ(At<int32_t>(4), 35800);
    EXPECT_STREQ(&At<char>(16 + 56), "TOWN");
    EXPECT_EQ(At<int32_t>(16 + 56 + 44), 2); // its first child
    EXPECT_EQ(At<uint16_t>(33584), 3);
    EXPECT_EQ(At<uint16_t>(35804), 2);

    CTheZones::Init();
    CTheZones::LoadAllZones(block.data(), 35808);
    const CVector pier(15, 15, 1);
    EXPECT_EQ(Name(pier), "PIER");
    EXPECT_EQ(Level(pier), LEVEL_2);
    EXPECT_EQ(CTheZones::GetZoneInfo(&pier, 1)->pedDensity, 77);
    EXPECT_EQ(CTheZones::GetZoneInfo(&pier, 0)->pedDensity, 12);
    EXPECT_EQ(CTheZones::FindIndex, 1);
    std::vector<uint8_t> again(block.size());
    uint32_t size;
    CTheZones::SaveAllZones(again.data(), &size);
    EXPECT_EQ(again, block);
}

TEST_F(SavedZoneBlock, DamagedOneChangesNothing) {
    const struct {
        const char *what;
        int offset;
        int16_t value;
    } damages[] = { { "letter of the tag", 0, 0x4141 },
                    { "size", 4, 99 },
                    { "navigation zones", 33584, 21 },
                    { "no navigation zone", 33584, 0 },
                    { "info zones", 33586, 170 },
                    { "map zones", 35804, -1 },
                    { "audio zones", 35806, 15 },
                    { "audio zone", 35776, 20 },
                    { "day record", 1136 + 56 + 40, 338 },
                    { "link", 16 + 56 + 44, 20 },
                    { "circle of links", 16 + 2 * 56 + 44, 1 } };
    for(const auto &damage : damages) {
        const int16_t good = At<int16_t>(damage.offset);
        At<int16_t>(damage.offset) = damage.value;
        CTheZones::Init();
        CTheZones::LoadAllZones(block.data(), 35808);
        EXPECT_GT(TakeReports(), 0) << damage.what;
        EXPECT_EQ(Name({ 15, 15, 1 }), "YARB_C") << damage.what;
        At<int16_t>(damage.offset) = good;
    }
    CTheZones::LoadAllZones(block.data(), 30000); // cut off
    EXPECT_GT(TakeReports(), 0);
    EXPECT_EQ(Name({ 15, 15, 1 }), "YARB_C");
}
