#pragma once

#include "core/math/Vector2D.h"

#include <cstdint>

class CCopPed;
class CVehicle;

const int NUM_SETPIECES = 96;

enum eSetPieceType : uint8_t {
    SETPIECE_NONE,
    SETPIECE_FOOT_TWO_CARS,
    SETPIECE_CAR_BLOCKER,
    SETPIECE_CAR_RAMMER,
    SETPIECE_FOOT_ONE_COP,
    SETPIECE_FOOT_TWO_COPS,
    SETPIECE_CAR_TWO_BLOCKERS,
    SETPIECE_CAR_TWO_RAMMERS
};

// A place where the police lie in wait. Saved games hold it as it lies.
class CSetPiece {
public:
    eSetPieceType m_nType;
    uint32_t m_nLastTimeCreated; // ms, 0 never
    CVector2D m_vecAreaMin;      // where the player must come
    CVector2D m_vecAreaMax;
    CVector2D m_vecSpawn1;
    CVector2D m_vecSpawn2;
    CVector2D m_vecTarget1;
    CVector2D m_vecTarget2;

    void Update();
    CVehicle *TryToGenerateCopCar(CVector2D spawn, CVector2D target); // null when the place is taken
    CCopPed *TryToGenerateCopPed(CVector2D spawn);

private:
    bool IsPlayerInTrap(bool isForWalkers) const;
};
static_assert(sizeof(CSetPiece) == 56);

class CSetPieces {
public:
    static bool bDebug;
    static int32_t NumSetPieces;
    static CSetPiece aSetPieces[NUM_SETPIECES];

    static void Init();
    static void Update();  // once a frame; each place has its turn every eighth
    static void Display(); // where they lie and where the police come from, when bDebug is set
    static void AddOne(uint8_t type, CVector2D corner1, CVector2D corner2, CVector2D spawn1, CVector2D target1,
                       CVector2D spawn2, CVector2D target2); // ignored when there are too many
    static void Save(uint8_t *buffer, uint32_t *size);
    static void Load(uint8_t *buffer, uint32_t size);
};
