#pragma once
#include "anims/AnimFile.h"
#include "anims/Poses.h"
#include <functional>

// What somebody does through a cutscene, told in order. Places are those of the stage; headings are degrees, 0 looks
// along y and more turns left.
namespace democity {

using GroundOf = std::function<float(Vec2)>; // its height under a place of the stage

class Role {
public:
    Role(GroundOf ground, Vec2 place, float heading);

    Role &Walk(Vec2 to, float speed = 1.45f); // turns there first, and then stands
    Role &Turn(float heading);
    Role &TurnTo(Vec2 point);
    Role &Do(float seconds, const Posed &pose); // a pose of somebody who stands at 0 and looks along y
    Role &Hold(float seconds);                  // breathes
    Role &Until(float time) { return Hold(time - Now()); }
    // From now on these stay as they are, whatever the legs do: a hand that carries something.
    Role &Carry(const Arm *left, const Arm *right);

    float Now() const { return m_motion.keys.back().time; }
    const Motion &Get() const { return m_motion; }
    // A hand of his at a time, on the stage.
    Matrix HandAt(float time, bool isRight) const;

private:
    void Add(float after, Posed local);

    GroundOf m_ground;
    Motion m_motion;
    Vec2 m_place;
    float m_heading;
    Posed m_pose = STAND;
    const Arm *m_left = nullptr, *m_right = nullptr;
};

} // namespace democity
