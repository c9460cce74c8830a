#include "extras/scenes/vehicles/WaterScenes.h"

#include "collision/ColModel.h"
#include "core/camera/Camera.h"
#include "core/debug/Debug.h"
#include "core/game/Timer.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "extras/debugmenu/debugmenu.h"
#include "modelinfo/BaseModelInfo.h"
#include "modelinfo/ModelInfo.h"
#include "renderer/water/WaterLevel.h"
#include "vehicles/water/Boat.h"

#include <cmath>

// Where the middle of the picture meets the sea.
static bool FindWater(CVector &outPlace) {
    const CVector &forward = TheCamera.GetForward(), &camera = TheCamera.GetPosition();
    float level;
    for(float distance = 5.0f; distance < 400.0f; distance += 1.0f) {
        const CVector place = camera + forward * distance;
        if(CWaterLevel::GetWaterLevelNoWaves(place.x, place.y, place.z, &level) && place.z <= level) {
            outPlace = CVector(place.x, place.y, level);
            return true;
        }
    }
    return false;
}

static void AddBoat() {
    int id = -1;
    CVector place;
    if(!FindWater(place) || !CModelInfo::GetModelInfo("speedboat", &id) || id < 0)
        return;
    CStreaming::LoadNow(id);
    CBoat *boat = new CBoat(id, VEHICLE_CREATED_PARKED);
    if(!boat)
        return;
    // It has come in a wide bend.
    const float HEADING = 0.6f, BEND = 0.035f, GAP = 2.2f; // radians, radians, m
    for(int i = NUM_WAKE_POINTS; i >= 0; i--) {
        const float angle = HEADING - BEND * static_cast<float>(i), way = GAP * static_cast<float>(i);
        boat->AddWakePoint(place + CVector(std::sin(angle) * way, -std::cos(angle) * way, 0.0f));
    }
    for(int i = 0; i < boat->m_wakePointCount; i++)
        boat->m_wakePointTimes[i] -= 4.0f * static_cast<float>(i);
    const float DRAUGHT = 0.35f; // m
    boat->SetPosition(place - CVector(0.0f, 0.0f, DRAUGHT + boat->GetColModel()->boundingBox.min.z));
    boat->bIsAtRest = true;
    boat->SetHeading(HEADING);
    boat->ShowWhereItIs();
    CWorld::Add(boat);
}

static void LogHeights() {
    CVector place;
    if(!FindWater(place))
        return kx7_debug("[DBG]: no water ahead\n");
    kx7_debug("[DBG]: water at clock %u ms\n", Now() % 4096);
    for(int i = 0; i < 9; i++) {
        const float x = place.x + 4.0f * static_cast<float>(i);
        float height = 0.0f, depth = 0.0f;
        CWaterLevel::GetWaterLevel(x, place.y, place.z, &height, true);
        CWaterLevel::GetWaterDepth(CVector(x, place.y, place.z), &depth, nullptr, nullptr);
        kx7_debug("[DBG]:   %8.1f %8.1f: surface %.3f, depth %.2f\n", x, place.y, height, depth);
    }
}

void CWaterScenes::Init() {
    DebugMenuAddCmd("Water", "Boat with a wake ahead", AddBoat);
    DebugMenuAddCmd("Water", "Log the heights ahead", LogHeights);
    DebugMenuEntrySetWrap(
        DebugMenuAddInt32("Water", "Layers", &CWaterLevel::m_nRenderWaterLayers, nullptr, 1, 0, 6, nullptr), true);
    DebugMenuAddVarBool("Water", "Sea bed", &CWaterLevel::m_bRenderSeaBed, nullptr);
}
