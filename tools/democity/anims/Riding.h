#pragma once

#include "base/Vector.h"

#include <string_view>

namespace democity {

// How one sits on a bike, seen from the rider's place on the road. Bikes are built to it, and the motions of their
// riders begin with it.
struct Riding {
    const char *motions; // the file that holds them
    float seat;          // m over the road
    float lean;          // degrees that the rider leans forward
    Vec3 bar, peg;       // the right hand and the right foot
};

inline constexpr Riding ridings[] = {
    { "bikes", 0.78f, 26, { 0.30f, 0.54f, 0.98f }, { 0.19f, -0.08f, 0.36f } }, // sports bikes
    { "bikev", 0.74f, 4, { 0.28f, 0.50f, 1.02f }, { 0.10f, 0.36f, 0.32f } },   // scooters: the feet on a board in front
    { "bikeh", 0.66f, -8, { 0.34f, 0.56f, 1.10f }, { 0.24f, 0.62f, 0.30f } },  // cruisers: hands and feet far in front
    { "biked", 0.88f, 12, { 0.36f, 0.46f, 1.16f }, { 0.20f, 0.02f, 0.38f } },  // dirt bikes: tall, elbows out
};

// Null for files that are not about bikes.
inline const Riding *FindRiding(std::string_view motions) {
    for(const Riding &riding : ridings)
        if(motions == riding.motions)
            return &riding;
    return nullptr;
}

} // namespace democity
