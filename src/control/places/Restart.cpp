/*
 * Keeps the places where the player comes back after death or arrest, and picks one when asked.
 * Both kinds share one search: a pending override wins, then the nearest point on the wanted
 * level, then the nearest on any level, then a car path node, and last the spot he is at. Each
 * list is a fixed array with a count, and only the counted part is searched. Saving and loading
 * must go through the fields in the same order, as the block has no names for them.
 */
#include "control/places/Restart.h"

#include "control/paths/PathFind.h"
#include "core/debug/Debug.h"
#include "core/files/SaveBuffer.h"
#include "core/world/World.h"
#include "core/world/Zones.h"

#include <algorithm>
#include <span>

CRestart::Point CRestart::HospitalRestartPoints[NUM_RESTART_POINTS];
CRestart::Point CRestart::PoliceRestartPoints[NUM_RESTART_POINTS];
uint16_t CRestart::NumberOfHospitalRestarts;
uint16_t CRestart::NumberOfPoliceRestarts;
bool CRestart::bOverrideRestart;
CVector CRestart::OverridePosition;
float CRestart::OverrideHeading;
uint8_t CRestart::OverrideHospitalLevel;
uint8_t CRestart::OverridePoliceStationLevel;
bool CRestart::bFadeInAfterNextDeath = true;
bool CRestart::bFadeInAfterNextArrest = true;

void CRestart::Initialise() {
    std::fill(std::begin(HospitalRestartPoints), std::end(HospitalRestartPoints), Point());
    std::fill(std::begin(PoliceRestartPoints), std::end(PoliceRestartPoints), Point());
    NumberOfHospitalRestarts = NumberOfPoliceRestarts = 0;
    bOverrideRestart = false;
    OverridePosition = ZERO_VECTOR;
    OverrideHeading = 0.0f;
    OverrideHospitalLevel = OverridePoliceStationLevel = 0;
    bFadeInAfterNextDeath = bFadeInAfterNextArrest = true;
}

// The number is both the count and the next free index. With 7 points the new one goes to index 7
// and the count becomes 8; after that the array is full and further points are dropped.
static void Add(CRestart::Point *points, uint16_t &number, const CRestart::Point &point) {
    if(KX7_CHECK(number < NUM_RESTART_POINTS))
        points[number++] = point;
}

void CRestart::AddHospitalRestartPoint(const CVector &position, float heading) {
    Add(HospitalRestartPoints, NumberOfHospitalRestarts, { position, heading });
}

void CRestart::AddPoliceRestartPoint(const CVector &position, float heading) {
    Add(PoliceRestartPoints, NumberOfPoliceRestarts, { position, heading });
}

// There is room for one override, so a second call before it is used replaces the first.
void CRestart::OverrideNextRestart(const CVector &position, float heading) {
    bOverrideRestart = true;
    OverridePosition = position;
    OverrideHeading = heading;
}

// The last one when two are equally near; level -1 is any.
static const CRestart::Point *FindClosest(std::span<const CRestart::Point> points, const CVector &from, int level) {
    // Distances are compared squared, which saves the roots: a point 3000 m away gives 9,000,000,
    // below the limit of 16,000,000. Points beyond 4000 m are not found, even when the level does
    // not matter.
    const float FARTHEST = 4000.0f; // m
    float closest = FARTHEST * FARTHEST;
    const CRestart::Point *found = nullptr;
    for(const CRestart::Point &point : points) {
        const float distance = (point.position - from).MagnitudeSqr();
        const bool isOnLevel = level < 0 || CTheZones::GetLevelFromPosition(&point.position) == level;
        if(isOnLevel && distance <= closest) {
            closest = distance;
            found = &point;
        }
    }
    return found;
}

static void FindRestart(std::span<const CRestart::Point> points, int levelOverride, const char *kind,
                        const CVector &from, CVector *position, float *heading) {
    if(CRestart::bOverrideRestart) {
        // Cleared as it is handed out, so it serves one restart, whether the hospital or the
        // police search comes first.
        CRestart::bOverrideRestart = false;
        *position = CRestart::OverridePosition;
        *heading = CRestart::OverrideHeading;
        return;
    }
    // An override of 0 means the level of the position itself. With an override of 2 and a player
    // on level 1, level 2 is searched first.
    const int level = levelOverride ? levelOverride : CTheZones::GetLevelFromPosition(&from);
    const CRestart::Point *found = FindClosest(points, from, level);
    if(!found)
        found = FindClosest(points, from, -1);
    if(found) {
        *position = found->position;
        *heading = found->heading;
        return;
    }
    // Reached when the list is empty or its points are all too far away. A negative node means no
    // street either, and then he stays at the given position.
    const int node = ThePaths.FindNodeClosestToCoors(from, PATH_CAR, WHOLE_MAP);
    *position = node >= 0 ? ThePaths.m_pathNodes[node].GetPosition() : from;
    *heading = 0.0f;
    kx7_debug("Couldn't find a %s restart zone near the player %f %f %f->%f %f %f\n", kind, from.x, from.y, from.z,
              position->x, position->y, position->z);
}

void CRestart::FindClosestHospitalRestartPoint(const CVector &from, CVector *position, float *heading) {
    // The span ends at the count, so unused slots, which lie at the origin, cannot be chosen.
    FindRestart({ HospitalRestartPoints, NumberOfHospitalRestarts }, OverrideHospitalLevel, "hospital", from, position,
                heading);
}

void CRestart::FindClosestPoliceRestartPoint(const CVector &from, CVector *position, float *heading) {
    FindRestart({ PoliceRestartPoints, NumberOfPoliceRestarts }, OverridePoliceStationLevel, "police", from, position,
                heading);
}

// ---------------------------------------------------------------- saved games

static const uint32_t SAVE_SIZE = 292;

void CRestart::SaveAllRestartPoints(uint8_t *buffer, uint32_t *size) {
    *size = SAVE_SIZE;
    CSaveWriter writer(buffer);
    // The sum behind 292: two lists of 8 points at 16 bytes are 256, the counts 4, the flag with
    // its padding 4, the override place and heading 16, the last four bytes 4, which leaves 8 for
    // the header.
    writer.WriteHeader("RST", SAVE_SIZE);
    writer.Write(HospitalRestartPoints);
    writer.Write(PoliceRestartPoints);
    writer.Write(NumberOfHospitalRestarts);
    writer.Write(NumberOfPoliceRestarts);
    writer.Write(bOverrideRestart);
    // Fills the flag up to four bytes; loading skips the same three.
    writer.WriteZeros(3);
    writer.Write(OverridePosition);
    writer.Write(OverrideHeading);
    writer.Write(bFadeInAfterNextDeath);
    writer.Write(bFadeInAfterNextArrest);
    writer.Write(OverrideHospitalLevel);
    writer.Write(OverridePoliceStationLevel);
    writer.Finish(SAVE_SIZE);
}

// Points and override share this range, in degrees.
static float TakeHeading(float saved) { return TakeBetween(saved, -1000.0f, 1000.0f, 0.0f); }
void CRestart::Point::CheckHeading() { heading = TakeHeading(heading); }

void CRestart::LoadAllRestartPoints(uint8_t *buffer, uint32_t size) {
    CSaveReader reader(buffer, size);
    // The size is tested first, so the header is read only from a block of the right length, and
    // both tests come before any field is overwritten.
    if(!KX7_CHECK(size == SAVE_SIZE) || !reader.ReadHeader("RST"))
        return;
    reader.Read(HospitalRestartPoints);
    reader.Read(PoliceRestartPoints);
    // The counts bound later walks through the arrays, so a saved 20 becomes 8.
    NumberOfHospitalRestarts = std::min<uint16_t>(reader.Get<uint16_t>(), NUM_RESTART_POINTS);
    NumberOfPoliceRestarts = std::min<uint16_t>(reader.Get<uint16_t>(), NUM_RESTART_POINTS);
    // Read as a byte and compared, since a bool must not hold anything but 0 or 1.
    bOverrideRestart = reader.Get<uint8_t>() != 0;
    reader.Skip(3);
    reader.Read(OverridePosition);
    reader.Read(OverrideHeading);
    bFadeInAfterNextDeath = reader.Get<uint8_t>() != 0;
    bFadeInAfterNextArrest = reader.Get<uint8_t>() != 0;
    // Cuts a list at its first impossible position, because the counted part must have no gaps. If
    // the third of five is bad, two remain and the good ones after it are lost as well. The count
    // must already be within the array.
    const auto countGood = [](const Point *points, uint16_t count) {
        const Point *end =
            std::find_if_not(points, points + count, [](const Point &p) { return CWorld::CanBePlace(p.position); });
        return static_cast<uint16_t>(end - points);
    };
    NumberOfHospitalRestarts = countGood(HospitalRestartPoints, NumberOfHospitalRestarts);
    NumberOfPoliceRestarts = countGood(PoliceRestartPoints, NumberOfPoliceRestarts);
    bOverrideRestart = bOverrideRestart && CWorld::CanBePlace(OverridePosition);
    reader.Read(OverrideHospitalLevel);
    reader.Read(OverridePoliceStationLevel);
    reader.Finish();
    // Goes over all 8 slots of each list, including those past the count.
    for(Point *points : { HospitalRestartPoints, PoliceRestartPoints })
        std::for_each_n(points, NUM_RESTART_POINTS, [](Point &point) { point.CheckHeading(); });
    OverrideHeading = TakeHeading(OverrideHeading);
}
