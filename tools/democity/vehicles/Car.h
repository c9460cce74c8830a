#pragma once
#include "vehicles/Shell.h"

namespace democity {

// Parts that the game opens, dents and throws off. The numbers are ours; the names are the game's.
enum CarPart : uint8_t {
    CHASSIS,
    GLASSWORK, // windows that never open
    WINDSCREEN,
    BONNET,
    BOOT,
    BUMPER_FRONT,
    BUMPER_REAR,
    WING_LF,
    WING_RF,
    WING_LR,
    WING_RR,
    DOOR_LF,
    DOOR_RF,
    DOOR_LR,
    DOOR_RR,
    FAR_VERSION,
    EXTRA_1,
    EXTRA_2,
    NUM_CAR_PARTS
};
constexpr bool IsDoor(uint8_t part) { return part >= DOOR_LF && part <= DOOR_RR; }

enum class Back { NOTCH, HATCH, ESTATE, PICKUP };

// A car in a few numbers. Metres; heights over the road, places along the car from its middle to the front.
struct CarShape {
    float length = 4.5f, width = 1.76f, height = 1.45f;
    float wheel = 0.64f; // diameter
    float axleFront = 1.30f, axleRear = -1.32f;
    float axleMiddle = 0; // of trucks with six wheels; 0: none
    float floor = 0.20f;
    float nose = 0.66f, cowl = 0.92f, belt = 0.94f, tail = 0.92f; // top of the body from front to rear
    float screenLow = 0.86f, screenHigh = 0.22f;                  // the windscreen
    float roofEnd = -0.96f, rearLow = -1.46f;                     // the rear window
    float doorFront = 0.82f, doorMiddle = -0.16f, doorRear = -1.0f;
    float roundFront = 0.30f, roundRear = 0.22f; // how much narrower the ends are
    float roof = 0.74f;                          // width of the roof, as a share
    Back back = Back::NOTCH;
    int doors = 4;
    bool open = false; // no roof
    bool lowSeat = false;
    bool twoColours = false; // doors in the second colour
    bool panels = false;     // metal instead of the rear side windows
    int sideWindows = 1;     // posts divide a long window
    float seatUp = 0;        // of high cabs, against a car's seat
    float seatAhead = 0.30f; // of the rear edge of the front door
    bool noMirrors = false;
    Swatch sideSign = NUM_SWATCHES; // on the front doors
};

struct CarPlaces {
    float height = 0.55f; // of the model's origin over the road
    float deck = 0;       // of a boat, over its origin; 0: none
    Vec3 frontSeat, backSeat, headlights, taillights, exhaust;
    Vec3 hinges[NUM_CAR_PARTS];
};

// The origin of the result is on the road.
Shell MakeCar(const CarShape &shape, CarPlaces &places);

void AddSteeringWheel(Shell &shell, Vec3 hub, Vec3 axis); // the axis points to the driver

} // namespace democity
