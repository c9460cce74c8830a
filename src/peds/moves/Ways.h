#pragma once

#include "peds/body/Ped.h"

#include <algorithm>

// What fleeing (PedFlee.cpp), seeking (PedSeek.cpp) and wandering (PedWander.cpp) share.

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

inline bool IsFlight(ePedState state) { return state == PED_FLEE_POS || state == PED_FLEE_ENTITY; }

// Asked in each frame: something that he cannot get past keeps him from his goal for seconds. The goal is a node of his
// path, or null for any other place.
bool IsKeptFrom(CPed &ped, CPathNode *node, float distance);

// Within so many metres that way he would fall, or could not stand any more.
bool IsEdge(const CPed &ped, float heading, float reach);
