// sounds: what one hears, made by rule.
#pragma once

#include "formats/DataFolder.h"

namespace democity {

void AddSounds(DataFolder &data);

} // namespace democity
