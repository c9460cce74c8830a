/*
 * Builds the motions for getting in and out of vehicles and for what people do inside, each a list
 * of timed poses stored under a name in a MotionBook. Small builders make the motions from a Seat,
 * and the Add functions name them, cut them up and join them. Door motions are written for the
 * left side of the car and mirrored for the right. The motions meet in shared poses, and some
 * later ones take keys out of earlier ones by index, so the first and last poses and the number of
 * keys must stay in step.
 */
#include "anims/Poses.h"

// In and out of cars, vans and buses, and what people do inside. Everybody starts beside the driver's door and looks
// the way the car does. The seat is DOOR_TO_SEAT to the right and BEHIND_SEAT ahead, so that the door swings past. The
// doors move by the time of these motions.
namespace democity {

static constexpr float BEHIND_SEAT = 0.4f;

// The pose here is still at the seat's own place. InSeat moves it to where the seat lies for
// somebody beside the door; PullOut takes it unmoved and adds the same distance itself.
struct Seat {
    Posed sit;
    float handle; // height of the door's handle
};

static Posed InSeat(const Posed &pose) { return pose.Move(DOOR_TO_SEAT, BEHIND_SEAT); }

// Where a hand holds the door when it is open by so many degrees.
static Vec3 HandleAt(const Seat &seat, float degrees) {
    // The hinge stands 0.55 to the right and 1.04 ahead, and the hand goes round it on a circle of
    // 0.82. Shut, the hand is 1.04 - 0.82 = 0.22 ahead. At 30 degrees it is 0.55 - 0.41 = 0.14 to
    // the right and about 0.33 ahead, so the door comes towards the person.
    constexpr float TO_HINGE = 0.82f;
    const float turn = Radians(degrees);
    return { 0.55f - TO_HINGE * std::sin(turn), 1.04f - TO_HINGE * std::cos(turn), seat.handle + 0.06f };
}

// The stance that joins the door motions: opening ends in it, and getting in, pulling the driver
// out and slamming the door start from it. Changing it in one of them alone makes the person jump
// between two motions.
static constexpr Posed BESIDE =
    STAND.Hips(-0.01f, -0.05f, 0.955f).Pelvis(4, 0, -10).FL(0.16f, -0.14f).FR(0.14f, -0.08f, 0, 0, 20);

// The hand goes half the way with the door; the rest it swings by itself.
static Motion Open(const Seat &seat) {
    // The body straightens and draws back in three stages while the door comes on. RTo is put on
    // top of each stage in the keys below, so the hand stays on the handle's circle wherever the
    // hips are.
    const Posed bent = STAND.Hips(0.12f, 0.02f, 0.93f).Pelvis(16, 8, -24).Back(10, 4, 6),
                rising = STAND.Hips(0.04f, -0.04f, 0.92f).Pelvis(12, 3, -12).Back(7, 1, 8),
                upright = STAND.Hips(-0.05f, -0.08f, 0.89f).Pelvis(10, 2, 0).Back(6, 0, 10);
    // The locked door keeps the first three keys, up to 0.41, and the quick robbery drops the last
    // one, so adding or removing a key here changes those too. The angles must fit how far the
    // door has swung at each time, or the hand leaves the handle.
    return { { { 0, STAND },
               { 0.24f, bent.RTo(HandleAt(seat, 0)) },
               { 0.41f, bent.RTo(HandleAt(seat, 0)) },
               { 0.51f, rising.RTo(HandleAt(seat, 15)) }, // before the window's frame comes past
               { 0.61f, upright.RTo(HandleAt(seat, 30)) },
               { 0.70f, upright.RTo(HandleAt(seat, 43)) },
               { 0.84f, BESIDE.Hips(0, 0, 0.94f).R(0.08f, 0.20f, -0.42f) },
               { 1.0f, BESIDE } } };
}

// The near leg first, then the hips, sideways and with a bent neck, then the other leg.
static Motion GetIn(const Seat &seat, float length) {
    const Posed sit = InSeat(seat.sit);
    const float low = seat.sit.hips.z;
    // Feet are places on the ground and not distances from the hips: the right foot is already
    // 0.62 to the right and 0.24 up while the hips have only come to 0.16.
    const Posed leg = BESIDE.Hips(0.16f, 0.10f, 0.88f)
                          .Pelvis(4, 10, -6)
                          .Back(4, 6)
                          .FR(0.62f, 0.60f, 0.24f, -10, 10)
                          .R(0.16f, 0.30f, -0.16f, 20)
                          .L(0.14f, 0.28f, -0.12f, 20);
    // The left foot still stands outside. FL counts to the left, so -0.10 is a little to the right
    // of the start, at height 0, while the hips are already at 0.62.
    const Posed duck = BESIDE.Hips(0.62f, 0.30f, Mix(0.90f, low, 0.88f))
                           .Pelvis(-6, 26, 0)
                           .Back(10, 14)
                           .Head(4, 6)
                           .FR(0.88f, 0.96f, 0.20f, 0, 10)
                           .FL(-0.10f, 0.24f, 0.0f, -16)
                           .R(0.04f, 0.40f, -0.16f, 20)
                           .L(0.22f, 0.22f, -0.10f, 30);
    // Almost seated: slightly higher and bent further forward than the final pose, with the left
    // foot still on its way in. The last key then lets the body sink into the seat.
    Posed seated = sit;
    seated.hips.z += 0.015f, seated.pelvis.forward += 8;
    seated.leftLeg = { -0.30f, 0.76f, 0.30f, -10, 4, 20 };
    // The keys are shares of the length, so one shape serves at different speeds. With 0.95 they
    // fall at 0, 0.247, 0.513, 0.76 and 0.95.
    return { { { 0, BESIDE },
               { length * 0.26f, leg },
               { length * 0.54f, duck },
               { length * 0.80f, seated },
               { length, sit } } };
}

// A short push with the left hand, then the way in played backwards. It ends in BESIDE because
// GetIn begins there, and a change to GetIn changes this as well.
static Motion GetOut(const Seat &seat, float length) {
    const Posed sit = InSeat(seat.sit);
    const Posed push = sit.Pelvis(sit.pelvis.forward + 6, -6, 8).LTo(sit.hips + Vec3(-0.52f, 0.34f, 0.18f), 20);
    Motion out{ { { 0, sit }, { 0.16f, push } } };
    // The push takes 0.16 off the whole, so that the end still falls on the length asked for: with
    // 1.10 the way back lasts 0.94 and is shifted by 0.16.
    const Motion back = Reversed(GetIn(seat, length - 0.16f));
    // Key 0 of the way back is the seated pose, which the motion has already left for the push.
    // Keeping it would pull the body back into the seat at 0.16.
    for(size_t i = 1; i < back.keys.size(); i++)
        out.keys.push_back({ 0.16f + back.keys[i].time, back.keys[i].pose });
    return out;
}

static Motion CloseFromInside(const Seat &seat) {
    const Posed sit = InSeat(seat.sit);
    // The left hand's goals are counted from the hips, so the same numbers fit the high and the
    // low seat. It reaches 0.66 to the left and has come back to 0.36 by 0.45, with the door
    // following.
    const Posed reach = sit.Pelvis(sit.pelvis.forward + 10, -14, 10).LTo(sit.hips + Vec3(-0.66f, 0.46f, 0.22f), 20);
    return {
        { { 0, sit }, { 0.18f, reach }, { 0.45f, sit.LTo(sit.hips + Vec3(-0.36f, 0.18f, 0.20f), 20) }, { 0.65f, sit } }
    };
}

// A push against the open door, which slams by itself.
static Motion CloseFromOutside(const Seat &seat) {
    // The hand meets the door at 66 degrees, further open than the 43 where Open let go, and
    // follows it down to 8. From there the body returns to STAND and not to BESIDE, as nothing at
    // the door comes after.
    const Posed push = BESIDE.Hips(0.04f, 0.06f, 0.93f).Pelvis(10, 4, -20).Back(6, 0, -6);
    return { { { 0, BESIDE },
               { 0.09f, BESIDE.Pelvis(8, 0, -6).RTo(HandleAt(seat, 66)) },
               { 0.17f, push.RTo(HandleAt(seat, 36)) },
               { 0.24f, push.RTo(HandleAt(seat, 8)) },
               { 0.55f, STAND } } };
}

// The one who takes the car reaches in, pulls, and lets go behind itself.
static Motion PullOut(const Seat &seat) {
    // Where the driver's collar is, seen from beside the door: the hips of the unmoved seat pose,
    // the way to the seat, and 0.40 up. Taking it from the seat lets the low car use the same
    // code.
    const Vec3 collar = seat.sit.hips + Vec3(DOOR_TO_SEAT - 0.12f, BEHIND_SEAT + 0.06f, 0.40f);
    const Posed grab =
        BESIDE.Hips(0.06f, 0.02f, 0.84f).Pelvis(30, 14, -44).Back(14).FL(0.16f, -0.20f).FR(0.20f, 0.02f, 0, 0, 30);
    const Posed pull =
        BESIDE.Hips(-0.10f, 0.08f, 0.90f).Pelvis(-4, -8, -24).Back(6).FL(0.24f, 0.04f).FR(0.18f, 0.0f, 0, 0, 30);
    const Posed throwing =
        BESIDE.Hips(0.02f, 0.14f, 0.92f).Pelvis(10, -10, 40).Back(6, 0, 20).FL(0.16f, 0.12f).FR(0.16f, 0.08f);
    // The quick robbery takes key 2, the grip, and key 4, the throw, by their index. Both hands
    // hold still from 0.26 to 0.46, which gives the grip time before the pull.
    return { { { 0, BESIDE },
               { 0.26f, grab.RTo(collar).LTo(collar + Vec3(-0.06f, 0.10f, -0.05f)) },
               { 0.46f, grab.RTo(collar).LTo(collar + Vec3(-0.06f, 0.10f, -0.05f)) },
               { 0.74f, pull.RTo({ 0.26f, -0.10f, 1.05f }).LTo({ 0.18f, 0.06f, 1.0f }) },
               { 1.00f, throwing.RTo({ -0.34f, -0.14f, 1.0f }).LTo({ -0.44f, -0.06f, 1.0f }) },
               { 1.36f, BESIDE } } };
}

// The one who loses it: out over the sill, behind the other, and onto the back.
static Motion Dragged(const Seat &seat) {
    // The poses run from the seat to a place 0.8 to the left of where the robber stands. Keys 1 to
    // 3 are borrowed by the quick robbery, and the last two must both be the lying pose, since the
    // right-hand version replaces exactly those.
    const Posed sit = InSeat(seat.sit);
    const Posed fight = sit.Pelvis(sit.pelvis.forward, -14, 20).LR(0.10f, 0.30f, 0.04f, 30);
    const Posed out = STAND.Hips(0.34f, -0.22f, 0.72f)
                          .Pelvis(30, -24, 50)
                          .Back(16)
                          .FL(-0.10f, 0.08f, 0.06f, -20)
                          .FR(0.62f, 0.18f, 0.22f, -20)
                          .LR(0.18f, 0.36f, -0.06f, 20);
    const Posed stumble = STAND.Hips(-0.32f, -0.42f, 0.66f)
                              .Pelvis(-20, -10, 40)
                              .FL(0.60f, -0.30f, 0.04f, 0)
                              .FR(0.06f, -0.10f, 0.16f, -10)
                              .LR(0.34f, 0.12f, -0.16f, 40);
    const Posed land = LIE_BACK.Hips(0, 0, 0.22f).Pelvis(-60).Back(14).Head(20).Move(-0.78f, -0.12f);
    return { { { 0, sit },
               { 0.30f, fight },
               { 0.62f, out },
               { 0.94f, stumble },
               { 1.22f, land },
               { 1.45f, LIE_BACK.Move(-0.8f, 0) },
               { 1.80f, LIE_BACK.Move(-0.8f, 0) } } };
}

// Steering turns the hands with the wheel; the pose is that of the full lock, the game blends it in.
static Motion Steer(const Posed &sit, uint32_t bones = BONES_ARMS | BONES_TRUNK) {
    Posed turned = sit.Back(sit.back.forward + 2, -3, 4);
    // At the left lock the left hand goes down and back and the right one up and forward, as on a
    // wheel turned to the left. Both also come inwards by 0.085, because hands at the sides of a
    // wheel near its middle line as it turns.
    const auto follow = [](Arm &arm, float way) {
        arm.out -= 0.085f, arm.forward += way * 0.07f, arm.up += way * 0.13f;
    };
    follow(turned.left, -1), follow(turned.right, 1);
    return { { { 0, turned }, { 0.2f, turned } }, bones };
}

// Two equal keys give a held pose some length; nothing moves between them.
static Motion Still(const Posed &pose, uint32_t bones = BONES_ALL) {
    return { { { 0, pose }, { 0.5f, pose } }, bones };
}

static void AddDoorMotions(MotionBook &ped) {
    const Seat high{ SIT_CAR, 0.80f }, low{ SIT_LOW, 0.74f };
    // Stores a motion made for the left side under _lhs and its mirror image under _rhs. What is
    // passed in must therefore be the left-hand one.
    const auto both = [&](const std::string &name, const Motion &motion) {
        ped[name + "_lhs"] = motion;
        ped[name + "_rhs"] = Mirrored(motion);
    };
    const Motion align{
        { { 0, STAND }, { 0.18f, STAND.Pelvis(2, 0, -8).FR(0.13f, -0.06f, 0.03f, -10, 24) }, { 0.34f, STAND } }
    };
    both("car_align", align);
    both("car_alignhi", align);
    both("car_open", Open(high));
    both("car_getin", GetIn(high, 0.95f));
    both("car_getinl", GetIn(low, 0.95f));
    both("car_closedoor", CloseFromInside(high));
    both("car_closedoorl", CloseFromInside(low));
    both("car_getout", GetOut(high, 1.10f));
    both("car_getoutl", GetOut(low, 1.15f));
    both("car_close", CloseFromOutside(high));
    both("car_pullout", PullOut(high));
    both("car_pulloutl", PullOut(low));
    ped["car_jackedlhs"] = Dragged(high), ped["car_ljackedlhs"] = Dragged(low);
    // The left-hand motions are read back out of the book here, so they have to be stored before
    // this loop. The first pair is written with its type because the type of the whole list is
    // taken from it.
    for(const auto &[name, other] :
        { std::pair{ "car_jackedrhs", "car_jackedlhs" }, { "car_ljackedrhs", "car_ljackedlhs" } }) {
        Motion &dragged = ped[name] = Mirrored(ped[other]);
        // The mirror would leave a mirrored lying pose, and the next motion would start with a
        // jerk. So the two lying keys get the plain LIE_BACK again, put on the right-hand side;
        // the way down stays mirrored.
        for(size_t i = dragged.keys.size() - 2; i < dragged.keys.size(); i++) // getting up begins so, on either side
            dragged.keys[i].pose = LIE_BACK.Move(DOOR_TO_SEAT, 0);
    }

    const Motion open = Open(high);
    Motion locked = open;
    // Keeps the start, the reach and the grip on the shut handle, up to 0.41. The door does not
    // give way, so what follows are two tugs, at 0.52 and 0.72, with the grip between them.
    locked.keys.resize(3);
    const Posed grip = locked.keys.back().pose;
    // The hips draw back, and the hand is then put on the shut handle once more. Without that it
    // would move away together with the body.
    const Posed tug = grip.Hips(0.04f, -0.02f, 0.94f).RTo(HandleAt(high, 0));
    locked.keys.push_back({ 0.52f, tug });
    locked.keys.push_back({ 0.62f, grip });
    locked.keys.push_back({ 0.72f, tug });
    locked.keys.push_back({ 1.05f, STAND });
    both("car_doorlocked", locked);
}

// In one go: open, pull the driver out, take the seat.
static void AddQuickRobbery(MotionBook &ped) {
    const Seat high{ SIT_CAR, 0.80f };
    Motion quick = Open(high);
    // Drops BESIDE at 1.0, so the motion goes from the opened door at 0.84 straight to the grip
    // without coming to rest.
    quick.keys.pop_back();
    const Motion pull = PullOut(high), in = GetIn(high, 0.80f);
    quick.keys.push_back({ 1.05f, pull.keys[2].pose });
    quick.keys.push_back({ 1.28f, pull.keys[4].pose });
    // Key 0 of getting in is BESIDE and is left out, because the throw leads directly into the
    // first step. The others follow from 1.30: the near leg at 1.30 + 0.208 = 1.508, the seat at
    // 2.10.
    for(size_t i = 1; i < in.keys.size(); i++)
        quick.keys.push_back({ 1.30f + in.keys[i].time, in.keys[i].pose });
    ped["car_qjack"] = quick;
    const Motion dragged = Dragged(high);
    const Posed sit = InSeat(SIT_CAR);
    // Runs beside car_qjack on the same clock. The driver sits until 0.80, struggles at 1.05 when
    // the grip is there, and is out at 1.28 when the other throws. Unlike in Dragged he stays on
    // his feet, and both motions end at 2.10.
    ped["car_qjacked"] = { { { 0, sit },
                             { 0.80f, sit },
                             { 1.05f, dragged.keys[1].pose },
                             { 1.28f, dragged.keys[2].pose },
                             { 1.50f, dragged.keys[3].pose },
                             { 1.85f,
                               Placed(STAND.Hips(0, -0.04f, 0.80f).Pelvis(26).Back(12).LR(0.14f, 0.26f, -0.36f, 20),
                                      -60, { -0.78f, -0.06f }) },
                             { 2.10f, Placed(STAND, -90, { -0.8f, 0 }) } } };

    // Over the closed door: the feet pass at 0.90 and 0.94 with the hips at 1.12. Hips sets a new
    // place instead of adding to the old one, so the key before the last has to repeat the
    // distance to the seat.
    ped["car_jumpin_lhs"] = {
        { { 0, STAND },
          { 0.16f, STAND.Hips(0.08f, 0, 0.80f).Pelvis(14, 8, -20).RTo({ 0.48f, 0.12f, 0.95f }).FR(0.14f, -0.04f) },
          { 0.36f, SIT_CAR.Hips(0.46f, 0.16f, 1.12f)
                       .Pelvis(-10, -20)
                       .FL(-0.34f, 0.76f, 0.90f, 0)
                       .FR(0.60f, 0.80f, 0.94f, 0)
                       .R(0.20f, 0.0f, -0.44f) },
          { 0.56f, sit.Hips(DOOR_TO_SEAT, BEHIND_SEAT, 0.62f).LR(0.10f, 0.30f, -0.20f, 20) },
          { 0.70f, sit } }
    };
}

static void AddSeatMotions(MotionBook &ped) {
    // A door left open is pulled shut while driving.
    const auto rollDoor = [](const Posed &in) {
        const Vec3 hips = in.hips;
        const Posed reach = in.Back(8, -16, 16).LTo(hips + Vec3(-0.60f, 0.44f, 0.22f), 20);
        // The mask covers the left arm with its clavicle, the trunk and the head, so the legs and
        // the right arm are left to the driving motion. The shift binds tighter than the bar, so
        // the clavicle's bit is made first and then added.
        return Motion{ { { 0, in },
                         { 0.45f, reach },
                         { 0.60f, reach },
                         { 0.95f, in.LTo(hips + Vec3(-0.34f, 0.16f, 0.20f), 20) },
                         { 1.15f, in } },
                       BONES_LEFT_ARM | BONES_TRUNK | BONES_HEAD | 1u << BONE_L_CLAVICLE };
    };
    ped["car_rolldoor"] = rollDoor(SIT_CAR);
    ped["car_rolldoorlo"] = rollDoor(SIT_LOW);

    // From the passenger's seat over to the driver's.
    const auto shuffle = [](const Posed &in) {
        // The person starts beside the right-hand door, so here the seat lies to the left and
        // DOOR_TO_SEAT is taken off. The goal is 0.84 further left, with the arms of the driver's
        // pose instead of the passenger's hands in the lap.
        const Posed from = in.Move(-DOOR_TO_SEAT, BEHIND_SEAT).LR(0.06f, 0.24f, -0.36f),
                    to = from.Arms(in).Move(-0.84f, 0);
        return Motion{
            { { 0, from },
              { 0.22f,
                from.Move(-0.08f, 0, 0.03f).Pelvis(10, -14).LTo(in.hips + Vec3(-1.36f, BEHIND_SEAT + 0.06f, 0.05f)) },
              { 0.55f, to.Move(0.36f, 0)
                           .Hips(-1.28f, BEHIND_SEAT + 0.02f, in.hips.z + 0.12f)
                           .Pelvis(14, -8)
                           .Back(16)
                           .FL(1.62f, BEHIND_SEAT + 0.60f, 0.2f, 10) },
              { 0.90f, to } }
        };
    };
    ped["car_shuffle_rhs"] = shuffle(SIT_CAR);
    ped["car_lshuffle_rhs"] = shuffle(SIT_LOW);

    const auto passenger = [](const Posed &in) {
        return in.L(0.04f, 0.28f, -0.36f)
            .R(0.02f, 0.30f, -0.35f)
            .FL(0.14f, in.leftLeg.forward - 0.06f, in.leftLeg.up, in.leftLeg.toes - 10);
    };
    // Who sits is put onto the seat, so the root stays where it is.
    const auto seated = [](const Posed &pose) { return Still(pose.Move(0, 0, 0.98f - pose.hips.z)); };
    // Each of these lifts or lowers the whole pose until the hips are 0.98 high. Hips at 0.5, for
    // example, would go up by 0.48 and the feet with them.
    ped["car_sit"] = seated(SIT_CAR);
    ped["car_lsit"] = seated(SIT_LOW);
    ped["car_sitp"] = seated(passenger(SIT_CAR));
    ped["car_sitplo"] = seated(passenger(SIT_LOW));
    ped["drive_l"] = Steer(SIT_CAR), ped["drive_r"] = Mirrored(Steer(SIT_CAR));
    ped["drive_lo_l"] = Steer(SIT_LOW), ped["drive_lo_r"] = Mirrored(Steer(SIT_LOW));
}

// Shooting out of the side windows: the gun is always in the right hand.
static void AddDriveBys(MotionBook &ped) {
    // Degrees above zero aim to the left. The two sides have their own numbers and are not
    // mirrored, since a mirror would put the gun into the left hand: to the left the right arm
    // must cross the body, so the back turns further, 44 against 30.
    const auto driveBy = [](const Posed &in, float degrees) {
        const bool left = degrees > 0;
        const Posed turned = in.Back(2, left ? -4 : 4, left ? 44 : -30).Head(0, 0, left ? 40 : -50);
        const Posed out = left ? turned.R(-0.26f, 0.36f, -0.04f, 30) : turned.R(0.26f, 0.36f, -0.02f, 10);
        const Posed aim = (left ? out.L(0.06f, 0.24f, -0.30f) : out.L(-0.14f, 0.40f, -0.18f)).Aim(degrees);
        return Motion{ { { 0, in }, { 0.20f, aim }, { 0.40f, aim } }, BONES_UPPER };
    };
    ped["driveby_l"] = driveBy(SIT_CAR, 90), ped["driveby_r"] = driveBy(SIT_CAR, -90);
    ped["drivebyl_l"] = driveBy(SIT_LOW, 90), ped["drivebyl_r"] = driveBy(SIT_LOW, -90);
    ped["car_lb"] = {
        { { 0, SIT_CAR },
          { 0.35f, SIT_CAR.Back(4, 4, -44).Head(0, 0, -70).R(0.30f, 0.10f, 0.02f, 60).L(-0.20f, 0.42f, -0.14f, 10) },
          { 0.5f, SIT_CAR.Back(4, 4, -44).Head(0, 0, -70).R(0.30f, 0.10f, 0.02f, 60).L(-0.20f, 0.42f, -0.14f, 10) } },
        BONES_UPPER
    };
}

static void AddHelmMotions(MotionBook &ped) {
    // One foot stands ahead of the other and both hands are in front, so that Steer can bend the
    // same arms to either lock.
    const Posed helm = STAND.Hips(0, 0, 0.93f)
                           .Pelvis(4)
                           .Back(4)
                           .FL(0.18f, 0.10f)
                           .FR(0.18f, -0.06f, 0, 0, 16)
                           .LR(-0.02f, 0.38f, -0.28f, 10);
    ped["drive_boat"] = Breathe(helm, 3);
    ped["drive_boat_l"] = Steer(helm), ped["drive_boat_r"] = Mirrored(Steer(helm));
    // A look back over the right shoulder. Only the right arm is moved; the left keeps its place
    // from the helm, and the mask leaves the legs standing as they are.
    ped["drive_boat_back"] =
        Only(BONES_UPPER, { { { 0, helm },
                              { 0.35f, helm.Back(0, 0, -46).Head(0, 0, -70).R(0.14f, 0.10f, -0.44f) },
                              { 0.5f, helm.Back(0, 0, -46).Head(0, 0, -70).R(0.14f, 0.10f, -0.44f) } } });
}

static void AddRollsAndCrawls(MotionBook &ped) {
    // Out of a car that still moves.
    const Posed ball = STAND.Hips(0, 0, 0.26f).Pelvis(70, 0, 0).Back(40).Head(20).LR(0.0f, 0.30f, -0.20f, 20);
    // Since feet are places on the ground, they must be moved along with the hips. The left foot
    // counts to the left, hence minus x: at x = -0.90 it gets 1.02 and the right one -0.78, which
    // is 0.12 to either side of the body.
    const auto curled = [&](float turn, float x, float y) {
        Posed p = ball.Hips(x, y, 0.24f);
        p.pelvis = { 80, turn, 0 };
        return p.FL(0.12f - x, y - 0.26f, 0.10f, -80).FR(0.12f + x, y - 0.26f, 0.10f, -80);
    };
    // Starts in SIT_CAR without InSeat, so the distances count from the seat and not from the
    // door. The turn goes on from -50 over -170 to -290 instead of starting again, which keeps the
    // body rolling in one direction.
    ped["car_rollout_lhs"] = { { { 0, SIT_CAR },
                                 { 0.14f, SIT_CAR.Hips(-0.30f, 0.04f, 0.60f)
                                              .Pelvis(20, -30)
                                              .Back(20)
                                              .FL(0.60f, 0.30f, 0.20f)
                                              .FR(-0.20f, 0.40f, 0.30f)
                                              .LR(0.10f, 0.30f, -0.10f, 20) },
                                 { 0.34f, curled(-50, -0.90f, 0.30f) },
                                 { 0.54f, curled(-170, -1.30f, 0.60f) },
                                 { 0.74f, curled(-290, -1.55f, 0.85f) },
                                 { 0.95f, LIE_BACK.Move(-1.70f, 1.0f) },
                                 { 1.25f, LIE_BACK.Move(-1.70f, 1.0f) } } };
    // Out of a car that lies on its roof.
    const Posed crawl = LIE_FRONT.Hips(0, 0, 0.20f)
                            .Pelvis(80)
                            .Back(-14)
                            .Head(-30)
                            .FL(0.14f, -0.60f, 0.04f, -100)
                            .FR(0.14f, -0.76f, 0.0f, -120);
    // The person lies to the right, turned a quarter to the left, and crawls towards the origin:
    // 0.9, 0.6, 0.2. The arms change roles between the two crawling keys. The turn is undone only
    // while rising, so the motion ends in plain STAND.
    ped["car_crawloutrhs"] = {
        { { 0, Placed(LIE_FRONT, 90, { 0.9f, 0 }) },
          { 0.45f, Placed(crawl.L(0.06f, 0.20f, 0.40f, 30).R(0.10f, 0.26f, 0.0f, 20), 90, { 0.6f, 0 }) },
          { 0.90f, Placed(crawl.R(0.06f, 0.20f, 0.40f, 30).L(0.10f, 0.26f, 0.0f, 20), 90, { 0.2f, 0 }) },
          { 1.40f, Placed(STAND.Hips(0.02f, -0.04f, 0.42f)
                              .Pelvis(40)
                              .Back(20)
                              .Head(-20)
                              .FL(0.14f, 0.10f, 0.02f, -20)
                              .FR(0.15f, -0.10f, 0.05f, -34)
                              .LR(0.06f, 0.34f, -0.34f, 10),
                          70) },
          { 1.90f, STAND } }
    };
}

// Bent down to the window of a car, arms on the sill.
static void AddTalkAtWindow(MotionBook &ped) {
    const Posed lean = STAND.Hips(0, -0.14f, 0.88f)
                           .Pelvis(40)
                           .Back(12)
                           .Head(-34)
                           .FL(0.10f, -0.04f)
                           .FR(0.06f, -0.30f, 0.02f, -20, 16)
                           .LTo({ -0.20f, 0.34f, 1.02f }, 50)
                           .RTo({ 0.20f, 0.34f, 1.02f }, 50);
    Posed sway = lean;
    sway.hips.x += 0.05f, sway.pelvis.right -= 5, sway.head.left += 14, sway.head.right += 8;
    // Begins and ends in the same pose so that it can run round without a jump. The mirrored sway
    // in between shifts the weight to the other side.
    ped["car_hookertalk"] = { { { 0, lean }, { 0.9f, sway }, { 1.8f, lean }, { 2.6f, Mirrored(sway) }, { 3.4f, lean } },
                              BONES_ALL,
                              true };
}

// Each group writes its own names and reads nothing that another group has stored, so their order
// does not matter.
void AddCarMotions(MotionBook &ped) {
    AddDoorMotions(ped);
    AddQuickRobbery(ped);
    AddSeatMotions(ped);
    AddDriveBys(ped);
    AddHelmMotions(ped);
    AddRollsAndCrawls(ped);
    AddTalkAtWindow(ped);
}

// Vans are entered from behind, buses from the side: here people look at the vehicle.
static void AddVanMotions(MotionBook &van) {
    // How far ahead of the start the person ends up, and the height the feet are derived from:
    // they are placed at 0.35 * 0.5 = 0.175.
    const float inside = 1.5f, floor = 0.35f;
    const Posed grip = STAND.Hips(0, 0.02f, 0.95f).RTo({ 0.16f, 0.50f, 1.05f });
    const Posed crouched = CROUCH.Hips(0, inside - 0.02f, 0.62f)
                               .FL(0.13f, inside + 0.16f, floor * 0.5f)
                               .FR(0.13f, inside - 0.16f, floor * 0.5f, -30);
    const Motion open{ { { 0, STAND },
                         { 0.30f, grip },
                         { 0.38f, grip },
                         { 0.58f, STAND.Hips(0, -0.10f, 0.94f).FL(0.12f, -0.14f).RTo({ 0.50f, 0.22f, 1.05f }) },
                         { 0.8f, STAND } } };
    const Motion in{
        { { 0, STAND },
          { 0.35f, STAND.Hips(0, 0.20f, 0.98f).Pelvis(20).FR(0.12f, 0.52f, 0.46f, 0).LR(0.20f, 0.34f, -0.04f, 20) },
          { 0.75f, crouched.Move(0, -0.6f) },
          { 1.15f, crouched } }
    };
    // The person looks inwards after climbing in, so the body turns 150 degrees to the right to
    // reach the doors behind, then comes back to the same crouch.
    const Posed pull = crouched.Pelvis(20, 0, -150).Back(10).Head(0);
    const Motion close{ { { 0, crouched },
                          { 0.35f, pull.R(0.06f, 0.44f, -0.10f) },
                          { 0.80f, pull.R(0.02f, 0.22f, -0.20f) },
                          { 1.05f, crouched } } };
    Motion out = Reversed(in);
    // The first key must stay at 0, so only the later ones move and just the first stretch grows
    // longer. Getting in has keys at 0, 0.35, 0.75 and 1.15; reversed they are 0, 0.40, 0.80 and
    // 1.15, and then 0, 0.50, 0.90 and 1.25.
    for(Key &key : out.keys)
        key.time += key.time > 0 ? 0.1f : 0;
    for(const auto &[name, motion] :
        { std::pair{ "van_open", &open }, { "van_getin", &in }, { "van_close", &close }, { "van_getout", &out } }) {
        // Here the plain name is the mirrored motion and the one with an l at the end is as
        // written, unlike the _lhs and _rhs of the cars.
        van[std::string(name) + "l"] = *motion;
        van[name] = Mirrored(*motion);
    }
}

static void AddCoachMotions(MotionBook &coach) {
    const Posed wait = STAND.Head(-6).R(0.02f, 0.34f, -0.14f);
    coach["coach_opnl"] = { { { 0, STAND }, { 0.30f, wait }, { 0.60f, wait }, { 0.90f, STAND } } };
    // One stair: the leading foot is 0.28 ahead and 0.22 higher, the other still on the stair
    // below. Move does not spare the feet their own y and z, as FL and FR set them anew.
    const auto step = [](float y, float z, bool left) {
        const Posed p = STAND.Move(0, y, z).Pelvis(12).Back(4).R(0.16f, 0.36f, -0.06f, 10);
        return left ? p.FL(0.10f, y + 0.28f, z + 0.22f).FR(0.10f, y - 0.10f, z, -30)
                    : p.FR(0.10f, y + 0.28f, z + 0.22f).FL(0.10f, y - 0.10f, z, -30);
    };
    // The numbers have to mesh. The second step puts the left foot at height 0.24 + 0.22 = 0.46,
    // which is the height of the third, where that foot carries the body.
    const Motion in{ { { 0, STAND },
                       { 0.25f, step(0.12f, 0.02f, false) },
                       { 0.60f, step(0.42f, 0.24f, true) },
                       { 0.95f, step(0.72f, 0.46f, false) },
                       { 1.25f, STAND.Move(0, 1.05f, 0.66f) } } };
    coach["coach_inl"] = in;
    coach["coach_outl"] = Reversed(in);
}

// Adds to the book only for these two blocks; with another name it stays as it was.
void AddOtherVehicleMotions(MotionBook &book, const std::string &block) {
    if(block == "van")
        AddVanMotions(book);
    if(block == "coach")
        AddCoachMotions(book);
}

} // namespace democity
