// From arrays to packets.

#include "ps2/ps2geometry.h"
#include "ps2/ps2packets.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstring>

namespace rw {
namespace ps2 {

uint32 markcnt; // marks are numbered through

static const uint32 ADD_BUFFER = 0x8000; // the address counts from the start of the input buffer

// Files for older versions of the library mark each attribute and end otherwise.
static const uint32 NO_MARKS_VERSION = 0x35000;

// ---------------------------------------------------------------- attributes

int32 AttributeSpec::getSize() const {
    static const int32 widths[4] = { 32, 16, 8, 16 }; // bits of a component
    // Bits 26 and 27 hold the number of components less one, bits 24 and 25 select the width. 0x68
    // means three of 32 bits, thus 12 bytes, and 0x6E four of 8 bits, thus 4 bytes.
    const int32 numComponents = (unpack >> 26 & 3) + 1;
    return numComponents * widths[unpack >> 24 & 3] / 8;
}

// Calls write(out, vertex) for each index, and fills the last quadword with zeros.
template <class Write>
static uint8 *packVertices(uint8 *out, const Mesh *mesh, uint32 first, uint32 count, int32 size, Write write) {
    // Padding is counted from here, so `out` has to begin at a quadword for the result to end at
    // one. Five positions take 60 bytes and get 4 zeros. Vertices are written once for each index,
    // so shared ones are repeated.
    const uint8 *const start = out;
    for(uint32 i = first; i < first + count; i++, out += size)
        write(out, mesh->indices[i]);
    while((out - start) % QUADWORD)
        *out++ = 0;
    return out;
}

static uint8 *instanceXYZ(uint8 *out, Geometry *geometry, const Mesh *mesh, uint32 first, uint32 count) {
    const V3d *vertices = geometry->morphTargets[0].vertices;
    return packVertices(out, mesh, first, count, 12, [&](uint8 *p, uint16 v) { memcpy(p, &vertices[v], 12); });
}

static uint8 *instanceXYZW(uint8 *out, Geometry *geometry, const Mesh *mesh, uint32 first, uint32 count) {
    const V3d *vertices = geometry->morphTargets[0].vertices;
    const int8 *adc = getADCbitsForMesh(geometry, mesh);
    // Runs along with the indices, as marks belong to an index and not to a vertex: the same
    // vertex can be hidden in one place and drawn in another. Relies on packVertices() going
    // through the indices in order.
    uint32 i = first;
    return packVertices(out, mesh, first, count, 16, [&](uint8 *p, uint16 v) {
        const uint32 isHidden = adc && adc[i++] ? 0x8000 : 0;
        memcpy(p, &vertices[v], 12);
        memcpy(p + 12, &isHidden, 4);
    });
}

static uint8 *instanceUV(uint8 *out, Geometry *geometry, const Mesh *mesh, uint32 first, uint32 count) {
    // Without a texture flag zeros are written, so the layout of the packets is the same for every
    // geometry.
    const bool isTextured = geometry->flags & (Geometry::TEXTURED | Geometry::TEXTURED2);
    const TexCoords none = {}, *texCoords = isTextured ? geometry->texCoords[0] : nullptr;
    return packVertices(out, mesh, first, count, 8,
                        [&](uint8 *p, uint16 v) { memcpy(p, texCoords ? &texCoords[v] : &none, 8); });
}

static uint8 *instanceUV2(uint8 *out, Geometry *geometry, const Mesh *mesh, uint32 first, uint32 count) {
    const TexCoords none = {};
    return packVertices(out, mesh, first, count, 16, [&](uint8 *p, uint16 v) {
        // Each of the two sets may be absent on its own; its 8 bytes are then zeros, and the other
        // set keeps its place.
        for(const TexCoords *texCoords : { geometry->texCoords[0], geometry->texCoords[1] }) {
            memcpy(p, texCoords ? &texCoords[v] : &none, 8);
            p += 8;
        }
    });
}

static uint8 *instanceRGBA(uint8 *out, Geometry *geometry, const Mesh *mesh, uint32 first, uint32 count) {
    // A geometry without colors gets black with full alpha.
    const RGBA black = { 0, 0, 0, 255 }, *colors = geometry->colors;
    return packVertices(out, mesh, first, count, 4,
                        [&](uint8 *p, uint16 v) { memcpy(p, colors ? &colors[v] : &black, 4); });
}

static uint8 *instanceNormal(uint8 *out, Geometry *geometry, const Mesh *mesh, uint32 first, uint32 count) {
    const V3d none = {}, *normals = geometry->morphTargets[0].normals;
    return packVertices(out, mesh, first, count, 3, [&](uint8 *p, uint16 v) {
        const V3d &normal = normals ? normals[v] : none;
        // Three signed bytes: 1.0 becomes 127, -1.0 becomes -127, and 0.5 is cut from 63.5 to 63.
        // The clamp comes before the cast because converting a float outside the range of int8 is
        // undefined.
        for(const float32 part : { normal.x, normal.y, normal.z })
            *p++ = uint8(int8(std::clamp(part * 127.0f, -128.0f, 127.0f)));
    });
}

const AttributeSpec attribXYZ = { "XYZ", 0x68000000, instanceXYZ };
const AttributeSpec attribXYZW = { "XYZW", 0x6C000000, instanceXYZW };
const AttributeSpec attribUV = { "UV", 0x64000000, instanceUV };
const AttributeSpec attribUV2 = { "UV2", 0x6C000000, instanceUV2 };
// Bit 14 makes the vector unit extend the bytes without a sign, so 255 stays 255. The normals lack
// it, as their bytes are signed.
const AttributeSpec attribRGBA = { "RGBA", 0x6E004000, instanceRGBA };
const AttributeSpec attribNormal = { "Normal", 0x6A000000, instanceNormal };
// The low bits make isBrokenOut() true, and getCode() takes them off again. There is no function
// to pack: MatPipeline::instance() only refers to the area, and instanceCB fills it.
const AttributeSpec attribWeights = { "Weights", 0x6C000006, nullptr };

// ---------------------------------------------------------------- batches

uint32 getBatchSize(const MatPipeline *pipeline, uint32 numVertices) {
    if(numVertices == 0)
        return 0;
    // One quadword for the codes that end a batch, then for each attribute one of codes and its
    // padded data. With the default attributes 68 vertices take 51 + 34 + 17 + 13 of data, 4 of
    // codes and 1 for the end, 120 in all.
    uint32 size = 1;
    for(const AttributeSpec *attrib : pipeline->attribs)
        if(attrib && !attrib->isBrokenOut())
            size += 1 + toQuadwords(numVertices * attrib->getSize());
    return size;
}

// Works out all sizes before anything is written. MatPipeline::instance() allocates by them and
// then writes without a limit, so the two have to change together.
InstMeshInfo getInstMeshInfo(const MatPipeline *pipeline, const Geometry *geometry, const Mesh *mesh) {
    InstMeshInfo info = {};
    for(const AttributeSpec *attrib : pipeline->attribs) {
        if(!attrib)
            continue;
        if(attrib->isBrokenOut()) {
            info.numBrokenAttribs++;
        } else {
            info.numAttribs++;
            info.stride += attrib->getSize();
        }
    }

    // Batches of a strip share two vertices. One of less than three vertices draws nothing and has no batch.
    const bool isStrip = geometry->meshHeader->flags & MeshHeader::TRISTRIP;
    const uint32 overlap = isStrip ? 2 : 0;
    info.batchVertCount = isStrip ? pipeline->triSCount : pipeline->triLCount;
    info.lastBatchVertCount = info.batchVertCount;
    // Must not be 0, as it divides below: setTriBufferSizes() has to have run with enough
    // vertices, 12 or more for lists.
    const uint32 perBatch = info.batchVertCount - overlap;
    const uint32 numVertices = mesh->numIndices > overlap ? mesh->numIndices - overlap : 0;
    // A strip of 150 indices in batches of 68 advances by 66. Its 148 vertices beyond the first
    // two make 3 batches, and the last has 148 % 66 + 2 = 18.
    info.numBatches = (numVertices + perBatch - 1) / perBatch;
    if(numVertices % perBatch)
        info.lastBatchVertCount = numVertices % perBatch + overlap;
    info.batchSize = getBatchSize(pipeline, info.batchVertCount);
    info.lastBatchSize = getBatchSize(pipeline, info.lastBatchVertCount);

    if(info.numBatches > 0)
        info.size = info.batchSize * (info.numBatches - 1) + info.lastBatchSize;
    // Without broken-out attributes a single tag covers everything. Otherwise each batch has its
    // own, and two quadwords more for each such attribute, a REF and an empty CNT.
    info.size += info.numBrokenAttribs == 0 ? 1 : info.numBatches * (1 + 2 * info.numBrokenAttribs);
    for(int32 i = 0; i < MAX_ATTRIBS; i++)
        if(const AttributeSpec *attrib = pipeline->attribs[i]; attrib && attrib->isBrokenOut()) {
            // Counts from the start of the block, where the packets come first and then one area
            // after another.
            info.attribPos[i] = info.size + info.size2;
            info.size2 += toQuadwords(mesh->numIndices * attrib->getSize());
        }
    return info;
}

void MatPipeline::setTriBufferSizes(uint32 newStride, uint32 numVertices) {
    stride = newStride;
    // Whole triangles, and also a multiple of 4: 69 gives 60.
    triLCount = numVertices / 12 * 12;
    const bool hasBrokenOut = std::any_of(std::begin(attribs), std::end(attribs),
                                          [](const AttributeSpec *attrib) { return attrib && attrib->isBrokenOut(); });
    // Batches of a strip advance by two less than their size. With 58 vertices and a broken-out
    // attribute that is 56, a multiple of 4, so in an attribute of 4, 8, 12 or 16 bytes a vertex
    // the next batch's part begins at a quadword, as a REF requires.
    triSCount = hasBrokenOut ? (numVertices - 2) / 4 * 4 + 2 : numVertices / 4 * 4;
}

// ---------------------------------------------------------------- packets

static uint32 *putQuadword(uint32 *out, uint32 a, uint32 b, uint32 c, uint32 d) {
    const uint32 words[4] = { a, b, c, d };
    memcpy(out, words, QUADWORD);
    return out + 4;
}

// `slot` is where the vector unit puts the attribute.
static uint32 unpackCode(const AttributeSpec *attrib, uint32 numVertices, uint32 slot) {
    // The count has only 8 bits; a larger one would spill into the format above it. Positions for
    // 68 vertices in slot 0 give 0x68448000.
    return attrib->getCode() | numVertices << 16 | ADD_BUFFER | slot;
}

void MatPipeline::instance(Geometry *geometry, InstanceData *instance, Mesh *mesh) {
    const InstMeshInfo info = getInstMeshInfo(this, geometry, mesh);
    allocatePackets(instance, (info.size + info.size2) * QUADWORD);
    AttributeData data = {};
    uint32 position[MAX_ATTRIBS]; // of the next batch's part of what lies behind the packets
    for(int32 i = 0; i < MAX_ATTRIBS; i++) {
        // From here on a non-null data[i] means broken out: the first loop over the attributes
        // takes those, the second the others.
        position[i] = info.attribPos[i];
        if(attribs[i] && attribs[i]->isBrokenOut())
            data[i] = instance->data + position[i] * QUADWORD;
    }

    const bool hasMarks = version < NO_MARKS_VERSION;
    const uint32 flush = vifCode(VIF_FLUSH), end = hasMarks ? vifCode(VIF_MSKPATH3) : flush;
    const uint32 overlap = geometry->meshHeader->flags & MeshHeader::TRISTRIP ? 2 : 0;
    uint32 *out = reinterpret_cast<uint32 *>(instance->data);
    // One tag for all batches, not counting itself. The strip of 150 indices with the default
    // pipeline has 120 + 120 + 37 quadwords behind it, so the count is 277. Without batches it is
    // 0 and the tag stands alone.
    if(info.numBrokenAttribs == 0)
        out = putQuadword(out, DMA_RET | (info.size - 1), 0, flush, end);
    uint32 first = 0;
    for(uint32 batch = 0; batch < info.numBatches; batch++) {
        const bool isLast = batch + 1 == info.numBatches;
        const uint32 count = isLast ? info.lastBatchVertCount : info.batchVertCount;
        for(int32 i = 0; i < MAX_ATTRIBS; i++) {
            if(!data[i])
                continue;
            const uint32 size = attribs[i]->getSize(), length = toQuadwords(count * size);
            // Counts the padding as vertices too, so that the unpack uses up exactly the quadwords
            // of the REF: 18 vertices of 4 bytes lie in 5 quadwords and are unpacked as 20.
            const uint32 numUnpacked = length * QUADWORD / size;
            if(vifOffset < stride * numUnpacked)
                fprintf(stderr, "WARNING: PS2 instance data over vifOffset %08X, %X-> %X %X\n", attribs[i]->unpack,
                        numUnpacked, stride * numUnpacked, vifOffset);
            // The cycle writes one quadword and moves on by `stride`. With a stride of 4 an
            // attribute in slot 1 lands at 1, 5, 9 and so on, which interleaves the attributes
            // into vertices.
            out = putQuadword(out, DMA_REF | length, position[i], vifCode(VIF_STCYCL, 0x100 | stride),
                              unpackCode(attribs[i], numUnpacked, i));
            out = putQuadword(out, DMA_CNT, 0, 0, 0);
            // Advances without the shared vertices, so the next batch of a strip refers to the
            // last two again.
            position[i] += toQuadwords((info.batchVertCount - overlap) * size);
        }
        // Only the last tag is a RET, since that ends the chain.
        if(info.numBrokenAttribs > 0)
            out = putQuadword(out, isLast ? DMA_RET | info.lastBatchSize : DMA_CNT | info.batchSize, 0, 0, 0);
        for(int32 i = 0; i < MAX_ATTRIBS; i++) {
            if(!attribs[i] || data[i])
                continue;
            // The mark is cut to 24 bits, because the code itself sits above them.
            out = putQuadword(out, hasMarks ? vifCode(VIF_MARK, markcnt++ & 0xFFFFFF) : 0, vifCode(VIF_STMOD),
                              vifCode(VIF_STCYCL, 0x100 | stride), unpackCode(attribs[i], count, i));
            // The function returns a pointer at a quadword, where the next codes have to begin.
            out = reinterpret_cast<uint32 *>(
                attribs[i]->pack(reinterpret_cast<uint8 *>(out), geometry, mesh, first, count));
        }
        // Tells the program how many vertices came, then starts it for the first batch and lets it
        // continue for later ones. Only the last batch waits for the end.
        out = putQuadword(out, vifCode(VIF_ITOP, count), vifCode(batch == 0 ? VIF_MSCALF : VIF_MSCNT),
                          isLast ? flush : 0, isLast ? end : 0);
        first += info.batchVertCount - overlap;
    }
    if(instanceCB)
        instanceCB(this, geometry, mesh, data);
}

void objInstance(rw::ObjPipeline *pipeline, Atomic *atomic) {
    Geometry *geometry = atomic->geometry;
    // Packets that exist are kept, even if the arrays have changed since; they have to be
    // destroyed first to be made anew.
    if(geometry->instanceData || !geometry->meshHeader)
        return;
    // The cast is unchecked, so the pipeline must be one of this platform.
    const ObjPipeline *ours = static_cast<ObjPipeline *>(pipeline);
    InstanceDataHeader *header = createInstanceData(geometry);
    for(uint32 i = 0; i < header->numMeshes; i++) {
        Mesh *mesh = &geometry->meshHeader->getMeshes()[i];
        ours->choose(*mesh)->instance(geometry, &header->instanceMeshes[i], mesh);
    }
}

} // namespace ps2
} // namespace rw
