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

void AddLights(Shell &s, float y, float z, float half, Swatch left, Swatch right); // across the roof
void AddLoad(Shell &s, float from, float to, float half, float low, float high, Stuff stuff, Swatch swatch);
void AddSign(Shell &s, Swatch swatch, float x, float from, float to, float low, float high); // on both sides
void AddRoofRack(Shell &s, const CarShape &k);   // the holiday's luggage: extra 1
void AddSoftTop(Shell &s, const CarShape &k);    // extra 1
void AddSpoiler(Shell &s, const CarShape &k);    // extra 2
void AddSpareWheel(Shell &s, const CarShape &k); // extra 2

} // namespace democity
