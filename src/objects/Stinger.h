#pragma once

#include "core/Vector2D.h"
#include "objects/Projectile.h"

class CPed;

const int NUM_STINGER_SEGMENTS = 12;

// One link of a spike strip.
class CStingerSegment : public CProjectile {
public:
    CStingerSegment() { creatorKind = OBJECT_CREATED_BY_SPIKE_STRIP; }
};

enum eSpikeState : uint8_t {
    SPIKE_WAITING_FOR_THROW,
    SPIKE_UNROLLING,
    SPIKE_LAID,
    SPIKE_ROLLING_IN,
    SPIKE_TO_BE_REMOVED
};

// The spike strip that a cop throws across the road. It belongs to the cop and lies inside his record.
class CStinger {
public:
    bool isDeployed = false;
    uint32_t deployTime = 0; // ms, start of the state
    CVector basePosition = { 0.0f, 0.0f, 0.0f };
    float baseAngle = 0.0f;
    CVector2D unrollOffsets[60] = {}; // step of a segment at each degree of the throw
    CStingerSegment *segments[NUM_STINGER_SEGMENTS] = {};
    CPed *owner = nullptr;
    eSpikeState spikeState = SPIKE_WAITING_FOR_THROW;
};
