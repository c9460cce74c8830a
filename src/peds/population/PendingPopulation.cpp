// Bodies that are still to come: each answers as if nothing had happened. Whoever writes one takes it out of here.

#include "peds/body/Ped.h"
#include "peds/population/Population.h"

// --- CPopulation
void CPopulation::Initialise() {}
void CPopulation::Update(bool addPeds) {}
void CPopulation::ManagePopulation() {}
void CPopulation::RemovePedsIfThePoolGetsFull() {}
void CPopulation::GeneratePedsAtStartOfGame() {}
void CPopulation::AddToPopulation(float minDist, float maxDist, float minDistOffScreen, float maxDistOffScreen) {}
float CPopulation::PedCreationDistMultiplier() { return 1.0f; }
void CPopulation::PlaceGangMembers(ePedType type, int count, const CVector &pos) {}
void CPopulation::PlaceGangMembersInFormation(ePedType type, int count, const CVector &pos) {}
void CPopulation::PlaceGangMembersInCircle(ePedType type, int count, const CVector &pos) {}
void CPopulation::PlaceMallPedsAsStationaryGroup(const CVector &pos, int group) {}
void CPopulation::PlaceCouple(ePedType maleType, int maleModel, ePedType femaleType, int femaleModel, CVector pos) {}
int CPopulation::ChooseCivilianOccupation(int group) { return -1; }
int CPopulation::ChooseNextCivilianOccupation(int group) { return -1; }
void CPopulation::ChooseCivilianCoupleOccupations(int group, int &male, int &female) { male = female = -1; }
int CPopulation::ChooseGangOccupation(int gang) { return -1; }
int CPopulation::ChoosePolicePedOccupation() { return 0; }
bool CPopulation::IsSecurityGuard(ePedType type) { return false; }
bool CPopulation::IsSunbather(int model) { return false; }
bool CPopulation::IsMale(int model) { return false; }
bool CPopulation::IsFemale(int model) { return false; }
bool CPopulation::CanJeerAtStripper(int model) { return false; }
bool CPopulation::CanSolicitPlayerInCar(int model) { return false; }
bool CPopulation::CanSolicitPlayerOnFoot(int model) { return false; }
