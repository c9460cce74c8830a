// The player: where he is.
#include "control/script/Command.h"
#include "core/player/PlayerInfo.h"

COMMAND(CVector, GET_PLAYER_COORDINATES, CPlayerInfo &player) { return player.GetPos(); }
