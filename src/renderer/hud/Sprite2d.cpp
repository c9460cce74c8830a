#include "renderer/hud/Sprite2d.h"

#include "core/debug/Debug.h"
#include "core/game/Scene.h"
#include "fakerw/Rw.h"

float CSprite2d::RecipNearClip = 1.0f;
float CSprite2d::NearScreenZ;
float CSprite2d::NearCamZ = 1.0f;
RwIm2DVertex CSprite2d::maVertices[MAX_POLYGON_POINTS];
int32_t CSprite2d::nextBufferVertex;
int32_t CSprite2d::nextBufferIndex;

// A rectangle more than these and the buffer is drawn.
static const int MAX_BUFFER_VERTICES = 380;
static const int MAX_BUFFER_INDICES = 1018;
static RwIm2DVertex bufferVertices[MAX_BUFFER_VERTICES + 4];
static uint16_t bufferIndices[MAX_BUFFER_INDICES + 6];

static const float TEXEL_INSET = 1.0f / 1024.0f;

static void SetFlag(RwRenderState state, bool on) { RwRenderStateSet(state, reinterpret_cast<void *>(uintptr_t(on))); }
static void SetValue(RwRenderState state, uint32_t value) {
    RwRenderStateSet(state, reinterpret_cast<void *>(uintptr_t(value)));
}

// ---------------------------------------------------------------- texture

void CSprite2d::SetTexture(const char *name, const char *mask) {
    Delete();
    if(name)
        m_pTexture = RwTextureRead(name, mask);
}

void CSprite2d::Delete() {
    if(m_pTexture)
        RwTextureDestroy(m_pTexture);
    m_pTexture = nullptr;
}

void CSprite2d::SetAddressing(RwTextureAddressMode mode) {
    if(m_pTexture)
        RwTextureSetAddressing(m_pTexture, mode);
}

void CSprite2d::SetRenderState() const {
    RwRenderStateSet(rwSTATETEXTURERASTER, m_pTexture ? RwTextureGetRaster(m_pTexture) : nullptr);
}

// ---------------------------------------------------------------- corners

void CSprite2d::InitPerFrame() {
    nextBufferVertex = 0;
    nextBufferIndex = 0;
    NearCamZ = RwCameraGetNearClipPlane(Scene.camera);
    RecipNearClip = 1.0f / NearCamZ;
    NearScreenZ = RwIm2DGetNearScreenZ();
}

void CSprite2d::SetVertex(RwIm2DVertex &vertex, float x, float y, float z, const CRGBA &colour, float u, float v) {
    RwIm2DVertexSetScreenX(&vertex, x);
    RwIm2DVertexSetScreenY(&vertex, y);
    RwIm2DVertexSetScreenZ(&vertex, z);
    RwIm2DVertexSetCameraZ(&vertex, NearCamZ);
    RwIm2DVertexSetRecipCameraZ(&vertex, RecipNearClip);
    RwIm2DVertexSetIntRGBA(&vertex, colour.r, colour.g, colour.b, colour.a);
    RwIm2DVertexSetU(&vertex, u, RecipNearClip);
    RwIm2DVertexSetV(&vertex, v, RecipNearClip);
}

void CSprite2d::SetVertices(const CRect &rect, const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3) {
    const float low = TEXEL_INSET, high = 1.0f + TEXEL_INSET;
    SetVertices(rect, c0, c1, c2, c3, low, low, high, low, low, high, high, high);
}

void CSprite2d::SetVertices(const CRect &rect, const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3,
                            float u0, float v0, float u1, float v1, float u2, float v2, float u3, float v3) {
    SetVertices(maVertices, rect, c0, c1, c2, c3, u0, v0, u1, v1, u2, v2, u3, v3);
}

void CSprite2d::SetVertices(RwIm2DVertex *vertices, const CRect &rect, const CRGBA &c0, const CRGBA &c1,
                            const CRGBA &c2, const CRGBA &c3, float u0, float v0, float u1, float v1, float u2,
                            float v2, float u3, float v3) {
    SetVertex(vertices[0], rect.left, rect.top, NearScreenZ, c2, u0, v0);
    SetVertex(vertices[1], rect.right, rect.top, NearScreenZ, c3, u1, v1);
    SetVertex(vertices[2], rect.right, rect.bottom, NearScreenZ, c1, u3, v3);
    SetVertex(vertices[3], rect.left, rect.bottom, NearScreenZ, c0, u2, v2);
}

void CSprite2d::SetVertices(float x1, float y1, float x2, float y2, float x3, float y3, float x4, float y4,
                            const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3) {
    SetVertex(maVertices[0], x3, y3, NearScreenZ, c2, 0.0f, 0.0f);
    SetVertex(maVertices[1], x4, y4, NearScreenZ, c3, 1.0f, 0.0f);
    SetVertex(maVertices[2], x2, y2, NearScreenZ, c1, 1.0f, 1.0f);
    SetVertex(maVertices[3], x1, y1, NearScreenZ, c0, 0.0f, 1.0f);
}

void CSprite2d::SetVertices(int32_t count, const float *xy, const float *uv, const CRGBA &colour) {
    if(!KX7_CHECK(count <= MAX_POLYGON_POINTS))
        return;
    for(int32_t i = 0; i < count; i++)
        SetVertex(maVertices[i], xy[2 * i], xy[2 * i + 1], NearScreenZ + 0.0001f, colour, uv[2 * i], uv[2 * i + 1]);
}

void CSprite2d::SetMaskVertices(int32_t count, const float *xy) {
    if(!KX7_CHECK(count <= MAX_POLYGON_POINTS))
        return;
    for(int32_t i = 0; i < count; i++)
        SetVertex(maVertices[i], xy[2 * i], xy[2 * i + 1], NearScreenZ, CRGBA(255, 255, 255, 255), 0.0f, 0.0f);
}

// ---------------------------------------------------------------- pictures

static void DrawQuad(RwIm2DVertex *vertices) { RwIm2DRenderPrimitive(rw::PRIM_TRIFAN, vertices, 4); }

void CSprite2d::Draw(float x, float y, float w, float h, const CRGBA &colour) {
    Draw(CRect(x, y, x + w, y + h), colour);
}

void CSprite2d::Draw(const CRect &rect, const CRGBA &colour) { Draw(rect, colour, colour, colour, colour); }

void CSprite2d::Draw(const CRect &rect, const CRGBA &colour, float u0, float v0, float u1, float v1, float u2, float v2,
                     float u3, float v3) {
    SetVertices(rect, colour, colour, colour, colour, u0, v0, u1, v1, u2, v2, u3, v3);
    SetRenderState();
    DrawQuad(maVertices);
}

void CSprite2d::Draw(const CRect &rect, const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3) {
    SetVertices(rect, c0, c1, c2, c3);
    SetRenderState();
    DrawQuad(maVertices);
}

void CSprite2d::Draw(float x1, float y1, float x2, float y2, float x3, float y3, float x4, float y4,
                     const CRGBA &colour) {
    SetVertices(x1, y1, x2, y2, x3, y3, x4, y4, colour, colour, colour, colour);
    SetRenderState();
    DrawQuad(maVertices);
}

// ---------------------------------------------------------------- filled shapes

static void DrawFilled(RwIm2DVertex *vertices, bool blend) {
    RwRenderStateSet(rwSTATETEXTURERASTER, nullptr);
    SetFlag(rwSTATEZTEST, false);
    SetFlag(rwSTATEZWRITE, false);
    SetFlag(rwSTATEVERTEXALPHA, blend);
    DrawQuad(vertices);
    SetFlag(rwSTATEZTEST, true);
    SetFlag(rwSTATEZWRITE, true);
}

void CSprite2d::DrawRect(const CRect &rect, const CRGBA &colour) {
    SetVertices(rect, colour, colour, colour, colour);
    DrawFilled(maVertices, colour.a != 255);
}

void CSprite2d::DrawRect(const CRect &rect, const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3) {
    SetVertices(rect, c0, c1, c2, c3);
    DrawFilled(maVertices, false);
}

void CSprite2d::DrawRectXLU(const CRect &rect, const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3) {
    SetVertices(rect, c0, c1, c2, c3);
    SetValue(rwSTATESRCBLEND, rw::BLEND_SRCALPHA);
    SetValue(rwSTATEDESTBLEND, rw::BLEND_INVSRCALPHA);
    DrawFilled(maVertices, true);
}

void CSprite2d::DrawAnyRect(float x1, float y1, float x2, float y2, float x3, float y3, float x4, float y4,
                            const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3) {
    SetVertices(x1, y1, x2, y2, x3, y3, x4, y4, c0, c1, c2, c3);
    DrawFilled(maVertices, c0.a != 255 || c1.a != 255 || c2.a != 255 || c3.a != 255);
}

void CSprite2d::Draw2DPolygon(float x1, float y1, float x2, float y2, float x3, float y3, float x4, float y4,
                              const CRGBA &colour) {
    SetVertices(x1, y1, x2, y2, x3, y3, x4, y4, colour, colour, colour, colour);
    DrawFilled(maVertices, colour.a != 255);
}

// ---------------------------------------------------------------- many at once

void CSprite2d::AddToBuffer(const CRect &rect, const CRGBA &colour, float u0, float v0, float u1, float v1, float u2,
                            float v2, float u3, float v3) {
    SetVertices(&bufferVertices[nextBufferVertex], rect, colour, colour, colour, colour, u0, v0, u1, v1, u2, v2, u3,
                v3);
    for(const int corner : { 0, 1, 2, 3, 0, 2 })
        bufferIndices[nextBufferIndex++] = static_cast<uint16_t>(nextBufferVertex + corner);
    nextBufferVertex += 4;
    if(IsVertexBufferFull())
        RenderVertexBuffer();
}

bool CSprite2d::IsVertexBufferFull() {
    return nextBufferVertex > MAX_BUFFER_VERTICES || nextBufferIndex > MAX_BUFFER_INDICES;
}

void CSprite2d::RenderVertexBuffer() {
    if(nextBufferVertex <= 0)
        return;
    SetValue(rwSTATETEXTUREFILTER, rw::Texture::LINEAR);
    RwIm2DRenderIndexedPrimitive(rw::PRIM_TRILIST, bufferVertices, nextBufferVertex, bufferIndices, nextBufferIndex);
    nextBufferVertex = 0;
    nextBufferIndex = 0;
}
