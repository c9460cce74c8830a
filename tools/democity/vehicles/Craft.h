#pragma once
#include "anims/Riding.h"
#include "vehicles/Car.h"

// Everything that is not an ordinary car. Origins lie on the road, or on the water's surface.
namespace democity {

struct Built {
    Shell shell;
    Shell extras; // parts EXTRA_1 and EXTRA_2, which only some cars of a model have
    CarPlaces places;
    Vec3 wheels[4];   // right front, right rear, left front, left rear
    Vec3 middleWheel; // the right one, where there are six
    float wheel = 0;  // diameter
    float fork = 0;   // degrees that a bike's fork leans
};
void PlaceWheels(Built &b, float diameter, float x, float front, float rear);
void PlaceWheels(Built &b, const CarShape &shape); // at its axles
Built Scaled(Built b, float scale);                // with everything that belongs to it

enum BikePart : uint8_t {
    BIKE_BODY,
    BIKE_FORK,
    BIKE_ARM,
    BIKE_WHEEL_FRONT,
    BIKE_WHEEL_REAR,
    BIKE_MUDGUARD,
    BIKE_BARS,
    BIKE_FAR,
    NUM_BIKE_PARTS
};
struct BikeShape : Riding {
    float wheel = 0.62f, base = 1.42f; // diameter, distance of the axles
    float rider = 0.02f;               // where the rider sits, from the middle
    float fork = 27;                   // degrees that it leans
    bool fairing = false, stepThrough = false, longSeat = false, boxBehind = false;
    bool hasTwoCylinders = false; // in a V
};
Built MakeBike(const BikeShape &shape);

struct BoatShape {
    float length = 6.4f, width = 2.3f, deep = 1; // how much larger the hull is upwards and downwards
    bool cabin = false, guns = false;
    float wheelhouse = 0; // height of a closed one; 0: none
    float mast = 0;       // height over the deck
    bool sail = false, rubber = false;
};
enum BoatPart : uint8_t { // beside CHASSIS, WINDSCREEN and FAR_VERSION
    BOAT_ENGINE = 3,      // flies off when she explodes
    BOAT_TOP              // masts and wings: they do not count for how she floats
};
Built MakeBoat(const BoatShape &shape);
Built MakeSeaplane();

enum class Heli { POLICE, SMALL, GUNSHIP, ON_FLOATS };
// All but that of the police are cars: their rotors take the places of bonnet, boot and their like.
Built MakeHelicopter(Heli kind);
Built MakePlane(float length, float span, bool airliner);
Built MakeToyPlane();
Built MakeToyHelicopter(bool large);
Built MakeTank();
Built MakeToyCar();
Built MakeGolfCart();
Built MakeTug(); // pulls luggage over the airfield

} // namespace democity
