#include "city/Streets.h"

#include "art/Paint.h"
#include "base/Polygons.h"
#include "base/Problem.h"

#include <algorithm>
#include <map>

namespace democity {

constexpr float KERB_RADIUS = 4.5f;    // of the curve round a corner; cars turn right on it
constexpr float STATION_DISTANCE = 10; // m between cross-sections; slopes and bends follow them
constexpr float PAVEMENT_HEIGHT = 0.17f;
constexpr float STRAIGHT = 0.12f; // streets that bend less than this, in radians, go on as one
// m behind the mouth of a street:
constexpr float CROSSING_START = 0.8f, STOP_LINE = 5.2f;

const StreetForm &FormOf(StreetKind kind) {
    static const StreetForm forms[NUM_STREET_KINDS] = {
        { 5, 3, true, false },     // STREET
        { 10, 5.5f, true, false }, // BOULEVARD
        { 5, 3.5f, true, false },  // TRAM_STREET
        { 5, 2.2f, true, false },  // BRIDGE
        { 0, 0, false, false },    // SEAM
        { 0, 0, false, true },     // QUAY
        { 0, 0, false, true },     // BEACH
        { 0, 0, false, true },     // CLIFF
    };
    return forms[kind];
}

Vec3 Street::At(float along) const {
    const float step = length / float(line.size() - 1);
    const float place = Clamp(along / step, 0, float(line.size() - 1));
    const size_t i = std::min(size_t(place), line.size() - 2);
    return Mix(line[i], line[i + 1], place - float(i));
}

int Junction::NumCarArms(const std::vector<Street> &streets) const {
    return int(std::count_if(arms.begin(), arms.end(),
                             [&](Side arm) { return FormOf(streets[size_t(arm.street)].kind).cars; }));
}

const Station *StreetNetwork::FindStopLine(Side arm) const {
    const Junction &junction = junctions[size_t(NodeAtStart(arm))];
    const bool isBusy = std::any_of(junction.arms.begin(), junction.arms.end(),
                                    [&](Side other) { return StreetOf(other).kind == BOULEVARD; });
    const std::vector<Station> &stations = StreetOf(arm).stations;
    if(!isBusy || junction.NumCarArms(streets) < 3 || !FormOf(StreetOf(arm).kind).cars || stations.size() < 7)
        return nullptr;
    return &stations[arm.forward ? 3 : stations.size() - 4];
}

StreetNetwork::StreetNetwork() {
    MakeStreets();
    MakeStations();
    MakeCorners();
    TraceBlocks();
}

// The middle line in equal steps, bent as the plan says.
static void LayLine(Street &street, float bend, Vec3 a, Vec3 b) {
    constexpr float STEP = 2, BRIDGE_RISE = 5.5f; // m
    const Vec2 way = (b - a).Flat(), middle = Mix(a.Flat(), b.Flat(), 0.5f) + way.Unit().Left() * (bend * 2);
    const int steps = std::max(8, int(way.Length() / STEP));
    std::vector<Vec2> curve;
    for(int i = 0; i <= steps * 4; i++) {
        const float t = float(i) / float(steps * 4);
        curve.push_back(Mix(Mix(a.Flat(), middle, t), Mix(middle, b.Flat(), t), t));
    }
    for(size_t i = 1; i < curve.size(); i++)
        street.length += (curve[i] - curve[i - 1]).Length();

    float walked = 0;
    size_t at = 0;
    for(int i = 0; i <= steps; i++) {
        const float t = float(i) / float(steps), goal = street.length * float(i) / float(steps);
        while(at + 2 < curve.size() && walked + (curve[at + 1] - curve[at]).Length() < goal)
            walked += (curve[at + 1] - curve[at]).Length(), at++;
        const float part = (curve[at + 1] - curve[at]).Length();
        Vec2 p = Mix(curve[at], curve[at + 1], part > 0 ? Clamp((goal - walked) / part, 0, 1) : 0);
        if(street.kind == CLIFF || street.kind == BEACH) { // no shore is drawn with a ruler
            const float swing = 4 * t * (1 - t) * (street.kind == CLIFF ? 9.0f : 3.0f);
            p = p + way.Unit().Left() * (swing * (Noise(p.x / 17, p.y / 17, 1024, 5) - 0.5f));
        }
        float z = Mix(a.z, b.z, Mix(t, SmoothStep(0, 1, t), 0.5f));
        if(street.kind == BRIDGE)
            z += BRIDGE_RISE * std::sin(t * PI);
        street.line.push_back({ p, z });
    }
}

void StreetNetwork::MakeStreets() {
    std::map<std::string, int> names;
    for(const PlanNode &node : PlanNodes()) {
        const float z = node.z > 0 ? node.z : LandHeight({ node.x, node.y });
        names[node.name] = int(junctions.size());
        junctions.push_back({ node.name, { node.x, node.y, z }, {} });
    }
    const auto find = [&names](const char *name) {
        const auto found = names.find(name);
        Require(found != names.end(), "a street names the unknown junction %s", name);
        return found->second;
    };
    for(const PlanStreet &plan : PlanStreets()) {
        Street street{ find(plan.from), find(plan.to), plan.kind, {}, 0, {} };
        LayLine(street, plan.bend, junctions[size_t(street.from)].pos, junctions[size_t(street.to)].pos);
        const int number = int(streets.size());
        junctions[size_t(street.from)].arms.push_back({ number, true });
        junctions[size_t(street.to)].arms.push_back({ number, false });
        streets.push_back(std::move(street));
    }
    for(Junction &junction : junctions) {
        Require(junction.arms.size() >= 2, "junction %s is a dead end", junction.name.c_str());
        const auto heading = [&](Side arm) {
            const std::vector<Vec3> &line = StreetOf(arm).line;
            const Vec2 d = arm.forward ? (line[1] - line[0]).Flat() : (line[line.size() - 2] - line.back()).Flat();
            return std::atan2(d.y, d.x);
        };
        std::sort(junction.arms.begin(), junction.arms.end(), [&](Side a, Side b) { return heading(a) < heading(b); });
    }
}

// How far out each arm's carriageway can begin: beyond the places where kerbs cross, and the curves between them.
std::vector<float> StreetNetwork::FindMouths(const Junction &junction) const {
    const size_t count = junction.arms.size();
    std::vector<float> mouths(count, 0);
    if(junction.NumCarArms(streets) == 0)
        return mouths;
    const auto direction = [&](Side arm) {
        const Street &street = StreetOf(arm);
        const Vec3 out = street.At(arm.forward ? 6.0f : street.length - 6);
        return (out - junction.pos).Flat().Unit();
    };
    for(size_t i = 0; i < count; i++) {
        const Side arm = junction.arms[i], next = junction.arms[(i + 1) % count];
        const Vec2 d = direction(arm), e = direction(next);
        const float h = FormOf(StreetOf(arm).kind).halfWidth, k = FormOf(StreetOf(next).kind).halfWidth;
        const float turn =
            Cross(d, e) >= 0 ? std::acos(Clamp(Dot(d, e), -1, 1)) : 2 * PI - std::acos(Clamp(Dot(d, e), -1, 1));
        if(std::abs(turn - PI) < STRAIGHT)
            continue;
        // Open land that leaves a bend on its outside takes nothing of the carriageway.
        if(turn > PI && (h == 0 || k == 0) && junction.NumCarArms(streets) == 2)
            continue;
        const Vec2 p = junction.pos.Flat() + d.Left() * h, q = junction.pos.Flat() + e.Right() * k;
        const float curve = h > 0 && k > 0 && turn < PI ? KERB_RADIUS / std::tan(turn / 2) : 0;
        mouths[i] = std::max(mouths[i], DistanceToCrossing(p, d, q, e) + curve);
        mouths[(i + 1) % count] = std::max(mouths[(i + 1) % count], DistanceToCrossing(q, e, p, d) + curve);
    }
    for(size_t i = 0; i < count; i++) {
        if(FormOf(StreetOf(junction.arms[i]).kind).cars)
            mouths[i] = std::max(mouths[i], 0.5f);
        Require(mouths[i] < StreetOf(junction.arms[i]).length * 0.48f, "at %s two streets meet too sharply",
                junction.name.c_str());
    }
    return mouths;
}

// Where cross-sections lie between the two mouths of a street: at the edges of crossings, and evenly between them.
std::vector<float> StreetNetwork::FindStations(const Street &street, float start, float end) const {
    const StreetForm &form = FormOf(street.kind);
    std::vector<float> edges{ start, end };
    const auto addEnd = [&](int node, float from, float direction) {
        const Junction &junction = junctions[size_t(node)];
        const int carArms = junction.NumCarArms(streets);
        if(form.cars && carArms >= 3 && end - start > 24) // room for a crossing and a stop line
            for(float d : { CROSSING_START, CROSSING_START + CROSSING_WIDTH, STOP_LINE })
                edges.push_back(from + direction * d);
        // Where a seam leaves a street, its first metres are the end of the pavement.
        if(!form.cars && carArms > 0) {
            float pavement = 0;
            for(Side arm : junction.arms)
                pavement = std::max(pavement, FormOf(StreetOf(arm).kind).pavement);
            edges.push_back(from + direction * pavement);
        }
    };
    addEnd(street.from, start, 1);
    addEnd(street.to, end, -1);
    std::sort(edges.begin(), edges.end());

    std::vector<float> all;
    for(size_t i = 0; i + 1 < edges.size(); i++) {
        const int parts = std::max(1, int(std::round((edges[i + 1] - edges[i]) / STATION_DISTANCE)));
        for(int k = 0; k < parts; k++)
            all.push_back(Mix(edges[i], edges[i + 1], float(k) / float(parts)));
    }
    all.push_back(edges.back());
    return all;
}

void StreetNetwork::MakeStations() {
    std::vector<std::array<float, 2>> mouths(streets.size()); // of each street: at its end, at its start
    for(const Junction &junction : junctions) {
        const std::vector<float> distances = FindMouths(junction);
        for(size_t i = 0; i < distances.size(); i++)
            mouths[size_t(junction.arms[i].street)][junction.arms[i].forward] = distances[i];
    }
    for(size_t s = 0; s < streets.size(); s++) {
        Street &street = streets[s];
        const std::vector<float> places = FindStations(street, mouths[s][true], street.length - mouths[s][false]);
        for(float along : places) {
            const Vec2 tangent = (street.At(along + 1) - street.At(along - 1)).Flat().Unit();
            Vec3 middle = street.At(along);
            // Open land is as high as the pavements that it meets; only its very end lies at the kerb's foot.
            const bool atStreet = (along == places.front() && junctions[size_t(street.from)].NumCarArms(streets) > 0) ||
                                  (along == places.back() && junctions[size_t(street.to)].NumCarArms(streets) > 0);
            if(!FormOf(street.kind).cars && !atStreet)
                middle.z += PAVEMENT_HEIGHT;
            street.stations.push_back({ along, middle, tangent.Left() });
        }
    }
}

static Vec3 KerbAt(const Street &street, bool atStart, bool onLeft) {
    const Station &station = atStart ? street.stations.front() : street.stations.back();
    const float side = FormOf(street.kind).halfWidth * (onLeft ? 1.0f : -1.0f);
    return station.middle + Vec3(station.left * side, 0);
}

// From p to q round the tip where the directions d and e meet: as a curve, or as a sharp corner.
static std::vector<Vec3> RoundCorner(Vec3 p, Vec2 d, Vec3 q, Vec2 e, bool curved) {
    constexpr float FURTHEST_TIP = 60, APART = 0.05f; // m; points that lie closer are one
    std::vector<Vec3> points;
    const float toP = DistanceToCrossing(p.Flat(), d, q.Flat(), e), toQ = DistanceToCrossing(q.Flat(), e, p.Flat(), d);
    const bool straight = std::abs(Cross(d, e)) < STRAIGHT || toP < 0 || toQ < 0 || std::max(toP, toQ) > FURTHEST_TIP;
    if(!straight && (q - p).Flat().Length() > APART) {
        const Vec2 tip = p.Flat() + d * toP;
        if(curved) {
            const float size = std::min({ toP, toQ, std::max(KERB_RADIUS * 1.6f, std::min(toP, toQ)) });
            const Vec2 from = tip - d * size, to = tip - e * size;
            for(int k = 0; k <= 5; k++) {
                const float t = float(k) / 5;
                points.push_back({ Mix(Mix(from, tip, t), Mix(tip, to, t), t), 0 });
            }
        } else {
            points.push_back({ tip, 0 });
        }
    }
    std::vector<Vec3> curve{ p };
    for(Vec3 point : points)
        if((point - curve.back()).Flat().Length() > APART && (point - q).Flat().Length() > APART)
            curve.push_back(point);
    curve.push_back(q);

    // Its height runs evenly from end to end.
    std::vector<float> along{ 0 };
    for(size_t k = 1; k < curve.size(); k++)
        along.push_back(along.back() + (curve[k] - curve[k - 1]).Flat().Length());
    for(size_t k = 1; k + 1 < curve.size(); k++)
        curve[k].z = Mix(p.z, q.z, along[k] / along.back());
    return curve;
}

void StreetNetwork::MakeCorners() {
    m_corners.resize(junctions.size());
    for(size_t j = 0; j < junctions.size(); j++) {
        const Junction &junction = junctions[j];
        for(size_t i = 0; i < junction.arms.size(); i++) {
            const Side arm = junction.arms[i], next = junction.arms[(i + 1) % junction.arms.size()];
            const auto inwards = [&](Side side) {
                const Station &s = side.forward ? StreetOf(side).stations.front() : StreetOf(side).stations.back();
                return side.forward ? s.left.Left() : s.left.Right();
            };
            // Left of this arm and right of the next one, both seen leaving the junction.
            const Vec3 p = KerbAt(StreetOf(arm), arm.forward, arm.forward);
            const Vec3 q = KerbAt(StreetOf(next), next.forward, !next.forward);
            const bool curved = FormOf(StreetOf(arm).kind).cars && FormOf(StreetOf(next).kind).cars;
            m_corners[j].push_back(RoundCorner(p, inwards(arm), q, inwards(next), curved));
        }
    }
}

// Returns its area; below 0 when its kerb runs clockwise.
static float FindCentre(Block &block) {
    float area = 0;
    for(size_t i = 0; i < block.kerb.size(); i++) {
        const Vec2 a = block.kerb[i].outer.Flat(), b = block.kerb[(i + 1) % block.kerb.size()].outer.Flat();
        area += Cross(a, b) / 2;
        block.centre = block.centre + (a + b) * (Cross(a, b) / 6);
    }
    block.centre = block.centre * (1 / area);
    return area;
}

static void FindUse(Block &block) {
    std::vector<Vec2> outline;
    for(const KerbPoint &point : block.kerb)
        outline.push_back(point.outer.Flat());
    for(const PlanArea &plan : PlanAreas())
        if(IsInside(outline, { plan.x, plan.y })) {
            Require(!block.area, "%s and %s are the same block", plan.name, block.area->name);
            block.area = &plan;
        }
    Require(block.area, "the block round %.0f, %.0f has no use", double(block.centre.x), double(block.centre.y));
}

void StreetNetwork::TraceBlocks() {
    std::vector<std::array<bool, 2>> used(streets.size(), { false, false });
    for(int street = 0; street < int(streets.size()); street++)
        for(bool forward : { true, false }) {
            if(used[size_t(street)][forward])
                continue;
            Block block;
            for(Side side{ street, forward }; !used[size_t(side.street)][side.forward];) {
                used[size_t(side.street)][side.forward] = true;
                block.sides.push_back(side);
                const std::vector<Side> &arms = junctions[size_t(NodeAtEnd(side))].arms;
                const auto back = std::find_if(arms.begin(), arms.end(), [&](Side arm) {
                    return arm.street == side.street && arm.forward != side.forward;
                });
                side = back == arms.begin() ? arms.back() : *(back - 1);
            }
            MakeKerb(block);
            const float area = FindCentre(block);
            if(area > 0) // the sea goes round the other way
                FindUse(block);
            blocks.push_back(std::move(block));
        }
}

// The kerb of all sides and corners. Returns how wide the pavement is at each of its points.
std::vector<float> StreetNetwork::CollectKerb(Block &block) const {
    std::vector<float> pavements;
    for(size_t i = 0; i < block.sides.size(); i++) {
        const Side side = block.sides[i], next = block.sides[(i + 1) % block.sides.size()];
        const Street &street = StreetOf(side);
        const StreetForm &form = FormOf(street.kind);
        const int first = int(block.kerb.size());
        for(size_t k = 0; k < street.stations.size(); k++) {
            const Station &station = street.stations[side.forward ? k : street.stations.size() - 1 - k];
            const Vec3 kerb =
                station.middle + Vec3(station.left * (side.forward ? form.halfWidth : -form.halfWidth), 0);
            block.kerb.push_back({ kerb, kerb, 0, int(i) });
            pavements.push_back(form.pavement);
        }
        block.runs.push_back({ first, int(block.kerb.size()) });

        const int node = NodeAtEnd(side);
        const std::vector<Side> &arms = junctions[size_t(node)].arms;
        const auto found = std::find_if(arms.begin(), arms.end(), [&](Side arm) {
            return arm.street == next.street && arm.forward == next.forward;
        });
        const std::vector<Vec3> &curve = m_corners[size_t(node)][size_t(found - arms.begin())];
        const float nextPavement = FormOf(StreetOf(next).kind).pavement;
        for(size_t k = curve.size() - 2; k > 0; k--) {
            const float t = 1 - float(k) / float(curve.size() - 1);
            block.kerb.push_back({ curve[k], curve[k], 0, -1 });
            // Beside open land the pavement keeps its width to the end.
            pavements.push_back(form.pavement == 0  ? nextPavement
                                : nextPavement == 0 ? form.pavement
                                                    : Mix(form.pavement, nextPavement, t));
        }
    }
    return pavements;
}

// Ends of neighbouring runs can be the same point.
static void JoinEqualPoints(Block &block, std::vector<float> &pavements) {
    for(size_t i = 0; i < block.kerb.size();) {
        const size_t next = (i + 1) % block.kerb.size();
        if(block.kerb.size() > 3 && (block.kerb[i].outer - block.kerb[next].outer).Flat().Length() < 0.02f) {
            // The end of a seam stands for both: there the pavement ends.
            const size_t drop = next == 0 ? i : next, keep = next == 0 ? next : i;
            pavements[keep] = std::min(pavements[keep], pavements[drop]);
            block.kerb.erase(block.kerb.begin() + ptrdiff_t(drop));
            pavements.erase(pavements.begin() + ptrdiff_t(drop));
            for(auto &[from, to] : block.runs)
                from -= from > int(drop), to -= to > int(drop);
        } else {
            i++;
        }
    }
}

static void LayPavement(Block &block, const std::vector<float> &pavements) {
    const size_t count = block.kerb.size();
    float along = 0;
    for(size_t i = 0; i < count; i++) {
        KerbPoint &point = block.kerb[i];
        const Vec2 before = block.kerb[(i + count - 1) % count].outer.Flat(), here = point.outer.Flat();
        const Vec2 after = block.kerb[(i + 1) % count].outer.Flat();
        const Vec2 n = (here - before).Unit().Left(), m = (after - here).Unit().Left();
        const float widen = std::max(1 + Dot(n, m), 0.5f);
        point.along = along;
        point.inner = point.outer;
        if(pavements[i] > 0)
            point.inner = point.outer + Vec3((n + m) * (pavements[i] / widen), PAVEMENT_HEIGHT);
        along += (after - here).Length();
    }
    // Where a pavement ends at open land, its last edge lies on the border between the two.
    for(size_t i = 0; i < count; i++) {
        const size_t before = (i + count - 1) % count, after = (i + 1) % count;
        if(pavements[i] > 0)
            continue;
        if(pavements[before] > 0)
            block.kerb[i].inner = block.kerb[after].outer;
        else if(pavements[after] > 0)
            block.kerb[i].inner = block.kerb[before].outer;
    }
}

// On the inside of a bend the inner line would turn back on itself: there several points become one.
static void StraightenBends(Block &block) {
    const size_t count = block.kerb.size();
    const auto isForward = [&](size_t a, size_t b) {
        const Vec2 inner = (block.kerb[b].inner - block.kerb[a].inner).Flat();
        const Vec2 outer = (block.kerb[b].outer - block.kerb[a].outer).Flat();
        return inner.Length() > 0.1f && Dot(inner, outer) > 0;
    };
    size_t start = 0;
    while(start + 1 < count && (block.kerb[start + 1].inner - block.kerb[start].inner).Length() < 2)
        start++;
    for(size_t k = 1; k < count; k++) {
        const size_t a = (start + k) % count, b = (start + k + 1) % count;
        if(!isForward(a, b) && k + 1 < count)
            block.kerb[b].inner = block.kerb[a].inner;
        else if(!isForward(a, b))
            block.kerb[a].inner = block.kerb[b].inner;
    }
}

void StreetNetwork::MakeKerb(Block &block) const {
    std::vector<float> pavements = CollectKerb(block);
    JoinEqualPoints(block, pavements);
    LayPavement(block, pavements);
    StraightenBends(block);
}

} // namespace democity
