#include "TestModels.h"
#include "TestWorld.h"
#include "objects/DummyObject.h"
#include "objects/Object.h"

#include <cstring>
#include <limits>
#include <vector>

class SavedObjects : public testing::Test {
protected:
    static constexpr int BIN = 1000, UNKNOWN = 1500;

    // An object in which no field has the value that it starts with, or that of another.
    CObject *MakeMissionObject() {
        CObject *object = city.Place(new CObject, BIN, { 10.0f, 20.0f, 30.0f }, 1.0f);
        object->originalPlacement.SetTranslate(40.0f, 50.0f, 60.0f);
        object->creatorKind = OBJECT_CREATED_BY_MISSION;
        object->uprootLimit = 1.5f;
        object->bFullAmbientLighting = true;
        object->bIsPickup = true;
        object->bPickupInShop = true;
        object->bUseVehicleColours = true;
        object->pickupValue = 5000;
        object->juggleCount = 7;
        object->collisionDamageMultiplier = 2.5f;
        object->collisionDamageEffect = 20;
        object->specialCollisionResponse = 4;
        object->endOfLifeTime = 123456;
        object->bExplosionProof = true;
        object->bHasCollided = true;
        object->bScriptFlag = true;
        return object;
    }
    uint32_t Save() {
        uint32_t size = 0;
        CPools::SaveObjectPool(block, &size);
        return size;
    }
    static void Delete(CObject *object) {
        CWorld::Remove(object);
        delete object;
    }
    static int CountObjects() { return CPools::ms_pObjectPool->GetNoOfUsedSpaces(); }

    CTestWorld world;
    CTestCity city;
    CTestModel bin{ BIN, { 0.5f, 0.5f, 0.5f } };
    uint8_t block[4 + 3 * 88] = {};
};

TEST_F(SavedObjects, KeepEveryField) {
    EXPECT_EQ(Save(), 4u); // nothing to keep
    city.Place(new CObject, BIN, { 0, 0, 0 })->creatorKind = OBJECT_CREATED_BY_GAME;
    city.Place(new CObject, BIN, { 0, 0, 0 })->creatorKind = OBJECT_CREATED_TEMPORARY;
    CObject *object = MakeMissionObject();
    const int handle = CPools::GetObjectRef(object);
    EXPECT_EQ(Save(), 92u);
    EXPECT_EQ(CountObjects(), 2); // debris is not worth a save

    Delete(object);
    CPools::LoadObjectPool(block, 92);
    object = CPools::GetObject(handle);
    ASSERT_TRUE(object);
    EXPECT_EQ(object->m_modelIndex, BIN);
    EXPECT_EQ(object->GetPosition(), CVector(10.0f, 20.0f, 30.0f));
    EXPECT_NEAR(object->GetHeading(), 1.0f, 0.01f);
    EXPECT_EQ(object->originalPlacement.pos, CVector(40.0f, 50.0f, 60.0f));
    EXPECT_EQ(object->creatorKind, OBJECT_CREATED_BY_MISSION);
    EXPECT_EQ(object->uprootLimit, 1.5f);
    EXPECT_EQ(object->objectFlags, 0b10010101);
    EXPECT_EQ(object->pickupValue, 5000);
    EXPECT_EQ(object->juggleCount, 7);
    EXPECT_EQ(object->collisionDamageMultiplier, 2.5f);
    EXPECT_EQ(object->collisionDamageEffect, 20);
    EXPECT_EQ(object->specialCollisionResponse, 4);
    EXPECT_EQ(object->endOfLifeTime, 123456u);
    EXPECT_TRUE(object->bExplosionProof && object->bScriptFlag);
    EXPECT_FALSE(object->bHasCollided);
    EXPECT_TRUE(IsObjectPointerValid(object));

    uint8_t again[92];
    uint32_t size;
    object->bHasCollided = true;
    CPools::SaveObjectPool(again, &size);
    EXPECT_EQ(memcmp(again, block, 92), 0);
}

TEST_F(SavedObjects, MapObjectLeavesTheSlot) {
    CObject *object = MakeMissionObject();
    const int handle = CPools::GetObjectRef(object);
    Save();
    Delete(object);
    CObject *furniture = new(handle) CObject(BIN, false);
    furniture->originalPlacement.SetTranslate(-5.0f, 0.0f, 0.0f);
    furniture->SetPosition({ 0.0f, 0.0f, 0.0f }); // was pushed
    CWorld::Add(furniture);

    CPools::LoadObjectPool(block, 92);
    EXPECT_EQ(CPools::GetObject(handle)->creatorKind, OBJECT_CREATED_BY_MISSION);
    ASSERT_EQ(CPools::ms_pDummyPool->GetNoOfUsedSpaces(), 1);
    EXPECT_EQ(CPools::ms_pDummyPool->GetSlot(0)->GetPosition(), CVector(-5.0f, 0.0f, 0.0f));
}

TEST_F(SavedObjects, DamagedRecordsAreLeftOut) {
    CObject *objects[3];
    for(CObject *&object : objects)
        object = MakeMissionObject();
    const int handle = CPools::GetObjectRef(objects[2]);
    Save();
    for(CObject *object : objects)
        Delete(object);
    const std::vector<uint8_t> good(block, block + sizeof(block));

    const float nowhere = std::numeric_limits<float>::quiet_NaN();
    const int32_t freeFlag = 0x80, pastEnd = NUM_OBJECTS << 8, negative = -1, huge = 0x7FFFFFFF;
    const int16_t unknown = UNKNOWN, noModel = -1;
    const struct {
        const char *what;
        int offset; // in the first record
        const void *value;
        int size, left;
    } damages[] = { { "model that is not defined", 0, &unknown, 2, 2 },
                    { "no model", 0, &noModel, 2, 2 },
                    { "handle of a free slot", 2, &freeFlag, 4, 2 },
                    { "slot behind the pool", 2, &pastEnd, 4, 2 },
                    { "slot before the pool", 2, &negative, 4, 2 },
                    { "same slot twice", 2, &handle, 4, 2 },
                    { "no place", 6, &nowhere, 4, 2 },
                    { "too many", -4, &huge, 4, 3 } };
    for(const auto &damage : damages) {
        memcpy(block, good.data(), sizeof(block));
        memcpy(block + 4 + damage.offset, damage.value, damage.size);
        if(damage.left == 3)
            world.ExpectReports(1); // the block ends too early
        CPools::LoadObjectPool(block, sizeof(block));
        EXPECT_EQ(CountObjects(), damage.left) << damage.what;
        CObject::DeleteAllMissionObjects();
    }
    world.ExpectReports(2);
    CPools::LoadObjectPool(block, 4 + 88 + 87);
    EXPECT_EQ(CountObjects(), 1);
}

TEST_F(SavedObjects, SlotCanBeCleared) {
    CObject *object = MakeMissionObject();
    const int handle = CPools::GetObjectRef(object);
    CEntity *pointer = object;
    object->RegisterReference(&pointer);
    CPools::MakeSureSlotInObjectPoolIsEmpty(handle >> 8);
    EXPECT_EQ(pointer, nullptr);
    EXPECT_EQ(CPools::GetObject(handle), nullptr);
    EXPECT_TRUE(CPools::ms_pObjectPool->GetIsFree(handle >> 8));
    ASSERT_EQ(CountObjects(), 1);

    CEntity *moved;
    int16_t count;
    CWorld::FindObjectsInRange({ 10.0f, 20.0f, 30.0f }, 1.0f, false, &count, 1, &moved, OBJECTS);
    ASSERT_EQ(count, 1);
    EXPECT_EQ(static_cast<CObject *>(moved)->pickupValue, 5000);
    EXPECT_EQ(moved->m_pFirstReference, nullptr);
}
