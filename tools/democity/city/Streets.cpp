#include "city/Streets.h"

#include "art/Paint.h"
#include "formats/Problem.h"

#include <algorithm>
#include <map>

namespace democity {

constexpr float KERB_RADIUS = 4.5f;    // of the curve round a corner; cars turn right on it
constexpr float STATION_DISTANCE = 10; // m between cross-sections; slopes and bends follow them
constexpr float PAVEMENT_HEIGHT = 0.17f;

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

// Where two lines meet, as a distance along the first; far away when they run side by side.
static float Meet(Vec2 a, Vec2 directionA, Vec2 b, Vec2 directionB) {
    const float cross = Cross(directionA, directionB);
    return std::abs(cross) < 1e-4f ? 1e6f : Cross(b - a, directionB) / cross;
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

StreetNetwork::StreetNetwork() {
    MakeStreets();
    MakeStations();
    MakeCorners();
    TraceBlocks();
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
        const Vec3 a = junctions[size_t(street.from)].pos, b = junctions[size_t(street.to)].pos;
        const Vec2 way = (b - a).Flat(), middle = Mix(a.Flat(), b.Flat(), 0.5f) + way.Unit().Left() * (plan.bend * 2);
        const int steps = std::max(8, int(way.Length() / 2));
        const bool wild = plan.kind == CLIFF || plan.kind == BEACH;
        std::vector<Vec2> curve;
        for(int i = 0; i <= steps * 4; i++) {
            const float t = float(i) / float(steps * 4);
            curve.push_back(Mix(Mix(a.Flat(), middle, t), Mix(middle, b.Flat(), t), t));
        }
        for(size_t i = 1; i < curve.size(); i++)
            street.length += (curve[i] - curve[i - 1]).Length();
        // Equal steps along the curve.
        float walked = 0;
        size_t at = 0;
        for(int i = 0; i <= steps; i++) {
            const float goal = street.length * float(i) / float(steps);
            while(at + 2 < curve.size() && walked + (curve[at + 1] - curve[at]).Length() < goal)
                walked += (curve[at + 1] - curve[at]).Length(), at++;
            const float part = (curve[at + 1] - curve[at]).Length();
            Vec2 p = Mix(curve[at], curve[at + 1], part > 0 ? Clamp((goal - walked) / part, 0, 1) : 0);
            const float t = float(i) / float(steps);
            if(wild) { // no shore is drawn with a ruler
                const float swing = 4 * t * (1 - t) * (plan.kind == CLIFF ? 9.0f : 3.0f);
                p = p + way.Unit().Left() * (swing * (Noise(p.x / 17, p.y / 17, 1024, 5) - 0.5f));
            }
            float z = Mix(a.z, b.z, Mix(t, SmoothStep(0, 1, t), 0.5f));
            if(plan.kind == BRIDGE)
                z += 5.5f * std::sin(t * PI);
            street.line.push_back({ p, z });
        }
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
void StreetNetwork::MakeStations() {
    m_mouths.resize(junctions.size());
    for(size_t j = 0; j < junctions.size(); j++) {
        const Junction &junction = junctions[j];
        const size_t count = junction.arms.size();
        std::vector<float> &mouths = m_mouths[j];
        mouths.assign(count, 0);
        if(junction.NumCarArms(streets) == 0)
            continue;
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
            if(std::abs(turn - PI) < 0.12f)
                continue;
            // Open land that leaves a bend on its outside takes nothing of the carriageway.
            if(turn > PI && (h == 0 || k == 0) && junction.NumCarArms(streets) == 2)
                continue;
            const Vec2 p = junction.pos.Flat() + d.Left() * h, q = junction.pos.Flat() + e.Right() * k;
            const float curve = h > 0 && k > 0 && turn < PI ? KERB_RADIUS / std::tan(turn / 2) : 0;
            mouths[i] = std::max(mouths[i], Meet(p, d, q, e) + curve);
            mouths[(i + 1) % count] = std::max(mouths[(i + 1) % count], Meet(q, e, p, d) + curve);
        }
        for(size_t i = 0; i < count; i++) {
            if(FormOf(StreetOf(junction.arms[i]).kind).cars)
                mouths[i] = std::max(mouths[i], 0.5f);
            Require(mouths[i] < StreetOf(junction.arms[i]).length * 0.48f, "at %s two streets meet too sharply",
                    junction.name.c_str());
        }
    }

    for(size_t s = 0; s < streets.size(); s++) {
        Street &street = streets[s];
        const StreetForm &form = FormOf(street.kind);
        const auto mouth = [&](int node, bool forward) {
            const std::vector<Side> &arms = junctions[size_t(node)].arms;
            for(size_t i = 0; i < arms.size(); i++)
                if(arms[i].street == int(s) && arms[i].forward == forward)
                    return m_mouths[size_t(node)][i];
            return 0.0f;
        };
        const float start = mouth(street.from, true), end = street.length - mouth(street.to, false);
        std::vector<float> places{ start, end };
        const auto addEnd = [&](int node, float from, float direction) {
            const Junction &junction = junctions[size_t(node)];
            const int carArms = junction.NumCarArms(streets);
            if(form.cars && carArms >= 3 && end - start > 24) // room for a crossing and a stop line
                for(float d : { 0.8f, 4.0f, 5.2f })
                    places.push_back(from + direction * d);
            // Where a seam leaves a street, its first metres are the end of the pavement.
            if(!form.cars && carArms > 0) {
                float pavement = 0;
                for(Side arm : junction.arms)
                    pavement = std::max(pavement, FormOf(StreetOf(arm).kind).pavement);
                places.push_back(from + direction * pavement);
            }
        };
        addEnd(street.from, start, 1);
        addEnd(street.to, end, -1);
        std::sort(places.begin(), places.end());
        std::vector<float> all;
        for(size_t i = 0; i + 1 < places.size(); i++) {
            const int parts = std::max(1, int(std::round((places[i + 1] - places[i]) / STATION_DISTANCE)));
            for(int k = 0; k < parts; k++)
                all.push_back(Mix(places[i], places[i + 1], float(k) / float(parts)));
        }
        all.push_back(places.back());
        for(float along : all) {
            const Vec2 tangent = (street.At(along + 1) - street.At(along - 1)).Flat().Unit();
            Vec3 middle = street.At(along);
            // Open land is as high as the pavements that it meets; only its very end lies at the kerb's foot.
            const bool atStreet = (along == all.front() && junctions[size_t(street.from)].NumCarArms(streets) > 0) ||
                                  (along == all.back() && junctions[size_t(street.to)].NumCarArms(streets) > 0);
            if(!form.cars && !atStreet)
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

void StreetNetwork::MakeCorners() {
    m_corners.resize(junctions.size());
    for(size_t j = 0; j < junctions.size(); j++) {
        const Junction &junction = junctions[j];
        for(size_t i = 0; i < junction.arms.size(); i++) {
            const Side arm = junction.arms[i], next = junction.arms[(i + 1) % junction.arms.size()];
            // Left of this arm and right of the next one, both seen leaving the junction.
            const Vec3 p = KerbAt(StreetOf(arm), arm.forward, arm.forward);
            const Vec3 q = KerbAt(StreetOf(next), next.forward, !next.forward);
            const auto inwards = [&](Side side) {
                const Station &s = side.forward ? StreetOf(side).stations.front() : StreetOf(side).stations.back();
                return side.forward ? s.left.Left() : s.left.Right();
            };
            const Vec2 d = inwards(arm), e = inwards(next);
            Corner corner;
            corner.curve.push_back(p);
            const float toP = Meet(p.Flat(), d, q.Flat(), e), toQ = Meet(q.Flat(), e, p.Flat(), d);
            const bool straight = std::abs(Cross(d, e)) < 0.12f || toP < 0 || toQ < 0 || std::max(toP, toQ) > 60;
            if(!straight && (q - p).Flat().Length() > 0.05f) {
                const Vec2 tip = p.Flat() + d * toP;
                const bool curved = FormOf(StreetOf(arm).kind).cars && FormOf(StreetOf(next).kind).cars;
                if(curved) {
                    const float size = std::min({ toP, toQ, std::max(KERB_RADIUS * 1.6f, std::min(toP, toQ)) });
                    const Vec2 from = tip - d * size, to = tip - e * size;
                    for(int k = 0; k <= 5; k++) {
                        const float t = float(k) / 5;
                        corner.curve.push_back({ Mix(Mix(from, tip, t), Mix(tip, to, t), t), 0 });
                    }
                } else {
                    corner.curve.push_back({ tip, 0 });
                }
            }
            corner.curve.push_back(q);
            // Drop points that coincide, then let the height run evenly from end to end.
            std::vector<Vec3> clean{ p };
            for(size_t k = 1; k + 1 < corner.curve.size(); k++)
                if((corner.curve[k] - clean.back()).Flat().Length() > 0.05f &&
                   (corner.curve[k] - q).Flat().Length() > 0.05f)
                    clean.push_back(corner.curve[k]);
            clean.push_back(q);
            std::vector<float> along{ 0 };
            for(size_t k = 1; k < clean.size(); k++)
                along.push_back(along.back() + (clean[k] - clean[k - 1]).Flat().Length());
            for(size_t k = 1; k + 1 < clean.size(); k++)
                clean[k].z = Mix(p.z, q.z, along[k] / along.back());
            corner.curve = clean;
            m_corners[j].push_back(corner);
        }
    }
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
            float area = 0;
            for(size_t i = 0; i < block.kerb.size(); i++) {
                const Vec2 a = block.kerb[i].outer.Flat(), b = block.kerb[(i + 1) % block.kerb.size()].outer.Flat();
                area += Cross(a, b) / 2;
                block.centre = block.centre + (a + b) * (Cross(a, b) / 6);
            }
            block.centre = block.centre * (1 / area);
            if(area > 0) { // the sea goes round the other way
                for(const PlanArea &plan : PlanAreas()) {
                    bool inside = false;
                    for(size_t i = 0; i < block.kerb.size(); i++) {
                        const Vec2 a = block.kerb[i].outer.Flat(),
                                   b = block.kerb[(i + 1) % block.kerb.size()].outer.Flat();
                        if((a.y > plan.y) != (b.y > plan.y) &&
                           plan.x < a.x + (b.x - a.x) * (plan.y - a.y) / (b.y - a.y))
                            inside = !inside;
                    }
                    if(!inside)
                        continue;
                    Require(!block.area, "%s and %s are the same block", plan.name, block.area->name);
                    block.area = &plan;
                }
                Require(block.area, "the block round %.0f, %.0f has no use", double(block.centre.x),
                        double(block.centre.y));
            }
            blocks.push_back(std::move(block));
        }
}

void StreetNetwork::MakeKerb(Block &block) {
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
        const std::vector<Vec3> &curve = m_corners[size_t(node)][size_t(found - arms.begin())].curve;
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
    // Ends of neighbouring runs can be the same point.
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
    // On the inside of a bend the inner line would turn back on itself: there several points become one.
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

} // namespace democity
