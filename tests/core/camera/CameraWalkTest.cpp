#include "CameraWalk.h"

static void Print(const char *name, const CameraWalk::Result &r) {
    printf("%s: %d frames; below 1.5 m %.2f %%, hidden %d, clipped %d, buried %d, jumps in %d, out %d, slides %.2f m, "
           "turns %.2f degrees\n",
           name, r.frames, 100.0f * r.near / r.frames, r.hidden, r.clipped, r.buried, r.jumpsIn, r.jumpsOut,
           r.fastestMove, r.fastestTurn);
}

TEST(CameraWalk, SeesThePlayerOnEveryPavement) {
    CTestWorld world;
    TestDemoCity city;
    const char *far = getenv("PELTO_CAMERA_WALK"); // m from each start, for a thorough measurement
    const float metres = far ? static_cast<float>(atof(far)) : 60.0f;
    for(float aside : { 0.0f, 1.05f }) {
        CameraWalk walk(30.0f, aside);
        for(int node = ThePaths.GetFirstNode(PATH_PED); node < ThePaths.GetNodesEnd(PATH_PED); node += 60) {
            walk.StartAt(node);
            walk.Walk(metres, 5.5f);
        }
        Print(aside == 0.0f ? "behind" : "aside", walk.result);
        EXPECT_EQ(walk.result.hidden, 0);
        EXPECT_EQ(walk.result.buried, 0);
    }
}
