#include "core/LoadingScreen.h"

#include "core/App.h"
#include "core/Debug.h"
#include "core/Random.h"
#include "core/Scene.h"
#include "core/Timer.h"
#include "fakerw/Rw.h"
#include "metal/mtlplatform.h"
#include "renderer/Draw.h"
#include "rw/RwHelper.h"
#include "skel/Skeleton.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

static const int NUM_STAGES = 24;  // that a game's start goes through, about
static const int NUM_SPLASHES = 4; // "loadsc0" to "loadsc3"

static int numStages;

static void drawRectangle(float left, float top, float right, float bottom, RwRGBA colour) {
    const float places[4][2] = { { left, top }, { right, top }, { left, bottom }, { right, bottom } };
    RwIm2DVertex corners[4];
    for(int i = 0; i < 4; i++) {
        RwIm2DVertexSetScreenX(&corners[i], places[i][0]);
        RwIm2DVertexSetScreenY(&corners[i], places[i][1]);
        RwIm2DVertexSetScreenZ(&corners[i], RwIm2DGetNearScreenZ());
        RwIm2DVertexSetCameraZ(&corners[i], 1.0f);
        RwIm2DVertexSetIntRGBA(&corners[i], colour.red, colour.green, colour.blue, colour.alpha);
        RwIm2DVertexSetU(&corners[i], 0.0f, 1.0f);
        RwIm2DVertexSetV(&corners[i], 0.0f, 1.0f);
    }
    RwRenderStateSet(rwSTATETEXTURERASTER, nullptr);
    RwIm2DRenderPrimitive(rw::PRIM_TRISTRIP, corners, 4);
}

void LoadingScreen(const char *title, const char *stage, const char *splash) {
    numStages = stage ? std::min(numStages + 1, NUM_STAGES) : 0;
    if(stage)
        kx7_debug("[DBG]: loading: %s\n", stage);
    if(!Scene.camera || !DoRWStuffStartOfFrame(20, 28, 38, 20, 28, 38, 255))
        return;
    DefinedState();
    RwRenderStateSet(rwSTATEZTEST, nullptr);
    const float width = RsGlobal.width, height = RsGlobal.height;
    const float left = width * 0.08f, right = width * 0.92f, top = height * 0.93f, bottom = height * 0.94f;
    drawRectangle(left, top, right, bottom, { 60, 70, 84, 255 });
    drawRectangle(left, top, left + (right - left) * numStages / NUM_STAGES, bottom, { 230, 176, 92, 255 });
    if(title)
        DebugPrintfString(title, 4, 2);
    DoRWStuffEndOfFrame();
    rw::mtl::platformPollEvents(0);
    CTimer::Stop();
}

void LoadingIslandScreen(const char *island) { LoadingScreen(island, nullptr, nullptr); }

const char *GetRandomSplashScreen() {
    static char name[16];
    snprintf(name, sizeof(name), "loadsc%d", myrand() % NUM_SPLASHES);
    return name;
}

const char *GetLevelSplashScreen(int) { return "loadsc0"; }
