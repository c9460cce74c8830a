#pragma once

#include "formats/Bytes.h"

#include <string>
#include <vector>

// Collision files: one record for each model, found again by the model's name.
namespace democity {

// What a thing is made of decides grip, footsteps and sparks. The numbers are the game's.
enum Surface : uint8_t {
    SURFACE_DEFAULT = 0,
    SURFACE_TARMAC = 1,
    SURFACE_GRASS = 2,
    SURFACE_GRAVEL = 3,
    SURFACE_PAVEMENT = 5,
    SURFACE_CAR = 6,
    SURFACE_GLASS = 7, // see-through
    SURFACE_CAR_GLASS = 8,
    SURFACE_GARAGE_DOOR = 9,
    SURFACE_METAL = 11,
    SURFACE_PED = 17,
    SURFACE_SAND = 18,
    SURFACE_WATER = 19,
    SURFACE_WOOD = 20,
    SURFACE_TYRE = 23,
    SURFACE_STEEP = 26 // nobody walks up here
};

struct CollisionSphere {
    float radius;
    Vec3 centre;
    uint8_t surface = SURFACE_DEFAULT;
    uint8_t piece = 0; // part of a vehicle or body
};

struct CollisionBox {
    Vec3 low, high;
    uint8_t surface = SURFACE_DEFAULT;
    uint8_t piece = 0;
};

struct CollisionFace {
    int a, b, c; // counter-clockwise seen from outside, as in a model
    uint8_t surface = SURFACE_DEFAULT;
};

struct Collision {
    std::vector<CollisionSphere> spheres;
    std::vector<CollisionBox> boxes;
    std::vector<Vec3> vertices;
    std::vector<CollisionFace> faces;
    // Grown to hold what the record contains; set it to cover more, or for a record without volumes.
    Vec3 low{ 1e9f, 1e9f, 1e9f }, high{ -1e9f, -1e9f, -1e9f };

    void Include(Vec3 p);
    bool IsEmpty() const { return spheres.empty() && boxes.empty() && faces.empty(); }
};

// Several records one after the other make a file.
Bytes WriteCollision(const std::string &modelName, Collision collision);

} // namespace democity
