#pragma once
#include "vehicles/Car.h"

// Everything that is not an ordinary car. Origins lie on the road, or on the water's surface.
namespace democity {

struct Built {
    Shell shell;
    Shell extras; // parts EXTRA_1 and EXTRA_2, which only some cars of a model have
    CarPlaces places;
    Vec3 wheels[4];  // right front, right rear, left front, left rear
    float wheel = 0; // diameter
};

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
struct BikeShape {
    float wheel = 0.62f, base = 1.42f; // diameter, distance of the axles
    float rider = 0.02f;               // where the rider sits, from the middle
    float seat = 0.80f, slope = 27;    // height, degrees of the fork
    Vec3 bar, peg;                     // as the rider's hands and feet have them
    bool fairing = false, stepThrough = false, longSeat = false, boxBehind = false;
};
Built MakeBike(const BikeShape &shape);

Built MakeBoat(float length, float width, bool cabin, bool guns);
Built MakeHelicopter(bool asCar); // as a car: its rotors take the places of bonnet, boot and their like
Built MakePlane(float length, float span, bool airliner);
Built MakeTank();
Built MakeToyCar();
Built MakeGolfCart();

} // namespace democity
