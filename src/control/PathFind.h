#pragma once

#include "control/PathNode.h"
#include "core/Vector.h"

#include <cstddef>
#include <cstdint>

class CMatrix;
class CTreadable;
class CVehicle;

const int NUM_PATHNODES = 9650;
const int NUM_PATHCONNECTIONS = 20400;
const int NUM_CARPATHLINKS = 3500;
const int NUM_MAPOBJECTS = 1250;
const int NUM_PATHSEARCHBUCKETS = 512;
const int MAX_NODE_LINKS = 15;           // what the four bits of a node hold
const int16_t PATHDISTANCE_NONE = 32766; // of a node that the search under way has not reached

// --- Records of the data files, kept until the network is built from them
const int NUM_PATHRECORDS = 12; // of each model and each group
const int NUM_PATHMODELS = 4500;
const int NUM_DETACHED_CAR_GROUPS = 1024;
const int NUM_DETACHED_PED_GROUPS = 1214;
const int NUM_TEMPEXTERNALNODES = 4600;

enum ePathType : uint8_t { PATH_CAR, PATH_PED };

enum ePathRecordType : int8_t {
    PATHRECORD_UNUSED,
    PATHRECORD_EXTERNAL, // where the object or group joins its neighbours; becomes no node
    PATHRECORD_INTERNAL
};

// Internal records come first, so that the number of one is also the number of its node among those of the group.
struct CPathInfoForObject {
    float x, y, z; // m; of a model: relative to it
    int8_t type;
    int8_t next; // the record that this one is joined to, -1 none
    int8_t numLeftLanes;
    int8_t numRightLanes;
    uint8_t speedLimit;
    uint8_t width; // eighths of a metre
    uint16_t crossing : 1;
    uint16_t bReservedFlag : 1;
    uint16_t bUseInRoadBlock : 1;
    uint16_t bDisabled : 1;
    uint16_t bWaterPath : 1;
    uint16_t bBetweenLevels : 1;
    uint16_t : 2;
    uint16_t spawnRate : 4;

    // On the twelve records of a group: an external point that nothing leads from is turned, so that it names the
    // internal one that names it.
    static void SwapConnectionsToBeRightWayRound(CPathInfoForObject *records);
};

// Null before AllocatePathFindInfoMem() and once the network is built.
extern CPathInfoForObject *InfoForTileCars; // NUM_PATHRECORDS for each model id
extern CPathInfoForObject *InfoForTilePeds;
extern CPathInfoForObject *DetachedInfoForTileCars; // and for each group
extern CPathInfoForObject *DetachedInfoForTilePeds;
extern int32_t NumDetachedCarNodeGroups;
extern int32_t NumDetachedPedNodeGroups;

struct CTempExternalNode;
struct CTempNode;

// A stretch of road between two car nodes, shared by both directions.
// Traffic keeps right. Lanes are counted from pathNodeIndex: the right ones leave that node (direction of travel -1),
// the left ones arrive at it (+1).
struct CCarPathLink {
    int16_t x, y; // the middle, in eighths of a metre
    int16_t pathNodeIndex;
    int8_t dirX, dirY; // towards pathNodeIndex or away from it: 100 times the unit direction
    uint16_t numLeftLanes : 3;
    uint16_t numRightLanes : 3;
    uint16_t trafficLightDirection : 1; // clear: the light stands at pathNodeIndex
    uint16_t : 1;
    uint16_t trafficLightType : 2; // the phase that governs the link; 0 none
    uint8_t width;                 // of the strip between the two directions, in eighths of a metre
};

// The network of roads, waterways and pavements that everything in the city follows.
//
// Definition and placement files hand in records; once the map is placed, PreparePathData() makes one graph of them.
// The car nodes come first in it, the pedestrian nodes follow; the two are never joined. Questions read the arrays and
// cost what their comments say. Only the main thread may ask.
class CPathFind {
public:
    CPathNode m_pathNodes[NUM_PATHNODES];
    CCarPathLink m_carPathLinks[NUM_CARPATHLINKS];
    CTreadable *m_mapObjects[NUM_MAPOBJECTS]; // placed models with path records
    uint16_t m_connections[NUM_PATHCONNECTIONS];
    uint8_t m_distances[NUM_PATHCONNECTIONS]; // m, at most 255
    int16_t m_carPathConnections[NUM_PATHCONNECTIONS];
    int32_t m_numPathNodes;
    int32_t m_numCarPathNodes;
    int32_t m_numPedPathNodes;
    int16_t m_numMapObjects;
    int16_t m_numConnections;
    int32_t m_numCarPathLinks;
    uint8_t m_numGroups[2];
    CPathNode m_searchNodes[NUM_PATHSEARCHBUCKETS]; // heads of the search's lists

    void Init();

    // --- Records of the data files. `node` is the number of the record in its model or group; with the last one,
    // number 11, a group is complete. What does not fit is left out.
    void AllocatePathFindInfoMem(int16_t numModels);
    void RegisterMapObject(CTreadable *object);
    void StoreNodeInfoPed(int16_t id, int16_t node, int8_t type, int8_t next, int16_t x, int16_t y, int16_t z,
                          float width, bool crossing, uint8_t spawnRate);
    void StoreNodeInfoCar(int16_t id, int16_t node, int8_t type, int8_t next, int16_t x, int16_t y, int16_t z,
                          float width, int8_t numLeft, int8_t numRight, bool disabled, bool betweenLevels,
                          uint8_t speedLimit, bool roadBlock, bool water, uint8_t spawnRate);
    void StoreDetachedNodeInfoPed(int node, int8_t type, int next, float x, float y, float z, float width,
                                  bool crossing, bool disabled, bool betweenLevels, uint8_t spawnRate);
    void StoreDetachedNodeInfoCar(int node, int8_t type, int next, float x, float y, float z, float width,
                                  int8_t numLeft, int8_t numRight, bool disabled, bool betweenLevels,
                                  uint8_t speedLimit, bool roadBlock, bool water, uint8_t spawnRate, bool reserved);
};

extern CPathFind ThePaths;
