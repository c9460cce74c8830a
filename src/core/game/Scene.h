#pragma once

namespace rw {
struct Camera;
struct World;
} // namespace rw

// What is drawn and from where. Made when the engine has started, and there until it stops.
struct GlobalScene {
    rw::World *world;
    rw::Camera *camera;
};
inline GlobalScene Scene;
