#include "extras/scenes/LookScenes.h"

#include "extras/debugmenu/debugmenu.h"
#include "extras/looks/ScreenDroplets.h"
#include "extras/scenes/BeforeCamera.h"
#include "extras/scenes/people/PeopleScenes.h"
#include "extras/scenes/vehicles/VehicleScenes.h"
#include "peds/body/Ped.h"

static void ShowCarAndPeople() {
    const int SPORTS_CAR = 141;
    const float heading = GetViewOnMap().Heading();
    CVehicleScenes::PutDown(SPORTS_CAR, FindStage(6.5f, -0.6f) + CVector(0.0f, 0.0f, 0.7f), heading + 2.5f);
    for(int i = 0; i < 2; i++)
        if(CPed *ped = CPeopleScenes::Add(i + 2, FindStage(3.4f, 1.1f + 0.8f * i))) {
            ped->m_fRotationCur = ped->m_fRotationDest = heading + 3.1f - 1.2f * i;
            ped->SetPedState(PED_NONE); // stays where he is
        }
}

void CLookScenes::Init() {
    DebugMenuAddCmd("Looks", "A car and two people ahead", ShowCarAndPeople);
    DebugMenuAddCmd("Looks", "Drops on the lens", [] { ScreenDroplets::FillScreen(400); });
    DebugMenuAddCmd("Looks", "Blood on the lens", [] { ScreenDroplets::FillScreenMoving(5.0f, true); });
}
