#pragma once

#include "weapons/WeaponType.h"

class CPed;
class CVector;

// Small scenes of the debug menu, "People|...": who stands, walks or wanders before the camera.
class CPeopleScenes {
public:
    static void Init();    // once
    static void Process(); // once a frame, before the people move

    static CPed *Add(int n, CVector place); // one of the people who live here, on the ground there; null without room
    static void Arm(CPed &ped, eWeaponType type, uint32_t ammo = 1000); // he holds it at once
};

void AddPeopleOrders(); // to everybody at once: PeopleOrders.cpp
