#pragma once

#include "core/math/Vector.h"
#include "core/world/Zones.h"
#include "peds/kinds/PedType.h"

#include <cstdint>

class CPed;

// How a try to bring somebody into the streets ended. Nine of ten fail, and the streets are filled all the same; when
// they stay empty, the counts say why.
enum ePedBirthResult {
    PED_CREATED,
    PED_ENOUGH,
    PED_NO_MODEL,
    PED_NO_PLACE,
    PED_QUIET_PATH,
    PED_PLACE_TAKEN,
    PED_HAS_DOUBLE,
    PED_IN_VIEW,
    PED_NOTHING_TO_SKATE_ON,
    PED_POOL_FULL,
    NUM_PED_BIRTH_RESULTS
};

// One try to bring somebody into the streets: one person, a couple, or a group.
class PedBirth {
public:
    struct Ring { // around the player, in m
        float min, max;
        float minHidden, maxHidden; // where he does not look
    };

    explicit PedBirth(const Ring &ring) : m_ring(ring) {}
    ePedBirthResult Try();

    static int32_t ms_results[NUM_PED_BIRTH_RESULTS];
    static const char *GetName(int result);

private:
    enum Company { ALONE, COUPLE, GANG };

    ePedBirthResult Finish();
    bool IsCopNeeded() const;
    float CountWanted() const;
    bool ChooseWho();
    ePedType DrawType() const;
    bool ChooseCivilians(bool hasType);
    ePedBirthResult FindPlace();
    ePedBirthResult PlaceGroup(bool areShoppers) const;
    ePedBirthResult PlaceOne() const;
    void Sunbathe(CPed &ped) const;

    Ring m_ring;
    CVector m_centre = { 0.0f, 0.0f, 0.0f }; // of the player's world
    CZoneInfo m_zone = {};
    bool m_isForcedCop = false;

    ePedType m_type = PEDTYPE_CIVMALE;
    int m_model = -1; // of cops: eCopType
    int m_woman = -1; // of a couple
    Company m_company = ALONE;
    CVector m_place = { 0.0f, 0.0f, 0.0f }; // on the ground
};
