/*
 * Builds the shapes of weapons and other things held in the hand from tubes, blocks and lofts.
 * Functions with measures, such as LongGun, return a Maker that adds the faces to a Shell when it
 * is called; things that exist only once are plain functions of the same form. The lambdas copy
 * their measures because they run after the function around them has returned. MakeArms joins each
 * maker with its name and number.
 */
#include "anims/AttackTimes.h"
#include "weapons/Things.h"

// Weapons point along x and stand along z; the middle of the grip is at the origin.
namespace democity {

// Reaches from 8.5 cm below the origin to 3 cm above it. The bodies of most guns start at or below
// 0.03, so that they sit on it without a gap.
static void Grip(Shell &s, float x = -0.02f, Swatch swatch = BLACK) {
    s.Use(0, SKIN, swatch);
    s.Box({ x - 0.025f, -0.016f, -0.085f }, { x + 0.025f, 0.016f, 0.03f }, 0.008f);
}

static void Barrel(Shell &s, float from, float to, float z, float radius, Swatch swatch = STEEL) {
    s.Use(0, SKIN, swatch);
    s.Tube({ from, 0, z }, { to, 0, z }, radius, radius, 7);
}

// The drum is a radius, and 0 means none. With one, the frame ends at 0.05 and a thin barrel goes
// on from there; without, a single block takes the whole length.
static Maker Pistol(float length, float drum) {
    return [=](Shell &s) {
        Grip(s, -0.02f, drum > 0 ? WOOD : BLACK);
        Block(s, { -0.05f, -0.014f, 0.03f }, { drum > 0 ? 0.05f : length, 0.014f, 0.066f }, STEEL);
        if(drum > 0) {
            // A radius of 0.020 stands out 6 mm on each side of the frame, which is 0.014 to
            // either side.
            s.Tube({ 0.0f, 0, 0.045f }, { 0.05f, 0, 0.045f }, drum, drum, 8);
            Barrel(s, 0.04f, length, 0.055f, 0.011f);
        }
        Block(s, { 0.01f, -0.006f, 0.002f }, { 0.045f, 0.006f, 0.012f }, BLACK, 0);
    };
}

// Length counts from the origin to the muzzle, and magazine is how far that part hangs below 0.03.
static Maker Submachine(float length, float magazine, bool stock) {
    return [=](Shell &s) {
        Grip(s);
        Block(s, { -0.10f, -0.02f, 0.03f }, { length * 0.62f, 0.02f, 0.085f }, BLACK);
        // Starts a little inside the body: at a length of 0.30 the body ends at 0.186 and the
        // barrel begins at 0.18.
        Barrel(s, length * 0.6f, length, 0.06f, 0.013f);
        Block(s, { 0.05f, -0.012f, 0.03f - magazine }, { 0.085f, 0.012f, 0.035f }, STEEL);
        if(stock)
            Block(s, { -0.30f, -0.010f, 0.02f }, { -0.09f, 0.010f, 0.07f }, STEEL);
    };
}

// A magazine of 0 leaves that part out. Thick is the radius of the barrel.
static Maker LongGun(float length, Swatch furniture, float magazine, bool scope, float thick = 0.014f) {
    return [=](Shell &s) {
        Grip(s, -0.02f, furniture);
        Block(s, { -0.07f, -0.022f, 0.02f }, { 0.22f, 0.022f, 0.075f }, BLACK);
        s.Use(0, SKIN, furniture);
        // An upright rectangle across the gun. Both ends of the stock list their corners in the
        // same order, so that the loft joins each corner with its match and does not twist.
        const auto cut = [](float x, float low, float high) {
            return std::vector<Vec3>{
                { x, 0.018f, low }, { x, -0.018f, low }, { x, -0.018f, high }, { x, 0.018f, high }
            };
        };
        s.Loft({ cut(-0.34f, -0.05f, 0.06f), cut(-0.06f, 0.02f, 0.07f) }, true, true); // stock
        // The length must stay above 0.22 / 0.62, about 0.355, or the ends of this block change
        // places. The shortest gun in the list, at 0.40, leaves it 0.22 to 0.248.
        Block(s, { 0.22f, -0.022f, 0.022f }, { length * 0.62f, 0.022f, 0.064f }, furniture);
        Barrel(s, 0.2f, length, 0.056f, thick);
        if(magazine > 0)
            Block(s, { 0.06f, -0.014f, 0.02f - magazine }, { 0.12f, 0.014f, 0.025f }, BLACK);
        if(scope) {
            s.Use(0, SKIN, BLACK);
            s.Tube({ -0.02f, 0, 0.115f }, { 0.20f, 0, 0.115f }, 0.020f, 0.026f, 8);
            // Reaches from inside the body, whose top is at 0.075, into the tube, whose underside
            // is near 0.093 here. Otherwise the scope would float.
            Block(s, { 0.05f, -0.008f, 0.07f }, { 0.09f, 0.008f, 0.10f }, STEEL, 0);
        }
    };
}

// The handle lies with its middle at the origin. The blade has its thick back below and its thin
// edge above.
static Maker Blade(float handle, float length, float width, Swatch handleOf) {
    return [=](Shell &s) {
        s.Use(0, SKIN, handleOf);
        s.Tube({ -handle * 0.5f, 0, 0 }, { handle * 0.5f, 0, 0 }, 0.014f, 0.015f, 6);
        Block(s, { handle * 0.5f, -0.020f, -0.012f }, { handle * 0.5f + 0.012f, 0.020f, 0.012f }, STEEL, 0);
        s.Use(0, SKIN, CHROME);
        // Begins 2 mm before the far side of the guard, so that no gap shows.
        const float x = handle * 0.5f + 0.01f, w = width * 0.5f;
        // Three cuts: full height at the guard and at 0.8 of the length, then only the upper part
        // at the tip. The machete, 0.050 wide, ends between z 0.010 and 0.025, so its back rises
        // to the edge.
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

// A head of 0 means none; otherwise it is how far the head stands up from the shaft.
static Maker Club(float length, float thin, float thick, Swatch swatch, float head = 0) {
    const float behind = length > 0.7f ? 0.16f : 0.08f; // long ones have room for both hands
    return [=](Shell &s) {
        s.Use(0, SKIN, swatch);
        // Both tubes have the same radius where they meet. It is less than halfway to the thick
        // end, so the club widens mostly further out: the bat goes from 0.014 to 0.022 and then to
        // 0.034.
        s.Tube({ -behind, 0, 0 }, { length * 0.45f, 0, 0 }, thin, Mix(thin, thick, 0.4f), 7);
        s.Tube({ length * 0.45f, 0, 0 }, { length, 0, 0 }, Mix(thin, thick, 0.4f), thick, 7);
        if(head > 0)
            Block(s, { length - 0.02f, -0.02f, -0.03f }, { length + 0.025f, 0.02f, head }, STEEL, 0.008f);
    };
}

// Tubes stacked along z, each starting at the height and radius at which the one before ends. A
// change to one must be made in its neighbour too.
static Maker Ball(Swatch swatch, float radius, bool neck) {
    return [=](Shell &s) {
        s.Use(0, SKIN, swatch);
        s.Tube({ 0, 0, -radius }, { 0, 0, -radius * 0.3f }, radius * 0.5f, radius, 8);
        s.Tube({ 0, 0, -radius * 0.3f }, { 0, 0, radius * 0.5f }, radius, radius, 8);
        s.Tube({ 0, 0, radius * 0.5f }, { 0, 0, radius * 1.2f }, radius, radius * 0.35f, 8);
        s.Use(0, SKIN, neck ? CANVAS : STEEL);
        // A neck makes the top longer: with a radius of 0.040 it goes from 0.048 to 0.104 instead
        // of 0.064.
        s.Tube({ 0, 0, radius * 1.2f }, { 0, 0, radius * (neck ? 2.6f : 1.6f) }, radius * 0.35f, radius * 0.3f, 6);
    };
}

static Maker Launcher(float length, float radius) {
    return [=](Shell &s) {
        Grip(s);
        s.Use(0, SKIN, CAMOUFLAGE);
        s.Tube({ -0.62f, 0, 0.10f }, { length, 0, 0.10f }, radius, radius, 10);
        s.Use(0, SKIN, BLACK);
        // The flared end starts 2 cm inside the tube, so that the two overlap.
        s.Tube({ length - 0.02f, 0, 0.10f }, { length + 0.05f, 0, 0.10f }, radius, radius * 1.3f, 10);
        Block(s, { 0.06f, 0.05f, 0.14f }, { 0.16f, 0.09f, 0.22f }, BLACK);
    };
}

// Points ahead from a hand that points down.
static Maker Raised(const Maker &make) {
    // Copies the maker, which matters because Raised(Flamer) passes a temporary that is gone when
    // this runs.
    return [=](Shell &s) {
        make(s);
        // Turns about the origin, so the grip stays in the hand. All faces in the shell are
        // turned, so it must hold nothing but this weapon. The normals turn too, or the light
        // would fall on the wrong sides.
        const Quat up = Quat::About({ 0, 1, 0 }, Radians(-HANGING_GUN_DEGREES));
        for(Face &face : s.faces)
            for(int i = 0; i < 3; i++)
                face.pos[i] = up.Turn(face.pos[i]), face.normal[i] = up.Turn(face.normal[i]);
    };
}

// The middle of the minigun's barrels, below its grip. The game puts them there, with no regard to the gun.
static constexpr Vec3 BARRELS = { 0.771f, -0.030f, -0.180f };

static void Chainsaw(Shell &s) {
    Grip(s);
    Block(s, { -0.045f, -0.014f, 0.025f }, { 0.06f, 0.014f, 0.05f },
          BLACK); // it is open between the grip and the motor
    Block(s, { -0.045f, -0.014f, -0.095f }, { 0.06f, 0.014f, -0.07f }, BLACK);
    Block(s, { 0.05f, -0.06f, -0.10f }, { 0.20f, 0.06f, 0.08f }, RED, 0.02f);
    s.Use(0, SKIN, BLACK);
    // The second handle: two tubes that meet at one point, above the motor.
    s.Tube({ 0.14f, 0.10f, 0.02f }, { 0.14f, 0.06f, 0.14f }, 0.012f, 0.012f, 5),
        s.Tube({ 0.14f, 0.06f, 0.14f }, { 0.14f, -0.08f, 0.14f }, 0.012f, 0.012f, 5);
    Block(s, { 0.14f, -0.008f, -0.04f }, { 0.66f, 0.008f, 0.06f }, CHROME, 0.004f);
    // Thinner than the bar but 15 mm higher and lower and 2 cm longer, so it shows only as a dark
    // rim round it.
    Block(s, { 0.14f, -0.005f, -0.055f }, { 0.68f, 0.005f, 0.075f }, TYRE, 0.002f);
}

static void Knuckles(Shell &s) {
    s.Use(0, SKIN, CHROME);
    // Gives four rings, at -0.036, -0.012, 0.012 and 0.036. The limit lies well clear of the last
    // one, so rounding cannot change their number. They overlap, being 0.028 across and 0.024
    // apart.
    for(float z = -0.036f; z < 0.04f; z += 0.024f)
        s.Tube({ 0.04f, -0.016f, z }, { 0.04f, 0.016f, z }, 0.014f, 0.014f, 6);
}

static void Rocket(Shell &s) {
    s.Use(0, SKIN, CAMOUFLAGE);
    s.Tube({ -0.20f, 0, 0 }, { 0.16f, 0, 0 }, 0.035f, 0.045f, 8);
    s.Use(0, SKIN, RED);
    s.Tube({ 0.16f, 0, 0 }, { 0.30f, 0, 0 }, 0.045f, 0.004f, 8);
    // Two thin plates that cross on the axis make four fins.
    Block(s, { -0.26f, -0.07f, -0.003f }, { -0.16f, 0.07f, 0.003f }, STEEL, 0),
        Block(s, { -0.26f, -0.003f, -0.07f }, { -0.16f, 0.003f, 0.07f }, STEEL, 0);
}

static void Flamer(Shell &s) {
    Grip(s);
    Barrel(s, -0.10f, 0.66f, 0.05f, 0.020f), Barrel(s, -0.02f, 0.30f, -0.03f, 0.034f, RED);
    s.Use(0, SKIN, BLACK);
    s.Tube({ 0.62f, 0, 0.05f }, { 0.74f, 0, 0.05f }, 0.030f, 0.036f, 8);
}

static void Minigun(Shell &s) {
    // Motor, body and ring take their axis from BARRELS, so they follow if that place changes.
    const float y = BARRELS.y, z = BARRELS.z;
    Grip(s);
    Block(s, { -0.10f, -0.014f, 0.03f }, { 0.10f, 0.014f, 0.055f }, BLACK);
    // This post and the next hang from the bar above and end on the axis, hidden inside the body.
    Block(s, { -0.10f, -0.014f, z }, { -0.07f, 0.014f, 0.055f }, BLACK);
    Block(s, { 0.07f, -0.014f, z }, { 0.10f, 0.014f, 0.055f }, BLACK);
    s.Use(0, SKIN, STEEL);
    s.Tube({ -0.26f, y, z }, { -0.16f, y, z }, 0.05f, 0.08f, 10);
    s.Use(0, SKIN, BLACK);
    s.Tube({ -0.16f, y, z }, { 0.30f, y, z }, 0.085f, 0.075f, 10);
    s.Use(0, SKIN, STEEL); // the barrels run through this ring
    s.Tube({ 0.74f, y, z }, { 0.78f, y, z }, 0.058f, 0.058f, 10);
    Block(s, { 0.19f, -0.012f, z + 0.06f }, { 0.22f, 0.012f, 0.03f }, BLACK); // for the other hand
    Block(s, { -0.12f, -0.24f, z - 0.10f }, { 0.12f, -0.07f, z + 0.08f }, CAMOUFLAGE, 0.02f);
}

// Six tubes, 60 degrees apart, round an axis through their own origin. They reach 0.036 + 0.011 =
// 0.047 from it, which fits into the gun's ring of 0.058.
static void Barrels(Shell &s) {
    s.Use(0, SKIN, STEEL);
    for(int i = 0; i < 6; i++) {
        const float y = 0.036f * std::cos(float(i) * PI / 3), z = 0.036f * std::sin(float(i) * PI / 3);
        s.Tube({ -0.54f, y, z }, { 0.24f, y, z }, 0.011f, 0.011f, 6);
    }
}

static void Phone(Shell &s) {
    Block(s, { -0.04f, -0.022f, -0.02f }, { 0.12f, 0.022f, 0.018f }, BLACK),
        Block(s, { 0.11f, 0.008f, -0.01f }, { 0.18f, 0.014f, -0.004f }, RUBBER, 0);
}

static void Camera(Shell &s) {
    Block(s, { -0.02f, -0.07f, -0.03f }, { 0.04f, 0.07f, 0.06f }, BLACK, 0.01f);
    s.Use(0, SKIN, STEEL);
    s.Tube({ 0.04f, 0, 0.01f }, { 0.13f, 0, 0.01f }, 0.034f, 0.030f, 10);
}

static void Box(Shell &s) {
    // The red piece stands out 4 mm and goes 2 mm into the side. Flush with it, the two faces
    // would flicker.
    Block(s, { -0.04f, -0.02f, -0.05f }, { 0.04f, 0.02f, 0.06f }, BLACK),
        Block(s, { -0.012f, -0.024f, 0.01f }, { 0.012f, -0.018f, 0.03f }, RED, 0);
}

// Each number is written out because it does not follow from the place in the list: 280 and 276
// come after 284, and 258 comes last.
std::vector<Thing> MakeArms() {
    return {
        { "knuckles", Knuckles, 259 },
        { "screwdriver", Blade(0.12f, 0.16f, 0.010f, RED), 260 },
        { "golfclub", Club(0.86f, 0.010f, 0.008f, STEEL, 0.10f), 261 },
        { "nightstick", Club(0.46f, 0.016f, 0.018f, BLACK), 262 },
        { "knifecur", Blade(0.11f, 0.18f, 0.034f, BLACK), 263 },
        { "baseballbat", Club(0.78f, 0.014f, 0.034f, WOOD), 264 },
        { "hammer", Club(0.30f, 0.014f, 0.012f, WOOD, 0.07f), 265 },
        { "cleaver", Blade(0.11f, 0.18f, 0.085f, WOOD), 266 },
        { "machete", Blade(0.13f, 0.46f, 0.050f, BLACK), 267 },
        { "katana", Blade(0.24f, 0.72f, 0.028f, CANVAS), 268 },
        { "chainsaw", Chainsaw, 269 },
        { "grenade", Ball(CAMOUFLAGE, 0.036f, false), 270 },
        { "teargas", Ball(STEEL, 0.034f, false), 271 },
        { "firebottle", Ball(DARK_GLASS, 0.040f, true), 272 },
        { "rocket", Rocket, 273 },
        { "pistol", Pistol(0.17f, 0), 274 },
        { "revolver", Pistol(0.23f, 0.020f), 275 },
        { "pumpgun", LongGun(0.74f, WOOD, 0, false, 0.016f), 277 },
        { "autoshotgun", LongGun(0.62f, BLACK, 0, false, 0.018f), 278 },
        { "shortgun", LongGun(0.40f, WOOD, 0, false, 0.018f), 279 },
        { "machinepistol", Submachine(0.30f, 0.16f, false), 281 },
        { "smallsmg", Submachine(0.26f, 0.18f, false), 282 },
        { "quietsmg", Submachine(0.38f, 0.16f, false), 283 },
        { "policesmg", Submachine(0.40f, 0.17f, true), 284 },
        { "armyrifle", LongGun(0.64f, BLACK, 0.13f, false), 280 },
        { "carbine", LongGun(0.64f, WOOD, 0.10f, false), 276 },
        { "sniperrifle", LongGun(0.82f, WOOD, 0.04f, true), 285 },
        { "scoperifle", LongGun(0.82f, BLACK, 0.08f, true), 286 },
        { "launcher", Launcher(0.56f, 0.05f), 287 },
        { "flamer", Raised(Flamer), 288 },
        { "machinegun", LongGun(0.88f, BLACK, 0.12f, false, 0.018f), 289 },
        { "spingun", Raised(Minigun), 290 },
        { "bomb", Box, 291 },
        { "photocamera", Camera, 292 },
        { "spinbarrels", Barrels, 294 },
        { "cellphone", Phone, 258 },
    };
}

} // namespace democity
