/*
 * Collects the vertices and triangles of a body and turns cuts, skins and solids into faces with
 * weights and places on the picture. Callers add rows, cover the fields between them and take the
 * result from Finish once at the end. Positions come in over the ground and are stored relative to
 * ORIGIN_HEIGHT. Normals stay zero until Finish, except on solids. Triangles hold 16-bit numbers,
 * so a body has room for 65536 vertices.
 */
#include "people/BodyMesh.h"
#include "base/Random.h"
#include <algorithm>
#include <map>

namespace democity {

void SetWeights(SkinVertex &vertex, std::initializer_list<std::pair<int, float>> weights) {
    std::vector<std::pair<int, float>> sorted(weights);
    std::stable_sort(sorted.begin(), sorted.end(), [](const auto &a, const auto &b) { return a.second > b.second; });
    float sum = 0;
    for(size_t i = 0; i < std::min<size_t>(4, sorted.size()); i++)
        sum += std::max(sorted[i].second, 0.0f);
    for(size_t i = 0; i < std::min<size_t>(4, sorted.size()); i++) {
        vertex.weights[i] = std::max(sorted[i].second, 0.0f) / sum;
        vertex.bones[i] = vertex.weights[i] > 0 ? uint8_t(sorted[i].first) : 0;
    }
}

// Levels must run from top to bottom, with at least one. Above the first and below the last a
// single bone holds the vertex. The returned function owns the list, so it may outlive the call.
Weigh Along(std::vector<Level> levels) {
    return [levels = std::move(levels)](SkinVertex &vertex, Vec3 p) {
        size_t i = 0;
        while(i + 1 < levels.size() && levels[i + 1].z > p.z)
            i++;
        if(p.z >= levels[i].z || i + 1 == levels.size())
            return SetWeights(vertex, { { levels[i].bone, 1 } });
        const float t = SmoothStep(levels[i].z, levels[i + 1].z, p.z);
        SetWeights(vertex, { { levels[i].bone, 1 - t }, { levels[i + 1].bone, t } });
    };
}

std::vector<Vec3> BodyMesh::Corners(const Ring &ring, int count) {
    std::vector<Vec3> corners;
    // Seeded by the height in millimetres, so an uneven ring comes out the same each time.
    Random random(uint64_t(ring.z * 1000));
    for(int i = 0; i < count; i++) {
        const float angle = float(i) / float(count) * 2 * PI;
        float x = -std::sin(angle), y = -std::cos(angle);
        // Dividing by the larger coordinate pushes the circle out to a square. At 45 degrees 0.707
        // would become 1; a `square` of 1 goes 0.7 of the way, to 0.912.
        const float corner = std::max(std::abs(x), std::abs(y)), size = 1 + ring.uneven * random.Between(-1, 1);
        x = Mix(x, x / corner, ring.square * 0.7f), y = Mix(y, y / corner, ring.square * 0.7f);
        corners.push_back({ ring.x + x * ring.side * size, ring.y + y * (y > 0 ? ring.front : ring.back) * size,
                            ring.z - ring.fall * x * x - ring.lean * (1 + y) / 2 });
    }
    return corners;
}

BodyMesh::Row BodyMesh::AddRow(const std::vector<Vec3> &corners, const Patch &patch, const Weigh &weigh,
                               float colourFrom) {
    const Row row = { m_body.vertices.size(), int(corners.size()) };
    // One vertex more than corners: the last lies on the first but at the other edge of the patch,
    // so the picture does not run backwards over the final field. Left limbs count the other way,
    // which keeps their inner side at -0.5 like on the right.
    for(int i = 0; i <= row.count; i++) {
        const Vec3 standing = corners[size_t(i % row.count)];
        const float turn = float(isLeftLimb ? row.count - i : i) / float(row.count);
        const float z = colourFrom > 0 ? colourFrom : standing.z;
        SkinVertex vertex;
        vertex.pos = standing - Vec3(0, 0, ORIGIN_HEIGHT);
        const Vec2 pixel = patch.Pixel(turn * 2 - 1, z);
        vertex.uv = { pixel.x / ATLAS_SIZE, pixel.y / ATLAS_SIZE };
        weigh(vertex, standing);
        m_body.vertices.push_back(vertex);
    }
    return row;
}

void BodyMesh::Cover(Row upper, Row lower, const std::function<bool(int)> &isOpen) {
    for(int i = 0; i < upper.count; i++) {
        if(isOpen && isOpen(i))
            continue;
        // This order makes faces look outwards when `upper` is the higher row. Finish takes
        // normals from it, so swapped rows would also be lit from the wrong side. Both rows need
        // the same number of corners.
        Face(upper.Corner(i), lower.Corner(i + 1), lower.Corner(i));
        Face(upper.Corner(i), upper.Corner(i + 1), lower.Corner(i + 1));
    }
}

void BodyMesh::Close(Row row, bool isTop) {
    // The middle borrows picture place and weights from the corner at the front. The mean leaves
    // out the doubled last corner, which would pull it to the back.
    SkinVertex middle = m_body.vertices[row.Corner(row.count / 2)];
    middle.pos = {};
    for(int i = 0; i < row.count; i++)
        middle.pos += m_body.vertices[row.Corner(i)].pos * (1 / float(row.count));
    const size_t m = m_body.vertices.size();
    m_body.vertices.push_back(middle);
    for(int i = 0; i < row.count; i++)
        isTop ? Face(m, row.Corner(i + 1), row.Corner(i)) : Face(m, row.Corner(i), row.Corner(i + 1));
}

void BodyMesh::Tube(const std::vector<Ring> &rings, int corners, const Patch &patch, const Weigh &weigh, Ends ends) {
    // Needs at least one ring, the highest first.
    Row last = AddRow(Corners(rings[0], corners), patch, weigh);
    if(ends == BOTH_CLOSED || ends == TOP_CLOSED)
        Close(last, true);
    for(size_t i = 1; i < rings.size(); i++) {
        const Row row = AddRow(Corners(rings[i], corners), patch, weigh);
        Cover(last, row);
        last = row;
    }
    if(ends == BOTH_CLOSED || ends == BOTTOM_CLOSED)
        Close(last, false);
}

void BodyMesh::Skin(const std::vector<Point> &corners, const std::vector<std::array<int, 3>> &faces,
                    const Weigh &weigh) {
    const size_t first = m_body.vertices.size();
    for(const Point &corner : corners) {
        SkinVertex vertex;
        vertex.pos = corner.standing - Vec3(0, 0, ORIGIN_HEIGHT);
        vertex.uv = { corner.pixel.x / ATLAS_SIZE, corner.pixel.y / ATLAS_SIZE };
        weigh(vertex, corner.standing);
        m_body.vertices.push_back(vertex);
    }
    for(const auto &face : faces)
        Face(first + size_t(face[0]), first + size_t(face[1]), first + size_t(face[2]));
}

void BodyMesh::Solid(const std::vector<Vec3> &corners, const std::vector<std::array<int, 3>> &faces, Vec2 spot,
                     const Weigh &weigh) {
    for(const auto &face : faces) {
        const Vec3 a = corners[size_t(face[0])], b = corners[size_t(face[1])], c = corners[size_t(face[2])];
        const Vec3 normal = Cross(b - a, c - a).Unit();
        // Corners are repeated for each face, so edges stay sharp, and the preset normal keeps
        // Finish from smoothing them.
        for(Vec3 corner : { a, b, c }) {
            SkinVertex vertex;
            vertex.pos = corner - Vec3(0, 0, ORIGIN_HEIGHT);
            vertex.normal = normal;
            vertex.uv = { spot.x / ATLAS_SIZE, spot.y / ATLAS_SIZE };
            weigh(vertex, corner);
            m_body.vertices.push_back(vertex);
        }
        const size_t n = m_body.vertices.size();
        Face(n - 3, n - 2, n - 1);
    }
}

void BodyMesh::TakeWeights(size_t vertex, const SkinVertex &from) {
    m_body.vertices[vertex].bones = from.bones, m_body.vertices[vertex].weights = from.weights;
}

Body BodyMesh::Finish() {
    const auto place = [](Vec3 p) {
        return std::array{ std::lround(p.x * 1e4f), std::lround(p.y * 1e4f), std::lround(p.z * 1e4f) };
    };
    // Sums normals by place, rounded to 0.1 mm, so the doubled corners of a row and the rim
    // between trunk and arm show no seam. The sums must be complete before the second loop writes
    // normals, since a zero normal marks the vertices that take part.
    std::map<std::array<long, 3>, Vec3> normals; // corners at one place shine alike
    for(const auto &t : m_body.triangles) {
        const Vec3 a = m_body.vertices[t[0]].pos, b = m_body.vertices[t[1]].pos, c = m_body.vertices[t[2]].pos;
        for(uint16_t v : t)
            if(m_body.vertices[v].normal == Vec3())                            // not that of a solid
                normals[place(m_body.vertices[v].pos)] += Cross(b - a, c - a); // large faces count more
    }
    for(SkinVertex &vertex : m_body.vertices)
        if(vertex.normal == Vec3())
            vertex.normal = normals[place(vertex.pos)].Unit();
    return std::move(m_body);
}

} // namespace democity
