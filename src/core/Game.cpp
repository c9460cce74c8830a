#include "core/Game.h"

#include "animation/AnimManager.h"
#include "animation/CutsceneMgr.h"
#include "audio/RzAudio.h"
#include "collision/Collision.h"
#include "collision/SurfaceTable.h"
#include "collision/TempColModels.h"
#include "control/CarCtrl.h"
#include "control/PathFind.h"
#include "control/Record.h"
#include "control/Replay.h"
#include "control/Script.h"
#include "control/TrafficLights.h"
#include "core/Camera.h"
#include "core/CdStream.h"
#include "core/Clock.h"
#include "core/Debug.h"
#include "core/FileLoader.h"
#include "core/FileMgr.h"
#include "core/GameNeighbours.h"
#include "core/IniFile.h"
#include "core/LoadingScreen.h"
#include "core/Pad.h"
#include "core/PadLog.h"
#include "core/PlayerInfo.h"
#include "core/Pools.h"
#include "core/Profile.h"
#include "core/References.h"
#include "core/Scene.h"
#include "core/Stats.h"
#include "core/Streaming.h"
#include "core/Timer.h"
#include "core/User.h"
#include "core/VarConsole.h"
#include "core/World.h"
#include "core/ZoneCull.h"
#include "core/Zones.h"
#include "extras/EffectScenes.h"
#include "extras/PhysicsScenes.h"
#include "extras/TextPage.h"
#include "extras/WaterScenes.h"
#include "extras/debugmenu.h"
#include "extras/frontendoption.h"
#include "fakerw/Rp.h"
#include "modelinfo/ModelIndices.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "peds/Gangs.h"
#include "peds/PedStats.h"
#include "peds/PedType.h"
#include "peds/PlayerPed.h"
#include "peds/Population.h"
#include "renderer/Antennas.h"
#include "renderer/BulletTraces.h"
#include "renderer/Clouds.h"
#include "renderer/Coronas.h"
#include "renderer/EffectTextures.h"
#include "renderer/Fluff.h"
#include "renderer/Font.h"
#include "renderer/Glass.h"
#include "renderer/Hud.h"
#include "renderer/Lights.h"
#include "renderer/Occlusion.h"
#include "renderer/Particle.h"
#include "renderer/PointLights.h"
#include "renderer/Renderer.h"
#include "renderer/Rubbish.h"
#include "renderer/Shadows.h"
#include "renderer/Skidmarks.h"
#include "renderer/SpecialFX.h"
#include "renderer/TimeCycle.h"
#include "renderer/VisibilityPlugins.h"
#include "renderer/WaterCannons.h"
#include "renderer/WaterLevel.h"
#include "renderer/Weather.h"
#include "rw/RwHelper.h"
#include "rw/TxdStore.h"
#include "skel/Skeleton.h"
#include "text/Messages.h"
#include "text/Text.h"
#include "vehicles/HandlingMgr.h"

#include <cstdio>

int32_t CGame::currLevel;
int32_t CGame::currArea = AREA_MAIN_MAP;
bool CGame::nastyGame = true;
bool CGame::germanGame;
bool CGame::frenchGame;
bool CGame::russianGame;
bool CGame::japaneseGame;
bool CGame::noProstitutes;
bool CGame::bDemoMode;
bool CGame::playingIntro;
CVector CGame::PlayerCoords(0.0f, 0.0f, 0.0f);
bool CGame::VarUpdatePlayerCoords;

float CTimeStep::ms_fTimeStep = 1.0f;
float CTimeStep::ms_fFramesPerUpdate = 1.0f;
float CTimeStep::ms_fTimeScale = 1.0f;

// ---------------------------------------------------------------- the program

bool CGame::InitialiseOnceBeforeRW() {
    CFileMgr::Initialise();
    // The player's settings come next: they store the rows of the menus, and go over what the game's folder says.
    CIniFile::LoadIniFile();
    CustomFrontendOptionsPopulate();
    return CdStreamInit(MAX_CDCHANNELS); // without it nothing could ever be read
}

// Their textures are asked for by name all the time, and no model refers to them.
static const char *const residentDictionaries[] = { "generic", "particle" };

static void LoadResidentDictionaries() {
    for(const char *name : residentDictionaries) {
        const int slot = CTxdStore::AddTxdSlot(name);
        char path[64];
        snprintf(path, sizeof(path), "models\\%s.txd", name);
        if(!CTxdStore::LoadTxd(slot, path))
            CTxdStore::Create(slot);
        CTxdStore::AddRef(slot);
    }
}

bool CGame::InitialiseRW() {
    CTxdStore::Initialise();
    LoadResidentDictionaries();
    LoadEffectTextures();
    CVehicleModelInfo::LoadEnvironmentMaps();
    CVisibilityPlugins::Initialise();
    Scene.camera = CameraCreate(RsGlobal.maximumWidth, RsGlobal.maximumHeight, true);
    if(!Scene.camera)
        return false;
    Scene.world = RpWorldCreate(nullptr);
    RpWorldAddCamera(Scene.world, Scene.camera);
    LightsCreate(Scene.world);
    TheCamera.m_pRwCamera = Scene.camera;
    CreateDebugFont();
    CFont::Initialise();
    return true;
}

bool CGame::InitialiseOnceAfterRW() {
    CTimer::Initialise();
    CTempColModels::Initialise();
    mod_HandlingManager.Initialise();
    CSurfaceTable::Initialise("DATA\\SURFACE.DAT");
    CPedStats::Initialise();
    CTimeCycle::Initialise();
    RzAudio.Initialise();
    TheText.Load();
    CTextPage::Initialise();
    CPadLog::Initialise();
    VarConsole.Add("Draw HUD", &CHud::m_Wants_To_Draw_Hud, true);
    CPhysicsScenes::Init();
    CWaterScenes::Init();
    return true;
}

void CGame::ShutdownRW() {
    UnloadSplash();
    CFont::Shutdown();
    DestroyDebugFont();
    LightsDestroy(Scene.world);
    RpWorldRemoveCamera(Scene.world, Scene.camera);
    CameraDestroy(Scene.camera);
    RpWorldDestroy(Scene.world);
    Scene = {};
    CVisibilityPlugins::Shutdown();
    CVehicleModelInfo::ShutdownEnvironmentMaps();
    UnloadEffectTextures();
    for(const char *name : residentDictionaries)
        CTxdStore::RemoveTxdSlot(CTxdStore::FindTxdSlot(name));
    CTxdStore::Shutdown();
}

void CGame::FinalShutdown() {
    CPedStats::Shutdown();
    CdStreamShutdown();
}

// ---------------------------------------------------------------- a game

// The definitions fill tables that others keep, and look up names in them: those come first.
void CGame::LoadCity(const char *levelList) {
    CdStreamAddImage("models\\qor3.img");
    CModelInfo::Initialise();
    InitModelIndices();
    CAnimManager::Initialise();
    CCollision::Init();
    CTheZones::Init();
    CCullZones::Init();
    COcclusion::Init();
    ThePaths.Init();
    ThePaths.AllocatePathFindInfoMem(NUM_PATHMODELS);
    CCarCtrl::ClearCarArrays();

    CFileLoader::LoadLevel("DATA\\DEFAULT.DAT");
    CFileLoader::LoadLevel(levelList);
    CVehicleModelInfo::LoadVehicleColours();
    CTheZones::PostZoneCreation();
    CPopulation::LoadPedGroups();
    CGangs::Initialise();

    // The animations are bound to the bones of the first people; whatever brings animations of its own comes after
    // them.
    CStreaming::LoadInitialPeds();
    CStreaming::LoadAllRequestedModels(false);
    CAnimManager::LoadAnimFiles();
    CStreaming::LoadInitialWeapons();
    CStreaming::LoadInitialVehicles();
    CStreaming::LoadAllRequestedModels(false);
    CRenderer::Init();
    CCollision::ms_collisionInMemory = currLevel;
}

void CGame::UnloadCity() {
    CRenderer::Shutdown();
    CWorld::ShutDown();
    CStreaming::Shutdown();
    CdStreamRemoveImages();
    CModelInfo::ShutDown();
    CTxdStore::GameShutdown();
    CAnimManager::Shutdown();
    CCollision::Shutdown();
}

bool CGame::Initialise(const char *levelList) {
    CDebug::DebugInitTextBuffer();
    currLevel = 0;
    currArea = AREA_MAIN_MAP;
    CPools::Initialise();
    CReferences::Init();
    CWorld::Initialise();
    TheCamera.Init();
    TheCamera.m_pRwCamera = Scene.camera;
    LoadCity(levelList);
    CPedType::Initialise(); // what people fear changes in a game

    LoadingScreen("Loading the Game", "Setup water", nullptr);
    CWaterLevel::Initialise("DATA\\WATER.DAT");
    LoadingScreen("Loading the Game", "Setup paths", nullptr);
    ThePaths.LoadPathFindData();
    ThePaths.PreparePathData();

    LoadingScreen("Loading the Game", "Setup game variables", nullptr);
    CPad::Initialise();
    CMessages::Init();
    CHud::ReInitialise();
    CUserDisplay::Init();
    CWeather::Init();
    CClouds::Init();
    CCoronas::Init();
    CShadows::Init();
    LoadingScreen("Loading the Game", "Setup traffic lights", nullptr);
    CTrafficLights::ScanForLightsOnMap();
    CParticle::Initialise();
    CWorld::AddParticles();
    CPointLights::Init();
    CGlass::Init();
    CBulletTraces::Init();
    CScriptPaths::Init();

    LoadingScreen("Loading the Game", "Load scripts", nullptr);
    CTheScripts::Init();
    CClock::Initialise(1000);
    CStats::Init();
    LoadingScreen("Loading the Game", "Start script", nullptr);
    CTheScripts::StartTestScript();
    CTheScripts::Process();
    CTheZones::Update();
    currLevel = CCollision::ms_collisionInMemory = CTheZones::m_CurrLevel;
    CStreaming::LoadSceneCollision(TheCamera.GetPosition());
    CStreaming::LoadScene(TheCamera.GetPosition());
    return true;
}

void CGame::ShutDown() {
    CScriptPaths::Shutdown();
    CWaterLevel::Shutdown();
    UnloadCity();
    CPedType::Shutdown();
    CPools::ShutDown();
}

void CGame::ShutDownForRestart() { ShutDown(); }

void CGame::InitialiseWhenRestarting() {
    CTimer::Initialise();
    Initialise("DATA\\QOR_QX.DAT");
}

bool CGame::HasTimeForNewPeople(uint32_t streaming) { return CTimer::ms_fixedStepMs > 0.0 || streaming < 3; }

bool CGame::HasTimeForNewCars(bool hadTimeForPeople, uint32_t population) { return hadTimeForPeople && population < 2; }

static uint32_t GetMilliseconds() { return CTimer::GetCurrentTimeInCycles() / CTimer::GetCyclesPerMillisecond(); }

// Each update sees what the ones before it did in this frame.
void CGame::Process() {
    CPad::UpdatePads();
    DebugMenuProcess();
    CPadLog::Process();
    GameNeighbours::UpdateCutscene();
    if(!CCutsceneMgr::ms_cutsceneProcessing && !CTimer::m_CodePause)
        GameNeighbours::ProcessMenus();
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

    if(VarUpdatePlayerCoords) {
        if(CPed *player = FindPlayerPed())
            player->Teleport(PlayerCoords);
        VarUpdatePlayerCoords = false;
    }
    CRecordDataForGame::SaveOrRetrieveDataForThisFrame();
    CRecordDataForChase::SaveOrRetrieveDataForThisFrame();
    GameNeighbours::DoCheats();
    CClock::Update();
    CWeather::Update();
    {
        PROFILE("scripts");
        CTheScripts::Process();
    }
    CCollision::Update();
    CScriptPaths::Update();
    GameNeighbours::UpdateTrainsAndAircraft();
    CSkidmarks::Update();
    CAntennas::Update();
    CGlass::Update();
    GameNeighbours::UpdateEvents();
    CParticle::Update();
    GameNeighbours::UpdateFires();

    const uint32_t populationStart = GetMilliseconds();
    {
        PROFILE("population");
        CPopulation::ManageObjects();
        GameNeighbours::UpdatePeople(hasTimeForPeople);
    }
    const bool hasTimeForCars = HasTimeForNewCars(hasTimeForPeople, GetMilliseconds() - populationStart);

    GameNeighbours::UpdateWeapons();
    if(!CCutsceneMgr::ms_running)
        GameNeighbours::ProcessCarGenerators();
    if(!CReplay::IsPlayingBack())
        GameNeighbours::UpdateCranes();
    CClouds::Update();
    CEffectScenes::Process();
    GameNeighbours::UpdateMovingThings();
    CWaterCannons::Update();
    CUserDisplay::Process();
    GameNeighbours::UpdateReplay();
    {
        PROFILE("world");
        CWorld::Process();
    }
    GameNeighbours::UpdatePickupsAndGarages();
    CRubbish::Update();
    CSpecialFX::Update();
    GameNeighbours::UpdateRopes();
    CTimeCycle::Update();
    GameNeighbours::ProcessCamera();
    CCullZones::Update();
    if(!CReplay::IsPlayingBack())
        GameNeighbours::UpdateGameLogic();
    GameNeighbours::UpdateBridge();
    CCoronas::DoSunAndMoon();
    CCoronas::Update();
    CShadows::UpdateStaticShadows();
    CShadows::UpdatePermanentShadows();
    GameNeighbours::UpdatePhones();
    if(CReplay::IsPlayingBack())
        return;
    if(hasTimeForCars)
        GameNeighbours::GenerateRandomCars();
    GameNeighbours::TidyTraffic();
}
