#include "metal/mtl.h"
#include "recorder.h"
#include "rw.h"

#include <gtest/gtest.h>

using namespace rw;

class EngineTest : public ::testing::Test {
protected:
    EngineTest() { Engine::backend = &recorder::backend; }
    ~EngineTest() {
        if(Engine::state == Engine::STARTED)
            Engine::stop();
        if(Engine::state == Engine::OPENED)
            Engine::close();
        if(Engine::state == Engine::INITIALIZED)
            Engine::term();
    }
};

static uint32 lastErrorCode() {
    Error last;
    getError(&last);
    return last.code;
}

TEST_F(EngineTest, StepsAreRefusedOutOfOrder) {
    EXPECT_FALSE(Engine::open(nullptr));
    EXPECT_EQ(lastErrorCode(), ERR_ENGINE_OPEN);
    EXPECT_FALSE(Engine::term());
    ASSERT_TRUE(Engine::init());
    EXPECT_FALSE(Engine::init());
    EXPECT_EQ(lastErrorCode(), ERR_ENGINE_INIT);
    EXPECT_EQ(Engine::state, Engine::INITIALIZED);
    EXPECT_FALSE(Engine::start());
    EXPECT_EQ(lastErrorCode(), ERR_ENGINE_START);
    ASSERT_TRUE(Engine::open(nullptr));
    EXPECT_FALSE(Engine::stop());
    EXPECT_EQ(lastErrorCode(), ERR_GENERAL);
    ASSERT_TRUE(Engine::start());
    EXPECT_FALSE(Engine::close());
    EXPECT_TRUE(Engine::stop() && Engine::close() && Engine::term());
    EXPECT_EQ(Engine::state, Engine::DEAD);
    EXPECT_EQ(engine, nullptr);
}

static DeviceReq refusedRequest;
static Device refusingDevice() {
    Device device = null::renderdevice;
    device.system = [](DeviceReq request, void *, int32) -> int32 { return request != refusedRequest; };
    return device;
}

TEST_F(EngineTest, WithoutADeviceTheEngineDoesNotPretendToRun) {
    static const Device device = refusingDevice();
    Backend backend = null::backend;
    backend.device = &device;
    Engine::backend = &backend;
    ASSERT_TRUE(Engine::init());

    refusedRequest = REQ_OPEN;
    EXPECT_FALSE(Engine::open(nullptr));
    EXPECT_EQ(lastErrorCode(), ERR_ENGINE_OPEN);
    EXPECT_EQ(engine, nullptr);

    refusedRequest = REQ_START;
    ASSERT_TRUE(Engine::open(nullptr));
    EXPECT_FALSE(Engine::start());
    EXPECT_EQ(lastErrorCode(), ERR_ENGINE_START);
    EXPECT_EQ(Engine::state, Engine::OPENED);
    refusedRequest = REQ_STOP;
    EXPECT_TRUE(Engine::start()); // a later try may succeed
}

TEST_F(EngineTest, NullDeviceAnswersAndDrawsNothing) {
    Engine::backend = &null::backend;
    ASSERT_TRUE(Engine::init() && Engine::open(nullptr) && Engine::start());
    EXPECT_EQ(GetRenderState(ZTESTENABLE), 0u);
    EXPECT_EQ(Engine::getNumVideoModes(), 1);
    SubSystemInfo info;
    EXPECT_EQ(Engine::getSubSystemInfo(&info, 0), nullptr);
    im3d::RenderLine(0, 1);
}

TEST_F(EngineTest, LinesAndTrianglesAreIndexedPrimitives) {
    ASSERT_TRUE(Engine::init() && Engine::open(nullptr) && Engine::start());
    recorder::takeLog();
    im3d::RenderLine(4, 5);
    im3d::RenderTriangle(1, 2, 3);
    EXPECT_EQ(recorder::takeLog(), "3D primitive 1: 2 indices\n3D primitive 3: 3 indices\n");
}

// ---------------------------------------------------------------- memory

TEST_F(EngineTest, ManagedMemoryKnowsWhatIsAlive) {
    ASSERT_TRUE(Engine::init(&managedMemfuncs));
    const size_t before = totalMemoryAllocated;
    uint8 *block = static_cast<uint8 *>(RW_ALLOC(100, LIFE_CALL));
    EXPECT_EQ(reinterpret_cast<uintptr_t>(block) % 16, 0u);
    for(int i = 0; i < 100; i++)
        block[i] = uint8(i);
    EXPECT_EQ(Engine::memfuncs.reallocate(block, SIZE_MAX, 0), nullptr);
    EXPECT_EQ(totalMemoryAllocated, before + 100) << "the old block stays valid when a larger one cannot be had";
    block = static_cast<uint8 *>(RW_REALLOC(block, 100000, LIFE_CALL));
    EXPECT_EQ(block[99], 99);
    EXPECT_EQ(totalMemoryAllocated, before + 100000);
    RW_FREE(block);
    EXPECT_EQ(totalMemoryAllocated, before);
    EXPECT_EQ(mustmalloc_h(0, 0), nullptr);
}

// ---------------------------------------------------------------- plugins

struct Thing {
    int32 own[22];
};
static_assert(sizeof(Thing) == 88);

TEST_F(EngineTest, PluginsGetTheirPlaceInsideEveryObject) {
    ASSERT_TRUE(Engine::init());
    static PluginList list(sizeof(Thing));
    const auto fill = [](void *object, int32 offset, int32) -> void * {
        *pluginData<int32>(object, offset) = offset;
        return object;
    };
    EXPECT_EQ(list.registerPlugin(4, 100, fill, nullptr, nullptr), 88);
    EXPECT_EQ(list.registerPlugin(4, 200, fill, nullptr, nullptr), 96);
    EXPECT_EQ(list.getPluginOffset(200), 96);
    EXPECT_EQ(list.registerStream(300, nullptr, nullptr, nullptr), -1);
    std::vector<uint8> object(list.size);
    list.construct(object.data());
    EXPECT_EQ(*pluginData<int32>(object.data(), 88), 88);
    EXPECT_EQ(*pluginData<int32>(object.data(), 96), 96);
    ASSERT_TRUE(Engine::term());
    EXPECT_EQ(list.size, 88) << "a later start registers anew";
}
