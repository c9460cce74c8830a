/*
 * Builds simple solids as faces of one mesh, each solid dressed in a cell of the "props" picture.
 * Box, Bar and TwoSided are put together from Quad, while Tube only makes an outline and leaves
 * the rest to Turned, which writes vertices and faces itself. Calls add to the same mesh, so a
 * prop is made by calling them one after another.
 */
#include "art/Shape.h"

#include <algorithm>

namespace democity {

void Shape::Quad(PropCell cell, Vec3 a, Vec3 b, Vec3 c, Vec3 d, float glow) {
    const CellArea area = PropArea(cell);
    mesh.Quad("props", a, b, c, d, area, glow);
}

// The second face swaps a with b and c with d: it turns the other way round, yet still begins with
// the edge between a and b.
void Shape::TwoSided(PropCell cell, Vec3 a, Vec3 b, Vec3 c, Vec3 d) { Quad(cell, a, b, c, d), Quad(cell, b, a, d, c); }

// Six faces, each counter-clockwise from outside; the bottom is always among them. l must be the
// lower corner on each axis: with one axis swapped the faces would look inwards.
void Shape::Box(PropCell cell, Vec3 l, Vec3 h, float glow) {
    Quad(cell, { l.x, l.y, l.z }, { h.x, l.y, l.z }, { h.x, l.y, h.z }, { l.x, l.y, h.z }, glow);
    Quad(cell, { h.x, h.y, l.z }, { l.x, h.y, l.z }, { l.x, h.y, h.z }, { h.x, h.y, h.z }, glow);
    Quad(cell, { l.x, h.y, l.z }, { l.x, l.y, l.z }, { l.x, l.y, h.z }, { l.x, h.y, h.z }, glow);
    Quad(cell, { h.x, l.y, l.z }, { h.x, h.y, l.z }, { h.x, h.y, h.z }, { h.x, l.y, h.z }, glow);
    Quad(cell, { l.x, l.y, h.z }, { h.x, l.y, h.z }, { h.x, h.y, h.z }, { l.x, h.y, h.z }, glow);
    Quad(cell, { l.x, h.y, l.z }, { h.x, h.y, l.z }, { h.x, l.y, l.z }, { l.x, l.y, l.z }, glow);
}

// The cap is one more outline point on the axis at the same height, which Turned makes into a flat
// disc.
void Shape::Tube(PropCell cell, Vec3 foot, float radius, float topRadius, float height, int sides, bool cap) {
    std::vector<Vec2> outline{ { radius, 0 }, { topRadius, height } };
    if(cap)
        outline.push_back({ 0, height });
    Turned(cell, foot, outline, sides);
}

void Shape::Bar(PropCell cell, Vec3 from, Vec3 to, float thickness) {
    const Vec3 way = (to - from).Unit();
    // A cross product with a parallel vector is zero and has no direction, so a nearly upright bar
    // is measured against the x axis instead of z.
    const Vec3 x = Cross(way, std::abs(way.z) > 0.9f ? Vec3{ 1, 0, 0 } : Vec3{ 0, 0, 1 }).Unit() * (thickness / 2);
    const Vec3 y = Cross(way, x).Unit() * (thickness / 2);
    const Vec3 corners[] = { x * -1 - y, x - y, x + y, y - x };
    for(size_t i = 0; i < 4; i++) {
        const Vec3 a = corners[i], b = corners[(i + 1) % 4];
        Quad(cell, from + a, from + b, to + b, to + a);
    }
    Quad(cell, to + corners[0], to + corners[1], to + corners[2], to + corners[3]);
    // In reverse order, because this end faces away from the other.
    Quad(cell, from + corners[3], from + corners[2], from + corners[1], from + corners[0]);
}

// Walks the outline from the bottom up and lays a ring of faces between each pair of points. That
// direction makes the normals point outwards. The outline needs at least two points and some
// length.
void Shape::Turned(PropCell cell, Vec3 foot, const std::vector<Vec2> &outline, int sides) {
    // What stands on the ground may be knocked over: then one sees it from below.
    const Vec2 rim = outline.front();
    // The disc's own outline starts at radius 0, so this calls itself only once. It must come
    // before the halving below: each call halves the sides for itself, and the rims then match.
    if(rim.x > 0.08f && foot.z + rim.y < 0.05f)
        Turned(cell, foot, { { 0, rim.y }, rim }, sides);
    if(isForAfar)
        sides = std::max(sides / 2, 3);

    const CellArea area = PropArea(cell);
    const uint16_t t = mesh.Texture("props");
    float total = 0;
    for(size_t k = 1; k < outline.size(); k++)
        total += (outline[k] - outline[k - 1]).Length();
    float walked = 0;
    for(size_t k = 1; k < outline.size(); k++) {
        const Vec2 low = outline[k - 1], high = outline[k], way = (high - low).Unit();
        // The picture is spread by distance along the outline, not by height, so flat parts get
        // their share too. The foot takes the lower edge of the cell.
        const float v0 = Mix(area.v1, area.v0, walked / total);
        walked += (high - low).Length();
        const float v1 = Mix(area.v1, area.v0, walked / total);
        const uint32_t first = uint32_t(mesh.vertices.size());
        // One step more than there are sides: the last pair lies on the first but carries u1, or
        // the last side would squeeze the whole picture in backwards.
        for(int i = 0; i <= sides; i++) {
            const float turn = 2 * PI * float(i) / float(sides), c = std::cos(turn), s = std::sin(turn);
            const float u = Mix(area.u0, area.u1, float(i) / float(sides));
            const Vec3 normal{ c * way.y, s * way.y, -way.x };
            mesh.vertices.push_back({ foot + Vec3{ c * low.x, s * low.x, low.y }, normal, { u, v0 } });
            mesh.vertices.push_back({ foot + Vec3{ c * high.x, s * high.x, high.y }, normal, { u, v1 } });
        }
        for(uint32_t i = 0; i < uint32_t(sides); i++) {
            const uint32_t a = first + 2 * i;
            // At radius 0 the ring shrinks to a point, and the triangle resting on that edge would
            // have no area.
            if(low.x > 0)
                mesh.faces.push_back({ a, a + 2, a + 3, t });
            if(high.x > 0)
                mesh.faces.push_back({ a, a + 3, a + 1, t });
        }
    }
}

} // namespace democity
