#include "formats/Collision.h"

#include "base/Problem.h"

namespace democity {

void Collision::Include(Vec3 p) {
    low = Lowest(low, p);
    high = Highest(high, p);
}

Bytes WriteCollision(const std::string &modelName, Collision collision) {
    for(const CollisionSphere &sphere : collision.spheres) {
        const Vec3 r{ sphere.radius, sphere.radius, sphere.radius };
        collision.Include(sphere.centre - r), collision.Include(sphere.centre + r);
    }
    for(const CollisionBox &box : collision.boxes)
        collision.Include(box.low), collision.Include(box.high);
    for(Vec3 v : collision.vertices)
        collision.Include(v);
    Require(collision.low.x <= collision.high.x, "collision of %s has no bounds", modelName.c_str());
    const Vec3 centre = (collision.low + collision.high) * 0.5f;

    ByteWriter body;
    body.Field(modelName, 24);
    body.F32((collision.high - centre).Length());
    body.Point(centre);
    body.Point(collision.low), body.Point(collision.high);
    body.U32(uint32_t(collision.spheres.size()));
    for(const CollisionSphere &sphere : collision.spheres) {
        body.F32(sphere.radius), body.Point(sphere.centre);
        body.U8(sphere.surface), body.U8(sphere.piece), body.U16(0);
    }
    body.U32(0); // no lines
    body.U32(uint32_t(collision.boxes.size()));
    for(const CollisionBox &box : collision.boxes) {
        body.Point(box.low), body.Point(box.high);
        body.U8(box.surface), body.U8(box.piece), body.U16(0);
    }
    body.U32(uint32_t(collision.vertices.size()));
    for(Vec3 v : collision.vertices)
        body.Point(v);
    body.U32(uint32_t(collision.faces.size()));
    for(const CollisionFace &face : collision.faces) {
        // The game takes the normal from the clockwise side.
        body.I32(face.a), body.I32(face.c), body.I32(face.b);
        body.U8(face.surface), body.U8(0), body.U16(0);
    }
    Require(body.Data().size() <= 15360, "collision of %s has %zu bytes: split the model", modelName.c_str(),
            body.Data().size());

    ByteWriter out;
    out.Letters("COLL");
    out.U32(uint32_t(body.Data().size()));
    out.Raw(body.Data());
    return out.Take();
}

} // namespace democity
