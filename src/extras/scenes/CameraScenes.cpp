#include "extras/scenes/CameraScenes.h"

#include "control/traffic/CarCtrl.h"
#include "core/camera/Camera.h"
#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/pictures/FlyCamera.h"
#include "extras/scenes/BeforeCamera.h"
#include "peds/body/Ped.h"
#include "vehicles/base/Vehicle.h"

static CPed *FindNearestPasserBy() {
    return FindNearest(*CPools::ms_pPedPool, TheCamera.GetPosition(),
                       [](const CPed &ped) { return !ped.IsPlayer() && !ped.m_bInVehicle; });
}

// Glides to a place high beside the one whom it follows, and looks at him.
static void ShowFromAside() {
    const CEntity *target = TheCamera.m_pTargetEntity;
    if(!target)
        return;
    const CVector &place = target->GetPosition();
    TheCamera.SetCamPositionForFixedMode(place + target->GetRight() * 6.0f + CVector(0.0f, 0.0f, 3.0f), ZERO_VECTOR);
    TheCamera.TakeControlNoEntity(place, INTERPOLATION, CAMCONTROL_SCRIPT);
}

// So that somebody can watch the views of a drive.
static void DriveByItself() {
    CVehicle *vehicle = FindPlayerVehicle();
    if(!vehicle)
        return;
    if(vehicle->m_entityStatus != STATUS_PLAYER) {
        vehicle->m_entityStatus = STATUS_PLAYER;
        return;
    }
    vehicle->m_entityStatus = STATUS_PHYSICS;
    CCarCtrl::JoinCarWithRoadSystem(vehicle);
    vehicle->AutoPilot.m_nCarMission = CARMISSION_CRUISE;
    vehicle->AutoPilot.m_nDrivingStyle = DRIVESTYLE_AVOID_CARS;
    vehicle->AutoPilot.m_nCruiseSpeed = 14;
}

void CCameraScenes::Init() {
    DebugMenuAddCmd("Cam", "My car drives by itself, or not", DriveByItself);
    DebugMenuAddCmd("Cam", "Follow who is nearest", [] {
        if(CPed *ped = FindNearestPasserBy()) {
            CFlyCamera::Hold(false);
            TheCamera.TakeControl(ped, MODE_FOLLOW_PED, JUMP_CUT, CAMCONTROL_SCRIPT);
        }
    });
    DebugMenuAddCmd("Cam", "Back to the player", [] { TheCamera.RestoreWithJumpCut(); });
    DebugMenuAddCmd("Cam", "Glide aside, as a mission does", ShowFromAside);
    DebugMenuAddCmd("Cam", "Glide back to the player", [] { TheCamera.Restore(); });
    DebugMenuAddCmd("Cam", "Fade out, or in", [] {
        TheCamera.SetFadeColour(0, 0, 0);
        TheCamera.Fade(1.0f, TheCamera.GetScreenFadeStatus() == PICTURE_CLEAR ? FADE_OUT : FADE_IN);
    });
    DebugMenuAddCmd("Cam", "Borders on, or off", [] {
        if(TheCamera.m_bWideScreenOn)
            TheCamera.SetWideScreenOff();
        else
            TheCamera.SetWideScreenOn();
    });
    DebugMenuAddCmd("Cam", "Shake", [] { CamShakeNoPos(&TheCamera, 1.0f); });
}
