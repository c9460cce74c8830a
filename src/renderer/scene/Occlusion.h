#pragma once

#include "core/math/Vector.h"

#include <span>

const int NUM_OCCLUSION_VOLUMES = 350;
const int NUM_ACTIVE_OCCLUDERS = 32;

// An upright box inside of something solid: what lies behind it cannot be seen.
struct COccluder {
    CVector centre;
    float width, length, height;
    float angle; // degrees from the y axis
};

// The planes around everything that one box hides from the camera: its faces towards the camera, and one through the
// camera along each edge of its outline.
class CActiveOccluder {
public:
    // False when the camera is inside, or sees too little of it.
    bool Set(const COccluder &occluder, const CVector &camera);
    bool Hides(const CVector &centre, float radius) const;     // a sphere, wholly
    bool HidesBetween(std::span<const CVector> corners) const; // all that lies between them, wholly

    float GetWeight() const { return m_weight; } // how much of the view it takes

private:
    struct Plane {
        CVector normal; // points out of the hidden space
        float distance;
    };
    static const int MAX_PLANES = 9; // three faces and six edges

    void AddPlane(const CVector &normal, const CVector &point);

    Plane m_planes[MAX_PLANES];
    int m_numPlanes;
    float m_weight;
};

// The occlusion volumes of the map, and what the largest ones in view hide in this frame.
class COcclusion {
public:
    static COccluder aOccluders[NUM_OCCLUSION_VOLUMES];
    static int NumOccludersOnMap;

    static void Init();
    static void AddOne(float x, float y, float z, float width, float length, float height, float angle);

    static void ProcessBeforeRendering(); // once a frame, when the camera stands
    static bool IsPositionOccluded(const CVector &position, float radius);
    static bool IsAllOccludedBetween(std::span<const CVector> corners);
    static bool IsAABoxOccluded(const CVector &centre, const CVector &size);
    static void Render(); // all volumes of the map as lines

    static bool ms_bEnabled; // off: nothing is hidden

private:
    static CActiveOccluder aActiveOccluders[NUM_ACTIVE_OCCLUDERS];
    static int NumActiveOccluders;
};
extern bool bDispayOccDebugStuff;
