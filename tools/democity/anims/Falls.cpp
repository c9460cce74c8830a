/*
 * Makes the motions for being struck down, lying, getting up, jumping, falling from a height and
 * dodging, and stores them by name in a MotionBook. Shared poses at the top serve as stations, and
 * three builders string them into falls that differ in the first blow and the length. Falls end in
 * LIE_BACK or LIE_FRONT, and getting up starts from exactly these. Mirrored falls are repaired to
 * keep that true. The jumps borrow from the running motion, which has to be in the book before
 * AddFalls is called.
 */
#include "anims/Poses.h"

// Falls and deaths, getting up, jumps, and how people save themselves.
namespace democity {

static constexpr Posed KNEES = STAND.Hips(0, 0.02f, 0.48f)
                                   .Pelvis(8)
                                   .Back(14)
                                   .Head(20)
                                   .FL(0.12f, -0.40f, 0.02f, -70)
                                   .FR(0.12f, -0.44f, 0.02f, -70)
                                   .LR(0.10f, 0.06f, -0.50f);
// Built from KNEES, so the feet stay where they were while the hips sink and the body tips
// forward. This is the station between kneeling and lying on the front.
static constexpr Posed SLUMP = KNEES.Hips(0, 0.06f, 0.34f).Pelvis(56).Back(14).Head(0).LR(0.16f, 0.24f, -0.30f);
// Both ways of getting up pass through this pose, and so does the collapse after a deep fall.
static constexpr Posed SQUAT = STAND.Hips(0.02f, -0.04f, 0.42f)
                                   .Pelvis(30)
                                   .Back(20)
                                   .Head(-20)
                                   .FL(0.14f, 0.10f, 0.02f, -20, 14)
                                   .FR(0.15f, -0.10f, 0.05f, -34, 14)
                                   .LR(0.06f, 0.34f, -0.34f, 10);
static constexpr Posed PRESS_UP = LIE_FRONT.Hips(0, -0.04f, 0.34f)
                                      .Pelvis(64)
                                      .Back(-6)
                                      .Head(-30)
                                      .FL(0.12f, -0.56f, 0.02f, -80)
                                      .FR(0.12f, -0.52f, 0.02f, -80)
                                      .LR(0.02f, 0.46f, -0.04f, 10, 0, -60);

static constexpr Posed SIT_DOWN = STAND.Hips(0, -0.08f, 0.24f)
                                      .Pelvis(-58)
                                      .Back(16)
                                      .Head(20)
                                      .FL(0.18f, 0.70f, 0.06f, 30, 16)
                                      .FR(0.14f, 0.62f, 0.04f, 20, 12)
                                      .LR(0.30f, -0.10f, -0.30f, 20);
// The pose of the flight: the glide of a jump and that of a fall pass from this into FALLING,
// which changes only the feet.
static constexpr Posed TUCKED = STAND.Hips(0, 0, 0.98f)
                                    .Pelvis(12)
                                    .FL(0.10f, 0.34f, 0.36f, -10)
                                    .FR(0.10f, -0.34f, 0.30f, -50)
                                    .L(0.16f, 0.06f, -0.40f, 30)
                                    .R(0.10f, 0.34f, -0.12f, 20);
static constexpr Posed FALLING = TUCKED.FL(0.11f, 0.26f, 0.16f, 6).FR(0.11f, -0.16f, 0.20f, -30);
// Head first with the legs behind and above. The dive away from a car lowers it; the long fall to
// the front keeps it at full height.
static constexpr Posed DIVE = STAND.Hips(0, 0, 0.9f)
                                  .Pelvis(80)
                                  .Back(-16)
                                  .Head(-30)
                                  .LR(0.36f, 0.20f, 0.30f, 30)
                                  .FL(0.20f, -0.70f, 0.86f, -120)
                                  .FR(0.16f, -0.60f, 0.60f, -120);

static constexpr Posed THROWN = STAND.Hips(0, -0.10f, 0.80f)
                                    .Pelvis(-46)
                                    .Back(20)
                                    .Head(24)
                                    .FL(0.16f, 0.42f, 0.20f, 10)
                                    .FR(0.14f, 0.30f, 0.08f, 0)
                                    .LR(0.26f, 0.30f, -0.10f, 30);
static constexpr Posed PUSHED = STAND.Hips(0, 0.12f, 0.84f)
                                    .Pelvis(44)
                                    .Back(-12)
                                    .Head(-24)
                                    .FL(0.12f, -0.14f, 0.10f, -50)
                                    .FR(0.12f, 0.26f, 0.02f, -10)
                                    .LR(0.18f, 0.34f, 0.06f, 20);
static constexpr Posed LANDING = LIE_FRONT.Hips(0, 0.04f, 0.26f).Pelvis(72).LR(0.10f, 0.36f, 0.0f, 20).Head(-30);

// Falls end as getting up begins: on the back or on the front, in the middle of the person's place. The first four
// keys are the way down, the others lie.
constexpr size_t FIRST_LYING = 4;

// A small rebound after the impact: the hips come up by 0.07 and the back bends by 6, then the
// following key lies flat again.
static Posed Bounced(const Posed &lying) {
    Posed p = lying;
    p.hips.z += 0.07f, p.back.forward += 6;
    return p;
}

// The blow always comes at 0.10, while the rest stretches with the length. With 1.2 the keys are
// 0.10, 0.36, 0.624, 0.816, 0.96 and 1.2. The length must be above a third, or the third key would
// come before the blow.
static Motion FallToBack(const Posed &struck, float length) {
    return { { { 0, STAND },
               { 0.10f, struck },
               { 0.30f * length, THROWN },
               { 0.52f * length, SIT_DOWN },
               { 0.68f * length, LIE_BACK },
               { 0.80f * length, Bounced(LIE_BACK) },
               { length, LIE_BACK } } };
}

// The same plan with the poses of falling forward. It also has four keys on the way down, as
// MirroredFall expects from whatever it is given.
static Motion FallToFront(const Posed &struck, float length) {
    return { { { 0, STAND },
               { 0.10f, struck },
               { 0.30f * length, PUSHED },
               { 0.54f * length, LANDING },
               { 0.70f * length, LIE_FRONT },
               { 0.80f * length, Bounced(LIE_FRONT) },
               { length, LIE_FRONT } } };
}

// Sinks over the knees instead of being thrown, and does not rebound. Lying still begins at key 4,
// so FIRST_LYING holds here too.
static Motion Crumple(const Posed &struck, float length) {
    return { { { 0, STAND },
               { 0.12f, struck },
               { 0.42f * length, KNEES },
               { 0.62f * length, SLUMP },
               { 0.82f * length, LIE_FRONT },
               { length, LIE_FRONT } } };
}

// Once round on the way down.
static Motion FallSpinning() {
    Motion m =
        FallToBack(STAND.Pelvis(-6, -8, 30).Back(0, -10, 30).Head(0, -10, 30).LR(0.34f, 0.06f, -0.30f, 40), 1.2f);
    // The turn is spread over the way down: 200 degrees in the air, 330 when sitting down.
    m.keys[2].pose = Placed(m.keys[2].pose, 200), m.keys[3].pose = Placed(m.keys[3].pose, 330);
    // Lying at 360 looks the same as lying at 0, but it carries on from 330. With 0 the body would
    // turn all the way back during the last stretch.
    for(size_t i = FIRST_LYING; i < m.keys.size(); i++)
        m.keys[i].pose = Placed(m.keys[i].pose, 360);
    return m;
}

// To the other side, but down in the same way. A fall that turned once round to its left has turned to its right then.
static Motion MirroredFall(const Motion &fall, float turns = 0) {
    Motion m = Mirrored(fall);
    // The lying keys are taken from the unmirrored fall, because getting up starts from the plain
    // lying pose. For a spin these keys stand at 360, while the mirrored way down has reached
    // -330; 360 - 720 = -360 carries on in that direction. With no turns they are used as they
    // are.
    for(size_t i = FIRST_LYING; i < m.keys.size(); i++)
        m.keys[i].pose = Placed(fall.keys[i].pose, -720 * turns);
    return m;
}

static void AddKnockDowns(MotionBook &ped) {
    ped["ko_shot_front"] = Crumple(STAND.Pelvis(-6).Back(-16).Head(-10).LR(0.18f, 0.12f, -0.42f, 20), 1.5f);
    ped["ko_shot_face"] = Crumple(STAND.Pelvis(-12).Back(-14).Head(-44).LR(0.16f, 0.20f, -0.20f, 20), 1.3f);
    // Written out by hand because it changes direction: down to the knees, then back over sitting
    // onto the back. The arms stay at the belly until the last key, which is plain LIE_BACK again
    // for getting up.
    ped["ko_shot_stom"] = { { { 0, STAND },
                              { 0.12f, STAND.Hips(0, -0.10f, 0.88f).Pelvis(30).Back(24).LR(-0.10f, 0.18f, -0.36f, 20) },
                              { 0.50f, KNEES.Back(30).LR(-0.10f, 0.18f, -0.36f, 20) },
                              { 0.90f, SIT_DOWN },
                              { 1.15f, LIE_BACK.LR(-0.10f, 0.14f, -0.34f, 20) },
                              { 1.50f, LIE_BACK } } };
    ped["ko_shot_armr"] =
        FallToFront(STAND.Pelvis(0, 6, -24).Back(-4, 8, -34).Head(0, 8, 10).R(0.30f, -0.16f, -0.36f, 20), 1.2f);
    // The mirrored falls read their partner back from the book, so that one has to be stored
    // first.
    ped["ko_shot_arml"] = MirroredFall(ped["ko_shot_armr"]);
    ped["ko_shot_legr"] = FallToBack(
        STAND.Hips(0.08f, 0, 0.84f).Pelvis(10, 14).FR(0.14f, -0.20f, 0.12f, -40).LR(0.16f, 0.14f, -0.40f, 20), 1.3f);
    ped["ko_shot_legl"] = MirroredFall(ped["ko_shot_legr"]);
    // Struck from the front one falls on the back, from behind on the front, with the first pose
    // already leaning that way.
    ped["ko_skid_front"] = FallToBack(STAND.Pelvis(-20).Back(-8).Head(-24).LR(0.24f, 0.20f, -0.30f, 30), 1.1f);
    ped["ko_skid_back"] = FallToFront(STAND.Pelvis(20).Back(-20).Head(-30).LR(0.26f, -0.10f, -0.38f, 20), 1.1f);
    ped["ko_spin_l"] = FallSpinning();
    // Mirroring turns the spin the other way; the 1 tells MirroredFall to take two full turns off
    // the lying keys.
    ped["ko_spin_r"] = MirroredFall(FallSpinning(), 1);
    ped["kd_right"] = FallToFront(STAND.Pelvis(6, 30).Back(0, 14).Head(0, -20).LR(0.34f, 0.06f, -0.24f, 40), 0.95f);
    ped["kd_left"] = MirroredFall(ped["kd_right"]);
}

static void AddGettingUp(MotionBook &ped) {
    // A jolt for somebody already down. It starts and ends in the plain lying pose, so it can come
    // between a fall and getting up without moving the person.
    ped["floor_hit"] = { { { 0, LIE_BACK },
                           { 0.10f,
                             LIE_BACK.Back(24).Head(30).FL(0.14f, 0.66f, 0.14f, 30).LR(0.10f, 0.14f, -0.38f, 20) },
                           { 0.55f, LIE_BACK } } };
    ped["floor_hit_f"] = { { { 0, LIE_FRONT },
                             { 0.10f, LIE_FRONT.Hips(0, 0, 0.17f).Back(-16).Head(-30).LR(0.16f, 0.10f, 0.10f, 40) },
                             { 0.55f, LIE_FRONT } } };

    // Half sitting with the hands behind the body. It keeps the feet of SIT_DOWN, so they are
    // already in front when the weight goes over them into the squat.
    const Posed propped = SIT_DOWN.Hips(0, -0.06f, 0.22f).Pelvis(-20).Back(24).Head(-4).LR(0.22f, -0.16f, -0.38f, 10);
    ped["getup"] = { { { 0, LIE_BACK },
                       { 0.40f, propped },
                       { 0.80f, SQUAT },
                       { 1.10f, STAND.Hips(0, 0, 0.82f).Pelvis(20).Back(12).LR(0.08f, 0.16f, -0.46f) },
                       { 1.40f, STAND } } };
    // From the front the arms press the body up first, then the legs come under it. From the squat
    // on it takes the same times as getting up from the back and also ends at 1.40.
    ped["getup_front"] = { { { 0, LIE_FRONT },
                             { 0.35f, PRESS_UP },
                             { 0.80f, SQUAT.Pelvis(44) },
                             { 1.10f, STAND.Hips(0, 0, 0.82f).Pelvis(22).Back(10).LR(0.08f, 0.16f, -0.46f) },
                             { 1.40f, STAND } } };
}

// Jumps. The body flies by itself: these only hold the limbs.
static void AddJumps(MotionBook &ped) {
    ped["jump_launch"] = { { { 0, STAND },
                             { 0.12f, STAND.Hips(0, 0.02f, 0.78f).Pelvis(24).Back(8).LR(0.12f, -0.20f, -0.44f) },
                             { 0.24f, STAND.Hips(0, 0.06f, 1.0f)
                                          .Pelvis(8)
                                          .FL(0.10f, 0.14f, 0.20f, -20)
                                          .FR(0.10f, -0.12f, 0.06f, -60)
                                          .LR(0.10f, 0.30f, -0.02f, 20) } } };
    // Clears bit 0, so the bone with number 0 is not driven by this motion. The landing gets the
    // same mask.
    ped["jump_launch"].bones = BONES_ALL & ~1u;
    // Starts in the last pose of the launch, read back from the book, so the launch has to be
    // stored first. Changing its last key changes this motion too.
    ped["jump_glide"] = { { { 0, ped["jump_launch"].keys.back().pose }, { 0.25f, TUCKED }, { 0.7f, FALLING } } };
    // Taken from the book, so the running motion must have been added before. The landing runs out
    // into its stride at 0.34 instead of coming to a stand.
    Motion run = ped["run_player"];
    ped["jump_land"] = { { { 0, TUCKED.FL(0.11f, 0.24f, 0.04f, 4) },
                           { 0.14f, Posed(run.At(0.16f)).Move(0, -0.4f).Hips(0, 0.25f, 0.80f) },
                           { 0.36f, Posed(run.At(0.34f)).Move(0, -0.25f) } } };
    ped["jump_land"].bones = BONES_ALL & ~1u;
}

static void AddDeepFalls(MotionBook &ped) {
    const Posed flail = STAND.Hips(0, 0, 1.0f)
                            .Pelvis(10)
                            .FL(0.20f, 0.16f, 0.20f, -20)
                            .FR(0.18f, -0.26f, 0.16f, -40)
                            .L(0.44f, 0.10f, 0.16f, 30)
                            .R(0.42f, 0.14f, 0.24f, 30);
    ped["fall_glide"] = { { { 0, TUCKED }, { 0.5f, FALLING } } };
    // The opposite swing of the same pose. The fall goes from flail to this and back, with the two
    // arms trading numbers in the second half.
    Posed other = flail.Mirror();
    other.hips.z = 1.0f;
    // The last pose is the first again, so the motion can go round for as long as the fall lasts.
    ped["fall_fall"] = { { { 0, flail },
                           { 0.18f, flail.L(0.34f, -0.16f, 0.30f, 30).R(0.34f, 0.34f, 0.10f, 30) },
                           { 0.36f, other },
                           { 0.54f, other.R(0.34f, -0.16f, 0.30f, 30).L(0.34f, 0.34f, 0.10f, 30) },
                           { 0.72f, flail } },
                         BONES_ALL,
                         true };
    // Landing starts at once, so it begins in the pose of the flight.
    ped["fall_land"] = { { { 0, FALLING },
                           { 0.12f,
                             STAND.Hips(0, -0.06f, 0.60f).Pelvis(32).Back(10).Head(-20).LR(0.22f, 0.14f, -0.38f, 20) },
                           { 0.50f, STAND } } };
    // Starts in the flailing pose, where the long fall leaves off. It contains its own getting up:
    // lying from 0.60 to 0.90, then by the same stations as getup_front to STAND at 2.20.
    ped["fall_collapse"] = { { { 0, flail },
                               { 0.16f, SQUAT.Hips(0, 0, 0.32f) },
                               { 0.36f, SLUMP },
                               { 0.60f, LIE_FRONT },
                               { 0.90f, LIE_FRONT },
                               { 1.30f, PRESS_UP },
                               { 1.75f, SQUAT },
                               { 2.20f, STAND } } };
    const Posed tumble = STAND.Hips(0, 0, 0.9f)
                             .Pelvis(-70)
                             .Back(20)
                             .Head(10)
                             .LR(0.40f, 0.10f, 0.10f, 40)
                             .FL(0.20f, 0.66f, 0.80f, 0)
                             .FR(0.16f, 0.60f, 0.60f, 0);
    // At 0.667 the first pose comes back, so the tumbling closes on itself up to there. Only the
    // last third goes down, and it ends in LIE_BACK, ready for getup.
    ped["fall_back"] = { { { 0, tumble },
                           { 0.33f, tumble.Hips(0, 0, 0.9f)
                                        .Pelvis(-96)
                                        .L(0.30f, 0.34f, 0.16f, 40)
                                        .R(0.40f, -0.10f, 0.10f, 40)
                                        .FL(0.18f, 0.60f, 1.0f, 0)
                                        .FR(0.20f, 0.70f, 0.86f, 0) },
                           { 0.667f, tumble },
                           { 0.85f, LIE_BACK.Hips(0, 0, 0.2f) },
                           { 1.0f, LIE_BACK } } };
    // The counterpart on the front with the same times: tumbling until 0.667, then down into
    // LIE_FRONT, from which getup_front starts.
    ped["fall_front"] = { { { 0, DIVE },
                            { 0.33f, DIVE.Hips(0, 0, 0.9f)
                                         .Pelvis(100)
                                         .L(0.30f, 0.40f, 0.10f, 30)
                                         .R(0.44f, 0.0f, 0.20f, 30)
                                         .FL(0.18f, -0.60f, 0.66f, -120)
                                         .FR(0.20f, -0.72f, 0.90f, -120) },
                            { 0.667f, DIVE },
                            { 0.85f, LIE_FRONT.Hips(0, 0, 0.2f) },
                            { 1.0f, LIE_FRONT } } };
}

static void AddEvasions(MotionBook &ped) {
    // Out of the way of a car: a step backwards, away from what he looks at,
    ped["ev_step"] = {
        { { 0, STAND },
          { 0.14f, STAND.Hips(0, -0.12f, 0.90f).Pelvis(-4).FR(0.12f, -0.40f, 0.10f).LR(0.20f, 0.24f, -0.26f, 20) },
          { 0.34f, STAND.Hips(0, -0.56f, 0.90f)
                       .Pelvis(-6)
                       .FR(0.12f, -0.62f)
                       .FL(0.12f, -0.24f, 0.10f, 20)
                       .LR(0.26f, 0.20f, -0.20f, 30) },
          { 0.70f, STAND.Move(0, -0.80f) } }
    };
    // or a jump to the front that ends a quarter turn to the right.
    ped["ev_dive"] = { { { 0, STAND },
                         { 0.14f, STAND.Hips(0, 0.16f, 0.74f).Pelvis(36).LR(0.10f, -0.10f, -0.46f) },
                         { 0.34f, Placed(DIVE.Hips(0, 0, 0.62f)
                                             .Pelvis(70)
                                             .LR(0.06f, 0.36f, 0.26f)
                                             .FL(0.14f, -0.76f, 0.30f, -110)
                                             .FR(0.12f, -0.80f, 0.20f, -110),
                                         -20, { 0, 0.95f }) },
                         { 0.56f, Placed(LIE_FRONT.Hips(0, 0, 0.14f), -70, { 0, 1.75f }) },
                         { 1.10f, Placed(LIE_FRONT, -90, { 0, 2.05f }) } } };
    // Ends on the front with the hips at 0.9, so the body floats above the height of somebody
    // lying on the ground. Nothing here leads back to standing.
    ped["drown"] = { { { 0, STAND.LR(0.40f, 0.10f, 0.10f, 30) },
                       { 0.6f, STAND.Pelvis(-14).Head(-30).FL(0.16f, 0.16f, 0.16f, -30).LR(0.34f, 0.16f, 0.32f, 30) },
                       { 1.2f, STAND.Pelvis(-20).Head(-36).FR(0.16f, 0.20f, 0.16f, -30).LR(0.44f, 0.14f, 0.06f, 30) },
                       { 2.2f, LIE_FRONT.Hips(0, 0, 0.9f)
                                   .FL(0.2f, -0.7f, 0.5f, -110)
                                   .FR(0.2f, -0.66f, 0.6f, -110)
                                   .LR(0.34f, 0.30f, 0.16f, 30) } } };
}

// The groups read back only what they have stored themselves, apart from the running motion that
// AddJumps needs. So they may change places, but the walks and runs must come before all this.
void AddFalls(MotionBook &ped) {
    AddKnockDowns(ped);
    AddGettingUp(ped);
    AddJumps(ped);
    AddDeepFalls(ped);
    AddEvasions(ped);
}

} // namespace democity
