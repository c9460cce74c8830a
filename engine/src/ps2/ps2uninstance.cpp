// From packets back to arrays.

#include "ps2/ps2geometry.h"
#include "ps2/ps2packets.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdio>
#include <cstring>
#include <vector>

namespace rw {
namespace ps2 {

// ---------------------------------------------------------------- out of the packets

// The walk below follows what this pipeline would have made, whatever the packets say of themselves.
static bool isComplete(const MatPipeline *pipeline, const Geometry *geometry, const InstanceData *instance,
                       const Mesh *mesh) {
    if(mesh->numIndices > instance->dataSize) // so that the sizes below cannot wrap
        return false;
    const InstMeshInfo info = getInstMeshInfo(pipeline, geometry, mesh);
    // The sizes count quadwords. Longer data passes, shorter data does not, since collectData
    // walks by the same sizes without testing for the end.
    return uint64(info.size + info.size2) * QUADWORD <= instance->dataSize;
}

uint8 *MatPipeline::collectData(const Geometry *geometry, const InstanceData *instance, const Mesh *mesh,
                                AttributeData &data) {
    const InstMeshInfo info = getInstMeshInfo(this, geometry, mesh);
    // One zeroed block holds the arrays of the attributes that are not broken out, one behind the
    // other, with numIndices entries each. The caller frees it.
    const size_t size = size_t(info.stride) * mesh->numIndices;
    uint8 *block = static_cast<uint8 *>(RW_MUST_ALLOC(size + 1, LIFE_CALL | ID_GEOMETRY)); // never of no size
    memset(block, 0, size);
    uint8 *out[MAX_ATTRIBS] = {}, *place = block;
    for(int32 i = 0; i < MAX_ATTRIBS; i++) {
        data[i] = nullptr;
        if(!attribs[i])
            continue;
        if(attribs[i]->isBrokenOut()) {
            // Broken-out attributes are read where they lie, so the instance data has to outlive
            // the reading.
            data[i] = instance->data + info.attribPos[i] * QUADWORD;
            continue;
        }
        data[i] = out[i] = place;
        place += mesh->numIndices * attribs[i]->getSize();
    }

    // Each further batch of a strip repeats the last two vertices of the one before. The output
    // advances by two vertices less than were copied, and the next batch writes over the repeated
    // ones: batches of 10 and 6 vertices give 8 + 6 = 14 entries.
    const uint32 overlap = geometry->meshHeader->flags & MeshHeader::TRISTRIP ? 2 : 0;
    const uint8 *in = instance->data;
    // Without broken-out attributes a single quadword precedes all batches; with them, each batch
    // has its own quadwords in front, skipped in the loop.
    if(info.numBrokenAttribs == 0)
        in += QUADWORD;
    for(uint32 batch = 0; batch < info.numBatches; batch++) {
        const bool isLast = batch + 1 == info.numBatches;
        const uint32 count = isLast ? info.lastBatchVertCount : info.batchVertCount;
        if(info.numBrokenAttribs > 0)
            in += (2 * info.numBrokenAttribs + 1) * QUADWORD;
        for(int32 i = 0; i < MAX_ATTRIBS; i++) {
            if(!out[i])
                continue;
            uint32 code;
            memcpy(&code, in + 12, sizeof(code));
            if((code & 0xFF004000) != attribs[i]->getCode())
                fprintf(stderr, "unexpected unpack: %08x %08x\n", code & 0xFF004000, attribs[i]->getCode());
            in += QUADWORD;
            // The data of an attribute fills whole quadwords: 10 positions of 12 bytes are 120
            // bytes, toQuadwords gives 8, and the input moves on by 128.
            const uint32 attribSize = attribs[i]->getSize();
            memcpy(out[i], in, count * attribSize);
            out[i] += (count - overlap) * attribSize;
            in += toQuadwords(count * attribSize) * QUADWORD;
        }
        in += QUADWORD;
    }
    return block;
}

// ---------------------------------------------------------------- vertices

static Vertex getVertex(const Geometry *geometry, int32 i, uint32 parts) {
    // Parts not asked for stay zero, which lets isSame and hashOf work on whole vertices. The
    // position is copied in any case, which suits getParts, as it always sets HAS_POSITION.
    Vertex vertex = {};
    vertex.position = geometry->morphTargets[0].vertices[i];
    if(parts & HAS_NORMAL)
        vertex.normal = geometry->morphTargets[0].normals[i];
    if(parts & HAS_COLOR)
        vertex.color = geometry->colors[i];
    for(int32 set = 0; set < 2; set++)
        if(parts & HAS_TEXCOORDS0 << set)
            vertex.texCoords[set] = geometry->texCoords[set][i];
    if(parts & HAS_SKIN) {
        const Skin *skin = Skin::get(geometry);
        memcpy(vertex.weights, skin->weights + i * 4, sizeof(vertex.weights));
        memcpy(vertex.bones, skin->indices + i * 4, sizeof(vertex.bones));
    }
    return vertex;
}

// Writes the named parts alone, so a vertex shared with an earlier mesh keeps the values that this
// one does not bring.
static void insertVertex(Geometry *geometry, int32 i, uint32 parts, const Vertex &vertex) {
    if(parts & HAS_POSITION)
        geometry->morphTargets[0].vertices[i] = vertex.position;
    if(parts & HAS_NORMAL)
        geometry->morphTargets[0].normals[i] = vertex.normal;
    if(parts & HAS_COLOR)
        geometry->colors[i] = vertex.color;
    for(int32 set = 0; set < 2; set++)
        if(parts & HAS_TEXCOORDS0 << set)
            geometry->texCoords[set][i] = vertex.texCoords[set];
    if(parts & HAS_SKIN) {
        const Skin *skin = Skin::get(geometry);
        memcpy(skin->weights + i * 4, vertex.weights, sizeof(vertex.weights));
        memcpy(skin->indices + i * 4, vertex.bones, sizeof(vertex.bones));
    }
}

static bool operator==(const V3d &a, const V3d &b) { return a.x == b.x && a.y == b.y && a.z == b.z; }
static bool operator==(const TexCoords &a, const TexCoords &b) { return a.u == b.u && a.v == b.v; }

// Floats are compared as numbers: both zeros are equal, and a NaN equals nothing, so a vertex with
// a NaN gets a new entry each time it is read. A new field in Vertex has to be added here and in
// getVertex, insertVertex and onlyParts.
static bool isSame(const Vertex &a, const Vertex &b) {
    return a.position == b.position && a.normal == b.normal && a.color == b.color && a.texCoords[0] == b.texCoords[0] &&
           a.texCoords[1] == b.texCoords[1] && std::equal(a.weights, a.weights + 4, b.weights) &&
           std::equal(a.bones, a.bones + 4, b.bones);
}

static Vertex onlyParts(const Vertex &from, uint32 parts) {
    Vertex vertex = {};
    if(parts & HAS_POSITION)
        vertex.position = from.position;
    if(parts & HAS_NORMAL)
        vertex.normal = from.normal;
    if(parts & HAS_COLOR)
        vertex.color = from.color;
    for(int32 set = 0; set < 2; set++)
        if(parts & HAS_TEXCOORDS0 << set)
            vertex.texCoords[set] = from.texCoords[set];
    if(parts & HAS_SKIN) {
        memcpy(vertex.weights, from.weights, sizeof(vertex.weights));
        memcpy(vertex.bones, from.bones, sizeof(vertex.bones));
    }
    return vertex;
}

// Vertices that isSame calls equal must get the same hash, or find would look in the wrong list.
// Unused parts are hashed too, so they have to be zero.
static uint32 hashOf(const Vertex &vertex) {
    const V3d &p = vertex.position, &n = vertex.normal;
    const TexCoords *uv = vertex.texCoords;
    const float32 *w = vertex.weights;
    const float32 numbers[] = {
        p.x, p.y, p.z, n.x, n.y, n.z, uv[0].u, uv[0].v, uv[1].u, uv[1].v, w[0], w[1], w[2], w[3]
    };
    uint32 words[std::size(numbers) + 2];
    for(size_t i = 0; i < std::size(numbers); i++) {
        const float32 positiveZero = numbers[i] + 0.0f; // both zeros are equal
        memcpy(&words[i], &positiveZero, 4);
    }
    memcpy(&words[std::size(numbers)], &vertex.color, 4);
    memcpy(&words[std::size(numbers) + 1], vertex.bones, 4);
    uint32 hash = 0;
    for(const uint32 word : words) {
        // A product carries bits only upwards, but the lowest bits choose the list; the shift
        // brings upper ones down to them.
        hash = (hash ^ word) * 0x9E3779B1;
        hash ^= hash >> 15;
    }
    return hash;
}

// Finds the first vertex of a geometry that equals another one in the parts that both have.
class VertexFinder {
public:
    static constexpr int32 NONE = -1;

    VertexFinder(const Geometry *geometry, const uint32 *flags, uint32 parts, uint32 maxVertices)
        : m_geometry(geometry), m_flags(flags), m_parts(parts) {
        // While all have the same parts, which is nearly always so, equal ones are found by their hash.
        m_isHashed = std::all_of(flags, flags + geometry->numVertices, [parts](uint32 f) { return f == parts; });
        if(!m_isHashed)
            return;
        // add writes to m_next without a test, so there is an entry for each vertex that can come.
        // The number of lists is a power of two, so that size - 1 serves as a mask: 1000 vertices
        // give 1024 lists and the mask 1023. With no vertices one list remains.
        m_next.resize(maxVertices);
        m_lists.assign(std::bit_ceil(maxVertices + 1), NONE);
        for(int32 i = 0; i < geometry->numVertices; i++)
            add(i, getVertex(geometry, i, parts));
    }

    int32 find(const Vertex &vertex) const {
        if(m_isHashed) {
            // The hash only chooses the list, isSame decides. Candidates are read from the
            // geometry, so insertVertex must have stored an added vertex before the next search.
            int32 i = m_lists[hashOf(vertex) & (m_lists.size() - 1)];
            while(i != NONE && !isSame(vertex, getVertex(m_geometry, i, m_parts)))
                i = m_next[i];
            return i;
        }
        for(int32 i = 0; i < m_geometry->numVertices; i++) {
            // Parts that only one side has do not count: a vertex with a normal matches a stored
            // one without, if all else agrees, and insertVertex then adds the normal.
            const uint32 common = m_parts & m_flags[i];
            if(isSame(onlyParts(vertex, common), getVertex(m_geometry, i, common)))
                return i;
        }
        return NONE;
    }

    void add(int32 i, const Vertex &vertex) {
        if(!m_isHashed)
            return;
        int32 &first = m_lists[hashOf(vertex) & (m_lists.size() - 1)];
        m_next[i] = first;
        first = i;
    }

private:
    const Geometry *m_geometry;
    const uint32 *m_flags;
    uint32 m_parts;
    bool m_isHashed;
    std::vector<int32> m_lists; // the newest vertex of each hash
    std::vector<int32> m_next;
};

// ---------------------------------------------------------------- one mesh

// Reads the attributes of one vertex after the other.
class VertexReader {
public:
    VertexReader(const MatPipeline *pipeline, const AttributeData &data) : m_pipeline(pipeline) {
        memcpy(m_data, data, sizeof(m_data));
    }

    // The parts that the data and the geometry have.
    uint32 getParts(const Geometry *geometry) const {
        const Skin *skin = Skin::get(geometry);
        const auto has = [this](const AttributeSpec &spec) { return m_pipeline->has(spec); };
        const bool hasTwoSets = has(attribUV2), hasTexCoords = hasTwoSets || has(attribUV);
        // Data counts only if the geometry has a place for it, as insertVertex writes without
        // testing its arrays. attribUV2 holds two sets and so also serves a geometry with one.
        uint32 parts = HAS_POSITION;
        if(has(attribNormal) && geometry->flags & Geometry::NORMALS)
            parts |= HAS_NORMAL;
        if(has(attribRGBA) && geometry->flags & Geometry::PRELIT)
            parts |= HAS_COLOR;
        if(hasTexCoords && geometry->numTexCoordSets > 0)
            parts |= HAS_TEXCOORDS0;
        if(hasTwoSets && geometry->numTexCoordSets > 1)
            parts |= HAS_TEXCOORDS1;
        if(has(attribWeights) && skin && skin->weights)
            parts |= HAS_SKIN;
        return parts;
    }

    // isHidden: the triangle that ends here is not drawn.
    Vertex read(bool *isHidden) {
        Vertex vertex = {};
        // Every attribute of the pipeline is stepped over, even one the geometry has no use for,
        // so that all pointers stay at the same vertex.
        for(int32 i = 0; i < MAX_ATTRIBS; i++) {
            const AttributeSpec *spec = m_pipeline->attribs[i];
            if(!spec)
                continue;
            const uint8 *in = m_data[i];
            m_data[i] += spec->getSize();
            if(spec == &attribXYZ) {
                memcpy(&vertex.position, in, 12);
            } else if(spec == &attribXYZW) {
                // Without attribXYZW isHidden is left alone, so the caller has to set it
                // beforehand.
                float32 w;
                memcpy(&vertex.position, in, 12);
                memcpy(&w, in + 12, 4);
                *isHidden = w != 0.0f;
            } else if(spec == &attribUV || spec == &attribUV2) {
                memcpy(vertex.texCoords, in, spec->getSize());
            } else if(spec == &attribRGBA) {
                memcpy(&vertex.color, in, 4);
            } else if(spec == &attribNormal) {
                // Signed bytes over 128: -128 gives -1, 64 gives 0.5, and 127 gives 0.9921875.
                vertex.normal = { int8(in[0]) / 128.0f, int8(in[1]) / 128.0f, int8(in[2]) / 128.0f };
            } else if(spec == &attribWeights) {
                readWeights(in, vertex);
            }
        }
        return vertex;
    }

private:
    // The bone's number lies in the lowest bits of its weight, where nobody misses them.
    static void readWeights(const uint8 *in, Vertex &vertex) {
        for(int32 i = 0; i < 4; i++) {
            uint32 word;
            memcpy(&word, in + i * 4, sizeof(word));
            // Undoes instanceSkinData: 0x3F000018 splits into the weight 0x3F000000, which is 0.5,
            // and 0x18 >> 2 = 6, so bone 5. A field of zero means bone 0. Weights of zero, of
            // either sign, get bone 0 whatever their field says, so that a leftover number neither
            // keeps equal vertices apart nor fails hasItsBones.
            const uint32 weight = word & ~0x3FFu, bone = (word & 0x3FF) >> 2;
            memcpy(&vertex.weights[i], &weight, sizeof(weight));
            vertex.bones[i] = bone > 0 && (weight & 0x7FFFFFFF) != 0 ? uint8(bone - 1) : 0;
        }
    }

    const MatPipeline *m_pipeline;
    AttributeData m_data;
};

static bool hasItsBones(const Geometry *geometry, const Vertex &vertex) {
    // Four zeros pass even if the skin has no bones, since unused entries hold 0 as well. There
    // must be a skin, so the caller tests HAS_SKIN first.
    const uint8 highest = *std::max_element(vertex.bones, vertex.bones + 4);
    return highest == 0 || highest < Skin::get(geometry)->numBones;
}

// Turns the collected data of one mesh into shared vertices and new indices. numVertices and flags
// carry on from mesh to mesh, so vertices of earlier meshes are found again. The preCB must have
// made room for ADC bits and weights. After false the geometry is half filled, and objUninstance
// empties it.
bool genericUninstanceCB(MatPipeline *pipeline, Geometry *geometry, uint32 *flags, Mesh *mesh, AttributeData &data) {
    const int32 MAX_VERTICES = 65536; // meshes name them with 16 bits
    VertexReader reader(pipeline, data);
    const uint32 parts = reader.getParts(geometry);
    int8 *adc = pipeline->has(attribXYZW) ? getADCbitsForMesh(geometry, mesh) : nullptr;
    VertexFinder finder(geometry, flags, parts, geometry->meshHeader->totalIndices);
    for(uint32 i = 0; i < mesh->numIndices; i++) {
        bool isHidden = false;
        // Parts that the geometry lacks are cleared first, or they would keep equal vertices
        // apart.
        const Vertex vertex = onlyParts(reader.read(&isHidden), parts);
        if(parts & HAS_SKIN && !hasItsBones(geometry, vertex))
            return false;
        int32 index = finder.find(vertex);
        if(index == VertexFinder::NONE) {
            // 65535 is the last number that fits an index; the next would wrap to 0.
            if(geometry->numVertices == MAX_VERTICES)
                return false;
            index = geometry->numVertices++;
            finder.add(index, vertex);
        }
        mesh->indices[i] = uint16(index);
        // The bit belongs to the index, not the vertex, so one vertex can end both a drawn and a
        // hidden triangle.
        if(adc)
            adc[i] = isHidden;
        flags[index] = parts;
        insertVertex(geometry, index, parts, vertex);
    }
    return true;
}

// ---------------------------------------------------------------- the geometry

static bool areComplete(const ObjPipeline *pipeline, const Geometry *geometry, const InstanceDataHeader *header) {
    // All meshes are tested before collectMeshes replaces anything. The numbers of meshes have to
    // agree first, because the loop uses one index for both arrays.
    const MeshHeader *meshHeader = geometry->meshHeader;
    if(!meshHeader || !header || header->platform != PLATFORM_PS2 || header->numMeshes != meshHeader->numMeshes)
        return false;
    for(uint32 i = 0; i < header->numMeshes; i++) {
        const Mesh &mesh = geometry->meshHeader->getMeshes()[i];
        if(!isComplete(pipeline->choose(mesh), geometry, &header->instanceMeshes[i], &mesh))
            return false;
    }
    return true;
}

static bool collectMeshes(const ObjPipeline *pipeline, Geometry *geometry, const InstanceDataHeader *header) {
    // At most each index has a vertex of its own.
    MeshHeader *meshHeader = geometry->meshHeader;
    const uint32 numIndices = meshHeader->totalIndices;
    geometry->numVertices = numIndices;
    geometry->numTriangles = meshHeader->guessNumTriangles();
    geometry->allocateData();
    meshHeader = geometry->allocateMeshes(meshHeader->numMeshes, numIndices, false);
    Mesh *meshes = meshHeader->getMeshes();
    for(int32 i = 0; i < meshHeader->numMeshes; i++)
        std::fill_n(meshes[i].indices, meshes[i].numIndices, 0);
    // One entry for each possible vertex, zero while the vertex has no parts.
    std::vector<uint32> flags(numIndices);

    for(int32 i = 0; i < meshHeader->numMeshes; i++)
        if(MatPipeline *material = pipeline->choose(meshes[i]); material->preCB)
            material->preCB(material, geometry);
    // The preCBs ran with numVertices at its upper bound; from here on it counts the vertices
    // found.
    geometry->numVertices = 0;
    bool ok = true;
    for(int32 i = 0; ok && i < meshHeader->numMeshes; i++) {
        MatPipeline *material = pipeline->choose(meshes[i]);
        AttributeData data;
        uint8 *block = material->collectData(geometry, &header->instanceMeshes[i], &meshes[i], data);
        // A pipeline without an uninstanceCB counts as a failure. The block is freed either way,
        // so a callback must not keep pointers from data.
        ok = material->uninstanceCB && material->uninstanceCB(material, geometry, flags.data(), &meshes[i], data);
        RW_FREE(block);
    }
    // Waits for the last mesh, because only then is numVertices final, which skinPostCB relies on.
    for(int32 i = 0; ok && i < meshHeader->numMeshes; i++)
        if(MatPipeline *material = pipeline->choose(meshes[i]); material->postCB)
            material->postCB(material, geometry);
    return ok;
}

static void makeEmpty(Geometry *geometry) {
    geometry->numVertices = geometry->numTriangles = 0;
    geometry->allocateData();
    RW_FREE(geometry->meshHeader);
    geometry->meshHeader = nullptr;
    geometry->allocateMeshes(0, 0, false);
}

void objUninstance(rw::ObjPipeline *pipeline, Atomic *atomic) {
    Geometry *geometry = atomic->geometry;
    // The flag is cleared at the end, so a second call does nothing.
    if(!(geometry->flags & Geometry::NATIVE))
        return;
    const ObjPipeline *ours = static_cast<ObjPipeline *>(pipeline);
    const InstanceDataHeader *header = static_cast<InstanceDataHeader *>(geometry->instanceData);
    if(areComplete(ours, geometry, header) && collectMeshes(ours, geometry, header)) {
        // Needs the indices and ADC bits of all meshes, so it follows collectMeshes.
        geometry->generateTriangles(getADCbits(geometry));
    } else {
        RW_ERROR(MODULE_NATIVE, ERR_GENERAL, "packets that do not fit their geometry: it stays empty");
        makeEmpty(geometry);
    }
    geometry->flags &= ~Geometry::NATIVE;
    // Has to come after collectMeshes, which reads the header and the packets, broken-out
    // attributes even in place.
    destroyNativeData(geometry, 0, 0);
}

} // namespace ps2
} // namespace rw
