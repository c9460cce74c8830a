#pragma once

class CVector;
class CVehicle;

// Whether somebody can get out there: no wall between his seat and the place beside the door (an eCarNode), room
// for him to stand, and ground. The offset, as seen from the left, is added to the place; null for none.
bool IsRoomBesideVehicle(CVehicle &vehicle, unsigned int door, const CVector *offset);
