#include "weapons/Things.h"
#include "anims/AttackTimes.h"

namespace democity {

using Maker = std::function<void(Shell &)>;

// Weapons point along x and stand along z; the palm is at the origin.

static void Grip(Shell &s, float x = -0.02f, Swatch swatch = BLACK) {
    s.Use(0, SKIN, swatch);
    s.Box({ x - 0.025f, -0.016f, -0.085f }, { x + 0.025f, 0.016f, 0.03f }, 0.008f);
}
static void Barrel(Shell &s, float from, float to, float z, float radius, Swatch swatch = STEEL) {
    s.Use(0, SKIN, swatch);
    s.Tube({ from, 0, z }, { to, 0, z }, radius, radius, 7);
}
static void Block(Shell &s, Vec3 low, Vec3 high, Swatch swatch, float round = 0.006f) {
    s.Use(0, SKIN, swatch);
    s.Box(low, high, round);
}

static Maker Pistol(float length, float drum) {
    return [=](Shell &s) {
        Grip(s, -0.02f, drum > 0 ? WOOD : BLACK);
        Block(s, { -0.05f, -0.014f, 0.03f }, { drum > 0 ? 0.05f : length, 0.014f, 0.066f }, STEEL);
        if(drum > 0) {
            s.Tube({ 0.0f, 0, 0.045f }, { 0.05f, 0, 0.045f }, drum, drum, 8);
            Barrel(s, 0.04f, length, 0.055f, 0.011f);
        }
        Block(s, { 0.01f, -0.006f, 0.002f }, { 0.045f, 0.006f, 0.012f }, BLACK, 0);
    };
}
static Maker Submachine(float length, float magazine, bool stock) {
    return [=](Shell &s) {
        Grip(s);
        Block(s, { -0.10f, -0.02f, 0.03f }, { length * 0.62f, 0.02f, 0.085f }, BLACK);
        Barrel(s, length * 0.6f, length, 0.06f, 0.013f);
        Block(s, { 0.05f, -0.012f, 0.03f - magazine }, { 0.085f, 0.012f, 0.035f }, STEEL);
        if(stock)
            Block(s, { -0.30f, -0.010f, 0.02f }, { -0.09f, 0.010f, 0.07f }, STEEL);
    };
}
static Maker LongGun(float length, Swatch furniture, float magazine, bool scope, float thick = 0.014f) {
    return [=](Shell &s) {
        Grip(s, -0.02f, furniture);
        Block(s, { -0.07f, -0.022f, 0.02f }, { 0.22f, 0.022f, 0.075f }, BLACK);
        s.Use(0, SKIN, furniture);
        const auto cut = [](float x, float low, float high) {
            return std::vector<Vec3>{
                { x, 0.018f, low }, { x, -0.018f, low }, { x, -0.018f, high }, { x, 0.018f, high }
            };
        };
        s.Loft({ cut(-0.34f, -0.05f, 0.06f), cut(-0.06f, 0.02f, 0.07f) }, true, true); // stock
        Block(s, { 0.22f, -0.022f, 0.022f }, { length * 0.62f, 0.022f, 0.064f }, furniture);
        Barrel(s, 0.2f, length, 0.056f, thick);
        if(magazine > 0)
            Block(s, { 0.06f, -0.014f, 0.02f - magazine }, { 0.12f, 0.014f, 0.025f }, BLACK);
        if(scope) {
            s.Use(0, SKIN, BLACK);
            s.Tube({ -0.02f, 0, 0.115f }, { 0.20f, 0, 0.115f }, 0.020f, 0.026f, 8);
            Block(s, { 0.05f, -0.008f, 0.07f }, { 0.09f, 0.008f, 0.10f }, STEEL, 0);
        }
    };
}
static Maker Blade(float handle, float length, float width, Swatch handleOf) {
    return [=](Shell &s) {
        s.Use(0, SKIN, handleOf);
        s.Tube({ -handle * 0.5f, 0, 0 }, { handle * 0.5f, 0, 0 }, 0.014f, 0.015f, 6);
        Block(s, { handle * 0.5f, -0.020f, -0.012f }, { handle * 0.5f + 0.012f, 0.020f, 0.012f }, STEEL, 0);
        s.Use(0, SKIN, CHROME);
        const float x = handle * 0.5f + 0.01f, w = width * 0.5f;
        s.Loft({ { { x, 0.004f, -w }, { x, -0.004f, -w }, { x, -0.001f, w }, { x, 0.001f, w } },
                 { { x + length * 0.8f, 0.003f, -w },
                   { x + length * 0.8f, -0.003f, -w },
                   { x + length * 0.8f, -0.001f, w },
                   { x + length * 0.8f, 0.001f, w } },
                 { { x + length, 0.001f, w * 0.4f },
                   { x + length, -0.001f, w * 0.4f },
                   { x + length, -0.001f, w },
                   { x + length, 0.001f, w } } },
               true, true);
    };
}
static Maker Club(float length, float thin, float thick, Swatch swatch, float head = 0) {
    return [=](Shell &s) {
        s.Use(0, SKIN, swatch);
        s.Tube({ -0.08f, 0, 0 }, { length * 0.45f, 0, 0 }, thin, Mix(thin, thick, 0.4f), 7);
        s.Tube({ length * 0.45f, 0, 0 }, { length, 0, 0 }, Mix(thin, thick, 0.4f), thick, 7);
        if(head > 0)
            Block(s, { length - 0.02f, -0.02f, -0.03f }, { length + 0.025f, 0.02f, head }, STEEL, 0.008f);
    };
}
static Maker Ball(Swatch swatch, float radius, bool neck) {
    return [=](Shell &s) {
        s.Use(0, SKIN, swatch);
        s.Tube({ 0, 0, -radius }, { 0, 0, -radius * 0.3f }, radius * 0.5f, radius, 8);
        s.Tube({ 0, 0, -radius * 0.3f }, { 0, 0, radius * 0.5f }, radius, radius, 8);
        s.Tube({ 0, 0, radius * 0.5f }, { 0, 0, radius * 1.2f }, radius, radius * 0.35f, 8);
        s.Use(0, SKIN, neck ? CANVAS : STEEL);
        s.Tube({ 0, 0, radius * 1.2f }, { 0, 0, radius * (neck ? 2.6f : 1.6f) }, radius * 0.35f, radius * 0.3f, 6);
    };
}
static Maker Launcher(float length, float radius) {
    return [=](Shell &s) {
        Grip(s);
        s.Use(0, SKIN, CAMOUFLAGE);
        s.Tube({ -0.62f, 0, 0.10f }, { length, 0, 0.10f }, radius, radius, 10);
        s.Use(0, SKIN, BLACK);
        s.Tube({ length - 0.02f, 0, 0.10f }, { length + 0.05f, 0, 0.10f }, radius, radius * 1.3f, 10);
        Block(s, { 0.06f, 0.05f, 0.14f }, { 0.16f, 0.09f, 0.22f }, BLACK);
    };
}

// Points ahead from a hand that points down.
static Maker Raised(const Maker &make) {
    return [=](Shell &s) {
        make(s);
        const Quat up = Quat::About({ 0, 1, 0 }, Radians(-HANGING_GUN_DEGREES));
        for(Face &face : s.faces)
            for(int i = 0; i < 3; i++)
                face.pos[i] = up.Turn(face.pos[i]), face.normal[i] = up.Turn(face.normal[i]);
    };
}

// The middle of the minigun's barrels. The game puts them there, with no regard to the gun.
static constexpr Vec3 BARRELS = { 0.832f, 0, -0.215f };

std::vector<Thing> MakeArms() {
    const auto chainsaw = [](Shell &s) {
        Block(s, { -0.14f, -0.06f, -0.06f }, { 0.16f, 0.06f, 0.10f }, RED, 0.02f);
        s.Use(0, SKIN, BLACK);
        s.Tube({ 0.14f, 0.10f, 0.02f }, { 0.14f, 0.06f, 0.14f }, 0.012f, 0.012f, 5),
            s.Tube({ 0.14f, 0.06f, 0.14f }, { 0.14f, -0.08f, 0.14f }, 0.012f, 0.012f, 5);
        Block(s, { 0.14f, -0.008f, -0.04f }, { 0.66f, 0.008f, 0.06f }, CHROME, 0.004f);
        Block(s, { 0.14f, -0.005f, -0.055f }, { 0.68f, 0.005f, 0.075f }, TYRE, 0.002f);
    };
    const auto knuckles = [](Shell &s) {
        s.Use(0, SKIN, CHROME);
        for(float z = -0.036f; z < 0.04f; z += 0.024f)
            s.Tube({ 0.04f, -0.016f, z }, { 0.04f, 0.016f, z }, 0.014f, 0.014f, 6);
    };
    const auto rocket = [](Shell &s) {
        s.Use(0, SKIN, CAMOUFLAGE);
        s.Tube({ -0.20f, 0, 0 }, { 0.16f, 0, 0 }, 0.035f, 0.045f, 8);
        s.Use(0, SKIN, RED);
        s.Tube({ 0.16f, 0, 0 }, { 0.30f, 0, 0 }, 0.045f, 0.004f, 8);
        Block(s, { -0.26f, -0.07f, -0.003f }, { -0.16f, 0.07f, 0.003f }, STEEL, 0),
            Block(s, { -0.26f, -0.003f, -0.07f }, { -0.16f, 0.003f, 0.07f }, STEEL, 0);
    };
    const auto flamer = [](Shell &s) {
        Grip(s);
        Barrel(s, -0.10f, 0.66f, 0.05f, 0.020f), Barrel(s, -0.02f, 0.30f, -0.03f, 0.034f, RED);
        s.Use(0, SKIN, BLACK);
        s.Tube({ 0.62f, 0, 0.05f }, { 0.74f, 0, 0.05f }, 0.030f, 0.036f, 8);
    };
    const auto minigun = [](Shell &s) {
        const float z = BARRELS.z;
        Grip(s);
        Block(s, { -0.10f, -0.014f, 0.03f }, { 0.10f, 0.014f, 0.055f }, BLACK);
        Block(s, { -0.10f, -0.014f, z }, { -0.07f, 0.014f, 0.055f }, BLACK);
        Block(s, { 0.07f, -0.014f, z }, { 0.10f, 0.014f, 0.055f }, BLACK);
        s.Use(0, SKIN, STEEL);
        s.Tube({ -0.26f, 0, z }, { -0.16f, 0, z }, 0.05f, 0.08f, 10);
        s.Use(0, SKIN, BLACK);
        s.Tube({ -0.16f, 0, z }, { 0.30f, 0, z }, 0.085f, 0.075f, 10);
        s.Use(0, SKIN, STEEL); // the barrels run through this ring
        s.Tube({ 0.74f, 0, z }, { 0.78f, 0, z }, 0.058f, 0.058f, 10);
        Block(s, { 0.19f, -0.012f, z + 0.06f }, { 0.22f, 0.012f, 0.03f }, BLACK); // for the other hand
        Block(s, { -0.12f, -0.24f, z - 0.10f }, { 0.12f, -0.07f, z + 0.08f }, CAMOUFLAGE, 0.02f);
    };
    const auto barrels = [](Shell &s) {
        s.Use(0, SKIN, STEEL);
        for(int i = 0; i < 6; i++) {
            const float y = 0.036f * std::cos(float(i) * PI / 3), z = 0.036f * std::sin(float(i) * PI / 3);
            s.Tube({ -0.54f, y, z }, { 0.24f, y, z }, 0.011f, 0.011f, 6);
        }
    };
    const auto phone = [](Shell &s) {
        Block(s, { -0.04f, -0.022f, -0.02f }, { 0.12f, 0.022f, 0.018f }, BLACK),
            Block(s, { 0.11f, 0.008f, -0.01f }, { 0.18f, 0.014f, -0.004f }, RUBBER, 0);
    };
    const auto camera = [](Shell &s) {
        Block(s, { -0.02f, -0.07f, -0.03f }, { 0.04f, 0.07f, 0.06f }, BLACK, 0.01f);
        s.Use(0, SKIN, STEEL);
        s.Tube({ 0.04f, 0, 0.01f }, { 0.13f, 0, 0.01f }, 0.034f, 0.030f, 10);
    };
    const auto box = [](Shell &s) {
        Block(s, { -0.04f, -0.02f, -0.05f }, { 0.04f, 0.02f, 0.06f }, BLACK),
            Block(s, { -0.012f, -0.024f, 0.01f }, { 0.012f, -0.018f, 0.03f }, RED, 0);
    };
    return {
        { 259, "knuckles", knuckles },
        { 260, "screwdriver", Blade(0.12f, 0.16f, 0.010f, RED) },
        { 261, "golfclub", Club(0.86f, 0.010f, 0.008f, STEEL, 0.10f) },
        { 262, "nightstick", Club(0.46f, 0.016f, 0.018f, BLACK) },
        { 263, "knifecur", Blade(0.11f, 0.18f, 0.034f, BLACK) },
        { 264, "baseballbat", Club(0.78f, 0.014f, 0.034f, WOOD) },
        { 265, "hammer", Club(0.30f, 0.014f, 0.012f, WOOD, 0.07f) },
        { 266, "cleaver", Blade(0.11f, 0.18f, 0.085f, WOOD) },
        { 267, "machete", Blade(0.13f, 0.46f, 0.050f, BLACK) },
        { 268, "katana", Blade(0.24f, 0.72f, 0.028f, CANVAS) },
        { 269, "chainsaw", chainsaw },
        { 270, "grenade", Ball(CAMOUFLAGE, 0.036f, false) },
        { 271, "teargas", Ball(STEEL, 0.034f, false) },
        { 272, "firebottle", Ball(DARK_GLASS, 0.040f, true) },
        { 273, "rocket", rocket },
        { 274, "pistol", Pistol(0.17f, 0) },
        { 275, "revolver", Pistol(0.23f, 0.020f) },
        { 277, "pumpgun", LongGun(0.74f, WOOD, 0, false, 0.016f) },
        { 278, "autoshotgun", LongGun(0.62f, BLACK, 0, false, 0.018f) },
        { 279, "shortgun", LongGun(0.40f, WOOD, 0, false, 0.018f) },
        { 281, "machinepistol", Submachine(0.30f, 0.16f, false) },
        { 282, "smallsmg", Submachine(0.26f, 0.18f, false) },
        { 283, "quietsmg", Submachine(0.38f, 0.16f, false) },
        { 284, "policesmg", Submachine(0.40f, 0.17f, true) },
        { 280, "armyrifle", LongGun(0.64f, BLACK, 0.13f, false) },
        { 276, "carbine", LongGun(0.64f, WOOD, 0.10f, false) },
        { 285, "sniperrifle", LongGun(0.82f, WOOD, 0.04f, true) },
        { 286, "scoperifle", LongGun(0.82f, BLACK, 0.08f, true) },
        { 287, "launcher", Launcher(0.56f, 0.05f) },
        { 288, "flamer", Raised(flamer) },
        { 289, "machinegun", LongGun(0.88f, BLACK, 0.12f, false, 0.018f) },
        { 290, "spingun", Raised(minigun) },
        { 291, "bomb", box },
        { 292, "photocamera", camera },
        { 294, "spinbarrels", barrels },
        { 258, "cellphone", phone },
    };
}

std::vector<Thing> MakePickups() {
    const auto sign = [](Swatch front, Swatch frame) {
        return [=](Shell &s) {
            Block(s, { -0.20f, -0.05f, -0.20f }, { 0.20f, 0.05f, 0.20f }, frame, 0.02f),
                Block(s, { -0.15f, -0.06f, -0.15f }, { 0.15f, 0.06f, 0.15f }, front, 0);
        };
    };
    const auto notes = [](float size) {
        return [=](Shell &s) {
            for(int i = 0; i < 3; i++)
                Block(s, { -0.16f * size, -0.07f * size + float(i) * 0.012f, float(i) * 0.014f },
                      { 0.16f * size, 0.07f * size + float(i) * 0.012f, float(i) * 0.014f + 0.012f }, CANVAS, 0);
        };
    };
    const auto house = [](Swatch roof) {
        return [=](Shell &s) {
            Block(s, { -0.20f, -0.16f, -0.2f }, { 0.20f, 0.16f, 0.08f }, WHITE, 0),
                Block(s, { -0.05f, -0.17f, -0.2f }, { 0.05f, 0.17f, 0 }, WOOD, 0);
            s.Use(0, SKIN, roof);
            s.Loft({ { { -0.25f, -0.20f, 0.08f }, { 0.25f, -0.20f, 0.08f }, { 0, -0.20f, 0.30f } },
                     { { -0.25f, 0.20f, 0.08f }, { 0.25f, 0.20f, 0.08f }, { 0, 0.20f, 0.30f } } },
                   true, true);
        };
    };
    const auto armour = [](Shell &s) {
        s.Use(0, SKIN, BLUE_LIGHT);
        s.Box({ -0.20f, -0.10f, -0.26f }, { 0.20f, 0.10f, 0.16f }, 0.06f);
        s.Boxes({ 0.07f, -0.09f, 0.14f }, { 0.15f, 0.09f, 0.28f }, 0.02f);
    };
    const auto health = [](Shell &s) {
        s.Use(0, SKIN, RED_LIGHT);
        for(const float side : { 1.0f, -1.0f }) { // the halves of a heart, thinner towards front and back
            const auto half = [side](float y, float size) {
                std::vector<Vec3> ring;
                for(const Vec2 p : { Vec2{ 0, -0.20f },
                                     { 0.11f, -0.08f },
                                     { 0.19f, 0.03f },
                                     { 0.20f, 0.11f },
                                     { 0.15f, 0.18f },
                                     { 0.08f, 0.19f },
                                     { 0, 0.12f } })
                    ring.push_back({ p.x * size * side, y, p.y * size });
                if(side < 0)
                    std::reverse(ring.begin(), ring.end());
                return ring;
            };
            s.Loft({ half(-0.08f, 0.75f), half(-0.04f, 1), half(0.04f, 1), half(0.08f, 0.75f) }, true, true);
        }
    };
    const auto marrow = [](Shell &s) {
        s.Use(0, SKIN, CAMOUFLAGE);
        std::vector<std::vector<Vec3>> cuts;
        for(const Vec2 cut : { Vec2{ -0.30f, 0.03f },
                               { -0.26f, 0.09f },
                               { -0.12f, 0.12f },
                               { 0.06f, 0.13f },
                               { 0.20f, 0.11f },
                               { 0.28f, 0.04f } }) {
            std::vector<Vec3> ring;
            for(int i = 0; i < 9; i++)
                ring.push_back({ cut.x, -cut.y * std::cos(float(i) * 0.698f), cut.y * std::sin(float(i) * 0.698f) });
            cuts.push_back(ring);
        }
        s.Loft(cuts, true, true);
        s.Use(0, SKIN, WOOD), s.Tube({ 0.27f, 0, 0 }, { 0.36f, 0, 0.03f }, 0.02f, 0.03f, 5); // its stalk
    };
    const auto pill = [](Shell &s) {
        s.Use(0, SKIN, WHITE), s.Tube({ 0, 0, -0.18f }, { 0, 0, 0 }, 0.07f, 0.07f, 10);
        s.Use(0, SKIN, RED), s.Tube({ 0, 0, 0 }, { 0, 0, 0.18f }, 0.07f, 0.07f, 10);
    };
    const auto disc = [](Swatch swatch) {
        return [=](Shell &s) {
            s.Use(0, SKIN, swatch), s.Tube({ 0, -0.03f, 0 }, { 0, 0.03f, 0 }, 0.22f, 0.22f, 14), s.Use(0, SKIN, CHROME),
                s.Tube({ 0, -0.04f, 0 }, { 0, 0.04f, 0 }, 0.10f, 0.10f, 10);
        };
    };
    const auto reel = [](Shell &s) {
        s.Use(0, SKIN, CHROME), s.Tube({ 0, -0.05f, 0 }, { 0, 0.05f, 0 }, 0.26f, 0.26f, 16);
        s.Use(0, SKIN, BLACK);
        for(int i = 0; i < 5; i++) {
            const Vec3 hole{ 0.16f * std::sin(float(i) * 1.2566f), 0, 0.16f * std::cos(float(i) * 1.2566f) };
            s.Tube(hole + Vec3{ 0, -0.055f, 0 }, hole + Vec3{ 0, 0.055f, 0 }, 0.06f, 0.06f, 8);
        }
    };
    const auto parcel = [](Shell &s) {
        Block(s, { -0.18f, -0.14f, -0.12f }, { 0.18f, 0.14f, 0.12f }, WOOD, 0),
            Block(s, { -0.19f, -0.03f, -0.13f }, { 0.19f, 0.03f, 0.13f }, CANVAS, 0);
    };
    const auto suitcase = [](Shell &s) {
        Block(s, { -0.22f, -0.06f, -0.16f }, { 0.22f, 0.06f, 0.14f }, SEAT, 0.02f),
            Block(s, { -0.06f, -0.015f, 0.14f }, { 0.06f, 0.015f, 0.19f }, BLACK, 0);
    };
    const auto shirt = [](Shell &s) {
        Block(s, { -0.14f, -0.04f, -0.22f }, { 0.14f, 0.04f, 0.16f }, INDICATOR, 0.02f), s.Use(0, SKIN, INDICATOR),
            s.Boxes({ 0.12f, -0.035f, 0.0f }, { 0.26f, 0.035f, 0.14f }, 0.02f);
    };
    const auto star = [](Shell &s) {
        s.Use(0, SKIN, INDICATOR);
        for(int i = 0; i < 5; i++) {
            const auto at = [](float turn, float r, float y) {
                return Vec3(std::sin(turn) * r, y, std::cos(turn) * r);
            };
            const float a = float(i) * 1.2566f, half = 0.6283f;
            s.Triangle({ 0, -0.05f, 0 }, at(a + half, 0.10f, 0), at(a, 0.25f, 0)),
                s.Triangle({ 0, -0.05f, 0 }, at(a, 0.25f, 0), at(a - half, 0.10f, 0));
            s.Triangle({ 0, 0.05f, 0 }, at(a, 0.25f, 0), at(a + half, 0.10f, 0)),
                s.Triangle({ 0, 0.05f, 0 }, at(a - half, 0.10f, 0), at(a, 0.25f, 0));
        }
    };
    const auto skull = [](Shell &s) {
        Block(s, { -0.16f, -0.12f, -0.04f }, { 0.16f, 0.12f, 0.22f }, WHITE, 0.06f),
            Block(s, { -0.10f, -0.10f, -0.16f }, { 0.10f, 0.10f, 0 }, WHITE, 0.02f), s.Use(0, SKIN, BLACK),
            s.Boxes({ 0.03f, -0.13f, 0.04f }, { 0.11f, 0.13f, 0.12f }, 0.01f);
    };
    return {
        { 0, "Money", notes(1) },
        { 0, "bigdollar", notes(1.8f) },
        { 0, "package1", parcel },
        { 0, "briefcase", suitcase },
        { 0, "bodyarmour", armour },
        { 0, "health", health },
        { 0, "marrow", marrow },
        { 0, "filmreel", reel },
        { 0, "adrenaline", pill },
        { 0, "info", disc(BLUE_LIGHT) },
        { 0, "bonus", disc(INDICATOR) },
        { 0, "bribe", star },
        { 0, "killfrenzy", skull },
        { 0, "camerapickup", sign(BLACK, STEEL) },
        { 0, "pickupsave", disc(RED) },
        { 0, "property_locked", house(RED) },
        { 0, "property_fsale", house(CANVAS) },
        { 0, "clothesp", shirt },
        { 0, "rcbomb", parcel },
    };
}

} // namespace democity
