#pragma once

#include "formats/Textures.h"

namespace democity {

// Dictionary "deed", shown by the mission script: what Ned Tallow got by post for his $9,000. It says so little that it
// needs no translation.
std::vector<Texture> MakeDeed();

} // namespace democity
