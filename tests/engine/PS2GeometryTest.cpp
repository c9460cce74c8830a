#include "EngineFixture.h"

#include "SampleModel.h"
#include "ps2/ps2geometry.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <random>
#include <tuple>

using namespace rw;

namespace {

// What is drawn, whatever the order: each triangle with all that its corners have.
struct Corner {
    std::tuple<float32, float32, float32> position; // first: triangles are sorted by it
    std::tuple<float32, float32> texCoords;
    V3d normal = {};
    RGBA color = {};
    std::array<float32, 4> weights = {};
    std::array<uint8, 4> bones = {};

    bool operator<(const Corner &other) const { return position < other.position; }
};
using Corners = std::array<Corner, 3>;

std::vector<Corners> trianglesOf(const Geometry *geometry) {
    std::vector<Corners> triangles;
    const Skin *skin = Skin::get(geometry);
    for(int32 i = 0; i < geometry->numTriangles; i++) {
        Corners corners;
        for(int32 k = 0; k < 3; k++) {
            const uint16 v = geometry->triangles[i].v[k];
            const V3d &p = geometry->morphTargets[0].vertices[v];
            corners[k].position = { p.x, p.y, p.z };
            if(geometry->texCoords[0])
                corners[k].texCoords = { geometry->texCoords[0][v].u, geometry->texCoords[0][v].v };
            if(geometry->morphTargets[0].normals)
                corners[k].normal = geometry->morphTargets[0].normals[v];
            if(geometry->colors)
                corners[k].color = geometry->colors[v];
            for(int32 w = 0; skin && w < 4; w++) {
                corners[k].weights[w] = skin->weights[v * 4 + w];
                corners[k].bones[w] = corners[k].weights[w] != 0.0f ? skin->indices[v * 4 + w] : 0;
            }
        }
        // The winding stays, whichever corner comes first.
        std::rotate(corners.begin(), std::min_element(corners.begin(), corners.end()), corners.end());
        triangles.push_back(corners);
    }
    std::sort(triangles.begin(), triangles.end());
    return triangles;
}

void expectSame(const std::vector<Corners> &a, const std::vector<Corners> &b) {
    ASSERT_EQ(a.size(), b.size());
    for(size_t i = 0; i < a.size() * 3; i++) {
        const Corner &p = a[i / 3][i % 3], &q = b[i / 3][i % 3];
        EXPECT_EQ(p.position, q.position);
        EXPECT_EQ(p.texCoords, q.texCoords);
        EXPECT_NEAR(length(sub(p.normal, q.normal)), 0.0f, 0.03f); // three bytes
        EXPECT_EQ(p.color, q.color);
        EXPECT_EQ(p.bones, q.bones);
        for(int32 k = 0; k < 4; k++)
            EXPECT_NEAR(p.weights[k], q.weights[k], 0.0002f);
    }
}

// A plane of squares whose vertices have everything.
Geometry *makePlane(int32 side, uint32 extraFlags = 0) {
    Geometry *geometry =
        Geometry::create((side + 1) * (side + 1), side * side * 2,
                         Geometry::POSITIONS | Geometry::NORMALS | Geometry::PRELIT | Geometry::TEXTURED | extraFlags);
    for(int32 i = 0; i < 2; i++) { // nothing uses the second one: its mesh is empty
        Material *material = Material::create();
        geometry->materialList.appendMaterial(material);
        material->destroy();
    }
    for(int32 i = 0; i < geometry->numVertices; i++) {
        const float32 x = i % (side + 1), y = i / (side + 1);
        geometry->morphTargets[0].vertices[i] = { x, y, std::sin(x) };
        geometry->morphTargets[0].normals[i] = { 0, 0, 1 };
        geometry->texCoords[0][i] = { x / 4, y / 4 };
        geometry->colors[i] = { uint8(i), 1, 2, 255 };
    }
    for(int32 i = 0; i < side * side; i++) {
        const uint16 a = i / side * (side + 1) + i % side, b = a + 1, c = a + side + 1, d = c + 1;
        geometry->triangles[2 * i] = { { a, b, c }, 0 };
        geometry->triangles[2 * i + 1] = { { b, d, c }, 0 };
    }
    geometry->unlock();
    return geometry;
}

class PS2GeometryTest : public EngineFixture {
protected:
    ~PS2GeometryTest() { platform = PLATFORM_MTL; }

    // Makes packets of the geometry with the pipeline, and takes them apart again.
    static Atomic *atomicOf(Geometry *geometry, rw::ObjPipeline *pipeline) {
        Atomic *atomic = Atomic::create();
        atomic->setFrame(Frame::create());
        atomic->setGeometry(geometry, 0);
        geometry->destroy();
        atomic->pipeline = pipeline;
        return atomic;
    }
    static void destroy(Atomic *atomic) {
        Frame *frame = atomic->getFrame();
        atomic->destroy();
        frame->destroy();
    }
    static const ps2::InstanceData &packetsOf(const Atomic *atomic, int32 mesh = 0) {
        return static_cast<ps2::InstanceDataHeader *>(atomic->geometry->instanceData)->instanceMeshes[mesh];
    }
};

} // namespace

TEST_F(PS2GeometryTest, PacketsAreThoseOfTheMachine) {
    Geometry *geometry = Geometry::create(3, 1, Geometry::POSITIONS);
    const V3d corners[3] = { { 0, 0, 0 }, { 1, 0, 0 }, { 0, 1, 0 } };
    std::copy(corners, corners + 3, geometry->morphTargets[0].vertices);
    geometry->triangles[0] = { { 0, 1, 2 }, 0 };
    Material *material = Material::create();
    geometry->materialList.appendMaterial(material);
    material->destroy();
    geometry->unlock();
    Atomic *atomic = atomicOf(geometry, ps2::makeDefaultPipeline());
    atomic->instance();

    const uint32 one = 0x3F800000, black = 0xFF000000;
    const uint32 expected[13][4] = {
        { 0x6000000C, 0, 0x11000000, 0x11000000 },
        { 0, 0x05000000, 0x01000104, 0x68038000 }, // positions
        { 0, 0, 0, one },
        { 0, 0, 0, one },
        { 0, 0, 0, 0 },
        { 0, 0x05000000, 0x01000104, 0x64038001 }, // texture coordinates
        { 0, 0, 0, 0 },
        { 0, 0, 0, 0 },
        { 0, 0x05000000, 0x01000104, 0x6E03C002 }, // colours
        { black, black, black, 0 },
        { 0, 0x05000000, 0x01000104, 0x6A038003 }, // normals
        { 0, 0, 0, 0 },
        { 0x04000003, 0x15000000, 0x11000000, 0x11000000 },
    };
    const ps2::InstanceData &packets = packetsOf(atomic);
    ASSERT_EQ(packets.dataSize, sizeof(expected));
    EXPECT_EQ(reinterpret_cast<uintptr_t>(packets.data) % 128, 0u);
    for(int32 i = 0; i < 13; i++)
        EXPECT_EQ(memcmp(packets.data + i * 16, expected[i], 16), 0) << "quadword " << i;
    EXPECT_EQ(ps2::getSizeNativeData(geometry, 0, 0), int32(16 + 8 + sizeof(expected)));

    testing::internal::CaptureStdout();
    ps2::printDMAVIF(&packets);
    // Every length on the way was right when the last codes come out.
    EXPECT_TRUE(testing::internal::GetCapturedStdout().ends_with(
        "\t04000003 VIF_ITOP\n\t15000000 VIF_MSCALF\n\t11000000 VIF_FLUSH\n\t11000000 VIF_FLUSH\n\n"));
    destroy(atomic);
}

TEST_F(PS2GeometryTest, MeshesAreCutIntoBatches) {
    const struct {
        bool isStrip, isSkinned;
        uint32 numIndices, numBatches, lastCount;
    } cases[] = {
        { false, false, 120, 2, 60 }, { false, false, 63, 2, 3 },  { true, false, 68, 1, 68 },
        { true, false, 69, 2, 3 },    { true, false, 134, 2, 68 }, { true, false, 2, 0, 68 },
        { true, false, 0, 0, 68 },    { false, false, 0, 0, 60 },  { true, true, 42, 1, 42 },
        { true, true, 43, 2, 3 },     { false, true, 37, 2, 1 },
    };
    Geometry *geometry = makePlane(1);
    ps2::MatPipeline *skinned = static_cast<ps2::ObjPipeline *>(skinGlobals.pipelines[PLATFORM_PS2])->groupPipeline;
    for(const auto &row : cases) {
        geometry->meshHeader->flags = row.isStrip; // the same bit
        const Mesh mesh = { nullptr, row.numIndices, nullptr };
        const ps2::InstMeshInfo info =
            ps2::getInstMeshInfo(row.isSkinned ? skinned : ps2::defaultMatPipe, geometry, &mesh);
        EXPECT_EQ(info.numBatches, row.numBatches) << row.numIndices;
        EXPECT_EQ(info.lastBatchVertCount, row.lastCount) << row.numIndices;
    }
    geometry->destroy();
}

TEST_F(PS2GeometryTest, ComesBackFromItsPackets) {
    for(const uint32 strips : { 0u, uint32(Geometry::TRISTRIP) })
        for(const uint32 age : { 0x34003u, 0x36003u }) {
            version = age;
            Geometry *geometry = makePlane(20, strips);
            const std::vector<Corners> before = trianglesOf(geometry);
            const int32 numVertices = geometry->numVertices;
            Atomic *atomic = atomicOf(geometry, matFXGlobals.pipelines[PLATFORM_PS2]);
            atomic->instance();
            EXPECT_TRUE(ps2::unfixDmaOffsets(&packetsOf(atomic)));
            atomic->uninstance();
            EXPECT_FALSE(geometry->instanceData);
            EXPECT_EQ(geometry->numVertices, numVertices);
            expectSame(trianglesOf(geometry), before);
            destroy(atomic);
        }
    version = 0x36003;
}

// Stored as the platform's model, read, and turned into one that every device draws.
TEST_F(PS2GeometryTest, ModelSurvivesItsFile) {
    for(const uint32 age : { 0x33002u, 0x36003u }) {
        version = age;
        Clump *clump = makeSampleClump();
        std::vector<std::vector<Corners>> before;
        for(Atomic *atomic : each(clump->atomics, &Atomic::inClump))
            before.push_back(trianglesOf(atomic->geometry));
        makeNative(clump);
        const Bytes bytes = written(clump);
        clump->destroy();

        Clump *copy = readBack<Clump>(bytes, ID_CLUMP);
        ASSERT_TRUE(copy);
        EXPECT_EQ(written(copy), bytes);
        makePlain(copy);
        size_t i = 0;
        for(Atomic *atomic : each(copy->atomics, &Atomic::inClump))
            expectSame(trianglesOf(atomic->geometry), before[i++]);
        const Skin *skin = Skin::get(recordOf(copy->atomics.head.next, &Atomic::inClump)->geometry);
        ASSERT_TRUE(skin);
        EXPECT_EQ(skin->numWeights, 2);
        EXPECT_EQ(skin->numUsedBones, 3);
        EXPECT_EQ(skin->inverseMatrices[2].pos.x, -2.0f);
        EXPECT_TRUE(useClump(copy));
        copy->destroy();
    }
    version = 0x36003;
}

TEST_F(PS2GeometryTest, EqualVerticesBecomeOne) {
    // Few different values, so that many vertices agree in some attributes and some in all.
    std::mt19937 random(1);
    Geometry *geometry = makePlane(40);
    const auto few = [&] { return float32(random() % 4) - 1.0f; };
    for(int32 i = 0; i < geometry->numVertices; i++) {
        geometry->morphTargets[0].vertices[i] = { few(), few(), -0.0f * few() };
        geometry->texCoords[0][i] = { few(), 0 };
        geometry->colors[i].red = random() % 3;
    }
    geometry->lock(Geometry::LOCK_TRIANGLES);
    geometry->unlock();

    // The plain rule: each index gets the number of the first one that is equal.
    const Mesh &mesh = geometry->meshHeader->getMeshes()[0];
    std::map<std::tuple<float32, float32, float32, uint8>, uint16> known;
    std::vector<uint16> expected;
    for(uint32 i = 0; i < mesh.numIndices; i++) {
        const uint16 v = mesh.indices[i];
        const V3d &p = geometry->morphTargets[0].vertices[v];
        expected.push_back(
            known.try_emplace({ p.x, p.y, geometry->texCoords[0][v].u, geometry->colors[v].red }, known.size())
                .first->second);
    }
    Atomic *atomic = atomicOf(geometry, ps2::makeDefaultPipeline());
    atomic->instance();
    atomic->uninstance();
    EXPECT_EQ(geometry->numVertices, int32(known.size()));
    const Mesh &after = geometry->meshHeader->getMeshes()[0];
    EXPECT_EQ(std::vector<uint16>(after.indices, after.indices + after.numIndices), expected);
    destroy(atomic);
}

// A material whose meshes have no colours shares the vertices of the others.
TEST_F(PS2GeometryTest, MissingPartsDoNotPartVertices) {
    ps2::MatPipeline *plain = ps2::MatPipeline::create();
    plain->attribs[0] = &ps2::attribXYZ;
    plain->setTriBufferSizes(1, 60);
    plain->uninstanceCB = ps2::genericUninstanceCB;
    Geometry *geometry = makePlane(1);
    geometry->materialList.materials[1]->pipeline = plain;
    geometry->triangles[1].material = 1;
    geometry->lock(Geometry::LOCK_TRIANGLES);
    geometry->unlock();
    Atomic *atomic = atomicOf(geometry, ps2::makeDefaultPipeline());
    atomic->instance();
    atomic->uninstance();
    EXPECT_EQ(geometry->numVertices, 4);
    destroy(atomic);
    plain->destroy();
}

TEST_F(PS2GeometryTest, PacketsThatDoNotFitLeaveNothing) {
    Atomic *atomic = atomicOf(makePlane(4), ps2::makeDefaultPipeline());
    atomic->instance();
    Geometry *geometry = atomic->geometry;
    geometry->meshHeader->getMeshes()[0].numIndices = 3000000000u; // as a file may say
    geometry->meshHeader->totalIndices = 3000000000u;
    atomic->uninstance();
    EXPECT_FALSE(geometry->flags & Geometry::NATIVE);
    EXPECT_EQ(geometry->numVertices, 0);
    EXPECT_EQ(geometry->numTriangles, 0);
    destroy(atomic);
}

TEST_F(PS2GeometryTest, ChainsEndWhereTheyAreBroken) {
    Atomic *atomic = atomicOf(makePlane(4), ps2::makeDefaultPipeline());
    atomic->instance();
    const ps2::InstanceData &packets = packetsOf(atomic);
    for(const uint32 tag : { 0x1000FFFFu, 0x3000FFFFu, 0x6000FFFFu, 0x70000000u }) {
        const uint32 words[2] = { tag, 0xFFFFFFFF };
        memcpy(packets.data, words, sizeof(words));
        testing::internal::CaptureStdout();
        testing::internal::CaptureStderr();
        ps2::printDMAVIF(&packets);
        ps2::printDMA(&packets);
        testing::internal::GetCapturedStdout();
        const std::string errors = testing::internal::GetCapturedStderr();
        EXPECT_EQ(errors.find("error: unknown DMAtag 70000000\n") == 0, tag == 0x70000000);
    }
    destroy(atomic);
}

// ---------------------------------------------------------------- triangles that are not drawn

class ADCTest : public ::testing::Test {
protected:
    ADCTest() {
        Engine::backend = &recorder::backend;
        Engine::init(&managedMemfuncs);
        registerMeshPlugin();
        ps2::registerNativeDataPlugin();
        registerHAnimPlugin();
        registerSkinPlugin();
        ps2::registerADCPlugin();
        Engine::open(nullptr);
        Engine::start();
    }
    ~ADCTest() {
        Engine::stop();
        Engine::close();
        Engine::term();
        ps2::adcOffset = 0;
        EXPECT_EQ(totalMemoryAllocated, 0u);
    }
};

TEST_F(ADCTest, MarksAreStoredAndBecomeStrips) {
    Geometry *geometry = Geometry::create(5, 3, Geometry::POSITIONS | Geometry::TRISTRIP);
    geometry->allocateMeshes(1, 0, true)->flags = MeshHeader::TRISTRIP;
    geometry->meshHeader->getMeshes()[0].numIndices = 5;
    geometry->allocateMeshes(1, 5, false);
    for(uint16 i = 0; i < 5; i++)
        geometry->meshHeader->getMeshes()[0].indices[i] = i;
    ps2::allocateADC(geometry);
    int8 *marks = ps2::getADCbits(geometry);
    marks[2] = marks[4] = 1;

    Geometry *copy = readBack<Geometry>(written(geometry), ID_GEOMETRY);
    ASSERT_TRUE(copy);
    ps2::unconvertADC(copy);
    EXPECT_FALSE(ps2::getADCbits(copy));
    const Mesh &mesh = copy->meshHeader->getMeshes()[0];
    EXPECT_EQ(std::vector<uint16>(mesh.indices, mesh.indices + mesh.numIndices),
              (std::vector<uint16>{ 0, 1, 1, 1, 2, 3, 3, 3, 4 }));
    copy->destroy();
    geometry->destroy();
}

TEST_F(ADCTest, MarksTravelInThePackets) {
    ps2::MatPipeline *material = ps2::MatPipeline::create();
    material->attribs[0] = &ps2::attribXYZW;
    material->setTriBufferSizes(1, 60);
    material->uninstanceCB = ps2::genericUninstanceCB;
    material->preCB = ps2::genericPreCB;
    ps2::ObjPipeline *pipeline = ps2::ObjPipeline::create();
    pipeline->groupPipeline = material;

    Geometry *geometry = makePlane(4, Geometry::TRISTRIP);
    const int32 numTriangles = geometry->numTriangles;
    ps2::allocateADC(geometry);
    ps2::getADCbits(geometry)[4] = 1;
    Atomic *atomic = Atomic::create();
    atomic->setGeometry(geometry, 0);
    atomic->pipeline = pipeline;
    atomic->instance();
    Geometry *copy = readBack<Geometry>(written(geometry), ID_GEOMETRY);
    ASSERT_TRUE(copy);
    EXPECT_EQ(ps2::getSizeNativeData(copy, 0, 0), ps2::getSizeNativeData(geometry, 0, 0));
    copy->destroy();
    atomic->uninstance();
    EXPECT_EQ(ps2::getADCbits(geometry)[4], 1);
    EXPECT_EQ(ps2::getADCbits(geometry)[5], 0);
    EXPECT_EQ(geometry->numTriangles, numTriangles - 1);
    geometry->destroy();
    atomic->destroy();
    pipeline->destroy();
    material->destroy();
}
