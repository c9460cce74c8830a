#pragma once

#include <cstddef>
#include <cstdint>

// Conventions of everything drawn through this layer:
// - clip space has x to the right, y up, depth 0 (near) to 1 (far);
// - pixel and texel (0, 0) are top left;
// - front faces are those whose corners run counter-clockwise as seen on the screen.
namespace gpu {

class Buffer;
class Function;
class Texture;

// The numbers are stored in records of the engine.
enum class PixelFormat : uint32_t {
    NONE = 0,
    R32_FLOAT = 55,
    RG16_FLOAT = 65,
    RGBA8 = 70,
    BGRA8 = 80,
    RGBA16_FLOAT = 115,
    BC1 = 130, // one bit of alpha
    BC2 = 132,
    BC3 = 134,
    DEPTH32_FLOAT = 252,
    DEPTH24_STENCIL8 = 255, // half the bytes of the next one; only where the processor draws is it sure to be there
    DEPTH32_FLOAT_STENCIL8 = 260
};

bool hasDepth(PixelFormat format);
bool hasStencil(PixelFormat format);
bool isBlockCompressed(PixelFormat format);             // stored in blocks of 4 x 4 pixels
size_t bytesPerRow(PixelFormat format, uint32_t width); // of one row of pixels, or of blocks, without padding
uint32_t numRows(PixelFormat format, uint32_t height);  // of pixels, or of blocks

enum TextureUsage : uint32_t {
    USAGE_READ = 1,  // sampled by shaders
    USAGE_WRITE = 2, // written by compute functions
    USAGE_TARGET = 4 // drawn into; starts out as zeros
};

struct TextureDesc {
    PixelFormat format = PixelFormat::RGBA8;
    uint32_t width = 1;
    uint32_t height = 1;
    uint32_t levels = 1;  // at most as many as the size allows: halved until both sides are 1
    uint32_t samples = 1; // above 1: usage USAGE_TARGET only, one level
    uint32_t usage = USAGE_READ;
    const char *label = nullptr;
};

struct Rect { // pixels
    uint32_t x = 0;
    uint32_t y = 0;
    uint32_t width = 0;
    uint32_t height = 0;
};

struct Viewport { // pixels, and the part of the depth range that is used
    double x = 0.0;
    double y = 0.0;
    double width = 0.0;
    double height = 0.0;
    double near = 0.0;
    double far = 1.0;
};

enum class Filter : uint8_t { NEAREST, LINEAR };
enum class MipFilter : uint8_t { NONE, NEAREST, LINEAR };       // NONE reads level 0 only
enum class Address : uint8_t { REPEAT, MIRROR, CLAMP, BORDER }; // BORDER is transparent black outside

struct SamplerDesc {
    Filter minFilter = Filter::LINEAR;
    Filter magFilter = Filter::LINEAR;
    MipFilter mipFilter = MipFilter::NONE;
    Address addressU = Address::CLAMP;
    Address addressV = Address::CLAMP;
    uint32_t maxAnisotropy = 1; // 1 to 16
    float mipBias = 0.0f;       // below 0: sharper levels
};

enum class Compare : uint8_t { NEVER, LESS, EQUAL, LESS_EQUAL, GREATER, NOT_EQUAL, GREATER_EQUAL, ALWAYS };
enum class StencilOp : uint8_t {
    KEEP,
    ZERO,
    REPLACE,
    INCREMENT_CLAMP,
    DECREMENT_CLAMP,
    INVERT,
    INCREMENT_WRAP,
    DECREMENT_WRAP
};

struct DepthStencilDesc {
    Compare depthCompare = Compare::ALWAYS;
    bool depthWrite = false;
    bool stencil = false; // the rest applies with it only, to both faces alike
    Compare stencilCompare = Compare::ALWAYS;
    StencilOp stencilFail = StencilOp::KEEP;
    StencilOp depthFail = StencilOp::KEEP;
    StencilOp pass = StencilOp::KEEP;
    uint8_t readMask = 0xFF;
    uint8_t writeMask = 0xFF;
};

enum class Blend : uint8_t {
    ZERO,
    ONE,
    SRC_COLOUR,
    INV_SRC_COLOUR,
    SRC_ALPHA,
    INV_SRC_ALPHA,
    DST_ALPHA,
    INV_DST_ALPHA,
    DST_COLOUR,
    INV_DST_COLOUR,
    SRC_ALPHA_SATURATED
};

struct ColourTargetDesc {
    PixelFormat format = PixelFormat::NONE;
    bool blending = false; // source x its factor + destination x its factor
    Blend srcColour = Blend::ONE;
    Blend dstColour = Blend::ZERO;
    Blend srcAlpha = Blend::ONE;
    Blend dstAlpha = Blend::ZERO;
    bool write = true; // false: the pipeline leaves this target alone
};

enum class VertexFormat : uint8_t { FLOAT, FLOAT2, FLOAT3, FLOAT4, UBYTE, UBYTE2, UBYTE4, UNORM8, UNORM8X2, UNORM8X4 };

const uint32_t NUM_ATTRIBUTES = 16;

// Where vertex functions find their inputs. Attributes come from the vertex buffer, one record per vertex, or from the
// constant buffer, where all vertices read the same bytes.
struct VertexLayout {
    struct Attribute {
        bool used = false;
        bool constant = false;
        VertexFormat format = VertexFormat::FLOAT4;
        uint32_t offset = 0;
    };
    Attribute attributes[NUM_ATTRIBUTES]; // the index is the location in the function
    uint32_t stride = 0;                  // of the vertex buffer; need not be a multiple of anything
};

const uint32_t MAX_COLOUR_TARGETS = 2;

struct RenderPipelineDesc {
    Function *vertex = nullptr;
    Function *fragment = nullptr;         // null: depth and stencil only
    const VertexLayout *layout = nullptr; // null: the vertex function reads no attributes
    ColourTargetDesc colour[MAX_COLOUR_TARGETS];
    PixelFormat depthFormat = PixelFormat::NONE;
    uint32_t samples = 1;
    const char *label = nullptr;
};

enum class Primitive : uint8_t { POINTS, LINES, LINE_STRIP, TRIANGLES, TRIANGLE_STRIP };
enum class Cull : uint8_t { NONE, FRONT, BACK };

enum class Load : uint8_t { KEEP, CLEAR, DONT_CARE };

struct RenderPass {
    struct Colour {
        Texture *texture = nullptr;
        Texture *resolve = nullptr; // a multisampled texture is also averaged into this one at the end
        Load load = Load::KEEP;
        double clear[4] = { 0.0, 0.0, 0.0, 0.0 }; // red, green, blue, alpha
    };
    Colour colour[MAX_COLOUR_TARGETS];
    Texture *depth = nullptr;
    Load depthLoad = Load::KEEP;
    float clearDepth = 1.0f;
    Load stencilLoad = Load::KEEP; // only where the format has stencil bits
    uint32_t clearStencil = 0;
    const char *label = nullptr;
};

// What a draw and a dispatch can read besides their vertices. Small blocks lie at slots 0 to 7, for all stages alike.
const uint32_t NUM_BLOCKS = 8;
const uint32_t NUM_DRAW_VALUES = 24;
const uint32_t MAX_BLOCK_LENGTH = 8 << 10;
const uint32_t NUM_TEXTURES = 8; // of a compute function; fragment functions have the first four
const uint32_t NUM_FRAGMENT_TEXTURES = 4;
const uint32_t NUM_IMAGES = 2; // that a compute function writes

} // namespace gpu
