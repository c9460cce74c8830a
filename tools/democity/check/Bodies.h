#pragma once
#include "base/Rotation.h"
#include "check/Readers.h"

// People as the game poses them: a model's bones and skin, moved by the files of motions.
namespace democity {

struct ReadTrack {
    std::vector<float> times;
    std::vector<Quat> turns;
    std::vector<Vec3> moves; // only of the root
};

struct ReadMotion {
    float length = 0;
    std::map<std::string, ReadTrack> tracks; // by the bone's name, in small letters
    Vec3 end;                                // where the root has gone
};

using ReadMotions = std::map<std::string, ReadMotion>; // by name, in small letters

ReadMotions ReadMotionFile(const Bytes &data, const std::string &where);

// Later motions move their own bones only.
struct Playing {
    const ReadMotion *motion;
    float time;
};
// Each frame of the person, against the model's origin.
std::vector<Matrix> PoseFrames(const ReadModel &person, const std::vector<Playing> &motions);
// The skin's vertices in the same space.
std::vector<Vec3> PoseSkin(const ReadModel &person, const std::vector<Matrix> &frames);

int FindFrame(const ReadModel &model, const std::string &name); // -1: none, whatever the letter case

} // namespace democity
