#include "vehicles/Vehicles.h"
#include "art/Paint.h"
#include "formats/Collision.h"
#include "formats/Problem.h"
#include "formats/Textures.h"
#include "vehicles/Flights.h"
#include <algorithm>
#include <cstdarg>
#include <functional>

// Which vehicles there are. The numbers carry behaviour in the game: 137 puts out fires, 150 is a taxi, 162 a tank, and
// only certain numbers may be bikes. What players read is ours.
namespace democity {

enum HandlingFlag : uint32_t {
    QUICK_START = 0x1,
    TAILGATE_UP = 0x8,
    NO_DOORS = 0x10,
    VAN = 0x20,
    BUS = 0x40,
    LOW = 0x80,
    TAILGATE_DOWN = 0x200,
    ROOF_IS_EXTRA = 0x2000,
    BIG = 0x4000,
    BIKE = 0x10000,
    HELICOPTER = 0x20000,
    PLANE = 0x40000,
    BOAT = 0x80000,
    NO_EXHAUST = 0x100000
};

using Fit = std::function<void(Shell &, const CarShape &)>;

static Built Car(const std::function<void(CarShape &)> &change, const Fit &additions = {}, const Fit &extras = {}) {
    CarShape k;
    change(k);
    Built b;
    b.shell = MakeCar(k, b.places);
    if(additions) {
        Shell more;
        additions(more, k);
        more.Smooth(35);
        b.shell.faces.insert(b.shell.faces.end(), more.faces.begin(), more.faces.end());
    }
    if(extras) {
        extras(b.extras, k);
        b.extras.Smooth(35);
    }
    const float x = k.width * 0.5f - 0.12f, z = k.wheel * 0.5f;
    b.wheel = k.wheel;
    b.wheels[0] = { x, k.axleFront, z }, b.wheels[1] = { x, k.axleRear, z };
    b.wheels[2] = { -x, k.axleFront, z }, b.wheels[3] = { -x, k.axleRear, z };
    return b;
}

// A bar with a blue and a red half, across the roof.
static void AddLights(Shell &s, float y, float z, float half, Swatch left, Swatch right) {
    for(const uint8_t part : { CHASSIS, FAR_VERSION }) {
        s.Use(part, SKIN, left);
        s.Box({ -half, y - 0.10f, z }, { -0.10f, y + 0.10f, z + 0.12f }, 0.02f);
        s.Use(part, SKIN, right);
        s.Box({ 0.10f, y - 0.10f, z }, { half, y + 0.10f, z + 0.12f }, 0.02f);
    }
    s.Use(CHASSIS, SKIN, BLACK);
    s.Box({ -0.11f, y - 0.08f, z - 0.02f }, { 0.11f, y + 0.08f, z + 0.09f });
}

// A box on the bed of a truck, with a picture on its sides.
static void AddLoad(Shell &s, float from, float to, float half, float low, float high, Stuff stuff, Swatch swatch) {
    for(const uint8_t part : { CHASSIS, FAR_VERSION }) {
        s.Use(part, stuff, swatch);
        s.Box({ -half, from, low }, { half, to, high }, 0.05f);
    }
}

static void AddSign(Shell &s, Swatch swatch, float x, float from, float to, float low, float high) {
    s.Sharp(true);
    s.Use(CHASSIS, SKIN, swatch);
    s.Quad({ x, from, low }, { x, to, low }, { x, to, high }, { x, from, high });
    s.Quad({ -x, to, low }, { -x, from, low }, { -x, from, high }, { -x, to, high });
    s.Sharp(false);
}

// Rails across the roof with the holiday's luggage.
static void AddRoofRack(Shell &s, const CarShape &k) {
    const float z = k.height, front = k.screenHigh - 0.20f, rear = std::max(k.roofEnd, -1.40f) + 0.12f;
    s.Use(EXTRA_1, SKIN, STEEL);
    for(int i = 0; i < 4; i++) {
        const float y = Mix(front, rear, float(i) / 3);
        s.Box({ -0.52f, y - 0.02f, z + 0.03f }, { 0.52f, y + 0.02f, z + 0.07f });
    }
    s.Boxes({ 0.50f, rear - 0.05f, z - 0.01f }, { 0.54f, front + 0.05f, z + 0.12f });
    s.Use(EXTRA_1, SKIN, WOOD);
    s.Box({ -0.46f, rear + 0.02f, z + 0.07f }, { 0.06f, front - 0.10f, z + 0.27f }, 0.03f);
    s.Use(EXTRA_1, SKIN, CANVAS);
    s.Box({ 0.10f, rear + 0.02f, z + 0.07f }, { 0.46f, front - 0.22f, z + 0.22f }, 0.05f);
}
static void AddSpoiler(Shell &s, const CarShape &k) {
    const float y = -k.length * 0.5f + 0.10f, z = k.tail;
    s.Use(EXTRA_2, PAINT);
    s.Box({ -0.64f, y, z + 0.14f }, { 0.64f, y + 0.20f, z + 0.17f }, 0.01f);
    s.Boxes({ 0.46f, y + 0.03f, z - 0.04f }, { 0.49f, y + 0.15f, z + 0.14f });
}
static void AddSpareWheel(Shell &s, const CarShape &k) {
    const float y = -k.length * 0.5f, z = k.belt;
    s.Use(EXTRA_2, SKIN, TYRE);
    s.Tube({ 0, y - 0.20f, z }, { 0, y + 0.02f, z }, 0.36f, 0.36f, 14);
    s.Use(EXTRA_2, SKIN, STEEL);
    s.Tube({ 0, y - 0.22f, z }, { 0, y - 0.18f, z }, 0.20f, 0.20f, 10);
}
// A folding roof, from the top of the windscreen down behind the seats.
static void AddSoftTop(Shell &s, const CarShape &k) {
    const float front = k.screenHigh, rear = k.rearLow, top = k.height + 0.01f, low = k.belt - 0.02f;
    const float edge = k.width * 0.5f * k.roof, wide = k.width * 0.5f - 0.03f, back = Mix(front, rear, 0.62f);
    s.Use(EXTRA_1, SKIN, CANVAS);
    s.Quad({ -edge, front, top }, { -edge, back, top + 0.03f }, { edge, back, top + 0.03f }, { edge, front, top });
    s.Quad({ -edge, back, top + 0.03f }, { -wide, rear, low }, { wide, rear, low }, { edge, back, top + 0.03f });
    s.Triangles({ edge, back, top + 0.03f }, { wide, rear, low }, { wide, back, low });
    s.Use(EXTRA_1, SKIN, DARK_GLASS);
    s.Quads({ edge, front, top }, { edge, back, top + 0.03f }, { wide, back, low }, { wide, front + 0.28f, low });
}

static void Sedan(CarShape &) {}
static void Coupe(CarShape &k) {
    k.length = 4.2f, k.width = 1.72f, k.height = 1.30f, k.doors = 2, k.doorFront = 0.62f, k.doorMiddle = -0.56f;
    k.screenLow = 0.62f, k.screenHigh = 0, k.roofEnd = -0.70f, k.rearLow = -1.45f, k.cowl = 0.84f, k.belt = 0.86f;
    k.tail = 0.84f, k.nose = 0.58f, k.axleFront = 1.24f, k.axleRear = -1.22f, k.roof = 0.70f;
}
static void Sports(CarShape &k) {
    k.length = 4.35f, k.width = 1.92f, k.height = 1.12f, k.doors = 2, k.doorFront = 0.58f, k.doorMiddle = -0.60f;
    k.screenLow = 0.70f, k.screenHigh = -0.10f, k.roofEnd = -0.62f, k.rearLow = -1.60f, k.cowl = 0.74f, k.belt = 0.76f;
    k.tail = 0.84f, k.nose = 0.50f, k.floor = 0.14f, k.axleFront = 1.28f, k.axleRear = -1.26f, k.roof = 0.66f;
    k.lowSeat = true, k.roundFront = 0.36f;
}
static void Convertible(CarShape &k) {
    k.open = true, k.length = 4.1f, k.height = 1.20f, k.doors = 2, k.doorFront = 0.50f, k.doorMiddle = -0.55f;
    k.screenLow = 0.50f, k.rearLow = -0.95f, k.cowl = 0.80f, k.belt = 0.80f, k.tail = 0.78f, k.nose = 0.56f;
    k.axleFront = 1.2f, k.axleRear = -1.2f, k.lowSeat = true;
}
static void OffRoad(CarShape &k) {
    k.back = Back::ESTATE, k.width = 1.84f, k.height = 1.78f, k.wheel = 0.76f, k.floor = 0.34f, k.nose = 0.92f;
    k.cowl = 1.10f, k.belt = 1.12f, k.tail = 1.12f, k.screenLow = 0.80f, k.screenHigh = 0.36f, k.roofEnd = -2.02f;
    k.rearLow = -2.18f, k.doorFront = 0.74f, k.doorMiddle = -0.22f, k.doorRear = -1.08f, k.roof = 0.84f;
    k.roundFront = 0.12f, k.roundRear = 0.08f, k.axleRear = -1.36f, k.seatUp = 0.18f;
}
static void Pickup(CarShape &k) {
    k.back = Back::PICKUP, k.length = 5.0f, k.width = 1.84f, k.height = 1.66f, k.wheel = 0.74f, k.floor = 0.32f;
    k.nose = 0.88f, k.cowl = 1.02f, k.belt = 1.04f, k.tail = 1.02f, k.screenLow = 0.86f, k.screenHigh = 0.36f;
    k.roofEnd = -0.52f, k.rearLow = -0.66f, k.doors = 2, k.doorFront = 0.80f, k.doorMiddle = -0.30f,
    k.axleFront = 1.55f;
    k.axleRear = -1.50f, k.roof = 0.82f, k.roundFront = 0.14f, k.roundRear = 0.05f, k.seatUp = 0.12f;
}
static void Hatchback(CarShape &k) {
    k.back = Back::HATCH, k.length = 3.9f, k.width = 1.64f, k.wheel = 0.58f, k.doors = 2, k.doorFront = 0.70f;
    k.doorMiddle = -0.36f, k.screenLow = 0.74f, k.screenHigh = 0.22f, k.roofEnd = -1.30f, k.rearLow = -1.78f;
    k.axleFront = 1.16f, k.axleRear = -1.2f, k.roof = 0.78f;
}
static void Van(CarShape &k) {
    k.back = Back::ESTATE, k.length = 4.9f, k.width = 1.96f, k.height = 2.28f, k.wheel = 0.70f, k.floor = 0.28f;
    k.nose = 0.98f, k.cowl = 1.24f, k.belt = 1.26f, k.tail = 1.26f, k.screenLow = 1.66f, k.screenHigh = 1.10f;
    k.roofEnd = -2.34f, k.rearLow = -2.36f, k.doors = 2, k.doorFront = 1.50f, k.doorMiddle = 0.46f, k.roof = 0.90f;
    k.roundFront = 0.16f, k.roundRear = 0.03f, k.axleFront = 1.50f, k.axleRear = -1.46f, k.panels = true,
    k.seatUp = 0.30f;
}
static void Truck(CarShape &k) {
    k.back = Back::PICKUP, k.length = 7.4f, k.width = 2.36f, k.height = 2.52f, k.wheel = 0.94f, k.floor = 0.48f;
    k.nose = 1.32f, k.cowl = 1.42f, k.belt = 1.44f, k.tail = 1.10f, k.screenLow = 3.42f, k.screenHigh = 3.04f;
    k.roofEnd = 1.86f, k.rearLow = 1.80f, k.doors = 2, k.doorFront = 3.20f, k.doorMiddle = 2.14f, k.axleFront = 2.42f;
    k.axleRear = -1.96f, k.roof = 0.90f, k.roundFront = 0.10f, k.roundRear = 0.02f, k.seatUp = 0.66f;
}
static void Coach(CarShape &k) {
    k.back = Back::ESTATE, k.length = 10.4f, k.width = 2.50f, k.height = 3.05f, k.wheel = 0.96f, k.floor = 0.36f;
    k.nose = 1.28f, k.cowl = 1.34f, k.belt = 1.36f, k.tail = 1.36f, k.screenLow = 5.02f, k.screenHigh = 4.78f;
    k.roofEnd = -5.02f, k.rearLow = -5.06f, k.doors = 2, k.doorFront = 4.9f, k.doorMiddle = 3.9f, k.roof = 0.95f;
    k.roundFront = 0.10f, k.roundRear = 0.04f, k.axleFront = 3.0f, k.axleRear = -2.9f, k.sideWindows = 6,
    k.seatUp = 0.62f;
}
static void Saloon(CarShape &k) { // a long car of earlier days
    k.length = 5.1f, k.width = 1.90f, k.height = 1.38f, k.doors = 2, k.doorFront = 0.70f, k.doorMiddle = -0.62f;
    k.screenLow = 0.72f, k.screenHigh = 0.26f, k.roofEnd = -0.90f, k.rearLow = -1.36f, k.nose = 0.78f, k.cowl = 0.88f;
    k.belt = 0.88f, k.tail = 0.84f, k.roundFront = 0.08f, k.roundRear = 0.08f, k.axleFront = 1.55f, k.axleRear = -1.50f;
}

static std::vector<Vehicle> MakeVehicles() {
    std::vector<Vehicle> all;
    const auto add = [&](Vehicle v) { all.push_back(std::move(v)); };
    using C = std::vector<std::array<int, 2>>;
    const C everyday = { { 4, 4 }, { 12, 12 }, { 20, 20 }, { 1, 1 }, { 30, 30 }, { 40, 40 }, { 52, 52 }, { 8, 8 } };
    const C bright = { { 16, 16 }, { 24, 24 }, { 36, 36 }, { 1, 1 }, { 58, 58 }, { 45, 45 } };
    const C dark = { { 0, 0 }, { 6, 6 }, { 42, 42 }, { 22, 22 }, { 33, 33 } };
    const Tuning normal;

    add({ 130,
          "offroad",
          "car",
          "LANDSTAL",
          "BADGER",
          "Badger",
          "null",
          "richfamily",
          8,
          { .mass = 1900, .power = 19, .drive = '4', .grip = 0.8f, .travel = 0.34f, .flags = TAILGATE_UP },
          everyday,
          Car(OffRoad, {}, [](Shell &s, const CarShape &k) { AddRoofRack(s, k), AddSpareWheel(s, k); }),
          0x3FF03FF1 }); // a spare wheel or none, a rack or none
    add({ 131,
          "oldcoupe",
          "car",
          "IDAHO",
          "DUCHESS",
          "Duchess",
          "null",
          "poorfamily",
          7,
          { .mass = 1800, .speed = 145, .power = 16, .spring = 1.2f },
          everyday,
          Car(Saloon) });
    add({ 132,
          "convertible",
          "car",
          "STINGER",
          "BREEZE",
          "Breeze",
          "null",
          "executive",
          5,
          { .mass = 1200, .speed = 200, .power = 26, .flags = LOW | ROOF_IS_EXTRA },
          bright,
          Car(Convertible, {}, AddSoftTop),
          0x2FF0 }); // the roof comes with the rain
    add({ 135, "sedan", "car", "SENTINEL", "MERIDIA", "Meridian", "null", "normal", 10, normal, everyday,
          Car(Sedan, {}, [](Shell &s, const CarShape &k) { AddRoofRack(s, k), AddSpoiler(s, k); }) });
    add({ 137,
          "fireengine",
          "car",
          "FIRETRUK",
          "FIRE",
          "Fire Engine",
          "null",
          "ignore",
          0,
          { .mass = 6500,
            .speed = 150,
            .power = 22,
            .brakes = 10,
            .spring = 1.8f,
            .travel = 0.30f,
            .seatGap = 0.30f,
            .flags = BIG },
          { { 16, 1 } },
          Car(Truck, [](Shell &s, const CarShape &) {
              AddLoad(s, -3.6f, 1.70f, 1.16f, 0.95f, 2.45f, PAINT, WHITE);
              AddSign(s, FIRE_SIGN, 1.165f, -1.4f, 0.6f, 1.5f, 2.1f);
              AddSign(s, HAZARD, 1.166f, -3.5f, 1.6f, 1.05f, 1.25f);
              AddLights(s, 2.8f, 2.52f, 1.0f, BLUE_LIGHT, BLUE_LIGHT);
              s.Use(CHASSIS, SKIN, STEEL); // the ladder
              for(const float x : { -0.26f, 0.26f })
                  s.Box({ x - 0.03f, -3.9f, 2.62f }, { x + 0.03f, 1.4f, 2.70f });
              for(float y = -3.7f; y < 1.4f; y += 0.45f)
                  s.Box({ -0.26f, y, 2.64f }, { 0.26f, y + 0.04f, 2.68f });
              s.Tube({ 0, 1.1f, 2.45f }, { 0, 1.1f, 2.95f }, 0.12f, 0.08f, 8);
          }) });
    add({ 140,
          "hatchback",
          "car",
          "MANANA",
          "WREN",
          "Wren",
          "null",
          "poorfamily",
          10,
          { .mass = 950, .speed = 140, .power = 16, .drive = 'F', .flags = TAILGATE_UP },
          everyday,
          Car(Hatchback) });
    add({ 141,
          "supercar",
          "car",
          "INFERNUS",
          "VELA",
          "Vela",
          "null",
          "executive",
          4,
          { .mass = 1400,
            .speed = 235,
            .power = 34,
            .brakes = 11,
            .grip = 0.95f,
            .spring = 1.8f,
            .travel = 0.20f,
            .value = 95000,
            .flags = LOW },
          bright,
          Car(Sports) });
    add({ 142,
          "lowrider",
          "car",
          "VOODOO",
          "VELVET",
          "Velvet",
          "null",
          "poorfamily",
          3,
          { .mass = 1800, .speed = 150, .power = 18 },
          { { 58, 1 }, { 45, 1 }, { 24, 1 } },
          Car([](CarShape &k) { Saloon(k), k.twoColours = true; }) });
    add({ 143,
          "panelvan",
          "car",
          "PONY",
          "CARTER",
          "Carter",
          "van",
          "worker",
          10,
          { .mass = 2200, .speed = 140, .power = 16, .spring = 1.6f, .seatGap = 0.26f, .flags = VAN },
          everyday,
          Car(Van) });
    add({ 144,
          "boxtruck",
          "car",
          "MULE",
          "DROVER",
          "Drover",
          "null",
          "big",
          8,
          { .mass = 4500, .speed = 125, .power = 15, .spring = 1.8f, .travel = 0.30f, .seatGap = 0.30f, .flags = BIG },
          everyday,
          Car(Truck,
              [](Shell &s, const CarShape &) { AddLoad(s, -3.66f, 1.66f, 1.18f, 0.92f, 3.05f, SKIN, WHITE); }) });
    add({ 146,
          "ambulance",
          "car",
          "AMBULAN",
          "AMBUL",
          "Ambulance",
          "van",
          "ignore",
          0,
          { .mass = 2600, .speed = 165, .power = 22, .spring = 1.6f, .flags = VAN },
          { { 1, 16 } },
          Car(Van, [](Shell &s, const CarShape &k) {
              AddLights(s, 0.9f, k.height, 0.8f, BLUE_LIGHT, RED_LIGHT);
              AddSign(s, MEDIC_SIGN, k.width * 0.5f * 0.945f, -1.5f, -0.8f, 1.36f, 1.98f);
              AddSign(s, HAZARD, k.width * 0.5f + 0.004f, -0.85f, 0.40f, 0.86f, 1.00f);
          }) });
    const auto taxiSign = [](Shell &s, const CarShape &k) {
        for(const uint8_t part : { CHASSIS, FAR_VERSION }) {
            s.Use(part, SKIN, TAXI_SIGN);
            s.Box({ -0.26f, -0.20f, k.height }, { 0.26f, -0.04f, k.height + 0.15f });
        }
        AddSign(s, CHECKERS, k.width * 0.5f + 0.003f, -0.95f, 0.78f, 0.60f, 0.68f);
    };
    add({ 150,
          "taxi",
          "car",
          "TAXI",
          "TAXI",
          "Harbour Cab",
          "null",
          "taxi",
          10,
          { .speed = 165, .power = 21 },
          { { 20, 20 } },
          Car(Sedan, taxiSign) });
    add({ 156,
          "patrolcar",
          "car",
          "POLICE",
          "POLICAR",
          "Police",
          "null",
          "ignore",
          0,
          { .mass = 1600, .speed = 195, .power = 28, .brakes = 10, .grip = 0.9f, .spring = 1.6f },
          { { 30, 1 } },
          Car([](CarShape &k) { k.twoColours = true, k.sideSign = POLICE_SIGN; },
              [](Shell &s, const CarShape &k) { AddLights(s, -0.36f, k.height, 0.62f, BLUE_LIGHT, RED_LIGHT); }) });
    add({ 157,
          "swatvan",
          "car",
          "ENFORCER",
          "WARDEN",
          "Warden",
          "null",
          "ignore",
          0,
          { .mass = 4000, .speed = 160, .power = 22, .spring = 1.8f, .seatGap = 0.26f, .flags = BIG },
          { { 6, 6 } },
          Car([](CarShape &k) { Van(k), k.width = 2.1f, k.height = 2.42f; },
              [](Shell &s, const CarShape &k) {
                  AddLights(s, 0.8f, k.height, 0.8f, BLUE_LIGHT, RED_LIGHT);
                  AddSign(s, POLICE_SIGN, k.width * 0.5f * 0.945f, -1.6f, -0.3f, 1.5f, 2.0f);
              }) });
    add({ 158,
          "moneyvan",
          "car",
          "SECURICA",
          "STRONGB",
          "Strongbox",
          "null",
          "worker",
          2,
          { .mass = 4200, .speed = 130, .power = 17, .spring = 1.8f, .seatGap = 0.26f, .flags = BIG },
          { { 40, 40 }, { 33, 33 } },
          Car([](CarShape &k) { Van(k), k.width = 2.1f; },
              [](Shell &s, const CarShape &k) {
                  AddSign(s, HAZARD, k.width * 0.5f + 0.004f, -0.9f, 0.42f, 0.9f, 1.08f);
              }) });
    add({ 160,
          "patrolboat",
          "boat",
          "PREDATOR",
          "CUTTER",
          "Cutter",
          "null",
          "ignore",
          0,
          { .mass = 2600, .speed = 190, .power = 1.4f, .flags = BOAT },
          { { 30, 1 } },
          MakeBoat(8.4f, 2.8f, true, true) });
    add({ 162,
          "battletank",
          "car",
          "RHINO",
          "BISON",
          "Bison",
          "null",
          "ignore",
          0,
          { .mass = 10000, .speed = 80, .power = 16, .drive = '4', .spring = 2.0f, .flags = BIG | NO_EXHAUST },
          { { 42, 42 } },
          MakeTank() });
    add({ 163,
          "armytruck",
          "car",
          "BARRACKS",
          "SHERPA",
          "Sherpa",
          "null",
          "ignore",
          0,
          { .mass = 7000,
            .speed = 120,
            .power = 17,
            .drive = '4',
            .spring = 1.9f,
            .travel = 0.32f,
            .seatGap = 0.30f,
            .flags = BIG },
          { { 42, 42 } },
          Car(Truck,
              [](Shell &s, const CarShape &) { AddLoad(s, -3.60f, 1.60f, 1.14f, 0.94f, 2.70f, SKIN, CANVAS); }) });
    add({ 164,
          "gangcoupe",
          "car",
          "CUBAN",
          "CORSAIR",
          "Corsair",
          "null",
          "normal",
          3,
          { .speed = 190, .power = 27 },
          { { 0, 0 }, { 16, 16 } },
          Car([](CarShape &k) { Saloon(k), k.height = 1.30f; }) });
    add({ 165,
          "patrolheli",
          "heli",
          "HELI",
          "KESTREL",
          "Kestrel",
          "null",
          "ignore",
          0,
          { .mass = 3000, .flags = HELICOPTER },
          { { 30, 1 } },
          MakeHelicopter(false) });
    add({ 167,
          "coach",
          "car",
          "COACH",
          "LINER",
          "Coach",
          "coach",
          "big",
          5,
          { .mass = 9000, .speed = 125, .power = 15, .spring = 1.9f, .seatGap = 0.30f, .flags = BUS | BIG },
          everyday,
          Car(Coach, [](Shell &s, const CarShape &k) {
              s.Sharp(true);
              s.Use(CHASSIS, SKIN, BUS_SIGN);
              const float y = k.length * 0.5f - 0.36f;
              s.Quad({ 0.8f, y, 2.74f }, { -0.8f, y, 2.74f }, { -0.8f, y - 0.03f, 2.96f }, { 0.8f, y - 0.03f, 2.96f });
          }) });
    add({ 168,
          "oldcab",
          "car",
          "CABBIE",
          "OLDCAB",
          "Old Cab",
          "null",
          "taxi",
          6,
          { .mass = 1750, .speed = 150, .power = 19 },
          { { 20, 20 } },
          Car(
              [](CarShape &k) {
                  k.length = 4.8f, k.height = 1.52f, k.width = 1.86f, k.nose = 0.78f, k.roundFront = 0.10f,
                  k.roundRear = 0.10f;
              },
              taxiSign) });
    add({ 171,
          "toycar",
          "car",
          "RCBANDIT",
          "PEBBLE",
          "Pebble",
          "null",
          "ignore",
          0,
          { .mass = 100,
            .speed = 75,
            .power = 16,
            .drive = '4',
            .spring = 1.6f,
            .travel = 0.07f,
            .flags = NO_DOORS | NO_EXHAUST },
          { { 16, 16 }, { 24, 24 } },
          MakeToyCar() });
    add({ 179,
          "ruffian",
          "car",
          "GANGBUR",
          "RUFFIAN",
          "Ruffian",
          "van",
          "worker",
          2,
          { .mass = 2200, .speed = 155, .power = 20, .flags = VAN },
          dark,
          Car(Van) });
    add({ 180,
          "airliner",
          "plane",
          "AIRTRAIN",
          "BLUEFIN",
          "Blue Fin",
          "null",
          "ignore",
          0,
          { .mass = 25000, .flags = PLANE },
          { { 1, 30 } },
          MakePlane(38, 35, true) });
    add({ 181,
          "lightplane",
          "plane",
          "DEADDODO",
          "SWALLOW",
          "Swallow",
          "null",
          "ignore",
          0,
          { .mass = 5000, .flags = PLANE },
          { { 1, 16 } },
          MakePlane(7.6f, 10.4f, false) });
    add({ 182,
          "speedboat",
          "boat",
          "SPEEDER",
          "GANNET",
          "Gannet",
          "null",
          "leisureboat",
          10,
          { .mass = 2000, .speed = 190, .power = 1.3f, .flags = BOAT },
          bright,
          MakeBoat(6.4f, 2.3f, false, false) });
    add({ 187,
          "golfcart",
          "car",
          "GOLFCART",
          "BIRDIE",
          "Birdie",
          "null",
          "ignore",
          0,
          { .mass = 900, .speed = 75, .power = 12, .flags = NO_DOORS | NO_EXHAUST },
          { { 1, 1 }, { 52, 52 } },
          MakeGolfCart() });
    add({ 199,
          "smallheli",
          "car",
          "SPARROW",
          "DRAGONF",
          "Dragonfly",
          "null",
          "ignore",
          0,
          { .mass = 2500, .speed = 200, .power = 0.6f, .spring = 1.4f, .flags = HELICOPTER | NO_DOORS | NO_EXHAUST },
          { { 24, 1 }, { 36, 1 } },
          MakeHelicopter(true) });
    add({ 202,
          "pickup",
          "car",
          "BOBCAT",
          "PACKHOR",
          "Packhorse",
          "null",
          "worker",
          9,
          { .mass = 1700, .speed = 150, .power = 19, .flags = TAILGATE_DOWN },
          everyday,
          Car(Pickup) });
    add({ 205,
          "coupe",
          "car",
          "BLISTAC",
          "LARK",
          "Lark",
          "null",
          "normal",
          9,
          { .mass = 1250, .speed = 175, .power = 23, .drive = 'F', .flags = LOW },
          bright,
          Car([](CarShape &k) { Coupe(k), k.lowSeat = true; }) });
    add({ 210,
          "estate",
          "car",
          "REGINA",
          "HERON",
          "Heron",
          "null",
          "richfamily",
          8,
          { .mass = 1600, .power = 18, .drive = 'F', .flags = TAILGATE_UP },
          everyday,
          Car([](CarShape &k) {
              k.back = Back::ESTATE, k.length = 4.7f, k.roofEnd = -1.96f, k.rearLow = -2.20f, k.doorRear = -0.98f;
          }) });
    add({ 220,
          "agentcar",
          "car",
          "FBICAR",
          "SHADE",
          "Shade",
          "null",
          "ignore",
          0,
          { .mass = 2100, .speed = 195, .power = 28, .drive = '4', .brakes = 10, .flags = TAILGATE_UP },
          { { 0, 0 } },
          Car(OffRoad) });
    add({ 236,
          "specialcar",
          "car",
          "CHEETAH",
          "MARLIN",
          "Marlin",
          "null",
          "ignore",
          0,
          { .mass = 1400, .speed = 225, .power = 32, .brakes = 11, .grip = 0.95f, .flags = LOW },
          { { 30, 30 }, { 45, 45 } },
          Car(Sports) });

    BikeShape sport, scooter, cruiser, dirt;
    sport.seat = 0.78f, sport.fairing = true, sport.bar = { 0.30f, 0.54f, 0.98f }, sport.peg = { 0.19f, -0.08f, 0.36f };
    scooter.wheel = 0.46f, scooter.base = 1.25f, scooter.seat = 0.74f, scooter.stepThrough = true;
    scooter.bar = { 0.28f, 0.50f, 1.02f }, scooter.peg = { 0.10f, 0.36f, 0.32f };
    cruiser.wheel = 0.64f, cruiser.base = 1.66f, cruiser.seat = 0.66f, cruiser.slope = 34, cruiser.longSeat = true;
    cruiser.rider = -0.14f, cruiser.bar = { 0.34f, 0.56f, 1.10f }, cruiser.peg = { 0.24f, 0.62f, 0.30f };
    dirt.wheel = 0.66f, dirt.base = 1.44f, dirt.seat = 0.88f, dirt.longSeat = true, dirt.bar = { 0.36f, 0.46f, 1.16f },
    dirt.peg = { 0.20f, 0.02f, 0.38f };
    BikeShape delivery = scooter;
    delivery.boxBehind = true;
    const auto bike = [](float mass, float speed, float power) {
        return Tuning{ .mass = mass,
                       .speed = speed,
                       .power = power,
                       .brakes = 10,
                       .grip = 0.9f,
                       .lock = 35,
                       .spring = 1.2f,
                       .damping = 0.14f,
                       .travel = 0.18f,
                       .seatGap = 0,
                       .flags = BIKE };
    };
    add({ 166, "cruiser", "bike", "ANGEL", "NOMAD", "Nomad", "bikeh", "motorbike", 8, bike(800, 165, 24), dark,
          MakeBike(cruiser) });
    add({ 178,
          "delivery",
          "bike",
          "MOPED",
          "PIPPINX",
          "Pippin Express",
          "bikev",
          "moped",
          6,
          bike(350, 95, 14),
          { { 16, 16 } },
          MakeBike(delivery) });
    add({ 191, "sportbike", "bike", "BIKE", "SWIFT", "Swift", "bikes", "motorbike", 10, bike(500, 200, 32), bright,
          MakeBike(sport) });
    add({ 192, "scooter", "bike", "MOPED", "PIPPIN", "Pippin", "bikev", "moped", 10, bike(350, 95, 14), everyday,
          MakeBike(scooter) });
    add({ 193, "longbike", "bike", "FREEWAY", "DRIFTER", "Drifter", "bikeh", "motorbike", 6, bike(800, 160, 22), dark,
          MakeBike(cruiser) });
    add({ 198, "dirtbike", "bike", "DIRTBIKE", "GOAT", "Goat", "biked", "motorbike", 8, bike(500, 165, 26), bright,
          MakeBike(dirt) });
    return all;
}

const std::vector<Vehicle> &AllVehicles() {
    static const std::vector<Vehicle> vehicles = MakeVehicles();
    return vehicles;
}

// Puts the parts of a vehicle on frames with the names that the game looks for.
class Assembly {
public:
    explicit Assembly(const Vehicle &v) : m_v(v), m_shell(v.built.shell), m_base{ 0, 0, v.built.places.height } {
        m_model.frames.push_back({ v.name, -1, {}, {} });
    }

    int Frame(const std::string &name, Vec3 onRoad, int parent = 0, Vec3 parentOnRoad = {}) {
        m_model.frames.push_back(
            { name, parent, Matrix::At(parent == 0 ? onRoad - m_base : onRoad - parentOnRoad), {} });
        return int(m_model.frames.size()) - 1;
    }
    void Place(const std::string &name, Vec3 onRoad) {
        if(!(onRoad == Vec3()))
            Frame(name, onRoad);
    }
    // The part itself, on a frame of its own below its parent.
    void Shape(const std::string &name, uint8_t part, int parent, Vec3 origin, float dent = 0) {
        if(m_shell.Has(part))
            m_model.Add(name, m_shell.Part(part, parent == 0 ? m_base : origin, dent), parent);
    }
    void Extra(const std::string &name, uint8_t part) {
        const Shell &extras = m_v.built.extras;
        if(extras.Has(part))
            m_model.Add(name, extras.Part(part, m_base), 0);
    }
    // A part that opens or breaks: whole and damaged.
    void Opening(const std::string &name, uint8_t part) {
        if(!m_shell.Has(part))
            return;
        const Vec3 hinge = m_v.built.places.hinges[part];
        const int frame = Frame(name + "_dummy", hinge);
        Shape(name + "_hi_ok", part, frame, hinge);
        Shape(name + "_hi_dam", part, frame, hinge, 0.09f);
    }
    Model Take() { return std::move(m_model); }

private:
    const Vehicle &m_v;
    const Shell &m_shell;
    Vec3 m_base;
    Model m_model;
};

static Model MakeVehicleModel(const Vehicle &v) {
    Assembly a(v);
    const CarPlaces &p = v.built.places;
    const std::string kind = v.kind;
    if(kind == "car") {
        a.Shape("chassis_hi", CHASSIS, 0, {});
        a.Shape("glass_hi", GLASSWORK, 0, {});
        a.Shape("chassis_vlo", FAR_VERSION, 0, {});
        const char *const wheels[] = { "wheel_rf_dummy", "wheel_rb_dummy", "wheel_lf_dummy", "wheel_lb_dummy" };
        for(int i = 0; i < 4; i++)
            a.Frame(wheels[i], v.built.wheels[i]);
        if(v.tuning.flags & HELICOPTER) {
            // Rotors at rest and turning, where cars have parts that open.
            const auto rotor = [&](const char *dummy, const char *name, CarPart part) {
                a.Shape(name, part, a.Frame(dummy, p.hinges[part]), p.hinges[part]);
            };
            rotor("bonnet_dummy", "toprotor", BONNET), rotor("windscreen_dummy", "toprotor_turning", WINDSCREEN);
            rotor("boot_dummy", "rearrotor", BOOT), rotor("bump_rear_dummy", "rearrotor_turning", BUMPER_REAR);
        } else {
            const std::pair<const char *, CarPart> parts[] = {
                { "bonnet", BONNET },         { "boot", BOOT },       { "bump_front", BUMPER_FRONT },
                { "bump_rear", BUMPER_REAR }, { "wing_lf", WING_LF }, { "wing_rf", WING_RF },
                { "wing_lr", WING_LR },       { "wing_rr", WING_RR }, { "door_lf", DOOR_LF },
                { "door_rf", DOOR_RF },       { "door_lr", DOOR_LR }, { "door_rr", DOOR_RR },
                { "windscreen", WINDSCREEN },
            };
            for(const auto &[name, part] : parts)
                a.Opening(name, part);
        }
        a.Place("ped_frontseat", p.frontSeat), a.Place("ped_backseat", p.backSeat), a.Place("headlights", p.headlights);
        a.Place("taillights", p.taillights), a.Place("exhaust", p.exhaust);
        a.Extra("extra1", EXTRA_1), a.Extra("extra2", EXTRA_2);
    } else if(kind == "bike") {
        const auto &h = p.hinges;
        const int chassis = a.Frame("chassis_dummy", { 0, 0, p.height });
        const Vec3 base = { 0, 0, p.height };
        a.Shape("body_hi", BIKE_BODY, chassis, base);
        const int fork = a.Frame("forks_front", h[BIKE_FORK], chassis, base),
                  arm = a.Frame("forks_rear", h[BIKE_ARM], chassis, base);
        a.Shape("fork_hi", BIKE_FORK, fork, h[BIKE_FORK]), a.Shape("arm_hi", BIKE_ARM, arm, h[BIKE_ARM]);
        const int front = a.Frame("wheel_front", h[BIKE_WHEEL_FRONT], fork, h[BIKE_FORK]),
                  rear = a.Frame("wheel_rear", h[BIKE_WHEEL_REAR], arm, h[BIKE_ARM]);
        a.Shape("wheelf_hi", BIKE_WHEEL_FRONT, front, h[BIKE_WHEEL_FRONT]),
            a.Shape("wheelr_hi", BIKE_WHEEL_REAR, rear, h[BIKE_WHEEL_REAR]);
        const int guard = a.Frame("mudguard", h[BIKE_MUDGUARD], fork, h[BIKE_FORK]),
                  bars = a.Frame("handlebars", h[BIKE_BARS], chassis, base);
        a.Shape("guard_hi", BIKE_MUDGUARD, guard, h[BIKE_MUDGUARD]), a.Shape("bars_hi", BIKE_BARS, bars, h[BIKE_BARS]);
        a.Shape("chassis_vlo", BIKE_FAR, 0, {});
        a.Place("ped_frontseat", p.frontSeat), a.Place("ped_backseat", p.backSeat), a.Place("headlights", p.headlights);
        a.Place("taillights", p.taillights), a.Place("exhaust", p.exhaust);
    } else if(kind == "boat") {
        a.Shape("boat_hi", CHASSIS, 0, {});
        a.Shape("windscreen_hi_ok", WINDSCREEN, 0, {});
        a.Shape("boat_vlo", FAR_VERSION, 0, {});
        a.Place("ped_frontseat", p.frontSeat);
    } else if(kind == "heli") {
        const int chassis = a.Frame("chassis_dummy", { 0, 0, p.height });
        a.Shape("body", CHASSIS, chassis, { 0, 0, p.height });
        const auto part = [&](const char *name, CarPart which, Vec3 at) {
            a.Shape("shape", which, a.Frame(name, at), at);
        };
        part("toprotor", BONNET, p.hinges[BONNET]), part("backrotor", BOOT, p.hinges[BOOT]);
        part("tail", WING_LR, { 0, -4.9f, 2.0f }), part("skid_left", WING_LF, { -1.0f, 0, 0.3f }),
            part("skid_right", WING_RF, { 1.0f, 0, 0.3f });
    } else {
        a.Shape("plane_hi", CHASSIS, 0, {});
        a.Shape("plane_vlo", FAR_VERSION, 0, {});
        a.Place("light_left", p.headlights), a.Place("light_right", p.taillights),
            a.Place("light_tailplane", p.frontSeat);
    }
    return a.Take();
}

// Spheres that know which part they stand for, a box for the body, and a hull to stand on and to mirror the sun.
static Collision MakeVehicleCollision(const Vehicle &v) {
    Collision c;
    const Shell &shell = v.built.shell;
    Vec3 low = { 1e9f, 1e9f, 1e9f }, high = { -1e9f, -1e9f, -1e9f };
    const std::string kind = v.kind;
    const uint8_t far = kind == "bike" ? uint8_t(BIKE_FAR) : uint8_t(FAR_VERSION);
    const bool rotors = v.tuning.flags & HELICOPTER;
    for(const Face &face : shell.faces)
        if(face.part != far && !(rotors && face.part != CHASSIS))
            for(Vec3 p : face.pos) {
                low = { std::min(low.x, p.x), std::min(low.y, p.y), std::min(low.z, p.z) };
                high = { std::max(high.x, p.x), std::max(high.y, p.y), std::max(high.z, p.z) };
            }
    const Vec3 base = { 0, 0, v.built.places.height };
    low = low - base, high = high - base;
    const float half = std::min(-low.x, high.x), length = high.y - low.y, tall = high.z - low.z;
    if(kind == "bike") {
        for(const float t : { 0.15f, 0.38f, 0.62f, 0.85f })
            c.spheres.push_back({ 0.26f, { 0, Mix(low.y, high.y, t), low.z + 0.34f }, SURFACE_CAR, 0 });
        c.spheres.push_back({ 0.24f, { 0, 0.1f, low.z + 0.72f }, SURFACE_CAR, 0 });
        c.Include(low), c.Include(high);
        return c;
    }
    // Numbers of the parts: 1 bonnet, 2 boot, 3 and 4 bumpers, 5 to 8 doors, 9 to 12 wings, 17 windscreen.
    const float r = std::min(half * 0.55f, tall * 0.36f), z = low.z + r + tall * 0.10f, x = half - r;
    const struct {
        float along;
        uint8_t left, right, middle;
    } rows[] = { { 0.98f, 3, 3, 3 }, { 0.84f, 9, 10, 1 },  { 0.60f, 5, 6, 17 },
                 { 0.38f, 7, 8, 0 }, { 0.16f, 11, 12, 2 }, { 0.02f, 4, 4, 4 } };
    const bool plain = kind != "car";
    for(const auto &row : rows) {
        const float y = Clamp(Mix(low.y, high.y, row.along), low.y + r * 0.9f, high.y - r * 0.9f);
        const auto piece = [&](uint8_t n) { return plain ? uint8_t(0) : n; };
        c.spheres.push_back({ r, { -x, y, z }, SURFACE_CAR, piece(row.left) });
        c.spheres.push_back({ r, { x, y, z }, SURFACE_CAR, piece(row.right) });
        c.spheres.push_back({ r, { 0, y, z }, SURFACE_CAR, piece(row.middle) });
    }
    const float belt = low.z + tall * (length > 6 || tall > 1.9f ? 0.96f : 0.62f);
    if(plain)
        c.boxes.push_back(
            { { -half * 0.9f, low.y * 0.95f, low.z }, { half * 0.9f, high.y * 0.95f, belt }, SURFACE_CAR, 0 });
    // The upper side: a lid over the body, and one over the cabin.
    const auto lid = [&](float from, float to, float wide, float height) {
        const int first = int(c.vertices.size());
        for(const Vec2 p : { Vec2{ -wide, from }, { wide, from }, { wide, to }, { -wide, to } })
            c.vertices.push_back({ p.x, p.y, height });
        c.faces.push_back({ first, first + 1, first + 2, SURFACE_CAR }),
            c.faces.push_back({ first, first + 2, first + 3, SURFACE_CAR });
    };
    lid(low.y * 0.96f, high.y * 0.96f, half * 0.88f, belt);
    if(belt < high.z - 0.2f)
        lid(Mix(low.y, high.y, 0.28f), Mix(low.y, high.y, 0.56f), half * 0.70f, high.z - 0.02f);
    c.Include(low), c.Include(high);
    return c;
}

// Wheels are models of their own, one metre across: each vehicle says how large it wants them.
constexpr int WHEEL_CAR = 250, WHEEL_TRUCK = 251;
static Model MakeWheels() {
    Model model;
    model.frames.push_back({ "wheels", -1, {}, {} });
    for(const bool truck : { false, true })
        for(const bool far : { false, true }) {
            Shell s;
            const float w = truck ? 0.17f : 0.15f;
            const int sides = far ? 8 : 16;
            const auto ring = [&](float x, float r) {
                std::vector<Vec3> points;
                for(int i = 0; i < sides; i++)
                    points.push_back({ x, -std::cos(float(i) / float(sides) * 2 * PI) * r,
                                       std::sin(float(i) / float(sides) * 2 * PI) * r });
                return points;
            };
            s.Use(0, SKIN, TYRE);
            if(far)
                s.Loft({ ring(-w, 0.5f), ring(w, 0.5f) }, true, false);
            else
                s.Loft({ ring(-w, 0.44f), ring(-w * 0.8f, 0.5f), ring(w * 0.8f, 0.5f), ring(w, 0.45f) }, true, false);
            s.Use(0, SKIN, RIM); // the outer side looks along x
            const std::vector<Vec3> outer = ring(w, far ? 0.5f : 0.45f);
            const Vec3 hub = { w - (truck ? 0.05f : 0.02f), 0, 0 };
            for(int i = 0; i < sides; i++) {
                s.Triangle(hub, outer[size_t((i + 1) % sides)], outer[size_t(i)]);
                Face &face = s.faces.back();
                for(int k = 0; k < 3; k++)
                    face.uv[k] = { 0.5f + face.pos[k].y, 0.5f - face.pos[k].z };
            }
            s.Smooth(50);
            model.Add(std::string(truck ? "wheel_truck" : "wheel_car") + (far ? "_l1" : "_l0"), s.Part(0, {}), 0);
        }
    return model;
}

static std::string Format(const char *format, ...) {
    char line[512];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line, sizeof line, format, arguments);
    va_end(arguments);
    return line;
}

static std::string MakeHandling() {
    std::string text = "; name mass size submerged grip gears engine brakes steering springs flags lights\n";
    std::vector<std::string> done;
    for(const Vehicle &v : AllVehicles()) {
        if(std::find(done.begin(), done.end(), v.handling) != done.end())
            continue;
        done.push_back(v.handling);
        const Tuning &t = v.tuning;
        const Vec3 size = v.built.shell.High() - v.built.shell.Low();
        // So that wheels stand where the model has them: the spring gives way by this share under the car's own weight.
        const float lower = t.travel - t.travel / (1 - 1 / (4 * t.spring));
        const auto d = [](float f) { return double(f); };
        text += Format("%s %.0f %.2f %.2f %.2f 0 %.2f %.2f %d 1.0 %.2f 0.5 5 %.0f %.2f %c P %.1f 0.55 0 %.0f %.2f %.2f "
                       "%.2f 0.5 %d %.2f %.3f 0.5 0.3 %x 0 0\n",
                       v.handling, d(t.mass), d(size.x), d(size.y), d(size.z), t.flags & BOAT ? 0.0 : 0.05,
                       t.flags & (BOAT | BIKE) ? 0.0 : -0.12, t.flags & BOAT ? 20 : 75, d(t.grip), d(t.speed),
                       d(t.power), t.drive, d(t.brakes), d(t.lock), d(t.spring), d(t.damping), d(t.seatGap), t.value,
                       d(t.travel), d(lower), t.flags);
        if(t.flags & BIKE)
            text += Format("! %s 0.35 0.15 0.28 0.15 45 38 0.93 0.70 0.50 0.10 35 -40 -0.009 0.70 0.60\n", v.handling);
        else if(t.flags & BOAT)
            text += Format("%% %s 0.90 0.65 0.55 1.5 4.0 0.6 0.20 0.65 0.998 0.999 0.85 0.98 0.97 4.0\n", v.handling);
        else if(t.flags & HELICOPTER && std::string(v.kind) == "car")
            text += Format(
                "$ %s 0.50 0.60 -0.0015 0.010 0.10 0.0022 4.0 0.0022 4.0 0.40 0.0050 0.985 0.997 0.997 0.985 0 0 8.0\n",
                v.handling);
    }
    return text + ";the end\n";
}

// Seventy colours, in rows of eight from dark to light; 0 and 68 are asked for by number.
static std::string MakeColours() {
    const uint32_t rows[] = {
        0x1E1E22, 0x5A6068, 0x3E5A74, 0x7A1E22, 0xC8A020, 0x2E5A46, 0x30609A, 0x8A5A30, 0x5E5A52
    };
    std::string text = "# colours of paint, by number\ncol\n";
    for(int i = 0; i < 70; i++) {
        Colour c = Mix(Colour(rows[i / 8]), Colour(0xD8D4CCu), 0.085f * float(i % 8));
        const std::pair<int, uint32_t> fixed[] = { { 0, 0x0A0A0C },  { 1, 0xEEEEEA },  { 16, 0xB8221C },
                                                   { 20, 0xF0B81E }, { 24, 0xE07818 }, { 30, 0x1E3C78 },
                                                   { 36, 0x2E9AB0 }, { 42, 0x5A6040 }, { 45, 0x2A8A6A },
                                                   { 52, 0x6AA0C8 }, { 58, 0x7A2E7A }, { 68, 0xF080B8 } };
        for(const auto &[number, colour] : fixed)
            if(number == i)
                c = Colour(colour);
        const Rgba b = c.ToRgba();
        text += Format("%d %d %d\n", b.r, b.g, b.b);
    }
    text += "end\n# which vehicles wear which: first and second colour\ncar\n";
    for(const Vehicle &v : AllVehicles()) {
        text += v.name;
        for(const auto &pair : v.colours)
            text += Format(" %d %d", pair[0], pair[1]);
        text += "\n";
    }
    return text + "end\n";
}

void AddVehicles(DataFolder &data) {
    SectionFile &definitions = data.Sections("DATA/VEHICLES.IDE");
    for(const int id : { WHEEL_CAR, WHEEL_TRUCK })
        definitions.Add("objs", "%d, %s, %s, 2, 20, 100, 0", id, id == WHEEL_CAR ? "wheel_car" : "wheel_truck",
                        VEHICLE_TEXTURES);
    Bytes collision;
    for(const Vehicle &v : AllVehicles()) {
        data.AddToArchive(std::string(v.name) + ".dff", WriteModel(MakeVehicleModel(v)));
        const Bytes record = WriteCollision(v.name, MakeVehicleCollision(v));
        collision.insert(collision.end(), record.begin(), record.end());
        const std::string kind = v.kind;
        std::string last = ", 0, 0";
        if(kind == "bike")
            last = Format(", %d, %.2f", kind == "bike" && v.built.wheel > 0.63f && v.id != 198 ? 34 : 27,
                          double(v.built.wheel));
        else if(kind == "car")
            last = Format(", %d, %.2f", v.tuning.flags & BIG ? WHEEL_TRUCK : WHEEL_CAR, double(v.built.wheel));
        else if(kind == "plane")
            last = ", -1, 1";
        definitions.Add("cars", "%d, %s, %s, %s, %s, %s, %s, %s, %d, 0, %x%s", v.id, v.name, VEHICLE_TEXTURES, v.kind,
                        v.handling, v.key, v.animFile, v.carClass, v.frequency, v.extraRules, last.c_str());
    }
    data.UseInLevel(DataFolder::LEVEL_RESIDENT, "IDE", "DATA/VEHICLES.IDE");
    data.AddFile("models/coll/vehicles.col", std::move(collision));
    data.UseInLevel(DataFolder::LEVEL_RESIDENT, "COLFILE", "models/coll/vehicles.col");
    // Wheels stay loaded, so their picture lies outside the archive; vehicles stream their own copy.
    const Bytes textures = WriteTextureDictionary({ { VEHICLE_TEXTURES, PaintVehicleSkin() } });
    data.AddToArchive(std::string(VEHICLE_TEXTURES) + ".txd", textures);
    data.AddFile("models/generic/wheels.txd", textures);
    data.UseInLevel(DataFolder::LEVEL_RESIDENT, "TEXDICTION", "models/generic/wheels.txd");
    data.AddFile("models/generic/wheels.dff", WriteModel(MakeWheels()));
    data.UseInLevel(DataFolder::LEVEL_RESIDENT, "MODELFILE", "models/generic/wheels.dff");
    data.AddText("DATA/HANDLING.CFG", MakeHandling());
    data.AddText("DATA/CARCOLS.DAT", MakeColours());
    AddFlights(data);
}

} // namespace democity
