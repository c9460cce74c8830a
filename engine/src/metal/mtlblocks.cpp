#include "metal/mtlglobals.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstring>
#include <vector>

// The blocks that shaders read (blocks.glsl). A draw sends those that changed since the last one.

namespace rw {
namespace mtl {

const int32 MAX_LIGHTS = 8;

// Slots of the blocks, the same in blocks.glsl.
enum BlockSlot { BLOCK_STATE = 1, BLOCK_CAMERA, BLOCK_OBJECT, BLOCK_MATERIAL, BLOCK_SHADER, BLOCK_AUX0, BLOCK_AUX1 };

struct StateBlock {
    float32 alphaRefLow, alphaRefHigh, pad[2];
    float32 fogStart, fogEnd, fogRange, fogDisable;
    float32 fogColor[4];
};
struct CameraBlock {
    float32 projection[16];
    float32 view[16];
};
struct ObjectBlock {
    struct LightParams {
        float32 type, radius, minusCosAngle, hardness;
    };
    enum LightType { LIGHT_NONE, LIGHT_DIRECTIONAL, LIGHT_POINT, LIGHT_SPOT };

    float32 world[16];
    RGBAf ambient;
    LightParams lightParams[MAX_LIGHTS];
    float32 lightPositions[MAX_LIGHTS][4];
    float32 lightDirections[MAX_LIGHTS][4];
    RGBAf lightColors[MAX_LIGHTS];
};
struct MaterialBlock {
    float32 color[4];
    float32 ambient, specular, diffuse, extra;
    float32 prelitCap, pad[3];
};
static_assert(sizeof(StateBlock) == 48 && sizeof(CameraBlock) == 128 && sizeof(ObjectBlock) == 592 &&
              sizeof(MaterialBlock) == 48);

static StateBlock stateBlock;
static CameraBlock cameraBlock;
static ObjectBlock objectBlock;
static MaterialBlock materialBlock;

// Raised by whoever writes a block; what is bound remembers the one it sent.
static uint32 counters[BLOCK_MATERIAL + 1];

struct AuxData {
    std::vector<uint8> bytes;
    bool isSent;
};
static AuxData auxData[2];

static float32 fogStart, fogEnd;

static struct {
    uint32 counters[BLOCK_MATERIAL + 1];
    const void *uniforms;
} bound;

void resetBoundBlocks() {
    bound = {};
    for(AuxData &data : auxData)
        data.isSent = false;
}

// ---------------------------------------------------------------- what goes into them

void setWorldMatrix(const Matrix *matrix) {
    const RawMatrix raw = { matrix->right, 0.0f, matrix->up, 0.0f, matrix->at, 0.0f, matrix->pos, 1.0f };
    memcpy(objectBlock.world, &raw, sizeof(raw));
    counters[BLOCK_OBJECT]++;
}

static void store(float32 *out, const V3d &v) {
    out[0] = v.x;
    out[1] = v.y;
    out[2] = v.z;
    out[3] = 0.0f;
}

uint32 setLights(const WorldLights *lights) {
    counters[BLOCK_OBJECT]++;
    if(!lights) {
        objectBlock.ambient = { 0.0f, 0.0f, 0.0f, 0.0f };
        objectBlock.lightParams[0].type = ObjectBlock::LIGHT_NONE;
        return 0;
    }
    uint32 features = lights->numAmbients > 0 ? uint32(FEATURE_AMBIENT) : 0;
    objectBlock.ambient = lights->ambient;
    int32 n = 0;
    for(int32 i = 0; i < lights->numDirectionals && n < MAX_LIGHTS; i++, n++) {
        const Light *light = lights->directionals[i];
        objectBlock.lightParams[n] = { ObjectBlock::LIGHT_DIRECTIONAL, 0.0f, 0.0f, 0.0f };
        store(objectBlock.lightDirections[n], light->getFrame()->getLTM()->at);
        objectBlock.lightColors[n] = light->color;
        features |= FEATURE_DIRECTIONAL;
    }
    for(int32 i = 0; i < lights->numLocals && n < MAX_LIGHTS; i++) {
        const Light *light = lights->locals[i];
        const bool isPoint = light->getType() == Light::POINT;
        if(!isPoint && light->getType() != Light::SPOT && light->getType() != Light::SOFTSPOT)
            continue;
        const Matrix *ltm = light->getFrame()->getLTM();
        objectBlock.lightParams[n] = { isPoint ? float32(ObjectBlock::LIGHT_POINT) : float32(ObjectBlock::LIGHT_SPOT),
                                       light->radius, light->minusCosAngle,
                                       light->getType() == Light::SPOT ? 1.0f : 0.0f };
        store(objectBlock.lightPositions[n], ltm->pos);
        store(objectBlock.lightDirections[n], ltm->at);
        objectBlock.lightColors[n] = light->color;
        features |= isPoint ? FEATURE_POINT : FEATURE_SPOT;
        n++;
    }
    if(n < MAX_LIGHTS)
        objectBlock.lightParams[n].type = ObjectBlock::LIGHT_NONE;
    return features;
}

void setMaterial(const RGBA &color, const SurfaceProperties &surface, float32 extra) {
    MaterialBlock block = { { color.red / 255.0f, color.green / 255.0f, color.blue / 255.0f, color.alpha / 255.0f },
                            surface.ambient,
                            surface.specular,
                            surface.diffuse,
                            extra,
                            materialBlock.prelitCap,
                            {} };
    if(memcmp(&block, &materialBlock, sizeof(block)) == 0)
        return;
    materialBlock = block;
    counters[BLOCK_MATERIAL]++;
}

uint32 getMaterialAlpha() { return uint32(std::lround(materialBlock.color[3] * 255.0f)); }

void setPrelitCap(float32 cap) {
    if(materialBlock.prelitCap == cap)
        return;
    materialBlock.prelitCap = cap;
    counters[BLOCK_MATERIAL]++;
}

void setProjectionMatrix(const float32 *matrix) {
    memcpy(cameraBlock.projection, matrix, sizeof(cameraBlock.projection));
    counters[BLOCK_CAMERA]++;
}

void setViewMatrix(const float32 *matrix) {
    memcpy(cameraBlock.view, matrix, sizeof(cameraBlock.view));
    counters[BLOCK_CAMERA]++;
}

void setFogPlanes(float32 start, float32 end) {
    fogStart = start;
    fogEnd = end;
}

void setAuxData(uint32 slot, const void *data, uint32 length) {
    if(slot != BLOCK_AUX0 && slot != BLOCK_AUX1)
        return;
    AuxData &aux = auxData[slot - BLOCK_AUX0];
    const uint8 *bytes = static_cast<const uint8 *>(data);
    aux.bytes.assign(bytes, bytes + length);
    aux.isSent = false;
}

void flushCache(const uint32 *states) {
    const bool hasFog = states[FOGENABLE] && fogStart != fogEnd;
    const float32 reference = states[ALPHATESTREF] / 255.0f;
    const uint32 function = getAlphaTest() ? states[ALPHATESTFUNC] : uint32(ALPHATEST_ALWAYS);
    const uint32 fogColor = states[FOGCOLOR];
    StateBlock block = {};
    block.alphaRefLow = function == ALPHATEST_ATLEAST ? reference : -1000.0f;
    block.alphaRefHigh = function == ALPHATEST_BELOW ? reference : 1000.0f;
    block.fogStart = fogStart;
    block.fogEnd = fogEnd;
    block.fogRange = hasFog ? 1.0f / (fogStart - fogEnd) : 0.0f;
    block.fogDisable = hasFog ? 0.0f : 1.0f;
    for(int32 i = 0; i < 4; i++)
        block.fogColor[i] = (fogColor >> i * 8 & 0xFF) / 255.0f;
    if(memcmp(&block, &stateBlock, sizeof(block)) == 0)
        return;
    stateBlock = block;
    counters[BLOCK_STATE]++;
}

// ---------------------------------------------------------------- sending them

void flushBlocks(gpu::RenderEncoder *encoder) {
    static const struct {
        const void *data;
        uint32 length;
    } blocks[] = { { nullptr, 0 },
                   { &stateBlock, sizeof(stateBlock) },
                   { &cameraBlock, sizeof(cameraBlock) },
                   { &objectBlock, sizeof(objectBlock) },
                   { &materialBlock, sizeof(materialBlock) } };
    for(int32 slot = BLOCK_STATE; slot <= BLOCK_MATERIAL; slot++)
        if(bound.counters[slot] != counters[slot]) {
            const bool isUnlit =
                slot == BLOCK_OBJECT && objectBlock.lightParams[0].type == float32(ObjectBlock::LIGHT_NONE);
            encoder->setBytes(slot, blocks[slot].data,
                              isUnlit ? offsetof(ObjectBlock, lightPositions) : blocks[slot].length);
            bound.counters[slot] = counters[slot];
        }
    if(currentShader->uniforms && bound.uniforms != currentShader->uniforms) {
        encoder->setBytes(BLOCK_SHADER, currentShader->uniforms, currentShader->uniformsLength);
        bound.uniforms = currentShader->uniforms;
    }
    // By value, like the blocks. The frame's ring is too large to be bound to a draw: the driver that draws on the
    // processor adds up what a scene binds, and beyond 64 MB it draws everything up to there before it goes on.
    for(int32 i = 0; i < 2; i++)
        if(!auxData[i].isSent && !auxData[i].bytes.empty()) {
            encoder->setBytes(BLOCK_AUX0 + i, auxData[i].bytes.data(), auxData[i].bytes.size());
            auxData[i].isSent = true;
        }
}

void openBlocks() {
    std::fill(std::begin(counters), std::end(counters), 1);
    fogStart = fogEnd = 0.0f;
    setPrelitCap(1.0f);
}

void closeBlocks() {
    for(AuxData &data : auxData)
        data = {};
}

} // namespace mtl
} // namespace rw
