#include "rw/CoarserGeometry.h"

#include "fakerw/Rp.h"

#include <algorithm>
#include <meshoptimizer.h>
#include <vector>

namespace {

const float ANY_ERROR = 1.0f; // the share alone decides

// Corners of triangles, three each, all with the same material.
std::vector<unsigned> Simplify(const std::vector<unsigned> &corners, const RpGeometry *geometry, float share) {
    const float *vertices = &RpGeometryGetMorphTarget(geometry, 0)->vertices->x;
    const size_t numVertices = RpGeometryGetNumVertices(geometry), stride = sizeof(RwV3d);
    const size_t wanted = std::max<size_t>(size_t(corners.size() / 3 * share), 1) * 3;
    std::vector<unsigned> result(corners.size());
    size_t count = meshopt_simplify(result.data(), corners.data(), corners.size(), vertices, numVertices, stride,
                                    wanted, ANY_ERROR, 0, nullptr);
    // Many small parts keep at least a few triangles each. The other way may join them.
    if(count > wanted + wanted / 2)
        count = meshopt_simplifySloppy(result.data(), corners.data(), corners.size(), vertices, numVertices, stride,
                                       wanted, ANY_ERROR, nullptr);
    result.resize(count);
    return result;
}

struct Surface {
    std::vector<RpTriangle> triangles;
    std::vector<unsigned> origins; // of the new vertices: only those that are still used
};

// Each material's triangles by themselves.
Surface SimplifyEachMaterial(const RpGeometry *geometry, float share) {
    Surface result;
    std::vector<int> places(RpGeometryGetNumVertices(geometry), -1); // among the new vertices
    std::vector<unsigned> corners;
    for(int32_t material = 0; material < geometry->materialList.count; material++) {
        corners.clear();
        for(int32_t i = 0; i < RpGeometryGetNumTriangles(geometry); i++)
            if(geometry->triangles[i].material == material)
                corners.insert(corners.end(), std::begin(geometry->triangles[i].v), std::end(geometry->triangles[i].v));
        if(corners.empty())
            continue;
        const std::vector<unsigned> kept = Simplify(corners, geometry, share);
        for(size_t i = 0; i < kept.size(); i += 3) {
            RpTriangle &triangle = result.triangles.emplace_back();
            triangle.material = uint16_t(material);
            for(int k = 0; k < 3; k++) {
                int &place = places[kept[i + k]];
                if(place < 0) {
                    place = int(result.origins.size());
                    result.origins.push_back(kept[i + k]);
                }
                triangle.v[k] = uint16_t(place);
            }
        }
    }
    return result;
}

template <class T>
void CopyEach(T *to, const T *from, const std::vector<unsigned> &origins, size_t perVertex = 1) {
    for(size_t i = 0; to && i < origins.size(); i++)
        std::copy_n(from + origins[i] * perVertex, perVertex, to + i * perVertex);
}

void CopySkin(RpGeometry *to, const RpSkin *skin, const std::vector<unsigned> &origins) {
    RpSkin *copy = rw::allocateSkin(to, rw::skinGlobals.geometryOffset);
    copy->init(skin->numBones, skin->numUsedBones, int32_t(origins.size()));
    copy->numWeights = skin->numWeights;
    std::copy_n(skin->usedBones, skin->numUsedBones, copy->usedBones);
    std::copy_n(skin->inverseMatrices, skin->numBones, copy->inverseMatrices);
    CopyEach(copy->indices, skin->indices, origins, 4);
    CopyEach(copy->weights, skin->weights, origins, 4);
}

} // namespace

RpGeometry *MakeCoarserGeometry(RpGeometry *geometry, float share) {
    if((RpGeometryGetFlags(geometry) & RpGeometry::NATIVE) || RpGeometryGetNumTriangles(geometry) < 2)
        return nullptr;
    const auto [triangles, origins] = SimplifyEachMaterial(geometry, share);
    if(triangles.empty() || triangles.size() >= size_t(RpGeometryGetNumTriangles(geometry)))
        return nullptr;

    const uint32_t flags = RpGeometryGetFlags(geometry) & ~RpGeometry::TRISTRIP;
    RpGeometry *coarser = RpGeometryCreate(int32_t(origins.size()), int32_t(triangles.size()),
                                           flags | uint32_t(geometry->numTexCoordSets) << 16);
    if(!coarser)
        return nullptr;
    for(int32_t i = 0; i < geometry->materialList.count; i++)
        coarser->materialList.appendMaterial(geometry->materialList.materials[i]);
    std::copy(triangles.begin(), triangles.end(), coarser->triangles);
    CopyEach(coarser->colors, geometry->colors, origins);
    for(int32_t i = 0; i < geometry->numTexCoordSets; i++)
        CopyEach(coarser->texCoords[i], geometry->texCoords[i], origins);
    const RpMorphTarget &shape = *RpGeometryGetMorphTarget(geometry, 0);
    RpMorphTarget &newShape = *RpGeometryGetMorphTarget(coarser, 0);
    CopyEach(newShape.vertices, shape.vertices, origins);
    CopyEach(newShape.normals, shape.normals, origins);
    newShape.boundingSphere = shape.boundingSphere;
    if(const RpSkin *skin = RpSkinGeometryGetSkin(geometry))
        CopySkin(coarser, skin, origins);
    RpGeometryLock(coarser, RpGeometry::LOCK_ALL);
    RpGeometryUnlock(coarser); // makes the meshes
    return coarser;
}
