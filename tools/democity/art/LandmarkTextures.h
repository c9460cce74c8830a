#pragma once

#include "formats/Textures.h"

#include <string>
#include <vector>

namespace democity {

struct NamedDictionary {
    std::string name;
    std::vector<Texture> textures;
};

constexpr float ROPE_SHARE = 0.14f; // of the picture's width; the rest is see-through
std::vector<Texture> MakeRopes();   // also of the dictionary "far"

// Dictionaries of the buildings that stand only once, three textures at most for each.
std::vector<NamedDictionary> MakeLandmarkDictionaries();

} // namespace democity
