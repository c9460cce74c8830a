#include "city/Pavements.h"

#include "city/Footway.h"
#include "city/MarketAndBeachWays.h"
#include "city/OpenWays.h"

#include <algorithm>

namespace democity {

// Pavements go round each block. At every corner one can walk on or cross the street.
class PavementPaths {
public:
    // Other ways leave them at `gates`.
    PavementPaths(const StreetNetwork &network, const Obstacles &obstacles, const Block &block, std::vector<Vec3> gates,
                  DataFolder &data)
        : m_network(network), m_obstacles(obstacles), m_block(block), m_gates(std::move(gates)), m_data(data) {}

    void Write() {
        const size_t count = m_block.sides.size();
        size_t numStreets = 0;
        for(size_t i = 0; i < count; i++) {
            numStreets += IsStreet(i);
            if(!IsStreet(i) || IsStreet((i + count - 1) % count))
                continue;
            size_t last = i;
            while(IsStreet((last + 1) % count))
                last++;
            WriteStrip(i, last);
        }
        if(numStreets == count)
            WriteRound();
    }

private:
    bool IsStreet(size_t side) const { return m_network.HasCars(m_block.sides[side]); }
    int NumKerbPoints() const { return int(m_block.kerb.size()); }
    const KerbPoint &Kerb(int point) const { return m_block.kerb[size_t((point + NumKerbPoints()) % NumKerbPoints())]; }
    Vec3 Pavement(int point) const { return Mix(Kerb(point).outer, Kerb(point).inner, 0.55f) + Vec3{ 0, 0, 0.1f }; }
    // Where the zebra near an end of a side leaves the pavement: between this point of the kerb and the next. -1 when
    // there is none.
    int Zebra(size_t side, bool atStart) const {
        const auto [from, to] = m_block.runs[side];
        const Street &street = m_network.StreetOf(m_block.sides[side]);
        const Junction &junction = m_network.junctions[size_t(atStart ? m_network.NodeAtStart(m_block.sides[side])
                                                                      : m_network.NodeAtEnd(m_block.sides[side]))];
        if(junction.NumCarArms(m_network.streets) < 3 || street.stations.size() < 7 || to - from < 7)
            return -1;
        return atStart ? from + 1 : to - 3;
    }
    Vec3 MiddleOfZebra(size_t side, bool atStart) const {
        const Side way = m_block.sides[side];
        const std::vector<Station> &stations = m_network.StreetOf(way).stations;
        const size_t near = way.forward == atStart ? 1 : stations.size() - 3; // the crossing lies between two of them
        return Mix(stations[near].middle, stations[near + 1].middle, 0.5f);
    }

    // The pavement from one point of the kerb to another, which can lie beyond the last.
    std::vector<Rung> Rungs(int from, int to) const {
        constexpr float FROM_KERB = 0.45f, FROM_HOUSES = 0.3f;
        std::vector<Rung> rungs;
        const auto add = [&](const KerbPoint &a, const KerbPoint &b, float t) {
            const Vec3 up{ 0, 0, 0.1f }, outer = Mix(a.outer, b.outer, t) + up, inner = Mix(a.inner, b.inner, t) + up;
            const float width = (inner - outer).Flat().Length();
            if(width < FROM_KERB + FROM_HOUSES + 0.3f)
                rungs.push_back({ Mix(outer, inner, 0.55f), Mix(outer, inner, 0.55f) });
            else
                rungs.push_back({ Mix(outer, inner, FROM_KERB / width), Mix(inner, outer, FROM_HOUSES / width) });
        };
        for(int i = from; i < to; i++) {
            const KerbPoint &a = Kerb(i), &b = Kerb(i + 1);
            const float length = std::max((b.outer - a.outer).Flat().Length(), (b.inner - a.inner).Flat().Length());
            const int steps = std::max(1, int(std::ceil(length / RUNG_DISTANCE / 2)) * 2); // one of them in the middle
            for(int k = 0; k < steps; k++)
                add(a, b, float(k) / float(steps));
        }
        add(Kerb(to), Kerb(to), 0);
        return rungs;
    }

    // Pavements of neighbouring streets, with their corners, crossings and gates.
    std::vector<Waypoint> FindWay(std::vector<Rung> rungs, size_t firstSide, size_t lastSide) {
        std::map<size_t, std::vector<Waypoint::Branch>> branches;
        const auto leave = [&](Vec3 from, Waypoint::Branch branch) {
            const auto distance = [&](const Rung &rung) {
                return (Mix(rung.from, rung.to, 0.5f) - from).Flat().Length();
            };
            const size_t nearest =
                size_t(std::min_element(rungs.begin() + 1, rungs.end() - 1,
                                        [&](const Rung &a, const Rung &b) { return distance(a) < distance(b); }) -
                       rungs.begin());
            rungs[nearest].isStop = true;
            branches[nearest].push_back(branch);
        };
        for(size_t i = firstSide; i <= lastSide; i++)
            for(bool atStart : { true, false }) {
                const size_t side = i % m_block.sides.size();
                if(const int zebra = Zebra(side, atStart); zebra >= 0)
                    leave(Mix(Pavement(zebra), Pavement(zebra + 1), 0.5f), { MiddleOfZebra(side, atStart), true });
            }
        for(Vec3 gate : m_gates)
            leave(gate, { gate, false });
        m_gates.clear();
        std::vector<Waypoint> way;
        for(size_t bend : FindLine(m_obstacles, rungs))
            way.push_back({ rungs[bend].pos, rungs[bend].room, branches[bend] });
        KeepClear(m_obstacles, way);
        return way;
    }

    // Beside open land the pavement goes on along the next block. The border between the two is a point of one of them.
    void WriteStrip(size_t first, size_t last) {
        const size_t count = m_block.sides.size(), before = (first + count - 1) % count, after = (last + 1) % count;
        int from = m_block.runs[before].second - 1, to = m_block.runs[after].first;
        if(from > m_block.runs[first].first)
            from -= NumKerbPoints();
        while(to < m_block.runs[last % count].first || (last >= count && to < NumKerbPoints()))
            to += NumKerbPoints();
        const Vec3 start = Pavement(from), end = Pavement(to);
        std::vector<Rung> rungs = Rungs(from, to);
        rungs.front() = { start, start }, rungs.back() = { end, end };
        std::vector<Waypoint> way = FindWay(std::move(rungs), first, last);
        const auto isOurs = [&](size_t border) {
            return m_block.sides[border].forward || FormOf(m_network.StreetOf(m_block.sides[border]).kind).coast;
        };
        if(!isOurs(after))
            way.pop_back();
        if(!isOurs(before))
            way.erase(way.begin());
        WriteWay(m_data, way, false, &start, &end);
    }

    void WriteRound() {
        const int from = m_block.runs[0].first + 4;
        std::vector<Waypoint> way = FindWay(Rungs(from, from + NumKerbPoints()), 0, m_block.sides.size() - 1);
        way.pop_back(); // the first one again
        KeepClear(m_obstacles, way.back(), way.front());
        WriteWay(m_data, way, true, nullptr, nullptr);
    }

    const StreetNetwork &m_network;
    const Obstacles &m_obstacles;
    const Block &m_block;
    std::vector<Vec3> m_gates;
    DataFolder &m_data;
};

void WritePavements(const Town &town, DataFolder &data) {
    const Obstacles obstacles(town);
    for(const Block &block : town.network.blocks) {
        if(!block.area)
            continue;
        const MarketAndBeachWays places(town, obstacles, block);
        const OpenWays open(town, obstacles, block);
        std::vector<Vec3> gates;
        places.AddGates(gates);
        open.AddGates(gates);
        PavementPaths(town.network, obstacles, block, gates, data).Write();
        places.Write(data);
        open.Write(data);
    }
}

} // namespace democity
