#pragma once

#include "core/Rect.h"
#include "core/Vector.h"

#include <cstdint>

// What a vertical line met: as in CColPoint.
struct ColData {
    uint8_t SurfaceType;
    uint8_t PieceType;
};

// Where the sea and the other waters of the city are, and how high they stand. Heights of the surface follow the waves
// of the moment. Questions are a look-up, unless their comment says otherwise; off the map there is no water.
class CWaterLevel {
public:
    static const int MAX_LEVELS = 48;
    static const int SMALL_SECTORS = 128; // blocks each way
    static const int LARGE_SECTORS = 64;
    static constexpr float SMALL_SECTOR_SIZE = 32.0f; // m
    static constexpr float WORLD_START_X = -2448.0f;
    static constexpr float WORLD_START_Y = -2048.0f;
    static const uint8_t NO_WATER = 0x80; // in the block maps; else the number of the water's level

    static int32_t ms_nNoOfWaterLevels;
    static float ms_aWaterZs[MAX_LEVELS];
    static CRect ms_aWaterRects[MAX_LEVELS];
    static uint8_t aWaterBlockList[LARGE_SECTORS][LARGE_SECTORS];     // column, row; each is four of the fine ones
    static uint8_t aWaterFineBlockList[SMALL_SECTORS][SMALL_SECTORS]; // column, row

    // Reads the waters of the map. The first time it looks, from the level geometry, which blocks anybody can see, and
    // keeps the answer in DATA\waterpro.dat: whoever changes the map deletes that file.
    static void Initialise(const char *fileName);
    static void Shutdown() {}

    // False where there is no water, and where it stands more than 3 m above z: one is in a tunnel then.
    static bool GetWaterLevel(float x, float y, float z, float *pfOutLevel, bool bDontCheckZ);
    static bool GetWaterLevelNoWaves(float x, float y, float z, float *pfOutLevel);
    static float GetWaterWavesOnly(int16_t x, int16_t y);
    static CVector GetWaterNormal(float x, float y);    // everywhere, water or not
    static float CalcDistanceToWater(float x, float y); // 0 to 250 m; looks at up to 19 x 19 blocks

    // These two shoot a line down. Null for what nobody wants to know; untouched when the answer is false.
    static bool GetWaterDepth(const CVector &pos, float *pDepth, float *pLevel, float *pGround);
    static bool GetGroundLevel(const CVector &pos, float *pOutLevel, ColData *pData, float fDistance);
    static bool GetGroundLevel_WS(const CVector &pos, float *pOutLevel, ColData *pData, float fDistance);
    static bool IsLocationOutOfWorldBounds_WS(const CVector &pos, int nMargin); // in sectors of the world

    static void AddWaterLevel(float left, float top, float right, float bottom, float z);
    static bool WaterLevelAccordingToRectangles(float x, float y, float *pOut);

private:
    static bool ReadCache();
    static void WriteCache();
    static void ReadLevels(const char *fileName);
    static void FillBlocks();
    static void RemoveHiddenBlocks();
    static bool TestVisibilityForFineWaterBlocks(const CVector &point); // true: nobody sees it
    static bool IsBlockHidden(int column, int row);
    static void RemoveIsolatedWater();
    static void FillLargeBlocks();
    static int FindLevel(float x, float y); // -1 where it is dry
};
