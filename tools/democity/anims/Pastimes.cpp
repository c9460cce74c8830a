/*
 * Puts motions made of hand-set poses into the book. Each builds on a shared pose such as STAND,
 * CROUCH or SIT_BENCH, and every call on it returns a changed copy, so the keys differ only in
 * what is named. Motions that follow one another share the pose in which they meet, as with the
 * telephone and the bench. Some are limited to the upper bones, so that the legs can do something
 * else meanwhile.
 */
#include "anims/Poses.h"

// What people do with their time: talking, sitting, telephoning, waiting, being afraid.
namespace democity {

static void AddGestures(MotionBook &ped) {
    // Who looks about, hails a taxi or scratches his head stands still meanwhile: these move the legs as well.
    ped["idle_hbhb"] = Repeated({ { { 0, STAND },
                                    { 0.6f, STAND.Back(0, 0, 14).Head(0, 2, 40) },
                                    { 1.3f, STAND.Back(0, 0, 14).Head(0, 2, 44) },
                                    { 2.1f, STAND.Back(0, 0, -12).Head(0, -2, -40) },
                                    { 2.8f, STAND.Back(0, 0, -12).Head(0, -2, -42).R(-0.02f, 0.16f, -0.40f) },
                                    { 3.5f, STAND } } });
    // A call replaces its whole part of the body, and angles left out become 0: open.Head(6) no
    // longer has the 4 degrees to the right that are set here.
    const Posed open = STAND.R(0.14f, 0.28f, -0.24f, 10, -50).Head(-2, 4);
    // Hips and legs are not in the mask and go on with what they were doing. At 2.10 s the pose
    // comes from STAND and not from open, which brings the right arm down while the left one
    // talks.
    ped["idle_chat"] =
        Only(BONES_UPPER, Repeated({ { { 0, STAND },
                                       { 0.40f, open },
                                       { 0.75f, open.R(0.06f, 0.34f, -0.16f, 10, -40).Head(6) },
                                       { 1.10f, open.L(0.14f, 0.26f, -0.26f, 10, -50) },
                                       { 1.60f, open.LR(0.20f, 0.24f, -0.26f, 20, -60).Head(-4, -6).Back(-4) },
                                       { 2.10f, STAND.L(-0.02f, 0.24f, -0.28f).Head(4) },
                                       { 2.60f, open.R(0.0f, 0.26f, -0.04f, 10, -20).Head(0, 6) },
                                       { 3.60f, STAND } } }));
    const Posed hail = STAND.R(0.16f, 0.20f, 0.44f, 10).Head(-6, 0, 10).Back(-2, -4);
    // Two waves, each 10 cm outwards and back within half a second. The whole body is moved and
    // the motion plays once.
    ped["idle_taxi"] = { { { 0, STAND },
                           { 0.35f, hail },
                           { 0.60f, hail.R(0.26f, 0.16f, 0.40f, 10) },
                           { 0.85f, hail },
                           { 1.10f, hail.R(0.26f, 0.16f, 0.40f, 10) },
                           { 1.35f, hail },
                           { 1.80f, STAND } } };
    // RTo() takes a point in the person's space, here 1.80 m above the ground, and turns it into a
    // place seen from the shoulder. Changes to hips or trunk belong before it, otherwise the hand
    // misses the head.
    const Posed scratch = STAND.Head(12, 8).RTo({ 0.09f, 0.00f, 1.80f }, 50);
    ped["xpressscratch"] = { { { 0, STAND },
                               { 0.40f, scratch },
                               { 0.55f, scratch.RTo({ 0.11f, -0.05f, 1.77f }, 50) },
                               { 0.70f, scratch },
                               { 0.85f, scratch.RTo({ 0.11f, -0.05f, 1.77f }, 50) },
                               { 1.0f, scratch },
                               { 1.5f, STAND } } };
    // The third angle is positive to the left, so the look goes left first. The 2 degrees more at
    // the end of each look keep the head from freezing while it waits.
    ped["roadcross"] = Repeated({ { { 0, STAND },
                                    { 0.4f, STAND.Back(4, 0, 10).Head(0, 0, 58) },
                                    { 1.0f, STAND.Back(4, 0, 10).Head(0, 0, 60) },
                                    { 1.6f, STAND.Back(4, 0, -10).Head(0, 0, -58) },
                                    { 2.2f, STAND.Back(4, 0, -10).Head(0, 0, -60) },
                                    { 2.7f, STAND } } });
    const Posed insult = STAND.R(0.02f, 0.36f, 0.10f, 10).Head(-4).Back(4);
    // The hand shoots up 20 cm and forward 16 cm in 0.12 s, then creeps on by a few centimetres
    // for 0.41 s. This contrast makes the gesture sharp.
    ped["fucku"] = Only(BONES_UPPER, { { { 0, STAND },
                                         { 0.22f, insult.R(0.0f, 0.20f, -0.10f, 10) },
                                         { 0.34f, insult },
                                         { 0.75f, insult.R(0.02f, 0.38f, 0.14f, 10) },
                                         { 1.15f, STAND } } });

    // The turn goes half round; when it is over the person is turned for good and stands as at the start.
    ped["turn_180"] = { { { 0, STAND },
                          { 0.25f, Placed(STAND.Hips(0, 0, 0.94f).Head(0, 0, 40).Back(0, 0, 16), 40) },
                          { 0.55f, Placed(STAND.Hips(0, 0, 0.945f).Head(0, 0, 24).FL(0.10f, 0.04f, 0.05f, -10), 110) },
                          { 0.85f, Placed(STAND.Hips(0, 0, 0.95f).FR(0.10f, 0.0f, 0.04f, -10), 165) },
                          { 1.05f, Placed(STAND, 180) } } };
}

// Arms up, heads down.
static void AddThreats(MotionBook &ped) {
    // The turns of pelvis, back and head add up to 0 (-14 + 6 + 8), so the body stands at an angle
    // while the face looks straight ahead. R() writes the arm anew and keeps only its fingers, so
    // Aim() must follow it.
    const Posed arrest = STAND.Hips(0, -0.04f, 0.90f)
                             .Pelvis(8, 0, -14)
                             .Back(2, 0, 6)
                             .Head(0, 0, 8)
                             .FL(0.16f, 0.18f, 0, 0, 4)
                             .FR(0.18f, -0.16f, 0, 0, 34)
                             .R(-0.14f, 0.46f, 0.02f)
                             .Aim()
                             .L(-0.18f, 0.44f, -0.02f);
    // At 0.30 s the new R() drops the aim, and the weapon is pointed only as it arrives. The same
    // pose at 0.50 and 1.0 s holds the arms still.
    ped["arrestgun"] = {
        { { 0, STAND }, { 0.30f, arrest.R(0.0f, 0.30f, -0.24f) }, { 0.50f, arrest }, { 1.0f, arrest } }
    };
    const Posed up = STAND.LR(0.24f, 0.06f, 0.34f, 40, 0, 0).Head(-4);
    ped["handsup"] = { { { 0, STAND }, { 0.35f, up }, { 0.8f, up.LR(0.22f, 0.08f, 0.36f, 40) } } };
    // Pelvis, back and head bend forward by 34 + 34 + 24 = 92 degrees together, and the hips sink
    // 40 cm below standing.
    const Posed cower = STAND.Hips(0, -0.06f, 0.56f)
                            .Pelvis(34)
                            .Back(34)
                            .Head(24)
                            .FL(0.12f, 0.08f, 0.03f, -20)
                            .FR(0.12f, -0.10f, 0.05f, -34)
                            .LR(-0.06f, 0.14f, 0.22f, 60);
    // The back trembles by 4 degrees, once every 0.6 s, before the person gets up again.
    ped["handscower"] = { { { 0, STAND },
                            { 0.28f, cower },
                            { 0.60f, cower.Back(38) },
                            { 0.90f, cower },
                            { 1.20f, cower.Back(38) },
                            { 1.70f, STAND } } };
    // Keeps hips and feet of CROUCH. Its turns to the side are gone, because Pelvis(), Back() and
    // Head() are called with the forward angle alone.
    const Posed duck = CROUCH.Pelvis(38).Back(26).Head(10).LR(-0.04f, 0.16f, 0.18f, 50);
    ped["duck_down"] = { { { 0, STAND }, { 0.30f, duck }, { 0.6f, duck } } };
    // Starts in the pose in which duck_down ends and sinks 4 cm lower.
    ped["duck_low"] = { { { 0, duck }, { 0.5f, duck.Hips(0, -0.02f, 0.42f) } } };
    // The end of weapon_crouch and both ends of rblock_cshoot, so shots can follow the crouch and
    // one another without a jump.
    const Posed ready = CROUCH.R(-0.06f, 0.30f, -0.20f).L(-0.10f, 0.32f, -0.22f);
    ped["weapon_crouch"] = { { { 0, STAND }, { 0.28f, ready }, { 0.5f, ready } } };
    // The hips rise 14 cm from the crouch while the feet stay where they are.
    const Posed blocked = CROUCH.Hips(0, -0.02f, 0.60f).R(-0.14f, 0.46f, 0.04f).Aim().L(-0.18f, 0.44f, 0.0f);
    // The recoil: within 0.08 s the right hand goes 6 cm back and 5 cm up. It needs its own Aim(),
    // because R() has cleared the one before.
    ped["rblock_cshoot"] = { { { 0, ready },
                               { 0.25f, blocked },
                               { 0.33f, blocked.R(-0.14f, 0.40f, 0.09f).Aim() },
                               { 0.50f, blocked },
                               { 0.9f, ready } } };
}

static void AddPhoneCalls(MotionBook &ped) {
    // The left arm with its clavicle and the legs are free for other motions. All three parts of a
    // call use this one mask, so no bone joins or leaves in between.
    const uint32_t call = BONES_RIGHT_ARM | BONES_HEAD | BONES_TRUNK | 1u << BONE_R_CLAVICLE;
    const Posed pocket = STAND.R(0.06f, -0.06f, -0.44f, 10), look = STAND.R(-0.02f, 0.28f, -0.18f, 10).Head(22);
    // The head leans right, towards the hand that holds the telephone.
    const Posed ear = STAND.Head(4, 10).RTo({ 0.12f, 0.04f, 1.66f }, 20);
    ped["phone_in"] =
        Only(call, { { { 0, STAND }, { 0.35f, pocket }, { 0.80f, look }, { 1.0f, look }, { 1.35f, ear } } });
    // The arm is not set again when the back turns: its values count from the shoulder, so the
    // hand goes along with the trunk. Both ends are the pose that phone_in leaves and phone_out
    // begins with.
    ped["phone_talk"] = Only(call, Repeated({ { { 0, ear },
                                                { 0.8f, ear.Back(2, 0, 6).Head(8, 12, 6) },
                                                { 1.7f, ear.Back(0, 0, -4).Head(-2, 8, -8) },
                                                { 2.6f, ear } } }));
    // The way of phone_in backwards, but quicker and without the pause to look.
    ped["phone_out"] = Only(call, { { { 0, ear }, { 0.30f, look }, { 0.60f, pocket }, { 0.95f, STAND } } });
}

static void AddSitting(MotionBook &ped) {
    // On the way down and up alike, the trunk bends forward while the hips go back, which keeps
    // the weight above the feet.
    const Posed bend = STAND.Hips(0, -0.22f, 0.76f).Pelvis(34).Back(10).Head(-20).LR(0.04f, 0.20f, -0.42f);
    // The hips end 42 cm behind the person's place and the feet stay within 2 cm of where they
    // stood, so that place lies in front of the bench. The trunk is still bent when the seat is
    // reached and leans back afterwards.
    ped["seat_down"] = {
        { { 0, STAND }, { 0.45f, bend }, { 0.95f, SIT_BENCH.Pelvis(6).Back(12) }, { 1.25f, SIT_BENCH } }
    };
    // First the trunk comes forward with the hips still on the seat; only then do they lift.
    ped["seat_up"] = {
        { { 0, SIT_BENCH }, { 0.30f, SIT_BENCH.Pelvis(36).Back(14).Head(-20) }, { 0.70f, bend }, { 1.15f, STAND } }
    };
    // Hips and feet are the same in all keys, so nothing slides on the seat.
    ped["seat_idle"] = Repeated({ { { 0, SIT_BENCH },
                                    { 0.9f, SIT_BENCH.Head(2, 0, 34).Back(8, 0, 6) },
                                    { 2.0f, SIT_BENCH.Head(10, 0, 4).Back(14) },
                                    { 3.1f, SIT_BENCH.Head(0, 4, -36).L(0.0f, 0.20f, -0.28f) },
                                    { 4.0f, SIT_BENCH } } });
}

static void AddWorkOfHands(MotionBook &ped) {
    const Posed keys = STAND.Pelvis(6).Head(18).R(-0.08f, 0.34f, -0.20f, 5);
    // The keys are laid out over 5.5 s, and the factor contains that same number: if the last key
    // moves, it has to change too. The hand goes to the side before and after, at 0.6 and 4.9 s.
    ped["atm"] = Slower(4.0f / 5.5f, { { { 0, STAND },
                                         { 0.6f, STAND.R(0.04f, -0.06f, -0.42f, 10) },
                                         { 1.2f, keys },
                                         { 1.6f, keys.R(-0.10f, 0.36f, -0.16f, 5) },
                                         { 1.9f, keys },
                                         { 2.2f, keys.R(-0.06f, 0.36f, -0.18f, 5) },
                                         { 2.6f, keys },
                                         { 3.6f, keys.Head(6) },
                                         { 4.2f, keys.R(-0.04f, 0.36f, -0.26f, 5) },
                                         { 4.9f, STAND.R(0.04f, -0.06f, -0.42f, 10) },
                                         { 5.5f, STAND } } });
    // Leaning back with the feet forward and off the ground, the left hand high on the rope and
    // the right one low beside the hip.
    const Posed rope = STAND.Hips(0, -0.20f, 0.98f)
                           .Pelvis(-24)
                           .Head(30)
                           .FL(0.12f, 0.36f, 0.30f, 20)
                           .FR(0.12f, 0.30f, 0.18f, 20)
                           .L(-0.10f, 0.20f, 0.34f, 10)
                           .R(0.10f, 0.04f, -0.38f);
    // Only the right foot moves, 8 cm up and back again. First and last pose are equal, so rounds
    // can follow each other.
    ped["abseil"] = { { { 0, rope }, { 0.5f, rope.FR(0.12f, 0.34f, 0.26f, 20) }, { 1.0f, rope } } };
    // Also the thumb on a detonator: the thing in the hand works after 0.4 s.
    ped["bomber"] = { { { 0, STAND },
                        { 0.33f, STAND.R(-0.02f, 0.30f, -0.18f, 10).Head(14) },
                        { 0.43f, STAND.R(-0.02f, 0.32f, -0.20f, 10).Head(16) },
                        { 0.63f, STAND.R(-0.02f, 0.30f, -0.18f, 10).Head(10) },
                        { 1.0f, STAND } } };
}

// The order of these calls is free: each group builds on constant poses and reads nothing from the
// book. A name that is already there gets the new motion.
void AddPastimes(MotionBook &ped) {
    AddGestures(ped);
    AddThreats(ped);
    AddPhoneCalls(ped);
    AddSitting(ped);
    AddWorkOfHands(ped);
}

} // namespace democity
