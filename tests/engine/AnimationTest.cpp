#include "EngineFixture.h"
#include "SampleModel.h"

using namespace rw;

class AnimationTest : public EngineFixture {
protected:
    // Each node turns about z by 90 degrees a second and moves along x by its number + 1.
    static Animation *makeTurns(int32 numNodes, int32 numKeys) {
        const V3d z = { 0, 0, 1 };
        Animation *animation = Animation::create(AnimInterpolatorInfo::find(1), numNodes * numKeys, 0, numKeys - 1);
        HAnimKeyFrame *frames = static_cast<HAnimKeyFrame *>(animation->keyframes);
        for(int32 i = 0; i < animation->numFrames; i++) {
            const int32 key = i / numNodes, node = i % numNodes;
            frames[i].prev = key > 0 ? &frames[i - numNodes] : nullptr;
            frames[i].time = key;
            frames[i].q.rotate(&z, key * 3.14159265f / 2, COMBINE_REPLACE);
            frames[i].t = { float32(key * (node + 1)), 0, 0 };
        }
        return animation;
    }
    static HAnimInterpFrame *frameOf(HAnimHierarchy *hierarchy, int32 node) {
        return reinterpret_cast<HAnimInterpFrame *>(hierarchy->interpolator->getInterpFrame(node));
    }
    static Bytes bytesOf(Animation *animation, bool (Animation::*write)(Stream *)) {
        Bytes bytes(10000);
        StreamMemory stream;
        stream.open(bytes.data(), 0, bytes.size());
        (animation->*write)(&stream);
        bytes.resize(stream.tell());
        return bytes;
    }
};

TEST_F(AnimationTest, PlaybackWalksFromKeyToKeyAndStartsAgain) {
    Animation *turns = makeTurns(2, 3);
    EXPECT_EQ(turns->getNumNodes(), 2);
    HAnimHierarchy *bones = HAnimHierarchy::create(2, nullptr, nullptr, 0, 36);
    AnimInterpolator *player = bones->interpolator;
    ASSERT_TRUE(player->setCurrentAnim(turns));
    player->addTime(0.5f);
    EXPECT_FLOAT_EQ(frameOf(bones, 1)->t.x, 1.0f);
    EXPECT_NEAR(std::acos(frameOf(bones, 0)->q.w) * 2, 3.14159265f / 4, 1e-5f) << "half-way to 90 degrees is 45";
    player->addTime(0.0f);
    player->addTime(-1.0f);
    EXPECT_FLOAT_EQ(player->currentTime, 0.5f);
    player->addTime(1.0f);
    for(int32 node = 0; node < 2; node++) {
        EXPECT_EQ(frameOf(bones, node)->keyFrame1->time, 1.0f);
        EXPECT_EQ(frameOf(bones, node)->keyFrame2->time, 2.0f);
        EXPECT_FLOAT_EQ(frameOf(bones, node)->t.x, 1.5f * (node + 1));
    }
    player->addTime(1.0f);
    EXPECT_EQ(player->currentTime, 0.0f) << "the time beyond the end is dropped";
    EXPECT_EQ(frameOf(bones, 1)->t.x, 0.0f);
    bones->destroy();
    turns->destroy();
}

TEST_F(AnimationTest, UnfitAnimationsAreRefused) {
    Animation *turns = makeTurns(2, 3);
    HAnimHierarchy *moreBones = HAnimHierarchy::create(4, nullptr, nullptr, 0, 36);
    EXPECT_FALSE(moreBones->interpolator->setCurrentAnim(turns)) << "4 bones need 8 keyframes";
    moreBones->interpolator->addTime(1.0f);
    moreBones->destroy();
    HAnimHierarchy *smallFrames = HAnimHierarchy::create(2, nullptr, nullptr, 0, 20);
    EXPECT_FALSE(smallFrames->interpolator->setCurrentAnim(turns));
    smallFrames->updateMatrices();
    smallFrames->destroy();
    turns->destroy();
}

TEST_F(AnimationTest, KeysAtTheSameTimeGiveAPose) {
    Animation *still = makeTurns(1, 2);
    still->getAnimFrame(1)->time = 0.0f;
    HAnimHierarchy *bone = HAnimHierarchy::create(1, nullptr, nullptr, 0, 36);
    ASSERT_TRUE(bone->interpolator->setCurrentAnim(still));
    EXPECT_EQ(frameOf(bone, 0)->t.x, 0.0f);
    EXPECT_FLOAT_EQ(frameOf(bone, 0)->q.w, 1.0f);
    bone->destroy();
    still->destroy();
}

TEST_F(AnimationTest, PushAndPopDescribeTheTree) {
    const int32 flags[] = { 2, 2, 1, 1, 1 }, ids[] = { 5, 6, 7, 8, 9 };
    HAnimHierarchy *bones = HAnimHierarchy::create(5, flags, ids, 0, 36);
    for(int32 i = 0; i < 5; i++)
        frameOf(bones, i)->t = { float32(std::pow(10, i)), 0, 0 };
    Frame *parent = Frame::create(), *frame = Frame::create();
    parent->addChild(frame);
    const V3d half = { 0.5f, 0, 0 };
    parent->translate(&half, COMBINE_REPLACE);
    bones->parentFrame = frame;
    bones->updateMatrices();
    // 1 is a child of 0, 2 of 1, 3 of 0, and 4 hangs beside 0.
    const float32 expected[] = { 1.5f, 11.5f, 111.5f, 1001.5f, 10000.5f };
    for(int32 i = 0; i < 5; i++)
        EXPECT_FLOAT_EQ(bones->matrices[i].pos.x, expected[i]) << i;
    bones->flags |= HAnimHierarchy::LOCALSPACEMATRICES;
    bones->updateMatrices();
    EXPECT_FLOAT_EQ(bones->matrices[0].pos.x, 1.0f);
    EXPECT_EQ(bones->getIndex(8), 3);
    bones->destroy();
    parent->destroyHierarchy();

    const int32 tooManyPops[] = { 1, 1, 1 };
    EXPECT_FALSE(HAnimHierarchy::create(3, tooManyPops, nullptr, 0, 36));
    std::vector<int32> tooDeep(64, HAnimHierarchy::PUSH);
    EXPECT_FALSE(HAnimHierarchy::create(tooDeep.size(), tooDeep.data(), nullptr, 0, 36));
}

TEST_F(AnimationTest, BonesFindTheirFrames) {
    Clump *clump = makeSampleClump();
    HAnimHierarchy *bones = HAnimHierarchy::find(clump->getFrame());
    ASSERT_TRUE(bones);
    bones->attach();
    for(int32 i = 0; i < 3; i++) {
        ASSERT_TRUE(bones->nodeInfo[i].frame);
        EXPECT_EQ(HAnimData::get(bones->nodeInfo[i].frame)->id, 10 + i);
        EXPECT_EQ(bones->getIndex(bones->nodeInfo[i].frame), i);
    }
    clump->destroy();
}

TEST_F(AnimationTest, FilesKeepEveryKey) {
    Animation *turns = makeTurns(2, 4);
    const Bytes bytes = bytesOf(turns, &Animation::streamWrite);
    EXPECT_EQ(bytes.size(), 12u + 20 + 8 * 36);
    int32 storedPrev;
    memcpy(&storedPrev, &bytes[12 + 20 + 5 * 36 + 32], 4);
    EXPECT_EQ(storedPrev, 108) << "the keyframe before number 5 is number 3";
    Animation *read = readBack<Animation>(bytes, ID_ANIMANIMATION);
    ASSERT_TRUE(read);
    EXPECT_EQ(bytesOf(read, &Animation::streamWrite), bytes);
    read->destroy();

    Bytes legacy = bytesOf(turns, &Animation::streamWriteLegacy);
    EXPECT_EQ(legacy.size(), 12u + 8 * 36);
    StreamMemory stream;
    read = Animation::streamReadLegacy(stream.open(legacy.data(), legacy.size()));
    ASSERT_TRUE(read);
    EXPECT_EQ(bytesOf(read, &Animation::streamWrite), bytes);
    read->destroy();
    turns->destroy();
}

TEST_F(AnimationTest, DamagedFilesNeverDoHarm) {
    Animation *turns = makeTurns(2, 3);
    const Bytes good = bytesOf(turns, &Animation::streamWrite), legacy = bytesOf(turns, &Animation::streamWriteLegacy);
    turns->destroy();
    HAnimHierarchy *bones = HAnimHierarchy::create(2, nullptr, nullptr, 0, 36);
    const auto play = [bones](Animation *animation) {
        if(!animation)
            return;
        if(bones->interpolator->setCurrentAnim(animation))
            for(int32 i = 0; i < 10; i++)
                bones->interpolator->addTime(0.3f);
        bones->updateMatrices();
        bones->interpolator->currentAnim = nullptr;
        animation->destroy();
    };
    for(size_t length = 0; length < good.size(); length += 3)
        EXPECT_FALSE(readBack<Animation>(Bytes(good.begin(), good.begin() + length), ID_ANIMANIMATION)) << length;
    for(size_t offset = 0; offset + 4 <= good.size(); offset += 4)
        for(const uint32 value : { 0u, 1u, 36u, 216u, 0x7FFFFFFFu, 0x80000000u, 0xFFFFFFFFu }) {
            Bytes bytes = good;
            memcpy(&bytes[offset], &value, 4);
            play(readBack<Animation>(bytes, ID_ANIMANIMATION));
            if(offset + 4 > legacy.size())
                continue;
            bytes = legacy;
            memcpy(&bytes[offset], &value, 4);
            StreamMemory stream;
            play(Animation::streamReadLegacy(stream.open(bytes.data(), bytes.size())));
        }
    bones->destroy();
}

// ---------------------------------------------------------------- skins

TEST_F(AnimationTest, SkinChunksHaveTheSizesOfTheirAge) {
    Geometry *geometry = Geometry::create(10, 0, 0);
    Skin *skin = static_cast<Skin *>(RW_MUST_ALLOC(sizeof(Skin), 0));
    skin->init(3, 3, 10);
    *pluginData<Skin *>(geometry, skinGlobals.geometryOffset) = skin;
    for(int32 i = 0; i < 10; i++)
        skin->weights[i * 4] = 1.0f;
    skin->indices[0] = 2;
    skin->indices[9] = 1; // its weight is 0
    skin->findNumWeights(10);
    skin->findUsedBones(10);
    EXPECT_EQ(skin->numWeights, 1);
    EXPECT_EQ(skin->numUsedBones, 2);
    EXPECT_EQ(skin->usedBones[1], 2);
    skin->weights[21] = 0.5f;
    skin->findNumWeights(10);
    EXPECT_EQ(skin->numWeights, 2);

    const uint32 current = version;
    EXPECT_EQ(Geometry::s_plglist.streamGetSize(geometry), 12u + 4 + 200 + 192 + 2 + 12);
    version = 0x33002;
    EXPECT_EQ(Geometry::s_plglist.streamGetSize(geometry), 12u + 408);
    version = current;
    geometry->destroy();
}

// The oldest skins come with the atomic and bring the bones.
TEST_F(AnimationTest, OldestSkinsGiveTheirBonesToTheFirstChild) {
    const auto makeChunk = [](int32 numVertices, uint8 bone) {
        Bytes bytes(1000);
        StreamMemory s;
        s.open(bytes.data(), 0, bytes.size());
        const int32 size = 8 + numVertices * 20 + 2 * 76;
        writeChunkHeader(&s, ID_EXTENSION, 12 + size);
        writeChunkHeader(&s, ID_SKIN, size);
        s.writeI32(2);
        s.writeI32(numVertices);
        for(int32 i = 0; i < numVertices * 4; i++)
            s.writeU8(bone);
        for(int32 i = 0; i < numVertices * 4; i++)
            s.writeF32(i % 4 == 0);
        for(int32 i = 0; i < 2; i++) {
            s.writeI32(20 + i);
            s.writeI32(i);
            s.writeI32(i == 0 ? 0 : 0xFF01);
            s.write32(&identMat, sizeof(Matrix));
        }
        bytes.resize(s.tell());
        return bytes;
    };
    Frame *frame = Frame::create(), *child = Frame::create();
    frame->addChild(child);
    Geometry *geometry = Geometry::create(3, 0, 0);
    Atomic *atomic = Atomic::create();
    atomic->setFrame(frame);
    atomic->setGeometry(geometry, 0);
    const auto read = [atomic](Bytes bytes) {
        StreamMemory s;
        return Atomic::s_plglist.streamRead(s.open(bytes.data(), bytes.size()), atomic);
    };
    EXPECT_FALSE(read(makeChunk(4, 1))) << "the geometry has 3 vertices";
    EXPECT_FALSE(read(makeChunk(3, 2))) << "there are 2 bones";
    ASSERT_TRUE(read(makeChunk(3, 1)));
    const Skin *skin = Skin::get(geometry);
    EXPECT_EQ(skin->legacy, 1);
    EXPECT_EQ(skin->numUsedBones, 1);
    EXPECT_EQ(atomic->pipeline, skinGlobals.pipelines[platform]);
    const HAnimHierarchy *bones = HAnimHierarchy::get(child);
    ASSERT_TRUE(bones);
    EXPECT_EQ(bones->nodeInfo[1].id, 21);
    EXPECT_EQ(bones->nodeInfo[1].flags, 1);
    atomic->destroy();
    geometry->destroy();
    frame->destroyHierarchy();
}

// ---------------------------------------------------------------- material effects

TEST_F(AnimationTest, EffectsHaveTheirSlots) {
    Material *material = Material::create();
    EXPECT_EQ(MatFX::getEffects(material), uint32(MatFX::NOTHING));
    MatFX::setEffects(material, MatFX::BUMPENVMAP);
    MatFX *matfx = MatFX::get(material);
    EXPECT_EQ(matfx->getEffectIndex(MatFX::ENVMAP), 1);
    EXPECT_EQ(matfx->getEffectIndex(MatFX::DUAL), -1);
    matfx->setEnvCoefficient(0.5f);
    matfx->setDualSrcBlend(3); // has none: nothing happens
    EXPECT_EQ(matfx->getDualSrcBlend(), 0);
    MatFX::setEffects(material, MatFX::BUMPENVMAP);
    EXPECT_EQ(matfx->getEnvCoefficient(), 0.5f) << "the same type keeps the data";
    Material *copy = material->clone();
    MatFX::setEffects(material, MatFX::ENVMAP);
    EXPECT_EQ(matfx->getEnvCoefficient(), 0.0f);
    EXPECT_EQ(MatFX::get(copy)->getEnvCoefficient(), 0.5f);
    material->destroy();
    copy->destroy();
}

TEST_F(AnimationTest, AnEffectThatAFileBringsTwiceHoldsItsTextureOnce) {
    Texture *texture = Texture::create(nullptr);
    strcpy(texture->name, "bumps");
    TexDictionary::getCurrent()->add(texture);
    Material *material = Material::create();
    MatFX::setEffects(material, MatFX::BUMPMAP);
    MatFX *matfx = MatFX::get(material);
    matfx->setBumpTexture(texture);
    matfx->slots[1] = matfx->slots[0];
    texture->addRef(); // for the copy
    Bytes bytes(1000);
    StreamMemory stream;
    Material::s_plglist.streamWrite(stream.open(bytes.data(), 0, bytes.size()), material);
    material->destroy();
    ASSERT_EQ(texture->refCount, 1);

    material = Material::create();
    EXPECT_TRUE(Material::s_plglist.streamRead(stream.open(bytes.data(), bytes.size()), material));
    EXPECT_EQ(texture->refCount, 2);
    material->destroy();
}
