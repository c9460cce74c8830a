#include "animation/AnimBlendHierarchy.h"
#include "animation/AnimManager.h"
#include "core/debug/Debug.h"
#include "core/files/ByteReader.h"
#include "fakerw/Rw.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

#include <strings.h>

// An animation file, in sections of { u32 id, u32 size }; only the ids of key sections are looked at:
//     file
//     info: u32 number of animations, name of the block
//     for each animation
//         name
//         animation
//         info: u32 number of bones, u32
//         for each bone
//             bone section
//             bone: char name[28], u32 number of keys, 2 * u32, u32 tag (when the section has 44 bytes)
//             keys: see ReadKeys()

const uint32_t MAX_TEXT_SECTION = 256; // of names and counts
const size_t MIN_BONE_SIZE = 16;       // two section headers

static uint32_t SectionId(const char (&text)[5]) {
    uint32_t id;
    memcpy(&id, text, 4);
    return id;
}

// The size of the next section, up to the next whole word.
static uint32_t ReadSection(CByteReader &reader, uint32_t &id) {
    id = reader.Get<uint32_t>();
    const uint32_t size = reader.Get<uint32_t>();
    return size > UINT32_MAX - 3 ? UINT32_MAX : (size + 3) & ~3u;
}

static uint32_t SkipSectionHeader(CByteReader &reader) {
    uint32_t id;
    return ReadSection(reader, id);
}

static CByteReader ReadTextSection(CByteReader &reader) {
    const uint32_t size = SkipSectionHeader(reader);
    if(size > MAX_TEXT_SECTION)
        reader.Fail("%u bytes are too many for names and counts", size);
    return reader.Chunk(size);
}

// "KR00": { float rotation[4], time }, "KRT0": { float rotation[4], translation[3], time },
// "KRTS": { float rotation[4], translation[3], scale[3], time }. Rotations are stored the other way round.
static bool ReadKeys(CByteReader &reader, CAnimBlendSequence &sequence, uint32_t numKeys) {
    uint32_t id;
    const uint32_t size = ReadSection(reader, id);
    const bool isScaled = id == SectionId("KRTS");
    const bool isMoved = isScaled || id == SectionId("KRT0");
    if(!isMoved && id != SectionId("KR00")) {
        kx7_debug("[DBG]: keys of the unknown kind 0x%08x: this bone stays still\n", id);
        reader.Skip(size);
        return !reader.HasFailed();
    }
    const size_t numValues = isScaled ? 11 : isMoved ? 8 : 5;
    if(!reader.Holds(numKeys, numValues * sizeof(float)))
        return reader.Fail("%u keys do not fit (%zu bytes left)", numKeys, reader.BytesLeft());
    sequence.SetNumFrames(static_cast<int>(numKeys), isMoved, false);
    float values[11] = { 0.0f, 0.0f, 0.0f, 1.0f }; // of the last key that has some
    for(uint32_t i = 0; i < numKeys; i++) {
        float stored[11];
        reader.ReadBytes(stored, numValues * sizeof(float));
        if(std::all_of(stored, stored + numValues, [](float value) { return std::isfinite(value); }))
            std::copy(stored, stored + numValues, values);
        else
            kx7_debug("[DBG]: key %u is no number and repeats the one before\n", i);
        KeyFrame *key = sequence.GetKeyFrame(static_cast<int>(i));
        key->rotation = CQuaternion(-values[0], -values[1], -values[2], values[3]);
        key->deltaTime = values[numValues - 1];
        if(isMoved)
            static_cast<KeyFrameTrans *>(key)->translation = CVector(values[4], values[5], values[6]);
    }
    return true;
}

static bool ReadSequence(CByteReader &reader, CAnimBlendSequence &sequence, const char *animName) {
    SkipSectionHeader(reader);
    CByteReader bone = ReadTextSection(reader);
    const bool hasTag = bone.BytesLeft() == 44;
    char name[28];
    bone.ReadText(name, sizeof(name));
    const uint32_t numKeys = bone.Get<uint32_t>();
    if(hasTag) {
        bone.Seek(40);
        sequence.boneTag = static_cast<int16_t>(bone.Get<int32_t>());
    }
    if(bone.HasFailed())
        return reader.Fail("a bone is cut off");
    sequence.SetName(name);
    if(strstr(name, "L Toe"))
        kx7_debug("[DBG]: anim %s has toe keyframes\n", animName);
    return numKeys == 0 || ReadKeys(reader, sequence, numKeys);
}

static bool ReadAnimation(CByteReader &reader, CAnimBlendHierarchy &animation) {
    char name[MAX_ANIM_NAME];
    CByteReader text = ReadTextSection(reader);
    text.ReadText(name, text.BytesLeft());
    animation.Shutdown();
    animation.SetName(name);
    animation.keepCompressed = false;
    SkipSectionHeader(reader);
    const int numSequences = static_cast<int16_t>(ReadTextSection(reader).Get<uint32_t>());
    if(numSequences < 0 || !reader.Holds(numSequences, MIN_BONE_SIZE))
        return reader.Fail("%s has %d bones", name, numSequences);
    animation.sequences = new CAnimBlendSequence[numSequences];
    animation.numSequences = static_cast<int16_t>(numSequences);
    for(int i = 0; i < numSequences; i++)
        if(!ReadSequence(reader, animation.sequences[i], name))
            return false;
    animation.RemoveQuaternionFlips();
    animation.CalcTotalTime();
    return !reader.HasFailed();
}

bool CAnimManager::LoadAnimFile(RwStream *stream, bool, const char (*uncompressedNames)[32]) {
    std::vector<uint8_t> data(stream->bytesLeft());
    RwStreamRead(stream, data.data(), static_cast<uint32_t>(data.size()));
    CByteReader reader(data.data(), data.size(), stream->getName());

    SkipSectionHeader(reader);
    CByteReader info = ReadTextSection(reader);
    const uint32_t count = info.Get<uint32_t>();
    char blockName[sizeof(CAnimBlock::name)];
    info.ReadText(blockName, info.BytesLeft());
    if(info.HasFailed() || reader.HasFailed())
        return reader.Fail("not an animation file");
    const int blockIndex = RegisterAnimBlock(blockName);
    if(blockIndex == -1)
        return false;

    // A block that comes back takes the places that it had.
    CAnimBlock &block = ms_aAnimBlocks[blockIndex];
    const bool isNew = block.numAnims == 0;
    if(isNew)
        block.animIndex = ms_numAnimations;
    const uint32_t numPlaces = isNew ? NUM_ANIMATIONS - block.animIndex : block.numAnims;
    kx7_check(count <= numPlaces, "animIndex < ARRAY_SIZE(ms_aAnimations)", __FILE__, __LINE__, __func__);
    const int numToRead = static_cast<int>(std::min(count, numPlaces));
    if(isNew)
        block.numAnims = numToRead;
    kx7_debug("[DBG]: Loading ANIMS %s\n", blockName);

    for(int i = 0; i < numToRead; i++) {
        CAnimBlendHierarchy &animation = ms_aAnimations[block.animIndex + i];
        ms_numAnimations = std::max(ms_numAnimations, block.animIndex + i + 1);
        if(!ReadAnimation(reader, animation)) {
            for(int k = 0; k <= i; k++)
                ms_aAnimations[block.animIndex + k].Shutdown();
            return false;
        }
        for(int k = 0; uncompressedNames && uncompressedNames[k][0]; k++)
            if(strcasecmp(uncompressedNames[k], animation.name) == 0)
                kx7_debug("[DBG]: Loading %s uncompressed\n", animation.name);
    }
    block.isLoaded = true;
    return true;
}

bool CAnimManager::LoadAnimFile(const char *path) {
    RwStream *stream = RwStreamOpen(rwSTREAMFILENAME, rwSTREAMREAD, path);
    if(!KX7_CHECK(stream))
        return false;
    const bool isSound = LoadAnimFile(stream, false, nullptr);
    RwStreamClose(stream, nullptr);
    return isSound;
}
