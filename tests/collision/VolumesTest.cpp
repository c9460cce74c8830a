/*
 * Tests single lines, spheres, boxes and triangles, first against random cases and then against
 * small ones with known numbers. For the random cases the helpers at the top work out the expected
 * answer in double precision by other methods, and the game's float result must agree within a
 * tolerance. Tests that only say yes or no are checked beside those that also return a contact.
 * Seeds are fixed, so the index printed on failure leads back to the same case.
 */
#include "collision/MadeModels.h"

#include <gtest/gtest.h>

#include <optional>

// The volumes against geometry written once more, in another way and in double precision.
namespace {

struct Point {
    double x, y, z;
    Point(double x, double y, double z) : x(x), y(y), z(z) {}
    // Left implicit, so that a CVector can be passed straight to the helpers below.
    Point(const CVector &v) : x(v.x), y(v.y), z(v.z) {}
};
Point operator+(Point a, Point b) { return { a.x + b.x, a.y + b.y, a.z + b.z }; }
Point operator-(Point a, Point b) { return { a.x - b.x, a.y - b.y, a.z - b.z }; }
Point operator*(Point a, double f) { return { a.x * f, a.y * f, a.z * f }; }
double Dot(Point a, Point b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
Point Cross(Point a, Point b) { return { a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x }; }
double Length(Point a) { return std::sqrt(Dot(a, a)); }

// Fraction of the segment at which it meets the triangle, by solving for the weights of the corners.
std::optional<double> LineMeetsTriangle(Point p, Point q, Point a, Point b, Point c) {
    // Solves s = u * ab + v * ac - t * dir by determinants. For corners (0, 0, 0), (1, 0, 0), (0,
    // 1, 0) and a line from (0.25, 0.25, 1) to (0.25, 0.25, -1), det is 2, u and v are 0.25 and t
    // is 0.5.
    const Point ab = b - a, ac = c - a, dir = q - p, s = p - a;
    const double det = Dot(ab, Cross(dir, ac));
    const double u = Dot(s, Cross(dir, ac)) / det, v = Dot(dir, Cross(s, ab)) / det, t = Dot(ac, Cross(s, ab)) / det;
    // A line parallel to the triangle has det 0; the quotients are then infinite or not a number,
    // and the comparisons turn them down.
    return u >= 0 && v >= 0 && u + v <= 1 && t >= 0 && t <= 1 ? std::optional(t) : std::nullopt;
}

// By closing in on the nearest of many points of the triangle.
double DistanceToTriangle(Point p, Point a, Point b, Point c) {
    // Pulls the weights back into the triangle first, so points tried outside it count as points
    // on its edge.
    const auto at = [&](double u, double v) {
        u = std::clamp(u, 0.0, 1.0);
        v = std::clamp(v, 0.0, 1.0 - u);
        return Length(p - (a + (b - a) * u + (c - a) * v));
    };
    // The first grid reaches 3 * 0.35 = 1.05 to each side and so spans the whole triangle. The
    // distance to a flat triangle has no false minimum, so closing in cannot get stuck.
    double bestU = 0.3, bestV = 0.3;
    for(double step = 0.35; step > 1e-7; step *= 0.6) {
        // The grid stays round the old best while bestU and bestV move. bestU is set first because
        // the limit of bestV depends on it.
        const double u = bestU, v = bestV;
        for(int i = -3; i <= 3; i++)
            for(int j = -3; j <= 3; j++)
                if(at(u + i * step, v + j * step) < at(bestU, bestV))
                    bestU = std::clamp(u + i * step, 0.0, 1.0), bestV = std::clamp(v + j * step, 0.0, 1.0 - bestU);
    }
    return at(bestU, bestV);
}

// Right angles give 0 and are refused, and so are corners that coincide or lie on one line.
bool IsAcute(Point a, Point b, Point c) {
    return Dot(b - a, c - a) > 0 && Dot(a - b, c - b) > 0 && Dot(a - c, b - c) > 0;
}

} // namespace

TEST(Volumes, LinesMeetTriangles) {
    mysrand(1);
    int hits = 0;
    for(int i = 0; i < 20000; i++) {
        const CVector corners[3] = { ChancePoint(5), ChancePoint(5), ChancePoint(5) };
        const CColLine line(ChancePoint(5), ChancePoint(5));
        const CColTriangle triangle = { 0, 1, 2, 9 };
        CColTrianglePlane plane;
        plane.Set(corners[0], corners[1], corners[2]);

        CColPoint point;
        float mindist = 1.0f;
        const bool isHit = CCollision::ProcessLineTriangle(line, corners, triangle, plane, point, mindist);
        EXPECT_EQ(isHit, CCollision::TestLineTriangle(line, corners, triangle, plane));
        const auto expected = LineMeetsTriangle(line.p0, line.p1, corners[0], corners[1], corners[2]);
        // Also guards the use of *expected below, which is there only for a hit.
        ASSERT_EQ(isHit, expected.has_value()) << i;
        if(isHit) {
            hits++;
            EXPECT_NEAR(mindist, *expected, 1e-3);
            EXPECT_EQ(point.surfaceB, 9);
        }
    }
    EXPECT_GT(hits, 500);
}

TEST(Volumes, SpheresTouchAcuteTriangles) {
    mysrand(2);
    int hits = 0;
    for(int i = 0; i < 20000; i++) {
        const CVector corners[3] = { ChancePoint(3), ChancePoint(3), ChancePoint(3) };
        if(!IsAcute(corners[0], corners[1], corners[2]))
            continue;
        CColSphere sphere;
        sphere.Set(Chance(0.2f, 2.0f), ChancePoint(4), 17, 3);
        CColTrianglePlane plane;
        plane.Set(corners[0], corners[1], corners[2]);

        const double distance = DistanceToTriangle(sphere.centre, corners[0], corners[1], corners[2]);
        // So close to the limit, float and double may disagree on whether they touch.
        if(std::fabs(distance - sphere.radius) < 1e-3)
            continue;
        const CColTriangle triangle = { 0, 1, 2, 9 };
        CColPoint point;
        float mindistSq = 1e24f;
        const bool isHit = CCollision::ProcessSphereTriangle(sphere, corners, triangle, plane, point, mindistSq);
        EXPECT_EQ(isHit, CCollision::TestSphereTriangle(sphere, corners, triangle, plane));
        ASSERT_EQ(isHit, distance < sphere.radius) << i;
        if(isHit) {
            hits++;
            // A sphere of radius 1 whose centre is 0.6 away has a depth of 0.4.
            EXPECT_NEAR(point.depth, sphere.radius - distance, 1e-3);
            // From the contact, the normal times the distance must lead back to the centre: the
            // normal has unit length and points from the triangle to the sphere.
            EXPECT_NEAR((point.point + point.normal * static_cast<float>(distance) - sphere.centre).Magnitude(), 0,
                        1e-3);
        }
    }
    EXPECT_GT(hits, 500);
}

TEST(Volumes, LinesMeetBoxesAndSpheres) {
    mysrand(3);
    int boxHits = 0, sphereHits = 0;
    for(int i = 0; i < 20000; i++) {
        const CColLine line(ChancePoint(5), ChancePoint(5));
        const Point p = line.p0, dir = Point(line.p1) - p;

        // Where the line is between both faces of each axis.
        CColBox box;
        const CVector min = ChancePoint(3);
        box.Set(min, min + CVector(Chance(0.5f, 4), Chance(0.5f, 4), Chance(0.5f, 4)), 9, 5);
        // The line is inside the box from the last entry of the three axes to the first exit.
        // Entries at 0.1, 0.3 and 0.2 with exits at 0.8, 0.5 and 0.9 give 0.3 to 0.5, and the
        // second axis names the face that was hit.
        double enter = -1e9, leave = 1e9;
        int axis = 0;
        const double from[] = { p.x, p.y, p.z }, along[] = { dir.x, dir.y, dir.z };
        for(int k = 0; k < 3; k++) {
            // Reads x, y and z as an array, so they must lie next to each other in CVector.
            double in = ((&box.min.x)[k] - from[k]) / along[k], out = ((&box.max.x)[k] - from[k]) / along[k];
            // A line running towards lower values meets the max face first.
            if(in > out)
                std::swap(in, out);
            if(in > enter)
                enter = in, axis = k;
            leave = std::min(leave, out);
        }
        CColPoint point;
        float mindist = 1.0f;
        const bool hitsBox = CCollision::ProcessLineBox(line, box, point, mindist);
        ASSERT_EQ(hitsBox, enter < leave && enter > 0 && enter < 1) << i;
        // Differs from the line above for a start inside the box: enter is negative there, so
        // TestLineBox says yes while ProcessLineBox finds no entry.
        EXPECT_EQ(CCollision::TestLineBox(line, box), enter < leave && enter < 1 && leave > 0) << i;
        if(hitsBox) {
            boxHits++;
            EXPECT_NEAR(mindist, enter, 1e-4);
            // The normal points against the line's movement on the axis of the face.
            EXPECT_EQ((&point.normal.x)[axis], along[axis] > 0 ? -1.0f : 1.0f);
        }

        CColSphere sphere;
        sphere.Set(Chance(0.5f, 3), ChancePoint(3), 9, 5);
        const Point toCentre = Point(sphere.centre) - p;
        const double nearest = Dot(toCentre, dir) / Length(dir); // metres along the line
        // Distance of the centre from the line, measured at the line's nearest point.
        const double aside = Length(toCentre - dir * (nearest / Length(dir)));
        const double half = std::sqrt(double(sphere.radius) * sphere.radius - aside * aside);
        const double entry = (nearest - half) / Length(dir); // not a number for a miss
        // Set back because a hit on the box has lowered it, which would hide a sphere behind.
        mindist = 1.0f;
        const bool hitsSphere = CCollision::ProcessLineSphere(line, sphere, point, mindist);
        // Comparisons with NaN are false, so a miss needs no case of its own. A start inside the
        // sphere has a negative entry and counts as a miss too, here for both functions.
        ASSERT_EQ(hitsSphere, entry >= 0 && entry < 1) << i;
        EXPECT_EQ(CCollision::TestLineSphere(line, sphere), hitsSphere);
        if(hitsSphere) {
            sphereHits++;
            EXPECT_NEAR(mindist, entry, 1e-3);
            EXPECT_NEAR((point.point - sphere.centre).Magnitude(), sphere.radius, 1e-3);
        }
    }
    EXPECT_GT(boxHits, 500);
    EXPECT_GT(sphereHits, 500);
}

TEST(Volumes, SphereMeetsSphere) {
    CColSphere a, b;
    // The centres are 1.5 apart and the radii add up to 2, hence the depth of 0.5. The normal
    // points from b to a, and the contact lies on the surface of b.
    a.Set(1, { 1.5f, 0, 0 }, 17, 1);
    b.Set(1, { 0, 0, 0 }, 10, 2);
    CColPoint point;
    float mindistSq = 1e24f;
    EXPECT_TRUE(CCollision::ProcessSphereSphere(a, b, point, mindistSq));
    EXPECT_EQ(point.normal, CVector(1, 0, 0));
    EXPECT_EQ(point.point, CVector(1, 0, 0));
    EXPECT_EQ(point.depth, 0.5f);
    EXPECT_EQ(mindistSq, 0.25f);
    EXPECT_TRUE(point.surfaceA == 17 && point.pieceA == 1 && point.surfaceB == 10 && point.pieceB == 2);
    EXPECT_FALSE(CCollision::ProcessSphereSphere(a, b, point, mindistSq)); // not nearer than before
}

TEST(Volumes, SphereInsideBoxIsPushedOut) {
    CColBox box;
    box.Set({ -2, -2, -3 }, { 2, 2, 3 }, 0, 0);
    // With the centre inside, the expected depth is the largest of the distances to the nearer
    // face on each axis: (0, 0, -2) has 2, 2 and 1, so 2. Outside, it is the radius less the
    // distance: 1.5 - 1 = 0.5.
    const struct {
        CVector centre, normal;
        float depth;
    } cases[] = {
        { { 0, 0, 0 }, { 0, 0, 1 }, 3 }, // the exact middle: up
        { { 1, 0, 0 }, { 1, 0, 0 }, 3 }, // the depth belongs to the last of the deepest axes
        { { 0, 0, -2 }, { 0, 0, -1 }, 2 },
        { { 3, 0, 0 }, { 1, 0, 0 }, 0.5f }, // centre outside
    };
    for(const auto &[centre, normal, depth] : cases) {
        CColSphere sphere;
        sphere.Set(1.5f, centre, 0, 0);
        CColPoint point;
        float mindistSq = 1e24f;
        EXPECT_TRUE(CCollision::ProcessSphereBox(sphere, box, point, mindistSq));
        EXPECT_EQ(point.normal, normal);
        EXPECT_EQ(point.depth, depth) << centre.x << ' ' << centre.z;
    }
}

// Else a car that has climbed a block cannot leave it again.
TEST(Volumes, SphereDoesNotTouchACornerFromAfar) {
    CColBox box;
    box.Set({ -2, -2, -2 }, { 2, 2, 2 }, 0, 0);
    CColSphere sphere;
    CColPoint point;
    // The edge is away * 1.41 from the centre: 0.71 touches a radius of 1, 1.13 does not. On each
    // axis alone even 0.8 would be within the radius, so the axes must be taken together.
    for(const float away : { 0.5f, 0.8f }) {
        sphere.Set(1.0f, { 2 + away, 2 + away, 0 }, 0, 0);
        float mindistSq = 1e24f;
        EXPECT_EQ(CCollision::ProcessSphereBox(sphere, box, point, mindistSq), away < 0.7f);
    }
}

TEST(Volumes, TriangleWithoutAreaStopsNobody) {
    // All on the x axis, so the edges have a cross product of zero and there is no normal. With a
    // normal of zero every point in space would seem to lie on the plane.
    const CVector corners[3] = { { 0, 0, 0 }, { 1, 0, 0 }, { 3, 0, 0 } };
    const CColTriangle triangle = { 0, 1, 2, 0 };
    CColTrianglePlane plane;
    plane.Set(corners[0], corners[1], corners[2]);
    EXPECT_FALSE(CCollision::TestSphereTriangle({ { 0.1f, 50, 50 }, 1 }, corners, triangle, plane));
    EXPECT_FALSE(CCollision::TestLineTriangle({ { -1, 50, 50 }, { 1, 50, 50 } }, corners, triangle, plane));
}

TEST(Volumes, PlaneFacesTheClockwiseSide) {
    // The first corner is the origin, and the normal points along c x b. In the last case that is
    // (-1, -1, 0), a tie that must go to y.
    const struct {
        CVector b, c;
        int dir;
    } cases[] = {
        { { 0, 1, 0 }, { 1, 0, 0 }, CColTrianglePlane::DIR_Z_POS },
        { { 1, 0, 0 }, { 0, 1, 0 }, CColTrianglePlane::DIR_Z_NEG },
        { { 0, 0, 1 }, { 0, 1, 0 }, CColTrianglePlane::DIR_X_POS },
        { { 0, 0, 1 }, { 1, -1, 0 }, CColTrianglePlane::DIR_Y_NEG }, // as much x as y
    };
    for(const auto &[b, c, dir] : cases) {
        CColTrianglePlane plane;
        plane.Set({ 0, 0, 0 }, b, c);
        EXPECT_EQ(plane.dir, dir);
    }
}

TEST(Volumes, StoredTriangleHoldsWhileItIsBelow) {
    CStoredCollPoly poly = { { { 0, 0, 1 }, { 0, 4, 1 }, { 4, 0, 1 } }, true };
    CColPoint point;
    EXPECT_TRUE(CCollision::IsStoredPolyStillValidVerticalLine({ 1, 1, 3 }, 0, point, &poly));
    EXPECT_EQ(point.point, CVector(1, 1, 1));
    // Here x + y = 6 is beyond the slanting edge at 4. The failure also clears valid, so this
    // check has to come after the successful one.
    EXPECT_FALSE(CCollision::IsStoredPolyStillValidVerticalLine({ 3, 3, 3 }, 0, point, &poly));
    EXPECT_FALSE(poly.valid);
}

TEST(Volumes, RayPassesThroughSphere) {
    CColSphere sphere;
    sphere.Set(2, { 5, 0, 0 }, 0, 0);
    CVector near(9, 9, 9), far = near;
    EXPECT_FALSE(sphere.IntersectRay({ 0, 3, 0 }, { 1, 0, 0 }, near, far));
    // A miss must leave near as it was.
    EXPECT_EQ(near, CVector(9, 9, 9));
    EXPECT_TRUE(sphere.IntersectRay({ 0, 0, 0 }, { 1, 0, 0 }, near, far));
    // The centre is at 5 and the radius is 2, so the ray enters at 3 and leaves at 7.
    EXPECT_EQ(near, CVector(3, 0, 0));
    EXPECT_EQ(far, CVector(7, 0, 0));
}
