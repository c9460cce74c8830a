#include "weapons/Turns.h"

#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/Vehicle.h"
#include "weapons/Aim.h"

#include <algorithm>
#include <array>

static const int MAX_AT_ONCE = 3;
static const uint32_t TURN = 500; // ms; who has not fired for so long lets another one

struct Turn {
    const CEntity *shooter = nullptr; // only compared
    uint32_t end = 0;
};
static Turn turns[MAX_AT_ONCE];

void CTurns::Forget() { std::ranges::fill(turns, Turn()); }

static bool ShootsAtPlayer(const CEntity *shooter) {
    if(!shooter->IsPed() || shooter == FindPlayerPed())
        return false;
    const CEntity *target = FindTarget(*static_cast<const CPed *>(shooter));
    return target && (target == FindPlayerPed() || target == FindPlayerVehicle());
}

bool CTurns::Take(const CEntity *shooter) {
    if(!ShootsAtPlayer(shooter))
        return true;
    const uint32_t now = Now();
    Turn *turn = std::ranges::find(turns, shooter, &Turn::shooter);
    if(turn == std::end(turns))
        turn = std::ranges::find_if(turns, [=](const Turn &t) { return t.end <= now; });
    if(turn == std::end(turns))
        return false;
    *turn = { shooter, now + TURN };
    return true;
}
