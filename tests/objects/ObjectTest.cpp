#include "objects/Object.h"

#include "TestModels.h"
#include "TestWorld.h"
#include "objects/ObjectData.h"

class Objects : public testing::Test {
protected:
    CObject *Make(eObjectCreator creator, const CVector &position = { 0.0f, 0.0f, 0.0f }) {
        CObject *object = new CObject;
        if(!object)
            return nullptr;
        city.Place(object, 1000, position);
        object->creatorKind = creator;
        return object;
    }
    CTestWorld world;
    CTestCity city;
    CTestModel bin{ 1000, { 0.5f, 0.5f, 0.5f } };
};

TEST_F(Objects, DebrisGivesWayWhenThePoolIsFull) {
    CObject *debris = nullptr;
    for(int i = 0; i < NUM_OBJECTS; i++)
        if(i == 300)
            debris = Make(OBJECT_CREATED_TEMPORARY);
        else
            Make(OBJECT_CREATED_BY_GAME);
    const int handle = CPools::GetObjectRef(debris);
    CEntity *pointer = debris;
    debris->RegisterReference(&pointer);

    EXPECT_EQ(Make(OBJECT_CREATED_BY_MISSION), debris); // in its slot
    EXPECT_EQ(pointer, nullptr);
    EXPECT_EQ(CPools::GetObject(handle), nullptr);
    EXPECT_EQ(Make(OBJECT_CREATED_BY_MISSION), nullptr); // nothing else may go
}

TEST_F(Objects, MissionsAndDebrisAreClearedApart) {
    Make(OBJECT_CREATED_BY_GAME);
    Make(OBJECT_CREATED_BY_MISSION);
    Make(OBJECT_CREATED_TEMPORARY, { 5.0f, 0.0f, 0.0f });
    Make(OBJECT_CREATED_TEMPORARY, { 10.0f, 0.0f, 0.0f });
    const auto count = [] { return CPools::ms_pObjectPool->GetNoOfUsedSpaces(); };
    CObject::DeleteAllTempObjectsInArea({ 0.0f, 0.0f, 0.0f }, 10.0f);
    EXPECT_EQ(count(), 3);
    CObject::DeleteAllMissionObjects();
    EXPECT_EQ(count(), 2);
    CObject::DeleteAllTempObjects();
    EXPECT_EQ(count(), 1);
}

TEST_F(Objects, TakeTheirBodyFromTheirModel) {
    CObject plain(1000, false);
    EXPECT_TRUE(plain.bUsesGravity && plain.bIsAtRest);
    EXPECT_EQ(plain.m_fMass, 0.0f);

    bin.m_objectDataId = 7;
    CObjectData::ms_aObjectInfo[7] = { 99999.0f, 2.0f, 3.0f, 4.0f, 5.0f, 6.0f, 7.0f, 8, 9, 1 };
    CObject wall(1000, false);
    EXPECT_FALSE(wall.bUsesGravity);
    EXPECT_TRUE(wall.bUnmovable && wall.bExplosionProof);
    EXPECT_EQ(wall.m_fBuoyancy, 5.0f);
    EXPECT_EQ(wall.uprootLimit, 6.0f);
    EXPECT_EQ(wall.specialCollisionResponse, 9);
    bin.m_objectDataId = NUMOBJECTINFO; // from bad data
    CObject lost(1000, false);
    EXPECT_EQ(lost.m_fMass, 0.0f);
}
