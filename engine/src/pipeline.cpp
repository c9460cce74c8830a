#include "rwgeometry.h"
#include "rwstream.h"

#include <algorithm>
#include <cstring>

namespace rw {

void nothing(ObjPipeline *, Atomic *) {}

ObjPipeline *ObjPipeline::create() {
    ObjPipeline *pipeline = static_cast<ObjPipeline *>(RW_ALLOC(sizeof(ObjPipeline), LIFE_ENGINE));
    if(!pipeline)
        return RW_ERROR(MODULE_ENGINE, ERR_ALLOC, uint32(sizeof(ObjPipeline))), nullptr;
    pipeline->init(0);
    return pipeline;
}

void ObjPipeline::init(uint32 pipelinePlatform) {
    pluginID = 0;
    pluginData = 0;
    platform = pipelinePlatform;
    instance = uninstance = render = nothing;
}

void ObjPipeline::destroy() { RW_FREE(this); }

void findMinVertAndNumVertices(const uint16 *indices, uint32 numIndices, uint32 *minVert, int32 *numVertices) {
    uint32 lowest = 0, highest = 0;
    if(numIndices > 0) {
        const auto [low, high] = std::minmax_element(indices, indices + numIndices);
        lowest = *low;
        highest = *high;
    }
    if(minVert)
        *minVert = lowest;
    if(numVertices)
        *numVertices = numIndices > 0 ? highest - lowest + 1 : 0;
}

// Components beyond 1 are cut: they would run over into the next field.
static uint32 packField(float32 value, int32 scale) {
    return uint32(int32(std::clamp(value, -1.0f, 1.0f) * scale)); // truncates toward zero
}

static uint32 packNormal(const V3d &n) {
    return (packField(n.x, 1023) & 0x7FF) | (packField(n.y, 1023) & 0x7FF) << 11 | packField(n.z, 511) << 22;
}

static V3d unpackNormal(uint32 packed) {
    // Shifted up to the sign bit and back, each field keeps its sign.
    return { int32(packed << 21) / (1 << 21) / 1023.0f, int32(packed << 10 & 0xFFE00000) / (1 << 21) / 1023.0f,
             int32(packed & 0xFFC00000) / (1 << 22) / 511.0f };
}

void instV3d(int type, uint8 *dst, const V3d *src, uint32 numVertices, uint32 stride) {
    if(type == VERTEX_FLOAT3) {
        for(uint32 i = 0; i < numVertices; i++, dst += stride)
            memcpy(dst, &src[i], sizeof(V3d));
    } else if(type == VERTEX_PACKEDNORMAL) {
        for(uint32 i = 0; i < numVertices; i++, dst += stride) {
            const uint32 packed = packNormal(src[i]);
            memcpy(dst, &packed, sizeof(packed));
        }
    }
}

void uninstV3d(int type, V3d *dst, const uint8 *src, uint32 numVertices, uint32 stride) {
    if(type == VERTEX_FLOAT3) {
        for(uint32 i = 0; i < numVertices; i++, src += stride)
            memcpy(&dst[i], src, sizeof(V3d));
    } else if(type == VERTEX_PACKEDNORMAL) {
        for(uint32 i = 0; i < numVertices; i++, src += stride) {
            uint32 packed;
            memcpy(&packed, src, sizeof(packed));
            dst[i] = unpackNormal(packed);
        }
    }
}

void instV4d(int type, uint8 *dst, const V4d *src, uint32 numVertices, uint32 stride) {
    if(type != VERTEX_FLOAT4)
        return;
    for(uint32 i = 0; i < numVertices; i++, dst += stride)
        memcpy(dst, &src[i], sizeof(V4d));
}

void instTexCoords(int, uint8 *dst, const TexCoords *src, uint32 numVertices, uint32 stride) {
    for(uint32 i = 0; i < numVertices; i++, dst += stride)
        memcpy(dst, &src[i], sizeof(TexCoords));
}

void uninstTexCoords(int, TexCoords *dst, const uint8 *src, uint32 numVertices, uint32 stride) {
    for(uint32 i = 0; i < numVertices; i++, src += stride)
        memcpy(&dst[i], src, sizeof(TexCoords));
}

bool instColor(int type, uint8 *dst, const RGBA *src, uint32 numVertices, uint32 stride) {
    if(type != VERTEX_BGRA && type != VERTEX_RGBA)
        return false;
    uint8 allAlphas = 255;
    for(uint32 i = 0; i < numVertices; i++, dst += stride) {
        const RGBA &c = src[i];
        dst[0] = type == VERTEX_BGRA ? c.blue : c.red;
        dst[1] = c.green;
        dst[2] = type == VERTEX_BGRA ? c.red : c.blue;
        dst[3] = c.alpha;
        allAlphas &= c.alpha;
    }
    return allAlphas != 255;
}

void uninstColor(int, RGBA *dst, const uint8 *src, uint32 numVertices, uint32 stride) {
    for(uint32 i = 0; i < numVertices; i++, src += stride)
        dst[i] = { src[2], src[1], src[0], src[3] };
}

} // namespace rw
