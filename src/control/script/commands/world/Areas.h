#pragma once

#include "control/script/Command.h"

class CEntity;

// An area that a condition asks about. The script can have it shown on the ground, for each place in the script anew.
// Its edges belong to it.
struct TestedArea {
    bool Contains(const CVector &point) const; // shows it first, when the script wants that

    TestedArea(CRunningScript &script, bool is3D) : m_id(script.GetCommandId()), m_is3D(is3D) {}
    CVector CollectPoint(CRunningScript &script) const; // without a height in 2D

    uint32_t m_id;
    bool m_is3D;
    bool m_isHighlighted = false;
    CVector m_low, m_high;
};

// From one corner to another, in any order.
struct Corners2D : TestedArea {
    static constexpr std::string_view KINDS = "ffffi";
    explicit Corners2D(CRunningScript &script, bool is3D = false);
};
struct Corners3D : Corners2D {
    static constexpr std::string_view KINDS = "ffffffi";
    explicit Corners3D(CRunningScript &script) : Corners2D(script, true) {}
};

// So far around a point.
struct Around2D : TestedArea {
    static constexpr std::string_view KINDS = "ffffi";
    explicit Around2D(CRunningScript &script, bool is3D = false);
};
struct Around3D : Around2D {
    static constexpr std::string_view KINDS = "ffffffi";
    explicit Around3D(CRunningScript &script) : Around2D(script, true) {}
};

// So far around somebody, who stands before it in the instruction.
struct Reach2D : TestedArea {
    static constexpr std::string_view KINDS = "ffi";
    explicit Reach2D(CRunningScript &script, bool is3D = false);
    TestedArea Around(const CEntity &centre) const;
};
struct Reach3D : Reach2D {
    static constexpr std::string_view KINDS = "fffi";
    explicit Reach3D(CRunningScript &script) : Reach2D(script, true) {}
};

// Askew: from one point to another, and so wide to the left of that way.
struct Angled2D : TestedArea {
    static constexpr std::string_view KINDS = "fffffi";
    explicit Angled2D(CRunningScript &script, bool is3D = false);
    bool Contains(const CVector &point) const;

    CVector2D m_start, m_way, m_left; // the last one has length 1
    float m_width;
};
struct Angled3D : Angled2D {
    static constexpr std::string_view KINDS = "fffffffi";
    explicit Angled3D(CRunningScript &script) : Angled2D(script, true) {}
};
