#pragma once
#include "city/Town.h"
#include "formats/DataFolder.h"

namespace democity {

// The archive of the cutscenes, and the things that only they need. Their people are in `people`.
void AddCutscenes(const Town &town, DataFolder &data);

} // namespace democity
