#include "animation/AnimTables.h"
#include <gtest/gtest.h>

// Code reaches an animation as "group's first id + n", so a gap in the ids would play the wrong one.
TEST(AnimTables, IdsOfEachGroupFollowEachOther) {
    for(const AnimAssocDefinition &group : ms_aAnimAssocDefinitions)
        for(int i = 0; i < group.numAnims; i++)
            EXPECT_EQ(group.animDescs[i].animId, group.animDescs[0].animId + i) << group.name;
}
