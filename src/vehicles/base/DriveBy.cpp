#include "vehicles/base/DriveBy.h"

#include "core/camera/Camera.h"
#include "core/input/Pad.h"
#include "core/player/PlayerInfo.h"
#include "peds/body/PedAnims.h"
#include "vehicles/base/Vehicle.h"
#include "weapons/FiringRate.h"

// Both buttons look back.
static eWindow FindWindow() {
    const CPad &pad = *CPad::GetPad(0);
    const bool left = pad.GetLookLeft(), right = pad.GetLookRight();
    if(left || right)
        return left == right ? WINDOW_NONE : left ? WINDOW_LEFT : WINDOW_RIGHT;
    switch(TheCamera.GetLookDirection()) {
    case LOOKING_LEFT: return WINDOW_LEFT;
    case LOOKING_RIGHT: return WINDOW_RIGHT;
    default: return WINDOW_NONE;
    }
}

void FireOutOfWindow(CVehicle &vehicle, CWeapon &gun, bool left, bool right) {
    const uint32_t PAUSE = 70, next = GetTimeOfShot(gun.m_nTimer) + PAUSE; // ms
    if(Now() > gun.m_nTimer && gun.FireFromCar(&vehicle, left, right))
        gun.m_nTimer = next;
}

eWindow ShootFromSeat(CVehicle &vehicle, AnimationId left, AnimationId right, bool mayShootRight) {
    CPed *driver = vehicle.pDriver;
    if(!driver || !driver->IsPlayer() || !FindPlayerInfo().m_bCanDoDriveBy ||
       driver->m_currentWeapon != WEAPON_SLOT_DRIVE_BY)
        return WINDOW_NONE;
    CWeapon &gun = driver->GetWeapon();
    gun.Update(driver->m_audioEntityId, driver);
    const eWindow window = FindWindow();
    if(window == WINDOW_NONE || (window == WINDOW_RIGHT && !mayShootRight)) {
        gun.Reload();
        FadeOutAnim(*driver, left, AT_ONCE);
        FadeOutAnim(*driver, right, AT_ONCE);
        return WINDOW_NONE;
    }

    const AnimationId mine = window == WINDOW_LEFT ? left : right;
    FadeOutAnim(*driver, window == WINDOW_LEFT ? right : left, AT_ONCE);
    const CAnimBlendAssociation *arm = GetAnim(*driver, mine);
    if(!arm || arm->blendDelta < 0.0f)
        arm = BlendAnim(*driver, mine, 8.0f);
    const bool isOut = !arm || arm->blendAmount >= 1.0f;
    if(isOut && CPad::GetPad(0)->GetCarGunFired())
        FireOutOfWindow(vehicle, gun, window == WINDOW_LEFT, window == WINDOW_RIGHT);
    return window;
}
