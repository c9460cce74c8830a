/*
 * Drives particle emitters through CParticle::Update and checks when they emit, wait, end and come
 * back from a saved game. Emitters come from a fixed stock and return to a free list, so the
 * length of that list tells how many are in use. The camera starts at the origin, which makes an
 * emitter's coordinates its distance from the viewer. EffectCalls records the particles asked for,
 * and the tests read number, size and position from it.
 */
#include "objects/ParticleObject.h"

#include "TestModels.h"
#include "TestWorld.h"
#include "audio/RzAudio.h"
#include "entities/Building.h"
#include "modelinfo/2dEffect.h"

#include <vector>

class Emitters : public testing::Test {
protected:
    Emitters() {
        CParticle::Initialise();
        TheCamera.SetPosition({ 0.0f, 0.0f, 0.0f });
    }
    // Walks the free list to its end; the emitters in use are NUM_PARTICLE_OBJECTS less this
    // count.
    static int CountFree() {
        int count = 0;
        for(const CParticleObject *emitter = CParticleObject::pUnusedListHead; emitter; emitter = emitter->nextEmitter)
            count++;
        return count;
    }
    void Frame() { world.Run(0.02f, CParticle::Update); }

    CTestWorld world;
};

TEST_F(Emitters, ThereAreSeventy) {
    CParticleObject *one = nullptr;
    // The assignment inside the check leaves the last emitter of the stock in one, which is then
    // the only one given back.
    for(int i = 0; i < NUM_PARTICLE_OBJECTS; i++)
        EXPECT_TRUE(one = CParticleObject::AddObject(0, { 1.0f, 0.0f, 0.0f }, { .removable = false }));
    EXPECT_EQ(CParticleObject::AddObject(0, { 1.0f, 0.0f, 0.0f }, { .removable = false }), nullptr);
    one->RemoveObject();
    one->RemoveObject(); // twice does no harm
    // A second removal must not enter the emitter in the free list again. The count stays 1, and
    // the next AddObject gets that very emitter.
    EXPECT_EQ(CountFree(), 1);
    EXPECT_EQ(CParticleObject::AddObject(0, { 1.0f, 0.0f, 0.0f }, { .removable = false }), one);
}

TEST_F(Emitters, FarOnesWaitOrGo) {
    // Both stand 150 m from the camera and differ only in removable: this one is kept in the far
    // state, the other goes back to the free list in the first frame.
    const CParticleObject *fountain = CParticleObject::AddObject(13, { 150.0f, 0.0f, 0.0f }, { .removable = false });
    CParticleObject::AddObject(13, { 150.0f, 0.0f, 0.0f });
    Frame();
    EXPECT_EQ(CountFree(), NUM_PARTICLE_OBJECTS - 1);
    EXPECT_EQ(fountain->state, PARTICLE_OBJECT_FAR);
    EXPECT_EQ(EffectCalls.Count("CParticle::AddParticle"), 0);
    // The distance is now 50 m. The emitter is given 33 frames to change its state, and is not
    // expected to do so in the very next one.
    TheCamera.SetPosition({ 100.0f, 0.0f, 0.0f });
    for(int i = 0; i < 33; i++)
        Frame();
    EXPECT_EQ(fountain->state, PARTICLE_OBJECT_CLOSE);
    EXPECT_GT(EffectCalls.Count("CParticle::AddParticle"), 0);
}

TEST_F(Emitters, EmitAsOftenAsTheyShall) {
    // With skipFrames 4 one frame in four emits, 500 of 2,000. A positive chance n leaves out
    // about one in n, so 8 gives 7/8 = 0.875; a negative one emits about one in n, so -4 gives
    // 0.25. Chance is random, hence the wider bounds in those rows.
    const struct {
        int8_t chance;
        uint8_t skipFrames;
        float low, high; // share of 2,000 frames
    } cases[] = { { 0, 1, 0.999f, 1.001f },
                  { 0, 4, 0.249f, 0.251f },
                  { 2, 1, 0.45f, 0.55f },
                  { 8, 1, 0.85f, 0.9f },
                  { -4, 1, 0.21f, 0.29f } };
    CTimer::ms_fixedStepMs = 1000.0 / 30.0;
    for(const auto &expected : cases) {
        CParticleObject *emitter = CParticleObject::AddObject(
            PARTICLE_STEAM, { 1, 0, 0 }, { .direction = { 0, 0, 1 }, .size = 1.0f, .removable = false },
            { .skipFrames = expected.skipFrames, .chance = expected.chance });
        EffectCalls.Clear();
        for(int i = 0; i < 2000; i++)
            Frame();
        const float share = static_cast<float>(EffectCalls.GetTotal()) / 2000.0f;
        EXPECT_GE(share, expected.low) << int(expected.chance);
        EXPECT_LE(share, expected.high) << int(expected.chance);
        // Given back before the next case, or its particles would be counted there as well.
        emitter->RemoveObject();
    }
}

TEST_F(Emitters, HydrantRunsDryAndFallsSilent) {
    CParticleObject *hydrant = CParticleObject::AddObject(POBJECT_FIRE_HYDRANT, { 20.0f, 0.0f, 0.0f });
    const int sound = CAudioHydrant::Get(0)->audioEntity;
    EXPECT_EQ(CAudioHydrant::Get(0)->emitter, hydrant);
    EXPECT_TRUE(RzAudio.GetEntityStatus(sound));
    // The hydrant lasts about 5 s: it still runs after 4.9 s and is free after 5.1 s. Its sound
    // slot must let go of the emitter too, since the emitter can be handed out again.
    world.Run(4.9f, CParticle::Update);
    EXPECT_EQ(hydrant->state, PARTICLE_OBJECT_CLOSE);
    world.Run(0.2f, CParticle::Update);
    EXPECT_EQ(hydrant->state, PARTICLE_OBJECT_FREE);
    EXPECT_EQ(CAudioHydrant::Get(0)->emitter, nullptr);
}

TEST_F(Emitters, SurviveASavedGame) {
    const CRGBA red(200, 10, 20, 255);
    CParticleObject::AddObject(16, { 1, 2, 3 },
                               { .direction = { 0.1f, 0.2f, 0.3f }, .size = 4.0f, .lifeTime = 5000, .colour = red });
    CParticleObject::AddObject(PARTICLE_FLAME, { 4, 5, 6 },
                               { .direction = { 0, 0, 0.5f }, .size = 2.0f, .removable = false },
                               { .cycles = 3, .skipFrames = 4, .chance = -5 });
    CParticleObject::AddObject(0, { 7, 8, 9 }, { .removable = false });
    // Filled with 0xAA, so that bytes the save skips, or writes beyond its reported size, show up.
    std::vector<uint8_t> block(1000, 0xAA);
    uint32_t size = 0;
    CParticleObject::SaveParticle(block.data(), &size);
    EXPECT_EQ(size, 532u);
    EXPECT_EQ(block[size - 1], 0); // nothing of what lay in the buffer before
    EXPECT_EQ(block[size], 0xAA);

    // Four bytes less than the 532 written: a block that is too short is refused.
    EXPECT_FALSE(CParticleObject::LoadParticle(block.data(), 528));
    EXPECT_TRUE(CParticleObject::LoadParticle(block.data(), size));
    // Three emitters were alive before loading and three are in use after it, so the saved ones
    // replace the live ones and do not add to them.
    EXPECT_EQ(CountFree(), NUM_PARTICLE_OBJECTS - 3);
    // After loading, the close list runs in the order in which the emitters were first added: the
    // coloured one at its head, the flame next.
    const CParticleObject *flame = CParticleObject::pCloseListHead->nextEmitter;
    EXPECT_EQ(flame->GetPosition(), CVector(4, 5, 6));
    EXPECT_EQ(flame->particleType, PARTICLE_FLAME);
    EXPECT_TRUE(flame->effectCycles == 3 && flame->skipFrames == 4 && flame->creationChance == -5);
    const CParticleObject *smoke = CParticleObject::pCloseListHead;
    EXPECT_EQ(smoke->colour, red);
    EXPECT_EQ(smoke->direction, CVector(0.1f, 0.2f, 0.3f));
    EXPECT_TRUE(smoke->expiryTime == 5000 && smoke->objectType == 16 && smoke->size == 4.0f && smoke->removable);

    // What is thrown nowhere is not thrown at all.
    CParticleObject::pCloseListHead->direction.z = NAN;
    CParticleObject::pCloseListHead->nextEmitter->size = 1.0e30f;
    CParticleObject::SaveParticle(block.data(), &size);
    // Bad values cost only the emitters that hold them. Loading still succeeds, and of the three
    // one is left.
    EXPECT_TRUE(CParticleObject::LoadParticle(block.data(), size));
    EXPECT_EQ(CountFree(), NUM_PARTICLE_OBJECTS - 1);
}

TEST_F(Emitters, StandAtTheVentsOfTheMap) {
    CTestCity city;
    CTestModel vent(1000, { 1.0f, 1.0f, 1.0f });
    C2dEffect *effect = CModelInfo::ms_2dEffectStore.Alloc();
    *effect = {};
    effect->type = EFFECT_PARTICLE;
    // Relative to the building: with buildings at y = 0 the emitters stand at y = 1.
    effect->pos = { 0.0f, 1.0f, 0.0f };
    effect->particle = { PARTICLE_STEAM, { 0.0f, 0.0f, 0.1f }, 0.5f };
    vent.Add2dEffect(effect);
    city.Place(new CBuilding, 1000, { 10.0f, 0.0f, 5.0f });
    city.Place(new CBuilding, 1000, { 20.0f, 0.0f, 5.0f });
    // Makes one emitter for each placed building whose model carries the effect, here two from a
    // single effect.
    CWorld::AddParticles();
    EXPECT_EQ(CountFree(), NUM_PARTICLE_OBJECTS - 2);
    EXPECT_EQ(CParticleObject::pCloseListHead->GetPosition().y, 1.0f);
    EXPECT_EQ(CParticleObject::pCloseListHead->particleType, PARTICLE_STEAM);
    world.Run(0.5f, CParticle::Update);
    EXPECT_GT(EffectCalls.Count("CParticle::AddParticle", PARTICLE_STEAM), 2);
}

// Around who fell into the water. As large as its number says, one crown hid the whole picture.
TEST_F(Emitters, RingInTheWaterIsOfSmallCrowns) {
    CParticleObject::AddObject(POBJECT_RAIN_SPLASHES, { 2.0f, 0.0f, 0.0f }, { .size = 4.5f, .lifeTime = 1500 });
    world.Run(0.1f, CParticle::Update);
    const CCallEntry *crown = EffectCalls.FindLast("CParticle::AddParticle");
    ASSERT_TRUE(crown);
    // The emitter's size of 4.5 must not be passed on as the size of a single crown.
    EXPECT_LT(crown->value, 0.3f); // m
    EXPECT_EQ(crown->position.z, 0.0f);
}
