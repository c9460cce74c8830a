#pragma once

class CVector;
namespace rw {
struct Frame;
}

// What helicopters and planes share that fly by themselves.

void AddAircraftDebris(const CVector &place); // the pieces that fly off when one bursts

// Rotors and propellers. Radians.
void PoseRotors(rw::Frame *top, rw::Frame *back, float angle);
float SpinRotors(float angle); // where they are a frame later
