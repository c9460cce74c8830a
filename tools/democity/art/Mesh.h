#pragma once

#include "formats/Collision.h"
#include "formats/Model.h"

#include <string>
#include <vector>

// Geometry while the city is being made: 32-bit indices, a normal for the light baker, any number of textures.
namespace democity {

struct MeshVertex {
    Vec3 pos, normal;
    Vec2 uv;
    Vec3 light{ 0.25f, 0.25f, 0.25f }; // baked; 1 is full brightness
    float glow = 0;                    // light of its own, such as a lit window; the baker leaves it
};

struct MeshFace {
    uint32_t a, b, c; // counter-clockwise seen from its front
    uint16_t texture;
    bool isSmall = false; // nobody sees from 85 m away whether it is there
};

// A part of a texture that holds several pictures.
struct CellArea {
    float u0, v0, u1, v1; // v0 is the top
};

class Mesh {
public:
    std::vector<MeshVertex> vertices;
    std::vector<MeshFace> faces;
    std::vector<std::string> textures;
    bool addsSmallParts = false; // what is added now: see SmallParts

    bool IsEmpty() const { return faces.empty(); }
    uint16_t Texture(const std::string &name);
    Mesh WithoutSmallParts() const;

    // Corners counter-clockwise from the front's bottom left; u runs from a to b, v from a to d.
    void Quad(const std::string &texture, Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec2 uvA, Vec2 uvC, float glow = 0);
    void Quad(const std::string &texture, Vec3 a, Vec3 b, Vec3 c, Vec3 d, CellArea area, float glow = 0) {
        Quad(texture, a, b, c, d, { area.u0, area.v1 }, { area.u1, area.v0 }, glow);
    }
    void Triangle(const std::string &texture, Vec3 a, Vec3 b, Vec3 c, Vec2 uvA, Vec2 uvB, Vec2 uvC);

    void Append(const Mesh &other, const Matrix &place = {});
    Vec3 Low() const;
    Vec3 High() const;

    // As a model stores it: positions relative to an origin, equal vertices joined.
    ModelGeometry ToGeometry(Vec3 origin) const;
};

// What is added to the mesh while this one lives is small.
class SmallParts {
public:
    explicit SmallParts(Mesh &mesh, bool areSmall = true) : m_mesh(mesh), m_before(mesh.addsSmallParts) {
        mesh.addsSmallParts = areSmall;
    }
    ~SmallParts() { m_mesh.addsSmallParts = m_before; }
    SmallParts(const SmallParts &) = delete;

private:
    Mesh &m_mesh;
    const bool m_before;
};

// Solid parts that things bump into, built beside the mesh.
class Solid {
public:
    std::vector<Vec3> vertices;
    std::vector<CollisionFace> faces;
    std::vector<CollisionBox> boxes;
    std::vector<CollisionSphere> spheres;

    void Triangle(Vec3 a, Vec3 b, Vec3 c, uint8_t surface);
    void Quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d, uint8_t surface);
    void Append(const Solid &other, const Matrix &place = {});

    // Boxes and spheres are moved, not turned: turned things use faces.
    Collision ToCollision(Vec3 origin) const;
};

} // namespace democity
