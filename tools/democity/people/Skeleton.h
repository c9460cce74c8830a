#pragma once
#include "base/Rotation.h"
#include <array>

// The bones that every person has, and how a pose is told and becomes bone rotations.
//
// Spaces: x right, y forward, z up; 0 is the ground under a standing person, ORIGIN_HEIGHT below the model's origin.
// Axes of the bones: x runs along each bone. In the trunk and head x is up, y back, z right, so that a turn about x
// looks left and a turn about z looks up. In limbs that hang down z is forward and y left; elbows and knees bend about
// y. A hand's x runs along the fingers and its z to the thumb: a gun points along x and stands along z.
namespace democity {

constexpr float ORIGIN_HEIGHT = 1.04f;

// Proportions of a person of 1.80 m.
constexpr float THIGH = 0.43f, CALF = 0.41f, ANKLE_HEIGHT = 0.09f;
constexpr float UPPERARM = 0.28f, FOREARM = 0.25f;
constexpr float HIP_SIDE = 0.095f, HIP_DROP = 0.05f; // hip joints below the pelvis bone

constexpr Vec3 HELD = { 0.07f, 0.03f, 0 }; // the middle of what the right hand holds, as the bone in its wrist sees it

enum Bone {
    BONE_ROOT,
    BONE_PELVIS,
    BONE_SPINE,
    BONE_CHEST,
    BONE_NECK,
    BONE_HEAD,
    BONE_L_CLAVICLE,
    BONE_L_UPPERARM,
    BONE_L_FOREARM,
    BONE_L_HAND,
    BONE_L_FINGERS,
    BONE_R_CLAVICLE,
    BONE_R_UPPERARM,
    BONE_R_FOREARM,
    BONE_R_HAND,
    BONE_R_FINGERS,
    BONE_L_THIGH,
    BONE_L_CALF,
    BONE_L_FOOT,
    BONE_R_THIGH,
    BONE_R_CALF,
    BONE_R_FOOT,
    NUM_BONES
};

struct BoneInfo {
    const char *name; // as animation files and models spell it
    int tag;          // as skins and animations number it
    Bone parent;      // earlier in the list; the root is its own
    Vec3 rest;        // in the standing person
};
extern const std::array<BoneInfo, NUM_BONES> boneInfo;

struct Bend {
    float forward = 0, right = 0, left = 0; // degrees: lean forward, lean right, turn left
};

struct Arm {
    // The hand as seen from the shoulder, in the space of the chest: outwards, forwards, up (metres).
    float out = 0.05f, forward = 0.07f, up = -0.515f;
    float elbow = 0;    // degrees that the elbow is lifted outwards about the line from shoulder to hand
    float twist = 0;    // degrees that the thumb turns inwards from its natural place
    float wrist = 0;    // degrees that the hand bends towards its palm
    float fingers = 30; // degrees that they curl
    float point = 0;    // 1: whatever the arm does, the hand points to `aim` with its thumb up, as with a gun
    float aim = 0;      // degrees left of straight ahead
    float dip = 0;      // degrees below it: guns that hang from the hand are raised against it by as much
};

struct Leg {
    float out = 0.10f, forward = 0, up = 0; // the sole under the ankle, from the middle of the person's place
    float toes = 0;                         // degrees that the toes are raised about the ankle
    float turn = 8;                         // degrees that the toes point outwards
    float knee = 0;                         // degrees that the knee points outwards beyond the toes
};

// Only numbers, so that a pose between two poses can be found number by number.
struct Pose {
    Vec3 hips = { 0, 0, 0.98f };
    Bend pelvis; // of the whole body, about the hips
    Bend back;   // of the chest against the pelvis, shared by the bones between
    Bend head;   // against the chest
    Arm left, right;
    Leg leftLeg, rightLeg;

    static constexpr int NUM_VALUES = 3 + 3 * 3 + 2 * 10 + 2 * 6;
    float *Values() { return &hips.x; }
    const float *Values() const { return &hips.x; }
};
static_assert(sizeof(Pose) == Pose::NUM_VALUES * sizeof(float));

// Bone rotations against the parent bone, and where the root is moved to from its rest.
struct BonePose {
    std::array<Quat, NUM_BONES> turn;
    Vec3 root;

    // Every bone's place in the space of the model, whose origin is ORIGIN_HEIGHT above the ground.
    std::array<Matrix, NUM_BONES> Matrices() const;
};

BonePose Solve(const Pose &pose);
// A point as the arm of that side (-1 left, 1 right) sees it: what Arm::out, forward and up must be to reach it.
Vec3 FromShoulder(const Pose &pose, float side, Vec3 point);
// Where a point is that the hand of that side sees there: `place` is as the right hand would see it.
Vec3 FromHand(const Pose &pose, float side, Vec3 place);
const std::array<Matrix, NUM_BONES> &RestMatrices(); // arms hang, legs are straight: how skins are modelled

Pose Mirrored(const Pose &pose);

} // namespace democity
