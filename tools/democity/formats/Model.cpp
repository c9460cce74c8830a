/*
 * Turns a Model into the nested chunks of a model file. WriteModel() writes the frames first, then
 * the geometries, then the atomics, which refer to both by their position in those lists. Counts
 * and flags stand ahead of the data that they describe, so the two have to be changed together.
 * Each Begin() needs its End() at the same depth. SecondTexture() and Reflection() run earlier,
 * while a model is being put together: they prepare bytes that a material carries along as a
 * plugin and that are copied when it is written.
 */
#include "formats/Model.h"

#include "base/Problem.h"

namespace democity {

// These are combined in WriteGeometry(). The number of texture coordinate sets is counted from bit
// 16 on: one set is 0x10000, two are 0x20000.
enum GeometryFlag : uint32_t {
    GEOMETRY_POSITIONS = 0x02,
    GEOMETRY_TEXTURED = 0x04,
    GEOMETRY_PRELIT = 0x08,
    GEOMETRY_NORMALS = 0x10,
    GEOMETRY_LIGHT = 0x20,
    GEOMETRY_MATERIAL_COLOUR = 0x40,
    GEOMETRY_TEXTURED_TWICE = 0x80,
    GEOMETRY_ONE_UV_SET = 0x10000,
    GEOMETRY_TWO_UV_SETS = 0x20000
};

// The default parent of -1 passes WriteFrames() for the first frame only, so further calls must
// name an earlier frame, such as the number that a previous call returned.
int Model::Add(const std::string &frameName, ModelGeometry geometry, int parentFrame, const Matrix &local) {
    frames.push_back({ frameName, parentFrame, local, {} });
    geometries.push_back(std::move(geometry));
    // Both numbers are taken after the additions. With two frames and one geometry already there,
    // the new atomic gets frame 2 and geometry 1.
    atomics.push_back({ int(frames.size()) - 1, int(geometries.size()) - 1, {} });
    return int(frames.size()) - 1;
}

// Leaves the surrounding extension to the caller, because frames and geometries put chunks of
// their own beside the plugins.
static void WritePlugins(ByteWriter &out, const std::vector<PluginChunk> &plugins) {
    for(const PluginChunk &plugin : plugins) {
        out.Begin(plugin.type);
        out.Raw(plugin.data);
        out.End();
    }
}

static void WriteExtension(ByteWriter &out, const std::vector<PluginChunk> &plugins) {
    out.Begin(CHUNK_EXTENSION);
    WritePlugins(out, plugins);
    out.End();
}

// Goes over the frames twice: one struct holds all matrices and parents, then comes one extension
// for each frame. Only the order ties an extension to its frame, so a nameless frame without
// plugins still gets an empty one.
static void WriteFrames(ByteWriter &out, const std::vector<ModelFrame> &frames) {
    out.Begin(CHUNK_FRAME_LIST);
    out.Begin(CHUNK_STRUCT);
    out.U32(uint32_t(frames.size()));
    for(size_t i = 0; i < frames.size(); i++) {
        const ModelFrame &frame = frames[i];
        // Frame 0 must have a negative parent and each later one a parent before itself: frame 2
        // may name 0 or 1, but not -1, 2 or 3.
        Require((frame.parent < 0) == (i == 0) && frame.parent < int(i), "frame %s comes before its parent",
                frame.name.c_str());
        out.Point(frame.local.right), out.Point(frame.local.up), out.Point(frame.local.at), out.Point(frame.local.pos);
        out.I32(frame.parent);
        out.U32(0);
    }
    out.End();
    for(const ModelFrame &frame : frames) {
        Require(frame.name.size() <= 23, "frame name %s is too long", frame.name.c_str());
        out.Begin(CHUNK_EXTENSION);
        WritePlugins(out, frame.plugins);
        if(!frame.name.empty()) {
            out.Begin(CHUNK_NODE_NAME);
            out.Letters(frame.name);
            out.End();
        }
        out.End();
    }
    out.End();
}

// The field is a multiple of four and leaves at least one byte behind the text: 3 letters take 4
// bytes, 4 letters take 8, and an empty text takes 4.
static void WriteString(ByteWriter &out, const std::string &text) {
    out.Begin(CHUNK_STRING);
    out.Field(text, (text.size() & ~size_t(3)) + 4);
    out.End();
}

// Materials and both effects use this, so their textures share the same filter and wrapping.
static void WriteTexture(ByteWriter &out, const std::string &name) {
    out.Begin(CHUNK_TEXTURE);
    out.Begin(CHUNK_STRUCT);
    out.U32(0x1106); // repeats both ways, smooth between mip levels
    out.End();
    WriteString(out, name);
    WriteString(out, "");
    WriteExtension(out, {});
    out.End();
}

// The bytes start inside the effects chunk: WritePlugins() puts the chunk itself around them, so
// opening it here as well would nest it twice.
PluginChunk SecondTexture(const std::string &name) {
    enum { TWO_TEXTURES = 4, ADDED = 2 };
    ByteWriter out;
    // The kind of effect is written twice, once for the material as a whole and once at the head
    // of the first effect.
    out.U32(TWO_TEXTURES);
    out.U32(TWO_TEXTURES), out.U32(ADDED), out.U32(ADDED), out.U32(1);
    WriteTexture(out, name);
    out.U32(0); // no second effect
    return { CHUNK_MATERIAL_EFFECTS, out.Take() };
}

// Built like SecondTexture(), with the strength as a float among the fields of the first effect.
PluginChunk Reflection(const std::string &texture, float strength) {
    enum { SURROUNDINGS = 2 };
    ByteWriter out;
    out.U32(SURROUNDINGS);
    out.U32(SURROUNDINGS), out.F32(strength), out.U32(0), out.U32(1);
    WriteTexture(out, texture);
    out.U32(0); // no second effect
    return { CHUNK_MATERIAL_EFFECTS, out.Take() };
}

// Triangles and meshes refer to a material by its place in this list, so the order must stay that
// of the geometry.
static void WriteMaterials(ByteWriter &out, const std::vector<ModelMaterial> &materials) {
    out.Begin(CHUNK_MATERIAL_LIST);
    out.Begin(CHUNK_STRUCT);
    out.U32(uint32_t(materials.size()));
    for(size_t i = 0; i < materials.size(); i++)
        out.I32(-1); // a chunk of its own follows
    out.End();
    for(const ModelMaterial &material : materials) {
        out.Begin(CHUNK_MATERIAL);
        out.Begin(CHUNK_STRUCT);
        out.U32(0);
        out.Colour(material.colour);
        out.U32(0);
        // Must agree with the condition below that writes the texture: a reader learns from this
        // number whether a texture chunk stands before the extension.
        out.U32(material.texture.empty() ? 0 : 1);
        out.F32(material.ambient), out.F32(material.specular), out.F32(material.diffuse);
        out.End();
        if(!material.texture.empty())
            WriteTexture(out, material.texture);
        WriteExtension(out, material.plugins);
        out.End();
    }
    out.End();
}

// Indices grouped by material: what is drawn. Readers do not make them from the triangles.
static void WriteMeshes(ByteWriter &out, const ModelGeometry &geometry) {
    // One list for each material, even for those that no triangle uses, so that the number of a
    // mesh is also that of its material. Triangles of materials 0, 1, 0 give lists of 6 and 3
    // indices, 9 in all. The material is used as an index unchecked here; WriteGeometry() has
    // tested it before.
    std::vector<std::vector<uint16_t>> meshes(geometry.materials.size());
    for(const ModelTriangle &triangle : geometry.triangles)
        meshes[triangle.material].insert(meshes[triangle.material].end(), triangle.v.begin(), triangle.v.end());
    out.Begin(CHUNK_MESHES);
    out.U32(0); // lists, not strips
    out.U32(uint32_t(meshes.size()));
    out.U32(uint32_t(geometry.triangles.size() * 3));
    for(size_t i = 0; i < meshes.size(); i++) {
        out.U32(uint32_t(meshes[i].size()));
        out.U32(uint32_t(i));
        for(uint16_t index : meshes[i])
            out.U32(index);
    }
    out.End();
}

static void WriteGeometry(ByteWriter &out, const ModelGeometry &geometry) {
    const size_t count = geometry.positions.size();
    // Optional data is either missing altogether or has one entry for each vertex.
    const auto fits = [count](size_t size) { return size == 0 || size == count; };
    // Triangles hold 16-bit indices, and the bounds below start from the first position, so there
    // has to be one.
    Require(count > 0 && count <= 65535, "a geometry of %zu vertices", count);
    Require(fits(geometry.normals.size()) && fits(geometry.uvs.size()) && fits(geometry.colours.size()) &&
                fits(geometry.lightUvs.size()),
            "normals, texture coordinates or colours do not match the vertices");
    // Has to come before WriteMeshes(), which picks its lists by material. A geometry with
    // triangles therefore needs at least one material.
    for(const ModelTriangle &triangle : geometry.triangles)
        Require(triangle.v[0] < count && triangle.v[1] < count && triangle.v[2] < count &&
                    triangle.material < geometry.materials.size(),
                "a triangle names a vertex or material that does not exist");

    // The flags tell a reader which arrays follow, so they are derived from the arrays and not set
    // by the caller, except for the material colour.
    uint32_t flags = GEOMETRY_POSITIONS | GEOMETRY_LIGHT;
    if(!geometry.lightUvs.empty())
        flags |= GEOMETRY_TEXTURED_TWICE | GEOMETRY_TWO_UV_SETS;
    else if(!geometry.uvs.empty())
        flags |= GEOMETRY_TEXTURED | GEOMETRY_ONE_UV_SET;
    if(!geometry.colours.empty())
        flags |= GEOMETRY_PRELIT;
    if(!geometry.normals.empty())
        flags |= GEOMETRY_NORMALS;
    if(geometry.usesMaterialColour)
        flags |= GEOMETRY_MATERIAL_COLOUR;

    // The bounding sphere sits around the middle of the box and reaches to its corner, so it holds
    // every vertex but need not be the smallest. A flat box of 4 by 2 gets a radius of about 2.24.
    Vec3 low = geometry.positions[0], high = low;
    for(Vec3 p : geometry.positions) {
        low = Lowest(low, p);
        high = Highest(high, p);
    }
    const Vec3 centre = (low + high) * 0.5f;

    out.Begin(CHUNK_GEOMETRY);
    out.Begin(CHUNK_STRUCT);
    out.U32(flags);
    out.U32(uint32_t(geometry.triangles.size()));
    out.U32(uint32_t(count));
    out.U32(1); // one morph target
    for(Rgba colour : geometry.colours)
        out.Colour(colour);
    // The sets are not interleaved: all coordinates of the first come before all of the second.
    for(const std::vector<Vec2> *uvs : { &geometry.uvs, &geometry.lightUvs })
        for(Vec2 uv : *uvs)
            out.F32(uv.x), out.F32(uv.y);
    for(const ModelTriangle &triangle : geometry.triangles) {
        // Two 16-bit numbers share a word, the first in the upper half. Vertices 1, 2, 3 with
        // material 4 become 0x00010002 and 0x00030004.
        out.U32(uint32_t(triangle.v[0]) << 16 | triangle.v[1]);
        out.U32(uint32_t(triangle.v[2]) << 16 | triangle.material);
    }
    out.Point(centre);
    out.F32((high - centre).Length());
    out.U32(1);
    // Has to agree with GEOMETRY_NORMALS above and with the normals written behind the positions.
    out.U32(geometry.normals.empty() ? 0 : 1);
    for(Vec3 p : geometry.positions)
        out.Point(p);
    for(Vec3 n : geometry.normals)
        out.Point(n);
    out.End();
    WriteMaterials(out, geometry.materials);
    // Opened by hand instead of through WriteExtension(), since the meshes belong in the same
    // extension as the plugins.
    out.Begin(CHUNK_EXTENSION);
    WriteMeshes(out, geometry);
    WritePlugins(out, geometry.plugins);
    out.End();
    out.End();
}

Bytes WriteModel(const Model &model) {
    ByteWriter out;
    out.Begin(CHUNK_CLUMP);
    out.Begin(CHUNK_STRUCT);
    out.U32(uint32_t(model.atomics.size()));
    out.U32(0), out.U32(0); // no lights, no cameras
    out.End();
    WriteFrames(out, model.frames);
    out.Begin(CHUNK_GEOMETRY_LIST);
    out.Begin(CHUNK_STRUCT);
    out.U32(uint32_t(model.geometries.size()));
    out.End();
    for(const ModelGeometry &geometry : model.geometries)
        WriteGeometry(out, geometry);
    out.End();
    for(const ModelAtomic &atomic : model.atomics) {
        // The numbers are written as they are, so they are tested against the lists that were just
        // written.
        Require(atomic.frame >= 0 && atomic.frame < int(model.frames.size()) && atomic.geometry >= 0 &&
                    atomic.geometry < int(model.geometries.size()),
                "an atomic names a frame or geometry that does not exist");
        out.Begin(CHUNK_ATOMIC);
        out.Begin(CHUNK_STRUCT);
        out.I32(atomic.frame), out.I32(atomic.geometry);
        out.U32(5); // collides with rays, is drawn
        out.U32(0);
        out.End();
        WriteExtension(out, atomic.plugins);
        out.End();
    }
    WriteExtension(out, {});
    out.End();
    return out.Take();
}

} // namespace democity
