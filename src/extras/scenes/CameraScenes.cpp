#include "extras/scenes/CameraScenes.h"

#include "core/camera/Camera.h"
#include "core/pools/Pools.h"
#include "extras/debugmenu/debugmenu.h"
#include "extras/pictures/FlyCamera.h"
#include "peds/body/Ped.h"

static CPed *FindNearestPasserBy() {
    CPed *nearest = nullptr;
    float least = 0.0f;
    for(int i = 0; i < CPools::ms_pPedPool->GetSize(); i++) {
        CPed *ped = CPools::ms_pPedPool->GetSlot(i);
        if(!ped || ped->IsPlayer() || ped->m_bInVehicle)
            continue;
        const float distance = (ped->GetPosition() - TheCamera.GetPosition()).MagnitudeSqr();
        if(!nearest || distance < least) {
            nearest = ped;
            least = distance;
        }
    }
    return nearest;
}

void CCameraScenes::Init() {
    DebugMenuAddCmd("Cam", "Follow who is nearest", [] {
        if(CPed *ped = FindNearestPasserBy()) {
            CFlyCamera::Hold(false);
            TheCamera.TakeControl(ped, MODE_FOLLOW_PED, JUMP_CUT, CAMCONTROL_SCRIPT);
        }
    });
    DebugMenuAddCmd("Cam", "Back to the player", [] { TheCamera.RestoreWithJumpCut(); });
}
