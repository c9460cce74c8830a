/*
 * Loads small surface tables from a temporary folder and checks the grip limits read back for
 * pairs of surfaces. The file gives half a matrix, with one number more in each row than in the
 * last, and lookups must work in either order. The last test needs no file, as it asks only for
 * properties of single surfaces.
 */
#include "collision/SurfaceTable.h"

#include "TempFolder.h"
#include "collision/ColPoint.h"
#include "core/files/FileMgr.h"

#include <gtest/gtest.h>

static float Limit(uint8_t surfaceA, uint8_t surfaceB) {
    CColPoint point;
    point.surfaceA = surfaceA;
    point.surfaceB = surfaceB;
    return CSurfaceTable::GetAdhesiveLimit(point);
}

TEST(SurfaceTable, ReadsHalfATableAndFillsBothSides) {
    TempFolder folder;
    // Mixes separators, line ends, comments and a blank line. A lone dash takes up a column and
    // reads as 0, while -0.1 is a number: the fourth row is 0, 0.5, 0, 1.2. The last line comes
    // after the sixth row and must do no harm.
    folder.Write("data/surface.dat", "; comment\r\n\r\nTyre, 4\r\nHard 5\t1\n  ; another ; one\nRoad 5,1,1\n"
                                     "Loose - 0.5 - 1.2\nSand 2.5 0.6\nWater 0.8 0.2 -0.1 0.2 0.2 0.1\n99 9 9");
    CFileMgr::Initialise();
    // Case and slashes differ from the name written above, and the file must still be found.
    CSurfaceTable::Initialise("DATA\\SURFACE.DAT");

    EXPECT_EQ(Limit(SURFACE_TYRE, SURFACE_PED), 4.0f);
    EXPECT_EQ(Limit(SURFACE_GRASS, SURFACE_CAR_PANEL), 0.5f);
    EXPECT_EQ(Limit(SURFACE_CAR_PANEL, SURFACE_GRASS), 0.5f);
    EXPECT_EQ(Limit(SURFACE_GRASS, SURFACE_PED), 0.0f);
    EXPECT_EQ(Limit(SURFACE_GRASS, SURFACE_GRAVEL), 1.2f);
    EXPECT_EQ(Limit(SURFACE_WATER, SURFACE_PED), 0.8f);
    EXPECT_EQ(Limit(SURFACE_WATER, SURFACE_DEFAULT), -0.1f);
    EXPECT_EQ(Limit(SURFACE_SAND, SURFACE_SAND), 0.0f); // the row is too short
}

TEST(SurfaceTable, MissingOrCutFileLeavesZeros) {
    TempFolder folder;
    folder.Write("short.dat", "Tyre 4\nHard 5");
    CFileMgr::Initialise();
    CSurfaceTable::Initialise("short.dat");
    EXPECT_EQ(Limit(SURFACE_TYRE, SURFACE_CAR_PANEL), 5.0f);
    EXPECT_EQ(Limit(SURFACE_CAR_PANEL, SURFACE_CAR_PANEL), 0.0f);
    // The 5 read before must be gone, so a failed load may not keep the old table.
    CSurfaceTable::Initialise("missing.dat");
    EXPECT_EQ(Limit(SURFACE_TYRE, SURFACE_CAR_PANEL), 0.0f);
}

TEST(SurfaceTable, RainChangesTheGrip) {
    EXPECT_FLOAT_EQ(CSurfaceTable::GetWetMultiplier(SURFACE_GRASS, 0.5f), 0.8f);
    EXPECT_FLOAT_EQ(CSurfaceTable::GetWetMultiplier(SURFACE_DEFAULT, 0.5f), 0.875f);
    EXPECT_FLOAT_EQ(CSurfaceTable::GetWetMultiplier(SURFACE_SAND, 0.5f), 1.25f);
    // For 200 rain must change nothing, unlike for SURFACE_DEFAULT, although its group is still
    // the road.
    EXPECT_FLOAT_EQ(CSurfaceTable::GetWetMultiplier(200, 0.5f), 1.0f);
    EXPECT_EQ(CSurfaceTable::GetAdhesionGroup(200), ADHESIVE_ROAD);
    EXPECT_TRUE(CSurfaceTable::IsSoftLanding(SURFACE_BEACH));
}
