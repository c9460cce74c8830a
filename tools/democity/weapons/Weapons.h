#pragma once
#include "formats/DataFolder.h"

namespace democity {

// What people hold, throw and find: models, definitions, and how every weapon works.
void AddWeapons(DataFolder &data);

} // namespace democity
