// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "modelinfo/ClumpModelInfo.h"
#include "vehicles/air/Heli.h"
#include "vehicles/air/Plane.h"

CHeli *CHeli::pHelis[NUM_HELIS];
int16_t CHeli::NumRandomHelis;
uint32_t CHeli::TestForNewRandomHelisTimer;
bool CHeli::TesmiraHeliOn;
bool CHeli::TesmiraHasBeenShotDown;
bool CHeli::ScriptHeliOn;

CHeli::CHeli(eVehicleCreator createdBy) : CVehicle(createdBy) {
    m_vehType = VEHICLE_TYPE_HELI;
    m_entityStatus = STATUS_HELI;
}
CHeli::CHeli(int model, eVehicleCreator createdBy) : CHeli(createdBy) {
    CHeli::SetModelIndex(static_cast<unsigned int>(model));
    TakeHandling();
    m_fMass = m_fTurnMass = 1.0e8f;
}
void CHeli::SetModelIndex(unsigned int id) {
    CVehicle::SetModelIndex(id);
    if(m_rwObject)
        CClumpModelInfo::FillFrameArray(GetClump(), m_aHeliNodes);
}
void CHeli::ProcessControl() { CVehicle::ProcessControl(); }
void CHeli::PreRender() { CVehicle::PreRender(); }
void CHeli::Render() { CVehicle::Render(); }
void CHeli::PreRenderAlways() {}
bool CHeli::SendDownSwat() { return false; }
CVector CHeli::FindSwatPositionRelativeToHeli(int) { return CVector(0.0f, 0.0f, 0.0f); }
CObject *CHeli::SpawnFlyingComponent(int) { return nullptr; }
void CHeli::InitHelis() {}
void CHeli::UpdateHelis() {}
CHeli *CHeli::GenerateHeli(bool) { return nullptr; }
void CHeli::SpecialHeliPreRender() {}
bool CHeli::TestRocketCollision(const CVector *) { return false; }
bool CHeli::TestBulletCollision(const CVector *, const CVector *, CVector *, int) { return false; }
bool CHeli::TestSniperCollision(const CVector *, const CVector *) { return false; }
void CHeli::ActivateHeli(bool) {}
void CHeli::StartTesmiraFlyBy() {}
void CHeli::RemoveTesmiraHeli() {}
CHeli *CHeli::FindPointerToTesmirasHeli() { return nullptr; }
void CHeli::TesmiraTakeOff() {}
void CHeli::MakeTesmiraHeliFlyAway() {}
bool CHeli::HasTesmiraBeenShotDown() { return false; }

CPlane::CPlane(eVehicleCreator createdBy) : CVehicle(createdBy) {
    m_vehType = VEHICLE_TYPE_PLANE;
    m_entityStatus = STATUS_PLANE;
    bRespondsToCollision = false;
    bIsBigBuilding = true; // seen from afar
}
CPlane::CPlane(int model, eVehicleCreator createdBy) : CPlane(createdBy) {
    CPlane::SetModelIndex(static_cast<unsigned int>(model));
    TakeHandling();
    m_fMass = m_fTurnMass = 1.0e8f;
}
CPlane::~CPlane() { CPlane::DeleteRwObject(); }
void CPlane::SetModelIndex(unsigned int id) { CVehicle::SetModelIndex(id); }
void CPlane::DeleteRwObject() { CVehicle::DeleteRwObject(); }
void CPlane::ProcessControl() { CVehicle::ProcessControl(); }
void CPlane::PreRender() { CVehicle::PreRender(); }
void CPlane::Render() { CVehicle::Render(); }
void CPlane::InitPlanes() {}
void CPlane::Shutdown() {}
void CPlane::UpdatePlanes() {}
bool CPlane::TestRocketCollision(const CVector *) { return false; }
void CPlane::RemoveTemporaryPlanes() {}
void CPlane::CreateIncomingCesna() {}
void CPlane::CreateDropOffCesna() {}
CVector CPlane::FindDrugPlaneCoordinates() { return CVector(0.0f, 0.0f, 0.0f); }
CVector CPlane::FindDropOffCesnaCoordinates() { return CVector(0.0f, 0.0f, 0.0f); }
bool CPlane::HasCesnaLanded() { return false; }
bool CPlane::HasCesnaBeenDestroyed() { return false; }
bool CPlane::HasDropOffCesnaBeenShotDown() { return false; }
