#pragma once

#include "TestArchive.h"
#include "TestEngine.h"
#include "TestModels.h"
#include "animation/AnimManager.h"
#include "collision/ColStore.h"
#include "collision/TempColModels.h"
#include "core/files/FileMgr.h"
#include "core/game/Timer.h"
#include "core/streaming/CdStream.h"
#include "core/streaming/Streaming.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/PedModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "rw/TxdStore.h"

#include <gtest/gtest.h>

// Ids of the tests' models.
enum { LAMP = 300, BIN, BENCH, POST, CAR = 130, CAR_2, PED = 9 };

// A city of a few models. Each test makes its archive, then starts.
struct StreamingTest : testing::Test {
    TempFolder folder;
    TestEngine engine;
    TestArchive archive;
    CTestCity city;

    StreamingTest() {
        CTimer::ms_bNoMeasurement = true; // each read is complete in the next frame
        CFileMgr::Initialise();
        CTxdStore::Initialise();
        CColStore::Initialise();
        CAnimManager::Initialise();
        DefineSimple(LAMP, "lamppost1");
        DefineSimple(BIN, "bin1");
        DefineSimple(BENCH, "parkbench1");
        DefineSimple(POST, "postbox1");
        DefineVehicle(CAR, "sedan");
        DefineVehicle(CAR_2, "hatchback");
        Define(CModelInfo::AddPedModel(PED), "student_w1", "student_w1");
    }
    ~StreamingTest() override {
        CStreaming::Validate();
        CStreaming::Shutdown();
        CdStreamRemoveImages();
        CdStreamShutdown();
        CModelInfo::ShutDown();
        CTxdStore::Shutdown(); // its dictionaries went with the engine
    }

    static void Define(CBaseModelInfo *model, const char *name, const char *txd) {
        model->SetName(name);
        model->SetTexDictionary(txd);
    }
    static void DefineVehicle(int id, const char *name) {
        CBaseModelInfo *model = CModelInfo::AddVehicleModel(id);
        Define(model, name, "machines");
        model->SetColModel(&CTempColModels::ms_colModelBBox, false); // without one it is left out
    }
    static void DefineSimple(int id, const char *name) {
        CSimpleModelInfo *model = CModelInfo::AddSimpleModel(id);
        Define(model, name, "machines"); // a small dictionary
        model->m_numAtomics = 1;
        model->m_lodDistances[0] = 100.0f;
    }

    void Start() {
        archive.Write(folder);
        ASSERT_TRUE(CdStreamInit(5));
        ASSERT_TRUE(CdStreamAddImage("models/qor3.img"));
        CStreaming::Init();
    }
    static int Txd(const char *name) { return STREAM_OFFSET_TXD + CTxdStore::FindTxdSlot(name); }
    static eStreamState State(int id) { return CStreaming::ms_aInfoForModel[id].m_loadState; }

    // Frames of the game in which somebody goes on asking for the files.
    static void RunUntilLoaded(std::initializer_list<int> ids, int flags = 0) {
        for(int frame = 0; frame < 1000; frame++) {
            bool areLoaded = true;
            for(const int id : ids) {
                areLoaded &= CStreaming::IsLoaded(id);
                CStreaming::RequestModel(id, flags);
            }
            if(areLoaded)
                return;
            CStreaming::LoadRequestedModels();
        }
        FAIL() << "not loaded after 1000 frames";
    }
};
