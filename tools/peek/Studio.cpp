#include "Studio.h"

#include "metal/mtl.h"
#include "rw/MemoryMgr.h"
#include "rw/NodeName.h"
#include "rw/RwHelper.h"
#include "rw/TexRead.h"
#include "skel/CrossPlatform.h"

#include <cstring>
#include <fstream>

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

static std::vector<uint8_t> ReadRange(const std::string &path, uint32_t offset, uint32_t size) {
    char *onDisk = casepath(path.c_str(), true);
    std::ifstream file(onDisk ? onDisk : path.c_str(), std::ios::binary);
    free(onDisk);
    if(size == 0) {
        file.seekg(0, std::ios::end);
        size = file ? uint32_t(file.tellg()) : 0;
    }
    std::vector<uint8_t> bytes(size);
    file.seekg(offset);
    file.read(reinterpret_cast<char *>(bytes.data()), size);
    return file ? bytes : std::vector<uint8_t>();
}

static std::string Lower(std::string name) {
    for(char &c : name)
        c = char(tolower(static_cast<unsigned char>(c)));
    return name;
}

GameData::GameData(const std::string &pathOfAFile) {
    std::vector<uint8_t> directory;
    for(m_folder = pathOfAFile; directory.empty();) {
        const size_t slash = m_folder.rfind('/');
        if(m_folder == ".")
            return;
        m_folder = slash == std::string::npos ? "." : m_folder.substr(0, slash);
        directory = ReadRange(m_folder + "/models/qor3.dir", 0, 0);
    }
    for(size_t at = 0; at + 32 <= directory.size(); at += 32) {
        uint32_t sectors[2];
        char name[25] = {};
        memcpy(sectors, &directory[at], sizeof(sectors));
        memcpy(name, &directory[at + 8], 24);
        m_archive[Lower(name)] = { sectors[0] * 2048, sectors[1] * 2048 };
    }
}

std::vector<uint8_t> GameData::Load(const std::string &name) const {
    if(name.find('/') != std::string::npos)
        return ReadRange(m_folder + "/" + name, 0, 0);
    const auto entry = m_archive.find(Lower(name));
    return entry == m_archive.end()
               ? std::vector<uint8_t>()
               : ReadRange(m_folder + "/models/qor3.img", entry->second.offset, entry->second.size);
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
