#include "core/debug/Debug.h"
#include "core/game/Scene.h"
#include "extras/looks/CustomPipes.h"
#include "extras/looks/PostFX.h"
#include "extras/looks/ScreenDroplets.h"
#include "fakerw/Rw.h"
#include "renderer/hud/ScreenLayout.h"
#include "rw/RwHelper.h"

#include <algorithm>

// How drops on the lens look: discs that show the picture behind them.

static RwTexture *ms_maskTex;   // a disc
static RwTexture *ms_screenTex; // has no raster of its own
static rw::mtl::Shader *screenDroplet;

static const int MAX_VERTICES = 512, MAX_INDICES = 1024;
static rw::mtl::Im2DVertexUV2 vertices[MAX_VERTICES];
static uint16_t indices[MAX_INDICES];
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
    RwTextureSetFilterMode(ms_screenTex, rw::Texture::LINEAR);
    RwTextureSetAddressing(ms_screenTex, rw::Texture::CLAMP);
    screenDroplet = CustomPipes::CreateGameShader("im2d_UV2_vs", "screenDroplet_fs", 0);
    kx7_check(screenDroplet, "screenDroplet", "src/extras/screendroplets", 135, "InitDraw");
    ms_initialised = ms_maskTex && ms_screenTex;
}

void ScreenDroplets::Shutdown() {
    for(RwTexture **texture : { &ms_maskTex, &ms_screenTex }) {
        if(*texture)
            RwTextureDestroy(*texture);
        *texture = nullptr;
    }
    CustomPipes::DestroyGameShader(screenDroplet);
    screenDroplet = nullptr;
    ms_initialised = false;
}

void ScreenDroplets::DrawRenderList() {
    if(numIndices > 0)
        CustomPipes::RenderIndexedPrimitive_UV2_Metal(rw::PRIM_TRILIST, vertices, numVertices, sizeof(vertices[0]),
                                                      indices, numIndices);
    numVertices = numIndices = 0;
}

void ScreenDroplets::AddToRenderList(const ScreenDrop *drop) {
    if(numIndices > MAX_INDICES - 7 || numVertices > MAX_VERTICES - 5)
        DrawRenderList();
    const float width = RsGlobal.width, height = RsGlobal.height;
    const float half = ScreenX(drop->size) * 0.5f;
    const float reach = ScreenY(drop->magnification * 260.0f + 40.0f);
    const float bufferWidth = RwRasterGetWidth(CPostFX::pBackBuffer);
    const float bufferHeight = RwRasterGetHeight(CPostFX::pBackBuffer);
    const float left = std::max(drop->x - reach, 0.0f) / bufferWidth;
    const float right = std::min(drop->x + reach, width) / bufferWidth;
    const float top = std::min(drop->y + reach, height) / bufferHeight; // upside down, as drops do
    const float bottom = std::max(drop->y - reach, 0.0f) / bufferHeight;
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

void ScreenDroplets::Render() {
    if(ms_numDrops == 0 || !ms_initialised)
        return;
    CPostFX::GetBackBuffer(Scene.camera);
    if(!CPostFX::pBackBuffer)
        return;
    PushRendergroup("ScreenDroplets::Render");
    DefinedState();
    RwRenderStateSet(rwSTATEZTEST, nullptr);
    RwRenderStateSet(rwSTATEZWRITE, nullptr);
    RwRenderStateSet(rwSTATETEXTURERASTER, RwTextureGetRaster(ms_maskTex));
    RwRenderStateSet(rwSTATEVERTEXALPHA, reinterpret_cast<void *>(1));
    RwTextureSetRaster(ms_screenTex, CPostFX::pBackBuffer);
    rw::mtl::im2dOverrideShader = screenDroplet;
    rw::mtl::setTexture(1, ms_screenTex);
    numVertices = numIndices = 0;
    for(const ScreenDrop &drop : ms_drops)
        if(drop.active)
            AddToRenderList(&drop);
    DrawRenderList();
    rw::mtl::im2dOverrideShader = nullptr;
    rw::mtl::setTexture(1, nullptr);
    RwTextureSetRaster(ms_screenTex, nullptr); // it goes when the picture changes its size
    DefinedState();
    PopRendergroup();
}
