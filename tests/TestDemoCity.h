#pragma once

#include "TestData.h"
#include "TestEngine.h"
#include "collision/SurfaceTable.h"
#include "collision/TempColModels.h"
#include "core/camera/Camera.h"
#include "core/files/FileMgr.h"
#include "core/game/Game.h"
#include "core/pools/Pools.h"
#include "core/pools/References.h"
#include "core/streaming/CdStream.h"
#include "core/world/World.h"
#include "peds/kinds/PedStats.h"
#include "renderer/water/WaterLevel.h"
#include "rw/TxdStore.h"
#include "vehicles/base/HandlingMgr.h"

#include <filesystem>

// The whole demo city, or another one, as a new game finds it, on a device that draws nothing. Its folder is the
// working directory.
class TestDemoCity {
public:
    explicit TestDemoCity(const std::string &folder = TestData()) : m_before(std::filesystem::current_path()) {
        std::filesystem::current_path(folder);
        CFileMgr::Initialise();
        CdStreamInit(5);
        CTxdStore::Initialise();
        for(const char *name : { "generic", "particle" }) {
            const int slot = CTxdStore::AddTxdSlot(name);
            CTxdStore::LoadTxd(slot, (std::string("models/") + name + ".txd").c_str());
            CTxdStore::AddRef(slot);
        }
        CVisibilityPlugins::Initialise();
        CTempColModels::Initialise();
        mod_HandlingManager.Initialise();
        CSurfaceTable::Initialise("DATA\\SURFACE.DAT");
        CPedStats::Initialise();

        CPools::Initialise();
        CReferences::Init();
        CWorld::Initialise();
        TheCamera.Init();
        CGame::LoadCity("DATA\\QOR_QX.DAT");
    }
    ~TestDemoCity() {
        CWaterLevel::Shutdown(); // some tests fill the sea
        CGame::UnloadCity();
        CPools::ShutDown();
        CPedStats::Shutdown();
        CVisibilityPlugins::Shutdown();
        CTxdStore::Shutdown();
        CdStreamShutdown();
        std::filesystem::current_path(m_before);
    }

private:
    TestEngine m_engine;
    std::filesystem::path m_before;
};
