#include "anims/Poses.h"
#include "anims/Riding.h"

// Riders. The four kinds of bike differ in how one sits on them; what riders do is the same.
namespace democity {

// Degrees that the left hand must be twisted until its palm looks down.
static float TwistDown(const Posed &pose) {
    const Vec3 wrist = FromHand(pose, -1, {}), down = { 0, 0, -1 };
    const Vec3 fingers = FromHand(pose, -1, { 1, 0, 0 }) - wrist, palm = FromHand(pose, -1, { 0, 1, 0 }) - wrist;
    return -std::atan2(Dot(fingers, Cross(palm, down)), Dot(palm, down)) * 180 / PI;
}

// The left hand lies on its grip, however the trunk leans.
static Posed HoldLeft(const Posed &pose, Vec3 bar, float elbow) {
    return pose.LGrips({ -bar.x, bar.y, bar.z }, elbow,
                       [](Posed &p) { p.left.twist = TwistDown(p), p.left.wrist = 20; });
}

static Posed HoldBars(const Posed &pose, Vec3 bar, float elbow) {
    Posed both = HoldLeft(pose, bar, elbow);
    both.right = HoldLeft(pose.Mirror(), bar, elbow).left;
    return both;
}

static Posed Ride(const Riding &riding) {
    constexpr float HIPS = 0.06f; // m above the seat
    const Vec3 peg = riding.peg;
    const Posed seated = Posed()
                             .Closed()
                             .Hips(0, 0, riding.seat + HIPS)
                             .Pelvis(riding.lean)
                             .Back(6)
                             .Head(-riding.lean * 0.8f)
                             .FL(peg.x, peg.y, peg.z, 4, 6, 14)
                             .FR(peg.x, peg.y, peg.z, 4, 6, 14);
    return HoldBars(seated, riding.bar, 25);
}

// Who is hit lets go like this, and then falls off.
static Posed Thrown(const Posed &ride) {
    return ride.Pelvis(-46, 24)
        .Back(14)
        .FL(0.20f, 0.34f, 0.50f, 0)
        .FR(0.34f, 0.26f, 0.30f, 0)
        .LR(0.34f, 0.20f, 0.0f, 40);
}

// The motions of one file, with names that begin like its own.
class RiderMotions {
public:
    RiderMotions(MotionBook &book, const Riding &riding) : m_book(book), m_riding(riding), ride(Ride(riding)) {}

    void Add() {
        AddRiding();
        AddGettingOnAndOff();
        AddFights();
    }

private:
    MotionBook &m_book;
    const Riding &m_riding;
    const Posed ride;

    Motion &Named(const char *suffix) { return m_book[std::string(m_riding.motions) + "_" + suffix]; }

    void AddRiding() {
        const auto hold = [](const Posed &p) { return Motion{ { { 0, p }, { 0.5f, p } } }; };
        // Leaning motions are not played: the game sets their time to how far the rider leans.
        const auto lean = [&](const Posed &far) { return Motion{ { { 0, ride }, { 0.2f, far } } }; };

        Named("ride") = hold(ride);
        Named("passenger") = hold(ride.Hips(0, 0, ride.hips.z + 0.06f)
                                      .Pelvis(6)
                                      .Back(6)
                                      .Head(-6)
                                      .LR(-0.04f, 0.34f, -0.34f, 10)
                                      .FL(0.20f, -0.02f, 0.36f, 0, 8, 14)
                                      .FR(0.20f, -0.02f, 0.36f, 0, 8, 14));
        // Standing still the bike leans to the left, and the left foot holds it.
        const Posed still = ride.Hips(0.02f, 0, ride.hips.z - 0.01f)
                                .Pelvis(ride.pelvis.forward * 0.6f, 8)
                                .FL(0.34f, 0.10f, 0.06f, -6, 20, 10);
        Named("still") = hold(HoldBars(still, m_riding.bar, 25));
        Posed left = ride;
        left.hips.x -= 0.09f, left.pelvis.right -= 6, left.back.right -= 8, left.head.right += 12, left.head.left += 14,
            left.leftLeg.knee += 26;
        left = HoldBars(left, m_riding.bar, 25);
        Named("left") = lean(left);
        Named("right") = Mirrored(lean(left));
        Posed back = ride.Hips(0, -0.16f, ride.hips.z + 0.02f).Pelvis(ride.pelvis.forward - 20).Back(-6);
        Named("back") = lean(HoldBars(back, m_riding.bar, 20));
        Posed front = ride.Hips(0, 0.06f, ride.hips.z + 0.02f)
                          .Pelvis(ride.pelvis.forward + 26)
                          .Back(14)
                          .Head(-ride.pelvis.forward - 20);
        Named("fwd") = lean(HoldBars(front, m_riding.bar, 40));
        const Posed push = ride.FL(0.30f, 0.26f, 0.04f, 8, 12, 10).FR(0.28f, -0.16f, 0.10f, -20, 12, 10);
        Motion pushes{ { { 0, push }, { 0.5f, push.Mirror() }, { 1.0f, push } } };
        pushes.repeats = true;
        Named("pushes") = pushes;
    }

    void AddGettingOnAndOff() {
        const Posed seated = ride.Move(DOOR_TO_SEAT, 0);
        const Posed bars = STAND.Hips(0.14f, 0, 0.94f)
                               .Pelvis(10, 6, -14)
                               .LTo({ 0.50f, 0.44f, 1.0f }, 10)
                               .RTo({ 0.76f, 0.40f, 1.0f }, 20);
        const Posed over =
            bars.Hips(0.42f, -0.02f, 1.0f).Pelvis(26, -8, -8).FL(-0.24f, 0.06f).FR(0.66f, -0.44f, 0.86f, -60, 20);
        const Motion on{
            { { 0, STAND },
              { 0.22f, bars },
              { 0.50f, over },
              { 0.72f, seated.Hips(0.8f, 0, ride.hips.z + 0.04f).FL(-0.46f, 0.10f, 0.06f).FR(1.14f, 0.06f, 0.10f) },
              { 0.92f, seated } }
        };
        Named("jumponr") = on;
        Named("jumponl") = Mirrored(on);
        Named("getoffrhs") = Reversed(on);
        Named("getofflhs") = Mirrored(Reversed(on));
        const Posed stand = ride.Hips(0, -0.20f, ride.hips.z + 0.26f).Pelvis(16).LR(0.14f, 0.36f, -0.20f, 30);
        Named("getoffback") = { { { 0, ride },
                                  { 0.16f, stand },
                                  { 0.36f, stand.Hips(0, -0.60f, ride.hips.z + 0.24f)
                                               .FL(0.16f, -0.30f, 0.60f, -10)
                                               .FR(0.16f, -0.44f, 0.50f, -20) },
                                  { 0.60f,
                                    STAND.Move(0, -0.95f).Hips(0, -0.95f, 0.90f).LR(0.30f, 0.20f, -0.10f, 30) } } };
    }

    void AddFights() {
        // From in front of the bike: a flying kick at the rider, then the seat, turned round.
        const float way = 1.5f;
        Named("kick") = {
            { { 0, STAND },
              { 0.16f, STAND.Hips(0, 0.16f, 0.84f).Pelvis(16).FR(0.10f, 0.30f, 0.10f).LR(0.20f, 0.16f, -0.36f, 20) },
              { 0.40f, STAND.Hips(0, 0.62f, 1.16f)
                           .Pelvis(-34)
                           .Back(20)
                           .FL(0.10f, 1.36f, 1.14f, 10)
                           .FR(0.10f, 1.10f, 0.80f, -10)
                           .LR(0.36f, 0.10f, -0.10f, 40) },
              { 0.64f, Placed(ride.Hips(0, 0, ride.hips.z + 0.26f).FL(0.34f, 0.0f, 0.5f).FR(0.34f, 0.0f, 0.5f), 90,
                              { 0, way - 0.2f }) },
              { 0.92f, Placed(ride, 180, { 0, way }) } }
        };
        Named("hit") = { { { 0, ride },
                           { 0.14f, ride.Pelvis(-20, 10).Head(-30).LR(0.20f, 0.26f, -0.10f, 30) },
                           { 0.45f, Thrown(ride) } } };

        // The left hand stays on the bar, the gun is in the right one.
        const auto driveBy = [&](float degrees) {
            const float turn = Clamp(degrees, -34, 44);
            const Posed turned = ride.Pelvis(ride.pelvis.forward * 0.5f).Back(0, 0, turn).Head(0, 0, degrees - turn);
            const Posed p = HoldLeft(turned, m_riding.bar, 20);
            const Posed aim = (degrees > 45    ? p.R(-0.26f, 0.38f, 0.02f, 30)
                               : degrees < -45 ? p.R(0.30f, 0.34f, 0.02f)
                                               : p.R(-0.06f, 0.50f, 0.04f))
                                  .Aim(degrees);
            return Only(BONES_UPPER, { { { 0, ride }, { 0.2f, aim }, { 0.4f, aim } } });
        };
        Named("drivebylhs") = driveBy(90);
        Named("drivebyrhs") = driveBy(-90);
        Named("drivebyft") = driveBy(0);
    }
};

void AddBikeMotions(MotionBook &book, const std::string &block) {
    if(const Riding *riding = FindRiding(block))
        RiderMotions(book, *riding).Add();
}

void AddBikeMotionsOfPeds(MotionBook &ped) {
    // Setting up a bike that lies on the ground; it lies to the right of the person.
    const Posed grip = STAND.Hips(0.04f, 0.02f, 0.58f)
                           .Pelvis(50, 10, -50)
                           .Back(16)
                           .Head(-20)
                           .FL(0.16f, 0.02f)
                           .FR(0.22f, 0.06f, 0, 0, 30)
                           .RTo({ 0.62f, -0.06f, 0.30f })
                           .LTo({ 0.50f, 0.36f, 0.34f });
    const Posed lift = STAND.Hips(0.02f, 0, 0.84f)
                           .Pelvis(24, 6, -40)
                           .Back(8)
                           .FL(0.16f, 0.02f)
                           .FR(0.22f, 0.06f, 0, 0, 30)
                           .RTo({ 0.60f, -0.04f, 0.80f })
                           .LTo({ 0.52f, 0.36f, 0.90f });
    const Motion up{ { { 0, STAND }, { 0.32f, grip }, { 0.50f, grip }, { 0.90f, lift }, { 1.15f, STAND } } };
    ped["bike_pickupr"] = up, ped["bike_pickupl"] = Mirrored(up);
    ped["bike_pullupr"] = up, ped["bike_pullupl"] = Mirrored(up);
    const Posed strike = STAND.Hips(0.16f, 0, 0.93f)
                             .Pelvis(6, 14, -50)
                             .Back(4, 0, -20)
                             .FR(0.34f, 0.04f, 0, 0, 40)
                             .R(-0.06f, 0.26f, 0.06f, 95);
    const Motion elbow{ { { 0, STAND },
                          { 0.18f, STAND.Pelvis(2, -6, 10).R(-0.16f, 0.26f, -0.04f, 60) },
                          { 0.34f, strike },
                          { 0.46f, strike },
                          { 0.85f, STAND } } };
    ped["bike_elbowr"] = elbow, ped["bike_elbowl"] = Mirrored(elbow);
    const Posed seat = Ride(*FindRiding("bikes"));
    const Motion fall{
        { { 0, Thrown(seat) },
          { 0.20f, seat.Hips(0.20f, -0.10f, 0.80f).Pelvis(-10, 40).LR(0.30f, 0.24f, 0.0f, 30).FL(0.10f, 0.20f, 0.50f) },
          { 0.42f, LIE_BACK.Hips(0.10f, 0, 0.36f)
                       .Pelvis(-50, 40)
                       .Back(16)
                       .FL(0.10f, 0.60f, 0.40f, 0)
                       .FR(0.30f, 0.60f, 0.16f, 0)
                       .LR(0.34f, 0.20f, 0.0f, 40) },
          { 0.62f, LIE_BACK },
          { 0.74f, LIE_BACK.Hips(0, 0, 0.18f).Back(8) },
          { 1.30f, LIE_BACK } }
    };
    Motion other = Mirrored(fall);
    other.keys.front().pose = fall.keys.front().pose;
    for(size_t i = 3; i < other.keys.size(); i++)
        other.keys[i].pose = fall.keys[i].pose;
    ped["bike_fall_off"] = other;
    ped["bike_fallr"] = fall;
}

} // namespace democity
