#pragma once

#include "core/EntryInfoList.h"
#include "entities/Entity.h"

class CColPoint;

const int MAX_COLLISION_RECORDS = 6;

// A rigid body: everything that moves. Speeds are metres and radians in one time step of 20 ms.
class CPhysical : public CEntity {
public:
    int32_t m_audioEntityId = -5;     // -5 before there is one; negative: the body is silent
    uint32_t m_lastCollisionTime = 0; // ms

    CVector m_vecMoveSpeed = { 0.0f, 0.0f, 0.0f };
    CVector m_vecTurnSpeed = { 0.0f, 0.0f, 0.0f };
    CVector m_vecMoveFriction = { 0.0f, 0.0f, 0.0f }; // collected this frame, not yet in the speeds
    CVector m_vecTurnFriction = { 0.0f, 0.0f, 0.0f };
    CVector m_vecMoveSpeedAvg = { 0.0f, 0.0f, 0.0f }; // running mean: decides whether the body is at rest
    CVector m_vecTurnSpeedAvg = { 0.0f, 0.0f, 0.0f };

    float m_fMass = 0.0f; // the owner sets both masses before the body moves
    float m_fTurnMass = 0.0f;
    float m_fForceMultiplier = 1.0f;
    float m_fAirResistance = 0.0f;
    float m_fElasticity = 0.0f;
    float m_fBuoyancy = 0.0f;
    CVector m_vecCentreOfMass = { 0.0f, 0.0f, 0.0f };

    CEntryInfoList m_entryInfoList;       // the sector lists it is in
    CPtrNode *m_movingListNode = nullptr; // null while it is not on the list of moving entities

    uint8_t m_surfaceTouched = 0; // surface type of the last contact
    uint8_t m_playerContact = 0;  // 255: the player sits in it
    uint8_t m_restCounter = 0;    // frames in a row with nearly no motion
    uint8_t m_numCollisionRecords = 0;
    CEntity *m_collisionRecords[MAX_COLLISION_RECORDS] = {}; // what it touched this frame, each once

    float m_fDistanceTravelled = 0.0f; // by the last accepted move

    // The hardest contact of this frame.
    float m_fDamageImpulse = 0.0f;
    CEntity *m_pDamageEntity = nullptr; // registered
    CVector m_vecDamageNormal = { 0.0f, 0.0f, 0.0f };
    uint16_t m_damagedPiece = 0;

    bool bHeavy : 1 = false;
    bool bUsesGravity : 1 = true;
    bool bUnmovable : 1 = false;       // pushes others, is never pushed
    bool bUnmovableStatic : 1 = false; // with bUnmovable and at rest: answers like a wall
    bool bIsInWater : 1 = false;
    bool bNeedsNoCollisionLoaded : 1 = false; // the ground under it need not be kept in memory; nothing sets either
    bool bForceCollisionCheck : 1 = false;    // one collision test although it is at rest
    bool bSkippedCollision : 1 = false;       // touches something that it does not answer to
    bool bFrozen : 1 = false;
    bool bNeedsNoCollisionLoaded2 : 1 = false;
    bool bBeingShifted : 1 = false;
    bool bJustCheckCollision : 1 = false; // report contacts, answer none

    CPhysical() { bRespondsToCollision = true; }
    ~CPhysical() override;

    void Add() override;
    void Remove() override;
    CRect GetBoundRect() override;

    // Fills colPoints with the contacts against the entity and returns how many there are.
    virtual int ProcessEntityCollision(CEntity *entity, CColPoint *colPoints);

    void RemoveAndAdd(); // after each move: the same nodes, other sectors
    void AddToMovingList();
    void RemoveFromMovingList();

    void AddCollisionRecord(CEntity *entity);
    bool GetHasCollidedWith(const CEntity *entity) const;
    void RemoveRefsToEntity(const CEntity *entity);
    void SetDamagedPieceRecord(uint16_t piece, float impulse, CEntity *entity, const CVector &normal);
};
