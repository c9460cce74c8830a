/*
 * Adds the working vehicles and the emergency services to the fleet, one AddCar call each. For
 * those built by Car, a first function sets the CarShape, and a second, where there is one, adds
 * details to the Shell and can read that shape, so that lamps and signs follow its height and
 * width. Measures are metres: x to the side, y forwards, z up. Use chooses part and paint for the
 * pieces after it, so its place among the calls matters.
 */
#include "vehicles/Fleet.h"

// Taxis, vans, trucks and buses, and those who come when one calls for help.
namespace democity {

// Truck goes first because it sets up the shape; the two axles are then moved. Negative y lies
// behind the middle.
static void SixWheels(CarShape &k) { Truck(k), k.axleMiddle = -0.98f, k.axleRear = -2.10f; }

// Two doors with their bolts at the back of a load, posts along its sides, and a band in the paint of the cab.
static void AddBoxDoors(Shell &s, float back, float front, float half, float low, float high) {
    const float OUT = 0.012f, EDGE = 0.05f;
    // A box on the rear wall that grows backwards from it. Pieces of different colours that cross
    // have different depths, such as 0.012 for the frame and 0.03 for the hinges, so that their
    // faces do not share a plane and flicker.
    const auto onBack = [&](Swatch swatch, float x0, float x1, float z0, float z1, float out) {
        s.Use(CHASSIS, SKIN, swatch);
        s.Box({ x0, back - out, z0 }, { x1, back, z1 });
    };
    for(const float side : { -1.0f, 1.0f }) {
        const float x = side * (half - EDGE);
        onBack(STEEL, x - EDGE, x + EDGE, low, high, OUT);
        onBack(STEEL, side * 0.22f - 0.018f, side * 0.22f + 0.018f, low + 0.06f, high - 0.1f, 0.035f); // bolts
        onBack(BLACK, side * 0.22f - 0.09f, side * 0.22f + 0.09f, low + 0.5f, low + 0.56f, 0.05f);
        for(const float hinge : { 0.12f, 0.5f, 0.88f })
            onBack(BLACK, x - 0.1f, x + 0.1f, Mix(low, high, hinge) - 0.03f, Mix(low, high, hinge) + 0.03f, 0.03f);
    }
    onBack(STEEL, -half, half, high - 2 * EDGE, high, OUT);
    onBack(STEEL, -half, half, low, low + 2 * EDGE, OUT);
    onBack(BLACK, -0.012f, 0.012f, low, high - 2 * EDGE, 2 * OUT);

    for(const float side : { -1.0f, 1.0f }) {
        const auto onSide = [&](float y0, float y1, float z0, float z1, float out) {
            // On the left side the outer x is the smaller one: half 1.18 and out 0.012 give -1.192
            // to -1.18. So the two are sorted before Box gets its low and high corners.
            const float x0 = side * half, x1 = side * (half + out);
            s.Box({ std::min(x0, x1), y0, z0 }, { std::max(x0, x1), y1, z1 });
        };
        // The band belongs to the far version too, or the colour of the sides would change with
        // distance; the posts are left to the near one. At 0.006 it lies lower than the posts,
        // which run across it.
        for(const uint8_t part : { CHASSIS, FAR_VERSION }) {
            s.Use(part, PAINT);
            onSide(back, front, low + 0.35f, low + 0.62f, 0.006f);
        }
        s.Use(CHASSIS, SKIN, STEEL);
        // Six gaps, so seven posts, the outer ones 3 cm in from the ends so that their own width
        // stays on the wall.
        constexpr int POSTS = 6;
        for(int i = 0; i <= POSTS; i++) {
            const float y = Mix(back + 0.03f, front - 0.03f, float(i) / POSTS);
            onSide(y - 0.03f, y + 0.03f, low, high, OUT);
        }
    }
}

void Fleet::AddWorkers() {
    const auto oldCab = [](CarShape &k) {
        k.length = 4.8f, k.height = 1.52f, k.width = 1.86f, k.nose = 0.78f, k.roundFront = 0.10f;
        k.roundRear = 0.10f;
    };
    AddCar(150, "taxi", "TAXI", "HARBCAB", "Harbour Cab", "taxi", 10, YELLOW, Car(Sedan, AddTaxiSign));
    AddCar(168, "oldcab", "CABBIE", "OLDCAB", "Old Cab", "taxi", 6, YELLOW, Car(oldCab, AddTaxiSign));
    AddCar(188, "gullcab", "ZEBRA", "GULLCAB", "Gull Cab", "taxi", 5, Colours{ { 1, 30 } },
           Car([](CarShape &k) { k.twoColours = true; }, AddTaxiSign));
    AddCar(216, "wharfcab", "KAUFMAN", "WHARFCB", "Wharf Cab", "taxi", 4, Colours{ { 52, 52 } },
           Car([](CarShape &k) { Estate(k), k.height = 1.50f; }, AddTaxiSign));
    AddCar(143, "panelvan", "PONY", "CARTER", "Carter", "worker", 10, EVERYDAY, Car(Van));
    AddCar(179, "ruffian", "GANGBUR", "RUFFIAN", "Ruffian", "worker", 2, DARK, Car(Van));
    AddCar(202, "pickup", "BOBCAT", "PACKHOR", "Packhorse", "worker", 9, EVERYDAY, Car(Pickup));
    // The doors and posts lie on the walls of the load, so both calls must be given the same five
    // measures.
    AddCar(144, "boxtruck", "MULE", "DROVER", "Drover", "big", 8, EVERYDAY, Car(Truck, [](Shell &s, const CarShape &) {
               AddLoad(s, -3.66f, 1.66f, 1.18f, 0.92f, 3.05f, SKIN, WHITE);
               AddBoxDoors(s, -3.66f, 1.66f, 1.18f, 0.92f, 3.05f);
           }));
    AddCar(153, "icecream", "MRWHOOP", "SUNDAE", "Sundae", "worker", 3, Colours{ { 68, 1 }, { 52, 1 } },
           Car(Van, [](Shell &s, const CarShape &k) {
               for(const uint8_t part : { CHASSIS, FAR_VERSION }) { // a cone that one sees from afar
                   // The tube widens upwards into a cone. The ice starts 2 cm below its rim and is
                   // wider, 0.26 against 0.22, so no gap shows between them.
                   s.Use(part, SKIN, WOOD);
                   s.Tube({ 0, 0.5f, k.height }, { 0, 0.5f, k.height + 0.62f }, 0.05f, 0.22f, 10);
                   s.Use(part, SKIN, WHITE);
                   s.Tube({ 0, 0.5f, k.height + 0.60f }, { 0, 0.5f, k.height + 0.90f }, 0.26f, 0.08f, 10);
               }
               s.Use(CHASSIS, SKIN, DARK_GLASS); // the hatch, with a shelf and an awning
               // High on a van the side stands at 0.945 of half the width; low stripes, as on the
               // ambulance, use the full half. The same factor sets the medic and police signs.
               const float x = k.width * 0.5f * 0.945f;
               s.Box({ x - 0.02f, -1.5f, 1.36f }, { x + 0.02f, -0.4f, 1.98f });
               s.Use(CHASSIS, SKIN, WHITE);
               s.Box({ x, -1.5f, 1.28f }, { x + 0.26f, -0.4f, 1.33f });
               s.Use(CHASSIS, PAINT2);
               s.Quad({ x, -1.55f, 2.02f }, { x + 0.55f, -1.55f, 1.86f }, { x + 0.55f, -0.35f, 1.86f },
                      { x, -0.35f, 2.02f });
           }));
    AddCar(139, "haulier", "LINERUN", "HAULIER", "Haulier", "big", 5, EVERYDAY,
           Car(SixWheels, [](Shell &s, const CarShape &k) {
               s.Use(CHASSIS, SKIN, STEEL);
               for(const float side : { -1.0f, 1.0f }) // pipes behind the cab
                   s.Tube({ side * 1.02f, 1.62f, 0.9f }, { side * 1.02f, 1.62f, k.height + 0.35f }, 0.08f, 0.07f, 8);
               s.Use(CHASSIS, SKIN, BLACK); // where trailers couple
               // Between the two rear axles, which SixWheels puts at -0.98 and -2.10; move them
               // together.
               s.Tube({ 0, -1.46f, 0.86f }, { 0, -1.46f, 1.02f }, 0.52f, 0.46f, 12);
           }));
    AddCar(151, "dustman", "TRASH", "DUSTMAN", "Dustman", "big", 4, Colours{ { 42, 42 }, { 24, 24 } },
           Car(Truck, [](Shell &s, const CarShape &) {
               AddLoad(s, -2.9f, 1.60f, 1.16f, 0.95f, 2.75f, PAINT, WHITE);
               // Reaches 10 cm into the load before it, so that no gap opens between the two.
               AddLoad(s, -3.95f, -2.8f, 1.12f, 1.12f, 2.45f, SKIN, STEEL); // over the lamps
               s.Use(CHASSIS, SKIN, BLACK);
               s.Box({ -0.94f, -3.96f, 1.34f }, { 0.94f, -3.94f, 2.04f }); // where the bins go in
               AddSign(s, HAZARD, 1.166f, -2.8f, 1.5f, 1.02f, 1.22f);
           }));
    AddCar(161, "wagtail", "BUS", "WAGTAIL", "Wagtail", "big", 4, EVERYDAY, Car(SmallBus));
    // Van comes first, so that the width set after it is the one that counts. The stripe takes its
    // place from k.width and so moves out with it.
    AddCar(158, "moneyvan", "SECURICA", "STRONGB", "Strongbox", "worker", 2, Colours{ { 40, 40 }, { 33, 33 } },
           Car([](CarShape &k) { Van(k), k.width = 2.1f; },
               [](Shell &s, const CarShape &k) {
                   AddSign(s, HAZARD, k.width * 0.5f + 0.004f, -0.9f, 0.42f, 0.9f, 1.08f);
               }));
    AddCar(167, "coach", "COACH", "LINER", "Coach", "big", 5, EVERYDAY, Car(Coach, [](Shell &s, const CarShape &k) {
               s.Sharp(true);
               s.Use(CHASSIS, SKIN, BUS_SIGN);
               // The sign leans back 3 cm over its height; its corners start at +x because that is
               // on the left for someone who stands in front.
               const float y = k.length * 0.5f - 0.36f;
               s.Quad({ 0.8f, y, 2.74f }, { -0.8f, y, 2.74f }, { -0.8f, y - 0.03f, 2.96f }, { 0.8f, y - 0.03f, 2.96f });
           }));
}

void Fleet::AddHelpers() {
    AddCar(137, "fireengine", "FIRETRUK", "FIRE", "Fire Engine", "ignore", 0, Colours{ { 16, 1 } },
           Car(SixWheels, [](Shell &s, const CarShape &) {
               AddLoad(s, -3.6f, 1.70f, 1.16f, 0.95f, 2.45f, PAINT, WHITE);
               // The walls of the load are at 1.16; 5 and 6 mm further out, the sign and the
               // stripe stay in front of them.
               AddSign(s, FIRE_SIGN, 1.165f, -1.4f, 0.6f, 1.5f, 2.1f);
               AddSign(s, HAZARD, 1.166f, -3.5f, 1.6f, 1.05f, 1.25f);
               AddLights(s, 1.7f, 2.45f, 1.1f, RED_LIGHT, BLUE_LIGHT);
               s.Use(CHASSIS, SKIN, STEEL); // the ladder
               for(const float x : { -0.26f, 0.26f })
                   s.Box({ x - 0.03f, -3.9f, 2.62f }, { x + 0.03f, 1.4f, 2.70f });
               // Twelve rungs, from -3.7 to 1.25. The end at 1.4 falls well between two steps, so
               // rounding in the sum cannot change their number. They are thinner than the rails
               // and lie within their height.
               for(float y = -3.7f; y < 1.4f; y += 0.45f)
                   s.Box({ -0.26f, y, 2.64f }, { 0.26f, y + 0.04f, 2.68f });
               s.Tube({ 0, 1.1f, 2.45f }, { 0, 1.1f, 2.95f }, 0.12f, 0.08f, 8);
           }));
    AddCar(146, "ambulance", "AMBULAN", "AMBUL", "Ambulance", "ignore", 0, Colours{ { 1, 16 } },
           Car(Van, [](Shell &s, const CarShape &k) {
               AddLights(s, 0.9f, k.height, 0.8f, BLUE_LIGHT, RED_LIGHT);
               AddSign(s, MEDIC_SIGN, k.width * 0.5f * 0.945f, -1.5f, -0.8f, 1.36f, 1.98f);
               AddSign(s, HAZARD, k.width * 0.5f + 0.004f, -0.85f, 0.40f, 0.86f, 1.00f);
           }));
    AddCar(156, "patrolcar", "POLICE", "POLICAR", "Police", "ignore", 0, POLICE_BLUE,
           Car([](CarShape &k) { k.twoColours = true, k.sideSign = POLICE_SIGN; },
               [](Shell &s, const CarShape &k) { AddLights(s, -0.36f, k.height, 0.62f, BLUE_LIGHT, RED_LIGHT); }));
    AddCar(157, "swatvan", "ENFORCER", "WARDEN", "Warden", "ignore", 0, Colours{ { 6, 6 } },
           Car([](CarShape &k) { Van(k), k.width = 2.1f, k.height = 2.42f; },
               [](Shell &s, const CarShape &k) {
                   AddLights(s, 0.8f, 1.62f, 0.95f, BLUE_LIGHT, RED_LIGHT); // safe behind the windscreen
                   AddSign(s, POLICE_SIGN, k.width * 0.5f * 0.945f, -1.6f, -0.3f, 1.5f, 2.0f);
               }));
    AddCar(147, "curtain", "MOONBEAM", "CURTAIN", "Curtain", "ignore", 0, Colours{ { 0, 0 } },
           Car(Van, [](Shell &s, const CarShape &k) { // hardly anybody notices
               AddLights(s, 0.9f, k.height - 0.03f, 0.5f, BLUE_LIGHT, BLUE_LIGHT);
           }));
    AddCar(220, "agentcar", "FBICAR", "SHADE", "Shade", "ignore", 0, Colours{ { 0, 0 } }, Car(OffRoad));
    AddCar(162, "battletank", "RHINO", "BISON", "Bison", "ignore", 0, ARMY_GREEN, MakeTank());
    AddCar(163, "armytruck", "BARRACKS", "SHERPA", "Sherpa", "ignore", 0, ARMY_GREEN,
           Car(SixWheels,
               [](Shell &s, const CarShape &) { AddLoad(s, -3.60f, 1.60f, 1.14f, 0.94f, 2.70f, SKIN, CANVAS); }));
}

} // namespace democity
