#include "Peek.h"

#include "d3d/d3d.h"
#include "recorder.h"
#include "rw.h"

#include <algorithm>
#include <cstring>

using namespace rw;

namespace {

// The file's textures in the platform's own pixels, before a device changes them.
class LoadedTextures {
public:
    explicit LoadedTextures(const PeekFile &file) : m_bytes(file.bytes) {
        Engine::backend = &recorder::backend;
        Engine::init();
        registerAnisotropyPlugin();
        Engine::open(nullptr);
        Engine::start();
        m_stream.open(m_bytes.data(), m_bytes.size());
        m_stream.setName(file.path.c_str());
        if(!findChunk(&m_stream, ID_TEXDICTIONARY, nullptr, nullptr))
            fprintf(stderr, "%s: there is no texture dictionary\n", file.path.c_str());
        else if(TexDictionary *read = TexDictionary::streamRead(&m_stream)) {
            isRead = true;
            for(Texture *texture : each(read->textures, &Texture::inDict))
                textures.push_back(texture);
        }
    }
    ~LoadedTextures() { // the dictionary goes with the engine
        Engine::stop();
        Engine::close();
        Engine::term();
    }

    bool isRead = false;
    std::vector<Texture *> textures;

private:
    std::vector<uint8_t> m_bytes;
    StreamMemory m_stream;
};

// ---------------------------------------------------------------- facts

const char *FormatName(const Raster *raster) {
    if(raster->format & Raster::PAL4)
        return "16 colours";
    if(raster->format & Raster::PAL8)
        return "256 colours";
    static const char *const names[16] = { "default", "1555",     "565",      "4444",     "luminance", "8888",
                                           "888",     "depth 16", "depth 24", "depth 32", "555" };
    const char *name = names[(raster->format & Raster::PIXELFORMAT_MASK) >> 8];
    return name ? name : "unknown";
}

bool Print(const PeekFile &file, const Facts &facts) {
    const LoadedTextures loaded(file);
    bool isSound = loaded.isRead;
    for(size_t i = 0; i < loaded.textures.size(); i++) {
        const Texture *texture = loaded.textures[i];
        const Facts at = facts.At("textures", i);
        at.Say("name", texture->name);
        if(texture->mask[0])
            at.Say("mask", texture->mask);
        at.Say("filter", int(texture->getFilter()));
        at.Say("addressing", { float(texture->getAddressU()), float(texture->getAddressV()) });
        Raster *raster = texture->raster;
        isSound &= raster != nullptr;
        if(!raster)
            continue;
        at.Say("size", { float(raster->width), float(raster->height) });
        at.Say("levels", raster->getNumLevels());
        at.Say("format", FormatName(raster));
        if(const int compression = d3d::getDXTType(raster))
            at.Say("compression", "DXT" + std::to_string(compression));
    }
    return isSound;
}

// ---------------------------------------------------------------- pictures

bool ToPicture(const Texture *texture, Picture &picture) {
    Image *image = texture->raster ? texture->raster->toImage() : nullptr;
    if(!image)
        return false;
    image->convertTo32();
    picture.width = image->width;
    picture.height = image->height;
    for(int32 y = 0; y < image->height; y++) {
        const uint8 *row = image->pixels + size_t(y) * image->stride;
        picture.rgba.insert(picture.rgba.end(), row, row + image->width * 4);
    }
    image->destroy();
    return true;
}

bool Extract(const PeekFile &file, const TakePicture &take) {
    const LoadedTextures loaded(file);
    bool isSound = loaded.isRead;
    for(const Texture *texture : loaded.textures) {
        Picture picture;
        const bool isUsable = ToPicture(texture, picture);
        if(isUsable)
            take(texture->name, picture);
        isSound &= isUsable;
    }
    return isSound;
}

const uint32_t SHEET_WIDTH = 1280;
const uint32_t GAP = 8;

// A checked ground shows through where the texture does.
void Paste(const Picture &from, Picture &to, uint32_t left, uint32_t top) {
    for(uint32_t y = 0; y < from.height; y++)
        for(uint32_t x = 0; x < from.width; x++) {
            const uint8_t *in = &from.rgba[(size_t(y) * from.width + x) * 4];
            uint8_t *out = &to.rgba[(size_t(top + y) * to.width + left + x) * 4];
            const int ground = (x / 8 + y / 8) % 2 ? 150 : 105;
            for(int i = 0; i < 3; i++)
                out[i] = uint8_t((in[i] * in[3] + ground * (255 - in[3])) / 255);
        }
}

// All of them at their own size, in rows.
bool Draw(const PeekFile &file, Picture &sheet) {
    struct Place {
        Picture picture;
        uint32_t left, top;
    };
    std::vector<Place> places;
    uint32_t left = GAP, top = GAP, bottom = GAP;
    const LoadedTextures loaded(file);
    for(const Texture *texture : loaded.textures) {
        Place place;
        if(!ToPicture(texture, place.picture))
            continue;
        if(left + place.picture.width + GAP > SHEET_WIDTH && left > GAP) {
            left = GAP;
            top = bottom;
        }
        place.left = left;
        place.top = top;
        left += place.picture.width + GAP;
        bottom = std::max(bottom, top + place.picture.height + GAP);
        sheet.width = std::max(sheet.width, left);
        places.push_back(std::move(place));
    }
    sheet.height = bottom;
    sheet.rgba.resize(size_t(sheet.width) * sheet.height * 4);
    for(size_t i = 0; i < sheet.rgba.size(); i += 4)
        memcpy(&sheet.rgba[i], "\x20\x22\x28\xFF", 4);
    for(const Place &place : places)
        Paste(place.picture, sheet, place.left, place.top);
    return !places.empty();
}

bool Recognise(const PeekFile &file) {
    uint32_t type = 0;
    if(file.bytes.size() >= 12)
        memcpy(&type, file.bytes.data(), sizeof(type));
    return type == ID_TEXDICTIONARY;
}

const RegisterPeekFormat textures({ "textures", { ".txd" }, Print, Recognise, Draw, nullptr, Extract });

} // namespace
