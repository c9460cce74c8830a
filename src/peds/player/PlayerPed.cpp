#include "peds/player/PlayerPed.h"

bool CPlayerPed::bDontAllowWeaponChange;
bool CPlayerPed::bDebugPlayerInfo;

CPlayerPed::CPlayerPed() : CPed(PEDTYPE_PLAYER1) {}
CPlayerPed::~CPlayerPed() = default;
