#pragma once

#include "formats/DataFolder.h"

namespace democity {

// Pictures for loading and for the end: the finished city itself, in the evening. After DataFolder::Finish().
void AddSplashScreens(DataFolder &data);

} // namespace democity
