#include "base/Polygons.h"

#include "base/Problem.h"

#include <algorithm>
#include <map>
#include <numeric>

namespace democity {

float DistanceToEdge(const std::vector<Vec2> &polygon, Vec2 p) {
    float best = 1e9f;
    for(size_t i = 0; i < polygon.size(); i++) {
        const Vec2 a = polygon[i], d = polygon[(i + 1) % polygon.size()] - a;
        const float t = Clamp(Dot(p - a, d) / std::max(Dot(d, d), 1e-9f), 0, 1);
        best = std::min(best, (p - a - d * t).Length());
    }
    return best;
}

bool IsInside(const std::vector<Vec2> &polygon, Vec2 p, float margin) {
    bool inside = false;
    for(size_t i = 0; i < polygon.size(); i++) {
        const Vec2 a = polygon[i], b = polygon[(i + 1) % polygon.size()];
        if((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y))
            inside = !inside;
    }
    return inside && (margin <= 0 || DistanceToEdge(polygon, p) > margin);
}

static double Area(Vec2 a, Vec2 b, Vec2 c) {
    return (double(b.x) - a.x) * (double(c.y) - a.y) - (double(c.x) - a.x) * (double(b.y) - a.y);
}

static bool Holds(Vec2 a, Vec2 b, Vec2 c, Vec2 p) {
    return Area(a, b, p) > 0 && Area(b, c, p) > 0 && Area(c, a, p) > 0;
}

// Cuts off one corner after the other, always the best shaped one, so that no needle is left at the end.
static void CutEars(Triangulation &result) {
    const std::vector<Vec2> &points = result.points;
    std::vector<int> ring(points.size());
    std::iota(ring.begin(), ring.end(), 0);
    while(ring.size() > 3) {
        size_t best = ring.size();
        double bestShape = -1;
        for(size_t i = 0; i < ring.size(); i++) {
            const int ia = ring[(i + ring.size() - 1) % ring.size()], ib = ring[i], ic = ring[(i + 1) % ring.size()];
            const Vec2 a = points[size_t(ia)], b = points[size_t(ib)], c = points[size_t(ic)];
            const double area = Area(a, b, c);
            if(area <= 0)
                continue;
            const Vec2 d = c - a, e = b - a, f = c - b;
            const double longest = std::max({ Dot(d, d), Dot(e, e), Dot(f, f) });
            const double shape = area / longest;
            if(shape <= bestShape)
                continue;
            const bool isFree = std::none_of(ring.begin(), ring.end(), [&](int k) {
                // A point on the new edge is in the way too: it would be cut off from the rest.
                const Vec2 p = points[size_t(k)];
                return k != ia && k != ib && k != ic && Area(a, b, p) > 0 && Area(b, c, p) > 0 &&
                       Area(c, a, p) > -1e-3 * d.Length();
            });
            if(isFree)
                best = i, bestShape = shape;
        }
        if(best == ring.size()) { // only corners without an area are left
            const Vec2 p = points[size_t(ring[0])];
            Require(ring.size() < 8, "a polygon near %.1f, %.1f crosses itself", double(p.x), double(p.y));
            return;
        }
        const size_t n = ring.size();
        result.triangles.push_back({ ring[(best + n - 1) % n], ring[best], ring[(best + 1) % n] });
        ring.erase(ring.begin() + std::ptrdiff_t(best));
    }
    if(Area(points[size_t(ring[0])], points[size_t(ring[1])], points[size_t(ring[2])]) > 0)
        result.triangles.push_back({ ring[0], ring[1], ring[2] });
}

// Turns the shared edge of two triangles wherever that makes both rounder.
static void Improve(Triangulation &result) {
    const auto inCircle = [&](int ia, int ib, int ic, int id) {
        const Vec2 d = result.points[size_t(id)];
        const Vec2 a = result.points[size_t(ia)] - d, b = result.points[size_t(ib)] - d,
                   c = result.points[size_t(ic)] - d;
        const double aa = Dot(a, a), bb = Dot(b, b), cc = Dot(c, c);
        return aa * Cross(b, c) - bb * Cross(a, c) + cc * Cross(a, b) > 1e-3;
    };
    for(int pass = 0; pass < 60; pass++) {
        std::map<std::pair<int, int>, size_t> edges; // from, to -> triangle
        for(size_t t = 0; t < result.triangles.size(); t++)
            for(size_t k = 0; k < 3; k++)
                edges[{ result.triangles[t][k], result.triangles[t][(k + 1) % 3] }] = t;
        std::vector<bool> touched(result.triangles.size());
        bool changed = false;
        for(const auto &[edge, t] : edges) {
            const auto [a, b] = edge;
            const auto other = edges.find({ b, a });
            if(a > b || other == edges.end() || touched[t] || touched[other->second])
                continue;
            const size_t u = other->second;
            const auto third = [&](size_t triangle) {
                for(int k : result.triangles[triangle])
                    if(k != a && k != b)
                        return k;
                return a;
            };
            const int c = third(t), d = third(u);
            const Vec2 pa = result.points[size_t(a)], pb = result.points[size_t(b)];
            const Vec2 pc = result.points[size_t(c)], pd = result.points[size_t(d)];
            if(!inCircle(a, b, c, d) || Area(pc, pa, pd) <= 1e-4 || Area(pc, pd, pb) <= 1e-4)
                continue;
            result.triangles[t] = { c, a, d };
            result.triangles[u] = { c, d, b };
            touched[t] = touched[u] = changed = true;
        }
        if(!changed)
            return;
    }
}

Triangulation Triangulate(const std::vector<Vec2> &polygon, const std::vector<Vec2> &inner) {
    Triangulation result;
    result.points = polygon;
    CutEars(result);
    Improve(result);
    for(Vec2 p : inner) {
        for(size_t t = 0; t < result.triangles.size(); t++) {
            const auto [a, b, c] = result.triangles[t];
            if(!Holds(result.points[size_t(a)], result.points[size_t(b)], result.points[size_t(c)], p))
                continue;
            const int middle = int(result.points.size());
            result.points.push_back(p);
            result.triangles[t] = { a, b, middle };
            result.triangles.push_back({ b, c, middle });
            result.triangles.push_back({ c, a, middle });
            break;
        }
    }
    Improve(result);
    return result;
}

} // namespace democity
