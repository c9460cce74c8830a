#include "core/pools/References.h"

#include "core/player/PlayerInfo.h"
#include "core/pools/Pools.h"
#include "objects/Object.h"
#include "peds/player/PlayerPed.h"

#include <gtest/gtest.h>

// Entities as far as references see them: a type and a list. Nothing else of them runs here.
class References : public testing::Test {
protected:
    References() {
        CPools::Initialise();
        CReferences::Init();
    }
    ~References() { CPools::ShutDown(); }

    static CEntity *MakeObject() {
        CEntity *entity = static_cast<CObject *>(CPools::ms_pObjectPool->New(sizeof(CObject)));
        entity->m_entityType = ENTITY_TYPE_OBJECT;
        entity->m_pFirstReference = nullptr;
        return entity;
    }
    static int CountFree() {
        int free = 0;
        for(const CReference *ref = CReferences::pEmptyList; ref; ref = ref->next)
            free++;
        return free;
    }
};

TEST_F(References, PointersAreClearedWhenTheEntityGoes) {
    CEntity *entity = MakeObject(), *other = MakeObject();
    CEntity *first = entity, *second = entity, *moved = entity, *given = entity;
    for(CEntity **pointer : { &first, &first, &second, &moved, &given })
        entity->RegisterReference(pointer);
    EXPECT_EQ(CountFree(), NUM_REFERENCES - 4); // twice the same one takes one node

    moved = other;
    entity->CleanUpOldReference(&given);
    entity->ResolveReferences();
    EXPECT_EQ(first, nullptr);
    EXPECT_EQ(second, nullptr);
    EXPECT_EQ(moved, other);
    EXPECT_EQ(given, entity);
    EXPECT_EQ(CountFree(), NUM_REFERENCES);
}

TEST_F(References, FullStoreFirstLooksForPointersThatMovedOn) {
    static CEntity *pointers[NUM_REFERENCES];
    CEntity *entity = MakeObject();
    for(CEntity *&pointer : pointers) {
        pointer = entity;
        entity->RegisterReference(&pointer);
    }
    CEntity *late = entity;
    entity->RegisterReference(&late);
    EXPECT_EQ(CountFree(), 0);

    pointers[400] = nullptr;
    entity->RegisterReference(&late);
    entity->ResolveReferences();
    EXPECT_EQ(late, nullptr);
    EXPECT_EQ(CountFree(), NUM_REFERENCES);
}

TEST_F(References, OnlyThePlayerRecordFindsTheRestoredPlayer) {
    void *memory = CPools::ms_pPedPool->New(sizeof(CPlayerPed));
    CPlayerPed *ped = static_cast<CPlayerPed *>(memory); // not in a vehicle: the pool's memory is zero
    ped->m_entityType = ENTITY_TYPE_PED;
    CPlayerPed *&player = FindPlayerInfo().m_pPed;
    player = ped;
    CEntity *pursuer = ped;
    ped->RegisterReference(&pursuer);

    CReferences::RemoveReferencesToPlayer();
    EXPECT_EQ(player, ped);
    EXPECT_EQ(pursuer, nullptr);
    ped->ResolveReferences();
    EXPECT_EQ(player, nullptr);
}
