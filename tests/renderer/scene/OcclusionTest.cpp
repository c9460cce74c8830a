#include "renderer/scene/Occlusion.h"

#include "TestWorld.h"
#include "renderer/scene/SectorPoly.h"

#include <cstdlib>
#include <set>

// Whether the line from the camera to a point passes through the box, worked out by slabs.
static bool isBehindBox(const COccluder &box, const CVector &camera, const CVector &point) {
    const float angle = box.angle * 3.14159265f / 180.0f;
    const auto local = [&](const CVector &p) {
        const CVector d = p - box.centre;
        return CVector(d.x * std::cos(angle) + d.y * std::sin(angle), -d.x * std::sin(angle) + d.y * std::cos(angle),
                       d.z);
    };
    const CVector from = local(camera), way = local(point) - from;
    const float half[3] = { box.width / 2, box.length / 2, box.height / 2 };
    const float f[3] = { from.x, from.y, from.z }, w[3] = { way.x, way.y, way.z };
    float enter = 0.0f, leave = 1.0f;
    for(int i = 0; i < 3; i++) {
        const float a = (-half[i] - f[i]) / w[i], b = (half[i] - f[i]) / w[i];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    return enter < leave;
}

TEST(Occlusion, HidesWhatLiesBehindABoxAndNothingElse) {
    srand(1);
    const auto random = [](float low, float high) { return low + (high - low) * rand() / float(RAND_MAX); };
    int hidden = 0;
    for(int i = 0; i < 300; i++) {
        const COccluder box = { CVector(random(-20, 20), random(20, 60), random(-5, 5)), random(5, 30), random(5, 30),
                                random(5, 30), random(0, 360) };
        const CVector camera(0.0f, -30.0f, 0.0f);
        CActiveOccluder active;
        if(!active.Set(box, camera))
            continue;
        for(int j = 0; j < 300; j++) {
            const CVector point(random(-100, 100), random(0, 200), random(-40, 40));
            const bool expected = isBehindBox(box, camera, point);
            EXPECT_EQ(active.Hides(point, 0.0f), expected);
            hidden += expected;
            CVector corners[8]; // of a long thing there, whose sphere would reach far out
            bool areHidden = true;
            for(int k = 0; k < 8; k++) {
                corners[k] = point + CVector(k & 1 ? 12.0f : 0.0f, k & 2 ? 3.0f : 0.0f, k & 4 ? 1.0f : 0.0f);
                areHidden &= isBehindBox(box, camera, corners[k]);
            }
            EXPECT_EQ(active.HidesBetween(corners), areHidden);
            if(!active.Hides(point, 2.0f))
                continue;
            for(int k = 0; k < 10; k++) { // and so is the whole sphere
                CVector offset(random(-1, 1), random(-1, 1), random(-1, 1));
                offset.Normalise();
                EXPECT_TRUE(isBehindBox(box, camera, point + offset * 1.99f));
            }
        }
    }
    EXPECT_GT(hidden, 1000);
}

TEST(SectorPoly, TouchesEverySquareOfATriangle) {
    srand(2);
    const auto random = [] { return -4.0f + 28.0f * rand() / float(RAND_MAX); };
    for(int i = 0; i < 500; i++) {
        const CVector2D points[3] = { { random(), random() }, { random(), random() }, { random(), random() } };
        std::set<std::pair<int, int>> squares;
        ForSquaresOfPolygon(points, 3, 20, 20, [&](int x, int y) {
            EXPECT_TRUE(squares.insert({ x, y }).second);
            EXPECT_TRUE(x >= 0 && x < 20 && y >= 0 && y < 20);
        });
        for(int j = 0; j < 200; j++) {
            float a = rand() / float(RAND_MAX), b = rand() / float(RAND_MAX);
            if(a + b > 1.0f)
                a = 1.0f - a, b = 1.0f - b;
            const float x = points[0].x + a * (points[1].x - points[0].x) + b * (points[2].x - points[0].x);
            const float y = points[0].y + a * (points[1].y - points[0].y) + b * (points[2].y - points[0].y);
            if(x < 0 || y < 0 || x >= 20 || y >= 20)
                continue;
            EXPECT_TRUE(squares.count({ int(x), int(y) })) << x << ' ' << y;
        }
    }
}
