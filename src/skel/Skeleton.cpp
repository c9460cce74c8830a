#include "skel/Skeleton.h"

#include "skel/PlatformShell.h"

RsGlobalType RsGlobal = {
    "QOR: Yarb City",      640, 480, 640, 480, 30, 0, nullptr, { rsKEYBOARD, 0, nullptr }, { rsMOUSE, 0, nullptr },
    { rsPAD, 0, nullptr },
};
uint32_t gGameState = GS_START_UP;
bool gbModelViewer;

double RsTimer() { return psTimer(); }
