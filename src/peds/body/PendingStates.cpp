// Bodies that are still to come: each answers as if nothing had happened. Whoever writes one takes it out of here.

#include "peds/body/Ped.h"

// --- What the dead leave behind
void CPed::CreateDeadPedMoney() {}
void CPed::CreateDeadPedWeaponPickups() {}
void CPed::CreateDeadPedPickupCoors(float &x, float &y, float &z) {
    x = GetPosition().x;
    y = GetPosition().y;
    z = GetPosition().z;
}
