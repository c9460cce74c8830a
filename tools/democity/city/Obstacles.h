#pragma once

#include "city/Town.h"

namespace democity {

// What stands in the way of people: walls, posts, things on pavements, parked vehicles.
class Obstacles {
public:
    explicit Obstacles(const Town &town);
    // Metres on the map from somebody's feet to the nearest one that he would bump into; 0 inside, at most REACH.
    float RoomAt(Vec3 feet) const;
    static constexpr float REACH = 1.5f;

private:
    struct Part {
        std::vector<Vec2> outline; // two points or more
        float low, high;
    };
    void Add(Part part);
    void Add(const Solid &solid, const Matrix &place);

    std::vector<Part> m_parts;
    MapCells<size_t> m_cells{ 4 };
};

// Takes away parked cars that would stand in something, on a pavement or in a lane.
void KeepParkingFree(Town &town);

constexpr float RUNG_DISTANCE = 0.8f; // m

// A line across a way, from one edge to the other: people pass it somewhere.
struct Rung {
    Vec3 from, to;
    bool isStop = false; // here the way ends or divides
    Vec3 pos{};          // where they pass, and how much room they have there; at bends also on both ways to the next
    float room = 0;
};

// Leads people through, past what stands there. Returns the numbers of the rungs where the line bends, with both ends
// and all stops: between them one can walk straight on.
std::vector<size_t> FindLine(const Obstacles &obstacles, std::vector<Rung> &rungs);

} // namespace democity
