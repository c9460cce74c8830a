#include "art/Mesh.h"

#include "base/Problem.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <unordered_map>

namespace democity {

uint16_t Mesh::Texture(const std::string &name) {
    const auto found = std::find(textures.begin(), textures.end(), name);
    if(found != textures.end())
        return uint16_t(found - textures.begin());
    textures.push_back(name);
    return uint16_t(textures.size() - 1);
}

Mesh Mesh::WithoutSmallParts() const {
    Mesh mesh = *this;
    std::erase_if(mesh.faces, [](const MeshFace &face) { return face.isSmall; });
    return mesh; // only the corners that are still used are stored
}

void Mesh::Quad(const std::string &texture, Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec2 uvA, Vec2 uvC, float glow) {
    const uint32_t first = uint32_t(vertices.size());
    const Vec3 normal = Cross(c - a, d - b).Unit();
    const auto add = [&](Vec3 p, Vec2 uv) { vertices.push_back({ p, normal, uv, { 0.25f, 0.25f, 0.25f }, glow }); };
    add(a, uvA), add(b, { uvC.x, uvA.y }), add(c, uvC), add(d, { uvA.x, uvC.y });
    const uint16_t t = Texture(texture);
    faces.push_back({ first, first + 1, first + 2, t, addsSmallParts });
    faces.push_back({ first, first + 2, first + 3, t, addsSmallParts });
}

void Mesh::Triangle(const std::string &texture, Vec3 a, Vec3 b, Vec3 c, Vec2 uvA, Vec2 uvB, Vec2 uvC) {
    const uint32_t first = uint32_t(vertices.size());
    const Vec3 normal = Cross(b - a, c - a).Unit();
    vertices.push_back({ a, normal, uvA }), vertices.push_back({ b, normal, uvB }),
        vertices.push_back({ c, normal, uvC });
    faces.push_back({ first, first + 1, first + 2, Texture(texture), addsSmallParts });
}

void Mesh::Append(const Mesh &other, const Matrix &place) {
    const uint32_t first = uint32_t(vertices.size());
    std::vector<uint16_t> names;
    for(const std::string &name : other.textures)
        names.push_back(Texture(name));
    for(MeshVertex v : other.vertices) {
        v.pos = place.Point(v.pos);
        v.normal = place.Direction(v.normal).Unit();
        vertices.push_back(v);
    }
    for(const MeshFace &f : other.faces)
        faces.push_back({ f.a + first, f.b + first, f.c + first, names[f.texture], f.isSmall || addsSmallParts });
}

Vec3 Mesh::Low() const {
    Vec3 low{ 1e9f, 1e9f, 1e9f };
    for(const MeshVertex &v : vertices)
        low = Lowest(low, v.pos);
    return low;
}

Vec3 Mesh::High() const {
    Vec3 high{ -1e9f, -1e9f, -1e9f };
    for(const MeshVertex &v : vertices)
        high = Highest(high, v.pos);
    return high;
}

ModelGeometry Mesh::ToGeometry(Vec3 origin) const {
    ModelGeometry geometry;
    geometry.usesMaterialColour = false;
    for(const std::string &name : textures) {
        ModelMaterial material;
        material.texture = name;
        geometry.materials.push_back(material);
    }

    struct Key {
        std::array<float, 5> place;
        Rgba colour;
        bool operator==(const Key &) const = default;
    };
    struct KeyHash {
        size_t operator()(const Key &k) const {
            uint64_t h = uint64_t(k.colour.r) << 16 ^ uint64_t(k.colour.g) << 8 ^ k.colour.b;
            for(float f : k.place) {
                uint32_t bits;
                std::memcpy(&bits, &f, 4);
                h = (h ^ bits) * 0x9E3779B97F4A7C15ull;
                h ^= h >> 29;
            }
            return size_t(h);
        }
    };
    std::unordered_map<Key, uint16_t, KeyHash> known;
    const auto index = [&](uint32_t i) {
        const MeshVertex &v = vertices[i];
        const auto level = [&v](float light) { return uint8_t(Clamp(std::max(light, v.glow), 0, 1) * 255 + 0.5f); };
        const Vec3 p = v.pos - origin;
        const Key key{ { p.x, p.y, p.z, v.uv.x, v.uv.y },
                       { level(v.light.x), level(v.light.y), level(v.light.z), 255 } };
        const auto [place, isNew] = known.try_emplace(key, uint16_t(geometry.positions.size()));
        if(isNew) {
            Require(geometry.positions.size() < 65535, "a mesh has too many vertices");
            geometry.positions.push_back(p);
            geometry.uvs.push_back(v.uv);
            geometry.colours.push_back(key.colour);
        }
        return place->second;
    };
    for(const MeshFace &f : faces) {
        const ModelTriangle triangle{ { index(f.a), index(f.b), index(f.c) }, f.texture };
        if(triangle.v[0] != triangle.v[1] && triangle.v[1] != triangle.v[2] && triangle.v[2] != triangle.v[0])
            geometry.triangles.push_back(triangle);
    }
    return geometry;
}

void Solid::Triangle(Vec3 a, Vec3 b, Vec3 c, uint8_t surface) {
    const int first = int(vertices.size());
    vertices.insert(vertices.end(), { a, b, c });
    faces.push_back({ first, first + 1, first + 2, surface });
}

void Solid::Quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, uint8_t surface) {
    const int first = int(vertices.size());
    vertices.insert(vertices.end(), { a, b, c, d });
    faces.push_back({ first, first + 1, first + 2, surface });
    faces.push_back({ first, first + 2, first + 3, surface });
}

void Solid::Append(const Solid &other, const Matrix &place) {
    const int first = int(vertices.size());
    for(Vec3 v : other.vertices)
        vertices.push_back(place.Point(v));
    for(CollisionFace f : other.faces)
        faces.push_back({ f.a + first, f.b + first, f.c + first, f.surface });
    for(CollisionBox box : other.boxes)
        boxes.push_back({ place.pos + box.low, place.pos + box.high, box.surface, box.piece });
    for(CollisionSphere sphere : other.spheres)
        spheres.push_back({ sphere.radius, place.Point(sphere.centre), sphere.surface, sphere.piece });
}

Collision Solid::ToCollision(Vec3 origin) const {
    Collision collision;
    std::unordered_map<uint64_t, std::vector<int>> near; // corners on the same millimetre are one
    std::vector<int> joined;
    for(Vec3 v : vertices) {
        const Vec3 p = v - origin;
        const auto whole = [](float f) { return uint64_t(uint32_t(int32_t(std::lround(f * 1000)))); };
        const uint64_t key = whole(p.x) * 0x9E3779B97F4A7C15ull ^ whole(p.y) * 0xC2B2AE3D27D4EB4Full ^ whole(p.z);
        int found = -1;
        for(int i : near[key])
            if((collision.vertices[size_t(i)] - p).Length() < 0.002f)
                found = i;
        if(found < 0) {
            found = int(collision.vertices.size());
            collision.vertices.push_back(p);
            near[key].push_back(found);
        }
        joined.push_back(found);
    }
    for(const CollisionFace &f : faces) {
        const CollisionFace face{ joined[size_t(f.a)], joined[size_t(f.b)], joined[size_t(f.c)], f.surface };
        if(face.a != face.b && face.b != face.c && face.c != face.a)
            collision.faces.push_back(face);
    }
    for(CollisionBox box : boxes)
        collision.boxes.push_back({ box.low - origin, box.high - origin, box.surface, box.piece });
    for(CollisionSphere sphere : spheres)
        collision.spheres.push_back({ sphere.radius, sphere.centre - origin, sphere.surface, sphere.piece });
    return collision;
}

} // namespace democity
