#pragma once

#include "formats/Bytes.h"

#include <array>
#include <string>

// A model file: a tree of named frames, and atomics that show a geometry at a frame.
namespace democity {

// What a plugin stores with a frame, material, geometry or atomic: bones, skins, effects.
// The writer copies it as it is into that object's extension.
struct PluginChunk {
    uint32_t type;
    Bytes data;
};

struct ModelFrame {
    std::string name; // at most 23 letters; an empty name writes none
    int parent = -1;  // an earlier frame; only the first frame has none
    Matrix local;     // relative to the parent
    std::vector<PluginChunk> plugins;
};

struct ModelMaterial {
    std::string texture; // name in the model's dictionary; empty: plain colour
    Rgba colour;
    float ambient = 1, specular = 0, diffuse = 1;
    std::vector<PluginChunk> plugins;
};

struct ModelTriangle {
    std::array<uint16_t, 3> v; // counter-clockwise seen from its front
    uint16_t material = 0;
};

struct ModelGeometry {
    std::vector<Vec3> positions;
    std::vector<Vec3> normals;  // empty: not lit by the sun
    std::vector<Vec2> uvs;      // one for each position, or none
    std::vector<Vec2> lightUvs; // the same for the second texture
    std::vector<Rgba> colours;  // baked light, one for each position, or none
    std::vector<ModelTriangle> triangles;
    std::vector<ModelMaterial> materials;
    bool usesMaterialColour = true;
    std::vector<PluginChunk> plugins;
};

struct ModelAtomic {
    int frame = 0, geometry = 0;
    std::vector<PluginChunk> plugins;
};

struct Model {
    std::vector<ModelFrame> frames;
    std::vector<ModelGeometry> geometries;
    std::vector<ModelAtomic> atomics;

    // Most models are one geometry at one frame. Returns the frame's number.
    int Add(const std::string &frameName, ModelGeometry geometry, int parentFrame = -1, const Matrix &local = {});
};

Bytes WriteModel(const Model &model);

// For a material whose geometry has a second set of texture coordinates.
PluginChunk SecondTexture(const std::string &name);
// A surface that mirrors a picture of its surroundings: the further up it faces, the higher in the picture.
PluginChunk Reflection(const std::string &texture, float strength);

} // namespace democity
