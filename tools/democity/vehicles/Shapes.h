#pragma once
#include "vehicles/Craft.h"
#include <functional>

// Kinds of cars, each a change of the ordinary one, and what is bolted onto them.
namespace democity {

using Fit = std::function<void(Shell &, const CarShape &)>;

// The additions belong to every car of a model, the extras only to some.
Built Car(const std::function<void(CarShape &)> &change, const Fit &additions = {}, const Fit &extras = {});

void Sedan(CarShape &k);
void Coupe(CarShape &k);
void Sports(CarShape &k);
void Convertible(CarShape &k);
void OffRoad(CarShape &k);
void Pickup(CarShape &k);
void Hatchback(CarShape &k);
void Estate(CarShape &k);
void Saloon(CarShape &k); // a long car of earlier days
void Van(CarShape &k);
void Truck(CarShape &k);
void Coach(CarShape &k);
void SmallBus(CarShape &k);
void Limousine(CarShape &k);

// A part that the game turns or tips while the engine runs, in the place of the left rear wing. Without doors one jumps
// in over the side.
Built WithMovingPart(Built car, bool doors, Vec3 hinge, const std::function<void(Shell &)> &part);

void AddLights(Shell &s, float y, float z, float half, Swatch left, Swatch right); // across the roof
void AddTaxiSign(Shell &s, const CarShape &k);
void AddLoad(Shell &s, float from, float to, float half, float low, float high, Stuff stuff, Swatch swatch);
void AddRollBar(Shell &s, const CarShape &k);
// On both sides; what is on a door opens with it.
void AddSign(Shell &s, Swatch swatch, float x, float from, float to, float low, float high, CarPart left = CHASSIS,
             CarPart right = CHASSIS);
void AddRoofRack(Shell &s, const CarShape &k);   // the holiday's luggage: extra 1
void AddSoftTop(Shell &s, const CarShape &k);    // extra 1
void AddSpoiler(Shell &s, const CarShape &k);    // extra 2
void AddSpareWheel(Shell &s, const CarShape &k); // extra 2

} // namespace democity
