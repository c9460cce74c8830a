#pragma once

#include "core/math/Vector.h"

#include <cstdint>

const int NUMATTRIBZONES = 704;

// What holds in an attribute zone.
enum eCullZoneAttribute : uint16_t {
    CULLZONE_CLOSE_CAMERA = 0x1,
    CULLZONE_STAIRS = 0x2,
    CULLZONE_INSIDE_CAMERA = 0x4, // none that looks in from outside
    CULLZONE_ROOFED = 0x8,        // no rain
    CULLZONE_NO_POLICE = 0x10,    // the police stop here
    CULLZONE_SUBWAY_VISIBLE = 0x80,
    CULLZONE_CALM_STREETS = 0x100, // no car chases: the police goes on on foot
    CULLZONE_AUDIO_200 = 0x200,
    CULLZONE_CLEAR_WATER = 0x400
};

// Metres, faces included.
struct CAttributeZone {
    int16_t minX, maxX;
    int16_t minY, maxY;
    int16_t minZ, maxZ;
    uint16_t attributes;     // eCullZoneAttribute bits
    int16_t wantedLevelDrop; // percent that crimes weigh less
};

// Boxes in which something is different, and what of that holds at the camera and at the player. The results are up to
// eight frames old: the work is spread.
class CCullZones {
public:
    static CAttributeZone aAttributeZones[NUMATTRIBZONES];
    static int32_t NumAttributeZones;
    static uint32_t CurrentFlags_Camera;
    static uint32_t CurrentFlags_Player;
    static int32_t CurrentWantedLevelDrop_Player;
    static bool bCurrentSubwayIsInvisible;
    static bool bAtBeachForAudio;

    static void Init();
    static void AddCullZone(const CVector &centre, float minX, float maxX, float minY, float maxY, float minZ,
                            float maxZ, uint16_t attributes, int16_t wantedLevelDrop);
    static void Update();
    static void UpdateAtBeachForAudio();

    static int32_t FindAttributesForCoors(CVector position, int32_t *wantedLevelDrop); // null: not asked for
    static CAttributeZone *FindZoneWithStairsAttributeForPlayer();

    static void MarkSubwayAsInvisible(bool isInvisible);
    static void ForceCullZoneCoors(CVector position) {}
};

// A quadrilateral with its corners in order, either way round.
bool IsPointWithinArbitraryArea(float x, float y, float x1, float y1, float x2, float y2, float x3, float y3, float x4,
                                float y4);
