#include "fakerw/Rp.h"

#include "rwplatforms.h"

using namespace rw;

// ---------------------------------------------------------------- materials and lights

RpMaterial *RpMaterialCreate() { return Material::create(); }
RwBool RpMaterialDestroy(RpMaterial *material) { return material->destroy(), true; }
RpMaterial *RpMaterialSetTexture(RpMaterial *material, RwTexture *texture) {
    return material->setTexture(texture), material;
}
RpMaterial *RpMaterialSetColor(RpMaterial *material, const RwRGBA *color) { return material->color = *color, material; }

RpLight *RpLightCreate(int32_t type) { return Light::create(type); }
RwBool RpLightDestroy(RpLight *light) { return light->destroy(), true; }
RpLight *RpLightSetColor(RpLight *light, const RwRGBAf *color) {
    return light->setColor(color->red, color->green, color->blue), light;
}
RpLight *RpLightSetRadius(RpLight *light, float radius) { return light->radius = radius, light; }
RpLight *RpLightSetFlags(RpLight *light, uint32_t flags) { return light->flags = uint8_t(flags), light; }
RpLight *RpLightSetFrame(RpLight *light, RwFrame *frame) { return light->setFrame(frame), light; }

// ---------------------------------------------------------------- geometry

RpGeometry *RpGeometryCreate(int32_t numVertices, int32_t numTriangles, uint32_t flags) {
    return Geometry::create(numVertices, numTriangles, flags);
}
RwBool RpGeometryDestroy(RpGeometry *geometry) { return geometry->destroy(), true; }
RpGeometry *RpGeometryLock(RpGeometry *geometry, int32_t lockFlags) { return geometry->lock(lockFlags), geometry; }
RpGeometry *RpGeometryUnlock(RpGeometry *geometry) { return geometry->unlock(), geometry; }
RpGeometry *RpGeometryStreamRead(RwStream *stream) { return Geometry::streamRead(stream); }
int32_t RpGeometryAddMorphTargets(RpGeometry *geometry, int32_t count) {
    const int32_t first = geometry->numMorphTargets;
    geometry->addMorphTargets(count);
    return first;
}
int32_t RpGeometryAddMorphTarget(RpGeometry *geometry) { return RpGeometryAddMorphTargets(geometry, 1); }
RpGeometry *RpGeometrySetFlags(RpGeometry *geometry, uint32_t flags) { return geometry->flags = flags, geometry; }

const RpGeometry *RpGeometryTriangleSetVertexIndices(const RpGeometry *geometry, RpTriangle *triangle, uint16_t a,
                                                     uint16_t b, uint16_t c) {
    triangle->v[0] = a;
    triangle->v[1] = b;
    triangle->v[2] = c;
    return geometry;
}

RpGeometry *RpGeometryTriangleSetMaterial(RpGeometry *geometry, RpTriangle *triangle, RpMaterial *material) {
    int32_t index = geometry->materialList.findIndex(material);
    if(index < 0)
        index = geometry->materialList.appendMaterial(material);
    if(index < 0)
        return nullptr;
    triangle->material = uint16_t(index);
    return geometry;
}

const RpGeometry *RpGeometryForAllMaterials(const RpGeometry *geometry, RpMaterialCallBack callback, void *data) {
    for(int32_t i = 0; i < geometry->materialList.count; i++)
        if(!callback(geometry->materialList.materials[i], data))
            break;
    return geometry;
}

RpMorphTarget *RpMorphTargetSetBoundingSphere(RpMorphTarget *target, const RwSphere *sphere) {
    return target->boundingSphere = *sphere, target;
}
const RpMorphTarget *RpMorphTargetCalcBoundingSphere(const RpMorphTarget *target, RwSphere *sphere) {
    return *sphere = target->calculateBoundingSphere(), target;
}

// ---------------------------------------------------------------- clumps

RpClump *RpClumpCreate() { return Clump::create(); }
RwBool RpClumpDestroy(RpClump *clump) { return clump->destroy(), true; }
RpClump *RpClumpClone(RpClump *clump) { return clump->clone(); }
RpClump *RpClumpRender(RpClump *clump) { return clump->render(), clump; }
RpClump *RpClumpStreamRead(RwStream *stream) { return Clump::streamRead(stream); }
RpClump *RpClumpAddAtomic(RpClump *clump, RpAtomic *atomic) { return clump->addAtomic(atomic), clump; }
RpClump *RpClumpRemoveAtomic(RpClump *clump, RpAtomic *atomic) { return clump->removeAtomic(atomic), clump; }
RpClump *RpClumpSetFrame(RpClump *clump, RwFrame *frame) { return clump->setFrame(frame), clump; }
int32_t RpClumpGetNumAtomics(RpClump *clump) { return clump->countAtomics(); }
RpClump *RpClumpForAllAtomics(RpClump *clump, RpAtomicCallBack callback, void *data) {
    for(Atomic *atomic : each(clump->atomics, &Atomic::inClump))
        if(!callback(atomic, data))
            break;
    return clump;
}
int32_t RpClumpRegisterPlugin(int32_t size, uint32_t id, PluginConstructor constructor, PluginDestructor destructor,
                              PluginCopy copy) {
    return Clump::s_plglist.registerPlugin(size, id, constructor, destructor, copy);
}
int32_t RpClumpRegisterPluginStream(uint32_t id, PluginStreamRead read, PluginStreamWrite write,
                                    PluginStreamGetSize getSize) {
    return Clump::s_plglist.registerStream(id, read, write, getSize);
}

// ---------------------------------------------------------------- atomics

RpAtomic *RpAtomicCreate() { return Atomic::create(); }
RwBool RpAtomicDestroy(RpAtomic *atomic) { return atomic->destroy(), true; }
RpAtomic *RpAtomicClone(RpAtomic *atomic) { return atomic->clone(); }
RpAtomic *RpAtomicSetGeometry(RpAtomic *atomic, RpGeometry *geometry, uint32_t flags) {
    return atomic->setGeometry(geometry, flags), atomic;
}
RpAtomic *RpAtomicSetFrame(RpAtomic *atomic, RwFrame *frame) {
    atomic->setFrame(frame);
    atomic->privateFlags |= Atomic::WORLD_SPHERE_STALE;
    return atomic;
}
RpAtomic *RpAtomicSetFlags(RpAtomic *atomic, uint32_t flags) { return atomic->flags = uint8_t(flags), atomic; }
void RpAtomicSetRenderCallBack(RpAtomic *atomic, RpAtomicRenderCallBack callback) { atomic->setRenderCB(callback); }
RpAtomic *RpAtomicRender(RpAtomic *atomic) { return atomic->render(), atomic; }
RpAtomic *AtomicDefaultRenderCallBack(RpAtomic *atomic) { return Atomic::defaultRenderCB(atomic), atomic; }
int32_t RpAtomicRegisterPlugin(int32_t size, uint32_t id, PluginConstructor constructor, PluginDestructor destructor,
                               PluginCopy copy) {
    return Atomic::s_plglist.registerPlugin(size, id, constructor, destructor, copy);
}

// ---------------------------------------------------------------- the world

RpWorld *RpWorldCreate(RwBBox *) { return World::create(); }
RwBool RpWorldDestroy(RpWorld *world) { return world->destroy(), true; }
RpWorld *RpWorldAddCamera(RpWorld *world, RwCamera *camera) { return world->addCamera(camera), world; }
RpWorld *RpWorldRemoveCamera(RpWorld *world, RwCamera *camera) { return world->removeCamera(camera), world; }
RpWorld *RpWorldAddLight(RpWorld *world, RpLight *light) { return world->addLight(light), world; }
RpWorld *RpWorldRemoveLight(RpWorld *world, RpLight *light) { return world->removeLight(light), world; }
RwBool RpWorldPluginAttach() {
    registerMeshPlugin();
    registerNativeDataPlugin();
    registerAtomicRightsPlugin();
    registerMaterialRightsPlugin();
    xbox::registerVertexFormatPlugin();
    return true;
}

// ---------------------------------------------------------------- material effects

RwBool RpMatFXPluginAttach() { return registerMatFXPlugin(), true; }
RpAtomic *RpMatFXAtomicEnableEffects(RpAtomic *atomic) { return MatFX::enableEffects(atomic), atomic; }
RpMatFXMaterialFlags RpMatFXMaterialGetEffects(const RpMaterial *material) {
    return RpMatFXMaterialFlags(MatFX::getEffects(material));
}
RpMaterial *RpMatFXMaterialSetEffects(RpMaterial *material, RpMatFXMaterialFlags effects) {
    return MatFX::setEffects(material, effects), material;
}

// A material that has no effects yet has no record to write into.
template <class Function>
static RpMaterial *changeEffects(RpMaterial *material, Function function) {
    if(MatFX *matfx = MatFX::get(material))
        function(matfx);
    return material;
}

RpMaterial *RpMatFXMaterialSetupEnvMap(RpMaterial *material, RwTexture *texture, RwFrame *frame, RwBool,
                                       float coefficient) {
    return changeEffects(material, [=](MatFX *matfx) {
        matfx->setEnvTexture(texture);
        matfx->setEnvFrame(frame);
        matfx->setEnvCoefficient(coefficient);
    });
}
RpMaterial *RpMatFXMaterialSetEnvMapFrame(RpMaterial *material, RwFrame *frame) {
    return changeEffects(material, [=](MatFX *matfx) { matfx->setEnvFrame(frame); });
}
RpMaterial *RpMatFXMaterialSetEnvMapFrameBufferAlpha(RpMaterial *material, RwBool useFrameBufferAlpha) {
    return changeEffects(material, [=](MatFX *matfx) { matfx->setEnvFBAlpha(useFrameBufferAlpha); });
}
RpMaterial *RpMatFXMaterialSetEnvMapCoefficient(RpMaterial *material, float coefficient) {
    return changeEffects(material, [=](MatFX *matfx) { matfx->setEnvCoefficient(coefficient); });
}
float RpMatFXMaterialGetEnvMapCoefficient(const RpMaterial *material) {
    const MatFX *matfx = MatFX::get(material);
    return matfx ? matfx->getEnvCoefficient() : 0.0f;
}

// ---------------------------------------------------------------- bones and keyframes

RwBool RpHAnimPluginAttach() { return registerHAnimPlugin(), true; }
int32_t RpHAnimFrameGetID(RwFrame *frame) { return HAnimData::get(frame)->id; }
RwBool RpHAnimFrameSetHierarchy(RwFrame *frame, RpHAnimHierarchy *hierarchy) {
    return HAnimData::get(frame)->hierarchy = hierarchy, true;
}
RpHAnimHierarchy *RpHAnimFrameGetHierarchy(RwFrame *frame) { return HAnimHierarchy::get(frame); }
int32_t RpHAnimIDGetIndex(RpHAnimHierarchy *hierarchy, int32_t id) { return hierarchy->getIndex(id); }
RwBool RpHAnimHierarchyUpdateMatrices(RpHAnimHierarchy *hierarchy) { return hierarchy->updateMatrices(), true; }
RpHAnimHierarchy *RpHAnimHierarchySetFlags(RpHAnimHierarchy *hierarchy, RpHAnimHierarchyFlag flags) {
    return hierarchy->flags = flags, hierarchy;
}
RwBool RpHAnimHierarchySetCurrentAnim(RpHAnimHierarchy *hierarchy, RpHAnimAnimation *animation) {
    return hierarchy->interpolator->setCurrentAnim(animation), true;
}
RwBool RpHAnimHierarchyAddAnimTime(RpHAnimHierarchy *hierarchy, float seconds) {
    return hierarchy->interpolator->addTime(seconds), true;
}
RpHAnimAnimation *RpHAnimAnimationCreate(int32_t typeId, int32_t numFrames, int32_t flags, float duration) {
    return Animation::create(AnimInterpolatorInfo::find(typeId), numFrames, flags, duration);
}
RwBool RpHAnimAnimationDestroy(RpHAnimAnimation *animation) { return animation->destroy(), true; }
RpHAnimAnimation *RpHAnimAnimationStreamRead(RwStream *stream) { return Animation::streamRead(stream); }

// ---------------------------------------------------------------- skins

RwBool RpSkinPluginAttach() { return registerSkinPlugin(), true; }
RpSkin *RpSkinGeometryGetSkin(RpGeometry *geometry) { return Skin::get(geometry); }
RpAtomic *RpSkinAtomicSetHAnimHierarchy(RpAtomic *atomic, RpHAnimHierarchy *hierarchy) {
    *pluginData<HAnimHierarchy *>(atomic, skinGlobals.atomicOffset) = hierarchy;
    return atomic;
}
RpHAnimHierarchy *RpSkinAtomicGetHAnimHierarchy(const RpAtomic *atomic) {
    return *pluginData<HAnimHierarchy *>(atomic, skinGlobals.atomicOffset);
}
