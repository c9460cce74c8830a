/*
 * Finds textures by dictionary and name, and keeps what it has read, so that the pointers it gives
 * out last as long as the store.
 */
#include "view/TextureStore.h"

namespace democity {

const ReadTexture *TextureStore::Find(const std::string &dictionary, const std::string &name) {
    // The entry is made before reading. A dictionary that does not exist stays empty and is not
    // looked for again.
    const auto [found, isNew] = m_dictionaries.try_emplace(dictionary);
    if(isNew) {
        const auto file = m_folder.archive.find(dictionary + ".txd");
        const Bytes *data =
            file != m_folder.archive.end() ? &file->second : m_folder.Find("models/" + dictionary + ".txd");
        if(data)
            for(ReadTexture &texture : ReadTextureFile(*data, dictionary + ".txd"))
                found->second.emplace(texture.name, std::move(texture));
    }
    const auto texture = found->second.find(name);
    return texture == found->second.end() ? nullptr : &texture->second;
}

} // namespace democity
