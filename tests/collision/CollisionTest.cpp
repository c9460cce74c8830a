/*
 * Compares collision queries on whole models with the slower functions in the plain namespace,
 * using random models from fixed seeds, and checks special cases against hand-made scenes. In a
 * random comparison a MadeModel is filled into a CColModel, planes are computed from the filled
 * model, and both sides get the same matrices and lines. Distances along lines are fractions that
 * start at 1 and shrink with nearer hits, so 1 also means no hit. The random comparisons end by
 * demanding a minimum of hits, because scenes that never touch would pass without testing much.
 */
#include "collision/Collision.h"

#include "Reports.h"
#include "collision/MadeModels.h"
#include "collision/PlainRule.h"

#include <gtest/gtest.h>

#include <memory>

// gtest builds a new fixture object for each test, so Init and Shutdown enclose the body, and
// models declared in the body are gone before Shutdown runs.
class Collision : public testing::Test {
protected:
    Collision() { CCollision::Init(); }
    ~Collision() { CCollision::Shutdown(); }

    // Compares without tolerance, so it holds only while both sides arrive at identical floats.
    // Depth is not looked at here; the test of two models compares it separately.
    static void ExpectEqual(const CColPoint &a, const CColPoint &b) {
        EXPECT_EQ(a.point, b.point);
        EXPECT_EQ(a.normal, b.normal);
        EXPECT_TRUE(a.surfaceA == b.surfaceA && a.pieceA == b.pieceA && a.surfaceB == b.surfaceB &&
                    a.pieceB == b.pieceB);
    }
};

TEST_F(Collision, ModelsMeetAsByThePlainRule) {
    mysrand(5);
    int contacts = 0, lineHits = 0;
    for(int i = 0; i < 3000; i++) {
        CColModel a, b;
        MadeModel madeA = MakeRandomModel(2, 6, 0, 0);
        // MakeRandomModel adds no lines, and they must be in before Fill, which copies what is
        // there.
        for(int line = 0; line < 4; line++)
            madeA.lines.emplace_back(ChancePoint(2), ChancePoint(2));
        madeA.Fill(a);
        // The mix changes with i: 7 gives 3 spheres, 2 boxes and 9 triangles.
        MakeRandomModel(8, i % 4, i % 5, 2 + i % 90).Fill(b);
        const std::vector<CColTrianglePlane> planes = plain::PlanesOf(b);

        const CMatrix placeA = ChancePlace(7), placeB = ChancePlace(1);
        CColPoint points[2][MAX_COL_POINTS], linePoints[2][4];
        float lineDists[2][4] = { { 1, 1, 1, 1 }, { 1, 1, 1, 1 } };
        const int num = CCollision::ProcessColModels(placeA, a, placeB, b, points[0], linePoints[0], lineDists[0]);
        const int numPlain =
            plain::ProcessColModels(placeA, a, placeB, b, planes.data(), points[1], linePoints[1], lineDists[1]);
        ASSERT_EQ(num, numPlain) << i;
        contacts += num;
        for(int p = 0; p < num; p++) {
            ExpectEqual(points[0][p], points[1][p]);
            EXPECT_EQ(points[0][p].depth, points[1][p].depth);
        }
        for(int line = 0; line < 4; line++) {
            ASSERT_EQ(lineDists[0][line], lineDists[1][line]) << i;
            if(lineDists[0][line] < 1) {
                lineHits++;
                ExpectEqual(linePoints[0][line], linePoints[1][line]);
            }
        }
    }
    EXPECT_GT(contacts, 1000);
    EXPECT_GT(lineHits, 1000);
}

TEST_F(Collision, LinesMeetModelsAsByThePlainRule) {
    mysrand(6);
    int hits = 0;
    CColModel model;
    std::vector<CColTrianglePlane> planes;
    for(int i = 0; i < 20000; i++) {
        // One model serves 20 lines. The planes are rebuilt with it, because plane i must belong
        // to triangle i.
        if(i % 20 == 0) {
            MakeRandomModel(10, 2, 2, 3 + i / 20 % 60).Fill(model);
            planes = plain::PlanesOf(model);
        }
        // Four successive values of i go through the four combinations of the two flags.
        const bool seeThrough = i & 1, shootThrough = i & 2;
        const CMatrix place = ChancePlace(10);
        const CColLine line(ChancePoint(20), ChancePoint(20));
        CColPoint point, plainPoint;
        float mindist = 1, plainMindist = 1;
        const bool isHit = CCollision::ProcessLineOfSight(line, place, model, point, mindist, seeThrough, shootThrough);
        ASSERT_EQ(isHit, plain::ProcessLineOfSight(line, place, model, planes.data(), plainPoint, plainMindist,
                                                   seeThrough, shootThrough));
        ASSERT_EQ(mindist, plainMindist) << i;
        if(isHit) {
            hits++;
            ExpectEqual(point, plainPoint);
            // Checked in one direction only: a line that starts inside a box passes TestLineBox
            // but gives ProcessLineBox no entry, so TestLineOfSight may be true without a hit
            // here.
            EXPECT_TRUE(CCollision::TestLineOfSight(line, place, model, seeThrough, shootThrough));
        }
    }
    EXPECT_GT(hits, 2000);
}

// Something that is nowhere any more looks around: that must end, and find nothing.
TEST_F(Collision, ALineFromNowhereMeetsNothing) {
    mysrand(7);
    CColModel model;
    MakeRandomModel(10, 0, 3, 50).Fill(model);
    // Ordered comparisons with NaN are false, so a search that waits for one to come true might
    // never end. An infinite end can become NaN on the way, as infinity divided by infinity does.
    const CVector nowhere(NAN, NAN, NAN), farAway(INFINITY, 0.0f, 0.0f), here(0.0f, 0.0f, 0.0f);
    const CMatrix place = ChancePlace(1);
    for(const CColLine &line : { CColLine(nowhere, here), CColLine(here, nowhere), CColLine(here, farAway) }) {
        CColPoint point;
        float mindist = 1;
        EXPECT_FALSE(CCollision::ProcessLineOfSight(line, place, model, point, mindist, false, false));
        EXPECT_FALSE(CCollision::TestLineOfSight(line, place, model, false, false));
    }
}

TEST_F(Collision, VerticalLineRemembersItsTriangleInTheWorld) {
    CColModel model;
    MadeModel made = MakeGround(20, 4);
    made.AddTriangle({ -9, -9, 5 }, { -9, 9, 5 }, { 9, -9, 5 }, 7); // a glass roof
    made.Fill(model);
    CMatrix place;
    place.SetRotateZ(0.5f);
    place.pos = CVector(100, 200, 10);

    const CColLine line({ 98, 198, 30 }, { 98, 198, -30 });
    CColPoint point;
    CStoredCollPoly poly;
    float mindist = 1;
    EXPECT_TRUE(CCollision::ProcessVerticalLine(line, place, model, point, mindist, false, false, &poly));
    // The roof is at 5 + 10 = 15 in the world, a quarter of the way from 30 down to -30.
    EXPECT_NEAR(point.point.z, 15, 1e-4f);
    EXPECT_GT(point.normal.z, 0.99f);
    // Must go back to 1: the roof left 0.25 here, and the ground, at about 20 / 60 = 0.33, would
    // not count as nearer.
    mindist = 1;
    EXPECT_TRUE(CCollision::ProcessVerticalLine(line, place, model, point, mindist, true, false, &poly));
    EXPECT_NEAR(point.point.z, 10, 0.2f);

    // Kept because the next call writes to point. That call starts at z 12, below the roof, so a
    // match shows that poly now holds the ground triangle.
    const CVector ground = point.point;
    EXPECT_TRUE(CCollision::IsStoredPolyStillValidVerticalLine({ 98, 198, 12 }, 0, point, &poly));
    EXPECT_NEAR((point.point - ground).Magnitude(), 0, 1e-4f);
}

TEST_F(Collision, TooManyVolumesAreReportedAndLeftOut) {
    CColModel a, b;
    MadeModel madeA, madeB;
    // Five lists get too long: spheres and lines of a, and boxes, spheres and triangles of b.
    // Hence the five reports expected below.
    for(int i = 0; i < 140; i++)
        madeA.AddSphere({ 0, 0, 0 }, 1);
    for(int i = 0; i < 20; i++)
        madeA.lines.emplace_back(CVector(0, 0, 2), CVector(0, 0, -2));
    for(int i = 0; i < 40; i++)
        madeB.AddBox({ -1, -1, -1 }, { 1, 1, 1 });
    for(int i = 0; i < 140; i++)
        madeB.AddSphere({ 0, 0, 0 }, 1);
    for(int i = 0; i < 700; i++)
        madeB.AddTriangle({ 0, 0, 0 }, { 0, 1, 0 }, { 1, 0, 0 });
    madeA.Fill(a);
    madeB.Fill(b);

    CMatrix place;
    place.SetUnity();
    // Has room for the permitted lines only, while lineDists covers all 20, so that the first line
    // left out can be seen to keep its 1.
    CColPoint linePoints[MAXNUMLINES];
    float lineDists[20];
    std::fill_n(lineDists, 20, 1.0f);
    EXPECT_EQ(CCollision::ProcessColModels(place, a, place, b, aColPoints, linePoints, lineDists), MAXNUMSPHERES);
    EXPECT_EQ(TakeReports(), 5);
    EXPECT_LT(lineDists[MAXNUMLINES - 1], 1);
    EXPECT_EQ(lineDists[MAXNUMLINES], 1);
}

TEST_F(Collision, PlanesOfTheModelUsedLongestAgoGiveWay) {
    std::vector<std::unique_ptr<CColModel>> models;
    for(int i = 0; i <= NUM_MODELS_WITH_PLANES; i++) {
        // The global operator is named outright, so the release at the end must use ::delete as
        // well.
        models.emplace_back(::new CColModel);
        MakeGround(1, 1).Fill(*models[i]);
        // Using model 0 again leaves model 1 as the one unused longest, so the last model must
        // take the planes of 1 and not those of 0.
        if(i == NUM_MODELS_WITH_PLANES)
            CCollision::CalculateTrianglePlanes(models[0].get()); // used again in time
        CCollision::CalculateTrianglePlanes(models[i].get());
    }
    EXPECT_TRUE(models[0]->trianglePlanes);
    EXPECT_FALSE(models[1]->trianglePlanes);
    EXPECT_TRUE(models[2]->trianglePlanes);
    // release() comes first because the deleter of unique_ptr would use a plain delete.
    for(auto &model : models)
        ::delete model.release();
}

// A picture taken with lines only: each of its points must be as far away as the formulas of the volumes say.
TEST_F(Collision, DepthPictureOfAScene) {
    MadeModel made;
    // Large enough to count as an endless plane: the rays end at y = 60 with x below 30, and the
    // triangle reaches as far as x + y = 100.
    made.AddTriangle({ -50, -50, 0 }, { -50, 150, 0 }, { 150, -50, 0 }, 1); // the ground
    made.AddSphere({ 2, 12, 2 }, 2, 2);
    made.AddBox({ -4, 14, 0 }, { -1, 17, 5 }, 3);
    CColModel scene;
    made.Fill(scene);
    CMatrix place;
    place.SetUnity();

    const int SIZE = 96;
    const float REACH = 60;
    const CVector eye(0, 0, 3);
    int seen[4] = {};
    for(int i = 0; i < SIZE * SIZE; i++) {
        // 96 * 0.497 = 47.712 is not a whole number, so dir.x and dir.z are never 0 and can be
        // divided by. As dir.y is 1, a multiple of dir is also the distance in y.
        const CVector dir((i % SIZE - SIZE * 0.497f) / SIZE, 1, (SIZE * 0.497f - i / SIZE) / SIZE);
        double nearest = 1;
        int surface = 0;
        const auto offer = [&](double t, int what) {
            if(t > 0 && t < nearest)
                nearest = t, surface = what;
        };
        offer(-eye.z / (dir.z * REACH), 1);
        const CVector toBall = made.spheres[0].centre - eye;
        const double along = DotProduct(toBall, dir) / dir.MagnitudeSqr();
        // The square of half the chord, counted in lengths of dir; 4 is the squared radius. It is
        // negative when the ray misses the ball.
        const double half = (4 - (toBall - dir * static_cast<float>(along)).MagnitudeSqr()) / dir.MagnitudeSqr();
        if(half > 0)
            offer((along - std::sqrt(half)) / REACH, 2);
        // The eye is to the right of the box and below its top, so only the front and the side at
        // x = -1 can be seen. With dir.x = -1 / 15 the side is met at y = 15, a fraction of 15 /
        // 60 = 0.25.
        const double front = 14, height = eye.z + dir.z * front, across = dir.x * front; // the face towards the eye
        if(across > -4 && across < -1 && height > 0 && height < 5)
            offer(front / REACH, 3);
        else if(dir.x < 0 && -1 / dir.x > 14 && -1 / dir.x < 17 && eye.z - dir.z / dir.x > 0 &&
                eye.z - dir.z / dir.x < 5)
            offer(-1 / dir.x / REACH, 3); // its side

        CColPoint point;
        // The surface expected for a ray that meets nothing, since a miss fills in no other.
        point.surfaceB = 0;
        float depth = 1;
        CCollision::ProcessLineOfSight({ eye, eye + dir * REACH }, place, scene, point, depth, false, false);
        ASSERT_NEAR(depth, nearest, 1e-4) << i % SIZE << ' ' << i / SIZE;
        EXPECT_EQ(point.surfaceB, surface);
        seen[surface]++;
    }
    for(int count : seen)
        EXPECT_GT(count, 100);
}
