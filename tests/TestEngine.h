#pragma once

#include "animation/RpAnimBlend.h"
#include "extras/looks/CustomPipes.h"
#include "fakerw/Rp.h"
#include "metal/mtl.h"
#include "modelinfo/VehicleModelInfo.h"
#include "recorder.h"
#include "renderer/scene/VisibilityPlugins.h"
#include "rw/MemoryMgr.h"
#include "rw/NodeName.h"

// The engine as the game starts it, on a device that only writes down what it is asked: see recorder.h.
class TestEngine {
public:
    TestEngine() : TestEngine(rw::recorder::backend, {}) {}
    ~TestEngine() {
        CVehicleModelInfo::ShutdownEnvironmentMaps(); // made with the first vehicle
        RwEngineStop();
        RwEngineClose();
        RwEngineTerm();
        rw::Engine::backend = &rw::mtl::backend; // as the program begins
    }
    TestEngine(const TestEngine &) = delete;

protected:
    TestEngine(const rw::Backend &backend, RwEngineOpenParams params) {
        rw::Engine::backend = &backend;
        RwEngineInit(&memFuncs, 0, 0);
        RpWorldPluginAttach();
        RpSkinPluginAttach();
        RpHAnimPluginAttach();
        NodeNamePluginAttach();
        RpAnimBlendPluginAttach();
        CVisibilityPlugins::PluginAttach();
        RpMatFXPluginAttach();
        CustomPipes::CustomPipeRegister();
        RwEngineOpen(&params);
        RwEngineStart();
        rw::recorder::takeLog();
    }
};
