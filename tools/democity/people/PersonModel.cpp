#include "people/Body.h"

#include <algorithm>

namespace democity {

// Bones: numbers, tags and how they hang together; push and pop tell the tree.
static Bytes MakeBoneList() {
    ByteWriter out;
    out.U32(256);
    out.I32(boneInfo[BONE_ROOT].tag);
    out.U32(NUM_BONES);
    out.U32(0);
    out.U32(36);
    for(int i = 0; i < NUM_BONES; i++) {
        const auto childAfter = [](int bone, int from) {
            for(int c = from; c < NUM_BONES; c++)
                if(boneInfo[size_t(c)].parent == bone && c != bone)
                    return true;
            return false;
        };
        const bool leaf = !childAfter(i, i + 1);
        const bool moreSiblings = i != BONE_ROOT && childAfter(boneInfo[size_t(i)].parent, i + 1);
        out.I32(boneInfo[size_t(i)].tag);
        out.I32(i);
        out.U32((leaf ? 1 : 0) | (moreSiblings ? 2 : 0));
    }
    return out.Take();
}

static Bytes MakeSkin(const Body &body) {
    const size_t most = 4;
    std::array<bool, NUM_BONES> used{};
    for(const SkinVertex &vertex : body.vertices)
        for(size_t i = 0; i < most; i++)
            if(vertex.weights[i] > 0)
                used[vertex.bones[i]] = true;
    ByteWriter out;
    out.U8(NUM_BONES);
    out.U8(uint32_t(std::count(used.begin(), used.end(), true)));
    out.U8(most);
    out.U8(0);
    for(uint32_t i = 0; i < NUM_BONES; i++)
        if(used[i])
            out.U8(i);
    for(const SkinVertex &vertex : body.vertices)
        for(uint8_t bone : vertex.bones)
            out.U8(bone);
    for(const SkinVertex &vertex : body.vertices)
        for(float weight : vertex.weights)
            out.F32(weight);
    for(const Matrix &bone : body.rest) {
        const Matrix inverse = Inverse(bone);
        for(Vec3 row : { inverse.right, inverse.up, inverse.at, inverse.pos }) {
            out.Point(row);
            out.U32(0);
        }
    }
    out.U32(0), out.U32(0), out.U32(0); // not split
    return out.Take();
}

Model MakePersonModel(const std::string &name, const Body &body) {
    Model model;
    model.frames.push_back({ name, -1, {}, {} });
    const std::array<Matrix, NUM_BONES> &rest = body.rest;
    for(int i = 0; i < NUM_BONES; i++) {
        const BoneInfo &bone = boneInfo[size_t(i)];
        ModelFrame frame;
        frame.name = bone.name;
        frame.parent = i == BONE_ROOT ? 0 : bone.parent + 1;
        frame.local = i == BONE_ROOT ? rest[0] : Under(rest[size_t(i)], Inverse(rest[bone.parent]));
        ByteWriter id;
        id.U32(256), id.I32(bone.tag), id.U32(0);
        frame.plugins.push_back({ CHUNK_BONES, i == BONE_ROOT ? MakeBoneList() : id.Take() });
        model.frames.push_back(frame);
    }
    ModelGeometry geometry;
    for(const SkinVertex &vertex : body.vertices) {
        geometry.positions.push_back(vertex.pos);
        geometry.normals.push_back(vertex.normal);
        geometry.uvs.push_back(vertex.uv);
    }
    for(const auto &triangle : body.triangles)
        geometry.triangles.push_back({ triangle, 0 });
    geometry.materials.push_back({ name, {}, 1, 0, 1, {} });
    geometry.plugins.push_back({ CHUNK_SKIN, MakeSkin(body) });
    model.geometries.push_back(std::move(geometry));
    model.atomics.push_back({ 0, 0, {} });
    return model;
}

} // namespace democity
