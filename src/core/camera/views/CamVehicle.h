#pragma once

#include "core/math/General.h"

class CCam;
struct CBox;
class CVehicle;

// What the views of vehicles share: CamFollowCar.cpp.

CVehicle *GetVehicleOf(const CCam &cam); // null when it follows anything else
const CBox &GetBodyOf(const CVehicle &vehicle);
int FindColumnOf(const CVehicle &vehicle);      // of tables with car, bike, helicopter, plane, boat
float FindAlphaOffset(const CVehicle &vehicle); // how much higher the camera stands, by zoom; radians

// How much higher the camera must stand to look along the road under the vehicle, in radians, seen by a camera that
// looks towards `heading`: positive down a hill, where the road rises behind.
float FindRoadTilt(const CVehicle &vehicle, float heading);

// Who gets in sees the vehicle from where he stood, maybe from before it. Then the view comes round behind it while it
// still stands, until he drives off or turns it himself.
const float SEEN_ASIDE = DegToRad(60.0f); // from behind it
const float SEEN_BEHIND = DegToRad(5.0f);
