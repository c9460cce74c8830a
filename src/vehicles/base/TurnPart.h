#pragma once

namespace rw {
struct Frame;
}

// Turns a part of a vehicle's model about its own origin, by radians. Null does nothing.
void TurnPart(rw::Frame *part, float x, float y, float z);
