#pragma once
#include "check/Riders.h"

// Where blows strike, and whether they reach the people that they are meant for.
namespace democity {

struct ReadBlow {
    std::string motion;
    float start, end; // seconds of the motion
    float radius, reach;
    const char *bone; // that strikes
    float aside;      // degrees left of the attacker's front where the game wants the other one
    float wanted;     // metres from which it begins this blow
    int weapon = -1;  // the model in the hand
};

class Blows {
public:
    Blows(const ReadFolder &folder, const Riders &riders);

    const std::vector<ReadBlow> &All() const { return m_blows; }
    std::vector<ReadBlow> WithWeapons(const ReadFolder &folder) const; // every swing of every weapon that is swung
    // Metres between the two at which the blow still lands; `stretched` also counts the game's longer second test.
    float FarthestHit(const ReadBlow &blow, bool stretched) const;
    // Seconds and place of the strike that reaches furthest to the front of the blow.
    Vec3 StrikePoint(const ReadBlow &blow, float time) const;

private:
    const Riders &m_riders;
    std::vector<ReadBlow> m_blows;
};

void CheckBlows(const ReadFolder &folder, const Riders &riders);

} // namespace democity
