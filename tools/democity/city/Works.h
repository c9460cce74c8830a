#pragma once

#include "art/FarAtlas.h"
#include "city/Town.h"

namespace democity {

constexpr FarColour NOT_FAR = NUM_FAR_COLOURS; // too small to be seen from afar

// Builds with large simple parts in a frame of its own: x to the right, y away from who looks at the front, z up.
// Every part becomes something to see, to bump into, and, when it is large, to see from afar.
class Works {
public:
    Works(Piece &piece, Vec3 origin, float heading) : m_piece(piece), m_place(Matrix::Turned(origin, heading)) {}

    // The texture repeats every `tile` metres.
    void Box(const char *texture, Vec3 low, Vec3 high, float tile, FarColour far = NOT_FAR, bool solid = true);
    // Counter-clockwise from the front; u from a to b, v from d to a.
    void Quad(const char *texture, Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec2 repeats, FarColour far = NOT_FAR,
              bool solid = false);
    // The same with a part of a picture: from the front's bottom left to its top right.
    void Quad(const char *texture, Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec2 uvLow, Vec2 uvHigh, FarColour far);
    // An upright one at a distance from the origin, from its bottom left to its top right: signs, doors.
    void Picture(const char *texture, Vec2 low, Vec2 high, float y) {
        Quad(texture, { low.x, y, low.y }, { high.x, y, low.y }, { high.x, y, high.y }, { low.x, y, high.y }, { 1, 1 });
    }
    void TwoSided(const char *texture, Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec2 repeats);
    void Triangle(const char *texture, Vec3 a, Vec3 b, Vec3 c, float tile, FarColour far = NOT_FAR, bool solid = false);
    // A saddle roof over a rectangle, its ridge along y or x, passing the walls by `over`. Gables in the wall's
    // texture.
    void Saddle(const char *roof, const char *gable, Vec2 low, Vec2 high, float eaves, float ridge, bool alongY,
                float over, float tile, FarColour far);
    // Four slopes that meet in a point.
    void Pyramid(const char *texture, Vec2 low, Vec2 high, float foot, float top, float tile, FarColour far);
    void Tube(const char *texture, Vec3 foot, float radius, float topRadius, float height, int sides, Vec2 repeats,
              FarColour far = NOT_FAR, bool cap = true);
    // A beam with four sides of lattice work, or solid ones.
    void Beam(const char *texture, Vec3 from, Vec3 to, float thickness, float tile, FarColour far = NOT_FAR,
              bool solid = true, float share = 1); // of the picture's width
    // Thin, on see-through strips: it grows faint in the distance, where a beam would fall into dashes.
    void Rope(const char *texture, Vec3 from, Vec3 to, float thickness);
    // The same where it is near, from a part of a picture.
    void Cable(const char *texture, Vec3 from, Vec3 to, float thickness, float uFrom, float uTo) {
        AddRope(m_piece.mesh, texture, from, to, thickness, uFrom, uTo);
    }
    // Down from a landing towards the viewer; one walks on a slope.
    void Steps(const char *texture, float x0, float x1, float y, float top, int count, float tile);
    void Light(Vec3 a, Vec3 b, Vec3 c, Vec3 d, const char *texture, float glow); // a pane that shines in the evening

    // Seen from afar only.
    void AddFar(FarColour colour, const char *texture, std::initializer_list<Vec3> corners,
                CellArea part = { 0, 0, 1, 1 });
    // Where no rain falls, as a box of the map.
    Room Roofed(Vec3 low, Vec3 high) const;

    Vec3 At(Vec3 p) const { return m_place.Point(p); }
    Vec2 At(Vec2 p) const { return m_place.Point({ p, 0 }).Flat(); }
    float Heading(float own = 0) const { return TurnOfY(m_place.up.Flat()) + own; }
    Piece &Target() { return m_piece; }

private:
    void AddRope(Mesh &mesh, const char *texture, Vec3 from, Vec3 to, float thickness, float uFrom, float uTo);

    Piece &m_piece;
    Matrix m_place;
};

} // namespace democity
