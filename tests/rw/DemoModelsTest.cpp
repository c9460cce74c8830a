#include "DemoArchive.h"
#include "Reports.h"
#include "TestEngine.h"
#include "engine/TriangleFile.h"
#include "rw/ClumpRead.h"
#include "rw/RwHelper.h"

#include <gtest/gtest.h>

#include <cstring>
#include <utility>

using Bytes = std::vector<uint8_t>;

class DemoModels : public ::testing::Test {
protected:
    static RwStream *openClump(Bytes &bytes) {
        const RwMemoryBlock memory = { bytes.data(), uint32_t(bytes.size()) };
        RwStream *stream = RwStreamOpen(rwSTREAMMEMORY, rwSTREAMREAD, &memory);
        EXPECT_TRUE(RwStreamFindChunk(stream, rw::ID_CLUMP, nullptr, nullptr));
        return stream;
    }
    static std::string draw(RpClump *clump) {
        rw::recorder::takeLog();
        RpClumpRender(clump);
        return rw::recorder::takeLog();
    }
    TestEngine m_engine;
};

TEST_F(DemoModels, LoadWholeAndInTwoStages) {
    std::map<std::string, Bytes> models = DemoArchive(".dff");
    ASSERT_GT(models.size(), 10u);
    for(auto &[name, bytes] : models) {
        RwStream *stream = openClump(bytes);
        RpClump *clump = RpClumpStreamRead(stream);
        RwStreamClose(stream, nullptr);
        ASSERT_TRUE(clump) << name;
        RwSphere sphere;
        ASSERT_TRUE(RpClumpGetBoundingSphere(clump, &sphere, false)) << name;
        EXPECT_TRUE(sphere.radius > 0.0f && sphere.radius < 500.0f) << name;

        stream = openClump(bytes);
        EXPECT_TRUE(RpClumpQorStreamRead1(stream)) << name;
        RwStreamClose(stream, nullptr);
        stream = openClump(bytes);
        RpClump *staged = RpClumpQorStreamRead2(stream);
        RwStreamClose(stream, nullptr);
        ASSERT_TRUE(staged) << name;
        EXPECT_EQ(draw(staged), draw(clump)) << name;
        RpClumpDestroy(staged);
        RpClumpDestroy(clump);
    }
    EXPECT_EQ(rw::Frame::numAllocated, 0);
    EXPECT_EQ(rw::Geometry::numAllocated, 0);
}

TEST_F(DemoModels, OldFilesWithoutAListOfGeometriesLoadInTwoStagesToo) {
    Bytes bytes = DemoArchive(".dff").begin()->second;
    RwStream *stream = openClump(bytes);
    RpClump *clump = RpClumpStreamRead(stream);
    RwStreamClose(stream, nullptr);
    const uint32_t current = std::exchange(rw::version, 0x30200);
    Bytes old(clump->streamGetSize() + rw::CHUNK_HEADER_SIZE);
    rw::StreamMemory file;
    file.open(old.data(), 0, uint32_t(old.size()));
    clump->streamWrite(&file);
    rw::version = current;

    stream = openClump(old);
    ASSERT_TRUE(RpClumpQorStreamRead1(stream));
    RpClump *staged = RpClumpQorStreamRead2(stream);
    RwStreamClose(stream, nullptr);
    ASSERT_TRUE(staged);
    EXPECT_EQ(draw(staged), draw(clump));
    RpClumpDestroy(staged);
    RpClumpDestroy(clump);
}

TEST_F(DemoModels, AStagedLoadEndsCleanlyWhereverItIsLeft) {
    Bytes bytes = DemoArchive(".dff").begin()->second;
    for(int i = 0; i < 2; i++) { // the second time over the first, which nobody finished
        RwStream *stream = openClump(bytes);
        EXPECT_TRUE(RpClumpQorStreamRead1(stream));
        RwStreamClose(stream, nullptr);
    }
    RpClumpQorCancelStream();
    EXPECT_EQ(rw::Frame::numAllocated, 0);

    RwStream *stream = openClump(bytes);
    EXPECT_TRUE(RpClumpQorStreamRead1(stream));
    Bytes zeros(bytes.size());
    const RwMemoryBlock memory = { zeros.data(), uint32_t(zeros.size()) };
    RwStream *damaged = RwStreamOpen(rwSTREAMMEMORY, rwSTREAMREAD, &memory);
    EXPECT_EQ(RpClumpQorStreamRead2(damaged), nullptr);
    EXPECT_EQ(RpClumpQorStreamRead2(stream), nullptr) << "nothing is left to finish";
    RwStreamClose(damaged, nullptr);
    RwStreamClose(stream, nullptr);
    EXPECT_EQ(rw::Frame::numAllocated, 0);
    EXPECT_EQ(rw::Geometry::numAllocated, 0);
    EXPECT_EQ(rw::Clump::numAllocated, 0);
}

TEST_F(DemoModels, DamageInEitherStageDoesNoHarm) {
    rw::Texture::setCreateDummies(true);
    const Bytes good = TriangleFile("testbox").Bytes();
    for(size_t offset = 12; offset + 4 <= good.size(); offset += 2)
        for(const uint32_t value : { 0u, 2u, 0x7FFFFFFFu, 0x80000000u, 0xFFFFFFFFu }) {
            Bytes damaged = good;
            memcpy(&damaged[offset], &value, 4);
            RwStream *stream = openClump(damaged);
            if(RpClumpQorStreamRead1(stream))
                if(RpClump *clump = RpClumpQorStreamRead2(stream)) {
                    draw(clump);
                    RpClumpDestroy(clump);
                }
            RwStreamClose(stream, nullptr);
            ASSERT_EQ(rw::Frame::numAllocated + rw::Geometry::numAllocated + rw::Atomic::numAllocated, 0) << offset;
        }
    EXPECT_GT(TakeReports(), 0) << "wrong sizes and indices are reported";
}

// The game finds people's limbs by these numbers.
TEST_F(DemoModels, PeopleHaveAllBonesWhereTheirSkinExpectsThem) {
    int numPeople = 0;
    for(auto &[name, bytes] : DemoArchive(".dff")) {
        RwStream *stream = openClump(bytes);
        RpClump *clump = RpClumpStreamRead(stream);
        RwStreamClose(stream, nullptr);
        ASSERT_TRUE(clump) << name;
        if(RpHAnimHierarchy *hierarchy = GetAnimHierarchyFromClump(clump)) {
            numPeople++;
            hierarchy->attach();
            for(const int tag : { 0, 1, 2, 3, 4, 5, 21, 22, 23, 24, 31, 32, 33, 34, 41, 42, 43, 51, 52, 53 })
                EXPECT_GE(RpHAnimIDGetIndex(hierarchy, tag), 0) << name << " has no bone " << tag;
            RpAtomic *atomic = GetFirstAtomic(clump);
            const RpSkin *skin = RpSkinGeometryGetSkin(RpAtomicGetGeometry(atomic));
            ASSERT_TRUE(skin) << name;
            ASSERT_EQ(RpSkinGetNumBones(skin), uint32_t(hierarchy->numNodes)) << name;
            for(int i = 0; i < hierarchy->numNodes; i++) { // from the skin to the bone and back
                RwMatrix product;
                rw::Matrix::mult(&product, &RpSkinGetSkinToBoneMatrices(skin)[i],
                                 RwFrameGetLTM(hierarchy->nodeInfo[i].frame));
                EXPECT_NEAR(product.right.x + product.up.y + product.at.z, 3.0f, 1e-3f) << name << " bone " << i;
                EXPECT_NEAR(rw::length(product.pos), 0.0f, 1e-3f) << name << " bone " << i;
            }
        }
        RpClumpDestroy(clump);
    }
    EXPECT_GT(numPeople, 90);
}
