#include "DemoArchive.h"
#include "TestEngine.h"
#include "TestModels.h"
#include "animation/AnimManager.h"
#include "collision/ColPoint.h"
#include "core/level/FileLoader.h"
#include "modelinfo/PedModelInfo.h"
#include "peds/kinds/CivilianPed.h"
#include "rw/RwHelper.h"

#include <gtest/gtest.h>

// A woman of the demo city who stretches one arm out to the side.
class PedModel : public testing::Test {
protected:
    static const int ID = 9;
    static inline const CVector PLACE = CVector(10.0f, 20.0f, 5.0f);

    PedModel() {
        CModelInfo::SetModelInfo(ID, &m_info);
        std::vector<uint8_t> file = DemoArchive(".dff")["student_w1.dff"];
        const RwMemoryBlock memory = { file.data(), uint32_t(file.size()) };
        RwStream *stream = RwStreamOpen(rwSTREAMMEMORY, rwSTREAMREAD, &memory);
        EXPECT_TRUE(CFileLoader::LoadClumpFile(stream, ID));
        RwStreamClose(stream, nullptr);

        m_ped = new CCivilianPed(PEDTYPE_CIVFEMALE);
        m_ped->SetModelIndexNoCreate(ID);
        m_ped->SetPosition(PLACE);
        m_ped->CreateRwObject();
        m_ped->GetMatrix().UpdateRW();
        CWorld::Add(m_ped);
        RpHAnimHierarchy *bones = GetAnimHierarchyFromSkinClump(m_ped->GetClump());
        for(int i = 0; i < bones->numNodes; i++)
            bones->matrices[i].pos = PLACE;
        const auto put = [&](ePedNode node, const CVector &where) {
            const int bone = RpHAnimIDGetIndex(bones, ConvertPedNode2BoneTag(node));
            bones->matrices[bone].pos = PLACE + where;
        };
        put(PED_NODE_HEAD, CVector(0, 0, 0.7f));
        put(PED_NODE_UPPERARM_L, CVector(-0.45f, 0, 0.4f));
    }
    ~PedModel() override {
        CWorld::ShutDown();
        CWorld::Initialise();
        m_info.DeleteRwObject();
        CModelInfo::SetModelInfo(ID, nullptr);
    }

    TestEngine m_engine;
    CTestCity m_city;
    CPedModelInfo m_info;
    CPed *m_ped;
};

TEST_F(PedModel, ShotsMeetTheLimbs) {
    const auto pieceAt = [](const CVector &where) {
        CColPoint hit;
        CEntity *entity = nullptr;
        const CVector target = PLACE + where;
        const bool isHit =
            CWorld::ProcessLineOfSight(target + CVector(0, -3, 0), target + CVector(0, 3, 0), hit, entity, PEDS);
        return isHit ? hit.pieceB : -1;
    };
    EXPECT_EQ(pieceAt(CVector(0, 0, 0.75f)), 6);      // head
    EXPECT_EQ(pieceAt(CVector(-0.42f, 0, 0.35f)), 2); // left arm
    EXPECT_EQ(pieceAt(CVector(0.42f, 0, 0.35f)), -1); // the other one hangs down
    EXPECT_EQ(m_info.AnimatePedColModelSkinnedWorld(m_ped->GetClump())->spheres[0].centre.z, 5.75f);
}

TEST_F(PedModel, WeightsAreShares) {
    RpGeometry *geometry = RpAtomicGetGeometry(GetFirstAtomic(m_info.m_clump));
    float *weights = RpSkinGeometryGetSkin(geometry)->weights;
    const float before[8] = { 1.0f, 0.5f, 0.5f, 0.0f, 0.0f, 0.0f, 0.0f, 0.0f };
    std::copy(before, before + 8, weights);
    RpClump *clump = RpClumpClone(m_info.m_clump); // shares the geometry
    m_info.SetClump(clump);
    EXPECT_EQ(weights[0], 0.5f);
    EXPECT_EQ(weights[1], 0.25f);
    EXPECT_EQ(weights[4], 0.0f); // no bone moves this vertex
}

// From afar he has fewer triangles, but the same height, width and bones; and only while he is drawn.
TEST_F(PedModel, FarPeopleAreDrawnCoarser) {
    static const RpGeometry *drawn;
    RpAtomic *atomic = GetFirstAtomic(m_ped->GetClump());
    RpGeometry *whole = RpAtomicGetGeometry(atomic);
    rw::ObjPipeline *pipeline = rw::ObjPipeline::create();
    pipeline->render = [](rw::ObjPipeline *, RpAtomic *drawnAtomic) { drawn = RpAtomicGetGeometry(drawnAtomic); };
    atomic->pipeline = pipeline;

    const auto drawFrom = [&](float distance) {
        RwV3d camera = PLACE + CVector(distance, 0, 0);
        CVisibilityPlugins::ms_pCameraPosn = &camera;
        CVisibilityPlugins::ms_pedMiddleDist = 15.0f * 15.0f;
        CVisibilityPlugins::ms_pedFarDist = 30.0f * 30.0f;
        CVisibilityPlugins::ms_pedLod1Dist = 60.0f * 60.0f;
        drawn = nullptr;
        RpAtomicRender(atomic);
        CVisibilityPlugins::ms_pCameraPosn = nullptr;
        return drawn;
    };
    const auto sizeOf = [](const RpGeometry *geometry) {
        const RwV3d *vertices = RpGeometryGetMorphTarget(geometry, 0)->vertices;
        CVector low(vertices[0]), high(vertices[0]);
        for(int i = 0; i < RpGeometryGetNumVertices(geometry); i++)
            for(int axis = 0; axis < 3; axis++) {
                (&low.x)[axis] = std::min((&low.x)[axis], (&vertices[i].x)[axis]);
                (&high.x)[axis] = std::max((&high.x)[axis], (&vertices[i].x)[axis]);
            }
        return high - low;
    };
    EXPECT_EQ(drawFrom(10.0f), whole);
    EXPECT_EQ(drawFrom(70.0f), nullptr);
    const struct { float distance, share; } rows[] = { { 20.0f, 0.35f }, { 40.0f, 0.1f } };
    for(const auto &row : rows) {
        RpGeometry *coarser = const_cast<RpGeometry *>(drawFrom(row.distance));
        ASSERT_TRUE(coarser && coarser != whole);
        EXPECT_NEAR(float(coarser->numTriangles) / whole->numTriangles, row.share, row.share * 0.2f);
        EXPECT_LT((sizeOf(coarser) - sizeOf(whole)).Magnitude(), 0.08f);
        EXPECT_EQ(RpSkinGetNumBones(RpSkinGeometryGetSkin(coarser)), RpSkinGetNumBones(RpSkinGeometryGetSkin(whole)));
        EXPECT_EQ(RpGeometryGetMaterial(coarser, 0), RpGeometryGetMaterial(whole, 0));
    }
    CVisibilityPlugins::ms_areInVehicle = true; // little of him is seen
    EXPECT_EQ(drawFrom(20.0f), drawFrom(40.0f));
    CVisibilityPlugins::ms_areInVehicle = false;
    EXPECT_EQ(RpAtomicGetGeometry(atomic), whole);
    atomic->pipeline = nullptr;
    pipeline->destroy();
}
