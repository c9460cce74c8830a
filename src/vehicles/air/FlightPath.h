#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// A point of a way that something flies or drives along, as saved games hold it.
struct CPathPoint {
    float x, y, z;
    float distance;   // m from the first point, on the map
    uint8_t onGround; // of a runway
};
static_assert(sizeof(CPathPoint) == 20);

// A round that planes fly for ever. Places on it are metres from its first point, on the map.
struct CFlightCourse {
    CPathPoint *points = nullptr; // owned
    int32_t numPoints = 0;
    float length = 0.0f;   // 0 without a course
    float duration = 0.0f; // s, at the speeds of the course; the clock stretches it

    float Wrap(float distance) const;
    // The point at a distance. The search begins at `node`, which becomes the point before it.
    CVector FindPoint(float distance, int16_t &node) const;
    bool IsOnGround(int16_t node) const; // the way from this point to the next
};

// How an airliner moves on its course: from `startTime` on, position + speed x t + acceleration x t x t.
struct CPlaneLineBit {
    enum eType : uint8_t { STANDS, STEADY, ACCELERATES };
    eType type;
    float startTime; // s
    float position;  // m
    float speed;     // m/s
    float acceleration;
};
const int NUM_PLANE_LINE_BITS = 5;

const int NUM_AIRLINERS = 3, NUM_LIGHT_PLANES = 5, NUM_PATH_HELIS = 4;

extern CFlightCourse AirlinerCourse, LightPlaneCourse, HeliCourse;
extern float LandingPoint, TakeOffPoint;                      // on the course of the airliners; -1 when it has none
extern CPlaneLineBit aPlaneLineBits[NUM_PLANE_LINE_BITS + 1]; // the last one only ends the round

extern float PlanePathPosition[NUM_AIRLINERS], OldPlanePathPosition[NUM_AIRLINERS];
extern float PlanePathSpeed[NUM_AIRLINERS]; // m/s, as the two below
extern float PlanePath2Position[NUM_LIGHT_PLANES], PlanePath2Speed[NUM_LIGHT_PLANES];
extern float PlanePath3Position[NUM_PATH_HELIS], PlanePath3Speed[NUM_PATH_HELIS];
