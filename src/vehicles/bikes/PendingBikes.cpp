// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "core/files/SaveBuffer.h"
#include "core/world/World.h"
#include "modelinfo/ClumpModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "vehicles/bikes/Bike.h"

#include <algorithm>

CBike::CBike(eVehicleCreator createdBy) : CVehicle(createdBy) {
    m_vehType = VEHICLE_TYPE_BIKE;
    m_leanMatrix.SetUnity();
}
CBike::CBike(int model, eVehicleCreator createdBy) : CBike(createdBy) {
    CBike::SetModelIndex(static_cast<unsigned int>(model));
    TakeHandling();
    pBikeHandling = mod_HandlingManager.GetBikePointer(GetVehicleModelInfo().m_handlingId);
    m_entityStatus = STATUS_SIMPLE;
    bKeepsCollisionRecords = true;
}
void CBike::SetModelIndex(unsigned int id) {
    CVehicle::SetModelIndex(id);
    SetupModelNodes();
}
void CBike::SetupModelNodes() {
    std::fill_n(m_bikeNodes, NUM_BIKE_NODES, nullptr);
    if(m_rwObject)
        CClumpModelInfo::FillFrameArray(GetClump(), m_bikeNodes);
}
void CBike::Teleport(CVector position) {
    CWorld::Remove(this);
    SetPosition(position);
    SetOrientation(0.0f, 0.0f, 0.0f);
    m_vecMoveSpeed = m_vecTurnSpeed = CVector(0.0f, 0.0f, 0.0f);
    ResetSuspension();
    CWorld::Add(this);
}
void CBike::Fix() {}
void CBike::ProcessControl() { CVehicle::ProcessControl(); }
void CBike::PreRender() { CVehicle::PreRender(); }
void CBike::Render() {
    GetVehicleModelInfo().SetVehicleColour(m_currentColour1, m_currentColour2);
    CVehicle::Render();
}
int CBike::ProcessEntityCollision(CEntity *entity, CColPoint *colPoints) {
    return CVehicle::ProcessEntityCollision(entity, colPoints);
}
void CBike::ProcessControlInputs(uint8_t) {}
bool CBike::SetUpWheelColModel(CColModel *) { return false; }
void CBike::RemoveRefsToVehicle(CEntity *) {}
void CBike::SetupSuspensionLines() {}
void CBike::ResetSuspension() {}
float CBike::GetHeightAboveRoad() const { return CVehicle::GetHeightAboveRoad(); }
void CBike::CalculateLeanMatrix() { m_leanMatrix = GetMatrix(); }
void CBike::ProcessBuoyancy() {}
void CBike::KnockOffRider(eWeaponType, uint8_t, CPed *, bool) {}
void CBike::DoDriveByShootings() {}
bool CBike::IsRoomForPedToLeaveCar(unsigned int, CVector *) { return true; }
void CBike::GetCorrectedWorldDoorPosition(CVector &out, CVector, CVector p2) { out = GetMatrix() * p2; }
void CBike::VehicleDamage() {}
void CBike::BlowUpCar(CEntity *) {}
void CBike::BurstTyre(uint8_t, bool) {}
void CBike::GetComponentWorldPosition(int, CVector &) {}
bool CBike::IsComponentPresent(int node) { return m_bikeNodes[node] != nullptr; }
void CBike::SetComponentRotation(int, CVector) {}
void CBike::PlayCarHorn() {}
void CBike::PlayHornIfNecessary() {}
void CBike::ReduceHornCounter() {}
bool CBike::AddWheelDirtAndWater(CColPoint *, uint32_t) { return false; }
void CBike::AddDamagedVehicleParticles() {}
void CBike::Save(CSaveWriter &writer) const {
    CVehicle::Save(writer);
    writer.WriteZeros(BIKE_SAVE_SIZE - VEHICLE_SAVE_SIZE);
}
void CBike::Load(CSaveReader &reader) {
    CVehicle::Load(reader);
    reader.Skip(BIKE_SAVE_SIZE - VEHICLE_SAVE_SIZE);
}
