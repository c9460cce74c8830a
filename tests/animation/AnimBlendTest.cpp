#include "AnimatedPeople.h"
#include "Reports.h"
#include "animation/AnimBlendAssocGroup.h"
#include "animation/AnimBlendHierarchy.h"

#include <gtest/gtest.h>

static const float HALF_SQRT2 = 0.70710678f;

// A bone that turns by 90 degrees about z and moves by 3 m along y, in a second each, `numKeys` keys in all.
static void FillSequence(CAnimBlendSequence &sequence, int numKeys, float keyTime = 1.0f) {
    sequence.SetNumFrames(numKeys, true, false);
    for(int i = 0; i < numKeys; i++) {
        KeyFrameTrans *key = static_cast<KeyFrameTrans *>(sequence.GetKeyFrame(i));
        key->rotation = i % 2 ? CQuaternion(0, 0, HALF_SQRT2, HALF_SQRT2) : CQuaternion(0, 0, 0, 1);
        key->deltaTime = i * keyTime;
        key->translation = CVector(0, 3.0f * i, 0);
    }
}

struct PlayedBone {
    CAnimBlendHierarchy animation;
    CAnimBlendAssociation association;
    CAnimBlendNode node;
    CVector translation;
    CQuaternion rotation;

    PlayedBone(int numKeys, float keyTime, uint16_t flags) {
        animation.sequences = new CAnimBlendSequence[1];
        animation.numSequences = 1;
        FillSequence(animation.sequences[0], numKeys, keyTime);
        animation.CalcTotalTime();
        association.hierarchy = &animation;
        association.flags = flags | ASSOC_RUNNING;
        node.association = &association;
        node.sequence = animation.sequences;
        node.FindKeyFrame(0.0f);
    }
    bool Step(float seconds) {
        association.timeStep = seconds;
        return node.Update(translation, rotation, 1.0f);
    }
};

TEST(AnimBlendNode, MovesBetweenKeys) {
    PlayedBone bone(3, 1.0f, 0);
    EXPECT_FALSE(bone.Step(0.5f));
    EXPECT_NEAR(bone.rotation.z, 0.382683f, 1e-5f);
    EXPECT_NEAR(bone.rotation.w, 0.923880f, 1e-5f);
    EXPECT_FLOAT_EQ(bone.translation.y, 1.5f);
    EXPECT_FALSE(bone.Step(5.0f)); // it stays where it ends
    EXPECT_FALSE(bone.Step(1.0f));
    EXPECT_FLOAT_EQ(bone.translation.y, 6.0f);
    EXPECT_NEAR(bone.rotation.w, 1.0f, 1e-5f);

    PlayedBone loop(3, 1.0f, ASSOC_REPEAT);
    EXPECT_FALSE(loop.Step(1.75f));
    EXPECT_TRUE(loop.Step(0.5f));
    EXPECT_FLOAT_EQ(loop.translation.y, 0.75f);
    loop.node.FindKeyFrame(4.5f);
    EXPECT_FALSE(loop.Step(0.0f));
    EXPECT_FLOAT_EQ(loop.translation.y, 1.5f);
}

// One key, or several at one moment: nothing to wait for.
TEST(AnimBlendNode, HoldsKeysWithoutTime) {
    for(const int numKeys : { 1, 3 })
        for(const uint16_t flags : { uint16_t(0), uint16_t(ASSOC_REPEAT) }) {
            PlayedBone bone(numKeys, 0.0f, flags);
            bone.node.FindKeyFrame(2.0f);
            bone.Step(0.1f);
            EXPECT_FLOAT_EQ(bone.translation.y, 3.0f * (numKeys - 1));
            bone.Step(100.0f);
            EXPECT_FLOAT_EQ(bone.translation.y, 3.0f * (numKeys - 1));
        }
}

TEST(AnimBlendSequence, PacksItsKeys) {
    CAnimBlendSequence sequence;
    FillSequence(sequence, 2, 0.5f);
    static_cast<KeyFrameTrans *>(sequence.GetKeyFrame(1))->translation = CVector(1.5f, -2.0f, 0);
    sequence.RemoveUncompressedData();
    ASSERT_EQ(sequence.keyFrames, nullptr);
    const KeyFrameTransCompressed *keys = static_cast<KeyFrameTransCompressed *>(sequence.keyFramesCompressed);
    EXPECT_TRUE(keys[0].rotation[3] == 4096 && keys[1].deltaTime == 30);
    EXPECT_TRUE(keys[1].translation[0] == 1536 && keys[1].translation[1] == -2048);
    EXPECT_FLOAT_EQ(sequence.GetTranslation(1).x, 1.5f); // played as it is
    sequence.Uncompress();
    ASSERT_EQ(sequence.keyFramesCompressed, nullptr);
    EXPECT_FLOAT_EQ(sequence.GetRotation(0).w, 1.0f);
    EXPECT_FLOAT_EQ(sequence.GetDeltaTime(1), 0.5f);
}

TEST(AnimBlendSequence, TurnsTheShorterWay) {
    CAnimBlendSequence sequence;
    FillSequence(sequence, 3);
    sequence.GetKeyFrame(1)->rotation.Scale(-1.0f);
    sequence.RemoveQuaternionFlips();
    EXPECT_FLOAT_EQ(sequence.GetRotation(1).w, HALF_SQRT2);
    EXPECT_FLOAT_EQ(sequence.GetRotation(2).w, 1.0f);
}

TEST(AnimManager, KeepsTheLastAnimationsUncompressed) {
    CAnimManager::Initialise();
    std::vector<CAnimBlendHierarchy> animations(26);
    for(CAnimBlendHierarchy &animation : animations) {
        animation.sequences = new CAnimBlendSequence[1];
        animation.numSequences = 1;
        FillSequence(animation.sequences[0], 2);
        animation.CalcTotalTime();
        animation.RemoveUncompressedData();
        CAnimManager::UncompressAnimation(&animation);
        CAnimManager::UncompressAnimation(&animations[0]);
    }
    for(int i = 0; i < 26; i++) {
        EXPECT_EQ(animations[i].compressed, i == 1) << i;
        EXPECT_EQ(animations[i].sequences[0].keyFrames == nullptr, i == 1) << i;
        EXPECT_FLOAT_EQ(animations[i].sequences[0].GetDeltaTime(1), 1.0f) << i;
    }
    for(CAnimBlendHierarchy &animation : animations)
        animation.Shutdown();
}

TEST(AnimAssocGroup, NamesMayDifferInDigits) {
    const struct {
        const char *a, *b;
        bool match;
    } cases[] = { { "CSguard1", "csGUARD7", true },
                  { "CSguard", "CSguard12", true },
                  { "CSguard1x", "CSguardxx", false },
                  { "CSguarda", "CSguardb", false },
                  { "", "anything", true } };
    for(const auto &c : cases)
        EXPECT_EQ(strcmpIgnoringDigits(c.a, c.b), c.match) << c.a << " " << c.b;
}

// ---------------------------------------------------------------- people

TEST(AnimManager, KnowsEveryAnimationOfTheTables) {
    const AnimatedPeople people;
    for(int group = 0; group < NUM_ANIMGROUPS; group++)
        for(int i = 0; i < ms_aAnimAssocDefinitions[group].numAnims; i++) {
            const AnimAssocDesc &desc = ms_aAnimAssocDefinitions[group].animDescs[i];
            const CAnimBlendAssociation *association =
                CAnimManager::GetAnimAssociation(AssocGroupId(group), AnimationId(desc.animId));
            ASSERT_TRUE(association) << ms_aAnimAssocDefinitions[group].name << " " << desc.animId;
            EXPECT_EQ(association->flags, desc.flags);
            EXPECT_TRUE(association->nodes[0].sequence || association->IsPartial());
        }
    EXPECT_EQ(CAnimManager::GetAnimAssociation(ANIMGROUP_OLDMAN, ANIM_WALK_START), nullptr); // has four only
    EXPECT_EQ(CAnimManager::GetAnimAssociation(ANIMGROUP_MAN, AnimationId(-1)), nullptr);
    AnimatedPerson person;
    EXPECT_EQ(CAnimManager::AddAnimation(person.clump, ANIMGROUP_OLDMAN, ANIM_WALK_START), nullptr);
    EXPECT_EQ(CAnimManager::BlendAnimation(person.clump, ANIMGROUP_OLDMAN, ANIM_WALK_START, 4.0f), nullptr);
    EXPECT_EQ(person.CountAnimations(), 0);
}

TEST(AnimatedClump, WalksAsFarAtEveryFrameRate) {
    const AnimatedPeople people;
    for(const AnimationId anim : { ANIM_WALK, ANIM_RUN }) {
        const float length = CAnimManager::GetAnimAssociation(ANIMGROUP_PLAYER, anim)->hierarchy->totalLength;
        float ways[3];
        for(int i = 0; i < 3; i++) {
            const int frameRate = i == 0 ? 20 : i == 1 ? 30 : 60;
            AnimatedPerson person;
            CAnimManager::AddAnimation(person.clump, ANIMGROUP_PLAYER, anim);
            for(int frame = 0; frame < 10 * frameRate; frame++)
                person.Update(1.0f / frameRate, frame % 7 < 4); // now and then nobody looks
            ways[i] = person.way.y;
            EXPECT_NEAR(person.way.x, 0.0f, 0.001f);
        }
        EXPECT_NEAR(ways[0], ways[2], 0.01f) << length;
        EXPECT_NEAR(ways[1], ways[2], 0.01f);
        EXPECT_NEAR(ways[2], anim == ANIM_WALK ? 18.0f : 55.0f, 2.0f); // metres in ten seconds
    }
}

// Animations of people say which bone they move; a person of rigid parts has frames of the same names instead.
TEST(AnimatedClump, MovesRigidPartsByTheirNames) {
    const AnimatedPeople people;
    AnimatedPerson person;
    RpClumpForAllAtomics(person.clump, AtomicRemoveAnimFromSkinCB, nullptr);
    while(RpAtomic *skinned = GetFirstAtomic(person.clump)) {
        RpClumpRemoveAtomic(person.clump, skinned);
        RpAtomicDestroy(skinned);
    }
    RpAnimBlendClumpInit(person.clump);
    CAnimBlendAssociation walk;
    walk.Init(person.clump, CAnimManager::GetAnimAssociation(ANIMGROUP_PLAYER, ANIM_WALK)->hierarchy);
    for(const char *name : { "Root", "Head", "L Thigh", "R Hand" }) {
        const AnimBlendFrameData *frame = RpAnimBlendClumpFindFrame(person.clump, name);
        ASSERT_TRUE(frame) << name;
        const CAnimBlendNode &node = walk.nodes[frame - RpAnimBlendClumpGetData(person.clump)->frames];
        ASSERT_TRUE(node.sequence) << name;
        EXPECT_STREQ(node.sequence->name, name);
    }
}

// Whoever comes into view stands as if one had looked all the time.
TEST(AnimatedClump, CatchesUpWhenItComesIntoView) {
    const AnimatedPeople people;
    AnimatedPerson seen, hidden;
    for(AnimatedPerson *person : { &seen, &hidden }) {
        CAnimManager::AddAnimation(person->clump, ANIMGROUP_MAN, ANIM_WALK);
        CAnimManager::BlendAnimation(person->clump, ANIMGROUP_MAN, ANIM_PHONE_TALK, 4.0f);
        for(int frame = 0; frame < 100; frame++)
            person->Update(0.033f, person == &seen || frame < 20 || frame == 99);
    }
    for(int i = 0; i < seen.GetNumBones(); i++) {
        const rw::HAnimInterpFrame &a = seen.GetBone(i), &b = hidden.GetBone(i);
        EXPECT_NEAR(std::fabs(rw::dot(a.q, b.q)), 1.0f, 1e-4f) << i;
        EXPECT_NEAR(a.t.z, b.t.z, 1e-4f) << i;
    }
    EXPECT_NEAR(seen.way.y, hidden.way.y, 0.001f);
}

TEST(AnimatedClump, MovementsFadeIntoEachOther) {
    const AnimatedPeople people;
    AnimatedPerson person;
    CAnimBlendAssociation *walk = CAnimManager::BlendAnimation(person.clump, ANIMGROUP_MAN, ANIM_WALK, 4.0f);
    EXPECT_EQ(walk->blendAmount, 1.0f); // nothing to fade out
    for(int i = 0; i < 10; i++)
        person.Update(0.033f);
    CAnimBlendAssociation *run = CAnimManager::BlendAnimation(person.clump, ANIMGROUP_MAN, ANIM_RUN, 4.0f);
    CAnimBlendAssociation *phone = CAnimManager::BlendAnimation(person.clump, ANIMGROUP_MAN, ANIM_PHONE_TALK, 4.0f);
    EXPECT_TRUE(run->blendAmount == 0.0f && phone->blendAmount == 0.0f && walk->blendDelta == -4.0f);
    for(int i = 0; i < 5; i++) {
        person.Update(0.033f);
        EXPECT_NEAR(run->currentTime / run->hierarchy->totalLength, walk->currentTime / walk->hierarchy->totalLength,
                    0.001f); // in step
        EXPECT_NEAR(run->blendAmount + walk->blendAmount, 1.0f, 0.001f);
    }
    EXPECT_EQ(CAnimManager::BlendAnimation(person.clump, ANIMGROUP_MAN, ANIM_RUN, 8.0f), run); // only faster
    CAnimBlendAssociation *second;
    EXPECT_EQ(RpAnimBlendClumpGetMainAssociation(person.clump, &second), run);
    EXPECT_EQ(second, walk);
    EXPECT_EQ(RpAnimBlendClumpGetMainPartialAssociation(person.clump), phone);
    for(int i = 0; i < 20; i++)
        person.Update(0.033f);
    EXPECT_TRUE(person.CountAnimations() == 2 && run->blendAmount == 1.0f);
}

TEST(AnimatedClump, CallsBackOnce) {
    const AnimatedPeople people;
    AnimatedPerson person;
    static int numCalls;
    numCalls = 0;
    const auto count = [](CAnimBlendAssociation *, void *) { numCalls++; };
    CAnimManager::AddAnimation(person.clump, ANIMGROUP_MAN, ANIM_IDLE_STANCE);
    CAnimBlendAssociation *jump = CAnimManager::AddAnimation(person.clump, ANIMGROUP_MAN, ANIM_JUMP_LAUNCH);
    jump->SetFinishCallback(count, nullptr);
    for(int i = 0; i < 100; i++)
        person.Update(0.05f);
    EXPECT_TRUE(numCalls == 1 && person.CountAnimations() == 1);

    // Told when it is faded out early, and may start again at once.
    jump = CAnimManager::AddAnimation(person.clump, ANIMGROUP_MAN, ANIM_JUMP_LAUNCH);
    jump->SetFinishCallback(
        [](CAnimBlendAssociation *, void *clump) {
            numCalls++;
            CAnimManager::BlendAnimation(static_cast<RpClump *>(clump), ANIMGROUP_MAN, ANIM_JUMP_LAUNCH, 1000.0f);
        },
        person.clump);
    jump->blendDelta = -1000.0f;
    jump->flags |= ASSOC_DELETE_FADED_OUT;
    person.Update(0.05f);
    EXPECT_EQ(numCalls, 2);
    EXPECT_TRUE(RpAnimBlendClumpGetAssociation(person.clump, ANIM_JUMP_LAUNCH));
}

// Callbacks run inside of the walk over the clump's animations.
TEST(AnimatedClump, SurvivesCallbacksThatDelete) {
    const AnimatedPeople people;
    for(const bool whenFaded : { false, true }) {
        AnimatedPerson person;
        const AnimationId anims[] = { ANIM_IDLE_STANCE, ANIM_PHONE_IN, ANIM_HIT_L, ANIM_HIT_R };
        for(const AnimationId anim : anims) {
            CAnimBlendAssociation *association = CAnimManager::AddAnimation(person.clump, ANIMGROUP_MAN, anim);
            association->SetFinishCallback(
                [](CAnimBlendAssociation *, void *clump) {
                    RpAnimBlendClumpRemoveAllAssociations(static_cast<RpClump *>(clump));
                },
                person.clump);
            if(whenFaded && anim == ANIM_HIT_L) {
                association->flags |= ASSOC_DELETE_FADED_OUT;
                association->blendDelta = -1000.0f;
            }
        }
        for(int i = 0; i < 100; i++)
            person.Update(0.05f);
        EXPECT_EQ(person.CountAnimations(), 0);
    }
}

// An animation file goes while somebody still plays it, and comes back.
TEST(AnimManager, BlocksComeAndGo) {
    const AnimatedPeople people;
    AnimatedPerson person;
    const int block = CAnimManager::GetAnimationBlockIndex("riot");
    const int first = CAnimManager::ms_aAnimBlocks[block].animIndex;
    CAnimManager::AddAnimation(person.clump, ANIMGROUP_MAN, ANIM_IDLE_STANCE);
    ASSERT_TRUE(CAnimManager::AddAnimation(person.clump, ANIMGROUP_RIOT, ANIM_RIOT_ANGRY));
    person.Update(0.05f);
    CAnimManager::RemoveAnimBlock(block);
    EXPECT_EQ(CAnimManager::GetAnimAssociation(ANIMGROUP_RIOT, ANIM_RIOT_ANGRY), nullptr);
    person.Update(0.05f);
    people.LoadFile(DemoArchive(".ifp")["riot.ifp"],
                    [](RwStream *stream) { CAnimManager::LoadAnimFile(stream, true, nullptr); });
    CAnimManager::CreateAnimAssocGroups();
    EXPECT_TRUE(CAnimManager::GetAnimAssociation(ANIMGROUP_RIOT, ANIM_RIOT_ANGRY));
    EXPECT_EQ(CAnimManager::ms_aAnimBlocks[block].animIndex, first);
    person.Update(0.05f);
}

TEST(AnimManager, RefusesDamagedFiles) {
    TestEngine engine;
    CAnimManager::Initialise();
    const auto load = [](std::vector<uint8_t> file) {
        bool isSound = false;
        AnimatedPeople::LoadFile(
            file, [&](RwStream *stream) { isSound = CAnimManager::LoadAnimFile(stream, true, nullptr); });
        return isSound;
    };
    std::vector<uint8_t> whole = DemoArchive(".ifp")["medic.ifp"];
    uint32_t size; // the archive fills up its last sector
    memcpy(&size, &whole[4], 4);
    whole.resize(size + 8);
    EXPECT_TRUE(load(whole));
    for(size_t length = 0; length < whole.size(); length += 1 + length / 16)
        EXPECT_FALSE(load({ whole.begin(), whole.begin() + static_cast<ptrdiff_t>(length) })) << length;
    for(size_t at = 0; at + 4 <= whole.size() && at < 400; at += 4) { // counts and sizes
        std::vector<uint8_t> damaged = whole;
        memset(&damaged[at], 0x7F, 4);
        load(damaged);
        CAnimManager::Initialise();
    }
    TakeReports();
    EXPECT_TRUE(load(whole));

    // One bone that cannot be moved does not keep the others from it.
    const char KEYS[] = "KR00";
    const auto keys = std::search(whole.begin(), whole.end(), KEYS, KEYS + 4) - whole.begin();
    ASSERT_LT(keys + 12, static_cast<ptrdiff_t>(whole.size()));
    std::vector<uint8_t> oneIsNoNumber = whole, oneIsUnknown = whole;
    memset(&oneIsNoNumber[static_cast<size_t>(keys) + 8], 0xFF, 4);
    oneIsUnknown[static_cast<size_t>(keys) + 1] = 'X';
    for(const std::vector<uint8_t> &file : { oneIsNoNumber, oneIsUnknown })
        EXPECT_TRUE(load(file));
}
