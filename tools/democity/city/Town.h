#pragma once

#include "art/Mesh.h"
#include "base/MapCells.h"
#include "city/Furniture.h"
#include "city/Streets.h"

#include <deque>
#include <map>

namespace democity {

// A part of the city that becomes a model: near, from afar, and its lit windows. All in world coordinates.
struct Piece {
    std::string name; // at most 15 letters
    std::string dictionary;
    int district = 0;
    Mesh mesh;
    Mesh coarser;  // stands in for it from some way off; empty: the mesh without its small parts
    Mesh far;      // one texture, of dictionary "far"
    Mesh farTrees; // a part of it that throws no shadow and brings its own light
    Mesh lights;   // windows that shine in the evening
    Solid solid;
    std::vector<ModelEffect> effects;
    int flags = 0;
    float drawDistance = 290;
    bool isFoliage = false; // full of holes: throws no shadow itself, and brings its own light
};

// Something that stands in many places: a lamp, a bench, a tree.
struct Furniture {
    std::string model;
    Vec3 pos;
    float heading = 0;
};

// A box inside thick walls: the game need not draw what it hides.
struct Occluder {
    Vec3 foot;                   // the middle of its lowest side
    float width, length, height; // width along x before it is turned
    float heading;
};

// Where a vehicle waits for a driver.
struct Parked {
    Vec3 pos;
    float heading;
    int model = -1;          // -1: what people drive around here
    bool isForStart = false; // unlocked, without an alarm, and there however near one is
};

// A floor with a door that moves: one corner, and the two beside it.
struct Garage {
    std::string name;
    Vec3 corner;
    Vec2 second, third;
    float ceiling;
    int type;
    bool hasSwingingDoor;
};

struct Room {
    Vec3 low, high;
};

// Where one comes to after death or arrest, and where a cab can wait for him. Degrees.
struct Comeback {
    bool isHospital;
    Vec2 place;
    float heading;
    Vec2 cab;
    float cabHeading;
};

// Heights of what one can walk on.
class GroundIndex {
public:
    void Add(const Mesh &mesh);
    // The highest ground at a place; `missing` where there is none.
    float At(Vec2 p, float missing = -100) const;

private:
    MapCells<Slope> m_slopes{ 8 };
};

// The city while it grows. Each builder adds pieces and furniture; later steps light them and write them down.
class Town {
public:
    StreetNetwork network;
    std::deque<Piece> pieces; // references stay valid
    std::map<const Block *, Piece *> lands;
    std::vector<Furniture> furniture;
    std::vector<Occluder> occluders;
    std::vector<Parked> parked;
    std::vector<Garage> garages;
    std::vector<Comeback> comebacks;
    std::vector<Room> roofed; // no rain falls here
    std::vector<Room> stairs; // too steep for a camera behind him: it stands beside them
    GroundIndex ground;
    int numParkings = 0;
    Mesh shade; // throws shadows but is not drawn: the crowns of trees

    Piece &NewPiece(const std::string &name, const std::string &dictionary, int district);
    void Put(const std::string &model, Vec2 place, float heading = 0, float raise = 0);
    // A tree that bends in the wind. From afar it is seen as a part of its block's land.
    void PutTree(const std::string &model, Vec2 place, const Block &block);
    Piece &LandOf(const Block &block) { return *lands.at(&block); }
};

// Angles for things that stand at a kerb: `inwards` points from the street to the houses.
inline float FacingStreet(Vec2 inwards) { return TurnOfY(inwards); } // the front looks along -y
inline float AcrossKerb(Vec2 inwards) { return TurnOfX(inwards); }

// Carriageways, kerbs, pavements, yards and the coast.
void BuildGround(Town &town);

// Blocks that are filled with rows of houses.
void BuildQuarters(Town &town);

// Lamps, lights, benches and trees along the streets.
void FurnishStreets(Town &town);

// Everything that is no row of houses: parks and woods, the town hall, the docks, the airfield ...
void BuildPlaces(Town &town);

} // namespace democity
