#pragma once

#include "peds/body/PedStates.h"

#include <cstdint>
#include <initializer_list>

// A set of objectives, made by the compiler.
class ObjectiveSet {
public:
    constexpr ObjectiveSet(std::initializer_list<eObjective> objectives) {
        for(const eObjective objective : objectives)
            m_bits |= uint64_t(1) << objective;
    }
    constexpr bool Has(eObjective objective) const { return m_bits >> objective & 1; }
    constexpr ObjectiveSet operator|(ObjectiveSet other) const {
        other.m_bits |= m_bits;
        return other;
    }

private:
    uint64_t m_bits = 0;
};
static_assert(NUM_OBJECTIVES <= 64);

const ObjectiveSet ENTER_CAR_OBJECTIVES{ OBJECTIVE_ENTER_CAR_AS_PASSENGER, OBJECTIVE_ENTER_CAR_AS_DRIVER };
const ObjectiveSet KILL_OBJECTIVES{ OBJECTIVE_KILL_CHAR_ON_FOOT, OBJECTIVE_KILL_CHAR_ANY_MEANS };
const ObjectiveSet FOOT_TO_AREA_OBJECTIVES{ OBJECTIVE_GOTO_AREA_ON_FOOT, OBJECTIVE_RUN_TO_AREA,
                                            OBJECTIVE_SPRINT_TO_AREA };
const ObjectiveSet AREA_OBJECTIVES = FOOT_TO_AREA_OBJECTIVES | ObjectiveSet{ OBJECTIVE_GOTO_AREA_ANY_MEANS };
const ObjectiveSet ATTRACTOR_OBJECTIVES{ OBJECTIVE_GOTO_SEAT,     OBJECTIVE_GOTO_ATM,
                                         OBJECTIVE_GOTO_BUS_STOP, OBJECTIVE_GOTO_PIZZA,
                                         OBJECTIVE_GOTO_SHELTER,  OBJECTIVE_GOTO_ICE_CREAM_VAN_ON_FOOT };
