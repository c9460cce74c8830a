#include "renderer/effects/HeatHaze.h"

#include "core/game/Clock.h"
#include "core/game/Scene.h"
#include "core/game/Timer.h"
#include "fakerw/Rw.h"
#include "renderer/hud/Sprite.h"
#include "renderer/scene/Draw.h"
#include "renderer/scene/EffectStates.h"
#include "rw/RwHelper.h"

#include <algorithm>
#include <cmath>

static const float LIFE = 70.0f;        // time steps of 20 ms
static const float NEAREST = 100.0f;    // m; nothing nearer trembles
static const float HALF_HEIGHT = 0.11f; // of a strip; part of the picture's height

static struct Strip { float y, age; } strips[CHeatHaze::MAX_STRIPS];
static int numStrips;
static RwRaster *picture;

void CHeatHaze::Add(float y) {
    const bool isWarm = CClock::GetIsTimeInRange(7, 20); // the sun heats the ground
    if(isWarm && numStrips < MAX_STRIPS)
        strips[numStrips++] = { y, 0.0f };
}

void CHeatHaze::Update() {
    for(Strip &strip : strips)
        strip.age += CTimer::ms_fTimeStep;
    Strip *const end = strips + numStrips;
    numStrips = static_cast<int>(std::remove_if(strips, end, [](const Strip &s) { return s.age >= LIFE; }) - strips);
}

void CHeatHaze::Shutdown() {
    numStrips = 0;
    if(picture)
        RwRasterDestroy(picture);
    picture = nullptr;
}

static bool copyPicture(RwRaster *screen) {
    const int width = RwRasterGetWidth(screen), height = RwRasterGetHeight(screen);
    if(picture && (RwRasterGetWidth(picture) != width || RwRasterGetHeight(picture) != height)) {
        RwRasterDestroy(picture);
        picture = nullptr;
    }
    if(!picture)
        picture = RwRasterCreate(width, height, RwRasterGetDepth(screen), rw::Raster::CAMERATEXTURE);
    if(!picture)
        return false;
    RwRasterPushContext(picture);
    const bool isCopied = RwRasterRenderFast(screen, 0, 0);
    RwRasterPopContext();
    return isCopied;
}

// The lowest row in which something may be as far away as that: below it one sees the ground before one's feet.
static float FindLowestRow(float height) {
    const float LOWEST = 0.0f; // m; sea and land lie higher
    const RwMatrix &eye = *RwFrameGetLTM(RwCameraGetFrame(Scene.camera));
    const RwV2d window = *RwCameraGetViewWindow(Scene.camera);
    if(eye.up.z <= 0.1f || eye.pos.z <= LOWEST)
        return height;
    const float lean = std::fabs(eye.right.z) * window.x;
    const float up = ((LOWEST - eye.pos.z) / NEAREST - eye.at.z - lean) / eye.up.z;
    return height * 0.5f * (1.0f - up / window.y);
}

// Rows of points from side to side. The picture is bent most in the middle and not at all at the edges, so it goes over
// into what is around it.
static void draw(const Strip &strip, float width, float height, float lowestRow) {
    static const int COLUMNS = 40, ROWS = 7;
    static const float BEND = 0.0028f; // part of the picture's height
    const float strength = std::clamp(std::min(strip.age, LIFE - strip.age) / 20.0f, 0.0f, 1.0f);
    const float seconds = static_cast<float>(Now() % 600000) / 1000.0f;
    const float recipZ = 1.0f / NEAREST, depth = CSprite::FindDepthOnScreen(NEAREST);
    RwIm2DVertex vertices[COLUMNS * ROWS], *vertex = vertices;
    uint16_t indices[(COLUMNS - 1) * (ROWS - 1) * 6], *index = indices;
    for(int row = 0; row < ROWS; row++) {
        const float part = 2.0f * static_cast<float>(row) / (ROWS - 1) - 1.0f; // from -1 to 1
        const float bend = height * BEND * strength * (1.0f - std::fabs(part));
        for(int column = 0; column < COLUMNS; column++, vertex++) {
            const float x = width * static_cast<float>(column) / (COLUMNS - 1);
            const float y = strip.y + height * HALF_HEIGHT * part;
            const float wave = static_cast<float>(column) * 1.9f + strip.y;
            const float u = x + bend * std::sin(wave + seconds * 7.0f);
            const float v = y + bend * std::cos(wave * 0.7f + seconds * 9.0f);
            RwIm2DVertexSetScreenX(vertex, x);
            RwIm2DVertexSetScreenY(vertex, y);
            RwIm2DVertexSetScreenZ(vertex, depth);
            RwIm2DVertexSetRecipCameraZ(vertex, recipZ);
            RwIm2DVertexSetIntRGBA(vertex, 255, 255, 255, 255);
            RwIm2DVertexSetU(vertex, std::clamp(u / width, 0.0f, 1.0f), recipZ);
            RwIm2DVertexSetV(vertex, std::clamp(v / height, 0.0f, 1.0f), recipZ);
            if(row + 1 == ROWS || column + 1 == COLUMNS || y > lowestRow)
                continue;
            const int here = row * COLUMNS + column, below = here + COLUMNS;
            for(const int corner : { here, here + 1, below + 1, here, below + 1, below })
                *index++ = static_cast<uint16_t>(corner);
        }
    }
    RwIm2DRenderIndexedPrimitive(rw::PRIM_TRILIST, vertices, COLUMNS * ROWS, indices,
                                 static_cast<int>(index - indices));
}

void CHeatHaze::Render() {
    RwRaster *screen = numStrips > 0 && Scene.camera ? RwCameraGetRaster(Scene.camera) : nullptr;
    if(!screen)
        return;
    const float width = static_cast<float>(RwRasterGetWidth(screen)),
                height = static_cast<float>(RwRasterGetHeight(screen)), lowestRow = FindLowestRow(height);
    const auto isSeen = [&](const Strip &strip) { return strip.y - HALF_HEIGHT * height <= lowestRow; };
    if(std::none_of(strips, strips + numStrips, isSeen) || !copyPicture(screen))
        return;
    PushRendergroup("CHeatHaze::Render");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::SetRaster(picture);
    CEffectStates::Set(rwSTATESRCBLEND, rw::BLEND_ONE); // whatever the picture's own alpha is
    CEffectStates::Set(rwSTATEDESTBLEND, rw::BLEND_ZERO);
    for(int i = 0; i < numStrips; i++)
        if(isSeen(strips[i]))
            draw(strips[i], width, height, lowestRow);
    PopRendergroup();
}
