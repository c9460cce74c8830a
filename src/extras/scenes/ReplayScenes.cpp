#include "extras/scenes/ReplayScenes.h"

#include "control/replay/Replay.h"
#include "core/camera/Camera.h"
#include "extras/debugmenu/debugmenu.h"

static void SeeFromAbove() { CReplay::TriggerPlayback(REPLAYCAM_FROM_ABOVE, 0.0f, 0.0f, 0.0f, false); }

// From a little higher than where one looks from now.
static void SeeFromHere() {
    const CVector place = TheCamera.GetPosition() + CVector(0.0f, 0.0f, 4.0f);
    CReplay::TriggerPlayback(REPLAYCAM_FIXED, place.x, place.y, place.z, false);
}

static void SeeLastSeconds() {
    const uint32_t MS = 3000, SLOWER = 4;
    const CVector place = TheCamera.GetPosition() + CVector(0.0f, 0.0f, 2.0f);
    CReplay::TriggerPlaybackLastCoupleOfSeconds(MS, REPLAYCAM_FIXED, place.x, place.y, place.z, SLOWER);
}

void CReplayScenes::Init() {
    DebugMenuAddCmd("Replay", "From above", SeeFromAbove);
    DebugMenuAddCmd("Replay", "From here", SeeFromHere);
    DebugMenuAddCmd("Replay", "The last three seconds from here, slowly", SeeLastSeconds);
    DebugMenuAddCmd("Replay", "End", CReplay::FinishPlayback);
}
