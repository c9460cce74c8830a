// What those in a car do beside driving: cops listen for alarms, and the player shoots out of the window.

#include "core/game/Timer.h"
#include "core/player/PlayerInfo.h"
#include "peds/player/PlayerPed.h"
#include "vehicles/base/DriveBy.h"
#include "vehicles/cars/Automobile.h"

#include <algorithm>

bool IsPlayersAlarmHeard(const CVector &place) {
    const float HEARD = 20.0f; // m
    const CVehicle *car = FindPlayerVehicle();
    const bool isRinging = car && car->IsCar() && car->m_alarmState != 0 && car->m_alarmState != -1 &&
                           car->m_entityStatus != STATUS_WRECKED;
    return isRinging && (car->GetPosition() - place).MagnitudeSqr() < HEARD * HEARD;
}

void CAutomobile::ScanForCrimes() {
    if(IsPlayersAlarmHeard(GetPosition()))
        FindPlayerPed()->SetWantedLevelNoDrop(1);
}

void CAutomobile::DoDriveByShootings() {
    const eWindow window = ShootFromSeat(*this, bLowVehicle ? ANIM_DRIVEBYL_L : ANIM_DRIVEBY_L,
                                         bLowVehicle ? ANIM_DRIVEBYL_R : ANIM_DRIVEBY_R, true);
    static const struct {
        eWindow window;
        eCarNode door;
    } sides[] = { { WINDOW_LEFT, CAR_DOOR_LF }, { WINDOW_RIGHT, CAR_DOOR_RF } };
    for(int i = 0; i < 2; i++) {
        float &open = m_driveByDoorOpen[i];
        if(window == sides[i].window || open <= 0.0f)
            continue;
        open = std::max(open - 0.1f * CTimer::ms_fTimeStep, 0.0f);
        ProcessOpenDoor(static_cast<unsigned>(sides[i].door), ANIM_NONE, open);
    }
}
