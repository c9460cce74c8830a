#include "audio/RzAudio.h"

#include "core/debug/CallRecord.h"
#include "core/game/Timer.h"

#include <gtest/gtest.h>

TEST(SilentAudio, NobodyWaitsForIt) {
    EXPECT_EQ(RzAudio.GetMissionAudioLoadingStatus(0), 0);
    RzAudio.PreloadMissionAudio(0, "bust_01");
    EXPECT_EQ(RzAudio.GetMissionAudioLoadingStatus(0), 1);
    RzAudio.PlayLoadedMissionAudio(0);
    EXPECT_FALSE(RzAudio.IsMissionAudioSampleFinished(0)) << "there is time to read the text";
    CTimer::m_snTimeInMilliseconds += 3000;
    EXPECT_TRUE(RzAudio.IsMissionAudioSampleFinished(0));
    RzAudio.ClearMissionAudio(0);
    EXPECT_EQ(RzAudio.GetMissionAudioLoadingStatus(0), 0);
}

TEST(SilentAudio, EntitiesAreDistinctAndBounded) {
    int owner;
    const int first = RzAudio.CreateEntity(AUDIOTYPE_PHYSICAL, &owner);
    for(int i = 1; i < cRzAudio::MAX_ENTITIES; i++)
        EXPECT_EQ(RzAudio.CreateEntity(AUDIOTYPE_PHYSICAL, nullptr), first + i);
    EXPECT_LT(RzAudio.CreateEntity(AUDIOTYPE_PHYSICAL, nullptr), 0);

    RzAudio.SetEntityStatus(NO_AUDIO_ENTITY, true);
    RzAudio.DestroyEntity(NO_AUDIO_ENTITY);
    RzAudio.DestroyEntity(first + 3);
    EXPECT_EQ(RzAudio.CreateEntity(AUDIOTYPE_PHYSICAL, nullptr), first + 3);
    EXPECT_FALSE(RzAudio.GetEntityStatus(first + 3));

    RzAudio.PlayOneShot(first, SOUND_SHOT, 0.5f);
    const CCallEntry *call = AudioCalls.FindLast("cRzAudio::PlayOneShot");
    ASSERT_TRUE(call);
    EXPECT_TRUE(call->number == SOUND_SHOT && call->value == 0.5f && call->subject == &owner);
}
