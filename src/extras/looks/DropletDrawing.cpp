#include "core/debug/Debug.h"
#include "core/game/Scene.h"
#include "extras/looks/CustomPipes.h"
#include "extras/looks/PostFX.h"
#include "extras/looks/ScreenDroplets.h"
#include "fakerw/Rw.h"
#include "renderer/hud/ScreenLayout.h"
#include "rw/RwHelper.h"

#include <algorithm>
#include <span>

// How drops on the lens look: discs that show the picture behind them. A picture can't be drawn into and looked at in
// one go, and a copy of it costs more than all drops: so they are drawn aside first.

static RwTexture *ms_maskTex;   // a disc
static RwTexture *ms_screenTex; // has no raster of its own
static rw::mtl::Shader *screenDroplet, *lens;

static rw::mtl::Im2DVertexUV2 vertices[ScreenDroplets::MAX_DROPS * 4];
static uint16_t indices[ScreenDroplets::MAX_DROPS * 6];
static int numVertices, numIndices;

static RwTexture *MakeMask() {
    const int SIZE = 64;
    RwImage *image = RwImageCreate(SIZE, SIZE, 32);
    RwImageAllocatePixels(image);
    uint8_t *pixel = RwImageGetPixels(image);
    for(int i = 0; i < SIZE; i++)
        for(int j = 0; j < SIZE; j++, pixel += 4) {
            const float x = ((j + 0.5f) / SIZE - 0.5f) * 2.0f, y = ((i + 0.5f) / SIZE - 0.5f) * 2.0f;
            std::fill(pixel, pixel + 4, x * x + y * y < 1.0f ? 255 : 0);
        }
    return MakeTexture(image);
}

void ScreenDroplets::InitDraw() {
    ms_maskTex = MakeMask();
    ms_screenTex = RwTextureCreate(nullptr);
    RwTextureSetAddressing(ms_screenTex, rw::Texture::CLAMP);
    screenDroplet = CustomPipes::CreateGameShader("im2d_UV2_vs", "screenDroplet_fs", 0);
    kx7_check(screenDroplet, "screenDroplet", "src/extras/screendroplets", 135, "InitDraw");
    lens = CustomPipes::CreateGameShader("im2d_UV2_vs", "lens_fs", 0);
    kx7_check(lens, "lens", "src/extras/screendroplets", __LINE__, __func__);
    ms_initialised = ms_maskTex && ms_screenTex;
}

void ScreenDroplets::Shutdown() {
    for(RwTexture **texture : { &ms_maskTex, &ms_screenTex }) {
        if(*texture)
            RwTextureDestroy(*texture);
        *texture = nullptr;
    }
    for(rw::mtl::Shader **shader : { &screenDroplet, &lens }) {
        CustomPipes::DestroyGameShader(*shader);
        *shader = nullptr;
    }
    ms_initialised = false;
}

void ScreenDroplets::DrawRenderList() {
    CustomPipes::RenderIndexedPrimitive_UV2_Metal(rw::PRIM_TRILIST, vertices, numVertices, sizeof(vertices[0]), indices,
                                                  numIndices);
}

void ScreenDroplets::AddToRenderList(const ScreenDrop *drop) {
    const float width = RsGlobal.width, height = RsGlobal.height;
    const float half = ScreenX(drop->size) * 0.5f;
    const float reach = ScreenY(drop->magnification * 260.0f + 40.0f);
    const float left = std::max(drop->x - reach, 0.0f) / width;
    const float right = std::min(drop->x + reach, width) / width;
    const float top = std::min(drop->y + reach, height) / height; // upside down, as drops do
    const float bottom = std::max(drop->y - reach, 0.0f) / height;
    for(const uint16_t corner : { 0, 1, 2, 0, 2, 3 })
        indices[numIndices++] = static_cast<uint16_t>(numVertices + corner);
    for(int i = 0; i < 4; i++) {
        const bool isRight = i >= 2, isLow = i == 1 || i == 2;
        vertices[numVertices++] = { drop->x + (isRight ? half : -half),
                                    drop->y + (isLow ? half : -half),
                                    RwIm2DGetNearScreenZ(),
                                    CDraw::ms_fNearClipZ,
                                    drop->r,
                                    drop->g,
                                    drop->b,
                                    drop->a,
                                    isRight ? 1.0f : 0.0f,
                                    isLow ? 1.0f : 0.0f,
                                    isRight ? right : left,
                                    isLow ? bottom : top };
    }
}

// What the next draws show.
static void Show(RwRaster *picture, rw::Texture::FilterMode filter, rw::mtl::Shader *shader) {
    RwTextureSetRaster(ms_screenTex, picture);
    RwTextureSetFilterMode(ms_screenTex, filter);
    rw::mtl::setTexture(1, ms_screenTex);
    rw::mtl::im2dOverrideShader = shader;
}

void ScreenDroplets::Render() {
    if(ms_numDrops == 0 || !ms_initialised)
        return;
    RwRaster *const aside = CPostFX::GetBackBuffer(Scene.camera);
    if(!aside)
        return;
    PushRendergroup("ScreenDroplets::Render");
    DefinedState();
    RwRenderStateSet(rwSTATEZTEST, nullptr);
    RwRenderStateSet(rwSTATEZWRITE, nullptr);
    RwRenderStateSet(rwSTATETEXTURERASTER, RwTextureGetRaster(ms_maskTex));
    RwRenderStateSet(rwSTATEVERTEXALPHA, reinterpret_cast<void *>(1));
    numVertices = numIndices = 0;
    for(const ScreenDrop &drop : ms_drops)
        if(drop.active)
            AddToRenderList(&drop);
    if(rw::mtl::sideBegin(aside)) {
        Show(RwCameraGetRaster(Scene.camera), rw::Texture::LINEAR, screenDroplet);
        DrawRenderList();
        rw::mtl::sideEnd();
        for(rw::mtl::Im2DVertexUV2 &vertex : std::span(vertices, numVertices)) {
            vertex.u1 = vertex.x / RwRasterGetWidth(aside);
            vertex.v1 = vertex.y / RwRasterGetHeight(aside);
        }
        Show(aside, rw::Texture::NEAREST, lens);
        DrawRenderList();
    }
    rw::mtl::im2dOverrideShader = nullptr;
    rw::mtl::setTexture(1, nullptr);
    RwTextureSetRaster(ms_screenTex, nullptr); // it goes when the picture changes its size
    DefinedState();
    PopRendergroup();
}
