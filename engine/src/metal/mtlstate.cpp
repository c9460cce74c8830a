#include "metal/mtlglobals.h"

#include <algorithm>
#include <cstdio>
#include <unordered_map>

// What the next draw looks like: the engine's render states, and the state objects made from them. Everything is
// remembered as it was last bound, so that a draw only sends what changed.

namespace rw {
namespace mtl {

static MtlGlobals &g = mtlGlobals;

const int32 NUM_STAGES = 4;

struct Stage {
    Raster *raster;
    uint32 addressU, addressV, filter;
};

static struct {
    uint32 states[NUM_RENDERSTATES];
    Stage stages[NUM_STAGES];
    bool textureHasAlpha;
    bool blending; // asked for, or needed by the texture
} current;

static struct {
    gpu::RenderPipeline *pipeline;
    gpu::DepthStencilState *depthStencil;
    uint32 layout;
    uint32 stencilRef, cullMode;
    gpu::Texture *textures[NUM_STAGES];
    gpu::Sampler *samplers[NUM_STAGES];
} bound;

void resetBound() {
    bound = {};
    bound.stencilRef = bound.cullMode = 0xFFFFFFFF;
    resetBoundBlocks();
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
    case gpu::PixelFormat::DEPTH24_STENCIL8: return 6;
    default: return 7;
    }
}

static gpu::Blend blendFactor(uint32 function) {
    return function >= BLEND_ZERO && function <= BLEND_SRCALPHASAT ? static_cast<gpu::Blend>(function - BLEND_ZERO)
                                                                   : gpu::Blend::ZERO;
}

gpu::RenderPipeline *findPipeline(uint32 layout, bool isTextured) {
    const uint64 srcBlend = current.states[SRCBLEND] & 15, dstBlend = current.states[DESTBLEND] & 15;
    uint64 key = (currentShader->id & 0xFFFF) | uint64(layout & 0xFFF) << 16 | formatCode(g.passColor.get()) << 37 |
                 formatCode(g.passDepth.get()) << 40 | uint64(g.passColor->samples()) << 43;
    if(current.blending)
        key |= 1ULL << 28 | srcBlend << 29 | dstBlend << 33;
    const bool isLayer = mtlMfx.uiColour && g.passColor == mtlMfx.uiColour;
    key |= uint64(isLayer) << 48 | uint64(isTextured) << 49;
    const auto [found, isNew] = pipelines.try_emplace(key);
    if(!isNew)
        return found->second.get();

    gpu::RenderPipelineDesc desc;
    desc.vertex = currentShader->vertex.get();
    desc.fragment = (isTextured ? currentShader->fragment : currentShader->plainFragment).get();
    desc.layout = vertexLayout(layout);
    desc.samples = g.passColor->samples();
    desc.colour[0].format = g.passColor->format();
    const bool replaces = srcBlend == BLEND_ONE && dstBlend == BLEND_ZERO; // then what is there needn't be read
    desc.colour[0].blending = current.blending && (!replaces || isLayer);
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
    flushCache(current.states);
    bound.layout = layout;
    gpu::RenderPipeline *pipeline = findPipeline(layout, current.stages[0].raster);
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
}

bool openDrawState() {
    if(!openShaders())
        return false;
    setDefaultState();
    openBlocks();
    return true;
}

void closeDrawState() {
    closeShaders();
    closeBlocks();
    pipelines.clear();
    depthStencils.clear();
    current = {};
    resetBound();
}

} // namespace mtl
} // namespace rw
