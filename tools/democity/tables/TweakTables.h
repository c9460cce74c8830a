#pragma once

#include "formats/DataFolder.h"

namespace democity {

// How strongly things shine at each hour and in each weather: three tables in the folder "neo".
void AddTweakTables(DataFolder &data);

} // namespace democity
