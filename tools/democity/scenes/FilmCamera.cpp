/*
 * Writes the camera's way through a scene as text: four curves one after another, for the field of
 * view, the roll, the place and the point looked at. WriteCurve runs over the shots once for each
 * curve and takes the values it needs from a view through the function it is given. Times must
 * rise within a shot.
 */
#include "scenes/FilmCamera.h"
#include "base/Format.h"
#include "base/Problem.h"

namespace democity {

// Two keys that are nearer to each other than the game can show are a cut.
static constexpr float CUT = 0.05f; // seconds

// Each value as a list of its parts.
template <typename Part>
static std::string WriteCurve(const std::vector<Shot> &shots, Part part) {
    // The number of keys stands before them, so the text is gathered first and the count put in
    // front at the end.
    std::string text;
    int count = 0;
    for(size_t s = 0; s < shots.size(); s++) {
        const Shot &shot = shots[s];
        Require(shot.size() >= 2, "a shot lasts from one view to another");
        // A later shot starts 0.05 s late: if one ends at 6.5, the next begins at 6.55, and the
        // two keys make a cut.
        const auto timeOf = [&](size_t i) { return shot[i].time + (s > 0 && i == 0 ? CUT : 0.0f); };
        for(size_t i = 0; i < shot.size(); i++, count++) {
            const size_t last = i ? i - 1 : i, next = i + 1 < shot.size() ? i + 1 : i;
            const std::vector<float> here = part(shot[i]), a = part(shot[last]), b = part(shot[next]);
            const bool isEnd = last == i || next == i; // it begins and ends at rest
            const float span = timeOf(next) - timeOf(last);
            const auto write = [&](float value) { text += Format(",%.3f", double(value)); };
            write(timeOf(i));
            for(float v : here)
                write(v);
            // Two handles follow the values, a third of the way to each neighbour along the slope
            // between both neighbours. With values 0, 30, 90 at 0, 3, 6 s the slope is 15, so the
            // middle key gets 15 and 45.
            for(float length : { (timeOf(last) - timeOf(i)) / 3, (timeOf(next) - timeOf(i)) / 3 })
                for(size_t k = 0; k < here.size(); k++)
                    write(here[k] + (isEnd ? 0.0f : (b[k] - a[k]) / span * length));
        }
    }
    return std::to_string(count) + text + ";\n";
}

std::string WriteCameraPath(const std::vector<Shot> &shots) {
    const auto point = [](Vec3 v) { return std::vector<float>{ v.x, v.y, v.z }; };
    return WriteCurve(shots, [](const View &v) { return std::vector<float>{ v.fov }; }) +
           WriteCurve(shots, [](const View &) { return std::vector<float>{ 0 }; }) + // it never rolls
           WriteCurve(shots, [&](const View &v) { return point(v.from); }) +
           WriteCurve(shots, [&](const View &v) { return point(v.at); });
}

} // namespace democity
