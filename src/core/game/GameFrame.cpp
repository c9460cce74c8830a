// One frame of a game: everything that lives has its turn.

#include "core/game/Game.h"

#include "animation/CutsceneMgr.h"
#include "collision/Collision.h"
#include "control/places/GameLogic.h"
#include "control/places/Garages.h"
#include "control/places/KillFrenzy.h"
#include "control/places/Phones.h"
#include "control/places/Pickups.h"
#include "control/replay/Replay.h"
#include "control/replay/SceneEdit.h"
#include "control/script/Script.h"
#include "control/steering/Record.h"
#include "control/traffic/Bridge.h"
#include "control/traffic/CarCtrl.h"
#include "control/traffic/RoadBlocks.h"
#include "control/traffic/SetPieces.h"
#include "core/camera/Camera.h"
#include "core/events/AccidentManager.h"
#include "core/events/EventList.h"
#include "core/events/Fire.h"
#include "core/game/Clock.h"
#include "core/game/Profile.h"
#include "core/game/Timer.h"
#include "core/input/Pad.h"
#include "core/input/PadLog.h"
#include "core/menu/Frontend.h"
#include "core/player/PlayerInfo.h"
#include "core/player/User.h"
#include "core/streaming/Streaming.h"
#include "core/world/World.h"
#include "core/world/ZoneCull.h"
#include "core/world/Zones.h"
#include "extras/debugmenu/debugmenu.h"
#include "peds/player/PlayerPed.h"
#include "peds/population/Population.h"
#include "renderer/effects/Glass.h"
#include "renderer/effects/Particle.h"
#include "renderer/effects/Skidmarks.h"
#include "renderer/effects/SpecialFX.h"
#include "renderer/light/Coronas.h"
#include "renderer/light/Shadows.h"
#include "renderer/moving/Antennas.h"
#include "renderer/moving/Fluff.h"
#include "renderer/moving/MovingThings.h"
#include "renderer/moving/Ropes.h"
#include "renderer/moving/Rubbish.h"
#include "renderer/sky/Clouds.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"
#include "renderer/water/WaterCannons.h"
#include "vehicles/air/Heli.h"
#include "vehicles/air/Plane.h"
#include "vehicles/places/CarGen.h"
#include "vehicles/places/Cranes.h"
#include "vehicles/rails/Train.h"
#include "weapons/Weapon.h"

bool CGame::HasTimeForNewPeople(uint32_t streaming) { return CTimer::ms_fixedStepMs > 0.0 || streaming < 3; }

bool CGame::HasTimeForNewCars(bool hadTimeForPeople, uint32_t population) { return hadTimeForPeople && population < 2; }

static uint32_t GetMilliseconds() { return CTimer::GetCurrentTimeInCycles() / CTimer::GetCyclesPerMillisecond(); }

static void PutPlayerWhereAsked() {
    CPed *player = FindPlayerPed();
    if(CGame::VarUpdatePlayerCoords && player)
        player->Teleport(CGame::PlayerCoords);
    CGame::VarUpdatePlayerCoords = false;
}

static void RenewTraffic(bool hasTimeForCars) {
    if(hasTimeForCars)
        CCarCtrl::GenerateRandomCars();
    CRoadBlocks::GenerateRoadBlocks();
    CCarCtrl::RemoveDistantCars();
    CCarCtrl::RemoveCarsIfThePoolGetsFull();
}

// Everybody has moved: this looks at where they are now.
static void UpdateAfterWorld(bool hasTimeForCars) {
    gAccidentManager.Update();
    CMazePickups::Update();
    CPickups::Update();
    CGarages::Update();
    CRubbish::Update();
    CSpecialFX::Update();
    CRopes::Update();
    CTimeCycle::Update();
    if(CReplay::ShouldStandardCameraBeProcessed())
        TheCamera.Process();
    CCullZones::Update();
    if(!CReplay::IsPlayingBack())
        CGameLogic::Update();
    CBridge::Update();
    CCoronas::DoSunAndMoon();
    CCoronas::Update();
    CShadows::UpdateStaticShadows();
    CShadows::UpdatePermanentShadows();
    gPhoneInfo.Update();
    if(!CReplay::IsPlayingBack())
        RenewTraffic(hasTimeForCars);
}

// Each update sees what the ones before it did in this frame.
void CGame::Process() {
    CPad::UpdatePads();
    DebugMenuProcess();
    CPadLog::Process();
    CCutsceneMgr::Update();
    if(!CCutsceneMgr::ms_cutsceneProcessing && !CTimer::m_CodePause)
        FrontEndMenuManager.Process();
    CTheZones::Update();
    const uint32_t streamingStart = GetMilliseconds();
    {
        PROFILE("streaming");
        CStreaming::Update();
    }
    const bool hasTimeForPeople = HasTimeForNewPeople(GetMilliseconds() - streamingStart);
    CWindModifiers::Number = 0;
    if(CTimer::GetIsPaused())
        return;

    PutPlayerWhereAsked();
    CRecordDataForGame::SaveOrRetrieveDataForThisFrame();
    CRecordDataForChase::SaveOrRetrieveDataForThisFrame();
    CPad::DoCheats();
    CClock::Update();
    CWeather::Update();
    {
        PROFILE("scripts");
        CTheScripts::Process();
    }
    CCollision::Update();
    CScriptPaths::Update();
    CTrain::UpdateTrains();
    CPlane::UpdatePlanes();
    CHeli::UpdateHelis();
    CKillFrenzy::Update();
    CSkidmarks::Update();
    CAntennas::Update();
    CGlass::Update();
    CSceneEdit::Update();
    CSetPieces::Update();
    CEventList::Update();
    CParticle::Update();
    {
        PROFILE("fires");
        gFireManager.Update();
    }

    const uint32_t populationStart = GetMilliseconds();
    {
        PROFILE("population");
        CPopulation::Update(hasTimeForPeople);
    }
    const bool hasTimeForCars = HasTimeForNewCars(hasTimeForPeople, GetMilliseconds() - populationStart);

    {
        PROFILE("weapons");
        CWeapon::UpdateWeapons();
    }
    if(!CReplay::IsPlayingBack()) {
        if(!CCutsceneMgr::ms_running)
            CTheCarGenerators::Process();
        CCranes::UpdateCranes();
    }
    CClouds::Update();
    CMovingThings::Update();
    CWaterCannons::Update();
    CUserDisplay::Process();
    CReplay::Update();
    {
        PROFILE("world");
        CWorld::Process();
    }
    UpdateAfterWorld(hasTimeForCars);
}
