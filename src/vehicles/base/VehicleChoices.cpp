// What tells vehicles of one model apart: their extras and their paint.

#include "core/math/General.h"
#include "core/player/PlayerInfo.h"
#include "modelinfo/ModelInfo.h"
#include "modelinfo/VehicleModelInfo.h"
#include "renderer/sky/Weather.h"
#include "vehicles/base/Vehicle.h"

#include <algorithm>
#include <utility>

// ---------------------------------------------------------------- extras

namespace {

// A rule says which of the extras a vehicle gets.
struct ComponentRule {
    enum Type { NONE, ONE_OF, ONE_OF_WHEN_WET, ONE_OF_OR_NONE, ANY };

    int type;
    int extras[3]; // those that it names
    int numExtras = 0;

    explicit ComponentRule(uint32_t rule) : type(rule >> 12 & 15) {
        const int NO_EXTRA = 15;
        for(int i = 0; i < 3; i++)
            if(const int extra = rule >> 4 * i & 15; extra != NO_EXTRA)
                extras[numExtras++] = extra;
    }

    bool Counts() const {
        const bool isWet = CWeather::OldWeatherType == WEATHER_RAINY || CWeather::NewWeatherType == WEATHER_RAINY;
        return type != NONE && (type != ONE_OF_WHEN_WET || isWet);
    }
    // What it names is nobody else's, even while it does not count: the roof of a convertible stays off in the dry.
    bool Owns(int extra) const {
        return type != NONE && type != ANY && std::find(extras, extras + numExtras, extra) != extras + numExtras;
    }
    int Pick() const {
        switch(type) {
        case ONE_OF:
        case ONE_OF_WHEN_WET: return numExtras > 0 ? extras[CGeneral::GetRandomNumberInRange(0, numExtras)] : -1;
        case ONE_OF_OR_NONE: {
            const int choice = CGeneral::GetRandomNumberInRange(0, numExtras + 1);
            return choice == 0 ? -1 : extras[choice - 1];
        }
        case ANY: return CGeneral::GetRandomNumberInRange(0, MAX_VEHICLE_EXTRAS);
        }
        return -1;
    }
};

const int NOT_FORCED = -2;

} // namespace

int CVehicleModelInfo::ChooseFreeComponent() const {
    if(CGeneral::GetRandomNumberInRange(0, 3) == 0)
        return -1;
    const ComponentRule first(m_compRules), second(m_compRules >> 16);
    int freeExtras[MAX_VEHICLE_EXTRAS], numFree = 0;
    for(int i = 0; i < m_numExtras; i++)
        if(!first.Owns(i) && !second.Owns(i))
            freeExtras[numFree++] = i;
    return numFree > 0 ? freeExtras[CGeneral::GetRandomNumberInRange(0, numFree)] : -1;
}

int CVehicleModelInfo::ChooseComponent() {
    if(ms_compsToUse[0] != NOT_FORCED)
        return std::exchange(ms_compsToUse[0], NOT_FORCED);
    const ComponentRule rule(m_compRules);
    return rule.Counts() ? rule.Pick() : ChooseFreeComponent();
}

int CVehicleModelInfo::ChooseSecondComponent() {
    if(ms_compsToUse[1] != NOT_FORCED)
        return std::exchange(ms_compsToUse[1], NOT_FORCED);
    const ComponentRule first(m_compRules), rule(m_compRules >> 16);
    if(rule.Counts())
        return rule.Pick();
    return first.Counts() ? ChooseFreeComponent() : -1;
}

// ---------------------------------------------------------------- which colours

static const uint8_t PINK = 68;

// Cheats leave no choice.
static bool IsColourForced(uint8_t &colour1, uint8_t &colour2) {
    if(gbBlackCars)
        colour1 = colour2 = 0;
    else if(gbPinkCars)
        colour1 = colour2 = PINK;
    return gbBlackCars || gbPinkCars;
}

void CVehicleModelInfo::ChooseVehicleColour(uint8_t &colour1, uint8_t &colour2) {
    colour1 = colour2 = 0;
    if(m_numColours == 0 || IsColourForced(colour1, colour2))
        return;
    const auto takeNext = [&] {
        m_lastColourIndex = static_cast<uint8_t>((m_lastColourIndex + 1) % m_numColours);
        colour1 = m_colours1[m_lastColourIndex];
        colour2 = m_colours2[m_lastColourIndex];
    };
    takeNext();
    const CVehicle *players = m_numColours > 1 ? FindPlayerVehicle() : nullptr;
    if(players && CModelInfo::GetModelInfo(players->m_modelIndex) == this && players->m_currentColour1 == colour1 &&
       players->m_currentColour2 == colour2)
        takeNext();
}

void CVehicleModelInfo::AvoidSameVehicleColour(uint8_t *colour1, uint8_t *colour2) {
    if(IsColourForced(*colour1, *colour2))
        return;
    const int MAX_DRAWS = 8;
    for(int i = 0; i < MAX_DRAWS && m_numColours > 1 && *colour1 == m_lastColour1 && *colour2 == m_lastColour2; i++) {
        const int pair = CGeneral::GetRandomNumberInRange(0, m_numColours);
        *colour1 = m_colours1[pair];
        *colour2 = m_colours2[pair];
    }
    m_lastColour1 = *colour1;
    m_lastColour2 = *colour2;
}
