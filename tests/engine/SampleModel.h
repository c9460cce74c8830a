/*
 * Makes a small clump for tests and puts clumps through what a program does with them. The clump
 * is built from the frames up: skeleton, skinned bar, triangle with an effect, then the atomics,
 * light and camera that hang on the frames. Two helpers turn geometry into the PS2 form and back
 * by lending each atomic another pipeline. The last function makes a clump plain, uses a copy of
 * it and writes the clump itself to memory, comparing the length announced with the length
 * written.
 */
#pragma once

#include "rw.h"

#include <initializer_list>

// A skinned bar with everything that a model file can hold: bones, a second geometry with material effects, a light and
// a camera. Made with the engine's own functions, so it follows rw::version.
inline rw::Clump *makeSampleClump() {
    using namespace rw;

    const auto makeFrame = [](Frame *parent, float32 x, int32 id) {
        Frame *frame = Frame::create();
        const V3d place = { x, 0, 0 };
        frame->translate(&place, COMBINE_REPLACE);
        HAnimData::get(frame)->id = id;
        if(parent)
            parent->addChild(frame);
        return frame;
    };
    // Places are relative to the parent, so hip, chest and the last frame stand at x = 1, 2 and 3.
    // The root's id of -1 is none of the bones' ids below.
    Frame *root = makeFrame(nullptr, 0, -1), *hip = makeFrame(root, 1, 10), *chest = makeFrame(hip, 1, 11);
    makeFrame(chest, 1, 12);

    const int32 flags[] = { HAnimHierarchy::PUSH, 0, HAnimHierarchy::POP }, ids[] = { 10, 11, 12 };
    HAnimHierarchy *hierarchy = HAnimHierarchy::create(3, flags, ids, 0, 36);
    hierarchy->parentFrame = hip;
    HAnimData::get(hip)->hierarchy = hierarchy;

    // Two rings of four vertices.
    Geometry *bar = Geometry::create(8, 8,
                                     Geometry::POSITIONS | Geometry::NORMALS | Geometry::PRELIT | Geometry::TEXTURED |
                                         Geometry::LIGHT | Geometry::MODULATE);
    for(int32 i = 0; i < 8; i++) {
        // Vertices 0 to 3 go round the ring: (y, z) is (1, 1), (1, -1), (-1, -1), (-1, 1). Vertex
        // 4 starts again at x = 3.
        const V3d corner = { i < 4 ? 0.0f : 3.0f, i % 4 < 2 ? 1.0f : -1.0f, (i + 1) % 4 < 2 ? 1.0f : -1.0f };
        bar->morphTargets[0].vertices[i] = corner;
        bar->morphTargets[0].normals[i] = normalize({ 0, corner.y, corner.z });
        bar->texCoords[0][i] = { i * 0.125f, 0.5f };
        bar->colors[i] = { uint8(i * 30), 20, 30, 255 };
    }
    Material *red = Material::create(), *green = Material::create();
    red->color = { 255, 0, 0, 255 };
    green->color = { 0, 255, 0, 128 };
    // Red is listed twice, which gives three slots for two materials; the triangles use slots 0 to
    // 2.
    for(Material *material : { red, green, red })
        bar->materialList.appendMaterial(material);
    for(int32 i = 0; i < 4; i++) {
        // The remainder closes the ring: for i = 3 the edge goes from vertex 3 back to 0.
        const uint16 a = i, b = (i + 1) % 4;
        bar->triangles[2 * i] = { { a, b, uint16(a + 4) }, uint16(i % 3) };
        bar->triangles[2 * i + 1] = { { b, uint16(b + 4), uint16(a + 4) }, 1 };
    }
    bar->unlock();
    bar->calculateBoundingSphere();

    Skin *skin = static_cast<Skin *>(RW_MUST_ALLOC(sizeof(Skin), 0));
    skin->init(3, 3, 8);
    for(int32 i = 0; i < 8; i++) {
        // Each ring follows the bone at its own end by three quarters and the middle bone by one,
        // which adds up to 1.
        skin->indices[i * 4] = i < 4 ? 0 : 2;
        skin->indices[i * 4 + 1] = 1;
        skin->weights[i * 4] = 0.75f;
        skin->weights[i * 4 + 1] = 0.25f;
    }
    for(int32 i = 0; i < 3; i++) {
        skin->inverseMatrices[i] = identMat;
        skin->inverseMatrices[i].flags = Matrix::ORTHONORMAL;
        // Bones are measured from the hip: the third stands 2 away, so its inverse moves by -2.
        skin->inverseMatrices[i].pos.x = -float32(i);
    }
    // Both look through the weights and indices, so they follow the loop that fills them.
    skin->findNumWeights(8);
    skin->findUsedBones(8);
    *pluginData<Skin *>(bar, skinGlobals.geometryOffset) = skin;

    Geometry *triangle = Geometry::create(3, 1, Geometry::POSITIONS);
    const V3d corners[3] = { { 0, 0, 0 }, { 1, 0, 0 }, { 0, 1, 0 } };
    for(int32 i = 0; i < 3; i++)
        triangle->morphTargets[0].vertices[i] = corners[i];
    triangle->triangles[0] = { { 0, 1, 2 }, 0 };
    Material *shiny = Material::create();
    MatFX::setEffects(shiny, MatFX::BUMPENVMAP);
    MatFX::get(shiny)->setEnvCoefficient(0.5f);
    triangle->materialList.appendMaterial(shiny);
    triangle->unlock();
    triangle->calculateBoundingSphere();

    Clump *clump = Clump::create();
    clump->setFrame(root);
    const auto addAtomic = [clump](Geometry *geometry, Frame *frame) {
        Atomic *atomic = Atomic::create();
        atomic->setFrame(frame);
        atomic->setGeometry(geometry, 0);
        clump->addAtomic(atomic);
        return atomic;
    };
    Skin::setPipeline(addAtomic(bar, root), 1);
    MatFX::enableEffects(addAtomic(triangle, chest));
    addAtomic(triangle, hip);
    // Lists and atomics hold references of their own. What was made here is given up once, red
    // too, though it is listed twice.
    for(Material *material : { red, green, shiny })
        material->destroy();
    bar->destroy();
    triangle->destroy();

    Light *lamp = Light::create(Light::SPOT);
    lamp->radius = 9;
    lamp->setColor(1, 0.5f, 0.25f);
    lamp->setAngle(0.5f);
    lamp->setFrame(chest);
    clump->addLight(lamp);
    Camera *camera = Camera::create();
    camera->setFarPlane(300);
    camera->setFrame(hip);
    clump->addCamera(camera);
    return clump;
}

// Its geometry as another platform stores it, and back.
inline void convertGeometry(rw::Clump *clump, void (rw::Atomic::*step)()) {
    using namespace rw;
    for(Atomic *atomic : each(clump->atomics, &Atomic::inClump)) {
        // The step works through whichever pipeline is set, so the atomic's own one is kept aside
        // and put back afterwards.
        ObjPipeline *pipeline = atomic->pipeline;
        atomic->pipeline = Skin::get(atomic->geometry) ? skinGlobals.pipelines[PLATFORM_PS2]
                                                       : engine->driver[PLATFORM_PS2]->defaultPipeline;
        (atomic->*step)();
        atomic->pipeline = pipeline;
    }
}
inline void makeNative(rw::Clump *clump) { convertGeometry(clump, &rw::Atomic::instance); }
inline void makePlain(rw::Clump *clump) { convertGeometry(clump, &rw::Atomic::uninstance); }

// What happens to a model that was loaded: it is posed, cloned, drawn, edited and written. Answers whether the written
// file is as long as it says.
inline bool useClump(rw::Clump *clump) {
    using namespace rw;

    makePlain(clump);
    if(HAnimHierarchy *bones = HAnimHierarchy::find(clump->getFrame())) {
        bones->attach();
        bones->updateMatrices();
    }
    Clump *copy = clump->clone();
    copy->render();
    for(Atomic *atomic : each(copy->atomics, &Atomic::inClump)) {
        atomic->getWorldBoundingSphere();
        Geometry *geometry = atomic->geometry;
        if(!(geometry->flags & (Geometry::NATIVE | Geometry::TRISTRIP))) {
            // Unlocking after a change of triangles builds the meshes anew. Native data and strips
            // are left as they are.
            geometry->lock(Geometry::LOCK_TRIANGLES);
            geometry->unlock();
        }
    }
    const uint32 size = 12 + clump->streamGetSize();
    uint8 *bytes = static_cast<uint8 *>(RW_MUST_ALLOC(size, LIFE_CALL));
    StreamMemory stream;
    clump->streamWrite(stream.open(bytes, 0, size));
    // From here on the stream's position matters, not the bytes.
    RW_FREE(bytes);
    copy->destroy();
    // Updates the frames that still wait for it, now that those of the copy are gone.
    Frame::syncDirty();
    return stream.tell() == size;
}
