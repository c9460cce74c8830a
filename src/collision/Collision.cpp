#include "collision/Collision.h"

#include "collision/ColLineTree.h"
#include "collision/ColTriangleBounds.h"
#include "core/debug/Debug.h"

#include <algorithm>

CColPoint aColPoints[MAX_COL_POINTS];

CLinkList<CColModel *> CCollision::ms_colModelCache;
int CCollision::ms_numPlanesCalculated;
int CCollision::ms_collisionInMemory;

// ---------------------------------------------------------------- volumes against spheres

bool CCollision::TestSphereSphere(const CSphere &a, const CSphere &b) {
    const float reach = a.radius + b.radius;
    return (a.centre - b.centre).MagnitudeSqr() < reach * reach;
}

bool CCollision::TestSphereBox(const CSphere &sphere, const CBox &box) {
    const CVector &c = sphere.centre;
    const float r = sphere.radius;
    return c.x + r >= box.min.x && c.x - r <= box.max.x && c.y + r >= box.min.y && c.y - r <= box.max.y &&
           c.z + r >= box.min.z && c.z - r <= box.max.z;
}

static CVector ClosestOnLine(const CVector &a, const CVector &b, const CVector &point) {
    const CVector edge = b - a;
    const float dot = DotProduct(point - a, edge), lengthSqr = edge.MagnitudeSqr();
    return dot <= 0.0f ? a : dot >= lengthSqr ? b : a + edge * (dot / lengthSqr);
}

float CCollision::DistToLine(const CVector &a, const CVector &b, const CVector &point, CVector &closest) {
    closest = ClosestOnLine(a, b, point);
    return (point - closest).Magnitude();
}

float CCollision::DistToLine(const CVector &a, const CVector &b, const CVector &point) {
    return (point - ClosestOnLine(a, b, point)).Magnitude();
}

bool CCollision::ProcessSphereSphere(const CColSphere &a, const CColSphere &b, CColPoint &point, float &mindistSq) {
    CVector normal = a.centre - b.centre;
    const float dist = normal.Magnitude();
    const float gap = std::max(dist - b.radius, 0.0f); // from the centre of a to the surface of b
    if(gap * gap >= mindistSq || gap >= a.radius)
        return false;
    normal.Normalise();
    point.point = a.centre - normal * gap;
    point.normal = normal;
    point.surfaceA = a.surface;
    point.pieceA = a.piece;
    point.surfaceB = b.surface;
    point.pieceB = b.piece;
    point.depth = a.radius + b.radius - dist;
    mindistSq = gap * gap;
    return true;
}

bool CCollision::ProcessSphereBox(const CColSphere &sphere, const CColBox &box, CColPoint &point, float &mindistSq) {
    if(!TestSphereBox(sphere, box))
        return false;
    const CVector &c = sphere.centre;
    const auto nearestOn = [](float p, float min, float max) { return std::max(min, std::min(p, max)); };
    const CVector nearest(nearestOn(c.x, box.min.x, box.max.x), nearestOn(c.y, box.min.y, box.max.y),
                          nearestOn(c.z, box.min.z, box.max.z));
    if(nearest != c) {
        const CVector away = c - nearest;
        const float distSqr = away.MagnitudeSqr();
        if(distSqr >= mindistSq || distSqr >= sphere.radius * sphere.radius) // near a corner, but not there
            return false;
        const float dist = std::sqrt(distSqr);
        point.point = nearest;
        point.normal = away / dist;
        point.depth = sphere.radius - dist;
        mindistSq = distSqr;
    } else {
        const CVector middle = (box.min + box.max) * 0.5f;
        const CVector away = c - middle;
        if(away.MagnitudeSqr() >= mindistSq)
            return false;
        // The exact middle is no direction: up is the way out that everybody survives.
        point.normal = away == ZERO_VECTOR ? CVector(0.0f, 0.0f, 1.0f) : away / away.Magnitude();
        point.point = c - point.normal;
        const float x = away.x > 0.0f ? box.max.x - c.x : c.x - box.min.x;
        const float y = away.y > 0.0f ? box.max.y - c.y : c.y - box.min.y;
        const float z = away.z > 0.0f ? box.max.z - c.z : c.z - box.min.z;
        point.depth = x > y && x > z ? x : y > z ? y : z;
    }
    point.surfaceA = sphere.surface;
    point.pieceA = sphere.piece;
    point.surfaceB = box.surface;
    point.pieceB = box.piece;
    return true;
}

// The point of the triangle that is nearest to the centre of the sphere, and the square of its distance. Beyond an
// obtuse corner it can be another point, further away. False when it is not inside the sphere.
static bool FindNearestPoint(const CSphere &sphere, const CVector *vertices, const CColTriangle &triangle,
                             const CColTrianglePlane &plane, float planeDist, CVector &nearest, float &distSqr) {
    const CVector &a = vertices[triangle.a], &b = vertices[triangle.b], &c = vertices[triangle.c];

    // Seen along the normal, with a at the origin and b on the first axis. One unit is as long as the edge to b: only
    // the signs count here, and no root is needed.
    const CVector axisX = b - a, axisY = CrossProduct(axisX, plane.normal);
    const CVector ac = c - a, offset = sphere.centre - a;
    const float bx = axisX.MagnitudeSqr();
    const float cx = DotProduct(axisX, ac), cy = DotProduct(axisY, ac);
    const float px = DotProduct(axisX, offset), py = DotProduct(axisY, offset);

    const bool isInsideAB = py >= 0.0f;
    const bool isInsideAC = cy * px - py * cx >= 0.0f;
    const bool isInsideBC = py * (cx - bx) - cy * (px - bx) >= 0.0f;
    switch(isInsideAB + isInsideAC + isInsideBC) {
    case 3:
        nearest = sphere.centre - plane.normal * planeDist;
        distSqr = planeDist * planeDist;
        return true;
    case 2: nearest = ClosestOnLine(isInsideBC ? a : b, isInsideAB ? c : b, sphere.centre); break;
    case 1: nearest = isInsideAB ? c : isInsideAC ? b : a; break;
    default: return false;
    }
    distSqr = (sphere.centre - nearest).MagnitudeSqr();
    return distSqr < sphere.radius * sphere.radius;
}

bool CCollision::TestSphereTriangle(const CSphere &sphere, const CVector *vertices, const CColTriangle &triangle,
                                    const CColTrianglePlane &plane) {
    const float planeDist = DotProduct(plane.normal, sphere.centre) - plane.dist;
    CVector nearest;
    float distSqr;
    return std::fabs(planeDist) < sphere.radius &&
           FindNearestPoint(sphere, vertices, triangle, plane, planeDist, nearest, distSqr);
}

bool CCollision::ProcessSphereTriangle(const CColSphere &sphere, const CVector *vertices, const CColTriangle &triangle,
                                       const CColTrianglePlane &plane, CColPoint &point, float &mindistSq) {
    const float planeDist = DotProduct(plane.normal, sphere.centre) - plane.dist;
    if(std::fabs(planeDist) >= sphere.radius || planeDist * planeDist >= mindistSq)
        return false; // also the rest of a flat ground, once one of its triangles was hit
    CVector nearest;
    float distSqr;
    if(!FindNearestPoint(sphere, vertices, triangle, plane, planeDist, nearest, distSqr) || distSqr >= mindistSq)
        return false;
    const float dist = std::sqrt(distSqr);
    point.point = nearest;
    // A centre that lies in the triangle is pushed out of its front.
    point.normal = dist > 0.0f ? (sphere.centre - nearest) / dist : plane.normal;
    point.surfaceA = sphere.surface;
    point.pieceA = sphere.piece;
    point.surfaceB = triangle.surface;
    point.pieceB = 0;
    point.depth = sphere.radius - dist;
    mindistSq = distSqr;
    return true;
}

// ---------------------------------------------------------------- volumes against lines

static float Axis(const CVector &v, int axis) { return (&v.x)[axis]; }
static bool IsStrictlyBetween(float value, float min, float max) { return value > min && value < max; }

// Where the segment crosses a face of the box. A crossing on an edge, or with an end of the segment exactly on the
// face, is none.
static bool CrossFace(const CColLine &line, const CBox &box, int axis, bool isHigh, float &t, CVector &point) {
    const float face = Axis(isHigh ? box.max : box.min, axis);
    const float from = Axis(line.p0, axis) - face, to = Axis(line.p1, axis) - face;
    if(!(from * to < 0.0f))
        return false;
    t = from / (from - to);
    point = line.p0 + (line.p1 - line.p0) * t;
    const int second = (axis + 1) % 3, third = (axis + 2) % 3;
    return IsStrictlyBetween(Axis(point, second), Axis(box.min, second), Axis(box.max, second)) &&
           IsStrictlyBetween(Axis(point, third), Axis(box.min, third), Axis(box.max, third));
}

static bool IsStrictlyInside(const CVector &p, const CBox &box) {
    return IsStrictlyBetween(p.x, box.min.x, box.max.x) && IsStrictlyBetween(p.y, box.min.y, box.max.y) &&
           IsStrictlyBetween(p.z, box.min.z, box.max.z);
}

bool CCollision::TestLineBox(const CColLine &line, const CBox &box) {
    // Most lines lie wholly on one side of most boxes.
    const CVector &a = line.p0, &b = line.p1;
    if((a.x <= box.min.x && b.x <= box.min.x) || (a.x >= box.max.x && b.x >= box.max.x) ||
       (a.y <= box.min.y && b.y <= box.min.y) || (a.y >= box.max.y && b.y >= box.max.y) ||
       (a.z <= box.min.z && b.z <= box.min.z) || (a.z >= box.max.z && b.z >= box.max.z))
        return false;
    if(IsStrictlyInside(a, box) || IsStrictlyInside(b, box))
        return true;
    float t;
    CVector point;
    for(int i = 0; i < 6; i++) { // the faces by which a line can come in first
        const int axis = i % 3;
        const bool comesFromBelow = Axis(a, axis) < Axis(b, axis);
        if(CrossFace(line, box, axis, comesFromBelow == (i >= 3), t, point))
            return true;
    }
    return false;
}

bool CCollision::TestVerticalLineBox(const CColLine &line, const CBox &box) {
    const auto [low, high] = std::minmax(line.p0.z, line.p1.z);
    return IsStrictlyBetween(line.p0.x, box.min.x, box.max.x) && IsStrictlyBetween(line.p0.y, box.min.y, box.max.y) &&
           low <= box.max.z && high >= box.min.z;
}

bool CCollision::ProcessLineBox(const CColLine &line, const CColBox &box, CColPoint &point, float &mindist) {
    // Only the faces by which the line can come in: what starts inside is not stopped on its way out.
    float nearest = std::min(mindist, 1.0f);
    int entrance = -1;
    CVector crossing;
    for(int axis = 0; axis < 3; axis++) {
        const float from = Axis(line.p0, axis), to = Axis(line.p1, axis);
        float t;
        CVector p;
        if(from != to && CrossFace(line, box, axis, from > to, t, p) && t < nearest) {
            nearest = t;
            crossing = p;
            entrance = axis;
        }
    }
    if(entrance < 0)
        return false;
    CVector normal(0.0f, 0.0f, 0.0f);
    (&normal.x)[entrance] = Axis(line.p0, entrance) > Axis(line.p1, entrance) ? 1.0f : -1.0f;
    point.point = crossing;
    point.normal = normal;
    point.surfaceA = 0;
    point.pieceA = 0;
    point.surfaceB = box.surface;
    point.pieceB = box.piece;
    mindist = nearest;
    return true;
}

bool CCollision::TestLineSphere(const CColLine &line, const CColSphere &sphere) {
    const CVector dir = line.p1 - line.p0, offset = line.p0 - sphere.centre;
    const float a = dir.MagnitudeSqr();
    const float b = 2.0f * DotProduct(dir, offset);
    const float c = offset.MagnitudeSqr() - sphere.radius * sphere.radius;
    const float discriminant = b * b - 4.0f * a * c;
    if(discriminant < 0.0f)
        return false;
    const float t = (-b - std::sqrt(discriminant)) / (2.0f * a);
    return t >= 0.0f && t <= 1.0f;
}

bool CCollision::ProcessLineSphere(const CColLine &line, const CColSphere &sphere, CColPoint &point, float &mindist) {
    const CVector dir = line.p1 - line.p0, toCentre = sphere.centre - line.p0;
    const float a = dir.MagnitudeSqr();
    const float along = DotProduct(dir, toCentre);
    const float root = along * along - a * (toCentre.MagnitudeSqr() - sphere.radius * sphere.radius);
    if(root < 0.0f)
        return false;
    const float t = (along - std::sqrt(root)) / a;
    if(!(t >= 0.0f && t <= 1.0f && t < mindist))
        return false;
    point.point = line.p0 + dir * t;
    point.normal = point.point - sphere.centre;
    point.normal.Normalise();
    point.surfaceA = 0;
    point.pieceA = 0;
    point.surfaceB = sphere.surface;
    point.pieceB = sphere.piece;
    mindist = t;
    return true;
}

// Where the segment passes the triangle; its edges belong to it.
static bool CrossTriangle(const CColLine &line, const CVector &a, const CVector &b, const CVector &c,
                          const CColTrianglePlane &plane, float &t, CVector &point) {
    const float from = DotProduct(plane.normal, line.p0) - plane.dist;
    const float to = DotProduct(plane.normal, line.p1) - plane.dist;
    if((from > 0.0f && to > 0.0f) || (from < 0.0f && to < 0.0f) || from == to)
        return false;
    t = from / (from - to); // always between 0 and 1, also for a segment that nearly lies in the plane
    point = line.p0 + (line.p1 - line.p0) * t;

    // Seen along the axis that is closest to the normal, always with the same side up.
    int u, v;
    switch(plane.dir) {
    case CColTrianglePlane::DIR_X_POS:
    case CColTrianglePlane::DIR_X_NEG: u = 2, v = 1; break;
    case CColTrianglePlane::DIR_Y_POS:
    case CColTrianglePlane::DIR_Y_NEG: u = 0, v = 2; break;
    case CColTrianglePlane::DIR_Z_POS:
    case CColTrianglePlane::DIR_Z_NEG: u = 1, v = 0; break;
    default: KX7_CHECK(0); return false;
    }
    const bool isTurned = plane.dir & 1;
    const CVector &second = isTurned ? c : b, &third = isTurned ? b : c;
    const auto cross = [&](const CVector &from, const CVector &to) {
        return (Axis(point, u) - Axis(from, u)) * (Axis(to, v) - Axis(from, v)) -
               (Axis(point, v) - Axis(from, v)) * (Axis(to, u) - Axis(from, u));
    };
    return cross(a, third) >= 0.0f && cross(a, second) <= 0.0f && cross(third, second) >= 0.0f;
}

bool CCollision::TestLineTriangle(const CColLine &line, const CVector *vertices, const CColTriangle &triangle,
                                  const CColTrianglePlane &plane) {
    float t;
    CVector point;
    return CrossTriangle(line, vertices[triangle.a], vertices[triangle.b], vertices[triangle.c], plane, t, point);
}

bool CCollision::ProcessLineTriangle(const CColLine &line, const CVector *vertices, const CColTriangle &triangle,
                                     const CColTrianglePlane &plane, CColPoint &point, float &mindist,
                                     CStoredCollPoly *storedPoly) {
    const CVector &a = vertices[triangle.a], &b = vertices[triangle.b], &c = vertices[triangle.c];
    float t;
    CVector crossing;
    if(!CrossTriangle(line, a, b, c, plane, t, crossing) || t >= mindist)
        return false;
    point.point = crossing;
    point.normal = plane.normal;
    point.surfaceA = 0;
    point.pieceA = 0;
    point.surfaceB = triangle.surface;
    point.pieceB = 0;
    if(storedPoly)
        *storedPoly = { { a, b, c }, true };
    mindist = t;
    return true;
}

bool CCollision::ProcessVerticalLineTriangle(const CColLine &line, const CVector *vertices,
                                             const CColTriangle &triangle, const CColTrianglePlane &plane,
                                             CColPoint &point, float &mindist, CStoredCollPoly *storedPoly) {
    const CVector &a = vertices[triangle.a], &b = vertices[triangle.b], &c = vertices[triangle.c];
    const auto [minX, maxX] = std::minmax({ a.x, b.x, c.x });
    const auto [minY, maxY] = std::minmax({ a.y, b.y, c.y });
    const CVector &foot = line.p0;
    if(foot.x < minX || foot.x > maxX || foot.y < minY || foot.y > maxY)
        return false;
    return ProcessLineTriangle(line, vertices, triangle, plane, point, mindist, storedPoly);
}

bool CCollision::IsStoredPolyStillValidVerticalLine(const CVector &position, float zEnd, CColPoint &point,
                                                    CStoredCollPoly *storedPoly) {
    if(!storedPoly->valid)
        return false;
    const auto &[a, b, c] = storedPoly->verts;
    CColTrianglePlane plane;
    plane.Set(a, b, c);
    float t;
    CVector crossing;
    storedPoly->valid = CrossTriangle({ position, { position.x, position.y, zEnd } }, a, b, c, plane, t, crossing);
    if(storedPoly->valid)
        point.point = crossing;
    return storedPoly->valid;
}

// ---------------------------------------------------------------- lines against models

static const uint64_t SEE_THROUGH = 1ull << 7 | 1ull << 8 | 1ull << 12 | 1ull << 16 | 1ull << 31;
static const uint64_t SHOOT_THROUGH = 1ull << 8 | 1ull << 12 | 1ull << 16 | 1ull << 31;
static const uint64_t GLASS = 1ull << 7 | 1ull << 8;

static uint64_t SurfacesToIgnore(bool seeThrough, bool shootThrough) {
    return (seeThrough ? SEE_THROUGH : 0) | (shootThrough ? SHOOT_THROUGH : 0);
}

CColLine CCollision::ToModelSpace(const CColLine &line, const CMatrix &matrix) {
    return CColLine(Multiply3x3(line.p0 - matrix.pos, matrix), Multiply3x3(line.p1 - matrix.pos, matrix));
}

// Null for models of spheres only. Those are people, whose limbs move, and what callers put together for one test.
static const CColLineTree *LineTreeOf(CColModel &model) {
    return model.numBoxes + model.numTriangles > 0 ? &model.GetLineTree() : nullptr;
}

static bool MeetsAny(const CColLine &line, CColModel &model, uint64_t ignored) {
    for(int i = 0; i < model.numSpheres; i++)
        if(!IsIn(ignored, model.spheres[i].surface) && CCollision::TestLineSphere(line, model.spheres[i]))
            return true;
    const CColLineTree *tree = LineTreeOf(model);
    if(!tree)
        return false;
    const CLineForBoxes forBoxes(line);
    const float end = 1.0f;
    const auto meetsBox = [&](int i) {
        return !IsIn(ignored, model.boxes[i].surface) && CCollision::TestLineBox(line, model.boxes[i]);
    };
    return tree->VisitBoxes(forBoxes, end, meetsBox) || tree->IsMet(line, forBoxes, ignored);
}

bool CCollision::TestLineOfSight(const CColLine &worldLine, const CMatrix &matrix, CColModel &model, bool seeThrough,
                                 bool shootThrough, const CModelPart *part) {
    const CColLine line = part ? part->line : ToModelSpace(worldLine, matrix);
    const uint64_t ignored = SurfacesToIgnore(seeThrough, shootThrough);
    return (part && part->four ? part->four->IsMet(line, ignored) : MeetsAny(line, model, ignored)) &&
           TestLineBox(line, model.boundingBox); // last: it says no to hardly any line that came so far
}

// The nearest volume of the model, or of the part, on a line of the world; the contact is in the model's own space.
static bool FindNearestOnLine(const CColLine &worldLine, const CMatrix &matrix, CColModel &model,
                              const CModelPart *part, uint64_t ignored, CColPoint &point, float &mindist,
                              CStoredCollPoly *storedPoly) {
    const CColLine line = part ? part->line : CCollision::ToModelSpace(worldLine, matrix);
    CColPoint found;
    CFourTriangles::Hit hit;
    hit.triangle = -1;
    hit.t = mindist;
    if(part && part->four) {
        part->four->FindNearest(line, ignored, hit);
    } else {
        for(int i = 0; i < model.numSpheres; i++)
            if(!IsIn(ignored, model.spheres[i].surface))
                CCollision::ProcessLineSphere(line, model.spheres[i], found, hit.t);
        if(const CColLineTree *tree = LineTreeOf(model)) {
            const CLineForBoxes forBoxes(line);
            tree->VisitBoxes(forBoxes, hit.t, [&](int i) {
                if(!IsIn(ignored, model.boxes[i].surface))
                    CCollision::ProcessLineBox(line, model.boxes[i], found, hit.t);
                return false;
            });
            tree->FindNearest(line, forBoxes, ignored, hit);
        }
    }
    // The box round the model comes last: it says no to hardly any line that came so far.
    if((hit.triangle < 0 && hit.t == mindist) || !CCollision::TestLineBox(line, model.boundingBox))
        return false;

    mindist = hit.t;
    point.surfaceA = 0;
    point.pieceA = 0;
    if(hit.triangle < 0) {
        point.point = found.point;
        point.normal = found.normal;
        point.surfaceB = found.surfaceB;
        point.pieceB = found.pieceB;
        return true;
    }
    point.point = hit.point;
    point.normal = hit.normal;
    point.surfaceB = hit.surface;
    point.pieceB = 0;
    if(storedPoly) {
        const CColTriangle &triangle = model.triangles[hit.triangle];
        *storedPoly = { { model.vertices[triangle.a], model.vertices[triangle.b], model.vertices[triangle.c] }, true };
    }
    return true;
}

static void ToWorldSpace(CColPoint &point, const CMatrix &matrix) {
    point.point = matrix * point.point;
    point.normal = Multiply3x3(matrix, point.normal);
}

bool CCollision::ProcessLineOfSight(const CColLine &line, const CMatrix &matrix, CColModel &model, CColPoint &point,
                                    float &mindist, bool seeThrough, bool shootThrough, const CModelPart *part) {
    const uint64_t ignored = SurfacesToIgnore(seeThrough, shootThrough);
    if(!FindNearestOnLine(line, matrix, model, part, ignored, point, mindist, nullptr))
        return false;
    ToWorldSpace(point, matrix);
    return true;
}

bool CCollision::ProcessVerticalLine(const CColLine &line, const CMatrix &matrix, CColModel &model, CColPoint &point,
                                     float &mindist, bool seeThrough, bool, CStoredCollPoly *storedPoly,
                                     const CModelPart *part) {
    CStoredCollPoly poly;
    if(!FindNearestOnLine(line, matrix, model, part, seeThrough ? GLASS : 0, point, mindist,
                          storedPoly ? &poly : nullptr))
        return false;
    ToWorldSpace(point, matrix);
    if(storedPoly && poly.valid)
        *storedPoly = { { matrix * poly.verts[0], matrix * poly.verts[1], matrix * poly.verts[2] }, true };
    return true;
}

// ---------------------------------------------------------------- models against models

// The volumes of model B that are near enough to model A to be tested against each of its spheres and lines.
struct NearVolumes {
    CColModel *model;
    int numSpheres, numBoxes, numTriangles; // found; the lists may hold fewer
    int spheres[MAXNUMSPHERES];
    int boxes[MAXNUMBOXES];
    int triangles[MAXNUMTRIS];
    CColTriangleBounds triangleBounds{ MAXNUMTRIS };

    void Find(CColModel &modelB, const CColModel &modelA, const CMatrix &matAB, const CSphere &boundsA);
    bool MeetSphere(const CColSphere &sphere, CColPoint &point) const;
    bool MeetLine(const CColLine &line, CColPoint &point, float &mindist) const;
};

template <int SIZE>
static bool Append(int (&list)[SIZE], int &count, int index) {
    if(count++ >= SIZE)
        return false;
    list[count - 1] = index;
    return true;
}

void NearVolumes::Find(CColModel &modelB, const CColModel &modelA, const CMatrix &matAB, const CSphere &boundsA) {
    model = &modelB;
    numSpheres = numBoxes = numTriangles = 0;
    for(int i = 0; i < modelB.numSpheres; i++) {
        const CSphere &sphere = modelB.spheres[i];
        const CVector centreInA = Multiply3x3(sphere.centre - matAB.pos, matAB);
        if(CCollision::TestSphereBox({ centreInA, sphere.radius }, modelA.boundingBox))
            Append(spheres, numSpheres, i);
    }
    for(int i = 0; i < modelB.numBoxes; i++)
        if(CCollision::TestSphereBox(boundsA, modelB.boxes[i]))
            Append(boxes, numBoxes, i);

    triangleBounds.Clear();
    if(modelB.numTriangles <= 0)
        return;
    const CColTriangleBounds &allBounds = modelB.GetTriangleBounds();
    bool hasPlanes = false;
    allBounds.FindNearSphere(boundsA, [&](int i) {
        if(!hasPlanes)
            CCollision::CalculateTrianglePlanes(&modelB);
        hasPlanes = true;
        if(CCollision::TestSphereTriangle(boundsA, modelB.vertices, modelB.triangles[i], modelB.trianglePlanes[i]) &&
           Append(triangles, numTriangles, i))
            triangleBounds.Add(allBounds, i);
        return false;
    });
}

bool NearVolumes::MeetSphere(const CColSphere &sphere, CColPoint &point) const {
    float mindistSq = 1.0e24f;
    bool isHit = false;
    for(int i = 0; i < numSpheres; i++)
        isHit |= CCollision::ProcessSphereSphere(sphere, model->spheres[spheres[i]], point, mindistSq);
    for(int i = 0; i < numBoxes; i++)
        isHit |= CCollision::ProcessSphereBox(sphere, model->boxes[boxes[i]], point, mindistSq);
    triangleBounds.FindNearSphere(sphere, [&](int i) {
        isHit |= CCollision::ProcessSphereTriangle(sphere, model->vertices, model->triangles[triangles[i]],
                                                   model->trianglePlanes[triangles[i]], point, mindistSq);
        return false;
    });
    return isHit;
}

bool NearVolumes::MeetLine(const CColLine &line, CColPoint &point, float &mindist) const {
    bool isHit = false;
    for(int i = 0; i < numSpheres; i++)
        isHit |= CCollision::ProcessLineSphere(line, model->spheres[spheres[i]], point, mindist);
    for(int i = 0; i < numBoxes; i++)
        isHit |= CCollision::ProcessLineBox(line, model->boxes[boxes[i]], point, mindist);
    triangleBounds.FindNearLine(line, [&](int i) {
        isHit |= CCollision::ProcessLineTriangle(line, model->vertices, model->triangles[triangles[i]],
                                                 model->trianglePlanes[triangles[i]], point, mindist);
        return false;
    });
    return isHit;
}

int CCollision::ProcessColModels(const CMatrix &matrixA, CColModel &modelA, const CMatrix &matrixB, CColModel &modelB,
                                 CColPoint *spherePoints, CColPoint *linePoints, float *lineDists) {
    KX7_CHECK(modelA.numSpheres <= MAXNUMSPHERES);
    KX7_CHECK(modelA.numLines <= MAXNUMLINES);

    // Everything happens in the space of B, which is mostly the larger model.
    const CMatrix matAB = Invert(matrixB) * matrixA;
    const CSphere boundsA = { matAB * modelA.boundingSphere.centre, modelA.boundingSphere.radius };
    if(!TestSphereBox(boundsA, modelB.boundingBox))
        return 0;

    static CColSphere aSpheresA[MAXNUMSPHERES];
    int numSpheresA = 0;
    for(int i = 0; i < std::min<int>(modelA.numSpheres, MAXNUMSPHERES); i++) {
        CColSphere &sphere = aSpheresA[numSpheresA];
        sphere = modelA.spheres[i];
        sphere.centre = matAB * sphere.centre;
        if(TestSphereBox(sphere, modelB.boundingBox))
            numSpheresA++;
    }
    const int numLinesA = linePoints ? std::min<int>(modelA.numLines, MAXNUMLINES) : 0;
    if(numSpheresA == 0 && numLinesA <= 0)
        return 0;

    static NearVolumes nearB;
    nearB.Find(modelB, modelA, matAB, boundsA);
    int &numSpheresB = nearB.numSpheres, &numBoxesB = nearB.numBoxes, &numTrianglesB = nearB.numTriangles;
    if(!KX7_CHECK(numSpheresB <= MAXNUMSPHERES))
        numSpheresB = MAXNUMSPHERES;
    if(!KX7_CHECK(numBoxesB <= MAXNUMBOXES))
        numBoxesB = MAXNUMBOXES;
    if(!KX7_CHECK(numTrianglesB <= MAXNUMTRIS))
        numTrianglesB = MAXNUMTRIS;
    if(numSpheresB == 0 && numBoxesB == 0 && numTrianglesB == 0)
        return 0;

    int numPoints = 0;
    for(int i = 0; i < numSpheresA; i++)
        if(nearB.MeetSphere(aSpheresA[i], spherePoints[numPoints]))
            ToWorldSpace(spherePoints[numPoints++], matrixB);
    for(int i = 0; i < numLinesA; i++) {
        const CColLine line(matAB * modelA.lines[i].p0, matAB * modelA.lines[i].p1);
        if(nearB.MeetLine(line, linePoints[i], lineDists[i]))
            ToWorldSpace(linePoints[i], matrixB);
    }
    return numPoints;
}

// ---------------------------------------------------------------- triangle planes

void CCollision::CalculateTrianglePlanes(CColModel *model) {
    if(!KX7_CHECK(model) || model->numTriangles <= 0)
        return;
    typedef CLink<CColModel *> Link;
    if(model->trianglePlanes) {
        ms_colModelCache.MoveToFront(static_cast<Link *>(model->GetLinkPtr()));
        return;
    }
    Link *link = ms_colModelCache.Insert(model);
    if(!link) {
        RemoveTrianglePlanes(ms_colModelCache.tail.prev->item);
        link = ms_colModelCache.Insert(model);
    }
    model->CalculateTrianglePlanes();
    model->SetLinkPtr(link);
    ms_numPlanesCalculated++;
}

void CCollision::RemoveTrianglePlanes(CColModel *model) {
    if(!model->trianglePlanes)
        return;
    ms_colModelCache.Remove(static_cast<CLink<CColModel *> *>(model->GetLinkPtr()));
    model->RemoveTrianglePlanes();
}
