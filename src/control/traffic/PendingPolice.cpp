// Declared and not built yet: neutral bodies. Who builds one takes it out of here.

#include "control/traffic/RoadBlocks.h"
#include "control/traffic/SetPieces.h"

int16_t CRoadBlocks::NumRoadBlocks;
int16_t CRoadBlocks::RoadBlockNodes[MAX_ROAD_BLOCKS];
bool CRoadBlocks::InOrOut[MAX_ROAD_BLOCKS];
CRoadBlocks::ScriptRoadBlock CRoadBlocks::aScriptRoadBlocks[MAX_SCRIPT_ROAD_BLOCKS];

void CRoadBlocks::Init() {}
void CRoadBlocks::GenerateRoadBlocks() {}
void CRoadBlocks::CreateRoadBlockBetween2Points(CVector, CVector) {}
void CRoadBlocks::GenerateRoadBlockCopsForCar(CVehicle *, int) {}
void CRoadBlocks::RegisterScriptRoadBlock(CVector, CVector) {}
void CRoadBlocks::ClearScriptRoadBlocks() {}

bool CSetPieces::bDebug;
int32_t CSetPieces::NumSetPieces;
CSetPiece CSetPieces::aSetPieces[NUM_SETPIECES];

void CSetPiece::Update() {}
CVehicle *CSetPiece::TryToGenerateCopCar(CVector2D, CVector2D) { return nullptr; }
CCopPed *CSetPiece::TryToGenerateCopPed(CVector2D) { return nullptr; }
void CSetPieces::Init() {}
void CSetPieces::Update() {}
void CSetPieces::AddOne(uint8_t, CVector2D, CVector2D, CVector2D, CVector2D, CVector2D, CVector2D) {}
void CSetPieces::Save(uint8_t *, uint32_t *size) { *size = 0; }
void CSetPieces::Load(uint8_t *, uint32_t) {}
