#include "vehicles/Fleet.h"

// What has no roof over its driver, or no road under it.
namespace democity {

void Fleet::AddSmallOnes() {
    AddCar(171, "toycar", "RCBANDIT", "PEBBLE", "Pebble", "ignore", 0, Colours{ { 16, 16 }, { 24, 24 } }, MakeToyCar());
    AddCar(215, "porter", "BAGGAGE", "PORTER", "Porter", "ignore", 0, Colours{ { 20, 20 } }, MakeTug());
    AddCar(187, "golfcart", "GOLFCART", "BIRDIE", "Birdie", "ignore", 0, Colours{ { 1, 1 }, { 52, 52 } },
           MakeGolfCart());
}

void Fleet::AddBikes() {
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
    add("bikev", 178, "delivery", "MOPED", "PIPPINX", "Pippin Express", "moped", 6, Colours{ { 16, 16 } }, delivery);
}

void Fleet::AddBoats() {
    const auto add = [&](int id, const char *name, const char *handling, const char *key, const char *text,
                         const char *carClass, int frequency, const Colours &colours, const BoatShape &shape) {
        Add("boat", id, name, handling, key, text, carClass, frequency, colours, MakeBoat(shape));
    };
    add(160, "patrolboat", "PREDATOR", "CUTTER", "Cutter", "ignore", 0, POLICE_BLUE,
        { .length = 8.4f, .width = 2.8f, .cabin = true, .guns = true });
    add(182, "speedboat", "SPEEDER", "GANNET", "Gannet", "leisureboat", 10, BRIGHT, {});
    add(176, "razorbill", "SQUALO", "RAZORBL", "Razorbill", "leisureboat", 4, BRIGHT,
        { .length = 8.6f, .width = 2.2f });
    add(223, "dunlin", "CUPBOAT", "DUNLIN", "Dunlin", "leisureboat", 8, EVERYDAY,
        { .length = 7.2f, .width = 2.6f, .cabin = true });
    add(203, "cockle", "DINGHY", "COCKLE", "Cockle", "leisureboat", 6, Colours{ { 24, 24 }, { 6, 6 } },
        { .length = 4.6f, .width = 2.0f, .rubber = true });
    // Tall masts wait before low bridges.
    add(184, "cutlass", "RIO", "CUTLASS", "Cutlass", "leisureboat", 4, Colours{ { 1, 30 }, { 1, 16 } },
        { .length = 10.5f, .width = 3.2f, .deep = 1.3f, .cabin = true, .mast = 5.5f });
    add(214, "kittiwake", "MARQUIS", "KITTIWK", "Kittiwake", "leisureboat", 4, Colours{ { 1, 30 }, { 30, 1 } },
        { .length = 9.6f, .width = 2.9f, .deep = 1.2f, .mast = 10.5f, .sail = true });
    add(136, "trawler", "REEFER", "TRAWLER", "Herring Lass", "workerboat", 8, Colours{ { 36, 16 }, { 30, 24 } },
        { .length = 11.5f, .width = 3.8f, .deep = 1.6f, .wheelhouse = 2.2f, .mast = 6 });
    add(183, "tugboat", "TROPIC", "TUGBOAT", "Tugboat", "workerboat", 6, Colours{ { 16, 24 } },
        { .length = 9.0f, .width = 3.6f, .deep = 1.5f, .wheelhouse = 2.3f });
}

void Fleet::AddAircraft() {
    Add("heli", 165, "patrolheli", "HELI", "KESTREL", "Kestrel", "ignore", 0, POLICE_BLUE,
        MakeHelicopter(Heli::POLICE));
    Add("plane", 180, "airliner", "AIRTRAIN", "BLUEFIN", "Blue Fin", "ignore", 0, Colours{ { 1, 30 } },
        MakePlane(38, 35, true));
    Add("plane", 181, "lightplane", "DEADDODO", "SWALLOW", "Swallow", "ignore", 0, Colours{ { 1, 16 } },
        MakePlane(7.6f, 10.4f, false));
    Add("boat", 190, "seaplane", "SEAPLANE", "SHEARWR", "Shearwater", "ignore", 0, Colours{ { 1, 16 }, { 20, 1 } },
        MakeSeaplane());
    AddCar(199, "smallheli", "SPARROW", "DRAGONF", "Dragonfly", "ignore", 0, Colours{ { 24, 1 }, { 36, 1 } },
           MakeHelicopter(Heli::SMALL));
    AddCar(177, "floatheli", "SEASPAR", "OSPREY", "Osprey", "ignore", 0, Colours{ { 20, 1 } },
           MakeHelicopter(Heli::ON_FLOATS));
    AddCar(155, "gunship", "HUNTER", "GOSHAWK", "Goshawk", "ignore", 0, ARMY_GREEN, MakeHelicopter(Heli::GUNSHIP));
    AddCar(194, "toyplane", "RCBARON", "MOTH", "Moth", "ignore", 0, Colours{ { 16, 1 } }, MakeToyPlane());
    AddCar(195, "toyheli1", "RCCOPTER", "GNAT", "Gnat", "ignore", 0, Colours{ { 24, 1 } }, MakeToyHelicopter(false));
    AddCar(231, "toyheli2", "RCGOBLIN", "MIDGE", "Midge", "ignore", 0, Colours{ { 45, 1 } }, MakeToyHelicopter(true));
}

} // namespace democity
