#include "CameraTour.h"

// PELTO_CAMERA_TOUR: so many metres from each start, for a thorough measurement that tells each fault.
static void Tour(CameraTour &tour, const char *name, uint8_t paths, int eachNode, float metres, float speed) {
    if(const char *far = getenv("PELTO_CAMERA_TOUR")) {
        metres = static_cast<float>(atof(far));
        tour.isTalkative = true;
    }
    for(int node = ThePaths.GetFirstNode(paths); node < ThePaths.GetNodesEnd(paths); node += eachNode) {
        if(ThePaths.m_pathNodes[node].bWaterPath || ThePaths.m_pathNodes[node].numLinks == 0)
            continue;
        tour.StartAt(node);
        tour.Go(metres, speed);
    }
    const CameraTour::Result &r = tour.result;
    printf("%-14s %d frames: below 1.5 m %.2f %%, hidden %d, clipped %d, buried %d, jumps %d, slides %.2f m\n", name,
           r.frames, 100.0f * r.near / r.frames, r.hidden, r.clipped, r.buried, r.jumps, r.fastestSlide);
    EXPECT_GT(r.frames, 2000);
    EXPECT_EQ(r.hidden, 0) << name;
    EXPECT_EQ(r.buried, 0) << name;
    EXPECT_LE(r.clipped * 50000, r.frames) << name; // a moment now and then
    EXPECT_LE(r.jumps * 2000, r.frames) << name;
}

TEST(CameraTour, SeesThePlayerOnEveryPavement) {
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
    CTestWorld world;
    TestDemoCity city;
    for(const auto &view : views) {
        CCamera::m_bUseMouse3rdPerson = view.isMouse;
        CCamera::bFreeCam = view.isFree;
        CameraWalk walk(30.0f, view.aside);
        Tour(walk, view.name, PATH_PED, 60, 40.0f, 5.5f);
    }
    CCamera::m_bUseMouse3rdPerson = true;
    CCamera::bFreeCam = false;
}

TEST(CameraTour, SeesTheCarInEveryStreet) {
    CTestWorld world;
    TestDemoCity city;
    for(const bool isFree : { false, true }) {
        CCamera::bFreeCam = isFree;
        CameraDrive drive(30.0f);
        Tour(drive, isFree ? "free car" : "string", PATH_CAR, 30, 60.0f, 11.0f);
    }
    CCamera::bFreeCam = false;
}
