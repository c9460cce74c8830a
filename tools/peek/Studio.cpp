#include "Studio.h"

#include "metal/mtl.h"
#include "rw/MemoryMgr.h"
#include "rw/NodeName.h"
#include "rw/RwHelper.h"
#include "rw/TexRead.h"

#include <cstring>

void AttachGamePlugins() {
    RpWorldPluginAttach();
    RpSkinPluginAttach();
    RpHAnimPluginAttach();
    NodeNamePluginAttach();
    RpMatFXPluginAttach();
}

Studio::Studio(int width, int height) : m_width(width), m_height(height) {
    RwEngineInit(&memFuncs, 0, 0);
    AttachGamePlugins();
    RwEngineOpenParams params = { &m_window, width, height, "peek" };
    RwEngineOpen(&params);
    RwEngineStart();

    m_stage.emplace(width, height);
    rw::Charset::open();
    const RwRGBA black = { 0, 0, 0, 255 };
    m_letters = rw::Charset::create(&black, &CStage::BACKGROUND);
}

Studio::~Studio() {
    m_letters->destroy();
    rw::Charset::close();
    m_stage.reset();
    RwEngineStop();
    RwEngineClose();
    RwEngineTerm();
}

void Studio::Take(const RwV3d &eye, const RwV3d &target, const std::string &label, const std::function<void()> &draw,
                  Picture &sheet, int left, int top) {
    const auto drawWithLabel = [&] {
        draw();
        DefinedState();
        m_letters->print(label.c_str(), 2, 2, false);
    };
    int32_t width, height;
    const uint8_t *pixels = m_stage->Take(eye, target, drawWithLabel, &width, &height);
    for(int y = 0; y < std::min(height, m_height); y++)
        for(int x = 0; x < std::min(width, m_width); x++) {
            uint8_t *out = &sheet.rgba[(size_t(top + y) * sheet.width + size_t(left + x)) * 4];
            memcpy(out, pixels + (size_t(y) * size_t(width) + size_t(x)) * 3, 3);
            out[3] = 255;
        }
}

// ---------------------------------------------------------------- files

std::vector<uint8_t> GameData::Load(const std::string &name) const {
    const bool isLoose = name.find('/') != std::string::npos;
    PeekFile file;
    return ReadFile(m_folder + (isLoose ? "/" : "/models/qor3.img/") + name, file) ? file.bytes
                                                                                   : std::vector<uint8_t>();
}

// The stream stands behind the header of the chunk, if there is one.
static bool Find(rw::StreamMemory &stream, std::vector<uint8_t> &bytes, const std::string &name, uint32_t chunk) {
    stream.open(bytes.data(), bytes.size());
    stream.setName(name.c_str());
    return !bytes.empty() && RwStreamFindChunk(&stream, chunk, nullptr, nullptr);
}

TexturedModel::TexturedModel(const GameData &data, const std::string &model, const std::string &textures) {
    std::vector<uint8_t> bytes = data.Load(textures);
    rw::StreamMemory stream;
    if(Find(stream, bytes, textures, rw::ID_TEXDICTIONARY))
        m_textures = RwTexDictionaryQorStreamRead(&stream);
    RwTexDictionarySetCurrent(m_textures);
    bytes = data.Load(model);
    rw::StreamMemory modelStream;
    if(Find(modelStream, bytes, model, rw::ID_CLUMP))
        clump = RpClumpStreamRead(&modelStream);
    RwTexDictionarySetCurrent(nullptr);
}

TexturedModel::~TexturedModel() {
    if(clump)
        RpClumpDestroy(clump);
    if(m_textures)
        RwTexDictionaryDestroy(m_textures);
}
