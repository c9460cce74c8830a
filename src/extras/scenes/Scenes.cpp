#include "extras/scenes/Scenes.h"

#include "extras/scenes/CameraScenes.h"
#include "extras/scenes/EffectScenes.h"
#include "extras/scenes/HudScenes.h"
#include "extras/scenes/LookScenes.h"
#include "extras/scenes/PhysicsScenes.h"
#include "extras/scenes/PlaceScenes.h"
#include "extras/scenes/ReplayScenes.h"
#include "extras/scenes/SaveScenes.h"
#include "extras/scenes/SoundScenes.h"
#include "extras/scenes/WeaponScenes.h"
#include "extras/scenes/people/CrowdScenes.h"
#include "extras/scenes/people/PeopleScenes.h"
#include "extras/scenes/people/PlayerScenes.h"
#include "extras/scenes/people/SeatScenes.h"
#include "extras/scenes/vehicles/AirScenes.h"
#include "extras/scenes/vehicles/TrafficScenes.h"
#include "extras/scenes/vehicles/VehicleScenes.h"
#include "extras/scenes/vehicles/WaterScenes.h"

static const struct {
    void (*add)();     // its entries, to the debug menu
    void (*process)(); // null when it only waits for somebody to press them
} scenes[] = {
    { CCameraScenes::Init, nullptr },
    { CEffectScenes::Init, CEffectScenes::Process },
    { CPlaceScenes::Init, nullptr },
    { CVehicleScenes::Init, nullptr },
    { CLookScenes::Init, nullptr },
    { CPlayerScenes::Init, nullptr },
    { CHudScenes::Init, nullptr },
    { CPhysicsScenes::Init, nullptr },
    { CSoundScenes::Init, nullptr },
    { CWaterScenes::Init, nullptr },
    { CWeaponScenes::Init, CWeaponScenes::Process },
    { CAirScenes::Init, CAirScenes::Process },
    { CPeopleScenes::Init, CPeopleScenes::Process },
    { CSaveScenes::Init, CSaveScenes::Process },
    { CTrafficScenes::Init, nullptr },
    { CCrowdScenes::Init, nullptr },
    { CSeatScenes::Init, nullptr },
    { CReplayScenes::Init, nullptr },
};

void AddDebugScenes() {
    for(const auto &scene : scenes)
        scene.add();
}

void ProcessDebugScenes() {
    for(const auto &scene : scenes)
        if(scene.process)
            scene.process();
}
