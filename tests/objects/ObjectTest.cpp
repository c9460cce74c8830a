/*
 * Follows map, mission and temporary objects from creation to removal, with the used slots of the
 * object pool as the main measure. Make places an object of model 1000 and then marks it with its
 * creator, the mark by which the deletion calls and the full pool tell objects apart. Other tests
 * cover the data taken from the model, the reaction to blows, and the exchange of dummies for
 * objects as the camera moves.
 */
#include "objects/Object.h"

#include "TestModels.h"
#include "TestVehicles.h"
#include "TestWorld.h"
#include "objects/DummyObject.h"
#include "objects/ObjectData.h"
#include "peds/population/Population.h"
#include "renderer/hud/Radar.h"

#include <memory>

class Objects : public testing::Test {
protected:
    CObject *Make(eObjectCreator creator, const CVector &position = { 0.0f, 0.0f, 0.0f }) {
        CObject *object = new CObject;
        // Creation yields null when the pool is full and nothing in it may give way. The null is
        // passed on because a test expects it as a result.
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
    // Every slot is taken, and the one temporary object is the 301st made, so simply reusing the
    // first slot would not pass.
    for(int i = 0; i < NUM_OBJECTS; i++)
        if(i == 300)
            debris = Make(OBJECT_CREATED_TEMPORARY);
        else
            Make(OBJECT_CREATED_BY_GAME);
    // The newcomer gets the same address as the debris, so comparing pointers cannot tell them
    // apart. The old handle and the registered reference must both stop leading to the slot.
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
    // Of four objects the debris at 5 m goes, while that at exactly 10 m stays, because the radius
    // itself is outside. That leaves 3, then 2 without the mission's object, then 1 without the
    // last debris.
    CObject::DeleteAllTempObjectsInArea({ 0.0f, 0.0f, 0.0f }, 10.0f);
    EXPECT_EQ(count(), 3);
    CObject::DeleteAllMissionObjects();
    EXPECT_EQ(count(), 2);
    CObject::DeleteAllTempObjects();
    EXPECT_EQ(count(), 1);
}

TEST_F(Objects, TakeTheirMarksOffTheRadar) {
    const int handle = CPools::GetObjectRef(Make(OBJECT_CREATED_BY_MISSION));
    const int blip = CRadar::SetEntityBlip(BLIP_OBJECT, handle, 0, BLIP_DISPLAY_BOTH);
    // A reference into the trace array, so the check after the deletion sees the current state of
    // the entry and not a copy.
    const sRadarTrace &mark = CRadar::ms_RadarTrace[CRadar::GetActualBlipArrayIndex(blip)];
    EXPECT_TRUE(mark.m_bInUse);
    CObject::DeleteAllMissionObjects();
    EXPECT_FALSE(mark.m_bInUse);
}

TEST_F(Objects, TakeTheirBodyFromTheirModel) {
    const auto make = [] { return std::make_unique<CObject>(1000, false); };
    const auto plain = make();
    EXPECT_TRUE(plain->bUsesGravity && plain->bIsAtRest);
    EXPECT_EQ(plain->m_fMass, 0.0f);

    // The model's id selects the row. In this one the mass of 99999 goes with an object that is
    // fixed, proof against explosions and free of gravity.
    bin.m_objectDataId = 7;
    CObjectData::ms_aObjectInfo[7] = { 99999.0f, 2.0f, 3.0f, 4.0f, 5.0f, 6.0f, 7.0f, 8, 9, 1 };
    const auto wall = make();
    EXPECT_FALSE(wall->bUsesGravity);
    EXPECT_TRUE(wall->bUnmovable && wall->bExplosionProof);
    EXPECT_EQ(wall->m_fBuoyancy, 5.0f);
    EXPECT_EQ(wall->uprootLimit, 6.0f);
    EXPECT_EQ(wall->specialCollisionResponse, 9);
    // An id equal to the number of rows is not used as an index: the mass stays 0, as for a model
    // without data.
    bin.m_objectDataId = NUMOBJECTINFO; // from bad data
    EXPECT_EQ(make()->m_fMass, 0.0f);
}

// What is left after so many blows of 200.
TEST_F(Objects, BreakInTheirOwnWay) {
    // Effect 21 is listed twice because it works in stages: the first blow only changes its looks,
    // the second breaks it.
    const struct {
        uint8_t effect;
        int blows, debris;
        bool isBroken, looksDamaged;
    } cases[] = { { 1, 2, 0, false, true },   { 2, 2, 0, false, false },  { 3, 2, 50, false, true },
                  { 20, 1, 0, true, false },  { 21, 1, 0, false, true },  { 21, 2, 0, true, true },
                  { 50, 1, 25, true, false }, { 60, 2, 45, true, false }, { 91, 1, 19, true, false } };
    for(const auto &expected : cases) {
        CObject *object = Make(OBJECT_CREATED_BY_GAME);
        object->m_fMass = object->m_fTurnMass = 50.0f;
        object->collisionDamageEffect = expected.effect;
        object->collisionDamageMultiplier = 2.0f;
        // Cleared for each case, and before the harmless blow, so that debris thrown by that one
        // would be counted too.
        EffectCalls.Clear();
        object->ObjectDamage(75.0f); // exactly at the limit
        EXPECT_TRUE(object->bRespondsToCollision && !object->bRenderDamaged);
        for(int i = 0; i < expected.blows; i++)
            object->ObjectDamage(200.0f);
        // A broken object is not deleted here; it stays in its slot, invisible and without
        // collision response.
        EXPECT_EQ(object->bRespondsToCollision, !expected.isBroken) << int(expected.effect);
        EXPECT_EQ(object->bIsVisible, !expected.isBroken) << int(expected.effect);
        EXPECT_EQ(object->bRenderDamaged, expected.looksDamaged) << int(expected.effect);
        EXPECT_EQ(EffectCalls.Count("CParticle::AddParticle"), expected.debris) << int(expected.effect);
    }
}

TEST_F(Objects, DummiesBecomeObjectsNearThePlayer) {
    bin.m_objectDataId = 7;
    CObjectData::ms_aObjectInfo[7] = { 50.0f, 50.0f, 0.99f, 0.1f, 1.0f, 0.0f, 1.0f, 0, 0, 0 };
    CTestModel carModel(1001, MakeCar());
    const auto count = [] { return CPools::ms_pObjectPool->GetNoOfUsedSpaces(); };
    // Seen from the origin, the dummies at 5 m and 30 m are near enough to become objects, and the
    // one at 200 m is not.
    for(const float x : { 5.0f, 30.0f, 200.0f }) {
        CDummyObject *dummy = city.Place(new CDummyObject, 1000, { x, 0.0f, 0.0f });
        dummy->m_area = AREA_EVERYWHERE;
    }
    CAutomobile *car = city.Place(new CTestCar(VEHICLE_CREATED_PARKED), 1001, { 30.2f, 0.0f, 0.0f }); // in its place
    const auto manage = [&](const CVector &player) {
        TheCamera.SetPosition(player);
        // At 0.02 s a frame, 0.64 s make 32 calls, enough for the manager to get through all its
        // slices.
        world.Run(0.64f, CPopulation::ManageObjects); // each slice once
    };
    manage({ 0.0f, 0.0f, 0.0f });
    EXPECT_EQ(count(), 1);
    EXPECT_FALSE(CPools::ms_pObjectPool->GetSlot(0)->bIsAtRest); // settles first
    CWorld::Remove(car);
    delete car;
    manage({ 0.0f, 0.0f, 0.0f });
    EXPECT_EQ(count(), 2);

    CPools::ms_pObjectPool->GetSlot(0)->SetPosition({ 8.0f, 3.0f, 0.0f }); // kicked away
    // From x = 150 both objects are over 100 m away and turn back into dummies, while the dummy at
    // x = 200 is 50 m away and becomes an object. Hence one object and two dummies.
    manage({ 150.0f, 0.0f, 0.0f });
    EXPECT_EQ(count(), 1);
    EXPECT_EQ(CPools::ms_pDummyPool->GetNoOfUsedSpaces(), 2);
    manage({ 0.0f, 0.0f, 0.0f });
    EXPECT_EQ(count(), 2);
    for(int i = 0; i < 3; i++) {
        const CObject *object = CPools::ms_pObjectPool->GetSlot(i);
        EXPECT_TRUE(!object || object->GetPosition().y == 0.0f); // back where the map has it
    }
}
