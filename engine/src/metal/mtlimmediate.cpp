#include "metal/mtlglobals.h"

#include <cstring>

// Vertices that live for one draw: menus, text, effects, water.

namespace rw {
namespace mtl {

static MtlGlobals &g = mtlGlobals;

static RingSlice copyToRing(const void *data, uint32 length) {
    const RingSlice slice = ringAlloc(length);
    if(slice.data)
        memcpy(slice.data, data, length);
    return slice;
}

// The device knows no fans: each becomes a list. Without indices the corners are the vertices in their order.
static RingSlice fanIndices(const uint16 *indices, int32 numCorners, int32 *numIndices) {
    *numIndices = (numCorners - 2) * 3;
    const RingSlice slice = ringAlloc(*numIndices * sizeof(uint16));
    if(!slice.data)
        return slice;
    uint16 *out = static_cast<uint16 *>(slice.data);
    const auto corner = [indices](int32 i) { return indices ? indices[i] : uint16(i); };
    for(int32 i = 2; i < numCorners; i++) {
        *out++ = corner(0);
        *out++ = corner(i - 1);
        *out++ = corner(i);
    }
    return slice;
}

static bool isDrawable(PrimitiveType type, int32 numCorners) {
    static const int32 fewest[] = { 0, 2, 2, 3, 3, 3, 1 };
    return type >= PRIM_LINELIST && type <= PRIM_POINTLIST && numCorners >= fewest[type];
}

static void draw(PrimitiveType type, uint32 layout, const RingSlice &vertices, int32 numVertices, const uint16 *indices,
                 int32 numIndices) {
    gpu::RenderEncoder *encoder = getEncoder();
    if(!encoder || !isDrawable(type, indices ? numIndices : numVertices))
        return;
    // Before the state is flushed, as a slice may open a command buffer of its own.
    RingSlice indexSlice = {};
    if(type == PRIM_TRIFAN)
        indexSlice = fanIndices(indices, indices ? numIndices : numVertices, &numIndices);
    else if(indices)
        indexSlice = copyToRing(indices, numIndices * sizeof(uint16));
    const bool isIndexed = indices || type == PRIM_TRIFAN;
    if(!vertices.data || (isIndexed && !indexSlice.data))
        return;
    flushDrawState(encoder, layout);
    encoder->setVertexBuffer(vertices.buffer.get(), vertices.offset);
    if(isIndexed)
        drawIndices(encoder, type, numIndices, indexSlice.buffer.get(), indexSlice.offset);
    else
        drawVertices(encoder, type, 0, numVertices);
}

// ---------------------------------------------------------------- 2D

// Scale and offset from pixels of the current camera's picture to the device's coordinates.
static void setIm2DXform() {
    const Camera *camera = engine->currentCamera;
    const Raster *target = camera ? camera->frameBuffer : nullptr;
    const float32 width = target ? target->width : 1, height = target ? target->height : 1;
    float32 wanted[4] = { 2.0f / width, -2.0f / height, -1.0f, 1.0f };
    if(mtlMfx.upscaleActive && !mtlMfx.uiSplitActive && target && target->parent->type == Raster::CAMERA)
        mfxFrameJitterXform(&mtlMfx.frame, wanted, g.renderWidth, g.renderHeight); // what belongs to the scene
    // Another address for another value: that is how the draw state sees that it has to send them.
    static float32 values[2][4];
    static int32 current;
    if(memcmp(values[current], wanted, sizeof(wanted)) != 0) {
        current = 1 - current;
        memcpy(values[current], wanted, sizeof(wanted));
    }
    currentShader->uniforms = values[current];
    currentShader->uniformsLength = sizeof(wanted);
}

static void use2DShader() {
    Shader *shader = im2dOverrideShader ? im2dOverrideShader : getAlphaTest() ? im2dShader : im2dShader_noAT;
    shader->use();
    setIm2DXform();
}

void im2DRenderPrimitive(PrimitiveType type, void *vertices, int32 numVertices) {
    if(!isDrawable(type, numVertices) || !g.passColor)
        return;
    use2DShader();
    draw(type, LAYOUT_IM2D, copyToRing(vertices, numVertices * sizeof(Im2DVertex)), numVertices, nullptr, 0);
}

void im2DRenderIndexedPrimitive(PrimitiveType type, void *vertices, int32 numVertices, void *indices,
                                int32 numIndices) {
    if(!isDrawable(type, numIndices) || numVertices <= 0 || !g.passColor)
        return;
    use2DShader();
    draw(type, LAYOUT_IM2D, copyToRing(vertices, numVertices * sizeof(Im2DVertex)), numVertices,
         static_cast<uint16 *>(indices), numIndices);
}

void im2DRenderIndexedPrimitiveUV2(PrimitiveType type, const void *vertices, int32 numVertices, uint32 stride,
                                   const uint16 *indices, int32 numIndices) {
    if(numVertices <= 0 || numIndices <= 0 || !im2dOverrideShader || !g.passColor)
        return;
    const AttribDesc attribs[] = { { ATTRIB_POSITION, AttribDesc::FLOAT, 4, stride, 0 },
                                   { ATTRIB_COLOR, AttribDesc::UNORM8, 4, stride, 16 },
                                   { ATTRIB_TEXCOORDS0, AttribDesc::FLOAT, 2, stride, 20 },
                                   { ATTRIB_TEXCOORDS1, AttribDesc::FLOAT, 2, stride, 28 } };
    const uint32 layout = registerVertexLayout(attribs, 4);
    use2DShader();
    draw(type, layout, copyToRing(vertices, numVertices * stride), numVertices, indices, numIndices);
}

void im2DRenderLine(void *vertices, int32, int32 i0, int32 i1) {
    const Im2DVertex *all = static_cast<Im2DVertex *>(vertices);
    Im2DVertex line[2] = { all[i0], all[i1] };
    im2DRenderPrimitive(PRIM_LINELIST, line, 2);
}

void im2DRenderTriangle(void *vertices, int32, int32 i0, int32 i1, int32 i2) {
    const Im2DVertex *all = static_cast<Im2DVertex *>(vertices);
    Im2DVertex triangle[3] = { all[i0], all[i1], all[i2] };
    im2DRenderPrimitive(PRIM_TRILIST, triangle, 3);
}

// ---------------------------------------------------------------- 3D

static struct {
    RingSlice vertices;
    int32 numVertices; // 0: nothing was transformed
} transformed;

void im3DTransform(void *vertices, int32 numVertices, Matrix *world, uint32 flags) {
    if(!g.passColor || numVertices <= 0)
        return;
    transformed = { copyToRing(vertices, numVertices * sizeof(Im3DVertex)), numVertices };
    setWorldMatrix(world ? world : &identMat);
    setLights(nullptr);
    const SurfaceProperties plain = { 1.0f, 0.0f, 1.0f };
    setMaterial({ 255, 255, 255, 255 }, plain);
    if(!(flags & im3d::IM3D_TEXTURED))
        setRenderState(TEXTURERASTER, nullptr);
}

static void drawTransformed(PrimitiveType type, const uint16 *indices, int32 numIndices) {
    if(transformed.numVertices == 0)
        return;
    Shader *shader = im3dOverrideShader ? im3dOverrideShader : getAlphaTest() ? im3dShader : im3dShader_noAT;
    shader->use();
    draw(type, LAYOUT_IM3D, transformed.vertices, transformed.numVertices, indices, numIndices);
}

void im3DRenderPrimitive(PrimitiveType type) { drawTransformed(type, nullptr, 0); }
void im3DRenderIndexedPrimitive(PrimitiveType type, void *indices, int32 numIndices) {
    drawTransformed(type, static_cast<uint16 *>(indices), numIndices);
}
void im3DEnd() { transformed = {}; }

} // namespace mtl
} // namespace rw
