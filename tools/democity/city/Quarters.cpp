#include "city/Frontage.h"

#include <algorithm>

namespace democity {

// How a quarter is built: rows of houses round the block, with a yard in the middle.
struct RowStyle {
    std::array<const char *, 3> sheets;
    float narrow, wide; // m of street for a house
    float depth;
    int fewStoreys, manyStoreys;
    float storeyHeight, bayWidth;
    float across; // share of gables to the street
    bool flat;
    float shops;
    float roofRise; // of a ridge, for each metre that it spans
};

static const RowStyle *StyleOf(LandUse use) {
    static const RowStyle old{
        { "fac_old1", "fac_old2", "fac_old3" }, 6.2f, 9.6f, 11, 2, 4, 3.1f, 2.8f, 0.6f, false, 0.5f, 0.48f
    };
    static const RowStyle hill{
        { "fac_hill1", "fac_hill2", "fac_hill3" }, 5.6f, 8.2f, 9.5f, 2, 3, 2.9f, 2.7f, 0.45f, false, 0.18f, 0.5f
    };
    static const RowStyle port{
        { "fac_port", "fac_port", "fac_port" }, 11, 16, 15, 3, 4, 3.4f, 3.2f, 0.8f, false, 0.15f, 0.36f
    };
    static const RowStyle modern{
        { "fac_new1", "fac_new2", "fac_new3" }, 15, 26, 13, 4, 6, 3.0f, 3.2f, 0, true, 0.5f, 0
    };
    switch(use) {
    case USE_OLD_TOWN: return &old;
    case USE_HILL: return &hill;
    case USE_HARBOUR: return &port;
    case USE_NEW: return &modern;
    default: return nullptr;
    }
}

class RowBuilder {
public:
    RowBuilder(Town &town, const Block &block, const RowStyle &style)
        : m_town(town), m_block(block), m_style(style), m_random("rows", Random::Hash(block.area->name)) {}

    void Build() {
        const std::vector<Frontage> rows = FindFrontages(m_town.network, m_block);
        const size_t offset = size_t(m_random.Below(3));
        for(size_t i = 0; i < rows.size(); i++) {
            const char *sheet = m_style.sheets[(i + offset) % 3];
            m_sheet = FindSheet(sheet);
            m_piece = &m_town.NewPiece("h_" + std::string(m_block.area->name) + "_" + std::to_string(i), sheet,
                                       m_block.area->district);
            m_piece->drawDistance = 160;
            BuildRow(rows[i], rows[(i + rows.size() - 1) % rows.size()], rows[(i + 1) % rows.size()]);
        }
    }

private:
    void BuildRow(const Frontage &row, const Frontage &before, const Frontage &after) {
        const float depth = m_style.depth, length = row.Length();
        // Division lines turn from the last street's direction to the next one's, so that corners fill up.
        const Vec2 first = row.cornerBefore ? before.Direction(before.Length()) * -1 : row.Direction(0).Left();
        const Vec2 last = row.cornerAfter ? after.Direction(0) : row.Direction(length).Left();
        const float start = row.cornerBefore ? depth : 0;
        const float corner =
            row.cornerAfter ? std::min(m_random.Between(m_style.narrow, m_style.wide) + 2, length - start) : 0;
        const float end = length - corner;
        const auto inwards = [&](float s) {
            return Mix(first, last, Clamp((s - start) / std::max(end - start, 1.0f), 0, 1)).Unit();
        };

        std::vector<float> cuts{ start };
        while(cuts.back() < end - 0.5f) {
            const float left = end - cuts.back();
            float width = m_random.Between(m_style.narrow, m_style.wide);
            if(left < m_style.wide * 1.25f)
                width = left;
            else if(left - width < m_style.narrow)
                width = left / 2;
            cuts.push_back(cuts.back() + width);
        }
        const int count = int(cuts.size()) - 1;
        m_hidden.clear();
        // One gap in a row leads to the yard.
        const int gap = count >= 4 && m_random.Chance(0.6f) ? 1 + m_random.Below(count - 2) : -1;
        for(int i = 0; i < count; i++) {
            float s0 = cuts[size_t(i)], s1 = cuts[size_t(i) + 1];
            if(i == gap)
                s1 -= m_style.flat ? 5 : 3.2f;
            const bool open = i == gap, openBefore = i == gap + 1 && gap >= 0;
            Footprint lot;
            lot.corners = { row.At(s0), row.At(s1), row.At(s1) + inwards(s1) * depth,
                            row.At(s0) + inwards(s0) * depth };
            lot.sides = { SIDE_STREET, open || (i == count - 1 && !row.cornerAfter) ? SIDE_YARD : SIDE_PARTY, SIDE_YARD,
                          openBefore || (i == 0 && !row.cornerBefore) ? SIDE_YARD : SIDE_PARTY };
            AddOne(lot, s1 - s0, row.street, false);
            if(open)
                AddOccluder();
        }
        if(corner > 3) {
            Footprint lot;
            // Where the next row begins, also when its street bends.
            lot.corners = { row.At(end), row.At(length), after.At(depth), row.At(end) + last * depth };
            lot.sides = { SIDE_STREET, SIDE_STREET, SIDE_PARTY, count > 0 ? SIDE_PARTY : SIDE_YARD };
            AddOne(lot, corner, row.street, true);
        }
        AddOccluder();
    }

    // The largest box that lies inside all houses since the last gap.
    void AddOccluder() {
        constexpr float INSIDE = 0.3f;
        if(m_hidden.empty())
            return;
        const Vec2 along = (m_hidden.back().corners[1] - m_hidden.front().corners[0]).Unit(), in = along.Left();
        float front = -1e9f, back = 1e9f;
        for(const Footprint &lot : m_hidden) {
            front = std::max({ front, Dot(lot.corners[0], in), Dot(lot.corners[1], in) });
            back = std::min({ back, Dot(lot.corners[2], in), Dot(lot.corners[3], in) });
        }
        const auto &first = m_hidden.front().corners, &last = m_hidden.back().corners;
        const float left = std::max(Dot(first[0], along), Dot(first[3], along)) + INSIDE;
        const float right = std::min(Dot(last[1], along), Dot(last[2], along)) - INSIDE;
        front += INSIDE, back -= INSIDE;
        if(back - front > 2 && right - left > 18)
            m_town.occluders.push_back({ { along * ((left + right) / 2) + in * ((front + back) / 2), m_hiddenFoot },
                                         right - left,
                                         back - front,
                                         m_hiddenTop - m_hiddenFoot,
                                         TurnOfX(along) });
        m_hidden.clear();
    }

    void AddOne(const Footprint &lot, float width, StreetKind street, bool corner) {
        HouseForm form;
        form.sheet = m_sheet;
        form.wall = m_lastWall = (m_lastWall + 1 + m_random.Below(2)) % 3; // never like the neighbour
        form.storeys = m_style.fewStoreys + m_random.Below(m_style.manyStoreys - m_style.fewStoreys + 1);
        form.storeyHeight = m_style.storeyHeight + m_random.Between(-0.12f, 0.18f);
        form.bayWidth = m_style.bayWidth;
        form.shops = corner || street != STREET || m_random.Chance(m_style.shops) ? 1 : 0;
        if(m_style.flat) {
            form.roof = ROOF_FLAT;
            form.balconies = m_random.Chance(0.55f);
            form.storeys += corner;
        } else if(corner) {
            form.roof = ROOF_HIPPED;
            form.roofRise = m_style.roofRise * std::min(width, m_style.depth);
            form.storeys = std::max(form.storeys, m_style.fewStoreys + 1);
        } else if(m_random.Chance(m_style.across)) {
            form.roof = ROOF_ACROSS;
            form.gable = GableShape(m_random.Below(4));
            form.roofRise = m_style.roofRise * width * 1.15f;
        } else {
            form.roof = ROOF_ALONG;
            form.dormers = m_random.Chance(0.6f);
            form.roofRise = m_style.roofRise * m_style.depth * 0.85f;
        }
        const float eaves = AddHouse(*m_piece, m_town.ground, lot, form, m_random);
        const float foot = eaves - float(form.storeys) * form.storeyHeight;
        if(m_hidden.empty())
            m_hiddenTop = eaves, m_hiddenFoot = foot;
        m_hiddenTop = std::min(m_hiddenTop, eaves);
        m_hiddenFoot = std::min(m_hiddenFoot, foot);
        m_hidden.push_back(lot);
    }

    Town &m_town;
    const Block &m_block;
    const RowStyle &m_style;
    Random m_random;
    Piece *m_piece = nullptr;
    int m_sheet = 0, m_lastWall = 0;
    std::vector<Footprint> m_hidden; // houses since the last gap
    float m_hiddenFoot = 0, m_hiddenTop = 0;
};

void BuildQuarters(Town &town) {
    for(const Block &block : town.network.blocks)
        if(block.area)
            if(const RowStyle *style = StyleOf(block.area->use))
                RowBuilder(town, block, *style).Build();
}

} // namespace democity
