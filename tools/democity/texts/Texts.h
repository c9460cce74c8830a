#pragma once

#include "formats/DataFolder.h"

namespace democity {

// What the player reads, in English and in French.
void AddTexts(DataFolder &data);

} // namespace democity
