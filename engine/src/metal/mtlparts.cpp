#include "metal/mtlglobals.h"

#include <algorithm>
#include <cmath>

// Where the processor draws, a corner that nobody sees costs as much as any other. So solid models are cut into parts
// that face one way, and those that show their backs or are hidden stay away.

namespace rw {
namespace mtl {

bool (*isBoxHidden)(const BBox &box, const Matrix &toPicture);

static const int32 PART_CORNERS = 16 * 3; // fewer make little difference

static V3d normalOf(const V3d *vertices, const uint16 *corners) {
    const V3d &a = vertices[corners[0]];
    return cross(sub(vertices[corners[1]], a), sub(vertices[corners[2]], a));
}

// The axis that it is turned to: 0 to 5.
static int32 directionOf(const V3d &normal) {
    const float32 along[3] = { normal.x, normal.y, normal.z };
    int32 axis = std::fabs(normal.x) > std::fabs(normal.y) ? 0 : 1;
    if(std::fabs(normal.z) > std::fabs(along[axis]))
        axis = 2;
    return axis * 2 + (along[axis] < 0.0f);
}

static void sortByDirection(const V3d *vertices, uint16 *corners, int32 count) {
    struct Corners {
        uint16 v[3];
    };
    Corners *triangles = reinterpret_cast<Corners *>(corners);
    std::stable_sort(triangles, triangles + count / 3, [vertices](const Corners &a, const Corners &b) {
        return directionOf(normalOf(vertices, a.v)) < directionOf(normalOf(vertices, b.v));
    });
}

static ModelPart makePart(const V3d *vertices, const uint16 *corners, int32 count) {
    ModelPart part = {};
    part.box.initialize(&vertices[corners[0]]);
    for(int32 i = 0; i < count; i++)
        part.box.addPoint(&vertices[corners[i]]);
    V3d sum = {};
    for(int32 i = 0; i < count; i += 3)
        sum = add(sum, normalize(normalOf(vertices, corners + i)));
    part.facing = normalize(sum);
    float32 least = 1.0f;
    for(int32 i = 0; i < count; i += 3) {
        const V3d normal = normalOf(vertices, corners + i);
        if(dot(normal, normal) > 0.0f)
            least = std::min(least, dot(part.facing, normalize(normal)));
    }
    part.spread = least > 0.1f ? std::sqrt(std::max(1.0f - least * least, 0.0f)) : 2.0f;
    return part;
}

std::vector<ModelPart> cutIntoParts(const V3d *vertices, uint16 *corners, int32 count) {
    std::vector<ModelPart> parts;
    if(count < 2 * PART_CORNERS)
        return parts;
    sortByDirection(vertices, corners, count);
    for(int32 i = 0; i < count; i += PART_CORNERS)
        parts.push_back(makePart(vertices, corners + i, std::min(PART_CORNERS, count - i)));
    return parts;
}

// way: from the camera to the part's centre.
static bool showsItsBack(const ModelPart &part, const V3d &centre, const V3d &way) {
    const float32 radius = length(sub(part.box.sup, centre));
    return dot(way, part.facing) >= part.spread * length(way) + radius;
}

RingSlice gatherSeenParts(const std::vector<ModelPart> &parts, const uint16 *corners, int32 count, const Matrix &world,
                          int32 *numSeen) {
    Matrix toPicture, toModel;
    Matrix::mult(&toPicture, &world, &engine->currentCamera->viewMatrix);
    Matrix::invert(&toModel, &world);
    V3d camera;
    V3d::transformPoints(&camera, &engine->currentCamera->getFrame()->getLTM()->pos, 1, &toModel);

    // From the camera outwards: a house's front hides the walls between it and its neighbours.
    struct SeenPart {
        float32 distance;
        int32 first;
    };
    static std::vector<SeenPart> seenParts;
    seenParts.clear();
    *numSeen = 0;
    for(size_t i = 0; i < parts.size(); i++) {
        const V3d centre = scale(add(parts[i].box.inf, parts[i].box.sup), 0.5f), way = sub(centre, camera);
        if(showsItsBack(parts[i], centre, way) || isBoxHidden(parts[i].box, toPicture))
            continue;
        const int32 first = int32(i) * PART_CORNERS;
        seenParts.push_back({ dot(way, way), first });
        *numSeen += std::min(PART_CORNERS, count - first);
    }
    if(seenParts.empty())
        return {};
    std::sort(seenParts.begin(), seenParts.end(),
              [](const SeenPart &a, const SeenPart &b) { return a.distance < b.distance; });
    const RingSlice slice = ringAlloc(uint32(*numSeen * sizeof(uint16)));
    uint16 *out = reinterpret_cast<uint16 *>(slice.data);
    if(out)
        for(const SeenPart &part : seenParts)
            out = std::copy(corners + part.first, corners + std::min(part.first + PART_CORNERS, count), out);
    return slice;
}

} // namespace mtl
} // namespace rw
