#include "renderer/RenderBuffer.h"

#include "fakerw/Rw.h"

int32_t RenderBuffer::VerticesToBeStored;
int32_t RenderBuffer::IndicesToBeStored;
int32_t TempBufferVerticesStored;
int32_t TempBufferIndicesStored;

static RwIm3DVertex vertices[RenderBuffer::MAX_VERTICES];
static uint16_t indices[RenderBuffer::MAX_INDICES];

void RenderBuffer::ClearRenderBuffer() { TempBufferVerticesStored = TempBufferIndicesStored = 0; }

void RenderBuffer::StartStoring(int numIndices, int numVertices, uint16_t **outIndices, RwIm3DVertex **outVertices) {
    if(TempBufferIndicesStored + numIndices >= MAX_INDICES || TempBufferVerticesStored + numVertices >= MAX_VERTICES)
        RenderStuffInBuffer();
    *outIndices = indices + TempBufferIndicesStored;
    *outVertices = vertices + TempBufferVerticesStored;
    IndicesToBeStored = numIndices;
    VerticesToBeStored = numVertices;
}

void RenderBuffer::StopStoring() {
    for(int i = 0; i < IndicesToBeStored; i++)
        indices[TempBufferIndicesStored + i] += static_cast<uint16_t>(TempBufferVerticesStored);
    TempBufferIndicesStored += IndicesToBeStored;
    TempBufferVerticesStored += VerticesToBeStored;
}

void RenderBuffer::RenderStuffInBuffer() {
    if(TempBufferVerticesStored > 0 &&
       RwIm3DTransform(vertices, TempBufferVerticesStored, nullptr, rw::im3d::IM3D_TEXTURED)) {
        RwIm3DRenderIndexedPrimitive(rw::PRIM_TRILIST, indices, TempBufferIndicesStored);
        RwIm3DEnd();
    }
    ClearRenderBuffer();
}
