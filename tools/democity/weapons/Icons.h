#pragma once

#include "formats/Model.h"
#include "formats/Textures.h"

namespace democity {

// What stands beside the ammunition on the screen: the weapon itself, seen from its side.
Texture MakeIcon(const std::string &name, const ModelGeometry &weapon, const Image &skin);

} // namespace democity
