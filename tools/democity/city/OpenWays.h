#pragma once

#include "city/Obstacles.h"
#include "formats/DataFolder.h"

namespace democity {

// Ways of people over the open land of a block: promenades, parks, the tops of cliffs. They begin at its pavement.
class OpenWays {
public:
    OpenWays(const Town &town, const Obstacles &obstacles, const Block &block);
    void AddGates(std::vector<Vec3> &gates) const; // where they leave the pavement
    void Write(DataFolder &data) const;

private:
    struct Way {
        std::vector<Vec2> points;
        bool comesBack = false; // to the pavement
    };
    void AddCoastWay();
    void AddParkWay();
    void Write(const Way &way, DataFolder &data) const;

    const Town &m_town;
    const Obstacles &m_obstacles;
    const Block &m_block;
    std::vector<Way> m_ways;
};

} // namespace democity
