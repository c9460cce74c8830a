#pragma once

#include "core/math/Rgba.h"
#include "core/math/Vector.h"
#include "fakerw/RwTypes.h"

#include <cstdint>

// Triangles with texture coordinates that many small effects gather and draw as one. Set the texture and the render
// states, store batches, then RenderStuffInBuffer(); a full buffer draws itself on the way.
class RenderBuffer {
public:
    static const int MAX_VERTICES = 512;
    static const int MAX_INDICES = 1024;

    static void ClearRenderBuffer();
    // Gives the places to write to, for a batch below the sizes above. Indices count from 0 for the batch's own
    // vertices.
    static void StartStoring(int numIndices, int numVertices, uint16_t **outIndices, RwIm3DVertex **outVertices);
    static void StopStoring();
    // Four corners in order round the edge, from the picture's top left one.
    static void StoreQuad(const CVector (&corners)[4], const CRGBA (&colours)[4]);
    static void StoreQuad(const CVector (&corners)[4], const CRGBA &colour);
    static void RenderStuffInBuffer();

    static int32_t VerticesToBeStored;
    static int32_t IndicesToBeStored;
};
extern int32_t TempBufferVerticesStored;
extern int32_t TempBufferIndicesStored;
