#pragma once

#include "art/Mesh.h"

#include <string>
#include <vector>

namespace democity {

// A light, or a place where people sit or wait, that belongs to a model.
struct ModelEffect {
    enum Kind {
        LAMP,  // glows at night and lights the ground
        POINT, // only marks a place: the lenses of traffic lights
        SEAT,
        BUS_STOP,
        CASH_MACHINE,
        STALL,   // people queue before it
        SHELTER, // from the rain
        SPLASH   // where water falls into water
    };
    Kind kind;
    Vec3 pos;
    Rgba colour{};
    float size = 1;     // of the glow
    float reach = 10;   // m, of the light
    int distance = 150; // m, from where one sees the glow
    int pool = 110;     // brightness of its light on the ground below, up to 255
    bool isAlwaysOn = false;
};

// How a thing moves when it is hit; things without this never do.
struct Physics {
    float mass = 0, turnMass = 0;
    float uproot = 50;    // how hard it must be hit to come loose
    float damage = 1;     // how easily it breaks
    int damageEffect = 0; // 0: never; 1: shows its damaged shape; 20: falls apart
    bool cameraAvoids = false;
    float balance = 0.45f; // where the middle of its mass lies, as a share of its height
};

// Stands for ever, but is a thing and no building: the camera looks past it.
inline const Physics FIXED{ 99999, 99999, 0, 1, 0, false, 0 };

struct FurnitureModel {
    std::string name, dictionary;
    float drawDistance;
    std::vector<Mesh> shapes; // whole, and damaged
    Solid solid;
    Physics physics;
    std::vector<ModelEffect> effects;
    int flags = 0;  // ModelFlag
    Mesh coarser{}; // as in Piece
};

constexpr float QUAY_CHAIN = 11;      // m, from bollard to bollard
constexpr float MONUMENT_BASE = 1.6f; // m high

FurnitureModel MakeCraneTop(const char *name, const char *dictionary);
std::vector<FurnitureModel> MakeTallShipUnderSail();

// Everything that stands in more than one place, by name.
std::vector<FurnitureModel> MakeFurniture();

} // namespace democity
