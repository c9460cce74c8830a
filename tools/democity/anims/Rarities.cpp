#include "anims/Poses.h"

// What few people do: each of these has a file of its own.
namespace democity {

static void AddRevival(MotionBook &book) {
    const Posed press = STAND.Hips(0, -0.30f, 0.46f)
                            .Pelvis(46)
                            .Back(10)
                            .Head(-10)
                            .FL(0.14f, -0.62f, 0.02f, -70)
                            .FR(0.14f, -0.62f, 0.02f, -70)
                            .LR(-0.17f, 0.34f, -0.40f);
    const Posed down = press.Pelvis(54);
    Motion m{ { { 0, STAND }, { 0.5f, press } } };
    for(int i = 0; i < 8; i++) {
        m.keys.push_back({ 0.75f + 0.5f * float(i), down });
        m.keys.push_back({ 1.0f + 0.5f * float(i), press });
    }
    m.keys.push_back({ 5.2f, STAND });
    book["cpr"] = m;
}

static void AddSunbathing(MotionBook &book) {
    const Posed lie = LIE_BACK.LR(0.20f, 0.04f, 0.30f, 60).FR(0.12f, 0.46f, 0.0f, 0, 10).Head(10);
    book["bather"] = Repeated({ { { 0, lie },
                                  { 2.5f, lie.Back(-2).Head(10, 0, 24) },
                                  { 5.0f, lie.FR(0.14f, 0.52f, 0.0f, 4, 14) },
                                  { 7.5f, lie } } });
}

static void AddWaiting(MotionBook &book) {
    const Posed sit = SIT_BENCH.LR(0.06f, 0.26f, -0.34f);
    book["lance"] = Repeated(
        { { { 0, sit }, { 1.5f, sit.Head(8, 0, 20) }, { 3.0f, sit.Head(2, 0, -14).Back(12) }, { 4.5f, sit } } });
}

static void AddBoredom(MotionBook &book) {
    const Posed high = STAND.Back(-8).Head(-12).LR(0.02f, 0.04f, 0.50f, 30);
    book["stretch"] = {
        { { 0, STAND }, { 0.8f, high }, { 1.3f, high.Back(-10, 10) }, { 1.9f, high.Back(-10, -10) }, { 2.8f, STAND } }
    };
    const Posed watch = STAND.L(-0.10f, 0.28f, -0.14f, 30, 60).Head(22, 0, 6);
    book["time"] = { { { 0, STAND }, { 0.45f, watch }, { 1.5f, watch.Head(24, 0, 8) }, { 2.0f, STAND } } };
    const Posed roll = STAND.R(0.20f, 0.06f, -0.42f, 40);
    book["shldr"] = { { { 0, STAND },
                        { 0.4f, roll.Back(4, 4, 20).Head(0, 14) },
                        { 0.9f, roll.Back(-6, 4, -14).Head(0, -14) },
                        { 1.4f, roll.Back(4, 4, 20).Head(6, 10) },
                        { 2.0f, STAND } } };
    const Posed heel = STAND.Hips(0.06f, 0, 0.96f)
                           .FL(0.12f, -0.30f, 0.48f, -110)
                           .LTo({ -0.14f, -0.28f, 0.70f })
                           .R(0.24f, 0.08f, -0.40f, 20);
    book["strleg"] = { { { 0, STAND }, { 0.7f, heel }, { 1.9f, heel.Hips(0.05f, 0, 0.965f) }, { 2.6f, STAND } } };
}

static void AddRiots(MotionBook &book) {
    const Posed fist = STAND.R(0.10f, 0.14f, 0.42f, 20).Head(-8).Back(-4),
                low = STAND.R(0.10f, 0.30f, 0.10f, 20).Back(6);
    const auto shake = [&](const Posed &a, const Posed &b, float beat) {
        return Repeated({ { { 0, a }, { beat, b }, { beat * 2, a }, { beat * 3, b }, { beat * 4, a } } });
    };
    book["riot_angry"] = shake(fist, low, 0.35f);
    book["riot_angry_b"] = shake(fist.L(0.10f, 0.14f, 0.42f, 20), low.L(0.10f, 0.30f, 0.10f, 20), 0.40f);
    book["riot_chant"] =
        shake(STAND.LR(0.10f, 0.20f, 0.36f, 20).Head(-12), STAND.Hips(0, 0, 0.92f).LR(0.12f, 0.28f, 0.10f, 20), 0.45f);
    book["riot_punches"] = shake(GUARD, GUARD.Back(10, 0, 40).R(-0.12f, 0.50f, 0.10f, 25), 0.22f);
    book["riot_shout"] =
        shake(STAND.Pelvis(10).Head(-10).LTo({ -0.08f, 0.14f, 1.62f }, 40).RTo({ 0.08f, 0.14f, 1.62f }, 40),
              STAND.Pelvis(14).Head(-14).LTo({ -0.08f, 0.22f, 1.60f }, 40).RTo({ 0.08f, 0.22f, 1.60f }, 40), 0.5f);
    book["riot_challenge"] = { { { 0, STAND },
                                 { 0.4f, STAND.Back(-8).LR(0.40f, 0.10f, -0.16f, 30, -60) },
                                 { 1.1f, STAND.Back(-10).Head(-6).LR(0.44f, 0.14f, -0.06f, 30, -60) },
                                 { 1.7f, STAND } } };
    book["riot_fuku"] = { { { 0, STAND },
                            { 0.3f, STAND.R(0.02f, 0.36f, 0.10f, 10).Back(4) },
                            { 0.9f, STAND.LR(0.02f, 0.38f, 0.12f, 10).Back(6) },
                            { 1.5f, STAND } } };
}

// Dances of the night club.
static void AddDances(MotionBook &book) {
    const auto dance = [&](float side, float arms, float beat, float turn) {
        const Posed left = STAND_WOMAN.Hips(-side, 0, 0.93f)
                               .Pelvis(4, 10, turn)
                               .Back(-4, -14)
                               .Head(-4, 8, 10)
                               .L(0.16f, 0.12f, arms, 30)
                               .R(0.20f, 0.16f, -0.20f, 40);
        Posed middle =
            STAND_WOMAN.Hips(0, 0.03f, 0.90f).Pelvis(10, 0, turn * 0.5f).Back(-8).LR(0.18f, 0.20f, arms * 0.5f, 30);
        return Repeated({ { { 0, left },
                            { beat, middle },
                            { beat * 2, left.Mirror() },
                            { beat * 3, middle.Mirror() },
                            { beat * 4, left } } });
    };
    book["strip_a"] = dance(0.07f, 0.36f, 0.50f, 8);
    book["strip_b"] = dance(0.10f, 0.10f, 0.42f, 16);
    book["strip_c"] = dance(0.05f, 0.46f, 0.60f, 24);
    book["strip_d"] = dance(0.12f, -0.20f, 0.50f, 4);
    book["strip_f"] = dance(0.08f, 0.26f, 0.36f, 12);
    const auto whirl = [&](float direction) {
        Motion m;
        for(int i = 0; i <= 8; i++)
            m.keys.push_back(
                { 0.25f * float(i), Placed(STAND_WOMAN.LR(0.30f, 0.10f, i == 0 || i == 8 ? -0.30f : 0.20f, 40)
                                               .FL(0.08f, 0.04f, i & 1 ? 0.05f : 0.0f, -10),
                                           direction * 45 * float(i)) });
        return m;
    };
    book["strip_e"] = whirl(1);
    book["strip_g"] = whirl(-1);
}

// One foot stays on its wheels, the other one pushes off to the side.
static void AddSkating(MotionBook &book) {
    const Posed glide = STAND.Hips(0.02f, 0, 0.90f)
                            .Pelvis(14)
                            .Back(8)
                            .Head(-12)
                            .FL(0.10f, 0.16f, 0, 0, 4)
                            .FR(0.10f, -0.06f, 0, 0, 10)
                            .LR(0.16f, 0.18f, -0.40f, 20);
    const auto roll = [&](float speed, float length, float lean) {
        const float way = speed * length;
        const auto at = [&](float part, Posed p) {
            p.pelvis.forward += lean;
            return Key{ part * length, p.Move(0, way * part) };
        };
        const Posed push = glide.Hips(-0.05f, 0.02f, 0.86f)
                               .FR(0.40f, -0.30f, 0.02f, -16, 40)
                               .L(0.10f, 0.34f, -0.26f, 20)
                               .R(0.26f, -0.16f, -0.38f, 20);
        const Posed gather = glide.Hips(-0.04f, 0, 0.89f).FR(0.14f, -0.20f, 0.14f, -20, 10);
        return Repeated({ { at(0, glide), at(0.20f, push), at(0.38f, gather), at(0.5f, glide.Mirror()),
                            at(0.70f, push.Mirror()), at(0.88f, gather.Mirror()), at(1, glide) } });
    };
    book["skate_run"] = roll(4.2f, 1.3f, 0);
    book["skate_sprint"] = roll(7.0f, 1.0f, 14);
    book["skate_idle"] = Breathe(glide.Hips(0, 0, 0.93f), 3, 1.5f);
}

void AddRareMotions(MotionBook &book, const std::string &block) {
    static const struct {
        const char *block;
        void (*add)(MotionBook &book);
    } files[] = {
        { "medic", AddRevival }, { "sunbathe", AddSunbathing }, { "lance", AddWaiting }, { "playidles", AddBoredom },
        { "riot", AddRiots },    { "strip", AddDances },        { "skate", AddSkating },
    };
    for(const auto &file : files)
        if(block == file.block)
            file.add(book);
}

} // namespace democity
