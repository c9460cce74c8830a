#pragma once

#include "core/math/Vector.h"

#include <cstdint>

// The volumes that collision models are made of, in the space of their model.

struct CSphere {
    CVector centre;
    float radius;
};

struct CBox {
    CVector min;
    CVector max;
};

struct CColSphere : CSphere {
    uint8_t surface; // what it is made of: eSurfaceType
    uint8_t piece;   // which part of its owner it is, 0 when that does not matter

    void Set(float radius, const CVector &centre, uint8_t surface, uint8_t piece) {
        this->radius = radius;
        this->centre = centre;
        this->surface = surface;
        this->piece = piece;
    }

    // Where a ray of unit direction enters and leaves; both points are left alone when it misses.
    bool IntersectRay(const CVector &from, const CVector &dir, CVector &near, CVector &far) const;
};

struct CColBox : CBox {
    uint8_t surface;
    uint8_t piece;

    void Set(const CVector &min, const CVector &max, uint8_t surface, uint8_t piece) {
        this->min = min;
        this->max = max;
        this->surface = surface;
        this->piece = piece;
    }
};

struct CColLine {
    CVector p0;
    CVector p1;

    CColLine() = default;
    CColLine(const CVector &p0, const CVector &p1) : p0(p0), p1(p1) {}
    void Set(const CVector &p0, const CVector &p1) { *this = CColLine(p0, p1); }
};

// Corners as indices into the vertices of the model. The side from which they go round clockwise is the front.
struct CColTriangle {
    uint16_t a, b, c;
    uint8_t surface;
};

typedef CVector CompressedVector; // vertices are kept as they are

// normal * p = dist. The tests look at the triangle along the axis that `dir` names.
struct CColTrianglePlane {
    enum Direction : uint8_t { DIR_X_POS, DIR_X_NEG, DIR_Y_POS, DIR_Y_NEG, DIR_Z_POS, DIR_Z_NEG };

    CVector normal;
    float dist;
    uint8_t dir;

    void Set(const CVector &a, const CVector &b, const CVector &c);
};
