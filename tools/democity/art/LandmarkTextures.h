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

// What keeps its own pictures in the far versions, since one sees through it: rigging, hangers, girders.
std::vector<Texture> MakeThinThings();

// Dictionaries of the buildings that stand only once, or differ from all others.
std::vector<NamedDictionary> MakeLandmarkDictionaries();

} // namespace democity
