/*
 * Builds the shapes of a two-wheeler from a few measurements, then notes where its parts are
 * hinged. MakeBike first works out the joints from wheel size, wheelbase, fork angle and handlebar
 * height, and the helpers add their pieces to one shared shell around those joints. Use sets the
 * part and surface for the shapes that follow it, so the order of calls matters, and some helpers
 * rely on what their caller has set. Lengths are in metres, with x to the right, y forward and z
 * up; the road is at z = 0 and y = 0 lies midway between the axles.
 */
#include "vehicles/Craft.h"

#include <algorithm>

// Motorbikes and scooters, built round those who ride them.
namespace democity {

// A tyre and its rim, turning about x.
static void AddWheel(Shell &s, Vec3 hub, float radius, float width) {
    // The tyre is six rings of this many points, laid from one side to the other: inner edge,
    // shoulder, tread, tread, shoulder, inner edge. It stays open towards the hub, where AddDisc
    // fills the hole.
    constexpr int SIDES = 14;
    const auto ring = [&](float x, float r) {
        std::vector<Vec3> points;
        for(int i = 0; i < SIDES; i++) {
            const float turn = float(i) / SIDES * 2 * PI;
            points.push_back(hub + Vec3(x, -std::cos(turn) * r, std::sin(turn) * r));
        }
        return points;
    };
    const float w = width * 0.5f;
    s.Loft({ ring(-w * 0.6f, radius * 0.86f), ring(-w, radius * 0.93f), ring(-w * 0.5f, radius), ring(w * 0.5f, radius),
             ring(w, radius * 0.93f), ring(w * 0.6f, radius * 0.86f) },
           false, false);
}

static void AddDisc(Shell &s, Vec3 hub, float radius, float x) {
    // One disc for each side of the wheel, at -x and +x.
    for(const float side : { -1.0f, 1.0f })
        for(int i = 0; i < 12; i++) {
            // Twelve steps of 30 degrees make a full turn. Multiplying y by side as well as x
            // reverses the direction of the fan on the far side, so that both discs face outwards.
            const auto at = [&](int k) {
                return hub + Vec3(x * side, std::cos(float(k) * PI / 6) * radius * side,
                                  std::sin(float(k) * PI / 6) * radius);
            };
            s.Triangle(hub + Vec3(x * side, 0, 0), at(i), at(i + 1));
            // Reads back the triangle just added, so nothing may be added in between. The picture
            // is laid flat over the disc: 0.42 around the middle keeps it between 0.08 and 0.92.
            // The topmost point gets v = 0.5 - 0.42 = 0.08, as v runs downwards. The radius must
            // not be zero.
            Face &face = s.faces.back();
            for(int k = 0; k < 3; k++)
                face.uv[k] = { 0.5f + (face.pos[k].y - hub.y) / radius * 0.42f,
                               0.5f - (face.pos[k].z - hub.z) / radius * 0.42f };
        }
}

// Where the parts of a bike meet.
struct BikeJoints {
    float r, rear, y; // half a wheel, the rear axle, and the rider
    // Axles, fork head, the hinge of the rear arm and the foot of the handlebars, all measured
    // from the road. MakeBike hands the same points on as hinges, so shapes and frames agree.
    Vec3 head, hubF, hubR, pivot, stem;
};

static void AddBikeWheels(Shell &s, const BikeJoints &joints) {
    const float r = joints.r;
    const Vec3 head = joints.head, hubF = joints.hubF, hubR = joints.hubR;
    for(const bool isFront : { true, false }) {
        // Tyre and rim go to the same part, so they turn together, but need a Use each for their
        // surfaces.
        s.Use(isFront ? BIKE_WHEEL_FRONT : BIKE_WHEEL_REAR, SKIN, TYRE);
        AddWheel(s, isFront ? hubF : hubR, r, isFront ? 0.11f : 0.14f);
        s.Use(isFront ? BIKE_WHEEL_FRONT : BIKE_WHEEL_REAR, SKIN, RIM);
        // The rim reaches 0.88 of the radius while the tyre's inner edge lies at 0.86, so the two
        // overlap and leave no gap. At 0.030 from the middle it also sits inside that edge, which
        // is at 0.033 in front and 0.042 behind.
        AddDisc(s, isFront ? hubF : hubR, r * 0.88f, 0.030f);
    }
    s.Use(BIKE_FORK, SKIN, CHROME);
    // The legs clear the front tyre: 0.085 less a radius of 0.024 leaves 0.061, and half the
    // tyre's width is 0.055.
    for(const float x : { -0.085f, 0.085f })
        s.Tube(hubF + Vec3(x, 0, 0), head + Vec3(x, 0, 0.04f), 0.024f, 0.020f, 6);
    s.Use(BIKE_MUDGUARD, PAINT);
    for(int i = 0; i < 5; i++) {
        const auto at = [&](int n, float x, float gap) {
            // Degrees from straight ahead, over the top, and down behind: five pieces of 26
            // degrees run from 20 to 150.
            const float turn = Radians(20 + float(n) * 26);
            return hubF + Vec3(x, std::cos(turn) * (r + gap), std::sin(turn) * (r + gap));
        };
        constexpr float OUTSIDE = 0.040f, INSIDE = 0.028f;
        // Two skins 12 mm apart, with their corners in opposite order, so that the guard is seen
        // from above and from the wheel's side.
        s.Quad(at(i + 1, -0.07f, OUTSIDE), at(i + 1, 0.07f, OUTSIDE), at(i, 0.07f, OUTSIDE), at(i, -0.07f, OUTSIDE));
        s.Quad(at(i, -0.07f, INSIDE), at(i, 0.07f, INSIDE), at(i + 1, 0.07f, INSIDE), at(i + 1, -0.07f, INSIDE));
    }
}

// Adds to whatever part and surface the caller has chosen. Each side gets a rod from the stem, the
// bar with its grip, and a mirror on a stalk.
static void AddHandlebars(Shell &s, const BikeShape &k, const BikeJoints &joints) {
    const float y = joints.y;
    const Vec3 stem = joints.stem;
    // The bar's y is measured from the rider, but its z from the road.
    const Vec3 grip = { k.bar.x + 0.04f, y + k.bar.y, k.bar.z };
    for(const float side : { -1.0f, 1.0f }) {
        s.Tube(stem, { side * grip.x * 0.55f, grip.y + 0.05f, grip.z }, 0.014f, 0.014f, 6);
        // The outer half is swept back by 7 cm. For a grip at x = 0.40 it runs from 0.22 to 0.46.
        s.Tube({ side * grip.x * 0.55f, grip.y + 0.05f, grip.z }, { side * (grip.x + 0.06f), grip.y - 0.02f, grip.z },
               0.018f, 0.020f, 6);
        s.Tube({ side * grip.x * 0.8f, grip.y + 0.02f, grip.z },
               { side * (grip.x + 0.02f), grip.y + 0.04f, grip.z + 0.16f }, 0.006f, 0.006f, 4);
        s.Box({ side * (grip.x + 0.02f) - 0.06f, grip.y + 0.02f, grip.z + 0.14f },
              { side * (grip.x + 0.02f) + 0.06f, grip.y + 0.05f, grip.z + 0.22f }, 0.012f);
    }
}

// A cut through a rounded body, seen from behind.
static std::vector<Vec3> RoundCut(float y, float half, float low, float high) {
    // The same number of points in the same order for each cut, so that Loft can join one cut to
    // the next.
    constexpr int CORNERS = 10;
    std::vector<Vec3> points;
    for(int i = 0; i < CORNERS; i++) {
        // The half step puts the points at -72, -36, 0 degrees and so on, so top and bottom are
        // flat edges instead of tips. The full half width is reached at 0 and 180 degrees, the
        // height only to about 98 percent.
        const float turn = 2 * PI * (float(i) + 0.5f) / CORNERS - PI / 2;
        // A power below 1 pushes points outwards, from a circle towards a rounded box: 0.707
        // becomes about 0.78. The sign is taken off and put back because pow gives NaN for a
        // negative number with a broken exponent.
        const auto blunt = [](float v) { return std::copysign(std::pow(std::abs(v), 0.72f), v); };
        points.push_back({ half * blunt(std::cos(turn)), y, Mix(low, high, 0.5f + 0.5f * blunt(std::sin(turn))) });
    }
    return points;
}

// From the board up to the handlebars: a shield that bends back at its edges, round the rider's legs.
static void AddLegShield(Shell &s, Vec3 foot, Vec3 head) {
    constexpr Vec2 sections[] = { { 0, 0.14f }, { 0.2f, 0.20f }, { 0.55f, 0.225f }, { 0.85f, 0.19f }, { 1, 0.10f } };
    std::vector<std::vector<Vec3>> rings; // height and half the width of each
    for(const auto [t, half] : sections) {
        // The sine bows the shield forwards, by 5 cm halfway up and not at all at its ends.
        const Vec3 at = Mix(foot, head, t) + Vec3(0, 0.05f * std::sin(PI * t), 0);
        std::vector<Vec3> ring;
        // One level slice: four points along the rider's side, then five along the front. Only x
        // scales with the width; y is in metres, so the shield keeps its thickness where it
        // narrows.
        for(const Vec2 p : { Vec2{ -1, -0.07f },
                             { -0.5f, -0.015f },
                             { 0.5f, -0.015f },
                             { 1, -0.07f },
                             { 1, -0.045f },
                             { 0.5f, 0.02f },
                             { 0, 0.04f },
                             { -0.5f, 0.02f },
                             { -1, -0.045f } })
            ring.push_back(at + Vec3(p.x * half, p.y, 0));
        rings.push_back(ring);
    }
    s.Loft(rings, true, true);
}

static void AddScooterBody(Shell &s, const BikeShape &k, const BikeJoints &joints) {
    // The top of the footboard lies 2 cm below the pegs' height, and most of the lower body is
    // measured from it.
    const float rear = joints.rear, y = joints.y, board = k.peg.z - 0.02f;
    const Vec3 head = joints.head;
    s.Use(BIKE_BODY, PAINT);
    s.Box({ -0.19f, y + 0.16f, board - 0.06f }, { 0.19f, y + 0.50f, board }, 0.03f);
    AddLegShield(s, { 0, y + 0.48f, board - 0.05f }, { 0, head.y + 0.06f, head.z + 0.02f });
    s.Tube({ 0, y + 0.56f, board + 0.06f }, { 0, head.y + 0.10f, head.z - 0.10f }, 0.045f, 0.055f, 8); // over the horn
    // Full cheeks over the engine and the rear wheel.
    s.Loft({ RoundCut(rear - 0.21f, 0.06f, k.seat - 0.26f, k.seat - 0.12f),
             RoundCut(rear - 0.13f, 0.14f, k.seat - 0.37f, k.seat - 0.08f),
             RoundCut(rear + 0.04f, 0.195f, board - 0.01f, k.seat - 0.07f),
             RoundCut(Mix(rear, y, 0.55f), 0.205f, board - 0.05f, k.seat - 0.07f),
             RoundCut(y + 0.06f, 0.165f, board - 0.05f, k.seat - 0.08f),
             RoundCut(y + 0.20f, 0.11f, board - 0.04f, k.seat - 0.12f) },
           true, true);
    s.Use(BIKE_BODY, SKIN, BLACK); // a mat for the feet, and what lets air to the engine
    // The mat stands 8 mm above the board, as two faces at one height would flicker.
    s.Box({ -0.15f, y + 0.23f, board - 0.01f }, { 0.15f, y + 0.42f, board + 0.008f });
    for(int i = 0; i < 4; i++) {
        const float at = Mix(rear, y, 0.42f) + 0.045f * float(i);
        // Four slots, 16 mm wide and 45 mm apart. They reach x = 0.208, just beyond the cheeks'
        // widest cut of 0.205, or they would vanish inside.
        s.Boxes({ 0.17f, at, board + 0.10f }, { 0.208f, at + 0.016f, board + 0.20f });
    }
    s.Use(BIKE_BODY, SKIN, CHROME); // strips along the cheeks and the board
    for(const float side : { -1.0f, 1.0f }) {
        s.Tube({ side * 0.185f, rear - 0.02f, board + 0.06f }, { side * 0.208f, Mix(rear, y, 0.6f), board + 0.05f },
               0.009f, 0.009f, 5);
        s.Tube({ side * 0.19f, y + 0.18f, board - 0.03f }, { side * 0.19f, y + 0.48f, board - 0.03f }, 0.010f, 0.010f,
               5);
    }
}

// A dark cylinder between cooling fins.
static void AddCylinder(Shell &s, Vec3 foot, Vec3 way, float half) {
    constexpr int FINS = 5;
    const float height = way.Length();
    s.Use(BIKE_BODY, SKIN, BLACK);
    s.Tube(foot, foot + way, half * 0.72f, half * 0.72f, 8, false);
    s.Use(BIKE_BODY, SKIN, STEEL);
    for(int i = 0; i < FINS; i++) {
        // Positions are shares of the length: the first fin covers 6 to 13 percent, the last 86 to
        // 93. A cylinder of 0.25 m thus gets fins about 17 mm thick.
        const Vec3 at = foot + way * ((float(i) + 0.3f) / FINS);
        s.Tube(at, at + way * (0.35f / FINS), half, half, 8);
    }
    s.Use(BIKE_BODY, SKIN, CHROME);
    // Dividing by the height makes the cap 5 cm tall, whatever the cylinder's length.
    s.Tube(foot + way, foot + way * (1 + 0.05f / height), half * 0.9f, half * 0.6f, 8);
}

static void AddEngine(Shell &s, const BikeShape &k, const BikeJoints &joints) {
    const float r = joints.r, y = joints.y, rear = joints.rear;
    s.Use(BIKE_BODY, SKIN, STEEL);
    // The crankcase is set by the wheel's radius, not by the seat, so it stays level with the
    // axles.
    s.Loft({ RoundCut(y - 0.02f, 0.11f, r - 0.06f, r + 0.09f), RoundCut(y + 0.10f, 0.14f, r - 0.08f, r + 0.13f),
             RoundCut(y + 0.34f, 0.14f, r - 0.08f, r + 0.12f), RoundCut(y + 0.42f, 0.10f, r - 0.05f, r + 0.07f) },
           true, true);
    s.Use(BIKE_BODY, SKIN, CHROME);
    for(const float side : { -1.0f, 1.0f }) // covers of the clutch and of the dynamo
        s.Tube({ side * 0.13f, y + 0.16f, r + 0.02f }, { side * 0.165f, y + 0.16f, r + 0.02f }, 0.085f, 0.07f, 10);
    // Two cylinders in a V, or one that leans forward.
    const Vec3 foot{ 0, y + 0.22f, r + 0.10f };
    if(k.hasTwoCylinders) {
        // The feet stand 10 cm apart and each cylinder leans about 29 degrees, which opens the V
        // to some 57.
        AddCylinder(s, foot + Vec3(0, 0.05f, 0), { 0, 0.12f, 0.22f }, 0.085f);
        AddCylinder(s, foot - Vec3(0, 0.05f, 0), { 0, -0.12f, 0.22f }, 0.085f);
    } else {
        AddCylinder(s, foot + Vec3(0, 0.04f, 0), { 0, 0.10f, 0.26f }, 0.10f);
    }
    // From the cylinder down, and back below the engine.
    s.Use(BIKE_BODY, SKIN, CHROME);
    const Vec3 pipe[] = { { 0.06f, y + 0.36f, r + 0.30f },
                          { 0.12f, y + 0.46f, r + 0.16f },
                          { 0.15f, y + 0.36f, r - 0.04f },
                          { 0.16f, y + 0.02f, r - 0.05f } };
    // Three pieces join the four points of the pipe; the silencer then starts at the last one and
    // widens to the rear.
    for(size_t i = 0; i < 3; i++)
        s.Tube(pipe[i], pipe[i + 1], 0.024f, 0.024f, 7, false);
    s.Tube(pipe[3], { 0.19f, rear + 0.02f, r + 0.03f }, 0.032f, 0.05f, 10);
    s.Use(BIKE_BODY, SKIN, BLACK);
    // A dark plug that sticks out 1 cm behind the silencer, so that its end looks hollow.
    s.Tube({ 0.19f, rear + 0.025f, r + 0.03f }, { 0.19f, rear + 0.01f, r + 0.03f }, 0.035f, 0.035f, 8);
}

static void AddMotorcycleBody(Shell &s, const BikeShape &k, const BikeJoints &joints) {
    const float r = joints.r, y = joints.y;
    const Vec3 head = joints.head, pivot = joints.pivot;
    AddEngine(s, k, joints);
    s.Use(BIKE_BODY, PAINT); // the tank
    // Heights hang on the seat, while the last two cuts follow the fork's head, so the tank fills
    // the space between rider and handlebars on short and long frames alike.
    s.Loft({ RoundCut(y + 0.05f, 0.085f, k.seat - 0.10f, k.seat + 0.02f),
             RoundCut(y + 0.15f, 0.125f, k.seat - 0.12f, k.seat + 0.09f),
             RoundCut(y + 0.29f, 0.15f, k.seat - 0.12f, k.seat + 0.135f),
             RoundCut(Mix(y + 0.29f, head.y, 0.6f), 0.135f, k.seat - 0.08f, k.seat + 0.13f),
             RoundCut(head.y - 0.02f, 0.075f, k.seat - 0.02f, k.seat + 0.09f) },
           true, true);
    s.Use(BIKE_BODY, SKIN, CHROME); // its lid
    s.Tube({ 0, y + 0.30f, k.seat + 0.13f }, { 0, y + 0.30f, k.seat + 0.15f }, 0.035f, 0.03f, 8);
    s.Use(BIKE_BODY, PAINT); // below the seat
    s.Boxes({ 0.07f, y - 0.20f, k.seat - 0.26f }, { 0.115f, y + 0.06f, k.seat - 0.08f }, 0.02f);
    s.Use(BIKE_BODY, SKIN, BLACK); // the frame
    // One tube runs from the head down before the engine; the next two go back below the seat and
    // down to the arm's hinge, so the frame meets the moving arm where it turns.
    s.Tube(head, { 0, y + 0.44f, r + 0.02f }, 0.028f, 0.028f, 6);
    s.Tube(head - Vec3(0, 0, 0.06f), { 0, y, k.seat - 0.12f }, 0.028f, 0.028f, 6);
    s.Tube({ 0, y, k.seat - 0.12f }, pivot, 0.035f, 0.035f, 6);
}

// Springs, the rear mudguard, what blinks, and the dial before the rider.
static void AddFittings(Shell &s, const BikeShape &k, const BikeJoints &joints) {
    const float r = joints.r, rear = joints.rear;
    const Vec3 hub = joints.hubR, stem = joints.stem, head = joints.head;
    for(const float side : { -1.0f, 1.0f }) {
        const Vec3 low = hub + Vec3(side * 0.125f, 0.03f, 0.02f), high{ side * 0.105f, rear + 0.16f, k.seat - 0.10f };
        s.Use(BIKE_BODY, SKIN, CHROME);
        s.Tube(low, high, 0.012f, 0.012f, 6, false);
        // The thicker tube covers 35 to 92 percent of the thin rod and stands for the spring.
        s.Tube(Mix(low, high, 0.35f), Mix(low, high, 0.92f), 0.030f, 0.030f, 8);
        s.Use(BIKE_BODY, SKIN, INDICATOR);
        s.Tube({ side * 0.10f, rear - 0.13f, k.seat - 0.12f }, { side * 0.16f, rear - 0.13f, k.seat - 0.12f }, 0.016f,
               0.022f, 7);
        // The front indicators belong to the body, so they stay put when the handlebars turn.
        s.Tube(head + Vec3(side * 0.10f, 0.10f, -0.02f), head + Vec3(side * 0.17f, 0.10f, -0.02f), 0.016f, 0.022f, 7);
    }
    s.Use(BIKE_BODY, PAINT);
    // Room between tyre and seat, but at least 3 cm; below, no more than 5 cm of it is used. With
    // a seat at 0.80 and a wheel radius of 0.30 it is 0.80 - 0.16 - 0.60 = 0.04. A low seat would
    // give a negative gap and put the guard inside the tyre.
    const float gap = std::max(k.seat - 0.16f - hub.z - r, 0.03f); // it never touches the seat
    for(int i = 0; i < 4; i++) {
        const auto at = [&](int n, float x, float out) {
            // From 72 degrees, just before the top of the wheel, to 168, almost straight behind
            // the axle.
            const float turn = Radians(72 + float(n) * 24);
            const float reach = r + std::min(gap, 0.05f) + out;
            return hub + Vec3(x, std::cos(turn) * reach, std::sin(turn) * reach);
        };
        s.Quad(at(i + 1, -0.085f, 0.012f), at(i + 1, 0.085f, 0.012f), at(i, 0.085f, 0.012f), at(i, -0.085f, 0.012f));
        s.Quad(at(i, -0.085f, 0), at(i, 0.085f, 0), at(i + 1, 0.085f, 0), at(i + 1, -0.085f, 0));
    }
    s.Use(BIKE_BARS, SKIN, BLACK);
    // The dial's case tilts back towards the rider. It belongs to the bars and turns with them;
    // the white face lies 3 mm above it.
    s.Tube(stem + Vec3(0, 0.05f, 0.02f), stem + Vec3(0, 0.02f, 0.06f), 0.045f, 0.05f, 10);
    s.Use(BIKE_BARS, SKIN, WHITE);
    s.Tube(stem + Vec3(0, 0.02f, 0.06f), stem + Vec3(0, 0.018f, 0.063f), 0.038f, 0.038f, 10);
}

static void AddFairing(Shell &s, const BikeShape &k, const BikeJoints &joints) {
    const float r = joints.r, y = joints.y;
    const Vec3 head = joints.head;
    const float nose = head.y + 0.30f;
    // No Use here: the shell must already be set to body and paint, as MakeBike does. Three cuts
    // of four corners narrow towards the nose, which is closed, while the end at the rider stays
    // open.
    s.Loft({ { { -0.20f, y + 0.20f, r + 0.02f },
               { 0.20f, y + 0.20f, r + 0.02f },
               { 0.19f, y + 0.26f, k.seat + 0.02f },
               { -0.19f, y + 0.26f, k.seat + 0.02f } },
             { { -0.21f, head.y - 0.02f, r + 0.06f },
               { 0.21f, head.y - 0.02f, r + 0.06f },
               { 0.22f, head.y, k.bar.z + 0.02f },
               { -0.22f, head.y, k.bar.z + 0.02f } },
             { { -0.08f, nose, k.seat - 0.02f },
               { 0.08f, nose, k.seat - 0.02f },
               { 0.07f, nose - 0.06f, k.bar.z - 0.04f },
               { -0.07f, nose - 0.06f, k.bar.z - 0.04f } } },
           false, true);
    s.Use(BIKE_BODY, SKIN, DARK_GLASS);
    // The screen is two panes 1 cm apart with opposite corner order, one seen from the front and
    // one from the rider's seat.
    s.Quad({ 0.16f, head.y + 0.06f, k.bar.z + 0.02f }, { -0.16f, head.y + 0.06f, k.bar.z + 0.02f },
           { -0.10f, head.y - 0.08f, k.bar.z + 0.22f }, { 0.10f, head.y - 0.08f, k.bar.z + 0.22f });
    s.Quad({ -0.16f, head.y + 0.05f, k.bar.z + 0.02f }, { 0.16f, head.y + 0.05f, k.bar.z + 0.02f },
           { 0.10f, head.y - 0.09f, k.bar.z + 0.22f }, { -0.10f, head.y - 0.09f, k.bar.z + 0.22f });
    s.Use(BIKE_BODY, SKIN, LAMP);
    // Set 6 mm before the nose at its lower edge, so that it does not lie in the painted face.
    s.Quad({ 0.08f, nose + 0.006f, k.seat }, { -0.08f, nose + 0.006f, k.seat },
           { -0.07f, nose - 0.04f, k.bar.z - 0.06f }, { 0.07f, nose - 0.04f, k.bar.z - 0.06f });
}

Built MakeBike(const BikeShape &k) {
    Built b;
    Shell &s = b.shell;
    const float r = k.wheel * 0.5f, front = k.base * 0.5f, rear = -k.base * 0.5f, y = k.rider;
    const float lean = std::tan(Radians(k.fork));
    // The fork leans back from the front axle by its height times the tangent of its angle. With
    // the bar at 1.02, a radius of 0.30 and 27 degrees, the head is at 0.90 and 0.60 * 0.51, about
    // 0.31 m, behind the axle.
    const Vec3 head = { 0, front - (k.bar.z - 0.12f - r) * lean, k.bar.z - 0.12f };
    const Vec3 hubF = { 0, front, r }, hubR = { 0, rear, r };
    const Vec3 pivot = { 0, rear + 0.48f, r + 0.08f };
    const Vec3 stem = head + Vec3(0, -0.02f, 0.08f);
    const BikeJoints joints = { r, rear, y, head, hubF, hubR, pivot, stem };
    AddBikeWheels(s, joints);
    s.Use(BIKE_ARM, SKIN, STEEL);
    for(const float x : { -0.10f, 0.10f })
        s.Tube(hubR + Vec3(x, 0, 0), pivot + Vec3(x, 0, 0), 0.024f, 0.030f, 6);

    // AddHandlebars draws with this part and surface.
    s.Use(BIKE_BARS, SKIN, BLACK);
    AddHandlebars(s, k, joints);
    s.Use(BIKE_BODY, SKIN, LAMP);
    s.Tube(head + Vec3(0, 0.10f, -0.02f), head + Vec3(0, 0.20f, -0.03f), 0.075f, 0.095f, 10);
    // Engine, tank, seat, tail.
    if(k.stepThrough)
        AddScooterBody(s, k, joints);
    else
        AddMotorcycleBody(s, k, joints);
    AddFittings(s, k, joints);
    s.Use(BIKE_BODY, SKIN, SEAT); // hollow for the rider, higher for who sits behind
    const float end = rear + (k.longSeat ? -0.06f : 0.10f), low = k.seat - 0.09f;
    // Cuts from back to front; the top falls from 4 cm above seat height to just below it where
    // the rider sits. To keep them in order, the rider must be more than 0.38 m ahead of the rear
    // axle when the seat is short.
    s.Loft({ RoundCut(end, 0.09f, low, k.seat + 0.02f), RoundCut(end + 0.06f, 0.125f, low, k.seat + 0.045f),
             RoundCut(y - 0.22f, 0.13f, low, k.seat + 0.04f), RoundCut(y - 0.14f, 0.14f, low, k.seat - 0.005f),
             RoundCut(y + 0.04f, 0.13f, low, k.seat - 0.01f), RoundCut(y + 0.12f, 0.085f, low, k.seat + 0.005f) },
           true, true);
    // Also sets the paint for the fairing below.
    s.Use(BIKE_BODY, PAINT);
    s.Box({ -0.09f, rear - 0.16f, k.seat - 0.14f }, { 0.09f, y - 0.10f, k.seat - 0.06f }, 0.03f);
    if(k.fairing)
        AddFairing(s, k, joints);
    if(k.boxBehind) {
        s.Use(BIKE_BODY, SKIN, RED);
        s.Box({ -0.22f, rear - 0.20f, k.seat }, { 0.22f, rear + 0.24f, k.seat + 0.40f }, 0.02f);
    }
    s.Use(BIKE_BODY, SKIN, REAR_LAMP);
    s.Box({ -0.06f, rear - 0.19f, k.seat - 0.13f }, { 0.06f, rear - 0.15f, k.seat - 0.07f });
    s.Use(BIKE_BODY, SKIN, PLATE);
    s.Box({ -0.09f, rear - 0.18f, k.seat - 0.26f }, { 0.09f, rear - 0.17f, k.seat - 0.16f });
    s.Use(BIKE_BODY, SKIN, CHROME);
    // Only scooters need a silencer here, since a motorcycle gets its own with the engine.
    if(k.stepThrough)
        s.Tube({ 0.15f, y + 0.26f, r - 0.02f }, { 0.19f, rear + 0.06f, r + 0.04f }, 0.034f, 0.046f, 8);
    // Pegs lie 2 cm below the given height, which leaves room for the sole above them.
    for(const float side : { -1.0f, 1.0f })
        s.Tube({ side * 0.10f, y + k.peg.y, k.peg.z - 0.02f },
               { side * (k.peg.x + 0.06f), y + k.peg.y, k.peg.z - 0.02f }, 0.012f, 0.014f, 5);
    // The far version is one still part: a box and two full-size discs that take the place of
    // tyres and rims.
    s.Use(BIKE_FAR, PAINT);
    s.Box({ -0.14f, rear + 0.10f, r + 0.10f }, { 0.14f, head.y + 0.10f, k.seat + 0.06f });
    s.Use(BIKE_FAR, SKIN, RIM);
    AddDisc(s, hubF, r, 0.04f), AddDisc(s, hubR, r, 0.04f);

    CarPlaces &p = b.places;
    // Height of the model's root over the road. Shapes here stay measured from the road; the shift
    // is made when the model is assembled.
    p.height = 0.55f;
    p.frontSeat = { 0, y, 1.04f }, p.backSeat = { 0, y - 0.34f, 1.04f };
    p.headlights = head + Vec3(0, 0.2f, 0), p.taillights = { 0, rear - 0.19f, k.seat - 0.10f };
    p.exhaust = { 0.19f, rear + 0.06f, r + 0.04f };
    p.hinges[BIKE_FORK] = head, p.hinges[BIKE_ARM] = pivot, p.hinges[BIKE_WHEEL_FRONT] = hubF;
    // The mudguard has the front axle as its hinge, like the wheel, because it curves around it.
    p.hinges[BIKE_WHEEL_REAR] = hubR, p.hinges[BIKE_MUDGUARD] = hubF, p.hinges[BIKE_BARS] = stem;
    b.wheel = k.wheel, b.fork = k.fork;
    // Comes last, so that it works on the finished set of faces.
    s.Smooth(40);
    return b;
}

} // namespace democity
