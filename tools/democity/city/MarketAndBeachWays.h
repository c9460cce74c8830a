#pragma once

#include "city/Frontage.h"
#include "city/Obstacles.h"
#include "formats/DataFolder.h"

namespace democity {

// Ways of people round the stalls of the market and over the sand of the beach. In the middle of each side of such a
// block one leaves the pavement. Other blocks have none.
class MarketAndBeachWays {
public:
    MarketAndBeachWays(const Town &town, const Obstacles &obstacles, const Block &block);
    void AddGates(std::vector<Vec3> &gates) const; // where they leave the pavement
    void Write(DataFolder &data) const;

private:
    struct Entry {
        Frontage behind;
        float along;
        Vec3 pos;
    };
    void WriteMarket(DataFolder &data) const;
    void WriteSand(const Entry &entry, DataFolder &data) const;
    bool WriteSandRow(const Entry &entry, float centre, float behind, const std::vector<Vec3> &ways,
                      DataFolder &data) const;
    Vec3 OnSand(const Entry &entry, float along, float behind) const;

    const Town &m_town;
    const Obstacles &m_obstacles;
    const Block &m_block;
    std::vector<Entry> m_entries;
};

} // namespace democity
