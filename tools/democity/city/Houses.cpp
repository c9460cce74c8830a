#include "city/Houses.h"

#include "art/FarAtlas.h"

#include <algorithm>
#include <functional>

namespace democity {

constexpr float LIGHT_DISTANCE =
    0.07f; // lit panes stand this far before the wall: near enough, yet no flicker at 800 m
constexpr float PARAPET = 0.75f, GABLE_DEPTH = 0.32f;
constexpr float AWNING = 0.8f;        // m it reaches out; any further, and it hides who walks below
constexpr float AWNING_HEIGHT = 3.0f; // m over the floor: so the camera behind him goes below it too

static std::vector<Vec2> ClipToBox(std::vector<Vec2> polygon, Vec2 low, Vec2 high) {
    const auto cut = [&polygon](auto inside) { // inside gives the signed distance from the edge
        std::vector<Vec2> result;
        for(size_t i = 0; i < polygon.size(); i++) {
            const Vec2 a = polygon[i], b = polygon[(i + 1) % polygon.size()];
            const float da = inside(a), db = inside(b);
            if(da >= 0)
                result.push_back(a);
            if((da >= 0) != (db >= 0))
                result.push_back(Mix(a, b, da / (da - db)));
        }
        polygon = std::move(result);
    };
    cut([&](Vec2 p) { return p.x - low.x; }), cut([&](Vec2 p) { return high.x - p.x; });
    cut([&](Vec2 p) { return p.y - low.y; }), cut([&](Vec2 p) { return high.y - p.y; });
    return polygon;
}

class HouseBuilder {
public:
    HouseBuilder(Piece &piece, const GroundIndex &ground, const Footprint &lot, const HouseForm &form, Random &random)
        : m_piece(piece), m_lot(lot), m_form(form), m_sheet(FacadeSheets()[size_t(form.sheet)]), m_random(random),
          m_shade(random.Chance(0.6f) ? PART_AWNING : PART_SHADE) {
        float high = -100;
        m_foot = 1000;
        for(int i = 0; i < 4; i++) {
            const Vec2 a = m_lot.corners[size_t(i)], b = m_lot.corners[size_t((i + 1) % 4)];
            for(float t : { 0.0f, 0.5f }) {
                const float z = ground.At(Mix(a, b, t), 8);
                m_foot = std::min(m_foot, z);
                if(m_lot.sides[size_t(i)] == SIDE_STREET || t == 0)
                    high = std::max(high, z);
            }
        }
        m_floor = high + 0.16f;
        m_foot -= 0.4f;
        m_eaves = m_floor + float(m_form.storeys) * m_form.storeyHeight;
    }

    float Build() {
        for(int side = 0; side < 4; side++)
            AddSide(side);
        switch(m_form.roof) {
        case ROOF_ACROSS: AddRidgedRoof(1); break;
        case ROOF_ALONG: AddRidgedRoof(0); break;
        case ROOF_HIPPED: AddHippedRoof(); break;
        case ROOF_FLAT: AddFlatRoof(); break;
        }
        if(m_form.chimney && m_form.roof != ROOF_FLAT)
            AddChimney();
        AddSolid();
        return m_eaves;
    }

private:
    // A wall seen from outside: s runs from its left end, z up from the floor.
    struct Face {
        Vec2 start, along, out;
        float length;
        Vec3 At(float s, float z, float distance = 0) const { return { start + along * s + out * distance, z }; }
    };
    Face FaceOf(int side) const {
        const Vec2 a = m_lot.corners[size_t(side)], b = m_lot.corners[size_t((side + 1) % 4)];
        const Vec2 along = (b - a).Unit();
        return { a, along, along.Right(), (b - a).Length() };
    }
    const char *Sheet() const { return m_sheet.name; }
    const WallStyle &Style() const { return m_sheet.walls[size_t(m_form.wall)]; }

    static void AddPolygon(Mesh &mesh, const char *texture, const std::vector<Vec3> &points,
                           const std::vector<Vec2> &uvs, Vec3 normal) {
        const uint32_t first = uint32_t(mesh.vertices.size());
        const uint16_t t = mesh.Texture(texture);
        for(size_t i = 0; i < points.size(); i++)
            mesh.vertices.push_back({ points[i], normal, uvs[i] });
        for(uint32_t i = 2; i < uint32_t(points.size()); i++)
            mesh.faces.push_back({ first, first + i - 1, first + i, t, mesh.addsSmallParts });
    }

    // A rectangle of a wall, `out` metres before it, showing a part of the sheet.
    void AddPatch(Mesh &mesh, const Face &face, float s0, float z0, float s1, float z1, float out, CellArea area,
                  float glow = 0) {
        mesh.Quad(Sheet(), face.At(s0, z0, out), face.At(s1, z0, out), face.At(s1, z1, out), face.At(s0, z1, out),
                  { area.u0, area.v1 }, { area.u1, area.v0 }, glow);
    }

    // A window that shines in the evening.
    void AddGlow(const Face &face, float s0, float z0, float s1, float z1, float out, bool warm, float glow) {
        const CellArea area = LitArea(warm);
        m_piece.lights.Quad(LIT_WINDOW, face.At(s0, z0, out), face.At(s1, z0, out), face.At(s1, z1, out),
                            face.At(s0, z1, out), { area.u0, area.v1 }, { area.u1, area.v0 }, glow);
    }

    // Fills a convex outline with cells; `cellAt` names the one for each bay and storey.
    void AddCells(const Face &face, const std::vector<Vec2> &outline, float bay, float storey, float base, float first,
                  const std::function<WallCell(int, int)> &cellAt) {
        Vec2 low = outline[0], high = outline[0];
        for(Vec2 p : outline)
            low = { std::min(low.x, p.x), std::min(low.y, p.y) },
            high = { std::max(high.x, p.x), std::max(high.y, p.y) };
        for(int j = int(std::floor((low.y - base) / storey + 0.001f)); base + float(j) * storey < high.y - 0.01f; j++)
            for(int i = int(std::floor((low.x - first) / bay + 0.001f)); first + float(i) * bay < high.x - 0.01f; i++) {
                const Vec2 from{ first + float(i) * bay, base + float(j) * storey };
                const Vec2 to{ from.x + bay, from.y + storey };
                const std::vector<Vec2> part = ClipToBox(outline, from, to);
                if(part.size() < 3)
                    continue;
                const bool whole =
                    part.size() == 4 && std::abs((part[2] - part[0]).x * (part[2] - part[0]).y) > bay * storey * 0.98f;
                const WallCell cell = whole ? cellAt(i, j) : WALL_PLAIN;
                const CellArea area = WallArea(m_form.wall, cell);
                std::vector<Vec3> points;
                std::vector<Vec2> uvs;
                for(Vec2 p : part) {
                    points.push_back(face.At(p.x, p.y));
                    uvs.push_back({ Mix(area.u0, area.u1, (p.x - from.x) / bay),
                                    Mix(area.v1, area.v0, (p.y - from.y) / storey) });
                }
                AddPolygon(m_piece.mesh, Sheet(), points, uvs, Vec3(face.out, 0));
                if(whole)
                    AddLight(face, from, to, cell);
            }
    }

    void AddLight(const Face &face, Vec2 from, Vec2 to, WallCell cell) {
        const CellArea glass = GlassArea(cell, Style().material);
        const float share = cell == WALL_SHOP ? 0.75f : Style().material == WALL_OF_GLASS ? 0.3f : 0.42f;
        if(glass.u1 <= glass.u0 || !m_random.Chance(share))
            return;
        const Vec2 size = to - from;
        const bool warm = m_random.Chance(Style().material == WALL_OF_GLASS ? 0.2f : 0.72f);
        AddGlow(face, from.x + glass.u0 * size.x, to.y - glass.v1 * size.y, from.x + glass.u1 * size.x,
                to.y - glass.v0 * size.y, LIGHT_DISTANCE, warm, m_random.Between(0.62f, 1));
    }

    void AddSide(int side) {
        const Face face = FaceOf(side);
        const SideKind kind = m_lot.sides[size_t(side)];
        const int bays = std::max(1, int(std::round(face.length / m_form.bayWidth)));
        const float bay = face.length / float(bays), storey = m_form.storeyHeight;
        const std::vector<Vec2> wall{
            { 0, m_floor }, { face.length, m_floor }, { face.length, m_eaves }, { 0, m_eaves }
        };
        if(kind == SIDE_PARTY) {
            const float coarse = Style().material == WALL_OF_PLASTER ? 2.0f : 1.0f;
            AddCells(face, wall, bay * coarse, storey * coarse, m_floor, 0, [](int, int) { return WALL_PLAIN; });
        } else {
            const int door = kind == SIDE_STREET ? m_random.Below(bays) : -1;
            const int shops = kind == SIDE_STREET ? int(std::round(m_form.shops * float(bays - 1))) : 0;
            const WallCell usual = m_random.Chance(0.5f)   ? WALL_WINDOW
                                   : m_random.Chance(0.6f) ? WALL_WINDOW_RICH
                                                           : WALL_WINDOW_WIDE;
            const WallCell other = m_random.Chance(0.6f) ? usual : WALL_WINDOW;
            const bool hasGate = kind == SIDE_STREET && bays > 2 && shops == 0 && m_random.Chance(0.3f);
            const int gate = hasGate ? (door + 1 + m_random.Below(bays - 1)) % bays : -1;
            const int blank = kind == SIDE_YARD ? m_random.Below(bays + 2) : -1;
            AddCells(face, wall, bay, storey, m_floor, 0, [&](int i, int j) {
                if(kind == SIDE_YARD)
                    return i == blank ? WALL_PLAIN : WALL_BACK_WINDOW;
                if(j > 0)
                    return Style().material == WALL_OF_GLASS && (i * 7 + j * 3) % 5 == 0 ? WALL_WINDOW_RICH
                           : (i + j) % 2 || m_form.balconies                             ? usual
                                                                                         : other;
                if(i == door)
                    return WALL_DOOR;
                if(i == gate)
                    return WALL_PLAIN;
                return (i < door ? i : i - 1) < shops ? WALL_SHOP : WALL_WINDOW;
            });
            for(int i = 0; i < bays; i++)
                if(kind == SIDE_STREET && i != door && (i < door ? i : i - 1) < shops)
                    AddShopFront(face, float(i) * bay, bay);
            if(kind == SIDE_STREET)
                AddSteps(face, (float(door) + 0.5f) * bay);
            if(hasGate)
                AddPatch(m_piece.mesh, face, (float(gate) + 0.07f) * bay, m_foot + 0.3f, (float(gate) + 0.93f) * bay,
                         m_floor + 2.45f, 0.05f, PartArea(PART_GATE));
            if(m_form.balconies && kind == SIDE_STREET)
                for(int j = 1; j < m_form.storeys; j++)
                    for(int i = 1; i < bays; i += 2)
                        AddBalcony(face, float(i) * bay, bay, m_floor + float(j) * storey);
        }
        // Rough stone from the floor down to the ground; on a slope the neighbour does not hide it.
        const CellArea stone = PartArea(PART_PLINTH);
        if(kind == SIDE_PARTY) {
            AddPatch(m_piece.mesh, face, 0, m_foot, face.length, m_floor, 0, stone);
        } else {
            for(int i = 0; i < bays; i++)
                AddPatch(m_piece.mesh, face, float(i) * bay, m_foot, float(i + 1) * bay, m_floor, 0,
                         { stone.u0, stone.v1 - (stone.v1 - stone.v0) * Clamp((m_floor - m_foot) / storey, 0, 1),
                           stone.u1, stone.v1 });
        }
        if(kind == SIDE_STREET && Style().material != WALL_OF_PLANKS && m_form.roof != ROOF_FLAT)
            AddCornice(face);

        const bool gable = m_form.roof == ROOF_ACROSS ? side % 2 == 0 : m_form.roof == ROOF_ALONG && side % 2 == 1;
        if(gable)
            AddGable(face, kind);
        if(m_form.roof == ROOF_FLAT)
            AddParapet(face, bay);
        AddFarSide(face, bays, gable, kind);
    }

    void AddShopFront(const Face &face, float s, float bay) {
        const float top = m_floor + m_form.storeyHeight;
        AddPatch(m_piece.mesh, face, s + bay * 0.12f, top - 0.78f, s + bay * 0.88f, top - 0.3f, 0.06f,
                 SignArea(m_random.Below(8)));
        if(!m_form.awnings || !m_random.Chance(0.6f))
            return;
        const CellArea cloth = PartArea(m_shade);
        const float low = std::max(top - 0.15f, m_floor + AWNING_HEIGHT), high = low + 0.3f;
        const Vec3 a = face.At(s + 0.1f, high, 0.04f), b = face.At(s + bay - 0.1f, high, 0.04f);
        const Vec3 c = face.At(s + bay - 0.1f, low, AWNING), d = face.At(s + 0.1f, low, AWNING);
        m_piece.solid.Quad(d, c, b, a, SURFACE_DEFAULT); // the camera does not look through it from above
        m_piece.mesh.Quad(Sheet(), d, c, b, a, { cloth.u0, cloth.v1 }, { cloth.u1, cloth.v0 });
        // The hanging edge, so that the cloth is seen from its own height too.
        const Vec3 down{ 0, 0, -0.2f };
        const CellArea edge{ cloth.u0, Mix(cloth.v0, cloth.v1, 0.87f), cloth.u1, cloth.v1 };
        m_piece.mesh.Quad(Sheet(), d + down, c + down, c, d, { edge.u0, edge.v1 }, { edge.u1, edge.v0 });
        const SmallParts small(m_piece.mesh); // both from behind
        m_piece.mesh.Quad(Sheet(), c, d, a, b, { cloth.u0, cloth.v1 }, { cloth.u1, cloth.v0 });
        m_piece.mesh.Quad(Sheet(), c + down, d + down, d, c, { edge.u0, edge.v1 }, { edge.u1, edge.v0 });
    }

    void AddSteps(const Face &face, float s) {
        const SmallParts small(m_piece.mesh);
        const CellArea stone = PartArea(PART_TRIM);
        const float top = m_floor, step = 0.16f;
        for(int i = 0; i < 2; i++) {
            const float out = 0.42f * float(2 - i), z = top - step * float(2 - i) + step,
                        half = 0.85f + 0.1f * float(2 - i);
            m_piece.mesh.Quad(Sheet(), face.At(s - half, z, out), face.At(s + half, z, out), face.At(s + half, z),
                              face.At(s - half, z), { stone.u0, stone.v1 }, { stone.u1, stone.v0 });
            AddPatch(m_piece.mesh, face, s - half, z - 0.5f, s + half, z, out, stone);
            m_piece.mesh.Quad(Sheet(), face.At(s - half, z - 0.5f), face.At(s - half, z - 0.5f, out),
                              face.At(s - half, z, out), face.At(s - half, z), { stone.u0, stone.v1 },
                              { stone.u1, stone.v0 });
            m_piece.mesh.Quad(Sheet(), face.At(s + half, z - 0.5f, out), face.At(s + half, z - 0.5f),
                              face.At(s + half, z), face.At(s + half, z, out), { stone.u0, stone.v1 },
                              { stone.u1, stone.v0 });
        }
    }

    // A bar with its three visible sides, standing out from the wall.
    void AddBar(const Face &face, float s0, float s1, float z0, float z1, float out, PartCell part) {
        const CellArea area = PartArea(part);
        AddPatch(m_piece.mesh, face, s0, z0, s1, z1, out, area);
        const SmallParts small(m_piece.mesh);
        m_piece.mesh.Quad(Sheet(), face.At(s0, z1, out), face.At(s1, z1, out), face.At(s1, z1), face.At(s0, z1),
                          { area.u0, area.v1 }, { area.u1, area.v0 });
        m_piece.mesh.Quad(Sheet(), face.At(s1, z0, out), face.At(s0, z0, out), face.At(s0, z0), face.At(s1, z0),
                          { area.u0, area.v1 }, { area.u1, area.v0 });
    }

    void AddCornice(const Face &face) {
        AddBar(face, -0.02f, face.length + 0.02f, m_eaves - 0.3f, m_eaves - 0.02f, 0.16f, PART_TRIM);
    }

    void AddBalcony(const Face &face, float s, float bay, float z) {
        AddBar(face, s + 0.15f, s + bay - 0.15f, z - 0.16f, z, 1.2f, PART_TRIM);
        const SmallParts small(m_piece.mesh);
        const CellArea rail = PartArea(PART_DARK);
        for(float height : { 0.15f, 0.95f })
            AddPatch(m_piece.mesh, face, s + 0.15f, z + height, s + bay - 0.15f, z + height + 0.08f, 1.18f, rail);
        const float ends[] = { s + 0.15f, s + bay - 0.15f };
        for(int i = 0; i < 2; i++) { // glass sides would need another texture: solid ones keep the neighbours apart
            const Vec3 a = face.At(ends[i], z), b = face.At(ends[i], z, 1.2f), c = face.At(ends[i], z + 1, 1.2f);
            const Vec3 d = face.At(ends[i], z + 1);
            const CellArea trim = PartArea(PART_TRIM);
            m_piece.mesh.Quad(Sheet(), a, b, c, d, { trim.u0, trim.v1 }, { trim.u1, trim.v0 });
            m_piece.mesh.Quad(Sheet(), b, a, d, c, { trim.u0, trim.v1 }, { trim.u1, trim.v0 });
        }
        for(float at = s + 0.45f; at < s + bay - 0.2f; at += 0.3f)
            AddPatch(m_piece.mesh, face, at, z, at + 0.04f, z + 0.95f, 1.18f, rail);
    }

    // ---- gables

    // Half the gable's width at its foot and top, as parts of half the wall, in slices from the eaves up.
    struct Slice {
        float z0, half0, z1, half1;
    };
    std::vector<Slice> GableSlices(GableShape shape) const {
        const float r = m_form.roofRise;
        switch(shape) {
        case GABLE_PLAIN: return { { 0, 1, r, 0 } };
        case GABLE_STEPPED: {
            std::vector<Slice> steps;
            for(int i = 0; i < 5; i++)
                steps.push_back({ r * float(i) / 5, 1 - float(i) / 5.3f, r * float(i + 1) / 5 + (i == 4 ? 0.7f : 0),
                                  1 - float(i) / 5.3f });
            return steps;
        }
        case GABLE_BELL:
            return { { 0, 1, r * 0.1f, 1 },
                     { r * 0.1f, 0.96f, r * 0.3f, 0.74f },
                     { r * 0.3f, 0.74f, r * 0.6f, 0.56f },
                     { r * 0.6f, 0.56f, r * 0.86f, 0.5f },
                     { r * 0.86f, 0.56f, r * 0.92f, 0.56f },
                     { r * 0.92f, 0.46f, r * 1.12f, 0.3f },
                     { r * 1.12f, 0.3f, r * 1.2f, 0 } };
        case GABLE_SPOUT:
            return { { 0, 1, r * 0.86f, 0.26f },
                     { r * 0.86f, 0.32f, r * 0.92f, 0.32f },
                     { r * 0.92f, 0.24f, r * 1.16f, 0.24f } };
        }
        return {};
    }

    void AddGable(const Face &face, SideKind kind) {
        const bool showy = kind == SIDE_STREET && m_form.roof == ROOF_ACROSS;
        const GableShape shape = showy ? m_form.gable : GABLE_PLAIN;
        const float middle = face.length / 2;
        for(const Slice &s : GableSlices(shape)) {
            const float h0 = middle * s.half0, h1 = middle * s.half1, z0 = m_eaves + s.z0, z1 = m_eaves + s.z1;
            std::vector<Vec2> outline{ { middle - h0, z0 }, { middle + h0, z0 }, { middle + h1, z1 } };
            if(h1 > 0)
                outline.push_back({ middle - h1, z1 });
            AddCells(face, outline, m_form.bayWidth, m_form.storeyHeight, m_eaves, middle - m_form.bayWidth / 2,
                     [](int, int) { return WALL_PLAIN; });
            if(shape != GABLE_PLAIN)
                AddCoping(face, s);
        }
        if(shape != GABLE_PLAIN)
            AddGableBack(face, shape);
        if(kind != SIDE_PARTY && m_form.roofRise > 2.2f) {
            const CellArea cell = WallArea(m_form.wall, WALL_SMALL_WINDOW);
            const CellArea part{ Mix(cell.u0, cell.u1, 0.31f), Mix(cell.v0, cell.v1, 0.28f),
                                 Mix(cell.u0, cell.u1, 0.69f), Mix(cell.v0, cell.v1, 0.77f) };
            const float z = m_eaves + m_form.roofRise * 0.16f;
            const float half = 0.55f, height = 1.45f;
            const int count = face.length > 8 && shape != GABLE_PLAIN ? 2 : 1;
            for(int i = 0; i < count; i++) {
                const float s = middle + (count == 2 ? (float(i) - 0.5f) * 2.2f : 0);
                AddPatch(m_piece.mesh, face, s - half, z, s + half, z + height, 0.03f, part);
                if(m_random.Chance(0.35f))
                    AddGlow(face, s - half * 0.6f, z + height * 0.2f, s + half * 0.6f, z + height * 0.87f,
                            LIGHT_DISTANCE + 0.03f, true, 0.8f);
            }
        }
    }

    // The edge of a gable that stands above the roof: pale stones, as deep as the wall is thick.
    void AddCoping(const Face &face, const Slice &s) {
        const CellArea area = PartArea(PART_TRIM);
        const float middle = face.length / 2, z0 = m_eaves + s.z0, z1 = m_eaves + s.z1;
        for(float side : { -1.0f, 1.0f }) {
            const float s0 = middle + side * middle * s.half0, s1 = middle + side * middle * s.half1;
            const Vec3 a = face.At(s0, z0, 0.05f), b = face.At(s1, z1, 0.05f), c = face.At(s1, z1, -GABLE_DEPTH);
            const Vec3 d = face.At(s0, z0, -GABLE_DEPTH);
            if(side > 0)
                m_piece.mesh.Quad(Sheet(), a, d, c, b, { area.u0, area.v1 }, { area.u1, area.v0 });
            else
                m_piece.mesh.Quad(Sheet(), d, a, b, c, { area.u0, area.v1 }, { area.u1, area.v0 });
        }
        if(s.half1 > 0) {
            const float h = middle * s.half1;
            m_piece.mesh.Quad(Sheet(), face.At(middle - h, z1, 0.05f), face.At(middle + h, z1, 0.05f),
                              face.At(middle + h, z1, -GABLE_DEPTH), face.At(middle - h, z1, -GABLE_DEPTH),
                              { area.u0, area.v1 }, { area.u1, area.v0 });
        }
    }

    void AddGableBack(const Face &face, GableShape shape) {
        const CellArea area = WallArea(m_form.wall, WALL_PLAIN);
        const float middle = face.length / 2;
        for(const Slice &s : GableSlices(shape)) {
            const float h0 = middle * s.half0, h1 = middle * s.half1, z0 = m_eaves + s.z0, z1 = m_eaves + s.z1;
            m_piece.mesh.Quad(Sheet(), face.At(middle + h0, z0, -GABLE_DEPTH), face.At(middle - h0, z0, -GABLE_DEPTH),
                              face.At(middle - h1, z1, -GABLE_DEPTH), face.At(middle + h1, z1, -GABLE_DEPTH),
                              { area.u0, area.v1 }, { area.u1, Mix(area.v1, area.v0, Clamp((z1 - z0) / 3, 0, 1)) });
        }
    }

    // ---- roofs

    void AddTiles(Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
        const float length = (b - a).Length() / 4, slope = ((d - a).Length() + (c - b).Length()) / 8;
        m_piece.mesh.Quad(m_sheet.roof, a, b, c, d, { 0, slope }, { length, 0 });
    }

    void AddRidgedRoof(size_t first) {
        // The eaves run along side `first` and the one opposite.
        const auto &c = m_lot.corners;
        const float top = m_eaves + m_form.roofRise;
        const Vec2 r0 = Mix(c[first], c[(first + 3) % 4], 0.5f), r1 = Mix(c[(first + 1) % 4], c[(first + 2) % 4], 0.5f);
        const Vec2 way = (r1 - r0).Unit();
        const auto verge = [&](size_t side) { // how far the roof passes the gable
            const bool showy =
                m_form.roof == ROOF_ACROSS && m_form.gable != GABLE_PLAIN && m_lot.sides[side] == SIDE_STREET;
            return m_lot.sides[side] == SIDE_PARTY || showy ? 0.0f : 0.35f;
        };
        const float before = verge((first + 3) % 4), after = verge((first + 1) % 4);
        for(size_t half = 0; half < 2; half++) {
            const size_t side = (first + 2 * half) % 4;
            const Face face = FaceOf(int(side));
            const float eaves = m_lot.sides[side] == SIDE_PARTY ? 0.0f : 0.42f;
            const float depth = std::max(std::abs(Dot(r0 - face.start, face.out)), 1.0f);
            const float drop = eaves * m_form.roofRise / depth;
            const float s0 = half == 0 ? before : after, s1 = half == 0 ? after : before;
            const Vec2 p = half == 0 ? r0 : r1, q = half == 0 ? r1 : r0, d = half == 0 ? way : way * -1;
            const Vec3 a = face.At(-s0, m_eaves - drop, eaves), b = face.At(face.length + s1, m_eaves - drop, eaves);
            AddTiles(a, b, { q + d * s1, top }, { p - d * s0, top });
            if(eaves > 0)
                AddEaves(face, a, b);
            m_piece.solid.Quad(face.At(0, m_eaves), face.At(face.length, m_eaves), { q, top }, { p, top },
                               SURFACE_DEFAULT);
            AddFarRoof({ face.At(0, m_eaves), face.At(face.length, m_eaves), { q, top }, { p, top } });
            if(m_form.dormers && m_form.roof == ROOF_ALONG && m_lot.sides[side] == SIDE_STREET)
                AddDormers(face, depth);
        }
    }

    // The edge of the roof as seen from the street: a gutter and the shade behind it.
    void AddEaves(const Face &face, Vec3 a, Vec3 b) {
        const SmallParts small(m_piece.mesh);
        const CellArea dark = PartArea(PART_DARK);
        const Vec3 down{ 0, 0, -0.14f };
        m_piece.mesh.Quad(Sheet(), a + down, b + down, b, a, { dark.u0, dark.v1 }, { dark.u1, dark.v0 });
        m_piece.mesh.Quad(Sheet(), face.At(0, m_eaves - 0.05f), face.At(face.length, m_eaves - 0.05f), b + down,
                          a + down, { dark.u0, dark.v1 }, { dark.u1, dark.v0 });
    }

    void AddDormers(const Face &face, float depth) {
        const int count = std::max(1, int(face.length / 4.2f));
        const float slope = m_form.roofRise / depth, half = 0.75f, inwards = 0.9f, height = 1.35f;
        const float foot = m_eaves + inwards * slope;
        const CellArea cell = WallArea(m_form.wall, WALL_SMALL_WINDOW), plain = WallArea(m_form.wall, WALL_PLAIN);
        const CellArea part{ Mix(cell.u0, cell.u1, 0.27f), Mix(cell.v0, cell.v1, 0.27f), Mix(cell.u0, cell.u1, 0.73f),
                             Mix(cell.v0, cell.v1, 0.8f) };
        for(int i = 0; i < count; i++) {
            const float s = face.length * (float(i) + 0.5f) / float(count), top = foot + height;
            const float back = inwards + height / slope, ridge = top + 0.45f,
                        ridgeBack = inwards + (height + 0.45f) / slope;
            if(ridgeBack > depth)
                return;
            AddPatch(m_piece.mesh, face, s - half, foot, s + half, top, -inwards, part);
            if(m_random.Chance(0.4f))
                AddGlow(face, s - half * 0.5f, foot + 0.2f, s + half * 0.5f, top - 0.15f, LIGHT_DISTANCE - inwards,
                        true, 0.85f);
            const auto at = [&](float ds, float z, float in) { return face.At(s + ds, z, -in); };
            const auto triangle = [&](Vec3 a, Vec3 b, Vec3 c) {
                m_piece.mesh.Triangle(Sheet(), a, b, c, { plain.u0, plain.v1 }, { plain.u1, plain.v1 },
                                      { plain.u1, plain.v0 });
            };
            triangle(at(-half, top, inwards), at(half, top, inwards), at(0, ridge, inwards));
            triangle(at(half, foot, inwards), at(half, top, back), at(half, top, inwards));
            triangle(at(-half, foot, inwards), at(-half, top, inwards), at(-half, top, back));
            AddTiles(at(half + 0.15f, top - 0.08f, inwards - 0.15f), at(half + 0.15f, top - 0.08f, back),
                     at(0, ridge, ridgeBack), at(0, ridge, inwards - 0.15f));
            AddTiles(at(-half - 0.15f, top - 0.08f, back), at(-half - 0.15f, top - 0.08f, inwards - 0.15f),
                     at(0, ridge, inwards - 0.15f), at(0, ridge, ridgeBack));
        }
    }

    void AddHippedRoof() {
        const auto &c = m_lot.corners;
        const float top = m_eaves + m_form.roofRise;
        const float width = (c[1] - c[0]).Length(), depth = (c[3] - c[0]).Length();
        const size_t first = width >= depth ? 0 : 1;
        const float inset = Clamp(0.5f * std::min(width, depth) / std::max(width, depth), 0.2f, 0.5f);
        const Vec2 end0 = Mix(c[first], c[(first + 3) % 4], 0.5f),
                   end1 = Mix(c[(first + 1) % 4], c[(first + 2) % 4], 0.5f);
        const Vec3 r0{ Mix(end0, end1, inset), top }, r1{ Mix(end1, end0, inset), top };
        for(size_t k = 0; k < 4; k++) {
            const size_t side = (first + k) % 4;
            const Face face = FaceOf(int(side));
            const float eaves = m_lot.sides[side] == SIDE_PARTY ? 0.0f : 0.42f, drop = eaves * 0.8f;
            const Vec3 a = face.At(-eaves, m_eaves - drop, eaves),
                       b = face.At(face.length + eaves, m_eaves - drop, eaves);
            const Vec3 left = k == 0 || k == 3 ? r0 : r1, right = k == 0 || k == 1 ? r1 : r0;
            AddTiles(a, b, right, left);
            if(eaves > 0)
                AddEaves(face, a, b);
            m_piece.solid.Quad(face.At(0, m_eaves), face.At(face.length, m_eaves), right, left, SURFACE_DEFAULT);
            AddFarRoof({ face.At(0, m_eaves), face.At(face.length, m_eaves), right, left });
        }
    }

    void AddFlatRoof() {
        const auto &c = m_lot.corners;
        const auto at = [&](size_t i, float z) { return Vec3(c[i], z); };
        const float z = m_eaves + 0.1f;
        m_piece.mesh.Quad(m_sheet.roof, at(0, z), at(1, z), at(2, z), at(3, z), { 0, (c[3] - c[0]).Length() / 8 },
                          { (c[1] - c[0]).Length() / 8, 0 });
        m_piece.solid.Quad(at(0, z), at(1, z), at(2, z), at(3, z), SURFACE_DEFAULT);
        AddFarRoof({ at(0, z + 0.4f), at(1, z + 0.4f), at(2, z + 0.4f), at(3, z + 0.4f) });
        // Lift house, air shafts.
        const Vec2 middle = (c[0] + c[1] + c[2] + c[3]) * 0.25f;
        const CellArea plain = WallArea(m_form.wall, WALL_PLAIN), dark = PartArea(PART_DARK);
        AddBox(Mix(middle, c[size_t(m_random.Below(4))], 0.25f), m_random.Between(2.5f, 4),
               m_random.Between(2.5f, 3.5f), z, z + m_random.Between(2, 3), plain);
        const SmallParts small(m_piece.mesh);
        for(int i = 0; i < 3; i++)
            AddBox(Mix(middle, c[size_t(m_random.Below(4))], m_random.Between(0.3f, 0.75f)),
                   m_random.Between(0.8f, 1.8f), m_random.Between(0.8f, 1.4f), z, z + m_random.Between(0.6f, 1.3f),
                   dark);
    }

    void AddParapet(const Face &face, float bay) {
        const CellArea plain = WallArea(m_form.wall, WALL_PLAIN), trim = PartArea(PART_TRIM);
        const float top = m_eaves + PARAPET, thick = 0.25f;
        const CellArea part{ plain.u0, Mix(plain.v1, plain.v0, PARAPET / m_form.storeyHeight), plain.u1, plain.v1 };
        for(float s = 0; s < face.length - 0.1f; s += bay)
            AddPatch(m_piece.mesh, face, s, m_eaves, std::min(s + bay, face.length), top, 0, part);
        const SmallParts small(m_piece.mesh);
        m_piece.mesh.Quad(Sheet(), face.At(0, top), face.At(face.length, top), face.At(face.length, top, -thick),
                          face.At(0, top, -thick), { trim.u0, trim.v1 }, { trim.u1, trim.v0 });
        m_piece.mesh.Quad(Sheet(), face.At(face.length, m_eaves, -thick), face.At(0, m_eaves, -thick),
                          face.At(0, top, -thick), face.At(face.length, top, -thick), { part.u0, part.v1 },
                          { part.u1, part.v0 });
    }

    // A box turned like the house.
    void AddBox(Vec2 middle, float width, float depth, float z0, float z1, CellArea area) {
        const Vec2 x = FaceOf(0).along * (width / 2), y = FaceOf(0).out * (-depth / 2);
        const Vec2 c[] = { middle - x - y, middle + x - y, middle + x + y, middle - x + y };
        for(size_t i = 0; i < 4; i++)
            m_piece.mesh.Quad(Sheet(), { c[i], z0 }, { c[(i + 1) % 4], z0 }, { c[(i + 1) % 4], z1 }, { c[i], z1 },
                              { area.u0, area.v1 }, { area.u1, area.v0 });
        m_piece.mesh.Quad(Sheet(), { c[0], z1 }, { c[1], z1 }, { c[2], z1 }, { c[3], z1 }, { area.u0, area.v1 },
                          { area.u1, area.v0 });
    }

    void AddChimney() {
        const auto &c = m_lot.corners;
        const size_t first = m_form.roof == ROOF_ACROSS ? 1 : 0;
        const Vec2 r0 = Mix(c[first], c[(first + 3) % 4], 0.5f), r1 = Mix(c[(first + 1) % 4], c[(first + 2) % 4], 0.5f);
        const float top = m_eaves + m_form.roofRise;
        const Vec2 at = Mix(r0, r1, m_random.Between(0.32f, 0.68f));
        AddBox(at, 0.95f, 0.7f, top - 1.2f, top + 0.9f, WallArea(m_form.wall, WALL_PLAIN));
        AddFarBox(at, 0.95f, 0.7f, top - 0.6f, top + 1);
        const SmallParts small(m_piece.mesh);
        AddBox(at, 1.1f, 0.85f, top + 0.9f, top + 1.05f, PartArea(PART_TRIM));
        AddBox(at, 0.3f, 0.3f, top + 1.05f, top + 1.4f, PartArea(PART_DARK));
    }

    // ---- from afar, and solid

    void AddFarSide(const Face &face, int bays, bool gable, SideKind kind) {
        const CellArea area = FarWallArea(m_form.sheet, m_form.wall);
        if(kind == SIDE_PARTY) { // without windows
            const Vec2 wall{ Mix(area.u0, area.u1, 0.02f), Mix(area.v0, area.v1, 0.02f) };
            m_piece.far.Quad("far", face.At(0, m_foot), face.At(face.length, m_foot), face.At(face.length, m_eaves),
                             face.At(0, m_eaves), wall, wall);
        } else {
            const bool hasShops = kind == SIDE_STREET && m_form.shops > 0;
            for(int storey = 0, count; storey < m_form.storeys; storey += count) {
                const bool isShops = hasShops && storey == 0;
                count = isShops ? 1 : std::min(FAR_STOREYS, m_form.storeys - storey);
                const float z0 = storey == 0 ? m_foot : m_floor + float(storey) * m_form.storeyHeight;
                const float z1 = m_floor + float(storey + count) * m_form.storeyHeight;
                const float high = isShops ? FAR_STOREYS : 0; // rows of the cell
                for(int i = 0; i < bays; i += FAR_WINDOWS) {
                    const int nb = std::min(FAR_WINDOWS, bays - i);
                    const float s0 = face.length * float(i) / float(bays),
                                s1 = face.length * float(i + nb) / float(bays);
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

    void AddFarGable(const Face &face, const CellArea &area, SideKind kind) {
        const Vec2 wall{ Mix(area.u0, area.u1, 0.02f), Mix(area.v0, area.v1, 0.02f) };
        const float middle = face.length / 2, r = m_form.roofRise;
        const bool showy = kind == SIDE_STREET && m_form.roof == ROOF_ACROSS && m_form.gable != GABLE_PLAIN;
        if(showy) {
            std::vector<Slice> slices = GableSlices(m_form.gable);
            if(m_form.gable == GABLE_BELL) // its outline without the curls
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
            m_piece.far.Triangle("far", face.At(0, m_eaves), face.At(face.length, m_eaves),
                                 face.At(middle, m_eaves + r), wall, wall, wall);
        }
        if(kind == SIDE_PARTY || r <= 2.2f)
            return;
        const float window = 1.0f / FAR_WINDOWS, half = 0.9f, z = m_eaves + r * 0.1f; // one of the wall's cell
        m_piece.far.Quad("far", face.At(middle - half, z, 0.08f), face.At(middle + half, z, 0.08f),
                         face.At(middle + half, z + 2, 0.08f), face.At(middle - half, z + 2, 0.08f),
                         { area.u0, Mix(area.v0, area.v1, window) }, { Mix(area.u0, area.u1, window), area.v0 });
    }

    // The sides of a box that stands on the roof.
    void AddFarBox(Vec2 middle, float width, float depth, float z0, float z1) {
        const CellArea area = FarWallArea(m_form.sheet, m_form.wall);
        const Vec2 wall{ Mix(area.u0, area.u1, 0.02f), Mix(area.v0, area.v1, 0.02f) };
        const Vec2 x = FaceOf(0).along * (width / 2), y = FaceOf(0).out * (-depth / 2);
        const Vec2 c[] = { middle - x - y, middle + x - y, middle + x + y, middle - x + y };
        for(size_t i = 0; i < 4; i++)
            m_piece.far.Quad("far", { c[i], z0 }, { c[(i + 1) % 4], z0 }, { c[(i + 1) % 4], z1 }, { c[i], z1 }, wall,
                             wall);
    }

    void AddFarRoof(const std::array<Vec3, 4> &c) {
        const CellArea area = FarRoofArea(m_sheet.roof);
        m_piece.far.Quad("far", c[0], c[1], c[2], c[3], { area.u0, area.v1 }, { area.u1, area.v0 });
    }

    void AddSolid() {
        const float top = m_eaves + (m_form.roof == ROOF_FLAT ? PARAPET : 0);
        for(int side = 0; side < 4; side++) {
            const Face face = FaceOf(side);
            m_piece.solid.Quad(face.At(0, m_foot), face.At(face.length, m_foot), face.At(face.length, top),
                               face.At(0, top), SURFACE_DEFAULT);
            const bool gable = m_form.roof == ROOF_ACROSS ? side % 2 == 0 : m_form.roof == ROOF_ALONG && side % 2 == 1;
            if(gable)
                m_piece.solid.Triangle(face.At(0, top), face.At(face.length, top),
                                       face.At(face.length / 2, top + m_form.roofRise), SURFACE_DEFAULT);
        }
    }

    Piece &m_piece;
    const Footprint &m_lot;
    const HouseForm &m_form;
    const FacadeSheet &m_sheet;
    Random &m_random;
    PartCell m_shade;               // the awnings of one house are alike
    float m_floor, m_foot, m_eaves; // heights: ground floor, below the lowest ground, top of the walls
};

void AddWall(Piece &piece, const WallForm &form, Random &random) {
    const char *sheet = FacadeSheets()[size_t(form.sheet)].name;
    const WallMaterial material = FacadeSheets()[size_t(form.sheet)].walls[form.wall].material;
    const Vec2 out = (form.b - form.a).Unit().Right();
    const auto at = [&](float bay, float z, float distance) {
        return Vec3(Mix(form.a, form.b, bay / float(form.bays)) + out * distance, z);
    };
    for(int j = 0; j < form.storeys; j++)
        for(int i = 0; i < form.bays; i++) {
            const WallCell cell = form.cells(i, j);
            const CellArea area = WallArea(form.wall, cell), glass = GlassArea(cell, material);
            const float z0 = form.floor + float(j) * form.storeyHeight, z1 = z0 + form.storeyHeight;
            const auto patch = [&](Mesh &mesh, const char *texture, CellArea part, CellArea look, float distance,
                                   float glow) {
                const float low = Mix(z1, z0, part.v1), high = Mix(z1, z0, part.v0), left = float(i) + part.u0,
                            right = float(i) + part.u1;
                mesh.Quad(texture, at(left, low, distance), at(right, low, distance), at(right, high, distance),
                          at(left, high, distance), { look.u0, look.v1 }, { look.u1, look.v0 }, glow);
            };
            patch(piece.mesh, sheet, { 0, 0, 1, 1 }, area, 0, 0);
            if(glass.u1 > glass.u0 && random.Chance(0.4f))
                patch(piece.lights, LIT_WINDOW, glass, LitArea(random.Chance(0.6f)), LIGHT_DISTANCE,
                      random.Between(0.65f, 1));
        }
    const float top = form.floor + float(form.storeys) * form.storeyHeight;
    piece.solid.Quad({ form.a, form.floor }, { form.b, form.floor }, { form.b, top }, { form.a, top }, SURFACE_DEFAULT);
    const CellArea area = FarWallArea(form.sheet, form.wall);
    for(int j = 0; j < form.storeys; j += FAR_STOREYS)
        for(int i = 0; i < form.bays; i += FAR_WINDOWS) {
            const int ns = std::min(FAR_STOREYS, form.storeys - j), nb = std::min(FAR_WINDOWS, form.bays - i);
            const float z0 = form.floor + float(j) * form.storeyHeight, z1 = z0 + float(ns) * form.storeyHeight;
            piece.far.Quad("far", at(float(i), z0, 0), at(float(i + nb), z0, 0), at(float(i + nb), z1, 0),
                           at(float(i), z1, 0), { area.u0, Mix(area.v0, area.v1, float(ns) / FAR_WINDOWS) },
                           { Mix(area.u0, area.u1, float(nb) / FAR_WINDOWS), area.v0 });
        }
}

float AddHouse(Piece &piece, const GroundIndex &ground, const Footprint &lot, const HouseForm &form, Random &random) {
    return HouseBuilder(piece, ground, lot, form, random).Build();
}

} // namespace democity
