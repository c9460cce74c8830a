#pragma once

#include "control/replay/Packets.h"
#include "core/pools/Pools.h"
#include "core/world/World.h"

// Vehicles and people of a replay, made and moved by what was recorded.

// In ms of the recording.
struct PlaybackTime {
    double clock;
    double shown; // the one that everybody's place belongs to; before the first frame 0
    double frame; // of the frame that is being played
};
extern PlaybackTime playbackTime;

void Blend(CMatrixRows &rows, const CMatrixRows &goal, float factor);
void Blend(float &value, float goal, float factor);

// As it was recorded: whatever took the place of another since then is made anew. Null while its model is not there.
CVehicle *FindOrMakeVehicle(const tVehiclePacket &packet);
CVehicle *FindOrMakeVehicle(const tBikePacket &packet);
void MakePed(const tPedHeaderPacket &packet); // unless his slot holds him, or his model is not there

// From the highest slot down: who goes first leaves the others where they are.
template <class T>
void DeleteSlots(const CPool<T> &pool, int first, int end) {
    for(int i = end - 1; i >= first; i--)
        if(T *entity = pool.GetSlot(i))
            CWorld::RemoveAndDelete(entity);
}
