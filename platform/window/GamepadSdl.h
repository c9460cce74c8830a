/*
 * Takes arriving joysticks by device index and departing ones by instance id.
 */
#pragma once

#include <cstdint>

namespace platform {

void gamepadAdded(int deviceIndex);
void gamepadRemoved(int32_t instance);

} // namespace platform
