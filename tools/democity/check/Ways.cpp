/*
 * Moves the solid faces of all placed things to where they stand in the map, sorts them into
 * cells, and then looks at every path point in use. The heights of the faces at that point tell
 * whether something blocks the way and, for people and cars, whether there is ground.
 */
#include "check/Ways.h"
#include "base/MapCells.h"
#include "check/Mistakes.h"
#include "check/Sweeps.h"

#include <algorithm>

namespace democity {

void CheckWays(const ReadFolder &folder, const std::map<std::string, ReadCollision> &collisions) {
    MapCells<Slope> solid(16);
    for(const ReadPlacement &placement : folder.placements) {
        const std::string name = Lower(placement.name);
        const auto found = collisions.find(name);
        // A thing without a collision record is neither ground nor an obstacle here.
        if(found == collisions.end())
            continue;
        const ReadCollision &record = found->second;
        const auto corner = [&](int i) { return placement.place.Point(record.vertices[size_t(i)]); };
        for(const ReadCollision::Face &f : record.faces) {
            const Slope slope{ corner(f.a), corner(f.b), corner(f.c) };
            solid.Add(slope.Extent(), slope);
        }
    }
    SweepWays(folder, collisions);
    for(const ReadPathPoint &point : ReadPaths(folder)) {
        if(point.kind == ReadPathPoint::NONE)
            continue;
        const int type = point.type;
        const Vec3 at = point.pos;
        // Stays empty where no face covers the point: then nothing blocks it, but people and cars
        // lack ground.
        std::vector<float> heights; // of everything solid above and below
        for(const Slope &slope : solid.At(at.Flat()))
            if(const std::optional<float> height = slope.HeightAt(at.Flat(), 1e-3f))
                heights.push_back(*height);
        const char *const who = type == 0 ? "people" : type == 1 ? "cars" : "boats";
        // With a point at 10 m, a face at 12 m blocks both people and cars, one at 13 m blocks
        // cars only. For boats the height of the face itself counts, not its distance from the
        // point.
        const auto blocks = [&](float height) {
            const float above = height - at.z;
            const bool isAwning = type == 0 && above > 2.5f && above < 4; // people pass below
            return type == 2 ? height > 3.5f : above > 1.5f && !isAwning;
        };
        if(std::any_of(heights.begin(), heights.end(), blocks))
            Wrong("the way of %s is blocked at %.1f, %.1f", who, double(at.x), double(at.y));
        if(type != 2 &&
           std::none_of(heights.begin(), heights.end(), [&](float h) { return std::abs(h - at.z) < 1.5f; }))
            Wrong("the way of %s has no ground at %.1f, %.1f, %.1f", who, double(at.x), double(at.y), double(at.z));
    }
}

} // namespace democity
