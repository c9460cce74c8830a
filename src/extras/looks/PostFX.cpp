#include "extras/looks/PostFX.h"

#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "extras/looks/CustomPipes.h"
#include "fakerw/Rw.h"
#include "renderer/effects/MBlur.h"
#include "rw/RwHelper.h"

#include <algorithm>
#include <cmath>
#include <utility>

int32_t CPostFX::PrevRed[NUM_AVERAGE], CPostFX::PrevGreen[NUM_AVERAGE], CPostFX::PrevBlue[NUM_AVERAGE],
    CPostFX::PrevAlpha[NUM_AVERAGE];
int32_t CPostFX::Next, CPostFX::NumValues;
int32_t CPostFX::AvgRed, CPostFX::AvgGreen, CPostFX::AvgBlue, CPostFX::AvgAlpha;

static rw::mtl::Shader *colourFilterVC, *contrast, *tint;
static RwIm2DVertex vertices[8]; // over the picture, and again a little to the right and below
static const int QUAD_A = 0, QUAD_B = 4;
static uint16_t quadIndices[6] = { 0, 1, 2, 0, 2, 3 };
static const float FILTER_SHARE = 30.0f; // of 255: how much of the picture the filter replaces
static int32_t openWidth, openHeight;    // of the picture that the buffers were made for
static bool isSceneTinted;               // the filter is in this picture already

static void SetState(RwRenderState state, uintptr_t value) { RwRenderStateSet(state, reinterpret_cast<void *>(value)); }

// ---------------------------------------------------------------- buffers

static int32_t NextPowerOfTwo(int32_t size) {
    int32_t power = 1;
    while(power <= size)
        power *= 2;
    return power;
}

// Just as large as the picture: what reaches far beyond it would be cut first, and drawn slowly.
static void MakeQuad(RwIm2DVertex *quad, float shift, float u, float v, float nearClip) {
    const float width = openWidth, height = openHeight;
    for(int i = 0; i < 4; i++) {
        const bool isRight = i >= 2, isLow = i == 1 || i == 2;
        RwIm2DVertexSetScreenX(&quad[i], (isRight ? width : 0.0f) + shift);
        RwIm2DVertexSetScreenY(&quad[i], (isLow ? height : 0.0f) + shift);
        RwIm2DVertexSetScreenZ(&quad[i], RwIm2DGetNearScreenZ());
        RwIm2DVertexSetCameraZ(&quad[i], nearClip);
        RwIm2DVertexSetRecipCameraZ(&quad[i], 1.0f / nearClip);
        RwIm2DVertexSetU(&quad[i], isRight ? u : 0.0f, 1.0f);
        RwIm2DVertexSetV(&quad[i], isLow ? v : 0.0f, 1.0f);
        RwIm2DVertexSetIntRGBA(&quad[i], 255, 255, 255, 255);
    }
}

void CPostFX::Open(RwCamera *camera) {
    Close();
    const RwRaster *picture = RwCameraGetRaster(camera);
    openWidth = RwRasterGetWidth(picture);
    openHeight = RwRasterGetHeight(picture);
    const int32_t width = NextPowerOfTwo(openWidth), height = NextPowerOfTwo(openHeight);
    const int32_t depth = RwRasterGetDepth(picture);
    pFrontBuffer = RwRasterCreate(width, height, depth, rw::Raster::CAMERATEXTURE);
    pBackBuffer = RwRasterCreate(width, height, depth, rw::Raster::CAMERATEXTURE);
    bJustInitialised = true;
    const float nearClip = RwCameraGetNearClipPlane(camera);
    const float u = static_cast<float>(openWidth) / width, v = static_cast<float>(openHeight) / height;
    MakeQuad(vertices + QUAD_A, 0.0f, u, v, nearClip);
    MakeQuad(vertices + QUAD_B, 2.0f, u, v, nearClip);
    colourFilterVC = CustomPipes::CreateGameShader("im2d_game_vs", "colourfilterVC_fs", 0);
    kx7_check(colourFilterVC, "colourFilterVC", "src/extras/postfx", __LINE__, __func__);
    contrast = CustomPipes::CreateGameShader("im2d_game_vs", "contrast_fs", 0);
    kx7_check(contrast, "contrast", "src/extras/postfx", __LINE__, __func__);
    tint = CustomPipes::CreateGameShader("im2d_UV2_vs", "tint_fs", 0);
    kx7_check(tint, "tint", "src/extras/postfx", __LINE__, __func__);
}

void CPostFX::Close() {
    for(RwRaster **buffer : { &pFrontBuffer, &pBackBuffer }) {
        if(*buffer)
            RwRasterDestroy(*buffer);
        *buffer = nullptr;
    }
    for(rw::mtl::Shader **shader : { &colourFilterVC, &contrast, &tint }) {
        CustomPipes::DestroyGameShader(*shader);
        *shader = nullptr;
    }
}

void CPostFX::Reopen(RwCamera *camera) {
    const RwRaster *picture = RwCameraGetRaster(camera);
    if(!pFrontBuffer || RwRasterGetWidth(picture) != openWidth || RwRasterGetHeight(picture) != openHeight)
        Open(camera);
}

static void CopyPicture(RwCamera *camera, RwRaster *buffer) {
    RwRasterPushContext(buffer);
    RwRasterRenderFast(RwCameraGetRaster(camera), 0, 0);
    RwRasterPopContext();
}

RwRaster *CPostFX::GetBackBuffer(RwCamera *camera) {
    Reopen(camera);
    return pBackBuffer;
}

// ---------------------------------------------------------------- what is drawn over the picture

static void ColourQuads(int32_t red, int32_t green, int32_t blue, int32_t alpha) {
    for(RwIm2DVertex &vertex : vertices)
        RwIm2DVertexSetIntRGBA(&vertex, uint8_t(red), uint8_t(green), uint8_t(blue), uint8_t(alpha));
}

static void DrawQuad(int first) { RwIm2DRenderIndexedPrimitive(rw::PRIM_TRILIST, vertices + first, 4, quadIndices, 6); }

// The last frame in the colour of the quad.
static void DrawLastFrame(int first) {
    const float asItIs[12] = {};
    rw::mtl::setAuxData(CustomPipes::GAME_BLOCK, asItIs, sizeof(asItIs));
    rw::mtl::im2dOverrideShader = colourFilterVC;
    DrawQuad(first);
    rw::mtl::im2dOverrideShader = nullptr;
}

static void Blend(rw::BlendFunction source, rw::BlendFunction destination) {
    SetState(rwSTATEVERTEXALPHA, true);
    SetState(rwSTATESRCBLEND, source);
    SetState(rwSTATEDESTBLEND, destination);
}

// The filter of colours only makes each of them stronger or weaker, by these factors.
static rw::RGBAf FindStrength(int32_t red, int32_t green, int32_t blue) {
    const float share = FILTER_SHARE / 255.0f;
    const auto strength = [share](int32_t colour) {
        return 1.0f - share + 2.0f * (colour * CPostFX::Intensity / 255.0f) * (1.0f + share); // as im2d_game_vs has it
    };
    return { strength(red), strength(green), strength(blue), 1.0f };
}

// Most of the time it hardly changes anything: then whatever is drawn brings it along, and no pixel is touched again.
// More than that would show where light is added to light.
void CPostFX::TintScene(eBlurType type) {
    static const float MOST = 0.1f;
    const rw::RGBAf strength = FindStrength(AvgRed, AvgGreen, AvgBlue);
    const auto isWeak = [](float factor) { return std::fabs(factor - 1.0f) < MOST; };
    isSceneTinted = type == BLUR_SMOOTHED && EffectSwitch == POSTFX_NORMAL && !MotionBlurOn && isWeak(strength.red) &&
                    isWeak(strength.green) && isWeak(strength.blue);
    rw::mtl::setSceneTint(isSceneTinted ? strength : rw::mtl::NO_TINT);
}

// Up to twice as strong, blending does it without a copy of the picture, for a fraction of the price.
bool CPostFX::FilterInPlace(int32_t red, int32_t green, int32_t blue) {
    const rw::RGBAf strength = FindStrength(red, green, blue);
    if(EffectSwitch != POSTFX_NORMAL || std::max({ strength.red, strength.green, strength.blue }) > 2.0f)
        return false;
    const auto half = [](float factor) { return static_cast<int32_t>(factor * 127.5f + 0.5f); };
    RwRenderStateSet(rwSTATETEXTURERASTER, nullptr);
    ColourQuads(half(strength.red), half(strength.green), half(strength.blue), 255);
    Blend(rw::BLEND_DESTCOLOR, rw::BLEND_SRCCOLOR); // picture * colour, twice
    rw::mtl::im2dOverrideShader = tint;
    DrawQuad(QUAD_A);
    rw::mtl::im2dOverrideShader = nullptr;
    return true;
}

void CPostFX::RenderOverlayShader(int32_t red, int32_t green, int32_t blue) {
    RwRenderStateSet(rwSTATETEXTURERASTER, pBackBuffer);
    ColourQuads(255, 255, 255, 255);
    float block[12] = {};
    const int32_t colour[3] = { red, green, blue };
    const bool isContrast = EffectSwitch == POSTFX_MOBILE;
    for(int i = 0; i < 3; i++)
        if(isContrast) {
            block[4 + i] = (colour[i] - 64) / 256.0f + 1.4f;
            block[8 + i] = colour[i] / 1536.0f - 0.05f;
        } else
            block[i] = colour[i] * Intensity / 255.0f;
    if(!isContrast)
        block[3] = FILTER_SHARE / 255.0f;
    rw::mtl::setAuxData(CustomPipes::GAME_BLOCK, block, sizeof(block));
    rw::mtl::im2dOverrideShader = isContrast ? contrast : colourFilterVC;
    DrawQuad(QUAD_A);
    rw::mtl::im2dOverrideShader = nullptr;
}

// How many frames of 1/30 s this one lasts: trails are as long on every machine. While the game stands, the picture
// follows whoever looks round in it.
static float GetTrailFrames() {
    const float frames = CTimer::GetTunedFrames();
    return frames > 0.0f ? frames : 1.0f;
}

// The alpha with which the last frame is kept, from that of a frame of 1/30 s.
static int32_t GetTrailAlpha(int32_t alpha) {
    return static_cast<int32_t>(std::lround(255.0f * std::pow(alpha / 255.0f, GetTrailFrames())));
}

// In 1/30 s the picture loses FILTER_SHARE, and the last frame comes to it as bright as the filter's colour says.
void CPostFX::RenderOverlayBlur(int32_t red, int32_t green, int32_t blue) {
    const float share = FILTER_SHARE / 255.0f, frames = GetTrailFrames();
    const int32_t colour[3] = { red, green, blue };
    int32_t present[3], past[3];
    for(int i = 0; i < 3; i++) {
        const float kept = std::min(2.0f * colour[i] / 255.0f * (1.0f + share), 0.99f), left = std::pow(kept, frames);
        present[i] = std::min<int32_t>(std::lround(255.0f * (1.0f - share) * (1.0f - left) / (1.0f - kept)), 255);
        past[i] = static_cast<int32_t>(std::lround(255.0f * left / 2.0f));
    }
    RwRenderStateSet(rwSTATETEXTURERASTER, nullptr);
    ColourQuads(present[0], present[1], present[2], 255);
    Blend(rw::BLEND_ZERO, rw::BLEND_SRCCOLOR);
    DrawQuad(QUAD_A);

    RwRenderStateSet(rwSTATETEXTURERASTER, pFrontBuffer);
    ColourQuads(past[0], past[1], past[2], 255);
    Blend(rw::BLEND_ONE, rw::BLEND_ONE);
    DrawLastFrame(QUAD_A);
    DrawLastFrame(BlurOn ? QUAD_B : QUAD_A);
}

void CPostFX::RenderOverlaySniper(int32_t red, int32_t green, int32_t blue) {
    RwRenderStateSet(rwSTATETEXTURERASTER, pFrontBuffer);
    ColourQuads(red, green, blue, GetTrailAlpha(80));
    Blend(rw::BLEND_SRCALPHA, rw::BLEND_INVSRCALPHA);
    DrawLastFrame(QUAD_A);
}

void CPostFX::RenderMotionBlur(int32_t alpha) {
    if(alpha == 0)
        return;
    RwRenderStateSet(rwSTATETEXTURERASTER, pFrontBuffer);
    ColourQuads(255, 255, 255, GetTrailAlpha(alpha));
    Blend(rw::BLEND_SRCALPHA, rw::BLEND_INVSRCALPHA);
    DrawLastFrame(QUAD_A);
}

// ---------------------------------------------------------------- a frame

bool CPostFX::NeedBackBuffer() {
    return EffectSwitch == POSTFX_MOBILE || (EffectSwitch == POSTFX_NORMAL && !MotionBlurOn);
}

bool CPostFX::NeedFrontBuffer(eBlurType type) {
    return type == BLUR_SNIPER || CMBlur::Drunkness > 0.0f || (EffectSwitch == POSTFX_NORMAL && MotionBlurOn);
}

void CPostFX::SmoothColor(uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha) {
    for(uint32_t i = NumValues > 0 ? CTimer::GetEffectFrames() : 1; i > 0; i--) {
        PrevRed[Next] = red, PrevGreen[Next] = green, PrevBlue[Next] = blue, PrevAlpha[Next] = alpha;
        Next = (Next + 1) % NUM_AVERAGE;
        NumValues = std::min(NumValues + 1, NUM_AVERAGE);
    }
    const auto average = [](const int32_t *values) {
        int32_t sum = 0;
        for(int i = 0; i < NumValues; i++)
            sum += values[i];
        return sum / NumValues;
    };
    AvgRed = average(PrevRed), AvgGreen = average(PrevGreen), AvgBlue = average(PrevBlue);
    AvgAlpha = average(PrevAlpha);
}

void CPostFX::Render(RwCamera *camera, uint32_t red, uint32_t green, uint32_t blue, uint32_t alpha, eBlurType type,
                     uint32_t) {
    Reopen(camera);
    if(!kx7_check(pFrontBuffer, "pFrontBuffer", "src/extras/postfx", __LINE__, __func__) ||
       !kx7_check(pBackBuffer, "pBackBuffer", "src/extras/postfx", __LINE__, __func__))
        return;
    if(type == BLUR_SMOOTHED) {
        SmoothColor(red, green, blue, alpha);
        red = AvgRed, green = AvgGreen, blue = AvgBlue, alpha = AvgAlpha;
    }
    rw::mtl::setSceneTint(rw::mtl::NO_TINT);
    const bool wasTinted = std::exchange(isSceneTinted, false);
    const bool isFiltered = NeedBackBuffer() && type != BLUR_SNIPER, keepsPicture = NeedFrontBuffer(type);
    if((!isFiltered || wasTinted) && !keepsPicture) { // nothing to draw, and nothing to remember
        bJustInitialised = true;
        return;
    }
    PushRendergroup("CPostFX::Render");
    DefinedState();
    SetState(rwSTATEFOG, false);
    SetState(rwSTATETEXTUREFILTER, rw::Texture::NEAREST);
    SetState(rwSTATEZTEST, false);
    SetState(rwSTATEZWRITE, false);

    if(isFiltered) {
        if(!wasTinted && !FilterInPlace(red, green, blue)) {
            CopyPicture(camera, pBackBuffer);
            RenderOverlayShader(red, green, blue);
        }
    } else if(!bJustInitialised && type == BLUR_SNIPER)
        RenderOverlaySniper(red, green, blue);
    else if(!bJustInitialised && EffectSwitch == POSTFX_NORMAL)
        RenderOverlayBlur(red, green, blue);
    if(!bJustInitialised)
        RenderMotionBlur(static_cast<int32_t>(CMBlur::Drunkness * 175.0f));

    SetState(rwSTATEZTEST, true);
    SetState(rwSTATEZWRITE, true);
    RwRenderStateSet(rwSTATETEXTURERASTER, nullptr);
    SetState(rwSTATEVERTEXALPHA, false);
    SetState(rwSTATESRCBLEND, rw::BLEND_SRCALPHA);
    SetState(rwSTATEDESTBLEND, rw::BLEND_INVSRCALPHA);
    if(keepsPicture)
        CopyPicture(camera, pFrontBuffer);
    bJustInitialised = !keepsPicture;
    PopRendergroup();
}
