#include "renderer/scene/RenderBuffer.h"

#include "fakerw/Rw.h"

#include <initializer_list>

int32_t RenderBuffer::VerticesToBeStored;
int32_t RenderBuffer::IndicesToBeStored;
int32_t TempBufferVerticesStored;
int32_t TempBufferIndicesStored;

static RwIm3DVertex TempVertexBuffer[RenderBuffer::MAX_VERTICES];
static uint16_t TempBufferRenderIndexList[RenderBuffer::MAX_INDICES];

void RenderBuffer::ClearRenderBuffer() { TempBufferVerticesStored = TempBufferIndicesStored = 0; }

void RenderBuffer::StartStoring(int numIndices, int numVertices, uint16_t **outIndices, RwIm3DVertex **outVertices) {
    if(TempBufferIndicesStored + numIndices >= MAX_INDICES || TempBufferVerticesStored + numVertices >= MAX_VERTICES)
        RenderStuffInBuffer();
    *outIndices = TempBufferRenderIndexList + TempBufferIndicesStored;
    *outVertices = TempVertexBuffer + TempBufferVerticesStored;
    IndicesToBeStored = numIndices;
    VerticesToBeStored = numVertices;
}

void RenderBuffer::StopStoring() {
    for(int i = 0; i < IndicesToBeStored; i++)
        TempBufferRenderIndexList[TempBufferIndicesStored + i] += static_cast<uint16_t>(TempBufferVerticesStored);
    TempBufferIndicesStored += IndicesToBeStored;
    TempBufferVerticesStored += VerticesToBeStored;
}

void RenderBuffer::StoreQuad(const CVector (&corners)[4], const CRGBA (&colours)[4]) {
    uint16_t *index;
    RwIm3DVertex *vertex;
    StartStoring(6, 4, &index, &vertex);
    for(int i = 0; i < 4; i++, vertex++) {
        RwIm3DVertexSetPos(vertex, corners[i].x, corners[i].y, corners[i].z);
        RwIm3DVertexSetRGBA(vertex, colours[i].r, colours[i].g, colours[i].b, colours[i].a);
        RwIm3DVertexSetU(vertex, i == 1 || i == 2 ? 1.0f : 0.0f);
        RwIm3DVertexSetV(vertex, i >= 2 ? 1.0f : 0.0f);
    }
    for(const uint16_t corner : { 0, 1, 2, 0, 2, 3 })
        *index++ = corner;
    StopStoring();
}

void RenderBuffer::StoreQuad(const CVector (&corners)[4], const CRGBA &colour) {
    StoreQuad(corners, { colour, colour, colour, colour });
}

void RenderBuffer::RenderStuffInBuffer() {
    if(TempBufferVerticesStored > 0 &&
       RwIm3DTransform(TempVertexBuffer, TempBufferVerticesStored, nullptr, rw::im3d::IM3D_TEXTURED)) {
        RwIm3DRenderIndexedPrimitive(rw::PRIM_TRILIST, TempBufferRenderIndexList, TempBufferIndicesStored);
        RwIm3DEnd();
    }
    ClearRenderBuffer();
}
