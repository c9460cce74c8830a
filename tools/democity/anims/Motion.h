#pragma once
#include "people/Skeleton.h"
#include <vector>

// A motion is a few poses in time. What lies between them is smooth and never overshoots, so that a foot that stands
// in two poses stands in between as well.
namespace democity {

// Which bones a motion moves. What it leaves out goes on with whatever else the person does.
enum BoneMask : uint32_t {
    BONES_ALL = (1u << NUM_BONES) - 1,
    BONES_RIGHT_ARM = 0xFu << BONE_R_UPPERARM,
    BONES_LEFT_ARM = 0xFu << BONE_L_UPPERARM,
    BONES_ARMS = BONES_LEFT_ARM | BONES_RIGHT_ARM,
    BONES_HEAD = 1u << BONE_NECK | 1u << BONE_HEAD,
    BONES_TRUNK = 1u << BONE_SPINE | 1u << BONE_CHEST,
    BONES_UPPER = BONES_ARMS | BONES_HEAD | BONES_TRUNK | 1u << BONE_L_CLAVICLE | 1u << BONE_R_CLAVICLE,
};

struct Key {
    float time;
    Pose pose;
};

struct Motion {
    std::vector<Key> keys; // the first at 0
    uint32_t bones = BONES_ALL;
    bool repeats = false; // the last pose is the first one again, further along the way

    float Length() const { return keys.back().time; }
    Pose At(float time) const;
};

Motion Mirrored(Motion motion);
Motion Only(uint32_t bones, Motion motion);
Motion Slower(float factor, Motion motion);
Motion Repeated(Motion motion);
Motion Reversed(Motion motion);

// A walk or run, from the rules of real ones: the standing foot stays where it was put, rolls over heel and ball, the
// hips rise and fall, arms and shoulders swing against the legs.
struct Gait {
    float length = 1.0f;  // seconds for two steps; the left foot lands after 1/15 s, the right one half a length later
    float speed = 1.45f;  // metres a second; below 0: backwards
    float contact = 0.6f; // share of the time that a foot stands; below 0.5 both feet leave the ground: a run
    float ahead = 0.5f;   // share of the standing time that the foot is before the hips
    float width = 0.09f;  // of each foot from the middle
    float lift = 0.10f;   // of the ankle while the foot swings
    float sink = 0.02f;   // of the hips, against standing
    float bob = 0.02f;    // of the hips, up and down
    float strike = 18;    // degrees that the toes are raised when the heel lands
    float push = 35;      // degrees that the heel is raised when the toes leave
    float lean = 2;       // degrees forward
    float sway = 0.02f;   // of the hips towards the standing foot
    float hipTurn = 6;    // degrees that the hips turn with the legs
    float hipTilt = 3;    // degrees that the hips drop on the side of the swinging foot
    float armSwing = 22;  // degrees to the front and to the back
    float armBend = 18;   // degrees of the elbow
    float armOut = 8;     // degrees away from the body
    float toesOut = 8;
    float sideways = 0;          // degrees left of forward that the way goes; the chest still looks forward
    const Pose *upper = nullptr; // arms, back and head from this pose instead, for hands that carry something
};
Motion Walk(const Gait &gait);

// The hand of an arm whose upper part is raised to the front and to the side, with a bent elbow (degrees).
Arm ArmAt(float raise, float aside, float bend);

// Where the sole would be if a foot that stands on its heel or ball came down flat. Side: -1 left, 1 right.
Vec2 SolePlace(const Leg &leg, float side);

// The whole person turned left about the middle of its place, and moved.
Pose Placed(Pose pose, float degrees, Vec2 move = {});

} // namespace democity
