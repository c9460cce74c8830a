#include "rw.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace rw {

int32 Image::numAllocated;
int32 imageModuleOffset;

static const int32 MAX_FILE_FORMATS = 10;

struct ImageModule {
    struct FileFormat {
        char *extension;
        Image::FileRead read;
        Image::FileWrite write;
    };
    char *searchPath; // prefixes, each with its end mark
    int32 numSearchPaths;
    FileFormat formats[MAX_FILE_FORMATS];
    int32 numFormats;
};
static ImageModule *module() { return pluginData<ImageModule>(engine, imageModuleOffset); }

static void *openModule(void *object, int32 offset, int32) {
    *pluginData<ImageModule>(object, offset) = {};
    return object;
}

static void *closeModule(void *object, int32 offset, int32) {
    ImageModule *m = pluginData<ImageModule>(object, offset);
    RW_FREE(m->searchPath);
    for(int32 i = 0; i < m->numFormats; i++)
        RW_FREE(m->formats[i].extension);
    *m = {};
    return object;
}

void Image::registerModule() {
    imageModuleOffset =
        Engine::s_plglist.registerPlugin(sizeof(ImageModule), ID_IMAGEMODULE, openModule, closeModule, nullptr);
}

// ---------------------------------------------------------------- life

Image *Image::create(int32 width, int32 height, int32 depth) {
    Image *image = static_cast<Image *>(RW_ALLOC(sizeof(Image), LIFE_OBJECT | ID_IMAGE));
    if(!image)
        return RW_ERROR(MODULE_ENGINE, ERR_ALLOC, uint32(sizeof(Image))), nullptr;
    numAllocated++;
    *image = {};
    image->width = width;
    image->height = height;
    image->depth = depth;
    image->bpp = depth <= 8 ? 1 : depth / 8;
    return image;
}

void Image::destroy() {
    free();
    RW_FREE(this);
    numAllocated--;
}

void Image::allocate() {
    if(!pixels) {
        stride = width * bpp;
        setPixels(static_cast<uint8 *>(RW_MUST_ALLOC(size_t(stride) * height, LIFE_OBJECT | ID_IMAGE)));
    }
    if(!palette && depth <= 8)
        setPalette(static_cast<uint8 *>(RW_MUST_ALLOC(size_t(4) << depth, LIFE_OBJECT | ID_IMAGE)));
}

void Image::free() {
    if(flags & OWNSPIXELS)
        RW_FREE(pixels);
    if(flags & OWNSPALETTE)
        RW_FREE(palette);
    pixels = palette = nullptr;
    flags = 0;
}

void Image::setPixels(uint8 *newPixels) {
    pixels = newPixels;
    flags |= OWNSPIXELS;
}

void Image::setPalette(uint8 *newPalette) {
    palette = newPalette;
    flags |= OWNSPALETTE;
}

// ---------------------------------------------------------------- from one depth to another

// Calls perform(pixel) for every pixel, top row first, until it answers false.
template <class Perform>
static bool forAllPixels(const Image *image, Perform perform) {
    const int32 width = image->width, bpp = image->bpp; // the compiler cannot know that they stay
    for(int32 y = 0; y < image->height; y++) {
        uint8 *pixel = image->pixels + size_t(y) * image->stride;
        for(int32 x = 0; x < width; x++, pixel += bpp)
            if(!perform(pixel))
                return false;
    }
    return true;
}

static void toRGBA(const Image *image, const uint8 *pixel, uint8 *out) {
    switch(image->depth) {
    case 16: conv_RGBA8888_from_ARGB1555(out, pixel); break;
    case 24: conv_RGBA8888_from_RGB888(out, pixel); break;
    case 32: memcpy(out, pixel, 4); break;
    default: memcpy(out, image->palette + *pixel * 4, 4); break;
    }
}

// Gives the image new pixels of another depth, made one by one.
template <class Convert>
static void changeDepth(Image *image, int32 newDepth, Convert convert) {
    const int32 newBpp = newDepth <= 8 ? 1 : newDepth / 8;
    uint8 *made =
        static_cast<uint8 *>(RW_MUST_ALLOC(size_t(image->width) * image->height * newBpp, LIFE_OBJECT | ID_IMAGE));
    uint8 *out = made;
    forAllPixels(image, [&](const uint8 *pixel) {
        convert(pixel, out);
        out += newBpp;
        return true;
    });
    image->free();
    image->depth = newDepth;
    image->bpp = newBpp;
    image->stride = image->width * newBpp;
    image->setPixels(made);
}

bool Image::hasAlpha() const {
    if(depth == 24)
        return false;
    return !forAllPixels(this, [this](const uint8 *pixel) {
        switch(depth) {
        case 16: return (pixel[1] & 0x80) != 0;
        case 32: return pixel[3] == 255;
        default: return palette[*pixel * 4 + 3] == 255;
        }
    });
}

void Image::compressPalette() {
    if(depth == 8 && forAllPixels(this, [](const uint8 *pixel) { return *pixel < 16; }))
        depth = 4;
}

void Image::unpalettize(bool forceAlpha) {
    if(depth > 8)
        return;
    const int32 newDepth = forceAlpha || hasAlpha() ? 32 : 24;
    changeDepth(this, newDepth, [colors = palette, newDepth](const uint8 *pixel, uint8 *out) {
        const uint8 *color = colors + *pixel * 4;
        memcpy(out, color, 3);
        if(newDepth == 32)
            out[3] = color[3];
    });
}

Image *Image::unpalettized() const {
    Image *copy = create(width, height, depth);
    if(!copy)
        return nullptr;
    copy->stride = stride;
    copy->pixels = pixels; // not its own, so they stay when it gets new ones
    copy->palette = palette;
    copy->unpalettize();
    return copy;
}

void Image::convertTo32() {
    if(depth != 32)
        changeDepth(this, 32, [this](const uint8 *pixel, uint8 *out) { toRGBA(this, pixel, out); });
}

void Image::halve() {
    if(depth == 16)
        convertTo32();
    const int32 right = width > 1 ? bpp : 0, below = height > 1 ? stride : 0;
    width = std::max(width / 2, 1);
    height = std::max(height / 2, 1);
    for(int32 y = 0; y < height; y++) { // in place: what is written was read before
        const uint8 *in = pixels + size_t(y) * 2 * below;
        uint8 *out = pixels + size_t(y) * stride;
        for(int32 x = 0; x < width; x++, in += 2 * right, out += bpp)
            for(int32 i = 0; i < bpp; i++)
                out[i] = uint8((in[i] + in[i + right] + in[i + below] + in[i + right + below] + 2) / 4);
    }
}

// ---------------------------------------------------------------- fewer colours

namespace {

// An octree with alpha as its fourth dimension: each of its eight levels tells colours apart by one more bit. To make
// a palette, the leaves that came first are folded into their parents until few enough are left.
class ColorQuant {
public:
    ~ColorQuant() { destroy(&m_root); }

    void addColor(const uint8 *rgba) {
        Node *node = &m_root;
        for(int32 level = 0; level < 8; level++) {
            Node *&child = node->children[digit(rgba, level)];
            if(!child) {
                child = new Node;
                child->parent = node;
                if(level == 7)
                    addLeaf(child);
            }
            node = child;
        }
        for(int32 i = 0; i < 4; i++)
            node->sums[i] += rgba[i];
        node->count++;
    }

    // Colours that were not used stay as they are.
    void makePalette(int32 numColors, uint8 *palette) {
        while(m_numLeaves > numColors)
            foldIntoParent(recordOf(m_leaves.head.next, &Node::inLeaves)->parent);
        int32 index = 0;
        for(Node *leaf : each(m_leaves, &Node::inLeaves)) {
            for(int32 i = 0; i < 4; i++)
                palette[index * 4 + i] = uint8(leaf->count ? leaf->sums[i] / leaf->count : 0);
            leaf->count = index++;
        }
    }

    // From colours to indices of the palette.
    void matchImage(Image *image, int32 newDepth) const {
        changeDepth(image, newDepth, [this, image](const uint8 *pixel, uint8 *out) {
            uint8 color[4];
            toRGBA(image, pixel, color);
            *out = findColor(color);
        });
    }

private:
    struct Node {
        int64_t sums[4] = {};
        int32 count = 0; // pixels; the index once there is a palette
        Node *parent = nullptr;
        Node *children[16] = {};
        Link inLeaves = {};
    };

    uint8 findColor(const uint8 *rgba) const {
        const Node *node = &m_root;
        for(int32 level = 0; level < 8; level++) {
            const Node *child = node->children[digit(rgba, level)];
            if(!child)
                break;
            node = child;
        }
        return uint8(node->count);
    }

    static int32 digit(const uint8 *rgba, int32 level) {
        const int32 bit = 7 - level;
        return (rgba[0] >> bit & 1) | (rgba[1] >> bit & 1) << 1 | (rgba[2] >> bit & 1) << 2 | (rgba[3] >> bit & 1) << 3;
    }

    void addLeaf(Node *node) {
        m_leaves.append(&node->inLeaves);
        m_numLeaves++;
    }

    // The list is first in, first out, so a level is folded whole before the one above it: all children are leaves.
    void foldIntoParent(Node *parent) {
        for(Node *&child : parent->children) {
            if(!child)
                continue;
            for(int32 i = 0; i < 4; i++)
                parent->sums[i] += child->sums[i];
            parent->count += child->count;
            child->inLeaves.remove();
            m_numLeaves--;
            delete child;
            child = nullptr;
        }
        addLeaf(parent);
    }

    static void destroy(Node *node) {
        for(Node *child : node->children)
            if(child) {
                destroy(child);
                delete child;
            }
    }

    Node m_root;
    LinkList m_leaves = { { &m_leaves.head, &m_leaves.head } };
    int32 m_numLeaves = 0;
};

} // namespace

void Image::palettize(int32 newDepth) {
    if(newDepth != 4 && newDepth != 8)
        return;
    ColorQuant quantiser;
    forAllPixels(this, [&](const uint8 *pixel) {
        uint8 color[4];
        toRGBA(this, pixel, color);
        quantiser.addColor(color);
        return true;
    });
    const size_t paletteSize = size_t(4) << newDepth;
    uint8 *newPalette = static_cast<uint8 *>(RW_MUST_ALLOC(paletteSize, LIFE_OBJECT | ID_IMAGE));
    memset(newPalette, 0, paletteSize);
    quantiser.makePalette(1 << newDepth, newPalette);
    quantiser.matchImage(this, newDepth);
    setPalette(newPalette);
}

// ---------------------------------------------------------------- masks

static int32 paletteLength(const Image *image) { return image->depth <= 8 ? 1 << image->depth : 0; }

void Image::makeMask() {
    if(depth == 16 || depth == 24)
        convertTo32();
    const auto brightest = [](uint8 *color) { color[3] = std::max({ color[0], color[1], color[2] }); };
    for(int32 i = 0; i < paletteLength(this); i++)
        brightest(palette + i * 4);
    if(depth == 32)
        forAllPixels(this, [&](uint8 *pixel) { return brightest(pixel), true; });
}

void Image::applyMask(Image *mask) {
    if(mask->width != width || mask->height != height || mask->depth == 16 || mask->depth == 24)
        return;
    convertTo32();
    for(int32 y = 0; y < height; y++) {
        uint8 *pixel = pixels + size_t(y) * stride;
        const uint8 *masking = mask->pixels + size_t(y) * mask->stride;
        for(int32 x = 0; x < width; x++, pixel += 4, masking += mask->bpp)
            pixel[3] = mask->depth == 32 ? masking[3] : mask->palette[*masking * 4 + 3];
    }
}

void Image::removeMask() {
    for(int32 i = 0; i < paletteLength(this); i++)
        palette[i * 4 + 3] = 255;
    if(depth == 32)
        forAllPixels(this, [](uint8 *pixel) { return pixel[3] = 255, true; });
    if(depth == 16)
        forAllPixels(this, [](uint8 *pixel) { return pixel[1] |= 0x80, true; });
}

Image *Image::extractMask() {
    Image *mask = create(width, height, 8);
    if(!mask)
        return nullptr;
    mask->allocate();
    for(int32 i = 0; i < 256; i++) {
        const uint8 grey[4] = { uint8(i), uint8(i), uint8(i), 255 };
        memcpy(mask->palette + i * 4, grey, 4);
    }
    uint8 *out = mask->pixels;
    forAllPixels(this, [&](const uint8 *pixel) {
        uint8 color[4];
        toRGBA(this, pixel, color);
        *out++ = color[3];
        return true;
    });
    return mask;
}

// ---------------------------------------------------------------- files

void Image::setSearchPath(const char *path) {
    ImageModule *m = module();
    RW_FREE(m->searchPath);
    m->searchPath = nullptr;
    m->numSearchPaths = 0;
    if(!path || !*path)
        return;
    m->searchPath = RW_STRDUP(path, LIFE_ENGINE);
    if(!m->searchPath)
        return;
    m->numSearchPaths = 1;
    for(char *c = m->searchPath; *c; c++)
        if(*c == ';') {
            *c = '\0';
            if(c[1])
                m->numSearchPaths++;
        }
}

void Image::printSearchPath() {
    const ImageModule *m = module();
    const char *prefix = m->searchPath;
    for(int32 i = 0; i < m->numSearchPaths; i++, prefix += strlen(prefix) + 1)
        printf("%s\n", prefix);
}

static char *findFile(const char *prefix, const char *name, const char *mode) {
    const size_t size = strlen(prefix) + strlen(name) + 1;
    char *path = static_cast<char *>(RW_ALLOC(size, LIFE_CALL));
    if(!path)
        return RW_ERROR(MODULE_ENGINE, ERR_ALLOC, uint32(size)), nullptr;
    snprintf(path, size, "%s%s", prefix, name);
    makePath(path);
    void *file = engine->files.fopen(path, mode);
    if(!file) {
        RW_FREE(path);
        return nullptr;
    }
    engine->files.fclose(file);
    return path;
}

char *Image::getFilename(const char *name) {
    const ImageModule *m = module();
    if(m->numSearchPaths == 0)
        return findFile("", name, "rb");
    const char *prefix = m->searchPath;
    for(int32 i = 0; i < m->numSearchPaths; i++, prefix += strlen(prefix) + 1)
        if(char *path = findFile(prefix, name, "r"))
            return path;
    return nullptr;
}

bool Image::registerFileFormat(const char *extension, FileRead read, FileWrite write) {
    ImageModule *m = module();
    if(m->numFormats == MAX_FILE_FORMATS)
        return false;
    char *ownExtension = RW_STRDUP(extension, LIFE_ENGINE);
    if(ownExtension)
        m->formats[m->numFormats++] = { ownExtension, read, write };
    return ownExtension != nullptr;
}

Image *Image::read(const char *name) {
    const ImageModule *m = module();
    for(int32 i = 0; i < m->numFormats; i++) {
        if(!m->formats[i].read)
            continue;
        char file[1024];
        snprintf(file, sizeof(file), "%s.%.19s", name, m->formats[i].extension);
        char *path = getFilename(file);
        if(!path)
            continue;
        Image *image = m->formats[i].read(path);
        RW_FREE(path);
        if(image)
            return image;
    }
    return nullptr;
}

Image *Image::readMasked(const char *name, const char *maskName) {
    Image *image = read(name);
    Image *mask = image && maskName && *maskName ? read(maskName) : nullptr;
    if(!mask)
        return image;
    const int32 oldDepth = image->depth;
    mask->makeMask();
    image->applyMask(mask);
    mask->destroy();
    if(oldDepth <= 8 && image->depth != oldDepth)
        image->palettize(oldDepth);
    return image;
}

} // namespace rw
