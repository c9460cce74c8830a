#pragma once

#include <string>

namespace democity {

// The colours of the sky, the light and the sea for each hour of each weather.
std::string WriteTimeCycle();

} // namespace democity
