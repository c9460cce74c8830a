#include "renderer/hud/Sprite.h"

#include "core/camera/Camera.h"
#include "core/math/General.h"
#include "fakerw/Rw.h"
#include "skel/RsGlobal.h"

#include <algorithm>
#include <cmath>

bool CSprite::CalcScreenCoors(const CVector &point, CVector *outScreen, float *outW, float *outH, bool farClip) {
    const CVector view = TheCamera.m_viewMatrix * point; // x and y from 0 to 1 across the picture, times the depth z
    if(view.z <= CDraw::ms_fNearClipZ || (farClip && view.z >= CDraw::ms_fFarClipZ))
        return false;
    const float width = static_cast<float>(RsGlobal.width), height = static_cast<float>(RsGlobal.height);
    *outScreen = CVector(view.x / view.z * width, view.y / view.z * height, view.z);

    const float seen = 2.0f * std::tan(DegToRad(CDraw::ms_fScaledFOV) * 0.5f) * view.z; // m across the picture there
    *outW = width / seen;
    *outH = height * CDraw::ms_fAspectRatio / seen;
    return true;
}

// ---------------------------------------------------------------- drawing

static const int MAX_SPRITES = 128; // in the buffer; a full one draws itself
static RwIm2DVertex vertices[MAX_SPRITES * 4];
static uint16_t indices[MAX_SPRITES * 6];
static int numSprites;

float CSprite::FindDepthOnScreen(float z) {
    const float nearClip = CDraw::ms_fNearClipZ, farClip = CDraw::ms_fFarClipZ;
    return std::clamp(farClip / (farClip - nearClip) * (1.0f - nearClip / std::max(z, nearClip)), 0.0f, 1.0f);
}

static void setCorners(RwIm2DVertex *vertex, float x, float y, float z, float w, float h, uint8_t r, uint8_t g,
                       uint8_t b, int16_t intensity, float recipZ, float rotation, uint8_t alpha) {
    const float c = std::cos(rotation), s = std::sin(rotation), depth = CSprite::FindDepthOnScreen(z);
    const auto scaled = [intensity](uint8_t colour) {
        return static_cast<uint8_t>(std::clamp(colour * intensity / 255, 0, 255));
    };
    for(int i = 0; i < 4; i++, vertex++) {
        const float right = i == 1 || i == 2 ? 1.0f : -1.0f, down = i >= 2 ? 1.0f : -1.0f;
        RwIm2DVertexSetScreenX(vertex, x + w * (right * c - down * s));
        RwIm2DVertexSetScreenY(vertex, y + h * (right * s + down * c));
        RwIm2DVertexSetScreenZ(vertex, depth);
        RwIm2DVertexSetRecipCameraZ(vertex, recipZ);
        RwIm2DVertexSetIntRGBA(vertex, scaled(r), scaled(g), scaled(b), alpha);
        RwIm2DVertexSetU(vertex, right * 0.5f + 0.5f, recipZ);
        RwIm2DVertexSetV(vertex, down * 0.5f + 0.5f, recipZ);
    }
}

void CSprite::RenderOneXLUSprite(float x, float y, float z, float w, float h, uint8_t r, uint8_t g, uint8_t b,
                                 int16_t intensity, float recipZ, uint8_t alpha) {
    RenderOneXLUSprite_Rotate_Aspect(x, y, z, w, h, r, g, b, intensity, recipZ, 0.0f, alpha);
}

void CSprite::RenderOneXLUSprite_Rotate_Aspect(float x, float y, float z, float w, float h, uint8_t r, uint8_t g,
                                               uint8_t b, int16_t intensity, float recipZ, float rotation,
                                               uint8_t alpha) {
    RwIm2DVertex corners[4];
    setCorners(corners, x, y, z, w, h, r, g, b, intensity, recipZ, rotation, alpha);
    RwIm2DRenderPrimitive(rw::PRIM_TRIFAN, corners, 4);
}

void CSprite::InitSpriteBuffer() { numSprites = 0; }

void CSprite::FlushSpriteBuffer() {
    if(numSprites > 0)
        RwIm2DRenderIndexedPrimitive(rw::PRIM_TRILIST, vertices, numSprites * 4, indices, numSprites * 6);
    numSprites = 0;
}

void CSprite::RenderBufferedOneXLUSprite_Rotate_Aspect(float x, float y, float z, float w, float h, uint8_t r,
                                                       uint8_t g, uint8_t b, int16_t intensity, float recipZ,
                                                       float rotation, uint8_t alpha) {
    if(numSprites == MAX_SPRITES)
        FlushSpriteBuffer();
    setCorners(vertices + numSprites * 4, x, y, z, w, h, r, g, b, intensity, recipZ, rotation, alpha);
    uint16_t *index = indices + numSprites * 6;
    for(const int corner : { 0, 1, 2, 0, 2, 3 })
        *index++ = static_cast<uint16_t>(numSprites * 4 + corner);
    numSprites++;
}
