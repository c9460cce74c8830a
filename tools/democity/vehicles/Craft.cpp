#include "vehicles/Craft.h"
#include <algorithm>

namespace democity {

// A tyre and its rim, turning about x.
static void AddWheel(Shell &s, Vec3 hub, float radius, float width) {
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
    for(const float side : { -1.0f, 1.0f })
        for(int i = 0; i < 12; i++) {
            const auto at = [&](int k) {
                return hub + Vec3(x * side, std::cos(float(k) * PI / 6) * radius * side,
                                  std::sin(float(k) * PI / 6) * radius);
            };
            s.Triangle(hub + Vec3(x * side, 0, 0), at(i), at(i + 1));
            Face &face = s.faces.back();
            for(int k = 0; k < 3; k++)
                face.uv[k] = { 0.5f + (face.pos[k].y - hub.y) / radius * 0.42f,
                               0.5f - (face.pos[k].z - hub.z) / radius * 0.42f };
        }
}

static void Finish(Built &b, float degrees = 40) { b.shell.Smooth(degrees); }

Built MakeBike(const BikeShape &k) {
    Built b;
    Shell &s = b.shell;
    const float r = k.wheel * 0.5f, front = k.base * 0.5f, rear = -k.base * 0.5f, y = k.rider;
    const float lean = std::tan(Radians(k.slope));
    const Vec3 head = { 0, front - (k.bar.z - 0.12f - r) * lean, k.bar.z - 0.12f };
    const Vec3 hubF = { 0, front, r }, hubR = { 0, rear, r };
    for(const bool isFront : { true, false }) {
        s.Use(isFront ? BIKE_WHEEL_FRONT : BIKE_WHEEL_REAR, SKIN, TYRE);
        AddWheel(s, isFront ? hubF : hubR, r, isFront ? 0.11f : 0.14f);
        s.Use(isFront ? BIKE_WHEEL_FRONT : BIKE_WHEEL_REAR, SKIN, RIM);
        AddDisc(s, isFront ? hubF : hubR, r * 0.88f, 0.030f);
    }
    s.Use(BIKE_FORK, SKIN, CHROME);
    for(const float x : { -0.085f, 0.085f })
        s.Tube(hubF + Vec3(x, 0, 0), head + Vec3(x, 0, 0.04f), 0.024f, 0.020f, 6);
    s.Use(BIKE_MUDGUARD, PAINT);
    for(int i = 0; i < 5; i++) {
        const auto at = [&](int n, float x, float gap) {
            const float turn = Radians(20 + float(n) * 26);
            return hubF + Vec3(x, std::cos(turn) * (r + gap), std::sin(turn) * (r + gap));
        };
        constexpr float OUTSIDE = 0.040f, INSIDE = 0.028f;
        s.Quad(at(i + 1, -0.07f, OUTSIDE), at(i + 1, 0.07f, OUTSIDE), at(i, 0.07f, OUTSIDE), at(i, -0.07f, OUTSIDE));
        s.Quad(at(i, -0.07f, INSIDE), at(i, 0.07f, INSIDE), at(i + 1, 0.07f, INSIDE), at(i + 1, -0.07f, INSIDE));
    }
    s.Use(BIKE_ARM, SKIN, STEEL);
    const Vec3 pivot = { 0, rear + 0.48f, r + 0.08f };
    for(const float x : { -0.10f, 0.10f })
        s.Tube(hubR + Vec3(x, 0, 0), pivot + Vec3(x, 0, 0), 0.024f, 0.030f, 6);

    s.Use(BIKE_BARS, SKIN, BLACK);
    const Vec3 grip = { k.bar.x + 0.04f, y + k.bar.y, k.bar.z };
    const Vec3 stem = head + Vec3(0, -0.02f, 0.08f);
    for(const float side : { -1.0f, 1.0f }) {
        s.Tube(stem, { side * grip.x * 0.55f, grip.y + 0.05f, grip.z }, 0.014f, 0.014f, 6);
        s.Tube({ side * grip.x * 0.55f, grip.y + 0.05f, grip.z }, { side * (grip.x + 0.06f), grip.y - 0.02f, grip.z },
               0.018f, 0.020f, 6);
        s.Tube({ side * grip.x * 0.8f, grip.y + 0.02f, grip.z },
               { side * (grip.x + 0.02f), grip.y + 0.04f, grip.z + 0.16f }, 0.006f, 0.006f, 4);
        s.Box({ side * (grip.x + 0.02f) - 0.06f, grip.y + 0.02f, grip.z + 0.14f },
              { side * (grip.x + 0.02f) + 0.06f, grip.y + 0.05f, grip.z + 0.22f }, 0.012f);
    }
    s.Use(BIKE_BODY, SKIN, LAMP);
    s.Tube(head + Vec3(0, 0.10f, -0.02f), head + Vec3(0, 0.20f, -0.03f), 0.075f, 0.095f, 10);
    // Engine, tank, seat, tail.
    if(k.stepThrough) {
        s.Use(BIKE_BODY, PAINT);
        s.Box({ -0.20f, y + 0.20f, k.peg.z - 0.08f }, { 0.20f, y + 0.50f, k.peg.z - 0.02f }, 0.02f); // the board
        s.Loft({ { { -0.20f, y + 0.44f, k.peg.z - 0.06f },
                   { 0.20f, y + 0.44f, k.peg.z - 0.06f },
                   { 0.20f, y + 0.52f, k.peg.z - 0.06f },
                   { -0.20f, y + 0.52f, k.peg.z - 0.06f } },
                 { { -0.17f, head.y + 0.02f, head.z },
                   { 0.17f, head.y + 0.02f, head.z },
                   { 0.15f, head.y + 0.09f, head.z },
                   { -0.15f, head.y + 0.09f, head.z } } },
               true, true);
        s.Box({ -0.17f, rear - 0.06f, k.peg.z - 0.04f }, { 0.17f, y + 0.22f, k.seat - 0.10f }, 0.06f);
    } else {
        s.Use(BIKE_BODY, SKIN, STEEL);
        s.Box({ -0.13f, y + 0.02f, r - 0.04f }, { 0.13f, y + 0.42f, r + 0.30f }, 0.04f);
        s.Tube({ 0, y + 0.30f, r + 0.20f }, { 0, y + 0.42f, r + 0.46f }, 0.09f, 0.08f, 8);
        s.Use(BIKE_BODY, PAINT);
        s.Loft({ { { -0.09f, y + 0.06f, k.seat - 0.12f },
                   { 0.09f, y + 0.06f, k.seat - 0.12f },
                   { 0.10f, y + 0.06f, k.seat + 0.02f },
                   { -0.10f, y + 0.06f, k.seat + 0.02f } },
                 { { -0.15f, y + 0.28f, k.seat - 0.12f },
                   { 0.15f, y + 0.28f, k.seat - 0.12f },
                   { 0.13f, y + 0.28f, k.seat + 0.13f },
                   { -0.13f, y + 0.28f, k.seat + 0.13f } },
                 { { -0.09f, head.y - 0.02f, k.seat - 0.04f },
                   { 0.09f, head.y - 0.02f, k.seat - 0.04f },
                   { 0.08f, head.y - 0.02f, k.seat + 0.08f },
                   { -0.08f, head.y - 0.02f, k.seat + 0.08f } } },
               true, true);
        s.Use(BIKE_BODY, SKIN, BLACK);
        s.Tube(head, { 0, y + 0.10f, r + 0.12f }, 0.035f, 0.035f, 6);
        s.Tube({ 0, y, k.seat - 0.12f }, pivot, 0.035f, 0.035f, 6);
    }
    s.Use(BIKE_BODY, SKIN, SEAT);
    s.Box({ -0.13f, rear + (k.longSeat ? -0.06f : 0.10f), k.seat - 0.08f }, { 0.13f, y + 0.12f, k.seat }, 0.035f);
    s.Use(BIKE_BODY, PAINT);
    s.Box({ -0.09f, rear - 0.16f, k.seat - 0.14f }, { 0.09f, y - 0.10f, k.seat - 0.06f }, 0.03f);
    if(k.fairing) {
        const float nose = head.y + 0.30f;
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
        s.Quad({ 0.16f, head.y + 0.06f, k.bar.z + 0.02f }, { -0.16f, head.y + 0.06f, k.bar.z + 0.02f },
               { -0.10f, head.y - 0.08f, k.bar.z + 0.22f }, { 0.10f, head.y - 0.08f, k.bar.z + 0.22f });
        s.Quad({ -0.16f, head.y + 0.05f, k.bar.z + 0.02f }, { 0.16f, head.y + 0.05f, k.bar.z + 0.02f },
               { 0.10f, head.y - 0.09f, k.bar.z + 0.22f }, { -0.10f, head.y - 0.09f, k.bar.z + 0.22f });
        s.Use(BIKE_BODY, SKIN, LAMP);
        s.Quad({ 0.08f, nose + 0.006f, k.seat }, { -0.08f, nose + 0.006f, k.seat },
               { -0.07f, nose - 0.04f, k.bar.z - 0.06f }, { 0.07f, nose - 0.04f, k.bar.z - 0.06f });
    }
    if(k.boxBehind) {
        s.Use(BIKE_BODY, SKIN, RED);
        s.Box({ -0.22f, rear - 0.20f, k.seat }, { 0.22f, rear + 0.24f, k.seat + 0.40f }, 0.02f);
    }
    s.Use(BIKE_BODY, SKIN, REAR_LAMP);
    s.Box({ -0.06f, rear - 0.19f, k.seat - 0.13f }, { 0.06f, rear - 0.15f, k.seat - 0.07f });
    s.Use(BIKE_BODY, SKIN, PLATE);
    s.Box({ -0.09f, rear - 0.18f, k.seat - 0.26f }, { 0.09f, rear - 0.17f, k.seat - 0.16f });
    s.Use(BIKE_BODY, SKIN, CHROME);
    s.Tube({ 0.15f, y + 0.26f, r - 0.02f }, { 0.19f, rear + 0.06f, r + 0.04f }, 0.034f, 0.046f, 8);
    for(const float side : { -1.0f, 1.0f })
        s.Tube({ side * 0.10f, y + k.peg.y, k.peg.z - 0.02f },
               { side * (k.peg.x + 0.06f), y + k.peg.y, k.peg.z - 0.02f }, 0.012f, 0.014f, 5);
    s.Use(BIKE_FAR, PAINT);
    s.Box({ -0.14f, rear + 0.10f, r + 0.10f }, { 0.14f, head.y + 0.10f, k.seat + 0.06f });
    s.Use(BIKE_FAR, SKIN, RIM);
    AddDisc(s, hubF, r, 0.04f), AddDisc(s, hubR, r, 0.04f);

    CarPlaces &p = b.places;
    p.height = 0.55f;
    p.frontSeat = { 0, y, 1.04f }, p.backSeat = { 0, y - 0.34f, 1.04f };
    p.headlights = head + Vec3(0, 0.2f, 0), p.taillights = { 0, rear - 0.19f, k.seat - 0.10f };
    p.exhaust = { 0.19f, rear + 0.06f, r + 0.04f };
    p.hinges[BIKE_FORK] = head, p.hinges[BIKE_ARM] = pivot, p.hinges[BIKE_WHEEL_FRONT] = hubF;
    p.hinges[BIKE_WHEEL_REAR] = hubR, p.hinges[BIKE_MUDGUARD] = hubF, p.hinges[BIKE_BARS] = stem;
    b.wheel = k.wheel;
    Finish(b);
    return b;
}

Built MakeBoat(float length, float width, bool cabin, bool guns) {
    Built b;
    Shell &s = b.shell;
    const float h = length * 0.5f, w = width * 0.5f;
    // Cuts through the hull from the stern to the bow: keel, chine, side, edge.
    const float at[] = { -h, -h * 0.55f, 0, h * 0.45f, h * 0.75f, h * 0.93f, h };
    const float wide[] = { 0.92f, 1.0f, 1.0f, 0.86f, 0.56f, 0.22f, 0.02f };
    const float keel[] = { -0.34f, -0.40f, -0.42f, -0.34f, -0.10f, 0.26f, 0.62f };
    const float edge[] = { 0.62f, 0.62f, 0.66f, 0.74f, 0.82f, 0.88f, 0.90f };
    std::vector<std::vector<Vec3>> white, coloured;
    for(int i = 0; i < 7; i++) {
        const float x = w * wide[i], chine = Mix(keel[i], edge[i], 0.36f), band = Mix(keel[i], edge[i], 0.66f);
        white.push_back({ { -x * 0.84f, at[i], chine },
                          { 0, at[i], keel[i] },
                          { x * 0.84f, at[i], chine },
                          { x * 0.94f, at[i], band },
                          { -x * 0.94f, at[i], band } });
        coloured.push_back(
            { { -x * 0.94f, at[i], band }, { x * 0.94f, at[i], band }, { x, at[i], edge[i] }, { -x, at[i], edge[i] } });
    }
    s.Use(CHASSIS, SKIN, WHITE);
    s.Loft(white, true, false);
    s.Use(CHASSIS, PAINT);
    s.Loft(coloured, true, false);
    // The cockpit: a floor, sides, and a deck in front.
    const float front = cabin ? h * 0.34f : h * 0.22f, back = -h + 0.35f, floor = 0.12f, in = w * 0.78f;
    s.Use(CHASSIS, SKIN, WOOD);
    const float top = 0.665f;
    s.Quad({ -in, back, top }, { in, back, top }, { in, front, top }, { -in, front, top });
    s.Use(CHASSIS, SKIN, SEAT);
    s.Box({ -in, back + 0.1f, top }, { in, back + 0.55f, top + 0.34f }, 0.05f);
    s.Use(CHASSIS, SKIN, DASH);
    s.Box({ -in * 0.9f, front - 0.05f, top }, { in * 0.9f, front + 0.25f, top + 0.75f }, 0.04f);
    s.Use(CHASSIS, SKIN, CHROME);
    s.Tube({ 0, front - 0.05f, top + 0.62f }, { 0, front - 0.16f, top + 0.68f }, 0.02f, 0.02f, 6);
    s.Tube({ 0, front - 0.16f, top + 0.68f }, { 0, front - 0.19f, top + 0.695f }, 0.18f, 0.18f, 12);
    for(const float side : { -1.0f, 1.0f })
        s.Tube({ side * w * 0.9f, -h * 0.5f, top + 0.3f }, { side * w * 0.5f, h * 0.72f, top + 0.42f }, 0.018f, 0.018f,
               5);
    s.Use(WINDSCREEN, GLASS);
    const float y = front + 0.28f;
    s.Quads({ in * 0.95f, y - 0.1f, top + 0.60f }, { 0, y + 0.22f, top + 0.60f }, { 0, y - 0.02f, top + 1.05f },
            { in * 0.86f, y - 0.32f, top + 1.05f });
    s.Quads({ 0, y + 0.21f, top + 0.60f }, { in * 0.95f, y - 0.11f, top + 0.60f },
            { in * 0.86f, y - 0.33f, top + 1.05f }, { 0, y - 0.03f, top + 1.05f });
    if(cabin) {
        s.Use(CHASSIS, PAINT2);
        s.Box({ -in, -h * 0.10f, top + 1.95f }, { in, front + 0.10f, top + 2.05f }, 0.04f);
        s.Use(CHASSIS, SKIN, STEEL);
        for(const float py : { -h * 0.06f, front })
            for(const float side : { -1.0f, 1.0f })
                s.Tube({ side * in * 0.94f, py, top }, { side * in * 0.94f, py, top + 1.96f }, 0.025f, 0.025f, 5);
        s.Use(CHASSIS, SKIN, BLUE_LIGHT);
        s.Box({ -0.3f, 0, top + 2.05f }, { 0.3f, 0.16f, top + 2.17f }, 0.02f);
    }
    if(guns) {
        s.Use(CHASSIS, SKIN, BLACK);
        s.Tube({ 0, h * 0.55f, 0.85f }, { 0, h * 0.55f, 1.25f }, 0.06f, 0.05f, 8);
        s.Tube({ 0, h * 0.50f, 1.28f }, { 0, h * 0.50f + 0.9f, 1.30f }, 0.035f, 0.030f, 8);
    }
    s.Use(CHASSIS, SKIN, BLACK); // the engine
    s.Box({ -0.22f, -h - 0.34f, 0.20f }, { 0.22f, -h - 0.02f, 0.98f }, 0.06f);
    s.Tube({ 0, -h - 0.18f, 0.2f }, { 0, -h - 0.18f, -0.5f }, 0.07f, 0.05f, 6);
    s.Use(FAR_VERSION, PAINT);
    s.Loft({ coloured[0], coloured[2], coloured[4], coloured[6] }, true, false);
    s.Use(FAR_VERSION, SKIN, WHITE);
    s.Box({ -in * 0.9f, -h * 0.2f, top }, { in * 0.9f, front + 0.3f, top + (cabin ? 2.0f : 0.9f) });
    CarPlaces &p = b.places;
    p.height = 0;
    p.frontSeat = { 0, front - 0.55f, top + 1.04f };
    (void)floor;
    Finish(b);
    return b;
}

Built MakeHelicopter(bool asCar) {
    Built b;
    Shell &s = b.shell;
    // Parts for both kinds; a kinematic one has its own names for them.
    const float size = asCar ? 0.86f : 1.0f;
    const auto ring = [&](float y, float half, float low, float high) {
        std::vector<Vec3> points;
        for(int i = 0; i < 12; i++) {
            const float turn = (float(i) + 0.5f) / 12 * 2 * PI;
            points.push_back(
                Vec3(-std::sin(turn) * half * -1.0f, y, (low + high) * 0.5f - std::cos(turn) * (high - low) * 0.5f) *
                size);
        }
        return points;
    };
    s.Use(CHASSIS, PAINT);
    s.Loft({ ring(-5.0f, 0.09f, 1.75f, 1.98f), ring(-1.9f, 0.24f, 1.42f, 2.02f), ring(-1.2f, 0.72f, 0.72f, 2.16f),
             ring(-0.2f, 0.86f, 0.52f, 2.26f) },
           true, false);
    s.Loft({ ring(-0.2f, 0.86f, 0.52f, 2.26f), ring(0.15f, 0.87f, 0.50f, 2.26f) }, false, false);
    s.Use(CHASSIS, SKIN, DARK_GLASS);
    s.Loft({ ring(0.15f, 0.87f, 0.50f, 2.26f), ring(1.0f, 0.84f, 0.52f, 2.12f), ring(1.7f, 0.62f, 0.64f, 1.72f),
             ring(2.1f, 0.22f, 0.86f, 1.28f) },
           false, true);
    s.Use(CHASSIS, PAINT2);
    s.Box(Vec3(-0.36f, -1.5f, 2.08f) * size, Vec3(0.36f, 0.2f, 2.48f) * size, 0.08f * size);
    s.Use(asCar ? CHASSIS : WING_LR, PAINT2); // tail fins
    s.Box(Vec3(-0.04f, -5.3f, 1.7f) * size, Vec3(0.04f, -4.8f, 2.9f) * size);
    s.Box(Vec3(-0.9f, -4.4f, 1.84f) * size, Vec3(0.9f, -4.05f, 1.90f) * size);
    s.Use(CHASSIS, SKIN, STEEL);
    s.Tube(Vec3(0, -0.6f, 2.4f) * size, Vec3(0, -0.6f, 2.78f) * size, 0.07f, 0.06f, 8);
    for(const float side : { -1.0f, 1.0f }) {
        s.Use(asCar ? CHASSIS : side < 0 ? WING_LF : WING_RF, SKIN, STEEL);
        if(!asCar)
            s.Tube(Vec3(side * 1.05f, -1.5f, 0.05f) * size, Vec3(side * 1.05f, 1.6f, 0.05f) * size, 0.045f, 0.045f, 6);
        for(const float y : { -0.9f, 0.9f }) { // to skids, or to the wheels that every car has
            const Vec3 foot = asCar ? Vec3(side * 0.86f, y * 1.2f, 0.28f) : Vec3(side * 1.05f, y, 0.05f);
            s.Tube(Vec3(side * 0.55f, y, 0.68f) * size, foot * size, 0.035f, 0.035f, 6);
        }
    }
    const Vec3 top = Vec3(0, -0.6f, 2.80f) * size, tail = Vec3(0.14f, -5.05f, 2.10f) * size;
    const auto blades = [&](CarPart part, Vec3 hub, float reach, bool upright) {
        s.Use(part, SKIN, BLACK);
        for(int i = 0; i < 4; i++) {
            const float turn = float(i) * PI / 2, c = std::cos(turn), n = std::sin(turn);
            const auto at = [&](float along, float across, float up) {
                return hub + (upright ? Vec3(up, along * c - across * n, along * n + across * c)
                                      : Vec3(along * c - across * n, along * n + across * c, up));
            };
            const float half = reach * 0.030f;
            s.Quad(at(0.1f, -half, 0.01f), at(reach, -half, 0.01f), at(reach, half, 0.01f), at(0.1f, half, 0.01f));
            s.Quad(at(0.1f, half, -0.01f), at(reach, half, -0.01f), at(reach, -half, -0.01f), at(0.1f, -half, -0.01f));
        }
    };
    blades(BONNET, top, 4.6f * size, false);
    blades(BOOT, tail, 0.75f * size, true);
    if(asCar) // discs that show while the rotors turn
        for(const bool upright : { false, true }) {
            s.Use(upright ? BUMPER_REAR : WINDSCREEN, GLASS);
            const Vec3 hub = upright ? tail : top;
            const float reach = (upright ? 0.75f : 4.6f) * size;
            for(int i = 0; i < 16; i++) {
                const auto at = [&](int k) {
                    const float turn = float(k) * PI / 8;
                    return hub + (upright ? Vec3(0, std::cos(turn) * reach, std::sin(turn) * reach)
                                          : Vec3(std::cos(turn) * reach, std::sin(turn) * reach, 0));
                };
                s.Triangle(hub, at(i), at(i + 1)), s.Triangle(hub, at(i + 1), at(i));
            }
        }
    s.Use(FAR_VERSION, PAINT);
    s.Loft({ ring(-5.0f, 0.09f, 1.7f, 2.0f), ring(-1.2f, 0.72f, 0.7f, 2.2f), ring(1.2f, 0.8f, 0.55f, 2.1f),
             ring(2.1f, 0.2f, 0.9f, 1.3f) },
           true, true);
    CarPlaces &p = b.places;
    p.height = 1.2f * size;
    p.frontSeat = { 0.36f * size, asCar ? 0.20f : 0.65f, asCar ? 1.0f : 1.30f };
    p.backSeat = { 0.36f * size, -0.2f * size, p.frontSeat.z };
    p.headlights = Vec3(0, 2.0f, 0.9f) * size, p.taillights = Vec3(0, -5.2f, 1.9f) * size;
    p.hinges[BONNET] = p.hinges[WINDSCREEN] = top, p.hinges[BOOT] = p.hinges[BUMPER_REAR] = tail;
    b.wheel = 0.5f;
    const float wx = 0.95f * size, wy = 1.1f * size;
    b.wheels[0] = { wx, wy, 0.25f }, b.wheels[1] = { wx, -wy, 0.25f }, b.wheels[2] = { -wx, wy, 0.25f },
    b.wheels[3] = { -wx, -wy, 0.25f };
    Finish(b);
    return b;
}

// The game moves an airliner this high above its course, on the ground too.
static constexpr float AIRLINER_HEIGHT = 4.3f;

Built MakePlane(float length, float span, bool airliner) {
    Built b;
    Shell &s = b.shell;
    const float h = length * 0.5f, r = airliner ? length * 0.052f : 0.62f, z = airliner ? AIRLINER_HEIGHT : 1.35f;
    const auto ring = [&](float t, float size, float up) {
        std::vector<Vec3> points;
        for(int i = 0; i < 12; i++) {
            const float turn = (float(i) + 0.5f) / 12 * 2 * PI;
            points.push_back({ std::sin(turn) * r * size, t * h, z + up * r - std::cos(turn) * r * size });
        }
        return points;
    };
    s.Use(CHASSIS, PAINT);
    s.Loft({ ring(-1, 0.12f, 0.62f), ring(-0.72f, 0.55f, 0.36f), ring(-0.40f, 0.98f, 0.02f), ring(0.60f, 1, 0),
             ring(0.82f, 0.86f, -0.08f), ring(0.95f, 0.50f, -0.22f), ring(1, 0.12f, -0.30f) },
           true, true);
    s.Sharp(true);
    s.Use(CHASSIS, SKIN, airliner ? WINDOWS : DARK_GLASS);
    const float x = r * 1.012f;
    for(float from = -0.40f; from < 0.56f; from += airliner ? 0.19f : 2) {
        const float to = airliner ? from + 0.185f : 0.36f, begin = airliner ? from : -0.05f;
        const float low = z + r * 0.10f, high = z + r * (airliner ? 0.42f : 0.72f),
                    hx = airliner ? x * 0.93f : x * 0.72f;
        s.Quads({ x, begin * h, low }, { x, to * h, low }, { hx, to * h, high }, { hx, begin * h, high });
    }
    const float nose = airliner ? 0.88f : 0.40f, glassLow = z + r * 0.25f, glassHigh = z + r * 0.62f;
    s.Use(CHASSIS, SKIN, DARK_GLASS);
    s.Quads({ r * 0.74f, nose * h, glassLow }, { 0, nose * h + r * 0.42f, glassLow },
            { 0, nose * h - r * 0.10f, glassHigh }, { r * 0.58f, nose * h - r * 0.34f, glassHigh });
    if(airliner) {
        s.Use(CHASSIS, SKIN, AIR_SIGN);
        const float a = 0.62f * h, c = 0.62f * h - r * 5;
        s.Quad({ x * 0.90f, c, z + r * 0.46f }, { x * 0.90f, a, z + r * 0.46f }, { x * 0.60f, a, z + r * 0.84f },
               { x * 0.60f, c, z + r * 0.84f });
        s.Quad({ -x * 0.90f, a, z + r * 0.46f }, { -x * 0.90f, c, z + r * 0.46f }, { -x * 0.60f, c, z + r * 0.84f },
               { -x * 0.60f, a, z + r * 0.84f });
    }
    s.Sharp(false);
    // A wing is a flat body between its root and its tip.
    const auto wing = [&](float root, float tip, float reach, float rootSize, float tipSize, float low, float high,
                          Stuff stuff) {
        s.Use(CHASSIS, stuff, WHITE);
        for(const float side : { -1.0f, 1.0f }) {
            const auto cut = [&](float at, float size, float along, float up) {
                const float t = size * 0.06f;
                std::vector<Vec3> points = { { at * side, along - size * 0.5f, up },
                                             { at * side, along + size * 0.35f, up - t },
                                             { at * side, along + size * 0.5f, up },
                                             { at * side, along + size * 0.2f, up + t } };
                if(side < 0)
                    std::reverse(points.begin(), points.end());
                return points;
            };
            std::vector<std::vector<Vec3>> cuts = { cut(0, rootSize, root, low), cut(reach, tipSize, tip, high) };
            s.Loft(cuts, false, true);
        }
    };
    const float half = span * 0.5f;
    if(airliner) {
        wing(0.10f * h, -0.24f * h, half, length * 0.16f, length * 0.05f, z - r * 0.5f, z + r * 0.1f, SKIN);
        wing(-0.86f * h, -0.98f * h, half * 0.34f, length * 0.07f, length * 0.035f, z + r * 0.6f, z + r * 0.7f, SKIN);
        for(const float side : { -1.0f, 1.0f }) {
            s.Use(CHASSIS, SKIN, STEEL);
            s.Tube({ side * half * 0.34f, -0.08f * h, z - r * 0.95f },
                   { side * half * 0.34f, 0.12f * h, z - r * 0.95f }, r * 0.34f, r * 0.40f, 10);
        }
        const auto leg = [&](float x, float y, float top) {
            s.Use(CHASSIS, SKIN, STEEL);
            s.Tube({ x, y, top }, { x, y, 0.55f }, 0.14f, 0.10f, 6);
            s.Use(CHASSIS, SKIN, BLACK);
            for(const float side : { -1.0f, 1.0f })
                s.Tube({ x + side * 0.32f - 0.14f, y, 0.55f }, { x + side * 0.32f + 0.14f, y, 0.55f }, 0.55f, 0.55f,
                       12);
        };
        leg(-half * 0.16f, -0.04f * h, z - r * 0.5f), leg(half * 0.16f, -0.04f * h, z - r * 0.5f);
        leg(0, 0.80f * h, z - r * 0.8f);
    } else {
        wing(0.16f * h, 0.16f * h, half, 1.5f, 1.1f, z + r * 0.9f, z + r * 1.1f, PAINT2);
        wing(-0.86f * h, -0.86f * h, half * 0.34f, 0.9f, 0.6f, z + r * 0.5f, z + r * 0.5f, PAINT2);
        s.Use(CHASSIS, SKIN, BLACK);
        s.Box({ -1.0f, h + 0.03f, z - r * 0.3f - 0.07f }, { 1.0f, h + 0.06f, z - r * 0.3f + 0.07f });
        s.Use(CHASSIS, SKIN, STEEL);
        for(const float side : { -1.0f, 1.0f }) {
            s.Tube({ side * r * 0.8f, 0.1f * h, z - r * 0.5f }, { side * half * 0.5f, 0.16f * h, z + r * 0.95f }, 0.03f,
                   0.03f, 5);
            s.Tube({ side * r * 0.6f, 0.1f * h, z - r * 0.7f }, { side * 0.95f, 0.1f * h, 0.22f }, 0.035f, 0.035f, 5);
            s.Tube({ side * 0.90f, 0.1f * h, 0.22f }, { side * 1.04f, 0.1f * h, 0.22f }, 0.22f, 0.22f, 12);
        }
        s.Tube({ 0, 0.8f * h, z - r * 0.8f }, { 0, 0.8f * h, 0.2f }, 0.035f, 0.035f, 5);
        s.Tube({ -0.06f, 0.8f * h, 0.2f }, { 0.06f, 0.8f * h, 0.2f }, 0.2f, 0.2f, 12);
    }
    s.Use(CHASSIS, PAINT2);
    const float fin = airliner ? r * 3.2f : 1.3f, back = -0.98f * h, base = airliner ? length * 0.12f : 0.9f;
    s.Loft({ { { -0.05f, back, z + r * 0.5f },
               { 0.05f, back, z + r * 0.5f },
               { 0.05f, back + base, z + r * 0.5f },
               { -0.05f, back + base, z + r * 0.5f } },
             { { -0.03f, back - base * 0.25f, z + r + fin },
               { 0.03f, back - base * 0.25f, z + r + fin },
               { 0.03f, back + base * 0.25f, z + r + fin },
               { -0.03f, back + base * 0.25f, z + r + fin } } },
           false, true);
    s.Use(FAR_VERSION, PAINT);
    s.Loft({ ring(-1, 0.2f, 0.5f), ring(-0.4f, 1, 0), ring(0.7f, 1, 0), ring(1, 0.2f, -0.2f) }, true, true);
    s.Use(FAR_VERSION, SKIN, WHITE);
    s.Box({ -half, -0.08f * h, z - 0.05f }, { half, 0.12f * h, z + 0.05f });
    CarPlaces &p = b.places;
    p.height = z;
    p.headlights = { -half, 0, z }, p.taillights = { half, 0, z },
    p.frontSeat = { 0, -h, z + r + fin }; // lamps on wings and fin
    Finish(b);
    return b;
}

Built MakeTank() {
    Built b;
    Shell &s = b.shell;
    s.Use(CHASSIS, SKIN, CAMOUFLAGE);
    const auto cut = [](float y, float low, float high, float half) {
        return std::vector<Vec3>{ { -half, y, low }, { half, y, low }, { half, y, high }, { -half, y, high } };
    };
    s.Loft({ cut(-3.3f, 0.70f, 1.45f, 1.30f), cut(-3.0f, 0.45f, 1.55f, 1.36f), cut(2.2f, 0.45f, 1.55f, 1.36f),
             cut(3.4f, 0.85f, 1.15f, 1.30f) },
           true, true);
    for(const float side : { -1.0f, 1.0f }) {
        const float x0 = side < 0 ? -1.82f : 1.20f, x1 = x0 + 0.62f;
        s.Use(CHASSIS, SKIN, CAMOUFLAGE);
        s.Box({ x0 - 0.02f, -3.3f, 1.12f }, { x1 + 0.02f, 3.3f, 1.30f }, 0.03f);
        s.Use(CHASSIS, SKIN, TYRE);
        std::vector<std::vector<Vec3>> belt(2);
        for(const Vec2 p : { Vec2{ -2.5f, 0.05f },
                             { 2.5f, 0.05f },
                             { 3.25f, 0.60f },
                             { 3.15f, 1.02f },
                             { -3.15f, 1.02f },
                             { -3.25f, 0.60f } }) {
            belt[0].push_back({ x0, -p.x, p.y }); // seen from the left, the front is on the left
            belt[1].push_back({ x1, -p.x, p.y });
        }
        s.Loft(belt, true, true);
    }
    s.Use(WINDSCREEN, SKIN, CAMOUFLAGE); // the turret turns where others have their windscreen
    s.Loft({ cut(-1.7f, 1.56f, 2.10f, 0.90f), cut(-1.3f, 1.56f, 2.24f, 1.12f), cut(0.5f, 1.56f, 2.24f, 1.12f),
             cut(1.1f, 1.60f, 2.0f, 0.74f) },
           true, true);
    s.Tube({ 0, 0.9f, 1.86f }, { 0, 4.3f, 1.94f }, 0.12f, 0.09f, 10);
    s.Tube({ 0, 4.2f, 1.94f }, { 0, 4.6f, 1.95f }, 0.13f, 0.13f, 10);
    s.Tube({ -0.4f, -0.6f, 2.22f }, { -0.4f, -0.6f, 2.36f }, 0.34f, 0.32f, 10);
    s.Use(FAR_VERSION, SKIN, CAMOUFLAGE);
    s.Box({ -1.8f, -3.2f, 0.1f }, { 1.8f, 3.2f, 1.5f }), s.Box({ -1.0f, -1.5f, 1.5f }, { 1.0f, 1.0f, 2.2f });
    CarPlaces &p = b.places;
    p.height = 1.1f;
    p.frontSeat = { 0.3f, 0.4f, 0.86f }, p.backSeat = { 0.3f, -0.6f, 0.86f };
    p.headlights = { 0.9f, 3.35f, 1.1f }, p.taillights = { 0.9f, -3.3f, 1.2f }, p.exhaust = { -0.9f, -3.3f, 1.2f };
    p.hinges[WINDSCREEN] = { 0, -0.3f, 1.56f };
    b.wheel = 0.9f;
    b.wheels[0] = { 1.5f, 2.3f, 0.45f }, b.wheels[1] = { 1.5f, -2.3f, 0.45f }, b.wheels[2] = { -1.5f, 2.3f, 0.45f },
    b.wheels[3] = { -1.5f, -2.3f, 0.45f };
    Finish(b, 25);
    return b;
}

static void SetWheels(Built &b, const CarShape &shape, float scale = 1) {
    const float x = (shape.width * 0.5f - 0.12f) * scale, z = shape.wheel * 0.5f * scale;
    b.wheel = shape.wheel * scale;
    b.wheels[0] = { x, shape.axleFront * scale, z }, b.wheels[1] = { x, shape.axleRear * scale, z };
    b.wheels[2] = { -x, shape.axleFront * scale, z }, b.wheels[3] = { -x, shape.axleRear * scale, z };
}

Built MakeToyCar() {
    Built b;
    CarShape k;
    k.length = 3.6f, k.width = 1.80f, k.height = 1.30f, k.wheel = 0.92f, k.floor = 0.30f, k.doors = 2,
    k.noMirrors = true;
    k.axleFront = 1.16f, k.axleRear = -1.12f, k.cowl = 0.98f, k.belt = 1.0f, k.nose = 0.82f, k.tail = 1.0f;
    k.screenLow = 0.50f, k.screenHigh = 0.0f, k.roofEnd = -0.62f, k.rearLow = -1.1f, k.doorFront = 0.44f,
    k.doorMiddle = -0.50f;
    b.shell = MakeCar(k, b.places);
    constexpr float SCALE = 0.20f;
    b.shell.Scale(SCALE);
    for(Face &face : b.shell.faces) // all in one piece
        if(face.part != FAR_VERSION)
            face.part = face.stuff == GLASS ? GLASSWORK : CHASSIS;
    b.places.height *= SCALE;
    for(Vec3 *v :
        { &b.places.frontSeat, &b.places.backSeat, &b.places.headlights, &b.places.taillights, &b.places.exhaust })
        *v = *v * SCALE;
    SetWheels(b, k, SCALE);
    return b;
}

Built MakeGolfCart() {
    Built b;
    Shell &s = b.shell;
    s.Use(CHASSIS, PAINT);
    s.Box({ -0.58f, -1.20f, 0.30f }, { 0.58f, -0.30f, 0.74f }, 0.06f);
    s.Box({ -0.58f, 0.62f, 0.30f }, { 0.58f, 1.22f, 0.80f }, 0.10f);
    s.Box({ -0.58f, -0.4f, 0.28f }, { 0.58f, 0.8f, 0.36f }, 0.02f);
    s.Box({ -0.64f, -0.95f, 1.80f }, { 0.64f, 0.62f, 1.87f }, 0.03f);
    s.Use(CHASSIS, SKIN, SEAT);
    s.Box({ -0.54f, -0.62f, 0.72f }, { 0.54f, -0.10f, 0.82f }, 0.04f);
    s.Box({ -0.54f, -0.74f, 0.80f }, { 0.54f, -0.62f, 1.24f }, 0.04f);
    s.Use(CHASSIS, SKIN, STEEL);
    for(const float side : { -0.56f, 0.56f }) {
        s.Tube({ side, 0.66f, 0.78f }, { side, 0.46f, 1.82f }, 0.022f, 0.022f, 5);
        s.Tube({ side, -0.78f, 0.72f }, { side, -0.86f, 1.82f }, 0.022f, 0.022f, 5);
    }
    s.Tube({ -0.28f, 0.62f, 0.72f }, { -0.28f, 0.05f, 1.17f }, 0.02f, 0.02f, 5);
    s.Tube({ -0.28f, 0.05f, 1.17f }, { -0.28f, 0.035f, 1.18f }, 0.17f, 0.17f, 12);
    s.Use(CHASSIS, SKIN, LAMP);
    s.Boxes({ 0.26f, 1.20f, 0.56f }, { 0.48f, 1.24f, 0.68f });
    s.Use(CHASSIS, SKIN, REAR_LAMP);
    s.Boxes({ 0.30f, -1.23f, 0.56f }, { 0.50f, -1.20f, 0.64f });
    s.Use(FAR_VERSION, PAINT);
    s.Box({ -0.58f, -1.2f, 0.2f }, { 0.58f, 1.2f, 0.8f }), s.Box({ -0.6f, -0.9f, 1.8f }, { 0.6f, 0.6f, 1.86f });
    CarPlaces &p = b.places;
    p.height = 0.50f;
    p.frontSeat = { 0.28f, -0.34f, 0.94f }, p.backSeat = p.frontSeat;
    p.headlights = { 0.37f, 1.2f, 0.62f }, p.taillights = { 0.4f, -1.2f, 0.6f };
    CarShape k;
    k.width = 1.30f, k.wheel = 0.44f, k.axleFront = 0.88f, k.axleRear = -0.84f;
    SetWheels(b, k);
    Finish(b);
    return b;
}

} // namespace democity
