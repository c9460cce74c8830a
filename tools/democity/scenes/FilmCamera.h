#pragma once
#include "base/Vector.h"
#include <string>
#include <vector>

// How the camera sees a cutscene: shots, with a cut between one and the next. Inside a shot it glides from view to
// view.
namespace democity {

struct View {
    float time; // seconds of the scene
    Vec3 from, at;
    float fov = 60; // degrees, as wide as the picture
};
using Shot = std::vector<View>;

std::string WriteCameraPath(const std::vector<Shot> &shots);

} // namespace democity
