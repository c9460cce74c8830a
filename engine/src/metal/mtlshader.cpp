#include "metal/mtlglobals.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <unordered_map>
#include <vector>

// Shaders, and what their vertex functions read.

namespace rw {
namespace mtl {

static MtlGlobals &g = mtlGlobals;

Shader *currentShader;
Shader *defaultShader, *defaultShader_noAT, *defaultShader_fullLight, *defaultShader_fullLight_noAT;
Shader *defaultShader_oneLight, *defaultShader_oneLight_noAT;
Shader *im2dShader, *im2dShader_noAT, *im3dShader, *im3dShader_noAT;
Shader *clearShader, *blitShader;
Shader *im2dOverrideShader, *im3dOverrideShader;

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
    gpu::Ref<gpu::Function> fragment, plainFragment;
    if(fragmentName) {
        fragment = findFunction("fragment", fragmentName, constants, library, g.library.get());
        plainFragment = strcmp(fragmentName, "simple_fs") == 0
                            ? findFunction("fragment", "plain_fs", constants, g.library.get(), nullptr)
                            : fragment;
        if(!fragment || !plainFragment)
            return nullptr;
    }
    return shaders.emplace_back(
        new Shader{ vertex, fragment, plainFragment, nextId++, vertexName, fragmentName, constants, nullptr, 0 });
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

const gpu::VertexLayout *vertexLayout(uint32 layout) {
    return layout != LAYOUT_NONE ? &layouts[layout].description : nullptr;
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
    { &defaultShader_oneLight, "default_vs", "simple_fs", ALPHA_TEST | DIRECTIONAL_LIGHTS },
    { &defaultShader_oneLight_noAT, "default_vs", "simple_fs", DIRECTIONAL_LIGHTS },
    { &im2dShader, "im2d_vs", "simple_fs", ALPHA_TEST },
    { &im2dShader_noAT, "im2d_vs", "simple_fs", 0 },
    { &im3dShader, "im3d_vs", "simple_fs", ALPHA_TEST },
    { &im3dShader_noAT, "im3d_vs", "simple_fs", 0 },
    { &clearShader, "clear_vs", "clear_fs", 0 },
    { &blitShader, "blit_vs", "blit_fs", 0 },
};

bool openShaders() {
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
    return true;
}

void closeShaders() {
    for(const auto &built : builtInShaders) {
        if(*built.shader)
            (*built.shader)->destroy();
        *built.shader = nullptr;
    }
    im2dOverrideShader = im3dOverrideShader = nullptr;
    gameLibraries.clear();
}

} // namespace mtl
} // namespace rw
