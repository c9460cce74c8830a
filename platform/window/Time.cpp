/*
 * Reads the steady clock in seconds; its starting point is arbitrary, so only differences mean
 * anything.
 */
#include "window/Window.h"
#include <chrono>

namespace platform {

double time() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

} // namespace platform
