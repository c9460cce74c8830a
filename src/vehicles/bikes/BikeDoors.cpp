// Getting off a bike, and standing beside one that may lean or lie.

#include "vehicles/bikes/Bike.h"

#include "vehicles/base/RoomBeside.h"

bool CBike::IsRoomForPedToLeaveCar(unsigned int door, CVector *offset) {
    return IsRoomBesideVehicle(*this, door, offset);
}

// From the seat to the place beside it, as if the bike stood upright.
void CBike::GetCorrectedWorldDoorPosition(CVector &out, CVector beside, CVector seat) {
    CVector side = CrossProduct(GetForward(), CVector(0.0f, 0.0f, 1.0f));
    side.Normalise();
    const CVector up = CrossProduct(side, GetForward());
    out = GetPosition() + GetForward() * (seat.y - beside.y) + side * (beside.x + seat.x) + up * (seat.z - beside.z);
}
