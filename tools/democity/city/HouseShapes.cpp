#include "city/HouseBuilder.h"

#include <algorithm>

namespace democity {

void HouseBuilder::AddFarSide(const Face &face, int bays, bool gable, SideKind kind) {
    const CellArea area = FarWallArea(m_form.sheet, m_form.wall);
    const auto addPlain = [&](float low, float high) { // without windows
        const Vec2 wall{ Mix(area.u0, area.u1, 0.02f), Mix(area.v0, area.v1, 0.02f) };
        m_piece.far.Quad("far", face.At(0, low), face.At(face.length, low), face.At(face.length, high),
                         face.At(0, high), wall, wall);
    };
    const float top = m_eaves + (m_form.roof == ROOF_FLAT ? PARAPET : 0);
    if(kind == SIDE_PARTY) {
        addPlain(m_foot, top);
    } else {
        if(top > m_eaves)
            addPlain(m_eaves, top);
        const bool hasShops = kind == SIDE_STREET && m_form.shops > 0;
        for(int storey = 0, count; storey < m_form.storeys; storey += count) {
            const bool isShops = hasShops && storey == 0;
            count = isShops ? 1 : std::min(FAR_STOREYS, m_form.storeys - storey);
            const float z0 = storey == 0 ? m_foot : m_floor + float(storey) * m_form.storeyHeight;
            const float z1 = m_floor + float(storey + count) * m_form.storeyHeight;
            const float high = isShops ? FAR_STOREYS : 0; // rows of the cell
            for(int i = 0; i < bays; i += FAR_WINDOWS) {
                const int nb = std::min(FAR_WINDOWS, bays - i);
                const float s0 = face.length * float(i) / float(bays), s1 = face.length * float(i + nb) / float(bays);
                m_piece.far.Quad(
                    "far", face.At(s0, z0), face.At(s1, z0), face.At(s1, z1), face.At(s0, z1),
                    { area.u0, Mix(area.v0, area.v1, (high + float(count)) / FAR_WINDOWS) },
                    { Mix(area.u0, area.u1, float(nb) / FAR_WINDOWS), Mix(area.v0, area.v1, high / FAR_WINDOWS) });
            }
        }
    }
    if(gable)
        AddFarGable(face, area, kind);
}

void HouseBuilder::AddFarGable(const Face &face, const CellArea &area, SideKind kind) {
    const Vec2 wall{ Mix(area.u0, area.u1, 0.02f), Mix(area.v0, area.v1, 0.02f) };
    const float middle = face.length / 2, r = m_form.roofRise;
    if(const GableShape shape = GableOf(kind); shape != GABLE_PLAIN) {
        std::vector<Slice> slices = GableSlices(shape);
        if(shape == GABLE_BELL) // its outline without the curls
            slices = { { 0, 1, r * 0.3f, 0.74f },
                       { r * 0.3f, 0.74f, r * 0.9f, 0.52f },
                       { r * 0.9f, 0.48f, r * 1.2f, 0 } };
        for(const Slice &slice : slices) { // both sides, as it stands above the roof
            const float h0 = middle * slice.half0, h1 = middle * slice.half1;
            const Vec3 a = face.At(middle - h0, m_eaves + slice.z0), b = face.At(middle + h0, m_eaves + slice.z0);
            const Vec3 c = face.At(middle + h1, m_eaves + slice.z1), d = face.At(middle - h1, m_eaves + slice.z1);
            m_piece.far.Quad("far", a, b, c, d, wall, wall);
            m_piece.far.Quad("far", b, a, d, c, wall, wall);
        }
    } else {
        m_piece.far.Triangle("far", face.At(0, m_eaves), face.At(face.length, m_eaves), face.At(middle, m_eaves + r),
                             wall, wall, wall);
    }
    if(!HasAtticWindow(kind))
        return;
    const float window = 1.0f / FAR_WINDOWS, half = 0.9f, z = m_eaves + r * 0.1f; // one of the wall's cell
    m_piece.far.Quad("far", face.At(middle - half, z, 0.08f), face.At(middle + half, z, 0.08f),
                     face.At(middle + half, z + 2, 0.08f), face.At(middle - half, z + 2, 0.08f),
                     { area.u0, Mix(area.v0, area.v1, window) }, { Mix(area.u0, area.u1, window), area.v0 });
}

void HouseBuilder::AddFarBox(Vec2 middle, float width, float depth, float z0, float z1) {
    const Vec2 wall = FarPoint(Sheet(), Sheet(), WallArea(m_form.wall, WALL_PLAIN));
    const std::array<Vec2, 4> c = BoxCorners(middle, width, depth);
    for(size_t i = 0; i < 4; i++)
        m_piece.far.Quad("far", { c[i], z0 }, { c[(i + 1) % 4], z0 }, { c[(i + 1) % 4], z1 }, { c[i], z1 }, wall, wall);
}

void HouseBuilder::AddFarRoof(const std::array<Vec3, 4> &c) {
    const CellArea area = FarRoofArea(m_sheet.roof);
    m_piece.far.Quad("far", c[0], c[1], c[2], c[3], area);
}

void HouseBuilder::AddSolid() {
    const float top = m_eaves + (m_form.roof == ROOF_FLAT ? PARAPET : 0);
    for(int side = 0; side < 4; side++) {
        const Face face = FaceOf(side);
        m_piece.solid.Quad(face.At(0, m_foot), face.At(face.length, m_foot), face.At(face.length, top), face.At(0, top),
                           SURFACE_DEFAULT);
        if(HasGable(side))
            m_piece.solid.Triangle(face.At(0, top), face.At(face.length, top),
                                   face.At(face.length / 2, top + m_form.roofRise), SURFACE_DEFAULT);
    }
}

} // namespace democity
