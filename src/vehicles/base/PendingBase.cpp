// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "core/files/SaveBuffer.h"
#include "vehicles/base/Vehicle.h"

// --- Occupants
CPed *CVehicle::SetUpDriver() { return pDriver; }
CPed *CVehicle::SetupPassenger(int) { return nullptr; }
void CVehicle::SetDriver(CPed *) {}
void CVehicle::RemoveDriver() {}
bool CVehicle::AddPassenger(CPed *) { return false; }
bool CVehicle::AddPassenger(CPed *, uint8_t) { return false; }
void CVehicle::RemovePassenger(CPed *) {}
bool CVehicle::IsDriver(const CPed *) const { return false; }
bool CVehicle::IsDriver(int) const { return false; }
bool CVehicle::IsPassenger(const CPed *) const { return false; }
bool CVehicle::IsPassenger(int) const { return false; }
void CVehicle::UpdatePassengerList() {}
bool CVehicle::ShufflePassengersToMakeSpace() { return false; }
void CVehicle::MakeNonDraggedPedsLeaveVehicle(CPed *, CPed *, CPlayerPed *&player, CCopPed *&cop) {
    player = nullptr;
    cop = nullptr;
}
void CVehicle::KillPedsInVehicle(const CEntity *) {}
void DestroyVehicleAndDriverAndPassengers(CVehicle *) {}

// --- Damage, bombs, fixed guns
void CVehicle::InflictDamage(CEntity *, eWeaponType, float, CVector) {}
void CVehicle::ExtinguishCarFire() {}
void CVehicle::ActivateBomb() {}
void CVehicle::ActivateBombWhenEntered() {}
void CVehicle::ProcessDelayedExplosion() {}
void CVehicle::DoFixedMachineGuns() {}
void CVehicle::FireFixedMachineGuns() {}
void CVehicle::Save(CSaveWriter &writer) const { writer.WriteZeros(VEHICLE_SAVE_SIZE); }
void CVehicle::Load(CSaveReader &reader) { reader.Skip(VEHICLE_SAVE_SIZE); }

// --- Wheels
void CVehicle::ProcessWheel(const CVector &, const CVector &, const CVector &, const CVector &, int, float, float,
                            float, int8_t, float *, tWheelState *, uint16_t) {}
void CVehicle::ProcessBikeWheel(const CVector &, const CVector &, const CVector &, const CVector &, int, float, float,
                                float, float, int8_t, float *, tWheelState *, eBikeWheelSpecial, uint16_t) {}
float CVehicle::ProcessWheelRotation(tWheelState, const CVector &, const CVector &, float) { return 0.0f; }
int CVehicle::FindTyreNearestPoint(float, float) const { return 0; }
