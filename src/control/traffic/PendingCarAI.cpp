// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "control/traffic/CarAI.h"

void CCarAI::UpdateCarAI(CVehicle *) {}
void CCarAI::CarHasReasonToStop(CVehicle *) {}
void CCarAI::BackToCruisingIfNoWantedLevel(CVehicle *) {}
void CCarAI::MakeWayForCarWithSiren(CVehicle *) {}
float CCarAI::GetCarToGoToCoors(CVehicle *, const CVector *) { return 0.0f; }
float CCarAI::GetCarToParkAtCoors(CVehicle *, const CVector *) { return 0.0f; }
void CCarAI::TellCarToRamOtherCar(CVehicle *, CVehicle *) {}
void CCarAI::TellCarToBlockOtherCar(CVehicle *, CVehicle *) {}
void CCarAI::TellOccupantsToLeaveCar(CVehicle *) {}
void CCarAI::TellOccupantsToFleeCar(CVehicle *) {}
void CCarAI::AddPoliceCarOccupants(CVehicle *) {}
void CCarAI::AddAmbulanceOccupants(CVehicle *) {}
void CCarAI::AddFiretruckOccupants(CVehicle *) {}
float CCarAI::FindSwitchDistanceClose(const CVehicle *) { return 0.0f; }
float CCarAI::FindSwitchDistanceFarNormalVehicle(const CVehicle *) { return 0.0f; }
float CCarAI::FindSwitchDistanceFar(const CVehicle *) { return 0.0f; }
int CCarAI::FindPoliceCarSpeedForWantedLevel(const CVehicle *) { return 0; }
eCarMission CCarAI::FindPoliceCarMissionForWantedLevel() { return CARMISSION_NONE; }
eCarMission CCarAI::FindPoliceBoatMissionForWantedLevel() { return CARMISSION_NONE; }
void CCarAI::MellowOutChaseSpeed(CVehicle *) {}
void CCarAI::MellowOutChaseSpeedBoat(CVehicle *) {}
