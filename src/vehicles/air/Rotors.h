#pragma once

namespace rw {
struct Frame;
}

// The rotors of helicopters that fly by themselves. Radians.
void PoseRotors(rw::Frame *top, rw::Frame *back, float angle);
float SpinRotors(float angle); // where they are a frame later
