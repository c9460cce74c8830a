#include "vehicles/Craft.h"

// What has four wheels but is no ordinary car: a tank, toys, and small open ones.
namespace democity {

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
    PlaceWheels(b, 0.9f, 1.5f, 2.3f, -2.3f);
    s.Smooth(25);
    return b;
}

void PlaceWheels(Built &b, float diameter, float x, float front, float rear) {
    const float z = diameter * 0.5f;
    b.wheel = diameter;
    b.wheels[0] = { x, front, z }, b.wheels[1] = { x, rear, z };
    b.wheels[2] = { -x, front, z }, b.wheels[3] = { -x, rear, z };
}

void PlaceWheels(Built &b, const CarShape &shape) {
    const float x = shape.width * 0.5f - 0.12f;
    PlaceWheels(b, shape.wheel, x, shape.axleFront, shape.axleRear);
    if(shape.axleMiddle != 0)
        b.middleWheel = { x, shape.axleMiddle, shape.wheel * 0.5f };
}

Built Scaled(Built b, float scale) {
    b.shell.Scale(scale);
    CarPlaces &p = b.places;
    p.height *= scale, b.wheel *= scale;
    for(Vec3 *v : { &p.frontSeat, &p.backSeat, &p.headlights, &p.taillights, &p.exhaust, &b.middleWheel })
        *v = *v * scale;
    for(Vec3 &hinge : p.hinges)
        hinge = hinge * scale;
    for(Vec3 &wheel : b.wheels)
        wheel = wheel * scale;
    return b;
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
    PlaceWheels(b, k);
    for(Face &face : b.shell.faces) // all in one piece
        if(face.part != FAR_VERSION)
            face.part = face.stuff == GLASS ? GLASSWORK : CHASSIS;
    return Scaled(std::move(b), 0.36f); // seen from where he stands, it is still a car
}

// In the open one sees all of it.
static void AddSteeringColumn(Shell &s, Vec3 foot, Vec3 hub) {
    s.Tube(foot, hub, 0.02f, 0.02f, 5);
    s.Use(CHASSIS, SKIN, BLACK);
    AddSteeringWheel(s, hub, (hub - foot).Unit());
    s.Use(CHASSIS, SKIN, STEEL);
}

Built MakeGolfCart() {
    Built b;
    Shell &s = b.shell;
    s.Use(CHASSIS, PAINT);
    s.Box({ -0.58f, -1.20f, 0.30f }, { 0.58f, -0.30f, 0.56f }, 0.06f);
    s.Box({ -0.58f, 0.62f, 0.30f }, { 0.58f, 1.22f, 0.80f }, 0.10f);
    s.Box({ -0.58f, -0.4f, 0.34f }, { 0.58f, 0.8f, 0.48f }, 0.02f);
    s.Box({ -0.64f, -0.95f, 1.80f }, { 0.64f, 0.62f, 1.87f }, 0.03f);
    s.Use(CHASSIS, SKIN, SEAT);
    s.Box({ -0.54f, -0.62f, 0.54f }, { 0.54f, -0.10f, 0.64f }, 0.04f);
    s.Box({ -0.54f, -0.74f, 0.62f }, { 0.54f, -0.62f, 1.06f }, 0.04f);
    s.Use(CHASSIS, SKIN, STEEL);
    for(const float side : { -0.56f, 0.56f }) {
        s.Tube({ side, 0.66f, 0.78f }, { side, 0.46f, 1.82f }, 0.022f, 0.022f, 5);
        s.Tube({ side, -0.78f, 0.54f }, { side, -0.86f, 1.82f }, 0.022f, 0.022f, 5);
    }
    AddSteeringColumn(s, { -0.28f, 0.62f, 0.54f }, { -0.28f, 0.05f, 0.99f });
    s.Use(CHASSIS, SKIN, LAMP);
    s.Boxes({ 0.26f, 1.20f, 0.56f }, { 0.48f, 1.24f, 0.68f });
    s.Use(CHASSIS, SKIN, REAR_LAMP);
    s.Boxes({ 0.30f, -1.23f, 0.42f }, { 0.50f, -1.20f, 0.50f });
    s.Use(FAR_VERSION, PAINT);
    s.Box({ -0.58f, -1.2f, 0.2f }, { 0.58f, 1.2f, 0.8f }), s.Box({ -0.6f, -0.9f, 1.8f }, { 0.6f, 0.6f, 1.86f });
    CarPlaces &p = b.places;
    p.height = 0.50f;
    p.frontSeat = { 0.28f, -0.34f, 0.76f }, p.backSeat = p.frontSeat;
    p.headlights = { 0.37f, 1.2f, 0.62f }, p.taillights = { 0.4f, -1.2f, 0.46f };
    CarShape k;
    k.width = 1.30f, k.wheel = 0.44f, k.axleFront = 0.88f, k.axleRear = -0.84f;
    PlaceWheels(b, k);
    s.Smooth(40);
    return b;
}

Built MakeTug() {
    Built b;
    Shell &s = b.shell;
    s.Use(CHASSIS, PAINT);
    s.Box({ -0.70f, -1.30f, 0.26f }, { 0.70f, -0.60f, 0.72f }, 0.05f);
    s.Box({ -0.70f, 0.40f, 0.26f }, { 0.70f, 1.36f, 0.92f }, 0.06f);
    s.Box({ -0.70f, -0.65f, 0.24f }, { 0.70f, 0.45f, 0.56f }, 0.02f);
    s.Use(CHASSIS, SKIN, HAZARD);
    s.Box({ -0.72f, 1.34f, 0.30f }, { 0.72f, 1.40f, 0.46f });
    s.Box({ -0.72f, -1.36f, 0.30f }, { 0.72f, -1.30f, 0.46f });
    s.Use(CHASSIS, SKIN, SEAT);
    s.Box({ -0.60f, -0.62f, 0.60f }, { 0.60f, -0.12f, 0.72f }, 0.04f);
    s.Box({ -0.60f, -0.74f, 0.70f }, { 0.60f, -0.62f, 1.14f }, 0.04f);
    s.Use(CHASSIS, SKIN, STEEL);
    AddSteeringColumn(s, { -0.30f, 0.45f, 0.75f }, { -0.30f, 0.05f, 1.07f });
    s.Tube({ 0, -1.34f, 0.50f }, { 0, -1.60f, 0.50f }, 0.04f, 0.04f, 6); // the hook
    s.Use(CHASSIS, SKIN, LAMP);
    s.Boxes({ 0.40f, 1.35f, 0.66f }, { 0.60f, 1.38f, 0.80f });
    s.Use(CHASSIS, SKIN, REAR_LAMP);
    s.Boxes({ 0.42f, -1.33f, 0.56f }, { 0.60f, -1.30f, 0.66f });
    s.Use(FAR_VERSION, PAINT);
    s.Box({ -0.7f, -1.3f, 0.2f }, { 0.7f, 1.36f, 0.8f });
    CarPlaces &p = b.places;
    p.height = 0.50f;
    p.frontSeat = { 0.30f, -0.34f, 0.84f }, p.backSeat = p.frontSeat;
    p.headlights = { 0.50f, 1.38f, 0.73f }, p.taillights = { 0.5f, -1.33f, 0.6f };
    CarShape k;
    k.width = 1.54f, k.wheel = 0.52f, k.axleFront = 0.92f, k.axleRear = -0.92f;
    PlaceWheels(b, k);
    s.Smooth(40);
    return b;
}

} // namespace democity
