#pragma once

#include <cstdint>

class CRect;

const int MAX_CLEANUP = 50;

enum eCleanUpKind : uint8_t { CLEANUP_UNUSED, CLEANUP_CAR, CLEANUP_CHAR, CLEANUP_OBJECT };

// What the missions have made and still keep. When a mission is over, however it ended, these become ordinary
// inhabitants of the city, and what missions have set for the whole game is as before.
class CMissionCleanup {
public:
    struct Entry {
        eCleanUpKind type = CLEANUP_UNUSED;
        int32_t handle = 0;
    };
    Entry m_sEntities[MAX_CLEANUP];
    uint8_t m_nCount = 0;

    void Init() { *this = CMissionCleanup(); }
    void AddEntityToList(int32_t handle, eCleanUpKind type); // a full list leaves it to itself
    void RemoveEntityFromList(int32_t handle, eCleanUpKind type);
    // Once a frame: they may move as soon as the ground under them is loaded.
    static void CheckIfCollisionHasLoadedForMissionObjects();
    bool NeedsGroundIn(const CRect &area) const; // of those who live and stand there
    void Process();                              // a mission has ended
    static void SwitchEverythingBack();

private:
    Entry *FindFree();
};
