#include "city/MarketAndBeachWays.h"

#include "city/Footway.h"
#include "city/PathGroup.h"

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

// From all sides to the fountain and round it, and a second round behind the stalls.
void MarketAndBeachWays::WriteMarket(DataFolder &data) const {
    constexpr float ROUND_FOUNTAIN = 6.6f; // straight ways between four points miss its basin
    constexpr Vec2 BEHIND_STALLS = { 23, 12.9f };
    const size_t count = m_entries.size();
    std::vector<Vec2> outs, crossings, halfWays; // of each way in: its direction, the outer round, and between both
    for(const Entry &entry : m_entries) {
        const Vec2 out = (entry.pos.Flat() - m_block.centre).Unit();
        const bool isAside = std::abs(out.x) > std::abs(out.y);
        outs.push_back(out);
        crossings.push_back(isAside ? Vec2{ std::copysign(BEHIND_STALLS.x, out.x), 0 }
                                    : Vec2{ 0, std::copysign(BEHIND_STALLS.y, out.y) });
        halfWays.push_back(Mix(out * ROUND_FOUNTAIN, crossings.back(), 0.5f));
    }
    const auto place = [&](Vec2 fromMiddle) { return FeetAt(m_town, m_block.centre + fromMiddle); };

    PathGroup fountain;
    fountain.width = 0.8f;
    for(size_t i = 0; i < count; i++)
        fountain.AddInner(place(outs[i] * ROUND_FOUNTAIN), int((i + 1) % count));
    for(size_t i = 0; i < count; i++)
        fountain.AddOuter(place(halfWays[i]), int(i));
    fountain.Write(data, PATH_PEOPLE);

    // Each crossing has the corner behind it, up to halfway to the next crossing.
    const auto corner = [&](size_t i) { return crossings[i] + crossings[(i + 1) % count]; };
    const auto meeting = [&](size_t i) { return Mix(corner(i), crossings[(i + 1) % count], 0.5f); };
    for(size_t i = 0; i < count; i++) {
        PathGroup group;
        group.width = 0.8f;
        const int crossing = group.AddInner(place(crossings[i]));
        const int bend = group.AddInner(place(corner(i)), crossing);
        group.AddOuter(place(halfWays[i]), crossing);
        group.AddOuter(m_entries[i].pos, crossing);
        group.AddOuter(place(meeting(i)), bend);
        group.AddOuter(place(meeting((i + count - 1) % count)), crossing);
        group.Write(data, PATH_PEOPLE);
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
