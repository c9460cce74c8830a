#include "renderer/effects/HeatHaze.h"

#include "core/game/Clock.h"
#include "core/game/Scene.h"
#include "core/game/Timer.h"
#include "fakerw/Rw.h"
#include "renderer/hud/Sprite.h"
#include "renderer/scene/EffectStates.h"
#include "renderer/scene/Occlusion.h"
#include "renderer/scene/Renderer.h"
#include "rw/RwHelper.h"

#include <algorithm>
#include <cmath>

static const float LIFE = 70.0f;        // time steps of 20 ms
static const float NEAREST = 100.0f;    // m; nothing nearer trembles
static const float HIGHEST = 50.0f;     // m; hot air lies over the ground, and above the roofs it has nothing to bend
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

// As large as the screen, though only a part of it is filled.
static RwRaster *getPicture(RwRaster *screen) {
    const int width = RwRasterGetWidth(screen), height = RwRasterGetHeight(screen);
    if(picture && (RwRasterGetWidth(picture) != width || RwRasterGetHeight(picture) != height)) {
        RwRasterDestroy(picture);
        picture = nullptr;
    }
    if(!picture)
        picture = RwRasterCreate(width, height, RwRasterGetDepth(screen), rw::Raster::CAMERATEXTURE);
    return picture;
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
struct Mesh {
    static const int COLUMNS = 40, ROWS = 7;
    RwIm2DVertex vertices[COLUMNS * ROWS];
    uint16_t indices[(COLUMNS - 1) * (ROWS - 1) * 6];
    int numIndices;
};

// The part of the picture that the meshes show, and what they take from around it.
struct Part {
    float left = 1e9f, top = 1e9f, right = -1e9f, bottom = -1e9f;

    void Add(float x, float y, float margin) {
        left = std::min(left, x - margin), right = std::max(right, x + margin);
        top = std::min(top, y - margin), bottom = std::max(bottom, y + margin);
    }
};

// What is at a place of the picture, as far away as the nearest air that trembles.
static CVector FindPoint(float x, float y) { // from -1 to 1, to the right and up
    const RwMatrix &eye = *RwFrameGetLTM(RwCameraGetFrame(Scene.camera));
    const RwV2d window = *RwCameraGetViewWindow(Scene.camera);
    return CVector(eye.pos) +
           (CVector(eye.at) - CVector(eye.right) * (x * window.x) + CVector(eye.up) * (y * window.y)) * NEAREST;
}

static bool IsBehindHouses(const CVector (&corners)[4]) {
    CVector low = corners[0], high = corners[0];
    for(const CVector &corner : corners) {
        low = CVector(std::min(low.x, corner.x), std::min(low.y, corner.y), std::min(low.z, corner.z));
        high = CVector(std::max(high.x, corner.x), std::max(high.y, corner.y), std::max(high.z, corner.z));
    }
    return CRenderer::IsBoxHidden((low + high) * 0.5f, high - low);
}

static void fill(Mesh &mesh, const Strip &strip, float width, float height, float lowestRow, Part &part) {
    static const float BEND = 0.0028f; // part of the picture's height
    const float strength = std::clamp(std::min(strip.age, LIFE - strip.age) / 20.0f, 0.0f, 1.0f);
    const float seconds = static_cast<float>(Now() % 600000) / 1000.0f;
    const float recipZ = 1.0f / NEAREST, depth = CSprite::FindDepthOnScreen(NEAREST);
    const int COLUMNS = Mesh::COLUMNS, ROWS = Mesh::ROWS;
    CVector points[COLUMNS * ROWS];
    for(int row = 0; row < ROWS; row++) {
        const float place = 2.0f * static_cast<float>(row) / (ROWS - 1) - 1.0f; // from -1 to 1
        const float bend = height * BEND * strength * (1.0f - std::fabs(place));
        for(int column = 0; column < COLUMNS; column++) {
            RwIm2DVertex *const vertex = &mesh.vertices[row * COLUMNS + column];
            const float x = width * static_cast<float>(column) / (COLUMNS - 1);
            const float y = strip.y + height * HALF_HEIGHT * place;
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
            points[row * COLUMNS + column] = FindPoint(2.0f * x / width - 1.0f, 1.0f - 2.0f * y / height);
        }
    }
    uint16_t *index = mesh.indices;
    for(int row = 0; row + 1 < ROWS; row++)
        for(int column = 0; column + 1 < COLUMNS; column++) {
            const int here = row * COLUMNS + column, below = here + COLUMNS;
            const CVector corners[] = { points[here], points[here + 1], points[below], points[below + 1] };
            const auto isHigh = [](const CVector &corner) { return corner.z > HIGHEST; };
            if(mesh.vertices[here].y > std::min(lowestRow, height) || mesh.vertices[below].y < 0.0f ||
               std::all_of(std::begin(corners), std::end(corners), isHigh) ||
               COcclusion::IsAllOccludedBetween(corners) || IsBehindHouses(corners))
                continue;
            for(const int corner : { here, here + 1, below + 1, here, below + 1, below }) {
                *index++ = static_cast<uint16_t>(corner);
                part.Add(mesh.vertices[corner].x, mesh.vertices[corner].y, height * BEND + 2.0f);
            }
        }
    mesh.numIndices = static_cast<int>(index - mesh.indices);
}

void CHeatHaze::Render() {
    RwRaster *screen = numStrips > 0 && Scene.camera ? RwCameraGetRaster(Scene.camera) : nullptr;
    if(!screen)
        return;
    static Mesh meshes[MAX_STRIPS];
    const float width = static_cast<float>(RwRasterGetWidth(screen)),
                height = static_cast<float>(RwRasterGetHeight(screen)), lowestRow = FindLowestRow(height);
    Part part;
    for(int i = 0; i < numStrips; i++)
        fill(meshes[i], strips[i], width, height, lowestRow, part);
    if(part.left > part.right || !getPicture(screen))
        return;
    const RwRect copied = { static_cast<int>(part.left), static_cast<int>(part.top),
                            static_cast<int>(part.right - part.left) + 2,
                            static_cast<int>(part.bottom - part.top) + 2 };
    if(!rw::mtl::copyPicture(screen, picture, copied))
        return;
    PushRendergroup("CHeatHaze::Render");
    const CEffectStates states(CEffectStates::BLEND_OVER);
    CEffectStates::SetRaster(picture);
    CEffectStates::Set(rwSTATESRCBLEND, rw::BLEND_ONE); // whatever the picture's own alpha is
    CEffectStates::Set(rwSTATEDESTBLEND, rw::BLEND_ZERO);
    for(int i = 0; i < numStrips; i++)
        if(meshes[i].numIndices > 0)
            RwIm2DRenderIndexedPrimitive(rw::PRIM_TRILIST, meshes[i].vertices, Mesh::COLUMNS * Mesh::ROWS,
                                         meshes[i].indices, meshes[i].numIndices);
    PopRendergroup();
}
