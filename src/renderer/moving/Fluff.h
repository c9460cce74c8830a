#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CObject;
struct CPathPoint;

// A way through the city along which a mission moves up to six objects at once, like a train without rails. They face
// along it and move with the speed that this gives them, so that what touches them is pushed.
class CScriptPath {
public:
    static const int MAX_OBJECTS = 6;
    enum eState : int32_t { SCRIPTPATH_UNUSED, SCRIPTPATH_LOADED, SCRIPTPATH_MOVING };

    int32_t m_numPoints;
    CPathPoint *m_pPoints; // owned
    float m_fTotalLength;
    float m_fSpeed; // m a second
    float m_fPosition;
    float m_fObjectLength; // of the way between the two points that turn the objects
    eState m_state;
    CObject *m_pObjects[MAX_OBJECTS]; // registered references

    // Reads data\paths\spath<number>.dat. Without a way of at least two points in it the path stays unused.
    void InitialiseOne(int pathNumber, float objectLength);
    void SetObjectToControl(CObject *object); // ignored by an unused path and when six are there
    void Clear();
    void Update();

    // Untouched on a path without points.
    void FindCoorsFromDistanceOnPath(float distance, float *x, float *y, float *z) const;

private:
    void PlaceObject(CObject &object, const CVector &back, const CVector &front) const;
};

class CScriptPaths {
public:
    static const int NUM_PATHS = 3;
    static CScriptPath aArray[NUM_PATHS];

    static void Init();
    static void Shutdown();
    static void Update();
    static bool IsOneActive();

    static int FindUnused(); // -1 when a mission uses all

    static void Save(uint8_t *buffer, uint32_t *size);
    static void Load(uint8_t *buffer, uint32_t size);

    // Kept aside while an instant replay plays, beside the copied pools.
    static void Save_ForReplay();
    static void Load_ForReplay();
};
