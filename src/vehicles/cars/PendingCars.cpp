// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "core/files/SaveBuffer.h"
#include "core/world/World.h"
#include "modelinfo/ClumpModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>

bool CAutomobile::m_sAllTaxiLights;

CAutomobile::CAutomobile(eVehicleCreator createdBy) : CVehicle(createdBy) { m_vehType = VEHICLE_TYPE_CAR; }

CAutomobile::CAutomobile(int model, eVehicleCreator createdBy) : CAutomobile(createdBy) {
    CAutomobile::SetModelIndex(static_cast<unsigned int>(model));
    TakeHandling();
    m_entityStatus = STATUS_SIMPLE;
    bKeepsCollisionRecords = true;
}

void CAutomobile::SetModelIndex(unsigned int id) {
    CVehicle::SetModelIndex(id);
    SetupModelNodes();
}
void CAutomobile::SetupModelNodes() {
    std::fill_n(m_carNodes, NUM_CAR_NODES, nullptr);
    if(m_rwObject)
        CClumpModelInfo::FillFrameArray(GetClump(), m_carNodes);
}
void CAutomobile::Teleport(CVector position) {
    CWorld::Remove(this);
    SetPosition(position);
    SetOrientation(0.0f, 0.0f, 0.0f);
    m_vecMoveSpeed = m_vecTurnSpeed = CVector(0.0f, 0.0f, 0.0f);
    ResetSuspension();
    CWorld::Add(this);
}
void CAutomobile::Fix() {}

// --- A frame
void CAutomobile::ProcessControl() { CVehicle::ProcessControl(); }
void CAutomobile::Render() {
    GetVehicleModelInfo().SetVehicleColour(m_currentColour1, m_currentColour2);
    CVehicle::Render();
}
int CAutomobile::ProcessEntityCollision(CEntity *entity, CColPoint *colPoints) {
    return CVehicle::ProcessEntityCollision(entity, colPoints);
}
void CAutomobile::ProcessControlInputs(uint8_t) {}
bool CAutomobile::SetUpWheelColModel(CColModel *) { return false; }
void CAutomobile::RemoveRefsToVehicle(CEntity *) {}

// --- Springs and road
void CAutomobile::SetupSuspensionLines() {}
void CAutomobile::ResetSuspension() {}
void CAutomobile::PlaceOnRoadProperly() {}
float CAutomobile::GetHeightAboveRoad() const { return CVehicle::GetHeightAboveRoad(); }
bool CAutomobile::GetAllWheelsOffGround() const { return false; }

// --- Damage
void CAutomobile::VehicleDamage(float, uint16_t) {}
void CAutomobile::BlowUpCar(CEntity *) {}
void CAutomobile::BurstTyre(uint8_t, bool) {}
void CAutomobile::SetBumperDamage(int, ePanels, bool) {}
void CAutomobile::SetPanelDamage(int, ePanels, bool) {}
void CAutomobile::SetDoorDamage(int, eDoors, bool) {}
void CAutomobile::SetupDamageAfterLoad() {}
void CAutomobile::SetComponentVisibility(rw::Frame *, unsigned int) {}
CObject *CAutomobile::SpawnFlyingComponent(int, unsigned int) { return nullptr; }
CObject *CAutomobile::RemoveBonnetInPedCollision() { return nullptr; }
void CAutomobile::PopBoot() {}
void CAutomobile::PopBootUsingPhysics() {}
void CAutomobile::dmgDrawCarCollidingParticles(const CVector &, float) {}
rw::Object *SetVehicleAtomicVisibilityCB(rw::Object *object, void *) { return object; }
rw::Object *GetCurrentAtomicObjectCB(rw::Object *object, void *) { return object; }

// --- Parts and doors
void CAutomobile::GetComponentWorldPosition(int, CVector &) {}
bool CAutomobile::IsComponentPresent(int node) { return m_carNodes[node] != nullptr; }
void CAutomobile::SetComponentRotation(int, CVector) {}
void CAutomobile::OpenDoor(int, eDoors, float) {}
void CAutomobile::ProcessOpenDoor(unsigned int, unsigned int, float) {}
bool CAutomobile::IsDoorReady(eDoors) { return true; }
bool CAutomobile::IsDoorFullyOpen(eDoors) { return false; }
bool CAutomobile::IsDoorClosed(eDoors) { return true; }
bool CAutomobile::IsDoorMissing(eDoors) { return false; }
bool CAutomobile::IsDoorReady(unsigned int) { return true; }
bool CAutomobile::IsDoorMissing(unsigned int) { return false; }
bool CAutomobile::IsOpenTopCar() { return false; }
bool CAutomobile::IsRoomForPedToLeaveCar(unsigned int, CVector *) { return true; }
void CAutomobile::CloseAllDoors() {}
void CAutomobile::SetBusDoorTimer(unsigned int, uint8_t) {}
void CAutomobile::KnockPedOutCar(eWeaponType, uint16_t, CPed *) {}
void ProcessDoorOpenAnimation(CAutomobile *, unsigned int, eDoors, float, float, float) {}

// --- Horn, taxi sign, traffic
void CAutomobile::PlayCarHorn() {}
bool CAutomobile::HasCarStoppedBecauseOfLight() const { return false; }
void CAutomobile::SetTaxiLight(bool on) { bTaxiLight = on; }
void CAutomobile::SetAllTaxiLights(bool on) { m_sAllTaxiLights = on; }
bool CAutomobile::RcbanditCheck1CarWheels(CPtrList &) { return false; }
void CAutomobile::TellHeliToGoToCoors(float, float, float, uint8_t) {}
void CAutomobile::TellPlaneToGoToCoors(float, float, float, uint8_t) {}

void CAutomobile::Save(CSaveWriter &writer) const {
    CVehicle::Save(writer);
    writer.WriteZeros(CAR_SAVE_SIZE - VEHICLE_SAVE_SIZE);
}
void CAutomobile::Load(CSaveReader &reader) {
    CVehicle::Load(reader);
    reader.Skip(CAR_SAVE_SIZE - VEHICLE_SAVE_SIZE);
}
