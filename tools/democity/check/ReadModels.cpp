#include "base/Rotation.h"
#include "check/Readers.h"

#include <algorithm>

namespace democity {

// A frame's name, and its number as a bone; the root also lists all bones in the order that the skin counts them.
struct ReadFrameNames {
    std::string name;
    int bone = -1;
    std::vector<int> order;
};
static ReadFrameNames ReadNames(ByteReader extension) {
    ReadFrameNames names;
    while(extension.Left() > 0) {
        const uint32_t type = extension.PeekType();
        ByteReader chunk = extension.Chunk(type);
        if(type == 0x0253F2FE)
            names.name = chunk.Field(chunk.Left());
        if(type != 0x11E)
            continue;
        if(chunk.U32() != 256)
            chunk.Error("unknown version of bones");
        names.bone = chunk.I32();
        const uint32_t count = chunk.U32();
        if(count > 0)
            chunk.Skip(8);
        for(uint32_t i = 0; i < count; i++) {
            names.order.push_back(chunk.I32());
            if(chunk.U32() != i)
                chunk.Error("the bones are not in order");
            chunk.Skip(4);
        }
    }
    return names;
}

static ReadSkin ReadOneSkin(ByteReader chunk, size_t numVertices) {
    ReadSkin skin;
    const uint32_t numBones = chunk.U8(), numUsed = chunk.U8();
    if(chunk.U8() != 4)
        chunk.Error("a vertex has other than four weights");
    chunk.Skip(1 + numUsed);
    skin.bones.resize(numVertices), skin.weights.resize(numVertices);
    for(auto &bones : skin.bones)
        for(uint8_t &bone : bones)
            if((bone = uint8_t(chunk.U8())) >= numBones)
                chunk.Error("a vertex names a bone that does not exist");
    for(auto &weights : skin.weights) {
        float sum = 0;
        for(float &weight : weights)
            sum += weight = chunk.F32();
        if(std::abs(sum - 1) > 0.01f)
            chunk.Error("the weights of a vertex do not add up");
    }
    for(uint32_t i = 0; i < numBones; i++) {
        Matrix m;
        for(Vec3 *row : { &m.right, &m.up, &m.at, &m.pos })
            *row = chunk.Point(), chunk.Skip(4);
        skin.toBone.push_back(m);
    }
    return skin;
}

static ReadMaterial ReadOneMaterial(ByteReader chunk) {
    ReadMaterial material;
    ByteReader head = chunk.Chunk(1);
    head.Skip(4);
    const uint32_t colour = head.U32();
    material.colour = { uint8_t(colour), uint8_t(colour >> 8), uint8_t(colour >> 16), uint8_t(colour >> 24) };
    head.Skip(4);
    if(head.U32() != 0) {
        ByteReader texture = chunk.Chunk(6);
        texture.Chunk(1);
        ByteReader name = texture.Chunk(2);
        material.texture = name.Field(name.Left());
        texture.Chunk(2), texture.Chunk(3);
    }
    chunk.Chunk(3);
    return material;
}

static ReadAtomic ReadGeometry(ByteReader chunk) {
    ReadAtomic result;
    ByteReader head = chunk.Chunk(1);
    const uint32_t flags = head.U32(), numTriangles = head.U32(), numVertices = head.U32();
    if(head.U32() != 1)
        head.Error("one morph target was expected");
    result.numTriangles = numTriangles;
    if(flags & 8)
        for(uint32_t i = 0; i < numVertices; i++) {
            const uint32_t c = head.U32();
            result.colours.push_back({ uint8_t(c), uint8_t(c >> 8), uint8_t(c >> 16), uint8_t(c >> 24) });
        }
    for(uint32_t i = 0; i < numVertices * (flags >> 16 & 255); i++) {
        const float u = head.F32(), v = head.F32();
        result.uvs.push_back({ u, v });
    }
    if(result.uvs.size() > numVertices)
        result.uvs.resize(numVertices); // behind them lie those of a second texture
    for(uint32_t i = 0; i < numTriangles; i++) {
        const uint32_t first = head.U32(), second = head.U32();
        if(std::max({ first >> 16, first & 0xFFFF, second >> 16 }) >= numVertices)
            head.Error("a triangle names a vertex that does not exist");
    }
    const Vec3 centre = head.Point();
    const float radius = head.F32();
    if(head.U32() != 1)
        head.Error("positions are missing");
    const bool normals = head.U32() != 0;
    for(uint32_t i = 0; i < numVertices; i++) {
        result.positions.push_back(head.Point());
        if((result.positions.back() - centre).Length() > radius * 1.001f + 0.001f)
            head.Error("a vertex lies outside the bounding sphere");
    }
    head.Skip(normals ? size_t(numVertices) * 12 : 0);
    if(head.Left() != 0)
        head.Error("bytes are left over");

    ByteReader list = chunk.Chunk(8), slots = list.Chunk(1);
    const uint32_t numMaterials = slots.U32();
    for(uint32_t i = 0; i < numMaterials; i++)
        result.materials.push_back(ReadOneMaterial(list.Chunk(7)));

    ByteReader extension = chunk.Chunk(3);
    while(extension.Left() > 0) {
        const uint32_t type = extension.PeekType();
        ByteReader meshes = extension.Chunk(type);
        if(type == 0x116)
            result.skin = ReadOneSkin(meshes, numVertices);
        if(type != 0x50E)
            continue;
        meshes.Skip(4);
        const uint32_t count = meshes.U32(), total = meshes.U32();
        uint32_t seen = 0;
        for(uint32_t i = 0; i < count; i++) {
            ReadMesh mesh;
            const uint32_t numIndices = meshes.U32();
            mesh.material = meshes.I32();
            if(mesh.material < 0 || mesh.material >= int(numMaterials))
                meshes.Error("a mesh names a material that does not exist");
            for(uint32_t k = 0; k < numIndices; k++) {
                mesh.indices.push_back(meshes.U32());
                if(mesh.indices.back() >= numVertices)
                    meshes.Error("a mesh names a vertex that does not exist");
            }
            seen += numIndices;
            result.meshes.push_back(std::move(mesh));
        }
        if(seen != total || total != numTriangles * 3)
            meshes.Error("the meshes do not hold all triangles");
    }
    if(result.meshes.empty())
        chunk.Error("nothing to draw: the meshes are missing");
    return result;
}

std::vector<Matrix> ReadModel::Places(const std::vector<Matrix> &moved) const {
    std::vector<Matrix> places = moved;
    for(size_t i = 1; i < places.size(); i++)
        places[i] = Under(places[i], places[size_t(parents[i])]);
    return places;
}

ReadModel ReadModelFile(const Bytes &data, const std::string &where) {
    ByteReader clump = ByteReader(data, where).Chunk(16);
    ByteReader head = clump.Chunk(1);
    const uint32_t numAtomics = head.U32();

    ReadModel model;
    ByteReader frames = clump.Chunk(14), records = frames.Chunk(1);
    const uint32_t numFrames = records.U32();
    for(uint32_t i = 0; i < numFrames; i++) {
        Matrix local;
        local.right = records.Point(), local.up = records.Point();
        local.at = records.Point(), local.pos = records.Point();
        const int parent = records.I32();
        records.Skip(4);
        if(parent >= int(i) || (parent < 0) != (i == 0))
            records.Error("a frame's parent does not come before it");
        model.parents.push_back(parent), model.locals.push_back(local);
    }
    const std::vector<Matrix> places = model.Places(model.locals);
    std::map<int, int> frameOfBone;
    std::vector<int> order;
    for(uint32_t i = 0; i < numFrames; i++) {
        const ReadFrameNames names = ReadNames(frames.Chunk(3));
        model.frames.push_back(names.name);
        if(names.bone >= 0)
            frameOfBone[names.bone] = int(i);
        if(!names.order.empty())
            order = names.order;
    }
    for(const int bone : order) {
        if(!frameOfBone.contains(bone))
            frames.Error("a bone has no frame");
        model.bones.push_back(frameOfBone[bone]);
    }

    ByteReader geometries = clump.Chunk(26), count = geometries.Chunk(1);
    std::vector<ReadAtomic> shapes;
    const uint32_t numGeometries = count.U32();
    for(uint32_t i = 0; i < numGeometries; i++)
        shapes.push_back(ReadGeometry(geometries.Chunk(15)));
    for(uint32_t i = 0; i < numAtomics; i++) {
        ByteReader atomic = clump.Chunk(20), fields = atomic.Chunk(1);
        const uint32_t frame = fields.U32(), geometry = fields.U32();
        if(frame >= numFrames || geometry >= numGeometries)
            fields.Error("an atomic names a frame or geometry that does not exist");
        model.atomics.push_back(shapes[geometry]);
        model.atomics.back().frame = model.frames[frame];
        model.atomics.back().frameNumber = int(frame);
        model.atomics.back().place = places[frame];
    }
    clump.Chunk(3);
    return model;
}

} // namespace democity
