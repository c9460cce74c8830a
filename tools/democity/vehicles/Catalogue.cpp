#include "vehicles/Shapes.h"
#include "vehicles/Vehicles.h"

// Which vehicles there are. The numbers carry behaviour in the game: 137 puts out fires, 150 is a taxi, 162 a tank, and
// only certain numbers may be bikes. What players read is ours.
namespace democity {

static const Colours EVERYDAY = { { 4, 4 },   { 12, 12 }, { 20, 20 }, { 1, 1 },
                                  { 30, 30 }, { 40, 40 }, { 52, 52 }, { 8, 8 } };
static const Colours BRIGHT = { { 16, 16 }, { 24, 24 }, { 36, 36 }, { 1, 1 }, { 58, 58 }, { 45, 45 } };
static const Colours DARK = { { 0, 0 }, { 6, 6 }, { 42, 42 }, { 22, 22 }, { 33, 33 } };
static const Colours YELLOW = { { 20, 20 } }, POLICE_BLUE = { { 30, 1 } }, ARMY_GREEN = { { 42, 42 } };

class Fleet {
public:
    std::vector<Vehicle> vehicles;

    Fleet() {
        AddFamilyCars();
        AddFastCars();
        AddWorkers();
        AddHelpers();
        AddSmallOnes();
        AddBikes();
        AddCraft();
    }

private:
    void Add(const char *kind, int id, const char *name, const char *handling, const char *key, const char *text,
             const char *carClass, int frequency, const Colours &colours, Built built, uint32_t extraRules = 0) {
        const uint32_t flags = HandlingFlags(handling);
        const char *doors = flags & VAN ? "van" : flags & BUS ? "coach" : "null"; // how people use them
        vehicles.push_back(
            { id, name, kind, handling, key, text, doors, carClass, frequency, colours, std::move(built), extraRules });
    }
    // Cars that nobody meets in traffic have the class "ignore".
    template <typename... Rest>
    void AddCar(Rest... rest) {
        Add("car", std::move(rest)...);
    }

    void AddFamilyCars() {
        AddCar(130, "offroad", "LANDSTAL", "BADGER", "Badger", "richfamily", 8, EVERYDAY,
               Car(OffRoad, {}, [](Shell &s, const CarShape &k) { AddRoofRack(s, k), AddSpareWheel(s, k); }),
               0x3FF03FF1); // a spare wheel or none, a rack or none
        AddCar(131, "oldcoupe", "IDAHO", "DUCHESS", "Duchess", "poorfamily", 7, EVERYDAY, Car(Saloon));
        AddCar(135, "sedan", "SENTINEL", "MERIDIA", "Meridian", "normal", 10, EVERYDAY,
               Car(Sedan, {}, [](Shell &s, const CarShape &k) { AddRoofRack(s, k), AddSpoiler(s, k); }));
        AddCar(140, "hatchback", "MANANA", "WREN", "Wren", "poorfamily", 10, EVERYDAY, Car(Hatchback));
        AddCar(142, "lowrider", "VOODOO", "VELVET", "Velvet", "poorfamily", 3,
               Colours{ { 58, 1 }, { 45, 1 }, { 24, 1 } }, Car([](CarShape &k) { Saloon(k), k.twoColours = true; }));
        AddCar(164, "gangcoupe", "CUBAN", "CORSAIR", "Corsair", "normal", 3, Colours{ { 0, 0 }, { 16, 16 } },
               Car([](CarShape &k) { Saloon(k), k.height = 1.40f; }));
        AddCar(205, "coupe", "BLISTAC", "LARK", "Lark", "normal", 9, BRIGHT, Car(Coupe));
        AddCar(210, "estate", "REGINA", "HERON", "Heron", "richfamily", 8, EVERYDAY, Car(Estate));
    }

    void AddFastCars() {
        AddCar(132, "convertible", "STINGER", "BREEZE", "Breeze", "executive", 5, BRIGHT,
               Car(Convertible, {}, AddSoftTop), 0x2FF0); // the roof comes with the rain
        AddCar(141, "supercar", "INFERNUS", "VELA", "Vela", "executive", 4, BRIGHT, Car(Sports));
        AddCar(236, "specialcar", "CHEETAH", "MARLIN", "Marlin", "ignore", 0, Colours{ { 30, 30 }, { 45, 45 } },
               Car(Sports));
    }

    void AddWorkers() {
        const auto taxiSign = [](Shell &s, const CarShape &k) {
            for(const uint8_t part : { CHASSIS, FAR_VERSION }) {
                s.Use(part, SKIN, TAXI_SIGN);
                s.Box({ -0.26f, -0.20f, k.height }, { 0.26f, -0.04f, k.height + 0.15f });
            }
            AddSign(s, CHECKERS, k.width * 0.5f + 0.003f, -0.95f, 0.78f, 0.60f, 0.68f);
        };
        const auto oldCab = [](CarShape &k) {
            k.length = 4.8f, k.height = 1.52f, k.width = 1.86f, k.nose = 0.78f, k.roundFront = 0.10f;
            k.roundRear = 0.10f;
        };
        AddCar(150, "taxi", "TAXI", "TAXI", "Harbour Cab", "taxi", 10, YELLOW, Car(Sedan, taxiSign));
        AddCar(168, "oldcab", "CABBIE", "OLDCAB", "Old Cab", "taxi", 6, YELLOW, Car(oldCab, taxiSign));
        AddCar(143, "panelvan", "PONY", "CARTER", "Carter", "worker", 10, EVERYDAY, Car(Van));
        AddCar(179, "ruffian", "GANGBUR", "RUFFIAN", "Ruffian", "worker", 2, DARK, Car(Van));
        AddCar(202, "pickup", "BOBCAT", "PACKHOR", "Packhorse", "worker", 9, EVERYDAY, Car(Pickup));
        AddCar(144, "boxtruck", "MULE", "DROVER", "Drover", "big", 8, EVERYDAY,
               Car(Truck,
                   [](Shell &s, const CarShape &) { AddLoad(s, -3.66f, 1.66f, 1.18f, 0.92f, 3.05f, SKIN, WHITE); }));
        AddCar(158, "moneyvan", "SECURICA", "STRONGB", "Strongbox", "worker", 2, Colours{ { 40, 40 }, { 33, 33 } },
               Car([](CarShape &k) { Van(k), k.width = 2.1f; },
                   [](Shell &s, const CarShape &k) {
                       AddSign(s, HAZARD, k.width * 0.5f + 0.004f, -0.9f, 0.42f, 0.9f, 1.08f);
                   }));
        AddCar(167, "coach", "COACH", "LINER", "Coach", "big", 5, EVERYDAY, Car(Coach, [](Shell &s, const CarShape &k) {
                   s.Sharp(true);
                   s.Use(CHASSIS, SKIN, BUS_SIGN);
                   const float y = k.length * 0.5f - 0.36f;
                   s.Quad({ 0.8f, y, 2.74f }, { -0.8f, y, 2.74f }, { -0.8f, y - 0.03f, 2.96f },
                          { 0.8f, y - 0.03f, 2.96f });
               }));
    }

    // Police, ambulance, fire brigade and army.
    void AddHelpers() {
        AddCar(137, "fireengine", "FIRETRUK", "FIRE", "Fire Engine", "ignore", 0, Colours{ { 16, 1 } },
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
                       AddLights(s, 0.8f, k.height, 0.8f, BLUE_LIGHT, RED_LIGHT);
                       AddSign(s, POLICE_SIGN, k.width * 0.5f * 0.945f, -1.6f, -0.3f, 1.5f, 2.0f);
                   }));
        AddCar(220, "agentcar", "FBICAR", "SHADE", "Shade", "ignore", 0, Colours{ { 0, 0 } }, Car(OffRoad));
        AddCar(162, "battletank", "RHINO", "BISON", "Bison", "ignore", 0, ARMY_GREEN, MakeTank());
        AddCar(163, "armytruck", "BARRACKS", "SHERPA", "Sherpa", "ignore", 0, ARMY_GREEN,
               Car(Truck,
                   [](Shell &s, const CarShape &) { AddLoad(s, -3.60f, 1.60f, 1.14f, 0.94f, 2.70f, SKIN, CANVAS); }));
    }

    void AddSmallOnes() {
        AddCar(171, "toycar", "RCBANDIT", "PEBBLE", "Pebble", "ignore", 0, Colours{ { 16, 16 }, { 24, 24 } },
               MakeToyCar());
        AddCar(187, "golfcart", "GOLFCART", "BIRDIE", "Birdie", "ignore", 0, Colours{ { 1, 1 }, { 52, 52 } },
               MakeGolfCart());
    }

    void AddBikes() {
        BikeShape sport, scooter, cruiser, dirt;
        sport.seat = 0.78f, sport.fairing = true, sport.bar = { 0.30f, 0.54f, 0.98f };
        sport.peg = { 0.19f, -0.08f, 0.36f };
        scooter.wheel = 0.46f, scooter.base = 1.25f, scooter.seat = 0.74f, scooter.stepThrough = true;
        scooter.bar = { 0.28f, 0.50f, 1.02f }, scooter.peg = { 0.10f, 0.36f, 0.32f };
        cruiser.wheel = 0.64f, cruiser.base = 1.66f, cruiser.seat = 0.66f, cruiser.slope = 34, cruiser.longSeat = true;
        cruiser.rider = -0.14f, cruiser.bar = { 0.34f, 0.56f, 1.10f }, cruiser.peg = { 0.24f, 0.62f, 0.30f };
        dirt.wheel = 0.66f, dirt.base = 1.44f, dirt.seat = 0.88f, dirt.longSeat = true;
        dirt.bar = { 0.36f, 0.46f, 1.16f }, dirt.peg = { 0.20f, 0.02f, 0.38f };
        BikeShape delivery = scooter;
        delivery.boxBehind = true;
        const auto add = [&](const char *ridden, int id, const char *name, const char *handling, const char *key,
                             const char *text, const char *carClass, int frequency, const Colours &colours,
                             const BikeShape &shape) {
            Add("bike", id, name, handling, key, text, carClass, frequency, colours, MakeBike(shape));
            vehicles.back().animFile = ridden;
        };
        add("bikeh", 166, "cruiser", "ANGEL", "NOMAD", "Nomad", "motorbike", 8, DARK, cruiser);
        add("bikeh", 193, "longbike", "FREEWAY", "DRIFTER", "Drifter", "motorbike", 6, DARK, cruiser);
        add("bikes", 191, "sportbike", "BIKE", "SWIFT", "Swift", "motorbike", 10, BRIGHT, sport);
        add("biked", 198, "dirtbike", "DIRTBIKE", "GOAT", "Goat", "motorbike", 8, BRIGHT, dirt);
        add("bikev", 192, "scooter", "MOPED", "PIPPIN", "Pippin", "moped", 10, EVERYDAY, scooter);
        add("bikev", 178, "delivery", "MOPED", "PIPPINX", "Pippin Express", "moped", 6, Colours{ { 16, 16 } },
            delivery);
    }

    // On the water and in the air.
    void AddCraft() {
        Add("boat", 160, "patrolboat", "PREDATOR", "CUTTER", "Cutter", "ignore", 0, POLICE_BLUE,
            MakeBoat(8.4f, 2.8f, true, true));
        Add("boat", 182, "speedboat", "SPEEDER", "GANNET", "Gannet", "leisureboat", 10, BRIGHT,
            MakeBoat(6.4f, 2.3f, false, false));
        Add("heli", 165, "patrolheli", "HELI", "KESTREL", "Kestrel", "ignore", 0, POLICE_BLUE, MakeHelicopter(false));
        AddCar(199, "smallheli", "SPARROW", "DRAGONF", "Dragonfly", "ignore", 0, Colours{ { 24, 1 }, { 36, 1 } },
               MakeHelicopter(true));
        Add("plane", 180, "airliner", "AIRTRAIN", "BLUEFIN", "Blue Fin", "ignore", 0, Colours{ { 1, 30 } },
            MakePlane(38, 35, true));
        Add("plane", 181, "lightplane", "DEADDODO", "SWALLOW", "Swallow", "ignore", 0, Colours{ { 1, 16 } },
            MakePlane(7.6f, 10.4f, false));
    }
};

const std::vector<Vehicle> &AllVehicles() {
    static const std::vector<Vehicle> vehicles = Fleet().vehicles;
    return vehicles;
}

} // namespace democity
