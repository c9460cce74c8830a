#include "metal/mtlglobals.h"

#include <algorithm>
#include <cstddef>
#include <cstdio>
#include <cstring>
#include <unordered_map>
#include <vector>

// What the next draw looks like: the engine's render states, the blocks that shaders read, and the state objects made
// from them. Everything is remembered as it was last bound, so that a draw only sends what changed.

namespace rw {
namespace mtl {

static MtlGlobals &g = mtlGlobals;

Shader *currentShader;
Shader *defaultShader, *defaultShader_noAT, *defaultShader_fullLight, *defaultShader_fullLight_noAT;
Shader *im2dShader, *im2dShader_noAT, *im3dShader, *im3dShader_noAT;
Shader *clearShader, *blitShader;
Shader *im2dOverrideShader;

const int32 NUM_STAGES = 4;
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

struct Stage {
    Raster *raster;
    uint32 addressU, addressV, filter;
};

static struct {
    uint32 states[NUM_RENDERSTATES];
    Stage stages[NUM_STAGES];
    bool textureHasAlpha;
    bool blending; // asked for, or needed by the texture
    float32 fogStart, fogEnd;
} current;

struct AuxData {
    std::vector<uint8> bytes;
    bool isSent;
};
static AuxData auxData[2];

static struct {
    gpu::RenderPipeline *pipeline;
    gpu::DepthStencilState *depthStencil;
    uint32 layout;
    uint32 stencilRef, cullMode;
    uint32 counters[BLOCK_MATERIAL + 1];
    const void *uniforms;
    gpu::Texture *textures[NUM_STAGES];
    gpu::Sampler *samplers[NUM_STAGES];
} bound;

void resetBound() {
    bound = {};
    bound.stencilRef = bound.cullMode = 0xFFFFFFFF;
    for(AuxData &data : auxData)
        data.isSent = false;
}

// ---------------------------------------------------------------- shaders

static std::vector<Shader *> shaders; // all that there are

static gpu::Ref<gpu::Function> findFunction(const char *kind, const char *name, uint32 constants, gpu::Library *library,
                                            gpu::Library *otherwise) {
    std::string error;
    gpu::Ref<gpu::Function> function = library->function(name, constants, &error);
    if(!function && otherwise)
        function = otherwise->function(name, constants, &error);
    if(!function)
        fprintf(stderr, "Metal: %s function %s: %s\n", kind, name, error.empty() ? "not found" : error.c_str());
    return function;
}

Shader *Shader::create(const char *vertexName, const char *fragmentName, uint32 constants, gpu::Library *library) {
    static uint32 nextId = 1;
    if(!library)
        library = g.library.get();
    const gpu::Ref<gpu::Function> vertex = findFunction("vertex", vertexName, constants, library, nullptr);
    if(!vertex)
        return nullptr;
    gpu::Ref<gpu::Function> fragment;
    if(fragmentName) {
        fragment = findFunction("fragment", fragmentName, constants, library, g.library.get());
        if(!fragment)
            return nullptr;
    }
    return shaders.emplace_back(
        new Shader{ vertex, fragment, nextId++, vertexName, fragmentName, constants, nullptr, 0 });
}

Shader *Shader::find(const char *vertexName, const char *fragmentName, uint32 constants) {
    const auto found = std::find_if(shaders.begin(), shaders.end(), [=](const Shader *shader) {
        return shader->constants == constants && strcmp(shader->vertexName, vertexName) == 0 && shader->fragmentName &&
               strcmp(shader->fragmentName, fragmentName) == 0;
    });
    return found != shaders.end() ? *found : nullptr;
}

void Shader::use() { currentShader = this; }

void Shader::destroy() {
    if(currentShader == this)
        currentShader = nullptr;
    std::erase(shaders, this);
    delete this;
}

static std::unordered_map<const gpu::ShaderImage *, gpu::Ref<gpu::Library>> gameLibraries;

Shader *createShader(const gpu::ShaderImage &image, const char *vertexName, const char *fragmentName, uint32 constants,
                     const char **outError) {
    static std::string error;
    gpu::Ref<gpu::Library> &library = gameLibraries[&image];
    if(!library) {
        error.clear();
        library = g.device ? g.device->newLibrary(image, &error) : nullptr;
    }
    if(!library) {
        *outError = error.empty() ? "unknown error" : error.c_str();
        return nullptr;
    }
    return Shader::create(vertexName, fragmentName, constants, library.get());
}

void destroyShader(Shader *shader) {
    if(shader)
        shader->destroy();
}

void useShader(Shader *shader) {
    if(shader)
        shader->use();
}

// ---------------------------------------------------------------- vertex layouts

struct Layout {
    std::vector<AttribDesc> attribs;
    gpu::VertexLayout description;
};
static std::vector<Layout> layouts;

static gpu::VertexFormat vertexFormat(const AttribDesc &attrib) {
    using enum gpu::VertexFormat;
    switch(attrib.type) {
    case AttribDesc::UNORM8: return attrib.components == 4 ? UNORM8X4 : attrib.components == 2 ? UNORM8X2 : UNORM8;
    case AttribDesc::UBYTE: return attrib.components == 4 ? UBYTE4 : attrib.components == 2 ? UBYTE2 : UBYTE;
    default: {
        const gpu::VertexFormat floats[] = { FLOAT, FLOAT2, FLOAT3, FLOAT4 };
        return floats[std::clamp(int32(attrib.components), 1, 4) - 1];
    }
    }
}

uint32 registerVertexLayout(const AttribDesc *attribs, int32 count) {
    for(uint32 i = 1; i < layouts.size(); i++)
        if(layouts[i].attribs.size() == size_t(count) &&
           memcmp(layouts[i].attribs.data(), attribs, count * sizeof(AttribDesc)) == 0)
            return i;
    Layout layout;
    layout.attribs.assign(attribs, attribs + count);
    for(uint32 i = 0; i < NUM_ATTRIBS; i++) { // from the constant buffer, where the vertices bring nothing
        const bool isBones = i == ATTRIB_BONES;
        layout.description.attributes[i] = { true, true,
                                             isBones ? gpu::VertexFormat::UBYTE4 : gpu::VertexFormat::FLOAT4,
                                             isBones ? 208u : 0u };
    }
    for(const AttribDesc &attrib : layout.attribs)
        layout.description.attributes[attrib.index] = { true, false, vertexFormat(attrib), attrib.offset };
    layout.description.stride = count > 0 && attribs[0].stride ? attribs[0].stride : 4;
    layouts.push_back(layout);
    return layouts.size() - 1;
}

uint32 layoutAttributes(uint32 layout) {
    uint32 attributes = 0;
    for(const AttribDesc &attrib : layouts[layout].attribs)
        attributes |= 1 << attrib.index;
    return attributes;
}

ModelLayout registerModelLayout(uint32 attributes) {
    static const struct {
        uint32 index, type, components, size;
    } all[] = {
        { ATTRIB_POSITION, AttribDesc::FLOAT, 3, 12 },  { ATTRIB_NORMAL, AttribDesc::FLOAT, 3, 12 },
        { ATTRIB_COLOR, AttribDesc::UNORM8, 4, 4 },     { ATTRIB_TEXCOORDS0, AttribDesc::FLOAT, 2, 8 },
        { ATTRIB_TEXCOORDS1, AttribDesc::FLOAT, 2, 8 }, { ATTRIB_WEIGHTS, AttribDesc::FLOAT, 4, 16 },
        { ATTRIB_BONES, AttribDesc::UBYTE, 4, 4 },
    };
    ModelLayout layout = {};
    AttribDesc attribs[NUM_ATTRIBS];
    int32 count = 0;
    for(const auto &row : all)
        if(attributes >> row.index & 1) {
            attribs[count++] = { row.index, row.type, row.components, 0, layout.stride };
            layout.offsets[row.index] = layout.stride;
            layout.stride += row.size;
        }
    for(int32 i = 0; i < count; i++)
        attribs[i].stride = layout.stride;
    layout.number = registerVertexLayout(attribs, count);
    return layout;
}

// ---------------------------------------------------------------- blocks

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
    current.fogStart = start;
    current.fogEnd = end;
}

void setAuxData(uint32 slot, const void *data, uint32 length) {
    if(slot != BLOCK_AUX0 && slot != BLOCK_AUX1)
        return;
    AuxData &aux = auxData[slot - BLOCK_AUX0];
    const uint8 *bytes = static_cast<const uint8 *>(data);
    aux.bytes.assign(bytes, bytes + length);
    aux.isSent = false;
}

static void updateStateBlock() {
    const bool hasFog = current.states[FOGENABLE] && current.fogStart != current.fogEnd;
    const float32 reference = current.states[ALPHATESTREF] / 255.0f;
    const uint32 function = getAlphaTest() ? current.states[ALPHATESTFUNC] : uint32(ALPHATEST_ALWAYS);
    const uint32 fogColor = current.states[FOGCOLOR];
    StateBlock block = {};
    block.alphaRefLow = function == ALPHATEST_ATLEAST ? reference : -1000.0f;
    block.alphaRefHigh = function == ALPHATEST_BELOW ? reference : 1000.0f;
    block.fogStart = current.fogStart;
    block.fogEnd = current.fogEnd;
    block.fogRange = hasFog ? 1.0f / (current.fogStart - current.fogEnd) : 0.0f;
    block.fogDisable = hasFog ? 0.0f : 1.0f;
    for(int32 i = 0; i < 4; i++)
        block.fogColor[i] = (fogColor >> i * 8 & 0xFF) / 255.0f;
    if(memcmp(&block, &stateBlock, sizeof(block)) == 0)
        return;
    stateBlock = block;
    counters[BLOCK_STATE]++;
}

// ---------------------------------------------------------------- textures

static void updateBlending() { current.blending = current.states[VERTEXALPHA] || current.textureHasAlpha; }

static void setStageRaster(int32 stage, Raster *raster) {
    current.stages[stage].raster = raster;
    if(stage == 0) {
        current.textureHasAlpha = raster && nativeRaster(raster)->hasAlpha;
        updateBlending();
    }
}

static void setStageFilter(int32 stage, uint32 filter, int32 anisotropy) {
    Stage &s = current.stages[stage];
    s.filter = filter;
    if(!s.raster)
        return;
    nativeRaster(s.raster)->filter = uint8(filter);
    nativeRaster(s.raster)->maxAnisotropy = anisotropy;
}

static void setStageAddress(int32 stage, uint32 u, uint32 v) {
    Stage &s = current.stages[stage];
    s.addressU = u;
    s.addressV = v;
    if(!s.raster)
        return;
    nativeRaster(s.raster)->addressU = uint8(u);
    nativeRaster(s.raster)->addressV = uint8(v);
}

void setTexture(int32 stage, Texture *texture) {
    if(!texture || !texture->raster) {
        setStageRaster(stage, nullptr);
        return;
    }
    if(current.stages[stage].raster != texture->raster)
        setStageRaster(stage, texture->raster);
    setStageFilter(stage, texture->getFilter(), texture->getMaxAnisotropy());
    setStageAddress(stage, texture->getAddressU(), texture->getAddressV());
}

bool hasAlpha(const Texture *texture) { return texture && texture->raster && nativeRaster(texture->raster)->hasAlpha; }

Raster *getStageRaster(int32 stage) { return current.stages[stage].raster; }

void evictRaster(Raster *raster) {
    for(int32 i = 0; i < NUM_STAGES; i++)
        if(current.stages[i].raster == raster)
            setStageRaster(i, nullptr);
}

// ---------------------------------------------------------------- render states

void setAlphaBlend(bool on) { current.blending = on; }
bool getAlphaBlend() { return current.blending; }
bool getAlphaTest() { return current.blending; }

void setRenderState(int32 state, void *value) {
    const uint32 number = uint32(reinterpret_cast<uintptr_t>(value));
    const Stage &stage = current.stages[0];
    switch(state) {
    case TEXTURERASTER: {
        Raster *raster = static_cast<Raster *>(value);
        if(stage.raster == raster)
            break;
        setStageRaster(0, raster);
        setStageFilter(0, stage.filter, raster ? nativeRaster(raster)->maxAnisotropy : 1);
        setStageAddress(0, stage.addressU, stage.addressV);
        break;
    }
    case TEXTUREADDRESS: setStageAddress(0, number, number); break;
    case TEXTUREADDRESSU: setStageAddress(0, number, stage.addressV); break;
    case TEXTUREADDRESSV: setStageAddress(0, stage.addressU, number); break;
    case TEXTUREFILTER: setStageFilter(0, number, 1); break;
    default:
        if(state < 0 || state >= NUM_RENDERSTATES)
            break;
        current.states[state] = number;
        if(state == VERTEXALPHA)
            updateBlending();
    }
}

void *getRenderState(int32 state) {
    const Stage &stage = current.stages[0];
    const auto asPointer = [](uint32 number) { return reinterpret_cast<void *>(uintptr_t(number)); };
    switch(state) {
    case TEXTURERASTER: return stage.raster;
    case TEXTUREADDRESS: return asPointer(stage.addressU == stage.addressV ? stage.addressU : 0);
    case TEXTUREADDRESSU: return asPointer(stage.addressU);
    case TEXTUREADDRESSV: return asPointer(stage.addressV);
    case TEXTUREFILTER: return asPointer(stage.filter);
    default: return state >= 0 && state < NUM_RENDERSTATES ? asPointer(current.states[state]) : nullptr;
    }
}

// ---------------------------------------------------------------- state objects

static std::unordered_map<uint64, gpu::Ref<gpu::RenderPipeline>> pipelines;
static std::unordered_map<uint64, gpu::Ref<gpu::DepthStencilState>> depthStencils;

static uint64 formatCode(const gpu::Texture *texture) {
    if(!texture)
        return 0;
    switch(texture->format()) {
    case gpu::PixelFormat::BGRA8: return 1;
    case gpu::PixelFormat::RGBA8: return 2;
    case gpu::PixelFormat::RGBA16_FLOAT: return 3;
    case gpu::PixelFormat::DEPTH32_FLOAT_STENCIL8: return 4;
    case gpu::PixelFormat::DEPTH32_FLOAT: return 5;
    default: return 7;
    }
}

static gpu::Blend blendFactor(uint32 function) {
    return function >= BLEND_ZERO && function <= BLEND_SRCALPHASAT ? static_cast<gpu::Blend>(function - BLEND_ZERO)
                                                                   : gpu::Blend::ZERO;
}

gpu::RenderPipeline *findPipeline(uint32 layout) {
    const uint64 srcBlend = current.states[SRCBLEND] & 15, dstBlend = current.states[DESTBLEND] & 15;
    uint64 key = (currentShader->id & 0xFFFF) | uint64(layout & 0xFFF) << 16 | formatCode(g.passColor.get()) << 37 |
                 formatCode(g.passDepth.get()) << 40 | uint64(g.passColor->samples()) << 43;
    if(current.blending)
        key |= 1ULL << 28 | srcBlend << 29 | dstBlend << 33;
    const bool isLayer = mtlMfx.uiColour && g.passColor == mtlMfx.uiColour;
    key |= uint64(isLayer) << 48;
    const auto [found, isNew] = pipelines.try_emplace(key);
    if(!isNew)
        return found->second.get();

    gpu::RenderPipelineDesc desc;
    desc.vertex = currentShader->vertex.get();
    desc.fragment = currentShader->fragment.get();
    desc.layout = layout != LAYOUT_NONE ? &layouts[layout].description : nullptr;
    desc.samples = g.passColor->samples();
    desc.colour[0].format = g.passColor->format();
    desc.colour[0].blending = current.blending;
    desc.colour[0].srcColour = desc.colour[0].srcAlpha = blendFactor(srcBlend);
    desc.colour[0].dstColour = desc.colour[0].dstAlpha = blendFactor(dstBlend);
    if(isLayer) { // its alpha says how much it covers of the scene that comes below it; light covers nothing
        const bool isLight = dstBlend == BLEND_ONE;
        desc.colour[0].srcAlpha = isLight ? gpu::Blend::ZERO : gpu::Blend::ONE;
        desc.colour[0].dstAlpha = isLight ? gpu::Blend::ONE : gpu::Blend::INV_SRC_ALPHA;
    }
    desc.depthFormat = g.passDepth ? g.passDepth->format() : gpu::PixelFormat::NONE;
    std::string error;
    found->second = g.device->newRenderPipeline(desc, &error);
    if(!found->second) // said once: the null stays in the cache
        fprintf(stderr, "Metal: pipeline creation failed: %s\n", error.c_str());
    return found->second.get();
}

static gpu::StencilOp stencilOp(uint32 operation) {
    return operation >= 1 && operation <= 8 ? static_cast<gpu::StencilOp>(operation - 1) : gpu::StencilOp::KEEP;
}

gpu::DepthStencilState *findDepthStencil() {
    const uint32 *states = current.states;
    // A write without a test still has to pass one.
    const bool forcesAlways = !states[ZTESTENABLE] && states[ZWRITEENABLE];
    const bool test = g.passDepth && (states[ZTESTENABLE] || forcesAlways);
    const bool stencil = states[STENCILENABLE] && g.passDepth && gpu::hasStencil(g.passDepth->format());
    uint64 key = test | (forcesAlways ? 2 : 0) | (test && states[ZWRITEENABLE] ? 4 : 0) | (stencil ? 8 : 0);
    if(stencil)
        key |= uint64(states[STENCILFUNCTION] & 15) << 4 | uint64(states[STENCILFAIL] & 15) << 8 |
               uint64(states[STENCILZFAIL] & 15) << 12 | uint64(states[STENCILPASS] & 15) << 16 |
               uint64(states[STENCILFUNCTIONMASK] & 0xFF) << 20 | uint64(states[STENCILFUNCTIONWRITEMASK] & 0xFF) << 28;
    const auto [found, isNew] = depthStencils.try_emplace(key);
    if(!isNew)
        return found->second.get();

    gpu::DepthStencilDesc desc;
    desc.depthCompare = test && !forcesAlways ? gpu::Compare::LESS_EQUAL : gpu::Compare::ALWAYS;
    desc.depthWrite = key & 4;
    desc.stencil = stencil;
    const uint32 function = states[STENCILFUNCTION];
    desc.stencilCompare =
        function >= 1 && function <= 8 ? static_cast<gpu::Compare>(function - 1) : gpu::Compare::NEVER;
    desc.stencilFail = stencilOp(states[STENCILFAIL]);
    desc.depthFail = stencilOp(states[STENCILZFAIL]);
    desc.pass = stencilOp(states[STENCILPASS]);
    desc.readMask = uint8(states[STENCILFUNCTIONMASK]);
    desc.writeMask = uint8(states[STENCILFUNCTIONWRITEMASK]);
    found->second = g.device->newDepthStencilState(desc);
    return found->second.get();
}

// ---------------------------------------------------------------- flush

static void flushBlocks(gpu::RenderEncoder *encoder) {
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

static void flushTextures(gpu::RenderEncoder *encoder) {
    for(int32 i = 0; i < NUM_STAGES; i++) {
        Raster *raster = current.stages[i].raster;
        gpu::Texture *texture = raster ? rasterTexture(raster) : nullptr;
        if(!texture)
            texture = g.defaultTexture.get();
        gpu::Sampler *sampler = rasterSampler(raster);
        if(bound.textures[i] != texture) {
            encoder->setTexture(i, texture);
            bound.textures[i] = texture;
        }
        if(bound.samplers[i] != sampler) {
            encoder->setSampler(i, sampler);
            bound.samplers[i] = sampler;
        }
    }
}

void flushDrawState(gpu::RenderEncoder *encoder, uint32 layout) {
    updateStateBlock();
    bound.layout = layout;
    gpu::RenderPipeline *pipeline = findPipeline(layout);
    if(bound.pipeline != pipeline) {
        encoder->setPipeline(pipeline);
        bound.pipeline = pipeline;
    }
    gpu::DepthStencilState *depthStencil = findDepthStencil();
    if(bound.depthStencil != depthStencil) {
        encoder->setDepthStencilState(depthStencil);
        bound.depthStencil = depthStencil;
    }
    const uint32 stencilRef = current.states[STENCILFUNCTIONREF] & 0xFF;
    if(bound.stencilRef != stencilRef) {
        encoder->setStencilReference(stencilRef);
        bound.stencilRef = stencilRef;
    }
    const uint32 cullMode = current.states[CULLMODE];
    if(bound.cullMode != cullMode) {
        encoder->setCull(cullMode == CULL_BACK    ? gpu::Cull::BACK
                         : cullMode == CULL_FRONT ? gpu::Cull::FRONT
                                                  : gpu::Cull::NONE);
        bound.cullMode = cullMode;
    }
    flushBlocks(encoder);
    flushTextures(encoder);
}

gpu::Primitive primTypeMap(PrimitiveType type) {
    switch(type) {
    case PRIM_LINELIST: return gpu::Primitive::LINES;
    case PRIM_POLYLINE: return gpu::Primitive::LINE_STRIP;
    case PRIM_TRISTRIP: return gpu::Primitive::TRIANGLE_STRIP;
    case PRIM_POINTLIST: return gpu::Primitive::POINTS;
    default: return gpu::Primitive::TRIANGLES; // fans were turned into lists
    }
}

static void countDraw(PrimitiveType type, uint32 numCorners) {
    drawStatistics.draws++;
    if(isRecordingDraws)
        recordDraw(type, bound.layout);
    if(type == PRIM_TRILIST || type == PRIM_TRIFAN)
        drawStatistics.triangles += numCorners / 3;
    else if(type == PRIM_TRISTRIP && numCorners > 2)
        drawStatistics.triangles += numCorners - 2;
}

void drawVertices(gpu::RenderEncoder *encoder, PrimitiveType type, uint32 firstVertex, uint32 numVertices) {
    if(!bound.pipeline)
        return;
    encoder->draw(primTypeMap(type), firstVertex, numVertices);
    countDraw(type, numVertices);
}

void drawIndices(gpu::RenderEncoder *encoder, PrimitiveType type, uint32 numIndices, gpu::Buffer *indices,
                 uint32 offset) {
    if(!bound.pipeline)
        return;
    encoder->drawIndexed(primTypeMap(type), numIndices, indices, offset);
    countDraw(type, numIndices);
}

// ---------------------------------------------------------------- life cycle

static const struct {
    Shader **shader;
    const char *vertex, *fragment;
    uint32 constants;
} builtInShaders[] = {
    { &defaultShader, "default_vs", "simple_fs", ALPHA_TEST },
    { &defaultShader_noAT, "default_vs", "simple_fs", 0 },
    { &defaultShader_fullLight, "default_vs", "simple_fs",
      ALPHA_TEST | DIRECTIONAL_LIGHTS | POINT_LIGHTS | SPOT_LIGHTS },
    { &defaultShader_fullLight_noAT, "default_vs", "simple_fs", DIRECTIONAL_LIGHTS | POINT_LIGHTS | SPOT_LIGHTS },
    { &im2dShader, "im2d_vs", "simple_fs", ALPHA_TEST },
    { &im2dShader_noAT, "im2d_vs", "simple_fs", 0 },
    { &im3dShader, "im3d_vs", "simple_fs", ALPHA_TEST },
    { &im3dShader_noAT, "im3d_vs", "simple_fs", 0 },
    { &clearShader, "clear_vs", "clear_fs", 0 },
    { &blitShader, "blit_vs", "blit_fs", 0 },
};

static void setDefaultState() {
    current = {};
    uint32 *states = current.states;
    states[SRCBLEND] = BLEND_SRCALPHA;
    states[DESTBLEND] = BLEND_INVSRCALPHA;
    states[ZTESTENABLE] = states[ZWRITEENABLE] = 1;
    states[FOGCOLOR] = 0xFFFFFFFF;
    states[CULLMODE] = CULL_NONE;
    states[STENCILFAIL] = states[STENCILZFAIL] = states[STENCILPASS] = 1;
    states[STENCILFUNCTION] = 8;
    states[STENCILFUNCTIONMASK] = states[STENCILFUNCTIONWRITEMASK] = 0xFFFFFFFF;
    states[ALPHATESTFUNC] = ALPHATEST_ATLEAST;
    states[ALPHATESTREF] = 10;
    states[GSALPHATESTREF] = 128;
    for(Stage &stage : current.stages)
        stage = { nullptr, 1, 1, 1 };
    std::fill(std::begin(counters), std::end(counters), 1);
    setPrelitCap(1.0f);
}

bool openDrawState() {
    layouts.assign(1, Layout());
    const AttribDesc im2d[] = { { ATTRIB_POSITION, AttribDesc::FLOAT, 4, sizeof(Im2DVertex), 0 },
                                { ATTRIB_COLOR, AttribDesc::UNORM8, 4, sizeof(Im2DVertex), 16 },
                                { ATTRIB_TEXCOORDS0, AttribDesc::FLOAT, 2, sizeof(Im2DVertex), 20 } };
    const AttribDesc im3d[] = { { ATTRIB_POSITION, AttribDesc::FLOAT, 3, sizeof(Im3DVertex), 0 },
                                { ATTRIB_NORMAL, AttribDesc::FLOAT, 3, sizeof(Im3DVertex), 12 },
                                { ATTRIB_COLOR, AttribDesc::UNORM8, 4, sizeof(Im3DVertex), 24 },
                                { ATTRIB_TEXCOORDS0, AttribDesc::FLOAT, 2, sizeof(Im3DVertex), 28 } };
    registerVertexLayout(im2d, 3);
    registerVertexLayout(im3d, 4);
    for(const auto &built : builtInShaders) {
        *built.shader = Shader::create(built.vertex, built.fragment, built.constants);
        if(!*built.shader)
            return false;
    }
    setDefaultState();
    return true;
}

void closeDrawState() {
    for(const auto &built : builtInShaders) {
        if(*built.shader)
            (*built.shader)->destroy();
        *built.shader = nullptr;
    }
    im2dOverrideShader = nullptr;
    gameLibraries.clear();
    pipelines.clear();
    depthStencils.clear();
    for(AuxData &data : auxData)
        data = {};
    current = {};
    resetBound();
}

} // namespace mtl
} // namespace rw
