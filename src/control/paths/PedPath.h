#pragma once

#include <cstdint>

class CEntity;
class CPtrList;
class CVector;

const int PEDPATH_SIZE = 40; // cells on each side

// A cell of the ground. While the search goes on it hangs in the list of its distance.
struct CPedPathNode {
    bool bBlockade;
    uint8_t x, y;
    int16_t distance;
    CPedPathNode *prev;
    CPedPathNode *next;
};

// Finds a way round vehicles and objects between two near places, over a grid of cells that is laid round them for the
// moment. Knows nothing of walls, nor of the path network.
class CPedPath {
public:
    enum PathType : int8_t { PATH_ROUND_OBSTACLES = 0, PATH_STRAIGHT_ON = 1 }; // the latter minds nothing

    // Fills at most maxPoints points, from the start on, without the start itself. False when there is no way, when the
    // places are too far apart, and when nothing lies between them.
    static bool CalcPedRoute(int8_t pathType, CVector start, CVector target, CVector *route, int16_t *numPoints,
                             int16_t maxPoints);

private:
    static void AddBlockadeSectorList(CPtrList &list, CPedPathNode (*grid)[PEDPATH_SIZE], const CVector &origin);
    static void AddBlockade(CEntity *entity, CPedPathNode (*grid)[PEDPATH_SIZE], const CVector &origin);
    static void AddNodeToList(CPedPathNode *node, int16_t distance, CPedPathNode *lists);
    static void AddNodeToPathList(CPedPathNode *node, int16_t distance, CPedPathNode *lists);
    static void RemoveNodeFromList(CPedPathNode *node);
};
