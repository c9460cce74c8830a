#include "city/Light.h"

#include "art/Paint.h"
#include "base/Parallel.h"

#include <algorithm>
#include <array>
#include <map>
#include <unordered_map>

namespace democity {

constexpr float REACH = 30; // m; what stands further away darkens nothing
constexpr float LEAST = 0.02f, SKY = 0.21f, SUN = 0.34f;
constexpr Vec3 SKY_TINT{ 0.92f, 0.98f, 1.12f }, SUN_TINT{ 1.1f, 1.0f, 0.84f };
static const Vec3 SUN_WAY = Vec3{ 0.42f, 0.62f, 0.62f }.Unit(); // where the sun stands on a late morning

// Triangles in a tree of boxes; asks only whether anything is in the way.
class Blocker {
public:
    void Add(Vec3 a, Vec3 b, Vec3 c) { m_triangles.push_back({ a, b - a, c - a }); }

    void Finish() {
        m_nodes.reserve(m_triangles.size());
        m_nodes.push_back({});
        Split(0, 0, uint32_t(m_triangles.size()));
    }

    // `last` is what was in the way of a similar ray before: it often is again.
    bool IsBlocked(Vec3 from, Vec3 way, float reach, uint32_t &last) const {
        if(last < m_triangles.size() && Hits(m_triangles[last], from, way, reach))
            return true;
        const Vec3 inverse{ 1 / NotZero(way.x), 1 / NotZero(way.y), 1 / NotZero(way.z) };
        std::array<uint32_t, 64> stack;
        size_t depth = 0;
        stack[depth++] = 0;
        while(depth > 0) {
            const Node &node = m_nodes[stack[--depth]];
            const float x0 = (node.low.x - from.x) * inverse.x, x1 = (node.high.x - from.x) * inverse.x;
            const float y0 = (node.low.y - from.y) * inverse.y, y1 = (node.high.y - from.y) * inverse.y;
            const float z0 = (node.low.z - from.z) * inverse.z, z1 = (node.high.z - from.z) * inverse.z;
            const float enter = std::max({ std::min(x0, x1), std::min(y0, y1), std::min(z0, z1), 0.0f });
            const float leave = std::min({ std::max(x0, x1), std::max(y0, y1), std::max(z0, z1), reach });
            if(enter > leave)
                continue;
            if(node.count == 0) {
                stack[depth++] = node.first, stack[depth++] = node.first + 1;
                continue;
            }
            for(uint32_t i = node.first; i < node.first + node.count; i++)
                if(Hits(m_triangles[i], from, way, reach)) {
                    last = i;
                    return true;
                }
        }
        return false;
    }

private:
    struct Triangle {
        Vec3 a, ab, ac;
    };
    struct Node {
        Vec3 low, high;
        uint32_t first = 0, count = 0; // triangles; without any, two nodes from `first` on
    };
    static float NotZero(float v) { return std::abs(v) < 1e-7f ? 1e-7f : v; }

    static bool Hits(const Triangle &t, Vec3 from, Vec3 way, float reach) {
        const Vec3 p = Cross(way, t.ac);
        const float det = Dot(t.ab, p);
        if(std::abs(det) < 1e-9f)
            return false;
        const float inverse = 1 / det;
        const Vec3 s = from - t.a;
        const float u = Dot(s, p) * inverse;
        if(u < 0 || u > 1)
            return false;
        const Vec3 q = Cross(s, t.ab);
        const float v = Dot(way, q) * inverse;
        if(v < 0 || u + v > 1)
            return false;
        const float distance = Dot(t.ac, q) * inverse;
        return distance > 1e-3f && distance < reach;
    }

    void Split(uint32_t index, uint32_t from, uint32_t to) {
        Vec3 low{ 1e9f, 1e9f, 1e9f }, high{ -1e9f, -1e9f, -1e9f };
        for(uint32_t i = from; i < to; i++)
            for(Vec3 p :
                { m_triangles[i].a, m_triangles[i].a + m_triangles[i].ab, m_triangles[i].a + m_triangles[i].ac }) {
                low = Lowest(low, p);
                high = Highest(high, p);
            }
        m_nodes[index].low = low, m_nodes[index].high = high;
        if(to - from <= 4) {
            m_nodes[index].first = from, m_nodes[index].count = to - from;
            return;
        }
        const Vec3 size = high - low;
        const auto key = [&size](const Triangle &t) {
            const Vec3 m = t.a * 3 + t.ab + t.ac;
            return size.x >= size.y && size.x >= size.z ? m.x : size.y >= size.z ? m.y : m.z;
        };
        const uint32_t middle = (from + to) / 2;
        std::nth_element(m_triangles.begin() + from, m_triangles.begin() + middle, m_triangles.begin() + to,
                         [&key](const Triangle &a, const Triangle &b) { return key(a) < key(b); });
        const uint32_t children = uint32_t(m_nodes.size());
        m_nodes[index].first = children, m_nodes[index].count = 0;
        m_nodes.push_back({}), m_nodes.push_back({});
        Split(children, from, middle);
        Split(children + 1, middle, to);
    }

    std::vector<Triangle> m_triangles;
    std::vector<Node> m_nodes;
};

// Spread evenly over the half of the sky above a surface, more of them near its normal.
static std::array<Vec3, 18> SkyWays() {
    std::array<Vec3, 18> ways;
    for(size_t i = 0; i < ways.size(); i++) {
        const float height = std::sqrt((float(i) + 0.5f) / float(ways.size())), turn = float(i) * 2.399963f;
        const float flat = std::sqrt(1 - height * height);
        ways[i] = { flat * std::cos(turn), flat * std::sin(turn), height };
    }
    return ways;
}

struct Lit {
    Vec3 light;
    bool buried;
};

using Blocked = std::array<uint32_t, 18 + 5>; // by ray

static Lit LightAt(const Blocker &blocker, Vec3 pos, Vec3 normal, Blocked &last) {
    static const std::array<Vec3, 18> ways = SkyWays();
    const Vec3 side = Cross(std::abs(normal.z) > 0.9f ? Vec3{ 1, 0, 0 } : Vec3{ 0, 0, 1 }, normal).Unit();
    const Vec3 other = Cross(normal, side), from = pos + normal * 0.06f;
    float sky = 0, ground = 0;
    int open = 0;
    size_t ray = 0;
    for(Vec3 w : ways) {
        uint32_t &hit = last[ray++];
        const Vec3 way = side * w.x + other * w.y + normal * w.z;
        if(way.z < -0.05f) { // looks at the street, which throws a little light back
            ground += 1;
            continue;
        }
        if(!blocker.IsBlocked(from, way, REACH, hit))
            sky += 0.75f + 0.25f * way.z, open++;
    }
    float sun = 0;
    const float slant = Dot(normal, SUN_WAY);
    if(slant > 0.02f) {
        // A very large sun: the edges of its shadows are as soft as the corners of the ground are far apart.
        static const Vec3 shifts[] = {
            { 0, 0, 0 }, { 0.16f, -0.05f, 0 }, { -0.13f, 0.1f, 0 }, { 0, -0.06f, 0.15f }, { 0.02f, 0.05f, -0.14f }
        };
        for(Vec3 shift : shifts)
            sun += blocker.IsBlocked(from, (SUN_WAY + shift).Unit(), 70, last[ray++]) ? 0 : 0.2f;
        sun *= slant;
    }
    const float count = float(ways.size());
    return { Vec3{ LEAST, LEAST, LEAST } + SKY_TINT * (SKY * (std::pow(sky / count, 1.5f) + 0.3f * ground / count)) +
                 SUN_TINT * (SUN * sun),
             open == 0 && ground == 0 };
}

// Grass, woods and sand are never the same for long.
static void VaryNature(Mesh &mesh) {
    std::vector<uint8_t> isNature(mesh.vertices.size());
    for(const MeshFace &f : mesh.faces) {
        const std::string &texture = mesh.textures[f.texture];
        if(texture == "grass" || texture == "forest" || texture == "sand" || texture == "soil" || texture == "rock")
            isNature[f.a] = isNature[f.b] = isNature[f.c] = true;
    }
    for(size_t i = 0; i < mesh.vertices.size(); i++)
        if(isNature[i]) {
            MeshVertex &v = mesh.vertices[i];
            const float x = v.pos.x + 4096, y = v.pos.y + 4096;
            const float patch = 0.6f * Noise(x / 27, y / 27, 4096, 3) + 0.4f * Noise(x / 11, y / 11, 4096, 4);
            const float dry = Noise(x / 41, y / 41, 4096, 5);
            const Vec3 tint =
                Mix(Vec3{ 0.9f, 1.0f, 0.92f }, Vec3{ 1.14f, 1.02f, 0.84f }, dry) * (0.72f + 0.52f * patch);
            v.light = { v.light.x * tint.x, v.light.y * tint.y, v.light.z * tint.z };
        }
}

// What the waves wash is wet, and so is what lies just below them.
static void WetShore(Mesh &mesh) {
    for(MeshVertex &v : mesh.vertices)
        if(v.pos.z < SEA_LEVEL + 0.5f)
            v.light = { v.light.x * 0.62f, v.light.y * 0.6f, v.light.z * 0.6f };
}

// The deeper, the less light comes down, and the bluer it is.
static void DimUnderWater(Mesh &mesh) {
    constexpr float HALF_WAY = 2; // m
    for(MeshVertex &v : mesh.vertices)
        if(v.pos.z < SEA_LEVEL) {
            const float left = std::exp2((v.pos.z - SEA_LEVEL) / HALF_WAY);
            v.light = { v.light.x * left * left, v.light.y * left, v.light.z * left };
        }
}

// Where the light of each corner is looked for. In a far version one corner stands for a large part of its side, not
// for the dark angle below the eaves.
static std::vector<Vec3> LitPoints(const Mesh &mesh, bool isFar) {
    std::vector<Vec3> points;
    for(const MeshVertex &v : mesh.vertices)
        points.push_back(v.pos);
    if(!isFar)
        return points;
    // Triangles of one side share their corners, or one would see the line between them.
    const auto keyOf = [](const MeshVertex &v) {
        const auto whole = [](float f) { return int(std::lround(f * 20)); };
        return std::array<int, 6>{ whole(v.pos.x),    whole(v.pos.y),    whole(v.pos.z),
                                   whole(v.normal.x), whole(v.normal.y), whole(v.normal.z) };
    };
    std::map<std::array<int, 6>, std::pair<Vec3, float>> middles; // of all triangles at a corner, and how many
    for(const MeshFace &f : mesh.faces)
        for(uint32_t corner : { f.a, f.b, f.c }) {
            auto &[sum, count] = middles[keyOf(mesh.vertices[corner])];
            sum += (mesh.vertices[f.a].pos + mesh.vertices[f.b].pos + mesh.vertices[f.c].pos) * (1.0f / 3), count++;
        }
    for(size_t i = 0; i < points.size(); i++)
        if(const auto found = middles.find(keyOf(mesh.vertices[i])); found != middles.end())
            points[i] = Mix(points[i], found->second.first * (1 / found->second.second), 0.25f);
    return points;
}

void BakeLight(Town &town) {
    Blocker blocker;
    for(const Piece &piece : town.pieces) {
        if(piece.isFoliage)
            continue;
        // Walls of houses are drawn in hundreds of small parts: what is solid of them casts the same shade.
        const bool isHouse = piece.dictionary.starts_with("fac_");
        const auto isSteep = [](Vec3 a, Vec3 b, Vec3 c) { return std::abs(Cross(b - a, c - a).Unit().z) < 0.3f; };
        // Tar, gravel and painted lines leave no darkness on what they cover.
        const auto liesOnLand = [&](Vec3 a, Vec3 b, Vec3 c) {
            constexpr float THICKEST = 0.3f, LEAST = 0.01f; // m
            const Vec3 middle = (a + b + c) * (1.0f / 3);
            const float above = middle.z - town.ground.At(middle.Flat());
            return Cross(b - a, c - a).Unit().z > 0.9f && above > LEAST && above < THICKEST;
        };
        for(const MeshFace &f : piece.mesh.faces) {
            const Vec3 a = piece.mesh.vertices[f.a].pos, b = piece.mesh.vertices[f.b].pos,
                       c = piece.mesh.vertices[f.c].pos;
            if(isHouse ? !isSteep(a, b, c) : !liesOnLand(a, b, c))
                blocker.Add(a, b, c);
        }
        for(const CollisionFace &f : isHouse ? piece.solid.faces : std::vector<CollisionFace>()) {
            const Vec3 a = piece.solid.vertices[size_t(f.a)], b = piece.solid.vertices[size_t(f.b)],
                       c = piece.solid.vertices[size_t(f.c)];
            if(isSteep(a, b, c))
                blocker.Add(a, b, c);
        }
    }
    for(const MeshFace &f : town.shade.faces)
        blocker.Add(town.shade.vertices[f.a].pos, town.shade.vertices[f.b].pos, town.shade.vertices[f.c].pos);
    blocker.Finish();

    struct Task {
        Mesh *mesh;
        bool isFar, isBeach;
    };
    std::vector<Task> tasks;
    for(Piece &piece : town.pieces)
        for(Mesh *mesh : { &piece.mesh, &piece.far })
            if(!mesh->IsEmpty() && !piece.isFoliage)
                tasks.push_back({ mesh, mesh == &piece.far, std::ranges::count(piece.mesh.textures, "sand") > 0 });

    InParallel(tasks.size(), [&](size_t number) {
        Mesh &mesh = *tasks[number].mesh;
        const std::vector<Vec3> points = LitPoints(mesh, tasks[number].isFar);
        Blocked last;
        last.fill(~0u);
        std::unordered_map<uint64_t, Lit> known; // corners that lie close together see the same
        std::vector<uint8_t> buried(mesh.vertices.size());
        for(size_t i = 0; i < mesh.vertices.size(); i++) {
            MeshVertex &v = mesh.vertices[i];
            uint64_t key = 0;
            const Vec3 at = points[i];
            for(float f : { at.x * 5, at.y * 5, at.z * 5, v.normal.x * 9, v.normal.y * 9, v.normal.z * 9 })
                key = (key ^ uint64_t(int64_t(std::lround(f)))) * 0x9E3779B97F4A7C15ull, key ^= key >> 31;
            const auto [found, isNew] = known.try_emplace(key);
            if(isNew)
                found->second = LightAt(blocker, at, v.normal, last);
            v.light = found->second.light;
            buried[i] = found->second.buried;
        }
        // What lies under a house or in the ground must not throw its darkness over the rest of a triangle.
        for(int pass = 0; pass < 2; pass++)
            for(const MeshFace &f : mesh.faces) {
                const std::array<uint32_t, 3> corners{ f.a, f.b, f.c };
                Vec3 sum;
                float count = 0;
                for(uint32_t c : corners)
                    if(!buried[c])
                        sum += mesh.vertices[c].light, count++;
                for(uint32_t c : corners)
                    if(buried[c] && count > 0)
                        mesh.vertices[c].light = sum * (0.75f / count);
            }
        VaryNature(mesh);
        if(tasks[number].isBeach)
            WetShore(mesh);
        DimUnderWater(mesh);
    });
    for(Piece &piece : town.pieces) {
        BakeLightAlone(piece.farTrees);
        for(MeshVertex &v : piece.farTrees.vertices) // leaves shade each other
            v.light = v.light * 0.85f;
        piece.far.Append(piece.farTrees);
    }
}

void BakeLightAlone(Mesh &mesh) {
    const float low = mesh.Low().z;
    for(MeshVertex &v : mesh.vertices) {
        const float side = std::sqrt(std::max(0.0f, 1 - v.normal.z * v.normal.z));
        const float sky = 0.55f + 0.45f * v.normal.z, sun = std::max(0.0f, v.normal.z * 0.62f + side * 0.22f);
        const float foot = 0.7f + 0.3f * SmoothStep(0, 1.2f, v.pos.z - low);
        v.light = (Vec3{ LEAST, LEAST, LEAST } + SKY_TINT * (SKY * sky) + SUN_TINT * (SUN * sun)) * foot;
    }
}

} // namespace democity
