#pragma once
#include "anims/Motion.h"
#include "formats/Bytes.h"
#include <string>
#include <utility>

// How motions lie in a file.
namespace democity {

struct TrackKey {
    float time;
    Quat turn;
    Vec3 move;
};

Bytes MakeAnimation(const Motion &motion);                                       // of a person
Bytes MakeAnimation(const std::string &part, const std::vector<TrackKey> &keys); // of a thing, by the name of its frame
Bytes WriteAnimFile(const std::string &block, const std::vector<std::pair<std::string, Bytes>> &animations);

} // namespace democity
