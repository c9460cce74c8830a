/*
 * Gives the game plain functions over the engine's own model types. A geometry holds vertices,
 * triangles and a list of materials, an atomic joins a geometry to a frame, and a clump gathers
 * atomics under a frame of its own. Animation fills the matrices of a bone hierarchy, and a skin's
 * weights and bone indices tie the vertices to those bones. The inline getters read the engine's
 * fields on the spot, without a test for null, and many hand out pointers into the live object, so
 * what is written through them changes the model itself.
 */
#pragma once

// The engine as the game calls it: models, lights, the world, and the plugins for skins, bones and material effects.

#include "fakerw/Rw.h"

// ---------------------------------------------------------------- materials, lights, geometry

RpMaterial *RpMaterialCreate();
RwBool RpMaterialDestroy(RpMaterial *material); // gives one reference back
RpMaterial *RpMaterialSetTexture(RpMaterial *material, RwTexture *texture);
// Adds no reference: the pointer is good while the material keeps this texture. To hold it longer,
// take one with RwTextureAddRef.
inline RwTexture *RpMaterialGetTexture(const RpMaterial *material) { return material->texture; }
RpMaterial *RpMaterialSetColor(RpMaterial *material, const RwRGBA *color);
// Points at the material's own colour, so a later RpMaterialSetColor shows through a pointer taken
// earlier. Copy the value to restore it afterwards.
inline const RwRGBA *RpMaterialGetColor(const RpMaterial *material) { return &material->color; }
// Writable and not a copy: a change reaches whatever geometry shares this material.
inline rw::SurfaceProperties *RpMaterialGetSurfaceProperties(RpMaterial *material) { return &material->surfaceProps; }

RpLight *RpLightCreate(int32_t type);
RwBool RpLightDestroy(RpLight *light);
RpLight *RpLightSetColor(RpLight *light, const RwRGBAf *color); // without the alpha
RpLight *RpLightSetRadius(RpLight *light, float radius);
inline float RpLightGetRadius(const RpLight *light) { return light->radius; }
RpLight *RpLightSetFlags(RpLight *light, uint32_t flags);
inline RwFrame *RpLightGetFrame(const RpLight *light) { return light->getFrame(); }
RpLight *RpLightSetFrame(RpLight *light, RwFrame *frame);

RpGeometry *RpGeometryCreate(int32_t numVertices, int32_t numTriangles, uint32_t flags);
RwBool RpGeometryDestroy(RpGeometry *geometry); // gives one reference back
RpGeometry *RpGeometryLock(RpGeometry *geometry, int32_t lockFlags);
RpGeometry *RpGeometryUnlock(RpGeometry *geometry);
RpGeometry *RpGeometryStreamRead(RwStream *stream);
int32_t RpGeometryAddMorphTargets(RpGeometry *geometry, int32_t count); // answers the first new one
int32_t RpGeometryAddMorphTarget(RpGeometry *geometry);
// Targets count from 0, and i is not checked against their number.
inline RpMorphTarget *RpGeometryGetMorphTarget(const RpGeometry *geometry, int32_t i) {
    return &geometry->morphTargets[i];
}
// Sets count from 1; 0 is none.
inline RwTexCoords *RpGeometryGetVertexTexCoords(const RpGeometry *geometry, int32_t set) {
    // Set 1 is texCoords[0] and set 2 is texCoords[1]. Without the test, set 0 would read the
    // entry before the array. The highest set to ask for is what RpGeometryGetNumTexCoordSets
    // answers.
    return set == 0 ? nullptr : geometry->texCoords[set - 1];
}
inline RwRGBA *RpGeometryGetPreLightColors(const RpGeometry *geometry) { return geometry->colors; }
inline int32_t RpGeometryGetNumTexCoordSets(const RpGeometry *geometry) { return geometry->numTexCoordSets; }
inline int32_t RpGeometryGetNumVertices(const RpGeometry *geometry) { return geometry->numVertices; }
// The array itself, with RpGeometryGetNumTriangles entries. Its elements are what the two
// RpGeometryTriangleSet functions take as their triangle.
inline RpTriangle *RpGeometryGetTriangles(const RpGeometry *geometry) { return geometry->triangles; }
inline int32_t RpGeometryGetNumTriangles(const RpGeometry *geometry) { return geometry->numTriangles; }
inline uint32_t RpGeometryGetFlags(const RpGeometry *geometry) { return geometry->flags; }
RpGeometry *RpGeometrySetFlags(RpGeometry *geometry, uint32_t flags);
// The index is not checked, and no reference is added for the caller.
inline RpMaterial *RpGeometryGetMaterial(const RpGeometry *geometry, int32_t i) {
    return geometry->materialList.materials[i];
}
// Indices have 16 bits, so a triangle can reach vertices 0 to 65535 and no further.
const RpGeometry *RpGeometryTriangleSetVertexIndices(const RpGeometry *geometry, RpTriangle *triangle, uint16_t a,
                                                     uint16_t b, uint16_t c);
RpGeometry *RpGeometryTriangleSetMaterial(RpGeometry *geometry, RpTriangle *triangle, RpMaterial *material);
const RpGeometry *RpGeometryForAllMaterials(const RpGeometry *geometry, RpMaterialCallBack callback, void *data);
inline RwV3d *RpMorphTargetGetVertices(const RpMorphTarget *target) { return target->vertices; }
inline RwV3d *RpMorphTargetGetVertexNormals(const RpMorphTarget *target) { return target->normals; }
RpMorphTarget *RpMorphTargetSetBoundingSphere(RpMorphTarget *target, const RwSphere *sphere);
inline RwSphere *RpMorphTargetGetBoundingSphere(RpMorphTarget *target) { return &target->boundingSphere; }
// The target is const, so the result goes to the caller's sphere. Pass it to
// RpMorphTargetSetBoundingSphere to store it in the target.
const RpMorphTarget *RpMorphTargetCalcBoundingSphere(const RpMorphTarget *target, RwSphere *sphere);

// ---------------------------------------------------------------- clumps, atomics, the world

RpClump *RpClumpCreate();
RwBool RpClumpDestroy(RpClump *clump);
RpClump *RpClumpClone(RpClump *clump);
RpClump *RpClumpRender(RpClump *clump);
RpClump *RpClumpStreamRead(RwStream *stream);
RpClump *RpClumpAddAtomic(RpClump *clump, RpAtomic *atomic);
RpClump *RpClumpRemoveAtomic(RpClump *clump, RpAtomic *atomic);
inline RwFrame *RpClumpGetFrame(const RpClump *clump) { return clump->getFrame(); }
RpClump *RpClumpSetFrame(RpClump *clump, RwFrame *frame);
int32_t RpClumpGetNumAtomics(RpClump *clump);
RpClump *RpClumpForAllAtomics(RpClump *clump, RpAtomicCallBack callback, void *data);
// A plugin adds size bytes to every clump, and the three callbacks set up, clean up and copy those
// bytes. Register before the first clump is created, since the bytes are part of its allocation.
int32_t RpClumpRegisterPlugin(int32_t size, uint32_t id, rw::PluginConstructor constructor,
                              rw::PluginDestructor destructor, rw::PluginCopy copy);
// The id ties these stream callbacks to the plugin registered under the same id, so that
// registration comes first.
int32_t RpClumpRegisterPluginStream(uint32_t id, rw::PluginStreamRead read, rw::PluginStreamWrite write,
                                    rw::PluginStreamGetSize getSize);

RpAtomic *RpAtomicCreate();
RwBool RpAtomicDestroy(RpAtomic *atomic);
RpAtomic *RpAtomicClone(RpAtomic *atomic);
RpAtomic *RpAtomicSetGeometry(RpAtomic *atomic, RpGeometry *geometry, uint32_t flags); // 1: keep the sphere
RpAtomic *RpAtomicSetFrame(RpAtomic *atomic, RwFrame *frame);
inline RwFrame *RpAtomicGetFrame(const RpAtomic *atomic) { return atomic->getFrame(); }
RpAtomic *RpAtomicSetFlags(RpAtomic *atomic, uint32_t flags);
inline uint32_t RpAtomicGetFlags(const RpAtomic *atomic) { return atomic->flags; }
// Points into the atomic, so writing through it changes the sphere the atomic carries.
inline RwSphere *RpAtomicGetBoundingSphere(RpAtomic *atomic) { return &atomic->boundingSphere; }
inline RpClump *RpAtomicGetClump(const RpAtomic *atomic) { return atomic->clump; }
inline RpGeometry *RpAtomicGetGeometry(const RpAtomic *atomic) { return atomic->geometry; }
inline RpAtomicRenderCallBack RpAtomicGetRenderCallBack(const RpAtomic *atomic) { return atomic->renderCB; }
void RpAtomicSetRenderCallBack(RpAtomic *atomic, RpAtomicRenderCallBack callback); // null: the default
RpAtomic *RpAtomicRender(RpAtomic *atomic);
// Has the signature of a render callback, so a callback of the game's own can call it to get the
// ordinary drawing after changing some state.
RpAtomic *AtomicDefaultRenderCallBack(RpAtomic *atomic);
int32_t RpAtomicRegisterPlugin(int32_t size, uint32_t id, rw::PluginConstructor constructor,
                               rw::PluginDestructor destructor, rw::PluginCopy copy);

RpWorld *RpWorldCreate(RwBBox *box);
RwBool RpWorldDestroy(RpWorld *world);
RpWorld *RpWorldAddCamera(RpWorld *world, RwCamera *camera);
RpWorld *RpWorldRemoveCamera(RpWorld *world, RwCamera *camera);
RpWorld *RpWorldAddLight(RpWorld *world, RpLight *light);
RpWorld *RpWorldRemoveLight(RpWorld *world, RpLight *light);
// Plugins are attached after RwEngineInit and before RwEngineOpen, as they enlarge the engine's
// objects. The same goes for the other attach functions below.
RwBool RpWorldPluginAttach();

// ---------------------------------------------------------------- material effects

RwBool RpMatFXPluginAttach();
RpAtomic *RpMatFXAtomicEnableEffects(RpAtomic *atomic);
RpMatFXMaterialFlags RpMatFXMaterialGetEffects(const RpMaterial *material);
RpMaterial *RpMatFXMaterialSetEffects(RpMaterial *material, RpMatFXMaterialFlags effects);
RpMaterial *RpMatFXMaterialSetupEnvMap(RpMaterial *material, RwTexture *texture, RwFrame *frame,
                                       RwBool useFrameBufferAlpha, float coefficient);
RpMaterial *RpMatFXMaterialSetEnvMapFrame(RpMaterial *material, RwFrame *frame);
RpMaterial *RpMatFXMaterialSetEnvMapFrameBufferAlpha(RpMaterial *material, RwBool useFrameBufferAlpha);
RpMaterial *RpMatFXMaterialSetEnvMapCoefficient(RpMaterial *material, float coefficient);
float RpMatFXMaterialGetEnvMapCoefficient(const RpMaterial *material);

// ---------------------------------------------------------------- bones and keyframes

RwBool RpHAnimPluginAttach();
int32_t RpHAnimFrameGetID(RwFrame *frame);
RwBool RpHAnimFrameSetHierarchy(RwFrame *frame, RpHAnimHierarchy *hierarchy);
RpHAnimHierarchy *RpHAnimFrameGetHierarchy(RwFrame *frame);
// Turns a bone's id into its place in the hierarchy, which is also its place in the matrix array.
int32_t RpHAnimIDGetIndex(RpHAnimHierarchy *hierarchy, int32_t id);
// Computes the matrices from the current pose. Call it after RpHAnimHierarchyAddAnimTime and
// before reading the array, which otherwise still holds the previous pose.
RwBool RpHAnimHierarchyUpdateMatrices(RpHAnimHierarchy *hierarchy);
RpHAnimHierarchy *RpHAnimHierarchySetFlags(RpHAnimHierarchy *hierarchy, RpHAnimHierarchyFlag flags);
// The hierarchy's own array, not a copy: the next update overwrites it.
inline RwMatrix *RpHAnimHierarchyGetMatrixArray(RpHAnimHierarchy *hierarchy) { return hierarchy->matrices; }
RwBool RpHAnimHierarchySetCurrentAnim(RpHAnimHierarchy *hierarchy, RpHAnimAnimation *animation);
RwBool RpHAnimHierarchyAddAnimTime(RpHAnimHierarchy *hierarchy, float seconds);
RpHAnimAnimation *RpHAnimAnimationCreate(int32_t typeId, int32_t numFrames, int32_t flags, float duration);
RwBool RpHAnimAnimationDestroy(RpHAnimAnimation *animation);
RpHAnimAnimation *RpHAnimAnimationStreamRead(RwStream *stream);

// ---------------------------------------------------------------- skins

RwBool RpSkinPluginAttach();
RpSkin *RpSkinGeometryGetSkin(RpGeometry *geometry); // null: not skinned
RpAtomic *RpSkinAtomicSetHAnimHierarchy(RpAtomic *atomic, RpHAnimHierarchy *hierarchy);
RpHAnimHierarchy *RpSkinAtomicGetHAnimHierarchy(const RpAtomic *atomic);
inline uint32_t RpSkinGetNumBones(const RpSkin *skin) { return skin->numBones; }
inline const float *RpSkinGetVertexBoneWeights(const RpSkin *skin) { return skin->weights; } // 4 a vertex
// Laid out like the weights: vertex 10 owns entries 40 to 43 in both arrays, and entry 41 here
// names the bone that weight 41 belongs to. One byte an index limits a skin to 256 bones.
inline const uint8_t *RpSkinGetVertexBoneIndices(const RpSkin *skin) { return skin->indices; }
// One matrix for each bone, RpSkinGetNumBones in all, in the order the bone indices use. Each
// takes a vertex from the skin's rest pose into the space of its bone.
inline const RwMatrix *RpSkinGetSkinToBoneMatrices(const RpSkin *skin) { return skin->inverseMatrices; }
