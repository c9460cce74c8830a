#pragma once

#include "formats/DataFolder.h"

namespace democity {

// What one hears, made by rule.
void AddSounds(DataFolder &data);

} // namespace democity
