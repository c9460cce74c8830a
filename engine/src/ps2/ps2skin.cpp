// Skins travel beside the vertices: a word for each weight, with the bone's number in its lowest bits.

#include "ps2/ps2geometry.h"

#include <array>
#include <cstring>
#include <numeric>

namespace rw {
namespace ps2 {

// Packs skin weights and bone numbers into packets, prepares and finishes a skin when packets
// become arrays again, and moves skins to and from native files. makeSkinPipeline ties the
// callbacks together: skinPreCB has to run before genericUninstanceCB, which stores weights into
// the room made there, and skinPostCB after the last mesh. In files, getSizeNativeSkin has to
// count just what writeNativeSkin puts out, and readNativeSkin expects the same order. The writer
// chooses between two layouts by version, the reader by the count of used bones.
static void instanceSkinData(const Geometry *geometry, const Mesh *mesh, const Skin *skin, uint8 *out) {
    for(uint32 i = 0; i < mesh->numIndices; i++)
        for(int32 j = 0; j < 4; j++, out += 4) {
            const int32 place = mesh->indices[i] * 4 + j;
            uint32 word;
            memcpy(&word, &skin->weights[place], sizeof(word));
            // The lowest ten bits of the weight give way to the bone's number plus one, shifted by
            // two. A weight of 0.5 for bone 5 is 0x3F000000 and becomes 0x3F000018, since 6 << 2
            // is 0x18. Bone 0 and weights of zero leave the field at zero.
            word &= ~0x3FFu;
            if(skin->weights[place] != 0.0f && skin->indices[place] != 0)
                word |= (skin->indices[place] + 1) << 2;
            memcpy(out, &word, sizeof(word));
        }
}

// Place of attribWeights in the list that makeSkinPipeline sets; both have to change together.
static const int32 WEIGHTS_SLOT = 4;

static void skinInstanceCB(MatPipeline *, Geometry *geometry, Mesh *mesh, AttributeData &data) {
    const Skin *skin = Skin::get(geometry);
    if(skin && skin->weights)
        instanceSkinData(geometry, mesh, skin, data[WEIGHTS_SLOT]);
}

// Native skins come without weights. Here they get room for those of every index.
static void skinPreCB(MatPipeline *, Geometry *geometry) {
    Skin *skin = Skin::get(geometry);
    if(!skin)
        return;
    // Keeps the old pointers while init sets up the same object again. The matrices have to be
    // copied before the old blocks are freed.
    const Skin old = *skin;
    skin->init(old.numBones, old.numBones, geometry->meshHeader->totalIndices);
    if(old.numBones > 0)
        memcpy(skin->inverseMatrices, old.inverseMatrices, old.numBones * sizeof(Matrix));
    RW_FREE(old.remapIndices);
    RW_FREE(old.data);
}

static void skinPostCB(MatPipeline *, Geometry *geometry) {
    if(Skin *skin = Skin::get(geometry)) {
        // By now numVertices is the number of vertices really found, no longer the upper bound
        // that skinPreCB made room for.
        skin->findNumWeights(geometry->numVertices);
        skin->findUsedBones(geometry->numVertices);
    }
}

ObjPipeline *makeSkinPipeline() {
    const uint32 NUM_VERTICES = 44;
    MatPipeline *material = MatPipeline::create();
    material->pluginID = ID_SKIN;
    material->pluginData = 1;
    const AttributeSpec *const attribs[] = { &attribXYZ, &attribUV, &attribRGBA, &attribNormal, &attribWeights };
    std::copy(std::begin(attribs), std::end(attribs), material->attribs);
    material->setTriBufferSizes(5, NUM_VERTICES);
    material->vifOffset = material->stride * NUM_VERTICES;
    material->instanceCB = skinInstanceCB;
    material->uninstanceCB = genericUninstanceCB;
    material->preCB = skinPreCB;
    material->postCB = skinPostCB;
    ObjPipeline *pipeline = ObjPipeline::create();
    pipeline->pluginID = ID_SKIN;
    pipeline->pluginData = 1;
    pipeline->groupPipeline = material;
    return pipeline;
}

void genericPreCB(MatPipeline *pipeline, Geometry *geometry) {
    // genericUninstanceCB asks for ADC bits whenever the pipeline has attribXYZW, so they need
    // their room before it runs.
    if(pipeline->has(attribXYZW))
        allocateADC(geometry);
    skinPreCB(pipeline, geometry);
}

// ---------------------------------------------------------------- files

// {u32 4, u8 bones, u8 used bones, u8 weights, u8 0}, the used bones, the matrices, 16 bytes of nothing, split data.
// Older files have no used bones, and end behind the matrices.

Stream *readNativeSkin(Stream *stream, int32, void *object, int32 offset) {
    ChunkReader data = ChunkReader::rest(stream, ID_SKIN).open(ID_STRUCT);
    const uint32 platform = data.readU32();
    if(!data)
        return nullptr;
    if(platform != PLATFORM_PS2)
        return RW_ERROR(ID_SKIN, ERR_PLATFORM, platform), nullptr;
    uint8 counts[4];
    data.read(counts, sizeof(counts));
    const int32 numBones = counts[0], numUsedBones = counts[1], numWeights = counts[2];
    const bool isOld = numUsedBones == 0;
    if(numWeights > 4)
        return RW_BAD_DATA(data, "%d weights a vertex", numWeights), nullptr;
    // Comes before allocateSkin, so a refusal here leaves no half-read skin behind.
    if(!data.fits(numBones, sizeof(Matrix), "bones"))
        return nullptr;

    Skin *skin = allocateSkin(object, offset); // goes with the geometry, also after a failure
    skin->init(numBones, isOld ? numBones : numUsedBones, 0);
    skin->numWeights = isOld ? 4 : numWeights;
    // Older files count as using every bone: with three bones the list becomes 0, 1, 2.
    if(isOld)
        std::iota(skin->usedBones, skin->usedBones + numBones, uint8(0));
    else
        readUsedBones(data, skin);
    for(int32 i = 0; i < numBones; i++)
        readInverseMatrix(data, &skin->inverseMatrices[i]);
    if(!isOld) {
        data.skip(16);
        readSkinSplitData(data, skin);
    }
    data.leave();
    return data ? stream : nullptr;
}

Stream *writeNativeSkin(Stream *stream, int32 length, void *object, int32 offset) {
    Skin *skin = *pluginData<Skin *>(object, offset);
    const bool isOld = version < USEDBONES_VERSION;
    const uint8 counts[4] = { uint8(skin->numBones), uint8(isOld ? 0 : skin->numUsedBones),
                              uint8(isOld ? 0 : skin->numWeights), 0 };
    // The length includes this header, as in getSizeNativeSkin, hence the subtraction.
    writeChunkHeader(stream, ID_STRUCT, length - CHUNK_HEADER_SIZE);
    stream->writeU32(PLATFORM_PS2);
    stream->write8(counts, sizeof(counts));
    if(!isOld)
        stream->write8(skin->usedBones, skin->numUsedBones);
    stream->write32(skin->inverseMatrices, skin->numBones * sizeof(Matrix));
    if(!isOld) {
        const uint32 nothing[4] = {};
        stream->write32(nothing, sizeof(nothing));
        writeSkinSplitData(stream, skin);
    }
    return stream;
}

int32 getSizeNativeSkin(void *object, int32 offset) {
    Skin *skin = *pluginData<Skin *>(object, offset);
    if(!skin)
        return -1;
    // The 8 bytes are the platform word and the four counts.
    const int32 size = CHUNK_HEADER_SIZE + 8 + skin->numBones * sizeof(Matrix);
    return version < USEDBONES_VERSION ? size : size + skin->numUsedBones + 16 + skinSplitDataSize(skin);
}

} // namespace ps2
} // namespace rw
