#include "entities/Entity.h"

#include "TestEngine.h"
#include "TestModels.h"
#include "TestWorld.h"
#include "core/files/SaveBuffer.h"
#include "core/world/Zones.h"
#include "entities/Building.h"
#include "modelinfo/ModelIndices.h"
#include "objects/DummyObject.h"
#include "objects/Object.h"
#include "renderer/light/PointLights.h"
#include "renderer/light/Shadows.h"
#include "renderer/sky/Weather.h"

#include <cstring>

TEST(Placeable, AreasTakeTheirCornersInAnyOrder) {
    CPlaceable thing;
    thing.SetPosition({ 1.0f, 2.0f, 3.0f });
    EXPECT_TRUE(thing.IsWithinArea(0.0f, 0.0f, 1.0f, 2.0f));
    EXPECT_TRUE(thing.IsWithinArea(1.0f, 2.0f, 0.0f, 0.0f));
    EXPECT_FALSE(thing.IsWithinArea(0.0f, 0.0f, 0.9f, 2.0f));
    EXPECT_TRUE(thing.IsWithinArea(5.0f, 0.0f, 4.0f, 0.0f, 5.0f, 3.0f));
    EXPECT_FALSE(thing.IsWithinArea(5.0f, 0.0f, 4.0f, 0.0f, 5.0f, 3.1f));
}

// Scripts and saved games know the flags by their places.
TEST(Entity, FlagsHaveTheirPlaces) {
    CTestWorld world;
    CEntity entity;
    EXPECT_EQ(entity.m_flags, 0x00040020u);
    EXPECT_EQ(entity.m_flags2, 0u);

#define FLAG(bit, name)                                                                                                \
    {                                                                                                                  \
        bit, #name, [](CEntity &e) { e.name = true; }                                                                  \
    }
    const struct {
        int bit; // of the second word from 32 on
        const char *name;
        void (*set)(CEntity &entity);
    } flags[] = { FLAG(8, bRespondsToCollision),  FLAG(10, bIsAtRest),        FLAG(14, bIsInSafePosition),
                  FLAG(16, bProcessControlAgain), FLAG(18, bIsVisible),       FLAG(20, bIsScorched),
                  FLAG(21, bHasRadarBlip),        FLAG(22, bIsBigBuilding),   FLAG(24, bRenderDamaged),
                  FLAG(29, bOnlyDamagedByPlayer), FLAG(31, bRemoveFromWorld), FLAG(32 + 2, bLivesInWater),
                  FLAG(32 + 3, bIsSubway),        FLAG(32 + 8, bScriptFlag),  FLAG(32 + 10, bOffscreen),
                  FLAG(32 + 11, bTreatAsStatic),  FLAG(32 + 13, bUnderwater), FLAG(32 + 15, bKeptFlag15) };
#undef FLAG
    for(const auto &flag : flags) {
        entity.m_flags = 0;
        entity.m_flags2 = 0;
        flag.set(entity);
        EXPECT_EQ(entity.m_flags | static_cast<uint64_t>(entity.m_flags2) << 32, 1ull << flag.bit) << flag.name;
    }
}

TEST(Entity, SavedFlagsLeaveTheKindAlone) {
    CTestWorld world;
    uint8_t block[8];
    CEntity saved;
    saved.m_flags = 0xFFFFFFFF;
    saved.m_flags2 = 0xFFFF;
    CSaveWriter writer(block, sizeof(block));
    saved.SaveEntityFlags(writer);

    CBuilding building;
    CSaveReader reader(block, sizeof(block));
    building.LoadEntityFlags(reader);
    EXPECT_TRUE(building.IsBuilding());
    EXPECT_EQ(building.m_flags, 0xFFBFFFF9);
    EXPECT_EQ(building.m_flags2, 0x6FFF);
}

TEST(Entity, BigBuildingsAreSeenFromAfar) {
    CTestWorld world;
    CTestCity city;
    CTheZones::Init();
    char name[] = "west";
    CTheZones::CreateZone(name, ZONE_MAP, -100, -100, -100, 100, 100, 100, LEVEL_1);
    CTestModel tower(1000, { 9.0f, 9.0f, 50.0f });
    const struct {
        float distance;
        bool isStreamed;
        int level;
    } cases[] = { { 2000.0f, true, 1 }, { 2001.0f, false, 1 }, { 2500.0f, false, 1 }, { 2501.0f, false, 0 } };
    for(const auto &c : cases) {
        tower.m_lodDistances[0] = c.distance;
        CBuilding building;
        building.SetModelIndexNoCreate(1000);
        building.SetupBigBuilding();
        EXPECT_TRUE(building.bIsBigBuilding && !building.bRespondsToCollision);
        EXPECT_EQ(building.bStreamBigBuilding, c.isStreamed) << c.distance;
        EXPECT_EQ(building.m_level, c.level) << c.distance;
    }
}

// ---------------------------------------------------------------- the engine object

// A loaded model of one atomic.
class CDrawnModel : public CTestModel {
public:
    explicit CDrawnModel(int id) : CTestModel(id, { 1.0f, 1.0f, 5.0f }) {
        RpGeometry *geometry = RpGeometryCreate(3, 1, 0);
        m_atomic = RpAtomicCreate();
        RpAtomicSetGeometry(m_atomic, geometry, 0);
        RpGeometryDestroy(geometry);
    }
    ~CDrawnModel() override { RpAtomicDestroy(m_atomic); }
    RwObject *CreateInstance() override {
        RpAtomic *atomic = RpAtomicClone(m_atomic);
        RpAtomicSetFrame(atomic, RwFrameCreate());
        return atomic;
    }

private:
    RpAtomic *m_atomic;
};

class EntityModel : public testing::Test {
protected:
    static RwMatrix *DrawnAt(const CEntity *entity) {
        return RwFrameGetMatrix(RpAtomicGetFrame(static_cast<RpAtomic *>(entity->m_rwObject)));
    }
    TestEngine engine;
    CTestWorld world;
    CTestCity city;
    CDrawnModel model{ 1000 };
};

TEST_F(EntityModel, LivesAsLongAsTheEntity) {
    const int before = gBuildings;
    CBuilding *building = new CBuilding;
    building->SetPosition({ 1.0f, 2.0f, 3.0f });
    building->SetModelIndex(1000);
    EXPECT_EQ(model.m_refCount, 1);
    EXPECT_EQ(gBuildings, before + 1);
    EXPECT_EQ(DrawnAt(building)->pos.z, 3.0f);
    rw::recorder::takeLog();
    building->Render();
    EXPECT_NE(rw::recorder::takeLog(), "");

    building->SetModelIndexNoCreate(1000);
    delete building;
    EXPECT_EQ(model.m_refCount, 0);
    EXPECT_EQ(gBuildings, before);
}

TEST_F(EntityModel, GoesFromObjectToDummyAndBack) {
    CObject *object = new CObject(1000, true);
    RwObject *drawn = object->m_rwObject;
    object->SetPosition({ 1.0f, 2.0f, 3.0f });
    object->GetMatrix().UpdateRW();

    CDummyObject *dummy = new CDummyObject(object);
    delete object;
    EXPECT_EQ(dummy->m_rwObject, drawn);
    EXPECT_EQ(dummy->GetPosition(), CVector(1.0f, 2.0f, 3.0f));
    EXPECT_EQ(model.m_refCount, 1);

    object = new CObject(dummy);
    delete dummy;
    EXPECT_EQ(object->m_rwObject, drawn);
    EXPECT_EQ(object->originalPlacement.pos, CVector(1.0f, 2.0f, 3.0f));
    EXPECT_EQ(object->creatorKind, OBJECT_CREATED_BY_GAME);
    EXPECT_EQ(model.m_refCount, 1);
    delete object;
    EXPECT_EQ(model.m_refCount, 0);
}

TEST_F(EntityModel, TreesSwayInTheWind) {
    MI_TREE2 = 1000;
    CBuilding *tree = city.Place(new CBuilding, 1000, { 50.0f, 0.0f, 0.0f });
    tree->CreateRwObject();
    TheCamera.SetPosition({ 20.0f, 0.0f, 40.0f });
    CObject::fDistToNearestTree = 999.0f;

    // How far the tree leans at most, in two full turns of its sway.
    const auto lean = [&](float wind) {
        CWeather::Wind = wind;
        float most = 0.0f;
        world.Run(8.2f, [&] {
            tree->PreRender();
            most = std::max(most, std::abs(DrawnAt(tree)->at.x));
        });
        return most;
    };
    EXPECT_NEAR(lean(0.19f), 0.005f, 0.0001f);
    EXPECT_NEAR(lean(0.2f), 0.008f, 0.0001f);
    EXPECT_NEAR(lean(1.0f), 0.03f, 0.001f);
    EXPECT_EQ(tree->GetUp().x, 0.0f); // only its picture
    EXPECT_EQ(CObject::fDistToNearestTree, 30.0f);

    CObject *thing = city.Place(new CObject, 1000, { 30.0f, 0.0f, 0.0f }); // then the camera looks past it
    thing->CreateRwObject();
    CWeather::Wind = 1.0f;
    thing->PreRender();
    EXPECT_GT(std::abs(DrawnAt(thing)->at.x), 0.01f);
    EXPECT_EQ(CObject::fDistToNearestTree, 10.0f);

    MI_TREE2 = MODEL_NONE;
    MI_VEG_PALM01 = 1000;
    EXPECT_NEAR(lean(1.0f), 0.1f, 0.001f);

    CWeather::Wind = 0.0f;
    CWindModifiers::RegisterOne(tree->GetPosition() + CVector(-10.0f, 0.0f, 15.0f), 1); // a helicopter beside it
    tree->PreRender();
    EXPECT_GT(DrawnAt(tree)->at.x, 0.1f);
    CWindModifiers::Number = 0;

    CTimer::m_CodePause = true;
    const RwMatrix still = *DrawnAt(tree);
    tree->PreRender();
    EXPECT_EQ(memcmp(&still, DrawnAt(tree), sizeof(still)), 0);
    CTimer::m_CodePause = false;
    MI_VEG_PALM01 = MODEL_NONE;
}

TEST_F(EntityModel, RocketsLightTheirWayAndBallsShadeTheGround) {
    CTestModel rocket(MODEL_ROCKET, { 0.1f, 0.5f, 0.1f }), ball(1001, { 0.4f, 0.4f, 0.4f });
    MI_BEACHBALL = 1001;
    CPointLights::InitPerFrame();
    city.Place(new CObject, MODEL_ROCKET, { 1.0f, 0.0f, 0.0f })->PreRender();
    EXPECT_EQ(CPointLights::NumLights, 1);

    EffectCalls.Clear();
    city.Place(new CObject, 1001, { 2.0f, 0.0f, 0.0f })->PreRender();
    EXPECT_EQ(EffectCalls.Count("CShadows::StoreShadowToBeRendered", SHADOWTYPE_DARK), 1);
    MI_BEACHBALL = MODEL_NONE;
}
