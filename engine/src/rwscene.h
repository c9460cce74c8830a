#pragma once

// Frames, and what hangs at them: cameras, lights, atomics; clumps and worlds gather those.

#include "rwengine.h"
#include "rwobject.h"

namespace rw {

// A node of a transform hierarchy. Change the matrix through the methods, or call updateObjects() afterwards: that puts
// the hierarchy on the engine's dirty list, and a camera's begin-update brings all of them up to date at once. A
// hierarchy that nobody touched costs nothing.
struct Frame : Object {
    enum PrivateFlags : uint8 {
        TREE_LTM_STALE = 1,     // on the root: some world matrix is stale
        TREE_OBJECTS_STALE = 2, // on the root: some object waits for its sync callback
        TREE_STALE = TREE_LTM_STALE | TREE_OBJECTS_STALE,
        LTM_STALE = 4, // here and below
        OBJECTS_STALE = 8,
        STALE = LTM_STALE | OBJECTS_STALE,
    };

    Link inDirtyList; // roots only
    LinkList objects; // by ObjectWithFrame::inFrame
    Matrix matrix;    // in the parent's space
    Matrix ltm;       // in the world: ask getLTM()
    Frame *child;     // first child
    Frame *next;      // next sibling
    Frame *root;

    static PluginList s_plglist;
    static int32 numAllocated;
    static void registerModule();

    static Frame *create();
    void destroy();          // this frame alone: its children become roots, its objects are detached
    void destroyHierarchy(); // with all frames below; their objects are detached

    Frame *getParent() const { return static_cast<Frame *>(parent); }
    Frame *addChild(Frame *newChild, bool append = false);
    Frame *removeChild(); // takes this frame out of its parent
    Frame *forAllChildren(Frame *(*callback)(Frame *frame, void *data), void *data);
    int32 count() const; // this frame and all below
    void setHierarchyRoot(Frame *newRoot);

    void rotate(const V3d *axis, float32 degrees, CombineOp op);
    void rotate(const Quat &q, CombineOp op);
    void translate(const V3d *translation, CombineOp op);
    void scale(const V3d *factors, CombineOp op);
    void transform(const Matrix *newMatrix, CombineOp op);
    void updateObjects();
    bool isDirty() const { return (root->privateFlags & TREE_STALE) != 0; }

    Matrix *getLTM();
    void syncHierarchyLTM();
    static void syncDirty();

    Frame *cloneHierarchy();
    Frame *cloneAndLink(); // until purgeClone(), the root of each source frame is its copy
    void purgeClone();
};

// Reading keeps children in file order instead of reversing them. Nothing sets it.
extern bool streamAppendFrames;

// The frames of a clump in file order: siblings before children.
struct FrameList_ {
    int32 numFrames;
    Frame **frames;

    FrameList_ *streamRead(Stream *stream); // behind the FRAMELIST header; null: nothing is left of it
    static void streamWrite(Stream *stream, Frame *root);
    static uint32 streamGetSize(Frame *root); // the whole chunk
};
Frame **makeFrameList(Frame *frame, Frame **out); // answers the place behind the last one

enum FrustumTest { SPHERE_OUTSIDE, SPHERE_PARTLY, SPHERE_INSIDE };

struct FrustumPlane {
    V3d normal; // points out of the frustum
    float32 distance;
    uint8 closestX, closestY, closestZ; // 1: the normal's component is not negative
};

struct Camera : ObjectWithFrame {
    enum Projection { PERSPECTIVE = 1, PARALLEL = 2 };
    using Update = void (*)(Camera *camera);

    Update beginUpdateCB;
    Update endUpdateCB;
    V2d viewWindow; // half width and half height at distance 1
    V2d viewOffset;
    float32 nearPlane, farPlane;
    float32 fogPlane; // where fog begins; it is full at the far plane
    int32 projection;

    // Derived when the frame is synchronised.
    Matrix viewMatrix;
    float32 zScale, zShift;
    FrustumPlane frustumPlanes[6]; // far, near, then the sides
    V3d frustumCorners[8];         // near 0-3, far 4-7
    BBox frustumBoundBox;

    Raster *frameBuffer;
    Raster *zBuffer;
    RawMatrix deviceView; // written by the device's beginUpdate
    RawMatrix deviceProjection;

    Clump *clump;
    Link inClump;
    World *world;
    Sync savedSync; // the world's callbacks end in these
    Update savedBeginUpdate;
    Update savedEndUpdate;

    static PluginList s_plglist;
    static int32 numAllocated;

    static Camera *create();
    Camera *clone();
    void destroy(); // take it out of its clump and world first

    // Everything between the two is drawn into the camera's rasters.
    void beginUpdate() { beginUpdateCB(this); }
    void endUpdate() { endUpdateCB(this); }
    void clear(RGBA *color, uint32 mode); // ClearMode bits
    void showRaster(uint32 flags);

    void setNearPlane(float32 distance);
    void setFarPlane(float32 distance);
    void setViewWindow(const V2d *window);
    void setViewOffset(const V2d *offset);
    void setProjection(int32 newProjection);
    void setFOV(float32 degrees, float32 aspect);
    int32 frustumTestSphere(const Sphere *sphere) const; // FrustumTest

    static Camera *streamRead(Stream *stream);
    bool streamWrite(Stream *stream);
    uint32 streamGetSize();
};
void defaultBeginUpdateCB(Camera *camera);
void defaultEndUpdateCB(Camera *camera);
void worldBeginUpdateCB(Camera *camera);
void worldEndUpdateCB(Camera *camera);
void worldCameraSync(ObjectWithFrame *camera);

struct Light : ObjectWithFrame {
    enum Type : uint8 {
        DIRECTIONAL = 1,
        AMBIENT = 2,
        POINT = 0x80, // from here on local: only near objects are lit
        SPOT = 0x81,
        SOFTSPOT = 0x82,
    };
    enum Flags : uint8 { LIGHTATOMICS = 1, LIGHTWORLD = 2 };

    float32 radius;
    RGBAf color; // write it through setColor()
    float32 minusCosAngle;
    Link inWorld;
    Clump *clump;
    Link inClump;
    World *world;
    Sync savedSync;

    static PluginList s_plglist;
    static int32 numAllocated;

    static Light *create(int32 type);
    void destroy(); // take it out of its clump and world first

    int32 getType() const { return subType; }
    bool isLocal() const { return subType >= POINT; }
    bool isGrey() const { return privateFlags & 1; }
    void setAngle(float32 radians);
    float32 getAngle() const;
    void setColor(float32 red, float32 green, float32 blue);

    static Light *streamRead(Stream *stream);
    bool streamWrite(Stream *stream);
    uint32 streamGetSize();
};
void lightSync(ObjectWithFrame *light);
void worldLightSync(ObjectWithFrame *light);

// The lights of one draw. The caller sets the arrays, and the counts to what they hold.
struct WorldLights {
    int32 numAmbients;
    RGBAf ambient;
    int32 numDirectionals;
    Light **directionals;
    int32 numLocals;
    Light **locals;
};

struct World : Object {
    LinkList localLights;
    LinkList globalLights;
    LinkList clumps;

    static PluginList s_plglist;
    static int32 numAllocated;

    static World *create(const BBox *box = nullptr); // the box is not kept
    void destroy();

    void addLight(Light *light);
    void removeLight(Light *light);
    void addCamera(Camera *camera);
    void removeCamera(Camera *camera);
    void addAtomic(Atomic *atomic);
    void removeAtomic(Atomic *atomic);
    void addClump(Clump *clump);
    void removeClump(Clump *clump);
    void render();

    void enumerateLights(Atomic *atomic, WorldLights *lights); // those that light this atomic: use this one to draw
    void enumerateLights(WorldLights *lights);                 // all global ones, whatever their flags
};

// One geometry at one frame.
struct Atomic : ObjectWithFrame {
    enum Flags : uint8 {
        COLLISIONTEST = 1,
        RENDER = 4,
    };
    enum PrivateFlags : uint8 { WORLD_SPHERE_STALE = 1 };
    enum SetGeometryFlags : uint32 { KEEP_SPHERE = 1 };
    using Render = void (*)(Atomic *atomic);

    Geometry *geometry;
    Sphere boundingSphere;      // in the frame's space
    Sphere worldBoundingSphere; // ask getWorldBoundingSphere()
    Clump *clump;
    Link inClump;
    ObjPipeline *pipeline; // null: the platform's default
    Render renderCB;
    World *world;
    Sync savedSync;

    static PluginList s_plglist;
    static int32 numAllocated;

    static Atomic *create();
    Atomic *clone(); // without frame, clump and world
    void destroy();  // take it out of its clump first
    void setGeometry(Geometry *newGeometry, uint32 flags);
    Sphere *getWorldBoundingSphere(); // it must have a frame

    ObjPipeline *getPipeline();
    void setRenderCB(Render callback) { renderCB = callback ? callback : defaultRenderCB; }
    void render() { renderCB(this); }
    static void defaultRenderCB(Atomic *atomic);
    void instance();   // turns the geometry into native data for good: to draw, the pipeline instances by itself
    void uninstance(); // and back

    static Atomic *streamReadClump(Stream *stream, FrameList_ *frames, Geometry **geometries, int32 numGeometries);
    bool streamWriteClump(Stream *stream, Frame **frames, int32 numFrames);
    uint32 streamGetSize();
};
void atomicSync(ObjectWithFrame *atomic);
void worldAtomicSync(ObjectWithFrame *atomic);

// Atomics, lights and cameras of one frame hierarchy: what a model file holds.
struct Clump : Object {
    LinkList atomics;
    LinkList lights;
    LinkList cameras;
    World *world;
    Link inWorld;

    static PluginList s_plglist;
    static int32 numAllocated;

    static Clump *create();
    Clump *clone(); // lights and cameras stay behind
    void destroy(); // with everything in it; take it out of its world first

    Frame *getFrame() const { return static_cast<Frame *>(parent); }
    void setFrame(Frame *frame) { parent = frame; }
    void addAtomic(Atomic *atomic);
    void removeAtomic(Atomic *atomic);
    void addLight(Light *light);
    void removeLight(Light *light);
    void addCamera(Camera *camera);
    void removeCamera(Camera *camera);
    int32 countAtomics() const { return atomics.count(); }
    void render();

    static Clump *streamRead(Stream *stream); // behind the CLUMP header
    bool streamWrite(Stream *stream);
    uint32 streamGetSize();
};

void registerAtomicRightsPlugin();

} // namespace rw
