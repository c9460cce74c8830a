/*
 * Builds a box of 24 vertices, four to a side, so that each side has its own normals and texture
 * coordinates. Corners are computed from a normal and an up direction per side, then two triangles
 * join every four of them. The caller owns the geometry that comes back.
 */
#pragma once

#include "rw.h"

// A box around the origin whose sides all show the texture the right way up; lit, prelit black.
inline rw::Geometry *makeSampleBox(rw::float32 halfSide, rw::Texture *texture) {
    using namespace rw;

    static const V3d sides[6][2] = { { { 0, 0, -1 }, { 0, 1, 0 } }, { { 0, 0, 1 }, { 0, 1, 0 } },
                                     { { 1, 0, 0 }, { 0, 1, 0 } },  { { -1, 0, 0 }, { 0, 1, 0 } },
                                     { { 0, 1, 0 }, { 0, 0, 1 } },  { { 0, -1, 0 }, { 0, 0, 1 } } }; // normal, up
    Geometry *geometry = Geometry::create(
        24, 12, Geometry::POSITIONS | Geometry::NORMALS | Geometry::PRELIT | Geometry::LIGHT | Geometry::TEXTURED);
    for(int32 i = 0; i < 24; i++) {
        const V3d &normal = sides[i / 4][0], &up = sides[i / 4][1], right = cross(up, normal);
        const float32 x = i % 2, y = i / 2 % 2; // of the texture
        // Corners run top left, top right, bottom left, bottom right: x = 0 and y = 0 give normal
        // - right + up.
        const V3d corner = add(normal, add(scale(right, 2 * x - 1), scale(up, 1 - 2 * y)));
        geometry->morphTargets[0].vertices[i] = scale(corner, halfSide);
        geometry->morphTargets[0].normals[i] = normal;
        geometry->texCoords[0][i] = { x, y };
        geometry->colors[i] = { 0, 0, 0, 255 };
    }
    for(int32 i = 0; i < 6; i++) {
        const uint16 a = uint16(i * 4), b = a + 1, c = a + 2, d = a + 3;
        // Both triangles run anticlockwise when seen from outside.
        geometry->triangles[i * 2] = { { a, c, b }, 0 };
        geometry->triangles[i * 2 + 1] = { { b, c, d }, 0 };
    }
    Material *material = Material::create();
    material->setTexture(texture);
    geometry->materialList.appendMaterial(material);
    // The list holds its own reference, so this gives up the one from create.
    material->destroy();
    geometry->calculateBoundingSphere();
    geometry->unlock();
    return geometry;
}
