#pragma once

class CMatrix;
class CPhysical;

// What the passes of a body tell its contacts: while it tries only a part of its way, which part of the frame that
// takes.
extern float partOfFrame;

// A body is pushed out of a wall on the side where the centres of its spheres are. A thin wall finds room between two
// of them, and one that spins backs away from it while its middle goes on. So no vehicle's middle passes a building,
// nor do the small spheres of a bike: true when one would have. The body is back at `from` then, and has felt the wall.
bool IsHeldByWall(CPhysical &body, const CMatrix &from);
