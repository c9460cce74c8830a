#pragma once

#include "check/Readers.h"

#include <memory>

// A small software renderer that shows the written files as the game should: baked light plus the hour's ambient
// light, fog, sky, sea, far versions and lit windows. It is how the city was judged before there was a game.
namespace democity {

struct Camera {
    Vec3 pos;
    float heading = 0; // degrees; 0 looks north, 90 west
    float pitch = 0;   // degrees; below 0 looks down
    float fieldOfView = 70;
    int width = 1280, height = 720;
    float hour = 12;
    // From straight above, without perspective: the width of the picture in metres; 0 for a normal view.
    float mapWidth = 0;
};

struct ViewCounts {
    int models = 0, meshes = 0; // a mesh is one draw
    size_t triangles = 0;
};

class Renderer {
public:
    explicit Renderer(const ReadFolder &folder);
    ~Renderer();

    Image Draw(const Camera &camera, ViewCounts *counts = nullptr);
    // The first solid surface under a point, for cameras that stand on the ground.
    float GroundUnder(float x, float y, float from) const;

private:
    struct Data;
    std::unique_ptr<Data> m_data;
};

} // namespace democity
