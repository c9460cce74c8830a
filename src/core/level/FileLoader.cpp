// Textures that stay in memory.

#include "core/level/FileLoader.h"

#include "core/debug/Debug.h"
#include "fakerw/Rw.h"
#include "rw/TexRead.h"

char CFileLoader::ms_line[CDataFile::LINE_SIZE];

RwTexDictionary *CFileLoader::LoadTexDictionary(const char *path) {
    kx7_debug("[DBG]: Loading texture dictionary file %s\n", path);
    RwTexDictionary *dictionary = nullptr;
    if(RwStream *stream = RwStreamOpen(rwSTREAMFILENAME, rwSTREAMREAD, path)) {
        if(RwStreamFindChunk(stream, rw::ID_TEXDICTIONARY, nullptr, nullptr))
            dictionary = RwTexDictionaryQorStreamRead(stream);
        RwStreamClose(stream, nullptr);
    }
    return dictionary ? dictionary : RwTexDictionaryCreate();
}

namespace {
struct TextureMove {
    RwTexDictionary *to, *outdated;
};
} // namespace

static RwTexture *MoveTexturesCB(RwTexture *texture, void *data) {
    const TextureMove &move = *static_cast<TextureMove *>(data);
    if(RwTexture *old = RwTexDictionaryFindNamedTexture(move.to, texture->name))
        RwTexDictionaryAddTexture(move.outdated, old);
    return RwTexDictionaryAddTexture(move.to, texture);
}

// Each game reads the same files again: what the last one left goes.
void CFileLoader::AddTexDictionaries(RwTexDictionary *destination, RwTexDictionary *source) {
    TextureMove move = { destination, RwTexDictionaryCreate() };
    RwTexDictionaryForAllTextures(source, MoveTexturesCB, &move);
    RwTexDictionaryDestroy(move.outdated);
}

// ---------------------------------------------------------------- level lists

// What there is after a list, the lists before it included.
