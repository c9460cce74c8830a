#include "collision/ColPrimitives.h"

#include <cfloat>

bool CColSphere::IntersectRay(const CVector &from, const CVector &dir, CVector &near, CVector &far) const {
    const CVector offset = from - centre;
    const float b = 2.0f * DotProduct(offset, dir);
    const float discriminant = b * b - 4.0f * (offset.MagnitudeSqr() - radius * radius);
    if(discriminant < 0.0f)
        return false;
    const float root = std::sqrt(discriminant);
    near = from + dir * ((-b - root) * 0.5f);
    far = from + dir * ((root - b) * 0.5f);
    return true;
}

void CColTrianglePlane::Set(const CVector &a, const CVector &b, const CVector &c) {
    const CVector ac = c - a, ab = b - a;
    normal = CrossProduct(ac, ab);
    if(normal.MagnitudeSqr() <= 1.0e-10f * ac.MagnitudeSqr() * ab.MagnitudeSqr()) {
        // Corners on one line have no plane. Any normal would make an endless wall, so this plane lies out of reach.
        normal = ZERO_VECTOR;
        dist = FLT_MAX;
        dir = DIR_Z_POS;
        return;
    }
    normal.Normalise();
    dist = DotProduct(normal, a);
    const float x = std::fabs(normal.x), y = std::fabs(normal.y), z = std::fabs(normal.z);
    if(x > y && x > z)
        dir = normal.x < 0.0f ? DIR_X_NEG : DIR_X_POS;
    else if(y > z)
        dir = normal.y < 0.0f ? DIR_Y_NEG : DIR_Y_POS;
    else
        dir = normal.z < 0.0f ? DIR_Z_NEG : DIR_Z_POS;
}
