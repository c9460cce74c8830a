#pragma once

#include "core/math/Vector2D.h"
#include "objects/Projectile.h"

class CPed;

const int NUM_STINGER_SEGMENTS = 12;
const int MAX_STINGER_SEGMENTS = 24; // in the world: two strips

extern int32_t NumOfStingerSegments;

// One link of a spike strip.
class CStingerSegment : public CProjectile {
public:
    CStingerSegment();
    ~CStingerSegment() override;
};

enum eSpikeState : uint8_t {
    SPIKE_WAITING_FOR_THROW,
    SPIKE_UNROLLING,
    SPIKE_LAID,
    SPIKE_ROLLING_IN,
    SPIKE_TO_BE_REMOVED
};

// The spike strip that a cop throws across the road: it unrolls in front of him and bursts the tyres that touch it. It
// belongs to the cop and lies inside his record.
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

    void Deploy(CPed *ped); // nothing happens while he is busy or two strips lie about
    void Init(CPed *ped);   // stays undeployed when there are no objects left to make it of
    void Process();
    void Remove();

private:
    void SetState(eSpikeState state);
    void PlaceSegments(float progress); // 0 rolled up, 1 at full length
    void CheckForBurstTyres();
};
