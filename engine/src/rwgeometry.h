#pragma once

#include "rwengine.h"
#include "rwobject.h"

namespace rw {

// Head of everything that turns data into a platform's.
struct Pipeline {
    uint32 pluginID; // with pluginData: how a file names the pipeline
    uint32 pluginData;
    int32 platform;
};

// The three steps between an atomic and a platform. Platforms derive their own from it.
struct ObjPipeline : Pipeline {
    using Step = void (*)(ObjPipeline *pipeline, Atomic *atomic);

    Step instance;   // makes or refreshes the platform's data of the atomic's geometry
    Step uninstance; // turns that data back into arrays
    Step render;

    static ObjPipeline *create();
    void init(uint32 pipelinePlatform); // everything does nothing
    void destroy();
};
void nothing(ObjPipeline *pipeline, Atomic *atomic);

struct SurfaceProperties {
    float32 ambient, specular, diffuse;
};
extern SurfaceProperties defaultSurfaceProps; // of new materials

struct Material {
    Texture *texture; // a reference of its own, or null
    RGBA color;
    SurfaceProperties surfaceProps;
    Pipeline *pipeline; // a kind of the platform's own; null: the default
    int32 refCount;

    static PluginList s_plglist;
    static int32 numAllocated;

    static Material *create();
    Material *clone();
    void addRef() { refCount++; }
    void destroy(); // gives one reference back
    void setTexture(Texture *newTexture);

    static Material *streamRead(Stream *stream);
    bool streamWrite(Stream *stream);
    uint32 streamGetSize();
};
void registerMaterialRightsPlugin();

struct MaterialList {
    Material **materials; // each place holds a reference; a material may fill several
    int32 count;
    int32 capacity;

    void init();
    void deinit();
    int32 appendMaterial(Material *material); // its place, -1 without memory
    int32 findIndex(const Material *material) const;

    static MaterialList *streamRead(Stream *stream, MaterialList *list);
    bool streamWrite(Stream *stream);
    uint32 streamGetSize();
};

struct Triangle {
    static const uint16 NO_MATERIAL = 0xFFFF;
    uint16 v[3];
    uint16 material;
};

struct MorphTarget {
    Geometry *parent;
    Sphere boundingSphere;
    V3d *vertices;
    V3d *normals; // null without Geometry::NORMALS

    Sphere calculateBoundingSphere() const;
};

struct Mesh {
    uint16 *indices; // null while the platform keeps them
    uint32 numIndices;
    Material *material; // one of the geometry's list
};

// The indices of a geometry, grouped by material. Mesh records and indices follow in the same block.
struct alignas(Mesh) MeshHeader {
    enum Flags : uint32 { TRISTRIP = 1 };

    uint32 flags;
    uint16 numMeshes;
    uint16 serialNum; // a new one for each header: platforms see by it that the meshes changed
    uint32 totalIndices;

    Mesh *getMeshes() { return reinterpret_cast<Mesh *>(this + 1); }
    void setupIndices();
    uint32 guessNumTriangles();
};
extern uint16 nextSerialNum;

// First field of every platform's own data of a geometry.
struct InstanceDataHeader {
    int32 platform;
};

const int32 MAX_TEXCOORD_SETS = 8;

struct Geometry : Object {
    enum Flags : uint32 {
        TRISTRIP = 0x01,
        POSITIONS = 0x02,
        TEXTURED = 0x04,
        PRELIT = 0x08,
        NORMALS = 0x10,
        LIGHT = 0x20,
        MODULATE = 0x40,
        TEXTURED2 = 0x80,
        NATIVE = 0x01000000,     // only instanceData, no arrays
        NUM_SETS_MASK = 0xFF0000 // in files and in create(): the number of sets
    };
    enum LockFlags {
        LOCK_TRIANGLES = 0x01,
        LOCK_VERTICES = 0x02,
        LOCK_NORMALS = 0x04,
        LOCK_COLORS = 0x08,
        LOCK_TEXCOORDS = 0x10, // and one bit for each further set
        LOCK_ALL = 0xFFF
    };

    uint32 flags;       // hides Object::flags, which geometries do not use
    uint16 editedParts; // LockFlags of everything that was edited; the pipeline that refreshed its data clears it
    int32 numTriangles;
    int32 numVertices;
    int32 numMorphTargets;
    int32 numTexCoordSets;
    Triangle *triangles; // one block with colours and texture coordinates
    RGBA *colors;        // null without PRELIT
    TexCoords *texCoords[MAX_TEXCOORD_SETS];
    MorphTarget *morphTargets; // one block with their vertices and normals
    MaterialList materialList;
    MeshHeader *meshHeader;
    InstanceDataHeader *instanceData;
    int32 refCount;

    static PluginList s_plglist;
    static int32 numAllocated;

    static Geometry *create(int32 numVerts, int32 numTris, uint32 flags);
    void addRef() { refCount++; }
    void destroy(); // gives one reference back
    void addMorphTargets(int32 count);
    void allocateData();

    // Edit between the two. lock says what: the meshes are built anew only after LOCK_TRIANGLES.
    void lock(int32 lockFlags);
    void unlock();
    void buildMeshes();
    void buildTristrips();
    MeshHeader *allocateMeshes(int32 numMeshes, uint32 numIndices, bool noIndices);
    void generateTriangles(const int8 *flagsPerIndex = nullptr);

    void calculateBoundingSphere();
    bool hasColoredMaterial() const;
    void correctTristripWinding();
    void removeUnusedMaterials();

    static Geometry *streamRead(Stream *stream);
    bool streamWrite(Stream *stream);
    uint32 streamGetSize();
};
void registerMeshPlugin();
void registerNativeDataPlugin();

// What every platform's instance step is made of. Strides are bytes of a whole vertex in the buffer.
enum VertexFormat {
    VERTEX_FLOAT3 = 8,
    VERTEX_FLOAT4 = 9,
    VERTEX_BGRA = 10,         // bytes b, g, r, a
    VERTEX_RGBA = 11,         // bytes r, g, b, a
    VERTEX_PACKEDNORMAL = 12, // x 11 bits, y 11 bits, z 10 bits
};
void findMinVertAndNumVertices(const uint16 *indices, uint32 numIndices, uint32 *minVert, int32 *numVertices);
void instV3d(int type, uint8 *dst, const V3d *src, uint32 numVertices, uint32 stride);
void uninstV3d(int type, V3d *dst, const uint8 *src, uint32 numVertices, uint32 stride);
void instV4d(int type, uint8 *dst, const V4d *src, uint32 numVertices, uint32 stride);
void instTexCoords(int type, uint8 *dst, const TexCoords *src, uint32 numVertices, uint32 stride);
void uninstTexCoords(int type, TexCoords *dst, const uint8 *src, uint32 numVertices, uint32 stride);
bool instColor(int type, uint8 *dst, const RGBA *src, uint32 numVertices, uint32 stride); // is any alpha below 255?
void uninstColor(int type, RGBA *dst, const uint8 *src, uint32 numVertices, uint32 stride);

} // namespace rw
