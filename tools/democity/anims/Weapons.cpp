#include "anims/AttackTimes.h"
#include "anims/Poses.h"

// Attacks with weapons. The right hand holds the weapon: barrels and blades run along its fingers.
namespace democity {

static constexpr float FRAME = 1.0f / 30.0f;

// How a gun is held: at rest, aimed, and in the moment after the shot.
struct Hold {
    Posed rest, aim, kick;
};

static Hold Aimed(const Posed &rest, const Posed &aim, float kick, float kickBack) {
    Posed back = aim;
    back.right.up += kick, back.right.forward -= kickBack;
    back.left.up += kick * (aim.left.up > -0.2f ? 1.0f : 0.0f);
    back.back.forward -= kickBack * 60;
    return { rest, aim, back };
}

// With both hands; the left one at that place of the gun.
static Hold BothHands(const Posed &rest, const Posed &aim, float kick, float kickBack, Vec3 left) {
    const Hold hold = Aimed(rest, aim, kick, kickBack);
    return { hold.rest, hold.aim.LOn(left), hold.kick.LOn(left) };
}

static Motion Fire(const Hold &hold, float start, float end, float fire) {
    const float KICKS = 0.05f, RECOVERS = 0.25f; // s after the shot
    const float s = start * FRAME, f = fire * FRAME, e = end * FRAME;
    const float back = std::min(f + KICKS, Mix(f, e, 0.5f));
    Posed half = hold.aim;
    for(int i = 0; i < Pose::NUM_VALUES; i++)
        half.Values()[i] = Mix(hold.rest.Values()[i], hold.aim.Values()[i], 0.6f);
    Motion motion{ { { 0, hold.rest }, { s * 0.5f, half }, { s, hold.aim }, { f, hold.aim }, { back, hold.kick } } };
    if(f + RECOVERS < e)
        motion.keys.push_back({ f + RECOVERS, hold.aim });
    for(const auto &[time, pose] : { std::pair{ e, hold.aim }, { e + 0.10f, hold.aim }, { e + 0.45f, hold.rest } })
        motion.keys.push_back({ time, pose });
    return motion;
}

// Standing.
static Motion Fire(const Hold &hold, const AttackTimes &t) { return Fire(hold, t.start, t.end, t.fire); }

// With the upper body alone, while the legs go wherever they go: what the hips had turned, the back turns.
static Motion OnTheMove(Motion motion) {
    for(Key &key : motion.keys) {
        Bend &hips = key.pose.pelvis, &back = key.pose.back;
        back.forward += hips.forward, back.right += hips.right, back.left += hips.left;
        hips = {};
    }
    return Only(BONES_UPPER, motion);
}

// The left hand takes out what is empty, fetches the next, and pushes it in.
static Motion Reload(const Hold &hold, float seconds) {
    const Posed down = hold.rest.R(-0.02f, 0.26f, -0.24f, 10).Head(24, 0, -4).L(-0.16f, 0.32f, -0.26f, 10);
    const Posed fetch = down.L(0.06f, -0.02f, -0.46f, 10);
    return { { { 0, hold.aim },
               { seconds * 0.22f, down },
               { seconds * 0.46f, fetch },
               { seconds * 0.66f, down },
               { seconds * 0.74f, down.L(-0.16f, 0.32f, -0.20f, 10) },
               { seconds, hold.aim } } };
}

static void AddGun(MotionBook &book, const std::string &block, const Hold &standing, const Hold &crouching,
                   float reload, const char *load) {
    const AttackTimes &t = TimesOf(block);
    book[block + "_fire"] = Fire(standing, t);
    book[block + "_crouchfire"] = Fire(crouching, t.start2, t.end2, t.fire2);
    if(load) {
        book[block + "_" + load] = OnTheMove(Reload(standing, reload));
        book[block + "_crouch" + load] = Reload(crouching, reload);
    }
}

// Pumping moves the left hand back and forth along the barrel.
static void AddPump(Motion &motion, const Hold &hold) {
    const auto lowers = motion.keys.end() - 3; // the gun
    std::vector<Key> keys(motion.keys.begin(), motion.keys.begin() + 5);
    Posed pumped = hold.aim;
    pumped.right.up -= 0.03f;
    pumped = pumped.LOn(FORE_END - Vec3(0.10f, 0, 0));
    for(const auto &[time, pose] : { std::pair{ 0.50f, hold.aim }, { 0.72f, pumped }, { 0.94f, hold.aim } })
        keys.push_back({ time, pose });
    keys.insert(keys.end(), lowers, motion.keys.end());
    motion.keys = keys;
}

static Motion Swing(const Posed &ready, const Posed &draw, const Posed &hit, const Posed &through, float start,
                    float end, float length) {
    const float s = start * FRAME, e = end * FRAME;
    return { { { 0, ready },
               { s, draw },
               { (s + e) / 2, hit },
               { e, through },
               { length * 0.75f, through },
               { length, ready } } };
}

// Half turned to the target, one foot before the other.
static Posed FiringLegs() {
    return STAND.Hips(0, -0.01f, 0.945f)
        .Pelvis(2, 0, -20)
        .Back(2, 0, 4)
        .Head(0, 0, 14)
        .FL(0.13f, 0.12f, 0, 0, -4)
        .FR(0.15f, -0.14f, 0, 0, 34);
}

static void AddThrows(MotionBook &book) {
    const Posed legs = FiringLegs();
    const Posed draw =
        legs.Pelvis(-6, 0, -50).Back(-4, 0, -20).Head(0, 0, 60).R(0.20f, -0.20f, 0.10f, 20).L(-0.04f, 0.40f, 0.10f, 10);
    const Posed release = legs.Hips(0, 0.10f, 0.93f)
                              .Pelvis(14, 0, 14)
                              .Back(10, 0, 14)
                              .R(0.0f, 0.34f, 0.34f, 10)
                              .FL(0.13f, 0.24f)
                              .FR(0.14f, -0.20f, 0.04f, -30, 30);
    const Posed through = release.Pelvis(24, 0, 24).R(-0.20f, 0.40f, -0.24f, 10);
    book["weapon_start_throw"] = OnTheMove({ { { 0, STAND },
                                               { 0.20f, legs.R(0.04f, 0.20f, -0.24f).L(-0.12f, 0.24f, -0.24f) },
                                               { 0.45f, draw },
                                               { 0.55f, draw } } });
    book["weapon_throw"] = OnTheMove({ { { 0, draw }, { 0.2f, release }, { 0.36f, through }, { 0.85f, STAND } } });
    const Posed under = legs.Pelvis(14, 0, -24).R(0.06f, -0.34f, -0.36f);
    const Posed roll = legs.Hips(0, 0.06f, 0.88f).Pelvis(20, 0, 10).R(-0.02f, 0.42f, -0.20f);
    book["weapon_throwu"] =
        OnTheMove({ { { 0, under }, { 0.2f, roll }, { 0.34f, roll.R(-0.04f, 0.42f, 0.06f) }, { 0.80f, STAND } } });
}

static void AddKnifeMotions(MotionBook &book, const AttackTimes &t) {
    const Posed ready = GUARD.R(0.02f, 0.26f, -0.20f, 10).L(0.02f, 0.30f, -0.08f, 20);
    book["weapon_knifeidle"] = Breathe(ready, 1.6f, 2);
    book["weapon_knife_1"] =
        Swing(ready, ready.Pelvis(2, 0, -40).R(0.22f, 0.10f, 0.02f, 30),
              ready.Pelvis(8, 0, -4).Back(6, 0, 16).R(-0.04f, 0.48f, -0.04f, 20),
              ready.Pelvis(8, 0, 10).Back(8, 0, 24).R(-0.28f, 0.30f, -0.16f, 20), t.start, t.end, 0.62f);
    book["weapon_knife_2"] = Swing(ready, ready.Pelvis(4, 0, -4).Back(4, 0, 20).R(-0.26f, 0.24f, 0.0f, 60),
                                   ready.Pelvis(6, 0, -10).Back(4, 0, 4).R(-0.04f, 0.49f, 0.0f, 30),
                                   ready.Pelvis(4, 0, -36).R(0.28f, 0.28f, -0.02f, 30), t.start2, t.end2, 0.62f);
    book["weapon_knife_3"] =
        Swing(ready, ready.Pelvis(-4, 0, -36).R(0.06f, 0.10f, 0.42f, 30),
              ready.Hips(0, 0.10f, 0.86f).Pelvis(18, 0, 0).Back(8, 0, 16).R(-0.06f, 0.46f, 0.0f, 20),
              ready.Hips(0, 0.10f, 0.82f).Pelvis(30).Back(10).R(-0.10f, 0.38f, -0.30f, 10), t.start2, t.end2, 0.74f);
    const Posed up = STAND.Back(0, 0, -20).R(0.16f, 0.10f, -0.10f, 30);
    book["knife_part"] = Only(BONES_UPPER, { { { 0, STAND },
                                               { 0.10f, up },
                                               { 0.20f, STAND.Back(8, 0, 24).R(-0.06f, 0.48f, -0.08f, 20) },
                                               { 0.32f, STAND.Back(8, 0, 34).R(-0.24f, 0.32f, -0.20f, 20) },
                                               { 0.60f, STAND } } });
}

static void AddBatMotions(MotionBook &book, const AttackTimes &t) {
    // Both hands on the grip, the left one behind the right one.
    const auto grip = [](const Posed &p, Vec3 hand) {
        const Posed g = p.Closed().RTo(hand, 20);
        return g.LGrips(FromHand(g, 1, HELD - Vec3(0.09f, 0, 0)), 20, [](Posed &) {});
    };
    const Posed stance = GUARD.Pelvis(4, 0, -50).Back(4, 0, -10).Head(0, 0, 50);
    const Posed ready = grip(stance, { 0.26f, -0.02f, 1.46f });
    const Posed swing =
        GUARD.Hips(0, 0.08f, 0.89f).Pelvis(8, 0, -4).Back(6, 0, 10).Head(0, 0, 0).FR(0.14f, -0.20f, 0.05f, -34, 30);
    book["weapon_bat_h"] =
        Swing(ready, grip(stance.Pelvis(4, 0, -70), { 0.20f, -0.28f, 1.42f }), grip(swing, { 0.10f, 0.50f, 1.20f }),
              grip(swing.Pelvis(8, 0, 30).Back(6, 0, 24), { -0.40f, 0.22f, 1.30f }), t.start, t.end, 0.80f);
    book["weapon_bat_v"] = Swing(ready, grip(stance.Pelvis(-8, 0, -20).Back(-6), { 0.04f, -0.06f, 1.86f }),
                                 grip(swing, { 0.0f, 0.52f, 1.34f }),
                                 grip(swing.Pelvis(36).Back(16), { 0.0f, 0.56f, 0.70f }), t.start2, t.end2, 0.86f);
    const Posed club = grip(STAND.Pelvis(26).Head(10).FL(0.18f, 0.02f).FR(0.18f, 0.0f), { 0.04f, 0.38f, 0.86f });
    book["weapon_golfclub"] =
        Swing(club,
              grip(STAND.Pelvis(16, 0, -40).Back(0, 0, -30).Head(10, 0, 50).FL(0.18f, 0.02f).FR(0.18f, 0.0f),
                   { 0.34f, -0.10f, 1.56f }),
              grip(STAND.Pelvis(26, 0, 10).Head(10).FL(0.18f, 0.02f).FR(0.18f, 0.0f), { 0.0f, 0.46f, 0.80f }),
              grip(STAND.Pelvis(2, 0, 50).Back(-4, 0, 30).FL(0.18f, 0.02f).FR(0.18f, 0.0f, 0.06f, -44, 0),
                   { -0.34f, 0.06f, 1.56f }),
              t.start2, t.end2, 1.0f);
    book["bat_part"] = Only(BONES_UPPER, { { { 0, STAND },
                                             { 0.12f, grip(STAND.Back(0, 0, -50), { 0.28f, -0.24f, 1.44f }) },
                                             { 0.26f, grip(STAND.Back(8, 0, 20), { 0.06f, 0.50f, 1.24f }) },
                                             { 0.38f, grip(STAND.Back(8, 0, 44), { -0.34f, 0.28f, 1.20f }) },
                                             { 0.70f, STAND } } });
}

static void AddSawMotions(MotionBook &book, const AttackTimes &t) {
    const Posed legs = FiringLegs();
    const Posed hold = legs.Pelvis(8, 0, -10).R(0.06f, 0.16f, -0.36f, 20).Aim().LOn(FRONT_HANDLE);
    const Posed cut = legs.Hips(0, 0.08f, 0.90f).Pelvis(14, 0, -6).R(0.0f, 0.34f, -0.20f, 20).Aim().LOn(FRONT_HANDLE);
    const auto saw = [&](const Posed &at) {
        Posed shaken = at;
        shaken.hips.x += 0.02f, shaken.right.up += 0.03f, shaken.left.up += 0.03f;
        Motion m{ { { 0, hold }, { t.start * FRAME, at } } };
        for(float time = t.start + 2; time < t.end; time += 2)
            m.keys.push_back({ time * FRAME, int(time / 2) & 1 ? shaken : at });
        m.keys.push_back({ t.end * FRAME, at });
        m.keys.push_back({ t.end * FRAME + 0.35f, hold });
        return m;
    };
    book["weapon_csaw"] = saw(cut);
    book["weapon_csawlo"] = saw(cut.Hips(0, 0, 0.72f).Pelvis(44).Back(10).Head(-10));
    book["csaw_part"] = Only(BONES_UPPER, saw(cut));
}

void AddWeaponMotions(MotionBook &book, const std::string &block) {
    const Posed legs = FiringLegs();
    const Posed oneHand = legs.Back(2, 0, 24).Head(0, 0, -6).R(-0.10f, 0.50f, 0.02f).Aim();
    const Posed twoHands = legs.Back(2, 0, 20).Head(0, 0, 0).R(-0.16f, 0.46f, 0.02f).Aim().L(-0.20f, 0.40f, -0.01f, 10);
    const Posed shoulder =
        legs.Back(4, 0, -14).Head(6, 10, 32).R(-0.06f, 0.28f, -0.04f, 50).Aim().L(-0.18f, 0.46f, -0.04f, 10);
    const Posed hip = legs.Back(4, 0, -6).Head(0, 0, 24).R(0.06f, 0.10f, -0.36f, 20).Aim().L(-0.12f, 0.44f, -0.30f, 10);
    const auto crouched = [](const Posed &p) {
        Posed c = CROUCH.Arms(p);
        c.pelvis = { 4, 0, p.pelvis.left }, c.back = p.back, c.head = p.head;
        return c;
    };
    const Posed low = CROUCH.R(-0.06f, 0.30f, -0.20f).L(-0.10f, 0.32f, -0.22f);
    const Posed carry = STAND.Back(2, 0, -12).R(0.0f, 0.16f, -0.30f, 20).LOn(FORE_END);

    if(block == "colt45") {
        AddGun(book, block, Aimed(STAND, oneHand, 0.05f, 0.03f), Aimed(low, crouched(twoHands), 0.04f, 0.03f), 1.0f,
               "reload");
        // Fixed by the game for the police: loop from 0.367 to 0.633 s, shot at 0.467 s.
        book["colt45_cop"] = Fire(Aimed(STAND, twoHands, 0.05f, 0.03f), 11, 19, 14);
        book["colt45_fire"] = OnTheMove(book["colt45_fire"]);
    } else if(block == "python") {
        AddGun(book, block, Aimed(STAND, twoHands, 0.12f, 0.07f), Aimed(low, crouched(twoHands), 0.11f, 0.06f), 1.3f,
               "reload");
    } else if(block == "tec" || block == "uzi") {
        AddGun(book, block, Aimed(STAND, oneHand, 0.015f, 0.015f), Aimed(low, crouched(oneHand), 0.015f, 0.015f), 1.1f,
               "reload");
        book[block + "_fire"] = OnTheMove(book[block + "_fire"]);
    } else if(block == "rifle") {
        AddGun(book, block, BothHands(carry, shoulder, 0.012f, 0.025f, FORE_END),
               BothHands(low, crouched(shoulder), 0.012f, 0.02f, FORE_END), 1.4f, "load");
    } else if(block == "buddy" || block == "shotgun") {
        const Hold standing = BothHands(carry, shoulder, 0.05f, 0.06f, FORE_END),
                   crouching = BothHands(low, crouched(shoulder), 0.05f, 0.05f, FORE_END);
        AddGun(book, block, standing, crouching, 0, nullptr);
        if(block == "shotgun") {
            AddPump(book["shotgun_fire"], standing);
            AddPump(book["shotgun_crouchfire"], crouching);
        }
    } else if(block == "m60") {
        const Hold hold = BothHands(carry, hip, 0.012f, 0.02f, FORE_END);
        book["m60_fire"] = Fire(hold, TimesOf(block));
        book["m60_reload"] = OnTheMove(Reload(hold, 1.8f));
    } else if(block == "flame") {
        book["flame_fire"] =
            Fire(BothHands(carry, hip.Aim(0, HANGING_GUN_DEGREES), 0.004f, 0.005f, FRONT_HANDLE), TimesOf(block));
    } else if(block == "sniper") {
        book["weapon_sniper"] = Fire(BothHands(carry, shoulder, 0.05f, 0.06f, FORE_END), TimesOf(block));
    } else if(block == "grenade") {
        AddThrows(book);
    } else if(block == "knife") {
        AddKnifeMotions(book, TimesOf(block));
    } else if(block == "baseball") {
        AddBatMotions(book, TimesOf(block));
    } else if(block == "chainsaw") {
        AddSawMotions(book, TimesOf(block));
    }
}

} // namespace democity
