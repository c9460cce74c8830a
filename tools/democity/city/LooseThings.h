#pragma once

#include "base/MapCells.h"
#include "city/Town.h"

// What can be knocked over: the form in which it touches others, and where it stands.
namespace democity {

// A thing that moves touches others with its spheres only. They fill its boxes, and lie at the corners of what is seen
// of it if it can fall.
void AddSpheres(Solid &solid, const Mesh &mesh, bool canFall);
// Things turn about the origin of their model.
float MiddleHeight(const Solid &solid, float balance);

// Nothing loose may lie inside a hut or a tree: it would be pushed through the ground.
bool ReachesInto(const Furniture &thing, const Solid &solid, const Furniture &fixed, const Solid &fixedSolid);

// The ground as things feel it: its triangles leave the smooth shape of the land by some decimetres, more on the beach.
class Footing {
public:
    explicit Footing(const Town &town);
    // The surface nearest to the point, above or below it; the point's own height when there is none close by.
    float HeightAt(Vec3 point) const;

private:
    MapCells<Slope> m_slopes{ 20 };
};

} // namespace democity
