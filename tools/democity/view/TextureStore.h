#pragma once

#include "check/Readers.h"

namespace democity {

// The folder's textures, each dictionary read when it is first asked for.
class TextureStore {
public:
    explicit TextureStore(const ReadFolder &folder) : m_folder(folder) {}

    const ReadTexture *Find(const std::string &dictionary, const std::string &name); // null: there is none

private:
    const ReadFolder &m_folder;
    std::map<std::string, std::map<std::string, ReadTexture>> m_dictionaries;
};

} // namespace democity
