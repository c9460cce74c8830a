#pragma once

class CMatrix;
class CPhysical;

// What the passes of a body tell its contacts: while it tries only a part of its way, which part of the frame that
// takes.
extern float partOfFrame;

// Between two spheres of a vehicle there is room for a thin wall, and one that spins backs away from it while its
// middle goes on. So no middle passes a building: true when it would have. It is back at `from` then, and no longer
// drives into the wall.
bool IsHeldByWall(CPhysical &body, const CMatrix &from);
