#pragma once

#include "city/Plan.h"

#include <array>
#include <string>
#include <vector>

namespace democity {

constexpr float CROSSING_WIDTH = 3.2f; // m; only between its edges two cross-sections lie so far apart

// A cross-section of a street: the middle and both kerbs lie level.
struct Station {
    float along; // metres from the street's first node
    Vec3 middle;
    Vec2 left; // unit, to the left of the way from the first node to the second
};

struct Street {
    int from, to;
    StreetKind kind;
    std::vector<Station> stations; // between the two junctions
    float length;                  // of the whole middle line, node to node
    Vec3 At(float along) const;    // on the middle line
    std::vector<Vec3> line;        // the middle line, finely divided
    bool old = false;              // paved with stones
};

// One direction of a street. The land on its left belongs to a block.
struct Side {
    int street;
    bool forward; // from the street's first node to its second
};

struct Junction {
    std::string name;
    Vec3 pos;
    std::vector<Side> arms; // leaving it, counter-clockwise
    int NumCarArms(const std::vector<Street> &streets) const;
};

// A point of a block's edge, where the carriageway ends: the kerb's foot, and what lies behind the pavement.
struct KerbPoint {
    Vec3 outer;
    Vec3 inner;
    float along; // runs on round the block, in metres
    int side;    // index in Block::sides; -1 on the curve round a corner
};

struct Block {
    std::vector<Side> sides; // counter-clockwise
    std::vector<KerbPoint> kerb;
    // For each side: the first point of the kerb that belongs to it, and the one behind the last.
    std::vector<std::pair<int, int>> runs;
    const PlanArea *area = nullptr; // null: the sea
    Vec2 centre;
};

// The plan made into lines that fit: every point of a kerb is shared by the carriageway and the block behind it.
class StreetNetwork {
public:
    StreetNetwork();

    std::vector<Junction> junctions;
    std::vector<Street> streets;
    std::vector<Block> blocks;

    const Street &StreetOf(Side side) const { return streets[size_t(side.street)]; }
    bool HasCars(Side side) const { return FormOf(StreetOf(side).kind).cars; }
    int NodeAtStart(Side side) const { return side.forward ? StreetOf(side).from : StreetOf(side).to; }
    int NodeAtEnd(Side side) const { return side.forward ? StreetOf(side).to : StreetOf(side).from; }
    // Where cars on an arm of a junction wait for its traffic light. Null where there is none: boulevards have them,
    // and the streets that meet them.
    const Station *FindStopLine(Side arm) const;

private:
    void MakeStreets();
    void MakeCorners();
    void MakeStations();
    void TraceBlocks();
    std::vector<float> FindMouths(const Junction &junction) const;
    std::vector<float> FindStations(const Street &street, float start, float end) const;
    std::vector<float> CollectKerb(Block &block) const;
    void MakeKerb(Block &block) const;

    // By junction and arm: the curve of the kerb from that arm's left to the right of the next one.
    std::vector<std::vector<std::vector<Vec3>>> m_corners;
};

} // namespace democity
