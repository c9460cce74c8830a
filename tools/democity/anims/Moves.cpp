/*
 * Fills the book with ways to walk, run, stop and stand, most of them made from numbers instead of
 * posed by hand. A Gait starts with the values of a walk or a run, a few fields are changed for
 * one kind of person, and Walk() turns it into a Motion that is stored under its name. Where the
 * hands carry something, a fixed upper body is laid over the same legs. The first steps come after
 * all this, because StepOff() needs finished walks and stances, which are read back from the book.
 */
#include "anims/Poses.h"

// Ways to walk, run and stand.
namespace democity {

// Everything but speed and length stays at the defaults of Gait, which describe a walk: at a
// contact of 0.6 both feet are down for 2 * 0.6 - 1 = 20 percent of the time. Speed times length
// is the way of two steps, so 1.45 m/s and 1.02 s give 1.48 m.
static Gait Walking(float speed, float length) {
    Gait g;
    g.speed = speed, g.length = length;
    return g;
}

static Gait Running(float speed, float length) {
    Gait g;
    g.speed = speed, g.length = length;
    // At 4 m/s and 0.70 s a foot stands for 0.27 s, in which the hips go 1.06 m. With ahead at
    // 0.36 it lands 0.38 m before them and leaves 0.68 m behind them.
    g.contact = 0.38f, g.ahead = 0.36f;
    g.width = 0.06f, g.lift = 0.27f, g.sink = 0.035f, g.bob = 0.03f;
    g.strike = 4, g.push = 48, g.lean = 8;
    g.sway = 0.01f, g.hipTurn = 9, g.hipTilt = 4;
    g.armSwing = 36, g.armBend = 88, g.armOut = 12, g.toesOut = 4;
    return g;
}

// The player's own: long steps, most of each in the air.
static Gait PlayerRunning(float speed, float length) {
    Gait g = Running(speed, length);
    g.contact = 0.30f, g.lift = 0.30f, g.lean = 10, g.armSwing = 42;
    return g;
}

// Changes a run further; what is not set here, such as width and hipTurn, remains that of
// Running(). The strike below 0 has the heel raised at landing, so the ball of the foot comes down
// first.
static Gait Sprinting(float speed, float length) {
    Gait g = Running(speed, length);
    g.contact = 0.28f, g.ahead = 0.3f;
    g.lift = 0.34f, g.lean = 14, g.armSwing = 56, g.armBend = 95, g.push = 56, g.strike = -6, g.sink = 0.03f;
    return g;
}

Motion StepOff(const Pose &idle, const Motion &walk, float seconds) {
    // The walk has its right foot somewhere else than the stance has. Moving the whole first pose
    // of the walk by the difference puts that sole where it already stands, so it does not slide.
    // Both motions need at least one key.
    const Vec2 shift = SolePlace(idle.rightLeg, 1) - SolePlace(walk.keys[0].pose.rightLeg, 1);
    const Posed end = Posed(walk.keys[0].pose).Move(shift.x, shift.y);
    Posed weight = idle, swing = end;
    // The hips go 3 cm to the right, over the foot that stays, and a little forward and down,
    // which frees the left foot to leave the ground.
    weight.hips += Vec3(0.03f, 0.036f, -0.01f); // seen at once: who presses a key waits for it
    weight.leftLeg.up = 0.03f, weight.leftLeg.toes = -14;
    // Blends every value of the pose, the legs too. The next line then sets right what a plain
    // blend gets wrong: the left foot has to clear the ground, and the right one must not begin to
    // roll or lift yet.
    for(int i = 0; i < Pose::NUM_VALUES; i++)
        swing.Values()[i] = Mix(idle.Values()[i], end.Values()[i], 0.45f);
    swing.leftLeg.up = 0.09f, swing.leftLeg.toes = -12, swing.rightLeg = idle.rightLeg;
    // For 0.28 s the keys lie at 0, 0.084, 0.19 and 0.28 s. The last one is the moved first pose
    // of the walk, so the walk can take over from there.
    return { { { 0, idle }, { seconds * 0.3f, weight }, { seconds * 0.68f, swing }, { seconds, end } } };
}

// Out of a run into standing: one more moment of it, the leading foot brakes, the other one comes beside it.
static Motion Stop() {
    // These are the numbers of run_player, so that the stop begins in exactly the pose in which
    // that run starts its round. Change them in both places.
    const Motion run = Walk(PlayerRunning(5.5f, 0.62f));
    const Posed brake = Posed()
                            .Hips(0, 0.58f, 0.88f)
                            .Pelvis(-12)
                            .Back(8)
                            .FL(0.09f, 0.86f, 0, 12)
                            .FR(0.08f, 0.30f, 0.12f, -45)
                            .LR(0.22f, 0.16f, -0.38f, 20);
    const Posed over = Posed()
                           .Hips(0, 0.82f, 0.91f)
                           .Pelvis(-5)
                           .Back(6)
                           .FL(0.10f, 0.86f)
                           .FR(0.12f, 0.94f, 0.02f, 8)
                           .LR(0.14f, 0.16f, -0.46f, 10);
    // Three keys from the run within 0.05 s carry its speed into the curve; a single one would
    // give only the pose. They end before the left foot lands at 1/15 s. Then the hips slow down:
    // 0.24 m in the 0.24 s from brake to over, and 0.04 m in the last 0.32 s.
    return { { { 0, run.At(0) },
               { 0.01f, run.At(0.01f) },
               { 0.05f, run.At(0.05f) },
               { 0.16f, brake },
               { 0.40f, over },
               { 0.72f, STAND.Move(0, 0.86f) } } };
}

// A standing person breathes, and shifts the weight a little.
Motion Breathe(const Pose &pose, float seconds, float amount) {
    // Legs are measured from the person's place and not from the hips, so the feet stay put while
    // the hips shift. Hands are measured from the shoulders and go along with the trunk.
    Posed in = pose, over = pose;
    in.back.forward -= 1.6f * amount, in.head.forward += 1.0f * amount;
    in.left.up += 0.006f * amount, in.right.up += 0.006f * amount;
    over.hips.x += 0.012f * amount, over.pelvis.right -= 0.8f * amount, over.back.right += 1.0f * amount;
    over.head.left += 5 * amount;
    // The chest is filled twice in a round, on the way to the shifted weight and on the way back,
    // so 4 seconds hold two breaths. The round closes without a jump because it ends in the pose
    // it began with.
    Motion m{
        { { 0, pose }, { seconds * 0.25f, in }, { seconds * 0.5f, over }, { seconds * 0.75f, in }, { seconds, pose } }
    };
    m.repeats = true;
    return m;
}

// What hands carry while the legs go on.
struct Loads {
    Posed rifle = Posed().Back(2, 0, -12).Head(0, 0, 10).R(0.00f, 0.16f, -0.30f, 20).LOn(FORE_END);
    Posed saw = Posed().Back(4, 0, -8).Head(0, 0, 6).R(0.04f, 0.14f, -0.38f, 10).Aim(0, 40).LOn(FRONT_HANDLE);
    Posed rocket = Posed().Back(2, 0, -14).Head(0, 8, 12).R(0.02f, 0.18f, -0.05f, 0).Aim(0, -8).LOn(FORE_END);
};

// The gait holds just a pointer to the pose, which is enough because Walk() is done before this
// returns and a Motion keeps no such pointer. The gait is a copy, so the caller can go on using
// his own with empty hands.
static Motion Carrying(Gait gait, const Posed &upper) {
    gait.upper = &upper;
    return Walk(gait);
}

// Works on a copy as well, so one gait serves for both sides: 90 is left, -90 is right.
static Gait Aside(Gait gait, float degrees) {
    gait.sideways = degrees;
    return gait;
}

// Shared by old men and old women. The low lift and push make the feet hardly leave the ground.
static Gait OldWalk() {
    Gait old = Walking(0.85f, 1.12f);
    old.lean = 9, old.sink = 0.05f, old.push = 16, old.strike = 8, old.lift = 0.05f, old.armSwing = 10,
    old.armBend = 34;
    return old;
}

// Several gaits are used again after they were stored, and then keep all that is not set anew. The
// order of the lines therefore matters: walk_gang2 has its sway, lean and feet from walk_gang1,
// and walk_fatold its width from walk_fat.
static void AddMen(MotionBook &ped) {
    ped["walk_civi"] = Walk(Walking(1.45f, 1.02f));
    ped["run_civi"] = Walk(Running(4.0f, 0.70f));
    ped["sprint_civi"] = Walk(Sprinting(8.0f, 0.50f));
    Gait panic = Sprinting(6.2f, 0.54f);
    panic.armOut = 30, panic.armSwing = 42, panic.lean = 8;
    ped["sprint_panic"] = Walk(panic);
    Gait player = Walking(1.8f, 0.92f);
    player.armSwing = 26, player.armBend = 24, player.armOut = 11, player.lean = 3, player.sway = 0.028f;
    ped["walk_player"] = Walk(player);
    ped["run_player"] = Walk(PlayerRunning(5.5f, 0.62f));
    // Same speed and length as run_player, so the legs keep the same time and only the arms
    // differ.
    Gait armed = PlayerRunning(5.5f, 0.62f);
    armed.armSwing = 26, armed.armBend = 78;
    ped["run_1armed"] = Walk(armed);
    Gait gang = Walking(1.35f, 1.06f);
    gang.sway = 0.05f, gang.hipTilt = 5, gang.armOut = 16, gang.armSwing = 28, gang.lean = -3, gang.toesOut = 16;
    ped["walk_gang1"] = Walk(gang);
    gang.speed = 1.25f, gang.length = 1.12f, gang.armSwing = 14, gang.armBend = 42, gang.hipTurn = 9;
    ped["walk_gang2"] = Walk(gang);
    Gait gangRun = Running(3.8f, 0.70f);
    gangRun.armOut = 20, gangRun.armBend = 70;
    ped["run_gang1"] = Walk(gangRun);
    Gait fat = Walking(1.15f, 1.08f);
    fat.width = 0.14f, fat.sway = 0.06f, fat.armOut = 22, fat.armSwing = 16, fat.toesOut = 18, fat.lean = -4;
    ped["walk_fat"] = Walk(fat);
    ped["walk_old"] = Walk(OldWalk());
    // The lean turns from 4 degrees backward to 4 degrees forward, and the shorter push leaves the
    // heel lower when the toes leave.
    fat.speed = 0.85f, fat.length = 1.2f, fat.lean = 4, fat.push = 18;
    ped["walk_fatold"] = Walk(fat);
    Gait fatRun = Running(2.7f, 0.66f);
    fatRun.width = 0.12f, fatRun.lift = 0.16f, fatRun.armOut = 26, fatRun.armSwing = 22, fatRun.sway = 0.04f;
    ped["run_fatold"] = Walk(fatRun);
    Gait shuffle = Walking(0.95f, 0.92f);
    shuffle.lift = 0.03f, shuffle.push = 10, shuffle.strike = 4, shuffle.lean = 8, shuffle.armSwing = 6,
    shuffle.armBend = 12;
    ped["walk_shuffle"] = Walk(shuffle);
    Gait jog = Running(2.7f, 0.72f);
    jog.lift = 0.19f, jog.lean = 4, jog.armSwing = 26, jog.armBend = 95;
    ped["jog_malea"] = Walk(jog);
    jog.speed = 2.5f, jog.width = 0.05f, jog.hipTurn = 11, jog.armOut = 20;
    ped["jog_maleb"] = Walk(jog);
}

static void AddWomen(MotionBook &ped) {
    const Posed bags = Posed().Back(2).LR(0.10f, 0.04f, -0.52f);
    const Posed raised = Posed().Back(4).Head(-4).LR(0.10f, 0.16f, 0.40f, 20);
    Gait woman = Walking(1.35f, 0.96f);
    woman.width = 0.045f, woman.sway = 0.025f, woman.hipTilt = 6, woman.hipTurn = 8, woman.armOut = 12,
    woman.toesOut = 4;
    ped["woman_walknorm"] = Walk(woman);
    Gait busy = woman;
    busy.speed = 1.65f, busy.length = 0.86f, busy.armSwing = 28, busy.armBend = 36, busy.lean = 5;
    ped["woman_walkbusy"] = Walk(busy);
    Gait sexy = woman;
    sexy.speed = 1.2f, sexy.length = 1.06f, sexy.width = 0.015f, sexy.hipTilt = 9, sexy.hipTurn = 12, sexy.sway = 0.04f;
    ped["woman_walksexy"] = Walk(sexy);
    Gait shopping = woman;
    shopping.speed = 1.2f;
    ped["woman_walkshop"] = Carrying(shopping, bags);
    Gait oldWoman = OldWalk();
    oldWoman.width = 0.06f, oldWoman.speed = 0.75f;
    ped["woman_walkold"] = Walk(oldWoman);
    Gait womanRun = Running(3.6f, 0.66f);
    womanRun.width = 0.04f, womanRun.lift = 0.2f, womanRun.armOut = 24, womanRun.armSwing = 26, womanRun.hipTurn = 12;
    ped["woman_run"] = Walk(womanRun);
    // The arms come from the raised pose this time, so armOut and armSwing from above have no
    // effect on this one.
    womanRun.speed = 5.2f, womanRun.length = 0.54f, womanRun.contact = 0.32f, womanRun.lift = 0.27f;
    ped["woman_runpanic"] = Carrying(womanRun, raised);
}

// The same two gaits carry all three loads, so the legs move alike whatever is in the hands. The
// hips turn less than in the plain gaits, 4 degrees instead of 6 or 9, and the run bobs less.
static void AddLoadedMoves(MotionBook &ped, const Loads &loads) {
    Gait heavy = Walking(1.6f, 0.96f), heavyRun = PlayerRunning(5.2f, 0.63f);
    heavy.hipTurn = 4, heavyRun.hipTurn = 4, heavyRun.bob = 0.02f;
    ped["walk_armed"] = Carrying(heavy, loads.rifle);
    ped["run_armed"] = Carrying(heavyRun, loads.rifle);
    ped["walk_rocket"] = Carrying(heavy, loads.rocket);
    ped["run_rocket"] = Carrying(heavyRun, loads.rocket);
    ped["walk_csaw"] = Carrying(heavy, loads.saw);
    ped["run_csaw"] = Carrying(heavyRun, loads.saw);
}

// While the eyes stay on something.
static void AddMovesBackAndAside(MotionBook &ped, const Loads &loads) {
    // Going backwards is a speed below 0; the length stays a positive time.
    Gait back = Walking(-1.25f, 0.92f), side = Walking(1.35f, 0.94f);
    back.armSwing = 12, back.lean = 0;
    side.armSwing = 10, side.armBend = 30;
    Gait backRun = Running(-3.6f, 0.62f), sideRun = Running(3.6f, 0.66f);
    // An ahead of 0.5 instead of the 0.36 of a run lets the foot stand as long before the hips as
    // behind them.
    backRun.lift = 0.16f, backRun.lean = 2, backRun.armSwing = 14, backRun.ahead = 0.5f;
    sideRun.armSwing = 16;
    ped["walk_back"] = Walk(back);
    ped["run_back"] = Walk(backRun);
    ped["walk_left"] = Walk(Aside(side, 90));
    ped["run_left"] = Walk(Aside(sideRun, 90));
    ped["walk_right"] = Walk(Aside(side, -90));
    ped["run_right"] = Walk(Aside(sideRun, -90));
    // The name is a std::string so that it can be joined to the literals around it. AddMoves()
    // looks up the walks made here by these names.
    for(const auto &[name, upper] :
        { std::pair{ std::string("rocket"), &loads.rocket }, { std::string("csaw"), &loads.saw } }) {
        ped["walk_" + name + "_back"] = Carrying(back, *upper);
        ped["run_" + name + "_back"] = Carrying(backRun, *upper);
        ped["walk_" + name + "_left"] = Carrying(Aside(side, 90), *upper);
        ped["run_" + name + "_left"] = Carrying(Aside(sideRun, 90), *upper);
        ped["walk_" + name + "_right"] = Carrying(Aside(side, -90), *upper);
        ped["run_" + name + "_right"] = Carrying(Aside(sideRun, -90), *upper);
    }
}

static void AddStances(MotionBook &ped, const Loads &loads) {
    ped["idle_stance"] = Breathe(STAND, 4);
    ped["woman_idlestance"] = Breathe(STAND_WOMAN, 4);
    const Posed holding = STAND.FL(0.14f, 0.10f, 0, 0, 4).FR(0.14f, -0.10f, 0, 0, 28).Pelvis(0, 0, -12);
    // Arms() takes over the two arms alone, so back and head are copied one by one. The head turns
    // 10 degrees further left to make up for most of the 12 degrees that the pelvis is turned
    // right.
    const auto hold = [&](const Posed &upper) {
        Posed p = holding.Arms(upper);
        p.back = upper.back, p.head = upper.head;
        p.head.left += 10;
        return p;
    };
    ped["idle_armed"] = Breathe(hold(loads.rifle), 4, 0.6f);
    ped["idle_rocket"] = Breathe(hold(loads.rocket), 4, 0.6f);
    ped["idle_csaw"] = Breathe(hold(loads.saw), 3, 0.8f);
    const Posed tired = STAND.Hips(0, -0.10f, 0.86f)
                            .Pelvis(34)
                            .Back(20)
                            .Head(-18)
                            .FL(0.17f, 0.08f, 0, 0, 14)
                            .FR(0.17f, 0.02f, 0, 0, 14)
                            .LR(0.03f, 0.22f, -0.42f, 30);
    Posed breath = tired;
    breath.back.forward = 11, breath.head.forward = -10, breath.hips.z = 0.88f;
    // In and out within 1.1 s, about 55 breaths a minute, and out a little slower than in.
    ped["idle_tired"] = { { { 0, tired }, { 0.5f, breath }, { 1.1f, tired } }, BONES_ALL, true };
}

void AddMoves(MotionBook &ped) {
    const Loads loads;
    AddMen(ped);
    AddWomen(ped);
    AddLoadedMoves(ped, loads);
    AddMovesBackAndAside(ped, loads);
    AddStances(ped, loads);
    // Both names must be in the book by now: for an unknown one, operator[] would add a motion
    // without keys, and keys[0] would read past its end. Each walk is paired with a stance that
    // has the same load, so the hands hold it from the first key to the last.
    for(const auto &[suffix, walk, idle] : { std::tuple{ "walk_start", "walk_player", "idle_stance" },
                                             { "walk_start_rocket", "walk_rocket", "idle_rocket" },
                                             { "walk_start_armed", "walk_armed", "idle_armed" },
                                             { "walk_start_csaw", "walk_csaw", "idle_csaw" },
                                             { "walk_start_back", "walk_back", "idle_stance" },
                                             { "walk_start_left", "walk_left", "idle_stance" },
                                             { "walk_start_right", "walk_right", "idle_stance" },
                                             { "walkst_rocket_back", "walk_rocket_back", "idle_rocket" },
                                             { "walkst_rocket_left", "walk_rocket_left", "idle_rocket" },
                                             { "walkst_rocket_right", "walk_rocket_right", "idle_rocket" },
                                             { "walkst_csaw_back", "walk_csaw_back", "idle_csaw" },
                                             { "walkst_csaw_left", "walk_csaw_left", "idle_csaw" },
                                             { "walkst_csaw_right", "walk_csaw_right", "idle_csaw" } })
        ped[suffix] = StepOff(ped[idle].keys[0].pose, ped[walk], 0.28f);
    ped["run_stop"] = Stop();
    // For the other half of the run, when the right foot is the one about to land.
    ped["run_stopr"] = Mirrored(Stop());
}

} // namespace democity
