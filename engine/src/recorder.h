#pragma once

// A device without a picture, for tests and tools: it remembers render states and writes every call to a log.
//     Engine::backend = &recorder::backend;       // before Engine::init()
//     clump->render();
//     EXPECT_EQ(recorder::takeLog(), "atomic: 3 vertices, 1 triangle\n");

#include "rwengine.h"

#include <string>

namespace rw {
namespace recorder {

extern const Backend backend;
std::string takeLog(); // the calls since the last time, a line each

} // namespace recorder
} // namespace rw
