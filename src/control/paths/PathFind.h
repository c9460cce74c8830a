// control/paths: the network of streets and pavements, and ways through it.
#pragma once

#include "control/paths/PathNode.h"
#include "core/math/Vector.h"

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

    // --- PathRecords.cpp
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

// What a connection says beside the node that it leads to.
const uint16_t CONNECTION_NODE = 0x3FFF;
const uint16_t CONNECTION_PED_LIGHT = 0x4000;
const uint16_t CONNECTION_CROSSES_ROAD = 0x8000;

const float WHOLE_MAP = 999999.9f; // m, as a limit that limits nothing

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

    int GetNumLanes(int direction) const { return direction < 0 ? numRightLanes : numLeftLanes; }
    // In lanes: from the middle of the road to the middle of the first lane. One-way streets use their whole width.
    float OneWayLaneOffset() const {
        if(numLeftLanes == 0 || numRightLanes == 0)
            return 0.5f - 0.5f * (numLeftLanes + numRightLanes);
        return width / 80.0f + 0.5f;
    }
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
    int32_t m_lastPedNodeTried; // for a new ped: the search goes on there, so that every street gets its turn
    CPathNode m_searchNodes[NUM_PATHSEARCHBUCKETS]; // heads of the search's lists

    // --- PathRecords.cpp
    void Init();

    // The nodes of a type are [first, end).
    int GetFirstNode(uint8_t type) const { return type == PATH_CAR ? 0 : m_numCarPathNodes; }
    int GetNodesEnd(uint8_t type) const { return type == PATH_CAR ? m_numCarPathNodes : m_numPathNodes; }

    // Where a connection leads: those of a node are [firstLink, firstLink + numLinks).
    int GetConnectedIndex(int connection) const { return m_connections[connection] & CONNECTION_NODE; }
    CPathNode &GetConnectedNode(int connection) { return m_pathNodes[GetConnectedIndex(connection)]; }
    const CPathNode &GetConnectedNode(int connection) const { return m_pathNodes[GetConnectedIndex(connection)]; }

    // --- Records of the data files: PathRecords.cpp. `node` is the number of the record in its model or group; with
    // the last one, number 11, a group is complete. What does not fit is left out.
    void AllocatePathFindInfoMem(int16_t numModels);
    void RegisterMapObject(CTreadable *object);
    void StorePlacedRecords(int id, const CMatrix &place); // of a model that stands there and is no such object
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

    // --- Makes the network of them, and lets go of them: PathRecords.cpp, PathBuild.cpp
    int LoadPathFindData(); // the network is always built from the data files: there is nothing to load, 0
    void PreparePathData();
    // From the space of a registered object to the world's.
    void CalcNodeCoors(float x, float y, float z, int mapObject, CVector *outCoors) const;

    // --- Which node: PathQueries.cpp. Each of these looks at every node of the type: for scripts and rare events, not
    // for each frame of each car. Heights count threefold. -1 when there is none, where nothing else is said.
    int FindNodeClosestToCoors(CVector pos, uint8_t type, float maxDist, bool ignoreDisabled = false,
                               bool ignoreBetweenLevels = false, bool ignoreMarked = false, bool water = false) const;
    int FindNodeClosestToCoorsFavourDirection(CVector pos, uint8_t type, float dirX, float dirY) const; // 0 for none
    void FindNodePairClosestToCoors(CVector pos, uint8_t type, int *node1, int *node2, float *heading, float minDist,
                                    float maxDist, bool ignoreDisabled, bool ignoreBetweenLevels,
                                    bool water) const; // neighbours that lie more than minDist apart
    int FindNthNodeClosestToCoors(CVector pos, uint8_t type, float maxDist, bool ignoreDisabled,
                                  bool ignoreBetweenLevels, int n, bool water); // 0 is the nearest

    // --- Where a car stands on a node: in a lane, not in the middle (PathQueries.cpp). Headings are degrees.
    CVector FindNodeCoorsForScript(int node) const;
    float FindNodeOrientationForCarPlacement(int node) const;
    float FindNodeOrientationForCarPlacementFacingDestination(int node, float x, float y, bool towards) const;

    // --- Where somebody may appear around a point: PathQueries.cpp. False when this try finds no place; then ask again
    // next frame. Cars: on a road that crosses the circle with the radius `range`, in front or not as seen along (dirX,
    // dirY).
    bool GenerateCarCreationCoors(float x, float y, float dirX, float dirY, float range, float dotLimit, bool inFront,
                                  CVector *pos, int *node1, int *node2, float *fraction, bool allowDisabled) const;
    // People: on a pavement, on the ground. The other limits hold for places that the camera does not see.
    bool GeneratePedCreationCoors(float x, float y, float minDist, float maxDist, float minDistOffScreen,
                                  float maxDistOffScreen, CVector *pos, int *node1, int *node2, float *fraction,
                                  const CMatrix *camMatrix);
    float CalcRoadDensity(float x, float y) const;                        // lanes around a point
    bool TestCoorsCloseness(CVector target, uint8_t type, CVector start); // along the streets

    // --- A place somewhere across the width of the path: PathQueries.cpp
    CVector TakeWidthIntoAccountForWandering(const CPathNode *node, uint16_t random) const;
    void TakeWidthIntoAccountForCoors(const CPathNode *node1, const CPathNode *node2, uint16_t random, float *x,
                                      float *y) const;

    bool TestForPedTrafficLight(const CPathNode *from, const CPathNode *to) const;
    bool TestCrossesRoad(const CPathNode *from, const CPathNode *to) const;

    // --- Routes: PathSearch.cpp. Below 0, a node stands for the one nearest to its place. Fills at most maxNumNodes of
    // them, the start first; without a route there are none and the length is 100,000.
    void DoPathSearch(uint8_t type, CVector start, int startNode, CVector target, CPathNode **intermediateNodes,
                      int16_t *numNodes, int16_t maxNumNodes, CVehicle *vehicle, float *distance, float maxDistance,
                      int targetNode);
    static void RemoveBadStartNode(CVector pos, CPathNode **nodes, int16_t *numNodes); // one that lies behind

    // The neighbour most in a direction, for who walks without a goal: 0 is north, 2 east, and so on. The node itself
    // at a dead end, null without a network.
    void FindNextNodeWandering(uint8_t type, CVector pos, CPathNode **lastNode, CPathNode **nextNode, uint8_t direction,
                               uint8_t *nextDirection);

    // --- Closed roads, and roads between two parts of the city: PathSwitches.cpp. Both spread along a road up to its
    // next junctions.
    void SwitchOffNodeAndNeighbours(int node, bool off);
    void SwitchRoadsOffInArea(float x1, float x2, float y1, float y2, float z1, float z2, bool off);
    void SwitchPedRoadsOffInArea(float x1, float x2, float y1, float y2, float z1, float z2, bool off);
    // The area lies `length` to the left of the line from the first point to the second.
    void SwitchRoadsInAngledArea(float x1, float y1, float z1, float x2, float y2, float z2, float length,
                                 uint8_t carRoads, uint8_t on);
    void MarkRoadsBetweenLevelsNodeAndNeighbours(int node);
    void MarkRoadsBetweenLevelsInArea(float x1, float x2, float y1, float y2, float z1, float z2);
    void PedMarkRoadsBetweenLevelsInArea(float x1, float x2, float y1, float y2, float z1, float z2);

    // --- Saved games hold these two switches of each node: PathSwitches.cpp
    void Save(uint8_t *buffer, uint32_t *size) const;
    void Load(const uint8_t *buffer, uint32_t size);

    // --- PathDebug.cpp
    void DisplayPathData() const; // around the camera, as far as the three switches below say

private:
    // --- PathRecords.cpp, PathBuild.cpp
    void FreePathFindInfoMem();
    void PreparePathDataForType(ePathType type, const CPathInfoForObject *objectInfo, float maxSeparation,
                                const CPathInfoForObject *detachedInfo, int numDetached);
    void CountFloodFillGroups(ePathType type);

    // --- PathSearch.cpp
    // Links of the search lists: -1 none, below 512 the head of a list, above that a node.
    CPathNode *GetNode(int16_t code);
    int16_t GetIndex(const CPathNode *node) const;
    void AddNodeToList(CPathNode *node, int distance);
    void RemoveNodeFromList(CPathNode *node);
    int GetStepLength(int connection) const;
    bool SpreadDistances(CPathNode *target, const CPathNode *start);
    CPathNode *FindNextOnRoute(const CPathNode &node);

    // --- PathQueries.cpp, PathSwitches.cpp, PathDebug.cpp
    uint16_t FindConnection(const CPathNode *from, const CPathNode *to) const;
    void SwitchNodesOffInArea(uint8_t type, const CVector &min, const CVector &max, bool off);
    void MarkNodesBetweenLevelsInArea(int first, const CVector &min, const CVector &max);
    void DisplayNodes(uint8_t type) const;
    void DisplayCarPathLinks() const;
};

extern CPathFind ThePaths;

extern bool gbShowCarPaths;
extern bool gbShowCarPathsLinks;
extern bool gbShowPedPaths;
