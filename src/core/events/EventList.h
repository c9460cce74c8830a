// core/events: what happens in the streets and makes people look, run, or call the police; accidents, fires.
#pragma once

#include "core/math/Vector.h"

#include <cstdint>

class CEntity;
class CPed;

// Scripts and saved missions know the numbers.
enum eEventType : int32_t {
    EVENT_NULL,
    EVENT_HIT_PED,
    EVENT_RESERVED_2,
    EVENT_HIT_COP,
    EVENT_GUNSHOT,
    EVENT_PED_DIED,
    EVENT_DEAD_PED,
    EVENT_FIRE,
    EVENT_STEAL_CAR,
    EVENT_RUN_OVER_PED,
    EVENT_RUN_OVER_COP,
    EVENT_SHOOT_PED, // or hurt by an explosion
    EVENT_SHOOT_COP,
    EVENT_EXPLOSION,
    EVENT_PED_SET_ON_FIRE,
    EVENT_COP_SET_ON_FIRE,
    EVENT_CAR_SET_ON_FIRE,
    EVENT_STAB_PED,
    EVENT_STAB_COP,
    NUM_EVENT_TYPES,

    // Sights that make people stop. They are nobody's events, and in no list.
    EVENT_SIGHT_CHAT = 20,
    EVENT_SIGHT_PONDER = 22
};

enum eEventEntity : int32_t { EVENT_ENTITY_NONE, EVENT_ENTITY_PED, EVENT_ENTITY_VEHICLE, EVENT_ENTITY_OBJECT };

enum eEventState : int32_t { EVENT_STATE_LIVE, EVENT_STATE_LAST_MOMENT, EVENT_STATE_ENDS };

struct CEvent {
    eEventType m_eventType = EVENT_NULL; // EVENT_NULL: the slot is free
    eEventEntity m_entityType = EVENT_ENTITY_NONE;
    int32_t m_entityRef = 0;    // pool handle: who or what it happened to
    CPed *m_criminal = nullptr; // who did it; registered
    CVector m_position = { 0.0f, 0.0f, 0.0f };
    uint32_t m_timeout = 0; // ms
    eEventState m_state = EVENT_STATE_LIVE;
};

const int NUM_EVENTS = 64;

// Who answers for what an entity did: himself, or who drives it. Null for nobody.
CPed *FindCulprit(CEntity *entity);

// Whoever does something that others may notice registers it here; people look for what is near them. An event that the
// player caused is a crime as well, and goes to the law also when the table is full.
class CEventList {
public:
    static CEvent ms_aEvents[NUM_EVENTS];
    static int32_t ms_nFirstFreeSlotIndex; // the search for a free slot starts there

    static void Initialise();
    static void Update(); // once a frame

    // The same event again only lives longer. Times are ms.
    static void RegisterEvent(eEventType type, eEventEntity entityType, CEntity *entity, CPed *criminal, int timeout);
    static void RegisterEvent(eEventType type, const CVector &position, int timeout);

    static bool GetEvent(eEventType type, int *index);
    static bool FindClosestEvent(eEventType type, const CVector &position, int *index); // nearer than 60 m
    static void ClearEvent(int index); // others may still notice it for a moment

    // A crime of the player, if it is one. The police at once, when they are near enough to see it.
    static void ReportCrimeForEvent(eEventType type, CEntity *victim, bool reducedAttention);

private:
    static void Store(const CEvent &event, CPed *criminal);
    static void Free(CEvent &event);
};
