#pragma once
#include "anims/Motion.h"
#include <map>
#include <string>

// Words for telling a pose: each call changes one part of the person and hands the pose on.
namespace democity {

struct Posed : Pose {
    constexpr Posed() = default;
    constexpr Posed(const Pose &pose) : Pose(pose) {}

    constexpr Posed Hips(float x, float y, float z) const {
        return With([&](Posed &p) { p.hips = { x, y, z }; });
    }
    constexpr Posed Pelvis(float forward, float right = 0, float left = 0) const {
        return With([&](Posed &p) { p.pelvis = { forward, right, left }; });
    }
    constexpr Posed Back(float forward, float right = 0, float left = 0) const {
        return With([&](Posed &p) { p.back = { forward, right, left }; });
    }
    constexpr Posed Head(float forward, float right = 0, float left = 0) const {
        return With([&](Posed &p) { p.head = { forward, right, left }; });
    }
    // Hands as seen from the shoulder: outwards, forwards, up.
    constexpr Posed L(float out, float forward, float up, float elbow = 0, float twist = 0, float wrist = 0) const {
        return With([&](Posed &p) { p.left = { out, forward, up, elbow, twist, wrist, p.left.fingers }; });
    }
    constexpr Posed R(float out, float forward, float up, float elbow = 0, float twist = 0, float wrist = 0) const {
        return With([&](Posed &p) { p.right = { out, forward, up, elbow, twist, wrist, p.right.fingers }; });
    }
    constexpr Posed LR(float out, float forward, float up, float elbow = 0, float twist = 0, float wrist = 0) const {
        return L(out, forward, up, elbow, twist, wrist).R(out, forward, up, elbow, twist, wrist);
    }
    // Hands at a place, once the trunk is where it belongs.
    Posed LTo(Vec3 point, float elbow = 0) const {
        const Vec3 p = FromShoulder(*this, -1, point);
        return L(p.x, p.y, p.z, elbow);
    }
    Posed RTo(Vec3 point, float elbow = 0) const {
        const Vec3 p = FromShoulder(*this, 1, point);
        return R(p.x, p.y, p.z, elbow);
    }
    // The left palm at a place. As the wrist moves, the arm turns, and with it the way from wrist to palm; `turn` may
    // turn the hand about the arm.
    template <typename Turn>
    Posed LGrips(Vec3 point, float elbow, Turn turn) const {
        Posed p;
        Vec3 wrist = point;
        for(int i = 0; i < 5; i++) {
            p = LTo(wrist, elbow);
            turn(p);
            wrist += point - FromHand(p, -1, HELD);
        }
        return p;
    }
    // Both hands are closed from here on: to fists, or round what they hold.
    constexpr Posed Closed() const {
        return With([&](Posed &p) { p.left.fingers = p.right.fingers = CLOSED; });
    }
    // The right hand aims, at so many degrees left of straight ahead and below it.
    Posed Aim(float left = 0, float down = 0) const {
        return With(
            [&](Posed &p) { p.right.point = 1, p.right.aim = left, p.right.dip = down, p.right.fingers = CLOSED; });
    }
    // The left hand, too, holds what is in the right one: there, as that hand sees it (ahead, left, up).
    Posed LOn(Vec3 place) const {
        return LTo(FromHand(*this, 1, place), 10).With([](Posed &p) { p.left.fingers = CLOSED; });
    }
    // Feet: outwards, forwards and up from the middle of the person's place.
    constexpr Posed FL(float out, float forward, float up = 0, float toes = 0, float turn = 8, float knee = 0) const {
        return With([&](Posed &p) { p.leftLeg = { out, forward, up, toes, turn, knee }; });
    }
    constexpr Posed FR(float out, float forward, float up = 0, float toes = 0, float turn = 8, float knee = 0) const {
        return With([&](Posed &p) { p.rightLeg = { out, forward, up, toes, turn, knee }; });
    }
    Posed Move(float x, float y, float z = 0) const {
        return With([&](Posed &p) {
            p.hips += Vec3(x, y, z);
            p.leftLeg.out -= x, p.leftLeg.forward += y, p.leftLeg.up += z;
            p.rightLeg.out += x, p.rightLeg.forward += y, p.rightLeg.up += z;
        });
    }
    Posed Arms(const Pose &other) const {
        return With([&](Posed &p) { p.left = other.left, p.right = other.right; });
    }
    Posed Mirror() const { return Mirrored(*this); }

private:
    static constexpr float CLOSED = 75; // degrees

    template <typename Change>
    constexpr Posed With(Change change) const {
        Posed p = *this;
        change(p);
        return p;
    }
};

// Where the left hand belongs: on long guns, and on what hangs from the right one.
inline constexpr Vec3 FORE_END = { 0.28f, 0.05f, 0.0f }, FRONT_HANDLE = { 0.18f, 0.03f, 0.10f };

// From where one stands beside a vehicle to its seat.
inline constexpr float DOOR_TO_SEAT = 0.8f;

// Poses in which motions of different kinds begin and end.
inline constexpr Posed STAND =
    Posed().Hips(0, 0, 0.965f).FL(0.10f, 0.02f, 0, 0, 12).FR(0.11f, -0.02f, 0, 0, 14).Back(1).Head(-1);
inline constexpr Posed STAND_WOMAN = Posed(STAND)
                                         .Hips(0.025f, 0, 0.965f)
                                         .Pelvis(0, -3)
                                         .Back(0, 4)
                                         .FL(0.08f, 0.04f, 0, 0, 16, -6)
                                         .FR(0.06f, -0.01f, 0, 0, 8)
                                         .L(0.05f, 0.09f, -0.505f)
                                         .R(0.08f, 0.10f, -0.495f);
inline constexpr Posed GUARD = Posed()
                                   .Closed()
                                   .Hips(0, 0, 0.90f)
                                   .Pelvis(4, 0, -28)
                                   .Back(8, 0, 8)
                                   .Head(0, 0, 20)
                                   .FL(0.12f, 0.20f, 0, 0, -8)
                                   .FR(0.16f, -0.18f, 0.02f, -12, 42)
                                   .L(-0.04f, 0.30f, 0.02f, 5)
                                   .R(-0.08f, 0.20f, -0.03f, 5);
inline constexpr Posed CROUCH = Posed()
                                    .Hips(0, -0.02f, 0.46f)
                                    .Pelvis(10, 0, -12)
                                    .Back(12, 0, 6)
                                    .Head(-16, 0, 6)
                                    .FL(0.13f, 0.22f, 0, 0, 6)
                                    .FR(0.13f, -0.22f, 0.06f, -42, 10)
                                    .L(-0.02f, 0.30f, -0.28f)
                                    .R(0.02f, 0.26f, -0.32f);
// The hips come down to the cushion, the hands to the steering wheel.
inline constexpr Posed SIT_CAR = Posed()
                                     .Closed()
                                     .Hips(0, 0, 0.50f)
                                     .Pelvis(-16)
                                     .Back(2)
                                     .Head(12)
                                     .FL(0.12f, 0.66f, 0.26f, 28, 8, 6)
                                     .FR(0.09f, 0.72f, 0.26f, 30, 6, 4)
                                     .LR(-0.02f, 0.455f, -0.183f, 12);
inline constexpr Posed SIT_LOW = Posed(SIT_CAR)
                                     .Hips(0, 0, 0.32f)
                                     .Pelvis(-28)
                                     .Back(6)
                                     .Head(20)
                                     .FL(0.12f, 0.80f, 0.21f, 42, 8, 6)
                                     .FR(0.09f, 0.84f, 0.21f, 44, 6, 4)
                                     .LR(-0.02f, 0.466f, -0.197f, 12);
inline constexpr Posed SIT_BENCH = Posed()
                                       .Hips(0, -0.42f, 0.54f)
                                       .Pelvis(-8)
                                       .Back(8)
                                       .Head(2)
                                       .FL(0.13f, 0.0f, 0, 0, 12, 6)
                                       .FR(0.12f, -0.04f, 0, 0, 10, 4)
                                       .L(0.02f, 0.30f, -0.36f)
                                       .R(0.0f, 0.29f, -0.36f);
inline constexpr Posed LIE_BACK = Posed()
                                      .Hips(0, 0, 0.12f)
                                      .Pelvis(-90)
                                      .Head(6, 0, 14)
                                      .FL(0.16f, 0.86f, -0.02f, 62, 24)
                                      .FR(0.11f, 0.82f, -0.02f, 66, 20, 8)
                                      .L(0.30f, -0.08f, -0.40f)
                                      .R(0.16f, -0.08f, -0.48f);
inline constexpr Posed LIE_FRONT = Posed()
                                       .Hips(0, 0, 0.11f)
                                       .Pelvis(90)
                                       .Head(-6, 0, 50)
                                       .FL(0.13f, -0.84f, 0.0f, -140, 10)
                                       .FR(0.17f, -0.80f, 0.0f, -140, 16, 8)
                                       .L(0.20f, 0.06f, 0.30f, 60)
                                       .R(0.14f, 0.06f, -0.48f);

Motion Breathe(const Pose &pose, float seconds, float amount = 1); // standing or sitting about
// From standing into the first moment of a walk: the right foot stays, the left one goes.
Motion StepOff(const Pose &idle, const Motion &walk, float seconds);

// The motions of one animation file. A name is written as the game looks for it, without regard to case.
using MotionBook = std::map<std::string, Motion>;

void AddMoves(MotionBook &ped);                                          // walking, running, standing about
void AddFights(MotionBook &ped);                                         // blows and hits
void AddFalls(MotionBook &ped);                                          // falls, deaths, getting up, jumps
void AddCarMotions(MotionBook &ped);                                     // in and out of cars
void AddPastimes(MotionBook &ped);                                       // talking, sitting, phones, hands up
void AddOtherVehicleMotions(MotionBook &book, const std::string &block); // vans and buses
void AddBikeMotionsOfPeds(MotionBook &ped);                              // lifting bikes, falling off them
void AddBikeMotions(MotionBook &book, const std::string &block);
void AddWeaponMotions(MotionBook &book, const std::string &block);
void AddRareMotions(MotionBook &book, const std::string &block);

} // namespace democity
