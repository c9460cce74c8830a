#include "CameraWalk.h"

static const struct {
    const char *name;
    bool isMouse, isFree;
    float aside; // radians
} views[] = {
    { "mouse, behind", true, false, 0.0f },
    { "mouse, aside", true, false, 1.05f },
    { "classic", false, false, 0.0f },
    { "free", false, true, 0.0f },
};

// PELTO_CAMERA_WALK: so many metres from each start, for a thorough measurement.
TEST(CameraWalk, SeesThePlayerOnEveryPavement) {
    CTestWorld world;
    TestDemoCity city;
    const char *far = getenv("PELTO_CAMERA_WALK");
    const float metres = far ? static_cast<float>(atof(far)) : 40.0f;
    for(const auto &view : views) {
        CCamera::m_bUseMouse3rdPerson = view.isMouse;
        CCamera::bFreeCam = view.isFree;
        CameraWalk walk(30.0f, view.aside);
        walk.isTalkative = far;
        for(int node = ThePaths.GetFirstNode(PATH_PED); node < ThePaths.GetNodesEnd(PATH_PED); node += 60) {
            walk.StartAt(node);
            walk.Walk(metres, 5.5f);
        }
        const CameraWalk::Result &r = walk.result;
        printf("%-14s %d frames: below 1.5 m %.2f %%, hidden %d, clipped %d, buried %d, jumps in %d, out %d, slides "
               "%.2f m, turns %.2f degrees\n",
               view.name, r.frames, 100.0f * r.near / r.frames, r.hidden, r.clipped, r.buried, r.jumpsIn, r.jumpsOut,
               r.fastestMove, r.fastestTurn);
        EXPECT_EQ(r.hidden, 0) << view.name;
        EXPECT_EQ(r.buried, 0) << view.name;
        EXPECT_LE(r.clipped * 50000, r.frames) << view.name; // a moment now and then
    }
    CCamera::m_bUseMouse3rdPerson = true;
    CCamera::bFreeCam = false;
}
