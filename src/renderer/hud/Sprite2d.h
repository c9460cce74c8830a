#pragma once

#include "core/math/Rect.h"
#include "core/math/Rgba.h"
#include "fakerw/RwTypes.h"

#include <cstdint>

// Pictures and filled shapes on the screen, in its pixels: whatever lies flat in front of the world is drawn with
// these. A sprite owns its texture and must be deleted before the dictionary that the texture came from. Without a
// texture it draws a filled shape.
//
// Colours of a rectangle's corners come in the order bottom left, bottom right, top left, top right; texture
// coordinates in the order top left, top right, bottom left, bottom right.
class CSprite2d {
public:
    RwTexture *m_pTexture = nullptr;

    CSprite2d() = default;
    CSprite2d(const CSprite2d &) = delete;
    CSprite2d &operator=(const CSprite2d &) = delete;
    ~CSprite2d() { Delete(); }

    // From the current dictionary; a name that it lacks, or null, leaves the sprite without a texture.
    void SetTexture(const char *name, const char *mask = nullptr);
    void Delete();
    void SetAddressing(RwTextureAddressMode mode);
    void SetRenderState() const; // its texture is the one drawn with from now on

    // Blending, depth test and filter stay as the caller set them.
    void Draw(float x, float y, float w, float h, const CRGBA &colour);
    void Draw(const CRect &rect, const CRGBA &colour);
    void Draw(const CRect &rect, const CRGBA &colour, float u0, float v0, float u1, float v1, float u2, float v2,
              float u3, float v3);
    void Draw(const CRect &rect, const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3);
    void Draw(float x1, float y1, float x2, float y2, float x3, float y3, float x4, float y4, const CRGBA &colour);

    // Once a frame before anything of this is drawn, and by screens that draw outside of a frame of the game.
    static void InitPerFrame();
    static void SetRecipNearClip() {}

    // Filled shapes. They leave the depth test and depth writes on.
    static void DrawRect(const CRect &rect, const CRGBA &colour);
    static void DrawRect(const CRect &rect, const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3);
    static void DrawRectXLU(const CRect &rect, const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3);
    // Bottom left, bottom right, top left, top right.
    static void DrawAnyRect(float x1, float y1, float x2, float y2, float x3, float y3, float x4, float y4,
                            const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3);
    static void Draw2DPolygon(float x1, float y1, float x2, float y2, float x3, float y3, float x4, float y4,
                              const CRGBA &colour);

    // Corners for a draw that the caller makes from GetVertices(), as a fan.
    static const int MAX_POLYGON_POINTS = 8;
    static void SetVertices(const CRect &rect, const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3);
    static void SetVertices(const CRect &rect, const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3,
                            float u0, float v0, float u1, float v1, float u2, float v2, float u3, float v3);
    static void SetVertices(RwIm2DVertex *vertices, const CRect &rect, const CRGBA &c0, const CRGBA &c1,
                            const CRGBA &c2, const CRGBA &c3, float u0, float v0, float u1, float v1, float u2,
                            float v2, float u3, float v3);
    static void SetVertices(float x1, float y1, float x2, float y2, float x3, float y3, float x4, float y4,
                            const CRGBA &c0, const CRGBA &c1, const CRGBA &c2, const CRGBA &c3);
    // Any outline of x, y pairs; u, v pairs beside them. It lies a little behind a mask made of the same points.
    static void SetVertices(int32_t count, const float *xy, const float *uv, const CRGBA &colour);
    static void SetMaskVertices(int32_t count, const float *xy);
    static RwIm2DVertex *GetVertices() { return maVertices; }

    // Many rectangles of one texture in one draw. The texture is whichever is set when the buffer is drawn.
    static void AddToBuffer(const CRect &rect, const CRGBA &colour, float u0, float v0, float u1, float v1, float u2,
                            float v2, float u3, float v3);
    static bool IsVertexBufferFull();
    static void RenderVertexBuffer();

    static float RecipNearClip;
    static float NearScreenZ;
    static float NearCamZ;

private:
    static void SetVertex(RwIm2DVertex &vertex, float x, float y, float z, const CRGBA &colour, float u, float v);

    static RwIm2DVertex maVertices[MAX_POLYGON_POINTS];
    static int32_t nextBufferVertex;
    static int32_t nextBufferIndex;
};
