#include "vehicles/Fleet.h"

// What fills the streets.
namespace democity {

void Fleet::AddFamilyCars() {
    AddCar(130, "offroad", "LANDSTAL", "BADGER", "Badger", "richfamily", 8, EVERYDAY,
           Car(OffRoad, {}, [](Shell &s, const CarShape &k) { AddRoofRack(s, k), AddSpareWheel(s, k); }),
           0x3FF03FF1); // a spare wheel or none, a rack or none
    AddCar(131, "oldcoupe", "IDAHO", "DUCHESS", "Duchess", "poorfamily", 7, EVERYDAY, Car(Saloon));
    AddCar(135, "sedan", "SENTINEL", "MERIDIA", "Meridian", "normal", 10, EVERYDAY,
           Car(Sedan, {}, [](Shell &s, const CarShape &k) { AddRoofRack(s, k), AddSpoiler(s, k); }));
    AddCar(140, "hatchback", "MANANA", "WREN", "Wren", "poorfamily", 10, EVERYDAY, Car(Hatchback));
    AddCar(142, "lowrider", "VOODOO", "VELVET", "Velvet", "poorfamily", 3, Colours{ { 58, 1 }, { 45, 1 }, { 24, 1 } },
           Car([](CarShape &k) { Saloon(k), k.twoColours = true; }));
    AddCar(164, "gangcoupe", "CUBAN", "CORSAIR", "Corsair", "normal", 3, Colours{ { 0, 0 }, { 16, 16 } },
           Car([](CarShape &k) { Saloon(k), k.height = 1.40f; }));
    AddCar(205, "coupe", "BLISTAC", "LARK", "Lark", "normal", 9, BRIGHT, Car(Coupe));
    AddCar(210, "estate", "REGINA", "HERON", "Heron", "richfamily", 8, EVERYDAY, Car(Estate));
    AddCar(159, "bannock", "PEREN", "BANNOCK", "Bannock", "normal", 7, EVERYDAY, Car([](CarShape &k) {
               k.length = 4.25f, k.height = 1.50f, k.nose = 0.72f, k.roundFront = 0.20f, k.roundRear = 0.16f;
           }));
    AddCar(175, "limpet", "ESPERANT", "LIMPET", "Limpet", "poorfamily", 8, BRIGHT, Car([](CarShape &k) {
               Hatchback(k), k.length = 3.7f, k.height = 1.50f, k.roundFront = 0.42f, k.roundRear = 0.36f;
               k.nose = 0.74f, k.rearLow = -1.66f;
           }));
    AddCar(221, "plover", "GLENDALE", "PLOVER", "Plover", "poorfamily", 7, EVERYDAY, Car([](CarShape &k) {
               k.length = 4.7f, k.height = 1.46f, k.roundFront = k.roundRear = 0.07f, k.nose = 0.76f, k.tail = 0.90f;
           }));
    AddCar(226, "avocet", "SABRE1", "AVOCET", "Avocet", "normal", 5, BRIGHT, Car([](CarShape &k) {
               Coupe(k), k.length = 4.5f, k.height = 1.36f, k.roofEnd = -0.80f, k.rearLow = -1.90f;
               k.axleRear = -1.34f;
           }));
    AddCar(219, "curlew", "ADMIRAL", "CURLEW", "Curlew", "executive", 6, DARK, Car([](CarShape &k) {
               k.length = 5.0f, k.width = 1.86f, k.height = 1.48f, k.axleFront = 1.48f, k.axleRear = -1.46f;
           }));
    AddCar(149, "silverside", "STRETCH", "SILVERS", "Silverside", "executive", 2, Colours{ { 0, 0 }, { 1, 1 } },
           Car(Limousine));
    AddCar(201, "grebe", "ROMERO", "GREBE", "Grebe", "richfamily", 2, Colours{ { 0, 0 } }, Car([](CarShape &k) {
               Estate(k), k.length = 5.3f, k.height = 1.54f, k.roofEnd = -2.30f, k.rearLow = -2.50f;
               k.axleRear = -1.62f;
           }));
    AddCar(225, "stilt", "RANCHER", "STILT", "Stilt", "richfamily", 4, EVERYDAY, Car([](CarShape &k) {
               OffRoad(k), k.wheel = 0.92f, k.floor = 0.46f, k.height = 1.94f, k.nose = 1.06f, k.seatUp = 0.34f;
               k.cowl = 1.24f, k.belt = 1.26f, k.tail = 1.26f;
           }));
}

void Fleet::AddFastCars() {
    AddCar(132, "convertible", "STINGER", "BREEZE", "Breeze", "executive", 5, BRIGHT, Car(Convertible, {}, AddSoftTop),
           0x2FF0); // the roof comes with the rain
    AddCar(141, "supercar", "INFERNUS", "VELA", "Vela", "executive", 4, BRIGHT, Car(Sports));
    AddCar(145, "merlin", "BANSHEE", "FALCONE", "Merlin", "executive", 4, BRIGHT, Car([](CarShape &k) {
               Sports(k), k.length = 4.5f, k.screenLow = 0.62f, k.screenHigh = -0.16f, k.nose = 0.56f;
               k.roofEnd = -0.70f, k.tail = 0.80f, k.roundFront = 0.26f, k.cowl = 0.78f;
           }));
    AddCar(236, "specialcar", "CHEETAH", "MARLIN", "Marlin", "ignore", 0, Colours{ { 30, 30 }, { 45, 45 } },
           Car(Sports));
}

void Fleet::AddOpenCars() {
    const auto beachCar = [](CarShape &k) {
        Convertible(k), k.length = 4.3f, k.width = 1.80f, k.roundFront = 0.10f, k.roundRear = 0.08f;
    };
    AddCar(169, "tern", "STALLION", "TERN", "Tern", "poorfamily", 5, BRIGHT,
           Car(beachCar, {}, [](Shell &s, const CarShape &k) { AddSoftTop(s, k), AddSpoiler(s, k); }), 0x2FF0);
    AddCar(211, "coaster", "COMET", "COASTER", "Coaster", "executive", 3, BRIGHT,
           Car([](CarShape &k) { Convertible(k), k.length = 3.9f, k.roundFront = 0.38f, k.nose = 0.52f; }, AddRollBar));

    const auto buggy = [](CarShape &k) {
        Convertible(k), k.length = 3.7f, k.wheel = 0.76f, k.floor = 0.36f, k.nose = 0.70f, k.cowl = k.belt = 0.92f;
        k.tail = 0.84f, k.noMirrors = true, k.axleRear = -1.16f, k.rearLow = -0.86f, k.seatUp = 0.20f;
    };
    const auto engineBehind = [](Shell &s, const CarShape &k) {
        AddRollBar(s, k);
        s.Use(CHASSIS, SKIN, STEEL);
        s.Box({ -0.30f, -1.80f, 0.86f }, { 0.30f, -1.30f, 1.12f }, 0.04f);
    };
    const Vec3 hub = { 0, -1.86f, 1.0f };
    const auto fan = [hub](Shell &s) {
        for(int i = 0; i < 3; i++) {
            const Vec3 blade = Vec3(std::cos(float(i) * PI / 3), 0, std::sin(float(i) * PI / 3)) * 0.17f;
            s.Tube(hub - blade, hub + blade, 0.025f, 0.025f, 4);
        }
    };
    AddCar(154, "sandpiper", "BFINJECT", "SANDPIP", "Sandpiper", "richfamily", 2, BRIGHT,
           WithMovingPart(Car(buggy, engineBehind), false, hub, fan));

    const auto tall = [](CarShape &k) {
        OffRoad(k), k.wheel = 0.88f, k.floor = 0.42f, k.height = 1.86f, k.doors = 2, k.doorMiddle = -0.30f;
        k.seatUp = 0.28f;
    };
    const auto pipe = [](Shell &s, const CarShape &k) { // up the windscreen's post
        s.Use(CHASSIS, SKIN, STEEL);
        const float x = -k.width * 0.5f - 0.02f;
        s.Tube({ x, 0.95f, 0.9f }, { x, 0.80f, 1.98f }, 0.05f, 0.05f, 8);
    };
    const auto lid = [](Shell &s) { s.Box({ -1.0f, 0.73f, 1.985f }, { -0.88f, 0.87f, 2.0f }); };
    AddCar(207, "beachcomber", "SANDKING", "BEACHER", "Beachcomber", "richfamily", 3, BRIGHT,
           WithMovingPart(Car(tall, pipe), true, { -0.94f, 0.74f, 1.99f }, lid));
}

const std::vector<Vehicle> &AllVehicles() {
    static const std::vector<Vehicle> vehicles = Fleet().vehicles;
    return vehicles;
}

} // namespace democity
