#include "city/MarketAndBeachWays.h"

#include "city/Footway.h"

#include <algorithm>

namespace democity {

MarketAndBeachWays::MarketAndBeachWays(const Town &town, const Obstacles &obstacles, const Block &block)
    : m_town(town), m_obstacles(obstacles), m_block(block) {
    const bool isBeach = block.area->use == USE_BEACH;
    if(!isBeach && block.area->use != USE_MARKET)
        return;
    const std::vector<Frontage> rows = FindFrontages(town.network, block, 2);
    size_t row = 0;
    for(size_t i = 0; i < block.sides.size() && row < rows.size(); i++) {
        if(!town.network.HasCars(block.sides[i]))
            continue;
        const Frontage &behind = rows[row++];
        float along = behind.Length() / 2;
        if(isBeach) { // between two groups of huts
            constexpr float FIRST_GAP = 26, GAPS = 32.4f;
            along = FIRST_GAP + GAPS * std::max(std::round((along - FIRST_GAP) / GAPS), 0.0f);
        }
        if(along < behind.Length() - 5)
            m_entries.push_back({ behind, along, FeetAt(m_town, behind.At(along)) });
    }
}

void MarketAndBeachWays::AddGates(std::vector<Vec3> &gates) const {
    for(const Entry &entry : m_entries)
        gates.push_back(entry.pos);
}

void MarketAndBeachWays::Write(DataFolder &data) const {
    if(m_block.area->use == USE_MARKET)
        WriteMarket(data);
    else
        for(const Entry &entry : m_entries)
            WriteSand(entry, data);
}

// From all sides to the fountain and round it, and a second round between the stalls and the cafés.
void MarketAndBeachWays::WriteMarket(DataFolder &data) const {
    constexpr float ROUND_FOUNTAIN = 6.6f; // straight ways between four points miss its basin
    constexpr Vec2 BEFORE_CAFES = { 23, 15.9f };
    const auto place = [&](Vec2 fromMiddle) { return FeetAt(m_town, m_block.centre + fromMiddle); };
    const auto direction = [&](const Entry &entry) { return (entry.pos.Flat() - m_block.centre).Unit(); };
    const auto crossing = [&](const Entry &entry) { // of this way in with the outer round
        const Vec2 out = direction(entry);
        return std::abs(out.x) > std::abs(out.y) ? Vec2{ std::copysign(BEFORE_CAFES.x, out.x), 0 }
                                                 : Vec2{ 0, std::copysign(BEFORE_CAFES.y, out.y) };
    };
    std::vector<Waypoint> inner, outer;
    const auto add = [&](std::vector<Waypoint> &round, Vec2 fromMiddle, std::vector<Waypoint::Branch> branches) {
        const Vec3 pos = place(fromMiddle);
        round.push_back({ pos, m_obstacles.RoomAt(pos), std::move(branches) });
    };
    for(size_t i = 0; i < m_entries.size(); i++) {
        const Entry &entry = m_entries[i];
        const Vec2 in = direction(entry) * ROUND_FOUNTAIN, out = crossing(entry);
        const Vec2 next = crossing(m_entries[(i + 1) % m_entries.size()]);
        const Vec3 between = place(Mix(in, out, 0.5f));
        add(inner, in, { { between, false } });
        add(outer, out, { { between, false }, { entry.pos, false } });
        add(outer, out + next, {});
    }
    for(std::vector<Waypoint> *round : { &inner, &outer }) {
        KeepClear(m_obstacles, *round);
        KeepClear(m_obstacles, round->back(), round->front());
        WriteWay(data, *round, true, nullptr, nullptr);
    }
}

// To the water's side of the huts, and from there down to the water; both ways along it people lie in the sun.
void MarketAndBeachWays::WriteSand(const Entry &entry, DataFolder &data) const {
    constexpr float BEHIND_HUTS = 14, BY_WATER = 30; // m
    const Vec3 from = OnSand(entry, entry.along, BEHIND_HUTS);
    float along = entry.along, most = 0; // where one gets there past all that lies on the sand
    for(float shift = -12; shift <= 12; shift += 2) {
        const Vec3 to = OnSand(entry, entry.along + shift, BY_WATER);
        float room = Obstacles::REACH - std::abs(shift) * 0.01f;
        for(float part = 0.05f; part < 1; part += 0.05f)
            room = std::min(room, m_obstacles.RoomAt(Mix(from, to, part)));
        if(room > most)
            most = room, along = entry.along + shift;
    }
    const Vec3 between = Mix(from, OnSand(entry, along, BY_WATER), 0.5f);
    if(WriteSandRow(entry, along, BY_WATER, { between }, data))
        WriteSandRow(entry, entry.along, BEHIND_HUTS, { entry.pos, between }, data);
    else
        WriteSandRow(entry, entry.along, BEHIND_HUTS, { entry.pos }, data);
}

Vec3 MarketAndBeachWays::OnSand(const Entry &entry, float along, float behind) const {
    return FeetAt(m_town, entry.behind.At(along) + entry.behind.Direction(along).Left() * behind);
}

// `ways` leave it in its middle. False when that is wet.
bool MarketAndBeachWays::WriteSandRow(const Entry &entry, float centre, float behind, const std::vector<Vec3> &ways,
                                      DataFolder &data) const {
    constexpr float REACH = 140, DRY = 6.8f; // m; the sand's height
    const auto isSand = [&](float along) {
        return along > 3 && along < entry.behind.Length() - 3 && OnSand(entry, along, behind).z > DRY;
    };
    if(!isSand(centre))
        return false;
    float from = centre, to = centre;
    while(from > centre - REACH && isSand(from - RUNG_DISTANCE))
        from -= RUNG_DISTANCE;
    while(to < centre + REACH && isSand(to + RUNG_DISTANCE))
        to += RUNG_DISTANCE;
    std::vector<Rung> rungs;
    size_t middle = 0;
    for(float along = from; along <= to + 0.1f; along += RUNG_DISTANCE) {
        if(std::abs(along - centre) < RUNG_DISTANCE / 2)
            middle = rungs.size();
        rungs.push_back({ OnSand(entry, along, behind - 1.5f), OnSand(entry, along, behind + 1.5f) });
    }
    rungs[middle].isStop = true;
    std::vector<Waypoint> way;
    for(size_t bend : FindLine(m_obstacles, rungs)) {
        way.push_back({ FeetAt(m_town, rungs[bend].pos.Flat()), rungs[bend].room });
        KeepClear(m_obstacles, way);
        if(bend != middle)
            continue;
        way.back().room = std::min(way.back().room, 0.5f); // what lies beside the ways is not trodden on
        for(const Vec3 &pos : ways)
            way.back().branches.push_back({ pos, false });
    }
    WriteWay(data, way, false, nullptr, nullptr, 4);
    return true;
}

} // namespace democity
