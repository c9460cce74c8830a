#include "core/pools/EntryInfoList.h"
#include "core/pools/Pools.h"
#include "core/pools/PtrList.h"

#include "Reports.h"

#include <gtest/gtest.h>

#include <vector>

struct Thing {
    int a, b;
};

static std::vector<Thing *> Fill(CPool<Thing> &pool) {
    std::vector<Thing *> things;
    for(int i = 0; i < pool.GetSize(); i++)
        things.push_back(static_cast<Thing *>(pool.New(sizeof(Thing))));
    return things;
}

TEST(Pool, FreedSlotComesBackWithANewHandle) {
    CPool<Thing> pool(10, sizeof(Thing));
    const std::vector<Thing *> things = Fill(pool);
    EXPECT_EQ(pool.New(sizeof(Thing)), nullptr);
    EXPECT_EQ(pool.GetNoOfRefusals(), 1);

    const int handle = pool.GetHandle(things[5]);
    EXPECT_EQ(handle, 5 << 8 | 1);
    EXPECT_EQ(pool.GetAt(handle), things[5]);
    pool.Delete(things[5]);
    EXPECT_EQ(pool.GetAt(handle), nullptr);
    EXPECT_EQ(pool.New(sizeof(Thing)), things[5]);
    EXPECT_EQ(pool.GetAt(handle), nullptr);
    EXPECT_EQ(pool.GetHandle(things[5]), 5 << 8 | 2);

    for(int unknown : { -1, 10 << 8 | 1, -2000, 3 << 8 | 0x81 })
        EXPECT_EQ(pool.GetAt(unknown), nullptr) << unknown;
}

TEST(Pool, SearchGoesOnBehindTheLastSlotTaken) {
    CPool<Thing> pool(10, sizeof(Thing));
    const std::vector<Thing *> things = Fill(pool);
    for(int i : { 2, 5, 7 })
        pool.Delete(things[i]);
    // The lowest freed slot is where the search stands, so it is the last to be taken again.
    EXPECT_EQ(pool.New(sizeof(Thing)), things[5]);
    EXPECT_EQ(pool.New(sizeof(Thing)), things[7]);
    EXPECT_EQ(pool.New(sizeof(Thing)), things[2]);
}

TEST(Pool, WalksMeetWhatIsInUseAlsoWhileItIsDeleted) {
    CPool<Thing> pool(10, sizeof(Thing));
    const std::vector<Thing *> things = Fill(pool);
    for(int i : { 0, 4, 5, 9 })
        pool.Delete(things[i]);
    std::vector<Thing *> met;
    for(Thing *thing : pool.Backwards())
        met.push_back(thing);
    EXPECT_EQ(met, (std::vector{ things[8], things[7], things[6], things[3], things[2], things[1] }));

    met.clear();
    for(Thing *thing : pool) {
        met.push_back(thing);
        pool.Delete(thing);
        if(thing == things[2])
            pool.Delete(things[3]); // takes the next one with it
    }
    EXPECT_EQ(met, (std::vector{ things[1], things[2], things[6], things[7], things[8] }));
    for(Thing *thing : pool)
        ADD_FAILURE() << thing; // it is empty
}

TEST(Pool, SavedHandleTakesItsOwnSlotOrNone) {
    CPool<Thing> pool(10, sizeof(Thing));
    void *thing = pool.New(sizeof(Thing), 4 << 8 | 77);
    EXPECT_EQ(pool.GetHandle(static_cast<Thing *>(thing)), 4 << 8 | 77);
    for(int bad : { 4 << 8 | 3, 10 << 8, -1, -300, 5 << 8 | 0x80 })
        EXPECT_EQ(pool.New(sizeof(Thing), bad), nullptr) << bad;
}

TEST(Pool, ReportsWhatIsNotItsOwn) {
    CPool<Thing> pool(3, sizeof(Thing));
    Thing *thing = static_cast<Thing *>(pool.New(sizeof(Thing))), stranger;
    pool.Delete(&thing->b);
    pool.Delete(&stranger);
    pool.Delete(nullptr);
    pool.Delete(thing + 1);
    EXPECT_EQ(TakeReports(), 4);
    EXPECT_EQ(pool.GetNoOfUsedSpaces(), 1);
    EXPECT_TRUE(pool.IsInUse(thing));
    EXPECT_FALSE(pool.IsInUse(thing + 1) || pool.IsInUse(&stranger) || pool.IsInUse(nullptr));
}

TEST(Pool, ComesBackFromAside) {
    CPool<Thing> pool(5, sizeof(Thing));
    Thing *kept = new(pool.New(sizeof(Thing))) Thing{ 1, 2 };
    const int handle = pool.GetHandle(kept);
    uint8_t *flags, *bodies;
    pool.CopyAside(flags, bodies);
    pool.Delete(kept);
    for(Thing *thing : Fill(pool))
        *thing = { 9, 9 };
    pool.CopyBack(flags, bodies);
    EXPECT_EQ(pool.GetNoOfUsedSpaces(), 1);
    EXPECT_EQ(pool.GetAt(handle), kept);
    EXPECT_EQ(kept->b, 2);
    EXPECT_EQ(bodies, nullptr);
}

class Lists : public testing::Test {
protected:
    Lists() { CPools::Initialise(); }
    ~Lists() { CPools::ShutDown(); }

    static std::vector<int> Walk(CPtrList &list, void (*visit)(CPtrList &, int *)) {
        std::vector<int> visited;
        CPtrListWalk walk(list);
        while(int *item = walk.Next<int>()) {
            visited.push_back(*item);
            visit(list, item);
        }
        return visited;
    }
    static inline int items[] = { 0, 1, 2, 3, 4 };
};

TEST_F(Lists, WalkSurvivesWhatHappensToTheList) {
    CPtrList list;
    for(int i : { 4, 3, 2, 1, 0 })
        list.InsertItem(&items[i]);

    // Item 0 takes away itself and the next two, and another item comes: its node is one of those just freed.
    const auto removeThree = [](CPtrList &list, int *item) {
        if(*item != 0)
            return;
        for(int i : { 0, 1, 2 })
            list.RemoveItem(&items[i]);
        for(int i : { 0, 1, 2 })
            list.InsertItem(&items[i]);
    };
    EXPECT_EQ(Walk(list, removeThree), (std::vector{ 0, 3, 4 }));

    // A walk inside a walk removes what the outer one waits at.
    const auto emptyFromInside = [](CPtrList &list, int *) {
        Walk(list, [](CPtrList &list, int *item) { list.RemoveItem(item); });
    };
    EXPECT_EQ(Walk(list, emptyFromInside).size(), 1u);
    EXPECT_TRUE(list.IsEmpty());
    EXPECT_EQ(CPools::ms_pPtrNodePool->GetNoOfUsedSpaces(), 0);
}

TEST_F(Lists, EntryKnowsWhereTheEntityIs) {
    CPtrList here, there;
    {
        CEntryInfoList entries;
        int entity = 0, other = 0;
        here.InsertItem(&other);
        EXPECT_TRUE(entries.Enter(here, nullptr, &entity));
        EXPECT_TRUE(entries.Enter(there, nullptr, &entity));
        entries.Move(entries.first->next, there, nullptr);
        EXPECT_EQ(here.first->item, &other);
        EXPECT_EQ(here.first->next, nullptr);
        EXPECT_EQ(there.first->next->item, &entity);
    }
    EXPECT_TRUE(there.IsEmpty());
    EXPECT_EQ(CPools::ms_pEntryInfoNodePool->GetNoOfUsedSpaces(), 0);
}

TEST_F(Lists, FullPoolsKeepTheEntityOutOfBothLists) {
    CPtrList list;
    CEntryInfoList entries;
    for(int i = 0; i < NUM_ENTRY_INFO_NODES; i++)
        EXPECT_TRUE(entries.Enter(list, nullptr, &items[0]));
    EXPECT_FALSE(entries.Enter(list, nullptr, &items[1]));
    EXPECT_EQ(TakeReports(), 1);
    EXPECT_EQ(CPools::ms_pPtrNodePool->GetNoOfUsedSpaces(), NUM_ENTRY_INFO_NODES);

    for(int free = CPools::ms_pPtrNodePool->GetNoOfFreeSpaces(); free > 0; free--)
        list.InsertItem(&items[0]);
    EXPECT_EQ(list.InsertItem(&items[1]), nullptr);
    EXPECT_EQ(TakeReports(), 1);
    EXPECT_EQ(*static_cast<int *>(list.first->item), 0);
}
