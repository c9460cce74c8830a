#pragma once

#include "core/input/Pad.h"
#include "core/player/PlayerInfo.h"
#include "peds/player/PlayerPed.h"

// While a door shuts before him the player only looks on, and the police leaves him alone.
inline void GarageTakesControls(bool takes) {
    CPad &pad = *CPad::GetPad(0);
    if(takes)
        pad.SetDisabled(PLAYERCONTROL_GARAGE);
    else
        pad.SetEnabled(PLAYERCONTROL_GARAGE);
    if(CPlayerPed *player = FindPlayerPed())
        player->m_pWanted->m_bIgnoredByCops = takes;
}
