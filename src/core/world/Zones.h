#pragma once

#include "core/files/WideChar.h"
#include "core/math/Vector.h"

#include <cstdint>

enum eLevelName : int32_t { // part of the map
    LEVEL_GENERIC = 0,      // between the others, or all of them
    LEVEL_1 = 1,
    LEVEL_2 = 2
};

enum eZoneType : int32_t {
    ZONE_NAVIGATION_0, // districts
    ZONE_NAVIGATION_1, // what is shown in their place, where there is one
    ZONE_INFO,         // who lives and drives here
    ZONE_MAP           // gives the level
};

const int NUMNAVIGZONES = 20;
const int NUMINFOZONES = 169;
const int NUMMAPZONES = 39;
const int NUMZONEINFOS = 2 * NUMINFOZONES;
const int NUMAUDIOZONES = 14;

const int NUM_ZONE_CAR_CLASSES = 9;
const int NUM_ZONE_BOAT_CLASSES = 2;
const int NUM_ZONE_GANGS = 9;

// A box of the map with a name. Points on its faces are inside.
class CZone {
public:
    char label[8]; // text key of its name, in capitals
    float minX, minY, minZ;
    float maxX, maxY, maxZ;
    eZoneType type;
    eLevelName level;
    int16_t dayInfo, nightInfo; // of info zones: where their two records lie

    // Navigation zones form a tree: a zone lies wholly inside its parent.
    CZone *firstChild;
    CZone *parentZone;
    CZone *nextSibling;

    wchar *GetTranslatedName() const;
};

// Whom one meets in an info zone, by day or by night. Thresholds are out of 1000, each with the ones before it added.
class CZoneInfo {
public:
    int16_t carDensity;
    int16_t carRatingThreshold[NUM_ZONE_CAR_CLASSES];
    int16_t boatRatingThreshold[NUM_ZONE_BOAT_CLASSES];
    int16_t gangCarThreshold[NUM_ZONE_GANGS]; // on top of copCarThreshold
    int16_t copCarThreshold;
    uint16_t pedDensity;
    uint16_t gangPedThreshold[NUM_ZONE_GANGS]; // on top of copPedThreshold
    uint16_t copPedThreshold;
    uint16_t pedGroup;
};
static_assert(sizeof(CZoneInfo) == 68, "saved as it lies");

// Which part of the city a place belongs to: for names on the screen, for traffic and people, for loading the map. One
// zone of each kind covers everything from the start; the map's data adds the others, and scripts tune them.
class CTheZones {
public:
    static CZone NavigationZoneArray[NUMNAVIGZONES]; // the first is the root of the tree
    static CZone InfoZoneArray[NUMINFOZONES];
    static CZone MapZoneArray[NUMMAPZONES];
    static CZoneInfo ZoneInfoArray[NUMZONEINFOS];
    static int16_t AudioZoneArray[NUMAUDIOZONES]; // navigation zones that the police radio knows
    static uint16_t TotalNumberOfNavigationZones;
    static uint16_t TotalNumberOfInfoZones;
    static uint16_t TotalNumberOfMapZones;
    static int16_t TotalNumberOfZoneInfos;
    static uint16_t NumberOfAudioZones;
    static eLevelName m_CurrLevel; // of the player
    static int16_t FindIndex;      // where the search for a label stands

    static void Init();
    static void Update();
    static void CreateZone(char *name, eZoneType type, float x1, float y1, float z1, float x2, float y2, float z2,
                           eLevelName level); // the name becomes capitals
    static void PostZoneCreation();           // once all zones of the map are there

    // --- Where is that?
    static bool PointLiesWithinZone(const CVector *point, const CZone *zone);
    static eLevelName GetLevelFromPosition(const CVector *point);
    static CZone *FindInformationZoneForPosition(const CVector *point);
    static CZone *FindSmallestNavigationZoneForPosition(const CVector *point, bool wantType0, bool wantType1);
    static int16_t FindAudioZone(const CVector *point); // place in AudioZoneArray, -1 for none
    static CZoneInfo *GetZoneInfo(const CVector *point, uint8_t day);
    static void GetZoneInfoForTimeOfDay(const CVector *point, CZoneInfo *info); // blended in the evening and morning

    // --- Zones by label; several may share one. -1 for none.
    static int16_t FindZoneByLabelAndReturnIndex(const char *label, eZoneType type);
    static int16_t FindNextZoneByLabelAndReturnIndex(const char *label, eZoneType type);

    // --- Tuning of an info zone by day (not 0) or night. Shares are given one by one.
    static void SetZoneCarInfo(uint16_t zone, uint8_t day, int16_t carDensity, int16_t copCars,
                               const int16_t *gangCars);
    static void SetZoneCivilianCarInfo(uint16_t zone, uint8_t day, const int16_t *cars, const int16_t *boats);
    static void SetZonePedInfo(uint16_t zone, uint8_t day, int16_t pedDensity, int16_t gang0, int16_t gang1,
                               int16_t gang2, int16_t gang3, int16_t gang4, int16_t gang5, int16_t gang6, int16_t gang7,
                               int16_t gang8, int16_t cops);
    static void SetCarDensity(uint16_t zone, uint8_t day, uint16_t density);
    static void SetPedDensity(uint16_t zone, uint8_t day, uint16_t density);
    static void SetPedGroup(uint16_t zone, uint8_t day, uint16_t group);

    static void SaveAllZones(uint8_t *buffer, uint32_t *size);
    static void LoadAllZones(uint8_t *buffer, uint32_t size); // a block that cannot be right changes nothing

    // --- Parts of PostZoneCreation()
    static void InsertZoneIntoZoneHierarchy(CZone *zone);
    static bool InsertZoneIntoZoneHierRecursive(CZone *zone, CZone *parent);
    static bool ZoneIsEntirelyContainedWithinOtherZone(const CZone *zone, const CZone *other);
    static void InitialiseAudioZoneArray();
    static void AddZoneToAudioZoneArray(const CZone *zone);
    static void CheckZonesForOverlap(); // prints them
};
