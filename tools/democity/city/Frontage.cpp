#include "city/Frontage.h"

#include <algorithm>

namespace democity {

Vec2 Frontage::At(float s) const {
    size_t i = 0;
    while(i + 2 < line.size() && along[i + 1] < s)
        i++;
    const float part = along[i + 1] - along[i];
    return Mix(line[i], line[i + 1], part > 0 ? (s - along[i]) / part : 0);
}

Vec2 Frontage::Direction(float s) const { return (At(std::min(s + 1, Length())) - At(std::max(s - 1, 0.0f))).Unit(); }

std::vector<Frontage> FindFrontages(const StreetNetwork &network, const Block &block, float setBack) {
    std::vector<Frontage> result;
    std::vector<size_t> sides;
    for(size_t i = 0; i < block.sides.size(); i++) {
        const StreetKind kind = network.StreetOf(block.sides[i]).kind;
        if(!FormOf(kind).cars)
            continue;
        Frontage frontage;
        frontage.street = kind;
        // Measured from the middle of the street: near corners the pavement's own edge is already bent.
        const Street &street = network.StreetOf(block.sides[i]);
        const bool forward = block.sides[i].forward;
        const float out = FormOf(kind).halfWidth + FormOf(kind).pavement + setBack;
        for(size_t k = 0; k < street.stations.size(); k++) {
            const Station &station = street.stations[forward ? k : street.stations.size() - 1 - k];
            const Vec2 p = station.middle.Flat() + station.left * (forward ? out : -out);
            if(frontage.line.empty() || (p - frontage.line.back()).Length() > 2)
                frontage.line.push_back(p);
        }
        if(frontage.line.size() < 2)
            continue;
        result.push_back(frontage);
        sides.push_back(i);
    }
    for(size_t i = 0; i < result.size(); i++) {
        const size_t next = (i + 1) % result.size();
        Frontage &a = result[i], &b = result[next];
        if(result.size() < 2 || sides[next] != (sides[i] + 1) % block.sides.size())
            continue;
        const Vec2 da = (a.line.back() - a.line[a.line.size() - 2]).Unit(), db = (b.line[1] - b.line[0]).Unit();
        if(Cross(da, db) < 0.35f) // hardly a corner: the houses simply go on
            continue;
        const Vec2 corner = a.line.back() + da * DistanceToCrossing(a.line.back(), da, b.line.front(), db);
        if((corner - a.line.back()).Length() > 25)
            continue;
        // Wide streets reach beyond the corner before they end.
        while(a.line.size() > 1 && Dot(corner - a.line.back(), da) < 0.1f)
            a.line.pop_back();
        while(b.line.size() > 1 && Dot(b.line.front() - corner, db) < 0.1f)
            b.line.erase(b.line.begin());
        a.line.push_back(corner);
        b.line.insert(b.line.begin(), corner);
        a.cornerAfter = b.cornerBefore = true;
    }
    for(Frontage &frontage : result) {
        frontage.along.push_back(0);
        for(size_t k = 1; k < frontage.line.size(); k++)
            frontage.along.push_back(frontage.along.back() + (frontage.line[k] - frontage.line[k - 1]).Length());
    }
    return result;
}

} // namespace democity
