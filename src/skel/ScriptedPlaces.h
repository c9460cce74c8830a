#pragma once

class CVector;
class CVehicle;
struct sRadarTrace;

// What an input script puts somewhere at once: the player, with what he sits in, other vehicles, things. Headings are
// radians. Each gives what is wrong, or null.
const char *PutPlayer(const CVector &place, float heading); // on the ground there, or as high as the place
const char *PutInNewVehicle(int model, const CVector &place, float heading);
const char *PutNearMark(float distance, int before); // so many metres behind what the radar marks
const char *ParkVehicle(int model, const CVector &place, float heading);
const char *LayThing(const char *name, const CVector &place, float heading); // that has fallen over

const char *DestroyMarked(int before);         // the vehicle or person that the radar marks
const sRadarTrace *FindRadarMark(int before);  // the last one, or so many before it; null for none
const CVehicle *FindNearestVehicle(int model); // that he can get at; null for none
