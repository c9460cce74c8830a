#pragma once

// What a frame of the game asks of modules that are not there yet. Each call stands at its place in CGame::Process
// already; its body joins the functions named beside it when they land.
namespace GameNeighbours {

inline void UpdateCutscene() {} // CCutsceneMgr::Update
inline void ProcessMenus() {}   // CMenuManager::Process
inline void DoCheats() {}       // CPad::DoCheats
// CTrain::UpdateTrains, CPlane::UpdatePlanes, CHeli::UpdateHelis, CKillFrenzy::Update
inline void UpdateTrainsAndAircraft() {}
inline void UpdateSetPieces() {} // CSceneEdit, CSetPieces: Update
// CPopulation::Update, which then calls ManageObjects() itself. New people come only when there is time for them.
inline void UpdatePeople(bool mayAdd) {}
inline void ProcessCarGenerators() {}    // CTheCarGenerators::Process
inline void UpdateCranes() {}            // CCranes::UpdateCranes
inline void UpdateMovingThings() {}      // CMovingThings::Update
inline void UpdateReplay() {}            // CReplay::Update
inline void UpdatePickupsAndGarages() {} // CAccidentManager, CMazePickups, CPickups, CGarages: Update
inline void UpdateRopes() {}             // CRopes::Update
inline void UpdateGameLogic() {}         // CGameLogic::Update
inline void UpdateBridge() {}            // CBridge::Update
inline void UpdatePhones() {}            // CPhoneInfo::Update
inline void GenerateRandomCars() {}      // CCarCtrl::GenerateRandomCars
// CRoadBlocks::GenerateRoadBlocks, CCarCtrl::RemoveDistantCars, CCarCtrl::RemoveCarsIfThePoolGetsFull
inline void TidyTraffic() {}

} // namespace GameNeighbours
