#include "city/Places.h"

#include "base/Problem.h"
#include "city/Frontage.h"
#include "city/Obstacles.h"

#include <algorithm>

namespace democity {

std::vector<Vec2> EdgeOf(const Block &block) {
    std::vector<Vec2> edge;
    for(const KerbPoint &p : block.kerb)
        edge.push_back(p.inner.Flat());
    return edge;
}

Vec2 NearestPavement(const Block &block, Vec2 from) {
    Vec2 best = from;
    float least = 1e9f;
    for(size_t i = 0; i < block.kerb.size(); i++) {
        const KerbPoint &a = block.kerb[i], &b = block.kerb[(i + 1) % block.kerb.size()];
        const Vec2 start = a.inner.Flat(), way = b.inner.Flat() - start;
        const Vec2 p = start + way * Clamp(Dot(from - start, way) / std::max(Dot(way, way), 1e-6f), 0, 1);
        const bool isPaved = a.inner != a.outer && b.inner != b.outer;
        if(const float distance = (p - from).Length(); isPaved && distance < least)
            least = distance, best = p;
    }
    return best;
}

void AddPath(Town &town, Piece &piece, const std::vector<Vec2> &way, float width, const char *texture, float tile,
             uint8_t surface) {
    constexpr float STEP = 2;
    const bool isHard = surface == SURFACE_TARMAC || surface == SURFACE_PAVEMENT;
    const float raise = isHard ? 0.1f : 0.05f;
    std::vector<Vec2> soft = way, points;
    for(int pass = 0; pass < 3 && way.size() > 2; pass++) { // cut the corners until they are round
        std::vector<Vec2> cut{ soft.front() };
        for(size_t i = 0; i + 1 < soft.size(); i++) {
            if(i > 0)
                cut.push_back(Mix(soft[i], soft[i + 1], 0.25f));
            if(i + 2 < soft.size())
                cut.push_back(Mix(soft[i], soft[i + 1], 0.75f));
        }
        cut.push_back(soft.back());
        soft = cut;
    }
    for(size_t i = 0; i + 1 < soft.size(); i++) {
        const int steps = std::max(1, int((soft[i + 1] - soft[i]).Length() / STEP));
        for(int k = 0; k < steps; k++)
            points.push_back(Mix(soft[i], soft[i + 1], float(k) / float(steps)));
    }
    points.push_back(soft.back());
    std::vector<std::array<Vec3, 3>> rows; // left, middle, right
    for(size_t i = 0; i < points.size(); i++) {
        const Vec2 along = (points[std::min(i + 1, points.size() - 1)] - points[i > 0 ? i - 1 : 0]).Unit();
        std::array<Vec3, 3> row;
        for(size_t k = 0; k < 3; k++) {
            const Vec2 p = points[i] + along.Left() * (width * (0.5f - 0.5f * float(k)));
            row[k] = { p, town.ground.At(p, -100) + raise };
        }
        rows.push_back(row);
    }
    for(size_t i = 0; i + 1 < rows.size(); i++)
        for(size_t k = 0; k < 2; k++) {
            const Vec3 a = rows[i][k + 1], b = rows[i + 1][k + 1], c = rows[i + 1][k], d = rows[i][k];
            if(std::min({ a.z, b.z, c.z, d.z }) < -50) // beyond the land
                continue;
            const uint32_t first = uint32_t(piece.mesh.vertices.size());
            const uint16_t t = piece.mesh.Texture(texture);
            for(Vec3 p : { a, b, c, d })
                piece.mesh.vertices.push_back({ p, { 0, 0, 1 }, p.Flat() * (1 / tile) });
            piece.mesh.faces.push_back({ first, first + 1, first + 2, t });
            piece.mesh.faces.push_back({ first, first + 2, first + 3, t });
        }
    // What is solid carries feet, shadows and the light of lamps. Gravel follows the land more closely.
    const size_t stride = isHard ? 8 : 3;
    for(size_t i = 0; surface != SURFACE_GRASS && i + 1 < rows.size(); i += stride) {
        const auto &a = rows[i], &b = rows[std::min(i + stride, rows.size() - 1)];
        if(std::min({ a[0].z, a[2].z, b[0].z, b[2].z }) < -50)
            continue;
        piece.solid.Quad(a[2], b[2], b[0], a[0], surface);
        if(!isHard)
            continue;
        const Vec2 uv = FarPoint(FAR_CONCRETE);
        const Vec3 up{ 0, 0, 0.3f }; // far away, depths are coarse
        piece.far.Quad("far", a[2] + up, b[2] + up, b[0] + up, a[0] + up, uv, uv);
    }
}

void AddParking(Town &town, const Block &block, Vec2 where, int count) {
    constexpr float WIDTH = 2.8f, DEPTH = 5.2f;
    const std::vector<Frontage> rows = FindFrontages(town.network, block, 0.4f);
    const Frontage *street = nullptr;
    float at = 0, nearest = 1e9f;
    for(const Frontage &row : rows)
        for(float s = 0; s < row.Length(); s += 1)
            if(const float distance = (row.At(s) - where).Length(); distance < nearest)
                nearest = distance, street = &row, at = s;
    Require(street != nullptr, "%s has no street to park at", block.area->name);
    Piece &lines = town.NewPiece("park" + std::to_string(town.numParkings++), "street", block.area->district);
    lines.drawDistance = 150;
    // Beyond the corner they would stand in the next street.
    const float half = WIDTH * float(count) / 2;
    at = half * 2 < street->Length() ? Clamp(at, half, street->Length() - half) : street->Length() / 2;
    const Vec2 along = street->Direction(at), in = along.Left();
    const auto place = [&](float x, float y) {
        const Vec2 p = street->At(at) + along * x + in * y;
        return Vec3(p, town.ground.At(p, 8) + 0.04f);
    };
    for(int i = 0; i <= count; i++) {
        const float x = WIDTH * float(i) - half;
        for(float y = 0; y < DEPTH - 0.1f; y += DEPTH / 2) // follows the ground
            lines.mesh.Quad("street", place(x - 0.06f, y), place(x + 0.06f, y), place(x + 0.06f, y + DEPTH / 2),
                            place(x - 0.06f, y + DEPTH / 2), { 0.003f, 0.3f }, { 0.004f, 0.2f });
        if(i < count && i % 4 != 3)
            town.parked.push_back({ place(x + WIDTH / 2, DEPTH / 2), FacingStreet(in) + (i % 3 == 1 ? PI : 0) });
    }
}

void AddArcade(Works &works, const char *texture, float x0, float x1, float y, int count, float spring, float top,
               float thickness) {
    const float step = (x1 - x0) / float(count), pillar = 0.45f;
    constexpr int PARTS = 8;
    for(int i = 0; i <= count; i++) {
        const float x = x0 + step * float(i);
        works.Box(texture, { x - pillar, y, -1.5f }, { x + pillar, y + thickness, spring }, 3);
    }
    for(int i = 0; i < count; i++) {
        const float left = x0 + step * float(i) + pillar, right = x0 + step * float(i + 1) - pillar;
        const float middle = (left + right) / 2, radius = (right - left) / 2;
        const auto arc = [&](int k, float depth) {
            const float turn = PI * (1 - float(k) / PARTS);
            return Vec3{ middle + radius * std::cos(turn), y + depth,
                         spring + std::min(radius * std::sin(turn), top - spring - 0.15f) };
        };
        for(int k = 0; k < PARTS; k++) {
            const Vec3 a = arc(k, 0), b = arc(k + 1, 0);
            works.Quad(texture, a, b, { b.x, y, top }, { a.x, y, top }, { (b.x - a.x) / 3, (top - a.z) / 3 });
            works.Quad(texture, arc(k, thickness), arc(k + 1, thickness), b, a,
                       { (b - a).Length() / 3, thickness / 3 });
        }
        // Above the pillars, and the back of the wall.
        for(float x : { left - pillar, right })
            works.Quad(texture, { x, y, spring }, { x + pillar, y, spring }, { x + pillar, y, top }, { x, y, top },
                       { pillar / 3, (top - spring) / 3 });
    }
}

void AddFreeHouse(Town &town, Piece &piece, Vec2 middle, Vec2 facing, float width, float depth, const HouseForm &form,
                  Random &random) {
    const Vec2 out = facing.Unit(), along = out.Left(); // outside lies on the right of the front's way
    Footprint lot;
    const Vec2 front = middle + out * (depth / 2), back = middle - out * (depth / 2);
    lot.corners = { front - along * (width / 2), front + along * (width / 2), back + along * (width / 2),
                    back - along * (width / 2) };
    lot.sides = { SIDE_STREET, SIDE_YARD, SIDE_YARD, SIDE_YARD };
    const float eaves = AddHouse(piece, town.ground, lot, form, random), foot = town.ground.At(middle, 8);
    if(width > 16 && depth > 8)
        town.occluders.push_back({ { middle, foot }, width - 0.6f, depth - 0.6f, eaves - foot, TurnOfX(along) });
}

void BuildPlaces(Town &town) {
    for(const Block &block : town.network.blocks) {
        if(!block.area)
            continue;
        switch(block.area->use) {
        case USE_MARKET: BuildMarket(town, block); break;
        case USE_TOWN_HALL: BuildTownHall(town, block); break;
        case USE_CHAPEL: BuildChapel(town, block); break;
        case USE_QUAYSIDE: BuildQuayside(town, block); break;
        case USE_FERRY: BuildFerry(town, block); break;
        case USE_LIGHTHOUSE: BuildLighthouse(town, block); break;
        case USE_DOCKS: BuildDocks(town, block); break;
        case USE_TOWERS: BuildTowers(town, block); break;
        case USE_TRAM_DEPOT: BuildTramDepot(town, block); break;
        case USE_SCHOOL: BuildSchool(town, block); break;
        case USE_AIRFIELD: BuildAirfield(town, block); break;
        case USE_VILLAGE: BuildVillage(town, block); break;
        case USE_ALLOTMENTS: BuildAllotments(town, block); break;
        case USE_BEACH: BuildBeach(town, block); break;
        case USE_WOOD: PlantWood(town, block); break;
        case USE_MEADOW: PlantMeadow(town, block); break;
        case USE_PARK:
        case USE_POND: PlantPark(town, block); break;
        default: break;
        }
    }
    BuildGarages(town);
    BuildStations(town);
    BuildBridges(town);
    BuildSeaFloor(town);
    KeepParkingFree(town);
}

} // namespace democity
