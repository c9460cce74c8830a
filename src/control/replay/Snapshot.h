#pragma once

#include <cstdint>

// What a ped does, as far as it must go on after a replay: three animations of the whole body and six partial ones, the
// latest first. Ids of 173 are free places.
const int NUM_STORED_ANIMS = 3;
const int NUM_STORED_PARTIAL_ANIMS = 6;

#pragma pack(push, 1)
template <int size>
struct CStoredAnimations {
    uint8_t animId[size];
    uint8_t time[size];  // 0 to 4 s
    uint8_t speed[size]; // 0 to 3
    uint8_t blend[size]; // 0 to 2
    int8_t blendDelta[size];
    uint8_t callback[size]; // its number; 0x80: at the end, else when it has faded out
};

struct CStoredDetailedAnimationState {
    CStoredAnimations<NUM_STORED_ANIMS> main;
    uint16_t mainFlags[NUM_STORED_ANIMS];
    uint8_t mainGroup[NUM_STORED_ANIMS];
    CStoredAnimations<NUM_STORED_PARTIAL_ANIMS> partial;
    uint8_t vehicleAnimId; // the one that CPed::m_pVehicleAnim points at
    uint16_t partialFlags[NUM_STORED_PARTIAL_ANIMS];
    uint8_t partialGroup[NUM_STORED_PARTIAL_ANIMS];
};
#pragma pack(pop)
static_assert(sizeof(CStoredDetailedAnimationState) == 82);

class CAnimBlendAssociation;
uint8_t FindCBFunctionID(void (*callback)(CAnimBlendAssociation *association, void *arg)); // 0 for none

// Of all people, vehicles, objects and dummies: every byte but those that belong to the engine and to the sound.
uint64_t FindWorldHash();
