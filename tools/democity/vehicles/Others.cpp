/*
 * Enters the small vehicles, the bikes, the boats and the aircraft into the fleet, each with its
 * id, names, handling, class, frequency, colours and a body made on the spot. Bikes and boats pass
 * through a local add, which turns a shape into a body and hands it to Add, so two models may
 * share one shape. The kind and the handling also steer the collision hull: it goes by the kind
 * for bikes, boats and cars, but by the HELICOPTER flag for whatever has a rotor. Entries of the
 * class "ignore" have frequency 0 here.
 */
#include "vehicles/Fleet.h"

// What has no roof over its driver, or no road under it.
namespace democity {

void Fleet::AddSmallOnes() {
    // The hull maker knows the id 171 and sets all its spheres 0.37 m above the lowest point of
    // the body. Whoever changes the id here must change it there too.
    AddCar(171, "toycar", "RCBANDIT", "PEBBLE", "Pebble", "ignore", 0, Colours{ { 16, 16 }, { 24, 24 } }, MakeToyCar());
    AddCar(215, "porter", "BAGGAGE", "PORTER", "Porter", "ignore", 0, Colours{ { 20, 20 } }, MakeTug());
    AddCar(187, "golfcart", "GOLFCART", "BIRDIE", "Birdie", "ignore", 0, Colours{ { 1, 1 }, { 52, 52 } },
           MakeGolfCart());
}

void Fleet::AddBikes() {
    // The shape begins with what FindRiding has under this name, and the lines below change only
    // the bike itself. The name must be one that FindRiding knows, for its result is used at once.
    const auto riddenLike = [](const char *motions) { return BikeShape{ *FindRiding(motions) }; };
    BikeShape sport = riddenLike("bikes"), scooter = riddenLike("bikev"), cruiser = riddenLike("bikeh"),
              dirt = riddenLike("biked");
    sport.fairing = true;
    scooter.wheel = 0.46f, scooter.base = 1.25f, scooter.stepThrough = true;
    cruiser.wheel = 0.64f, cruiser.base = 1.66f, cruiser.rider = -0.14f, cruiser.fork = 34;
    cruiser.longSeat = cruiser.hasTwoCylinders = true;
    dirt.wheel = 0.66f, dirt.base = 1.44f, dirt.longSeat = true;
    // Copied only now, when the scooter has its measures: so the 0.46 wheel, the 1.25 base and the
    // step-through frame hold for the delivery bike too. What is changed on the scooter below this
    // line would not reach it.
    BikeShape delivery = scooter;
    delivery.boxBehind = true;
    const auto add = [&](int id, const char *name, const char *handling, const char *key, const char *text,
                         const char *carClass, int frequency, const Colours &colours, const BikeShape &shape) {
        Add("bike", id, name, handling, key, text, carClass, frequency, colours, MakeBike(shape));
        // This is the entry that Add has just put at the end of the list, so nothing may be added
        // between the two lines.
        vehicles.back().animFile = shape.motions;
    };
    // This model and the next share the cruiser's body and colours; they differ in id, names,
    // handling and frequency.
    add(166, "cruiser", "ANGEL", "NOMAD", "Nomad", "motorbike", 8, DARK, cruiser);
    add(193, "longbike", "FREEWAY", "DRIFTER", "Drifter", "motorbike", 6, DARK, cruiser);
    add(191, "sportbike", "BIKE", "SWIFT", "Swift", "motorbike", 10, BRIGHT, sport);
    add(198, "dirtbike", "DIRTBIKE", "GOAT", "Goat", "motorbike", 8, BRIGHT, dirt);
    add(192, "scooter", "MOPED", "PIPPIN", "Pippin", "moped", 10, EVERYDAY, scooter);
    add(178, "delivery", "MOPED", "PIPPINX", "Pippin Express", "moped", 6, Colours{ { 16, 16 } }, delivery);
}

void Fleet::AddBoats() {
    const auto add = [&](int id, const char *name, const char *handling, const char *key, const char *text,
                         const char *carClass, int frequency, const Colours &colours, const BoatShape &shape) {
        Add("boat", id, name, handling, key, text, carClass, frequency, colours, MakeBoat(shape));
    };
    // What a row does not name keeps the default of BoatShape; the empty braces of the speedboat
    // take them all. The names must stand in the order in which the struct declares them.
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
    // The one helicopter of the kind "heli"; the others go through AddCar. With the HELICOPTER
    // flag in its handling, a hull is measured from the CHASSIS faces alone, so rotors in other
    // parts do not widen it.
    Add("heli", 165, "patrolheli", "HELI", "KESTREL", "Kestrel", "ignore", 0, POLICE_BLUE,
        MakeHelicopter(Heli::POLICE));
    Add("plane", 180, "airliner", "AIRTRAIN", "BLUEFIN", "Blue Fin", "ignore", 0, Colours{ { 1, 30 } },
        MakePlane(38, 35, true));
    Add("plane", 181, "lightplane", "DEADDODO", "SWALLOW", "Swallow", "ignore", 0, Colours{ { 1, 16 } },
        MakePlane(7.6f, 10.4f, false));
    // As a boat it is measured like one: its BOAT_TOP faces do not count for the hull.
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
