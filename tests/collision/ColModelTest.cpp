#include "collision/ColModel.h"

#include "collision/Collision.h"
#include "collision/MadeModels.h"
#include "collision/TempColModels.h"

#include <gtest/gtest.h>

class ColModel : public testing::Test {
protected:
    ColModel() { CCollision::Init(); }
    ~ColModel() { CCollision::Shutdown(); }
};

TEST_F(ColModel, CopyBringsItsOwnVolumes) {
    CColModel from, to;
    MadeModel made = MakeRandomModel(5, 2, 3, 4);
    made.vertices.resize(40); // more than the triangles use
    made.Fill(from);
    from.colStoreIndex = 7;
    MakeGround(10, 3).Fill(to);
    CCollision::CalculateTrianglePlanes(&to);

    to = from;
    EXPECT_TRUE(to.numSpheres == 2 && to.numBoxes == 3 && to.numTriangles == 4);
    EXPECT_NE(to.spheres, from.spheres);
    EXPECT_EQ(to.boxes[2].max, from.boxes[2].max);
    CVector corner;
    to.GetTrianglePoint(corner, to.triangles[3].c);
    EXPECT_EQ(corner, from.vertices[11]);
    EXPECT_EQ(to.colStoreIndex, 0);
    EXPECT_FALSE(to.trianglePlanes); // those of the old triangles

    // Nothing to copy: the volumes go, the planes wait for the next triangles.
    CCollision::CalculateTrianglePlanes(&to);
    CColModel empty;
    MadeModel().Fill(empty);
    to = empty;
    EXPECT_TRUE(to.numTriangles == 0 && !to.triangles && !to.vertices && !to.boxes);
    EXPECT_TRUE(to.trianglePlanes);
    to = from;
    EXPECT_FALSE(to.trianglePlanes);
}

TEST_F(ColModel, BuiltInModelsShareTheirSpheres) {
    CTempColModels::Initialise();
    const CColModel &ped = CTempColModels::ms_colModelPed1;
    CColSphere *const shared = ped.spheres;
    EXPECT_EQ(ped.numSpheres, 3);

    CColModel user;
    user.ownsCollisionVolumes = false;
    user.spheres = shared;
    user.numSpheres = 3;
    MadeModel made;
    made.AddSphere({ 9, 9, 9 }, 9);
    made.AddSphere({ 9, 9, 9 }, 9);
    made.AddSphere({ 9, 9, 9 }, 9);
    CColModel other;
    made.Fill(other);
    user = other; // must not write into the shared array, nor free it
    EXPECT_TRUE(user.ownsCollisionVolumes);
    EXPECT_EQ(user.spheres[0].radius, 9);
    EXPECT_EQ(ped.spheres, shared);
    EXPECT_EQ(ped.spheres[0].radius, 0.35f);
}

TEST_F(ColModel, ContactKeepsItsDepth) {
    CColPoint point{}, other{};
    point.depth = 3;
    other.depth = 8;
    other.surfaceB = 5;
    point = other;
    EXPECT_EQ(point.depth, 3);
    EXPECT_EQ(point.surfaceB, 5);
}
