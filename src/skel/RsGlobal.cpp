#include "skel/RsGlobal.h"

#include "skel/System.h"

RsGlobalType RsGlobal;
uint32_t gGameState = GS_START_UP;
bool gbModelViewer;
bool gbMainLoopActive;
bool gbQuitRequested;
bool gbRenderingRefused;
bool gbWindowIconified;

double RsTimer() { return psTimer(); }
