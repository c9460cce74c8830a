#pragma once

#include "window/Window.h"
#include <vector>

namespace platform {

// The list to show: each size and rate once, the smallest first.
std::vector<VideoMode> tidyModes(const std::vector<VideoMode> &all);

} // namespace platform
