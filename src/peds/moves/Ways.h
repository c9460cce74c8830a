#pragma once

#include "collision/ColPrimitives.h"
#include "peds/body/Ped.h"

#include <algorithm>

// What people on foot share, whether they flee, seek, wander or go round something.

inline float DistanceTo(const CPed &ped, const CVector2D &place) {
    return (place - CVector2D(ped.GetPosition())).Magnitude();
}

// How far two of the eight directions of a path lie apart: 4 is straight back.
inline int GetTurn(uint8_t a, uint8_t b) {
    const int turn = (a - b) & 7;
    return std::min(turn, 8 - turn);
}

inline bool Stands(const CPed &ped) {
    const float SLOW = 0.005f; // m in a time step
    return ped.m_vecMoveAnimDisplacement.Magnitude() < SLOW;
}

inline bool IsWedged(const CPed &ped) {
    const uint8_t LONG = 11; // 0.4 s
    return ped.m_nStuckCounter >= LONG;
}

inline bool IsFlight(ePedState state) { return state == PED_FLEE_POS || state == PED_FLEE_ENTITY; }

// A place that m_vecSeekPos holds.
inline bool HasGoal(const CPed &ped) {
    return ped.m_nPedState == PED_WANDER_PATH || ped.m_nPedState == PED_SEEK_POS || ped.m_nPedState == PED_FOLLOW_ROUTE;
}

// To the left of his way for a moment, as everybody does: so a crowd gets through an alley.
void KeepLeft(CPed &ped, uint32_t ms);

// A step along the pavements; true at the next node.
bool SeekNextNode(CPed &ped);

// Asked in each frame: something that he cannot get past keeps him from his goal for seconds. The goal is a node of his
// path, or null for any other place.
bool IsKeptFrom(CPed &ped, CPathNode *node, float distance);

// Of an entity with a shape, in its own space: what people have to walk round.
CBox GetBoxInTheWay(const CEntity &entity);

// Within so many metres that way he would fall, or could not stand any more.
bool IsEdge(const CPed &ped, float heading, float reach);

// Within so many metres that way there is ground for whoever jumps over what stands between.
bool CanLand(const CPed &ped, float heading, float reach);
