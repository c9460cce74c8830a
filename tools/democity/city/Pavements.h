#pragma once

#include "city/Town.h"
#include "formats/DataFolder.h"

namespace democity {

// Ways of people along all streets, and from there over quays, squares and parks.
void WritePavements(const Town &town, DataFolder &data);

} // namespace democity
