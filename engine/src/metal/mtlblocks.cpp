#include "metal/mtlglobals.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <utility>
#include <vector>

// The blocks that shaders read (blocks.glsl). A draw sends those that changed since the last one.

namespace rw {
namespace mtl {

const int32 MAX_LIGHTS = 8;

// Slots of the blocks, the same in blocks.glsl.
enum BlockSlot { BLOCK_STATE = 1, BLOCK_OBJECT = 3, BLOCK_MATERIAL, BLOCK_SHADER, BLOCK_AUX0, BLOCK_AUX1 };

// What every corner of a model asks for.
struct DrawValues {
    float32 toScreen[3][4];         // what brings a place in the world to x, y and distance
    float32 depthScale, depthShift; // from that distance to the third coordinate
    float32 perspective;            // 1: the last coordinate is the distance; 0: it is 1
    uint32 tint;                    // three times ten bits, 512 is 1
    float32 light[3], prelitCap;
    float32 fogScale, fogShift;
    RGBA color, fogColor;
};
static_assert(sizeof(DrawValues) == gpu::NUM_DRAW_VALUES * 4);

struct StateBlock {
    float32 alphaLimit, pad[3]; // see blocks.glsl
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
    float32 ambient, specular, diffuse, extra;
};
static_assert(sizeof(StateBlock) == 16 && sizeof(ObjectBlock) == 592 && sizeof(MaterialBlock) == 16);

static StateBlock stateBlock;
static DrawValues drawValues;
static float32 projection[16], view[16];
static ObjectBlock objectBlock;
static MaterialBlock materialBlock;
static RGBA materialColor;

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
    uint32 lengths[BLOCK_MATERIAL + 1];
    const void *uniforms;
    DrawValues drawValues;
} bound;

void resetBoundBlocks() {
    bound = {};
    for(AuxData &data : auxData)
        data.isSent = false;
}

// ---------------------------------------------------------------- what goes into them

static Matrix worldMatrix;
const Matrix &getWorldMatrix() { return worldMatrix; }

void setWorldMatrix(const Matrix *matrix) {
    worldMatrix = *matrix;
    const RawMatrix raw = toRaw(*matrix);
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
    static const WorldLights darkness = {};
    if(!lights)
        lights = &darkness;
    counters[BLOCK_OBJECT]++;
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
    for(int32 i = n; i < MAX_LIGHTS; i++) {
        objectBlock.lightParams[i] = { ObjectBlock::LIGHT_NONE, 1.0f, 0.0f, 0.0f };
        objectBlock.lightColors[i] = {};
    }
    return n > 1 ? features | FEATURE_SEVERAL : features;
}

void setMaterial(const RGBA &color, const SurfaceProperties &surface, float32 extra) {
    materialColor = color;
    const MaterialBlock block = { surface.ambient, surface.specular, surface.diffuse, extra };
    if(memcmp(&block, &materialBlock, sizeof(block)) == 0)
        return;
    materialBlock = block;
    counters[BLOCK_MATERIAL]++;
}

uint32 getMaterialAlpha() { return materialColor.alpha; }

void setPrelitCap(float32 cap) { drawValues.prelitCap = cap; }

void setProjectionMatrix(const float32 *matrix) { memcpy(projection, matrix, sizeof(projection)); }

void setViewMatrix(const float32 *matrix) { memcpy(view, matrix, sizeof(view)); }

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

// A fragment is kept from this alpha on; with a negative one, up to below its positive.
static float32 alphaLimit(const uint32 *states) {
    const float32 reference = states[ALPHATESTREF] / 255.0f;
    switch(getAlphaTest() ? states[ALPHATESTFUNC] : uint32(ALPHATEST_ALWAYS)) {
    case ALPHATEST_ATLEAST: return reference;
    case ALPHATEST_BELOW: return reference > 0.0f ? -reference : 1000.0f;
    default: return 0.0f;
    }
}

// Both of the camera's matrices at once: only its distance is needed of what the first one answers.
static void findWayToScreen() {
    for(int32 i = 0; i < 4; i++) {
        const float32 *seen = view + i * 4;
        for(int32 j = 0; j < 2; j++)
            drawValues.toScreen[j][i] = seen[0] * projection[j] + seen[1] * projection[4 + j] +
                                        seen[2] * projection[8 + j] + seen[3] * projection[12 + j];
        drawValues.toScreen[2][i] = seen[2];
    }
    drawValues.depthScale = projection[10];
    drawValues.depthShift = projection[14];
    drawValues.perspective = projection[11];
}

static RGBAf sceneTint = NO_TINT;

RGBAf setSceneTint(const RGBAf &tint) { return std::exchange(sceneTint, tint); }

static const RGBAf &getTint() { return isScene(mtlGlobals.passColor.get()) ? sceneTint : NO_TINT; }

RGBA tinted(const RGBA &color) {
    const RGBAf &tint = getTint();
    const auto channel = [](uint8 value, float32 factor) { return uint8(std::min(value * factor + 0.5f, 255.0f)); };
    return { channel(color.red, tint.red), channel(color.green, tint.green), channel(color.blue, tint.blue),
             color.alpha };
}

void flushCache(const uint32 *states) {
    const float32 limit = alphaLimit(states);
    if(stateBlock.alphaLimit != limit) {
        stateBlock.alphaLimit = limit;
        counters[BLOCK_STATE]++;
    }

    const bool hasFog = states[FOGENABLE] && fogStart != fogEnd;
    const float32 fogRange = hasFog ? 1.0f / (fogStart - fogEnd) : 0.0f;
    const float32 ambient = materialBlock.ambient;
    findWayToScreen();
    drawValues.light[0] = objectBlock.ambient.red * ambient;
    drawValues.light[1] = objectBlock.ambient.green * ambient;
    drawValues.light[2] = objectBlock.ambient.blue * ambient;
    drawValues.fogScale = fogRange;
    drawValues.fogShift = hasFog ? -fogEnd * fogRange : 1.0f;
    drawValues.color = materialColor;
    const RGBAf &tint = getTint();
    const auto bits = [](float32 factor) { return uint32(factor * 512.0f + 0.5f); };
    drawValues.tint = bits(tint.red) | bits(tint.green) << 10 | bits(tint.blue) << 20;
    const uint32 fog = states[FOGCOLOR];
    drawValues.fogColor = tinted({ uint8(fog), uint8(fog >> 8), uint8(fog >> 16), uint8(fog >> 24) });
}

// ---------------------------------------------------------------- sending them

// Up to the lights for shaders that ask for none, as those of most houses.
static uint32 findObjectLength() {
    const bool hasLights = currentShader->constants & (DIRECTIONAL_LIGHTS | POINT_LIGHTS | SPOT_LIGHTS);
    return hasLights ? sizeof(ObjectBlock) : offsetof(ObjectBlock, lightPositions);
}

void flushBlocks(gpu::RenderEncoder *encoder) {
    const struct {
        BlockSlot slot;
        const void *data;
        uint32 length;
    } blocks[] = { { BLOCK_STATE, &stateBlock, sizeof(stateBlock) },
                   { BLOCK_OBJECT, &objectBlock, findObjectLength() },
                   { BLOCK_MATERIAL, &materialBlock, sizeof(materialBlock) } };
    if(memcmp(&bound.drawValues, &drawValues, sizeof(drawValues)) != 0) {
        bound.drawValues = drawValues;
        encoder->setDrawValues(&drawValues);
    }
    for(const auto &[slot, data, length] : blocks)
        if(bound.counters[slot] != counters[slot] || bound.lengths[slot] < length) {
            encoder->setBytes(slot, data, length);
            bound.counters[slot] = counters[slot];
            bound.lengths[slot] = length;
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
