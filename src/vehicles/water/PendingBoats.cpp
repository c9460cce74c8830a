// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "core/files/SaveBuffer.h"
#include "core/world/World.h"
#include "modelinfo/ClumpModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "vehicles/water/Boat.h"

#include <algorithm>

CBoat *CBoat::apFrameWakeGeneratingBoats[NUM_WAKE_GENERATING_BOATS];

CBoat::CBoat(eVehicleCreator createdBy) : CVehicle(createdBy) {
    m_vehType = VEHICLE_TYPE_BOAT;
    bLivesInWater = true;
}
CBoat::CBoat(int model, eVehicleCreator createdBy) : CBoat(createdBy) {
    CBoat::SetModelIndex(static_cast<unsigned int>(model));
    TakeHandling();
    m_fTurnMass *= 0.5f;
    m_fElasticity = 0.1f;
    m_boatHandling = mod_HandlingManager.GetBoatPointer(GetVehicleModelInfo().m_handlingId);
}
void CBoat::SetModelIndex(unsigned int id) {
    CVehicle::SetModelIndex(id);
    SetupModelNodes();
}
void CBoat::SetupModelNodes() {
    std::fill_n(m_boatFrameNodes, NUM_BOAT_NODES, nullptr);
    if(m_rwObject)
        CClumpModelInfo::FillFrameArray(GetClump(), m_boatFrameNodes);
}
void CBoat::Teleport(CVector position) {
    CWorld::Remove(this);
    SetPosition(position);
    SetOrientation(0.0f, 0.0f, 0.0f);
    m_vecMoveSpeed = m_vecTurnSpeed = CVector(0.0f, 0.0f, 0.0f);
    CWorld::Add(this);
}
void CBoat::ProcessControl() { CVehicle::ProcessControl(); }
void CBoat::ProcessControlInputs(uint8_t) {}
void CBoat::PreRender() { CVehicle::PreRender(); }
void CBoat::Render() {
    GetVehicleModelInfo().SetVehicleColour(m_currentColour1, m_currentColour2);
    CVehicle::Render();
}
void CBoat::ApplyWaterResistance() {}
void CBoat::DoDriveByShootings() {}
void CBoat::GetComponentWorldPosition(int, CVector &) {}
void CBoat::BlowUpCar(CEntity *) {}
void CBoat::Save(CSaveWriter &writer) const {
    CVehicle::Save(writer);
    writer.WriteZeros(BOAT_SAVE_SIZE - VEHICLE_SAVE_SIZE);
}
void CBoat::Load(CSaveReader &reader) {
    CVehicle::Load(reader);
    reader.Skip(BOAT_SAVE_SIZE - VEHICLE_SAVE_SIZE);
}
