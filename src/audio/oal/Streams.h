#pragma once

#include "core/math/Vector.h"

#include <cstdint>

enum eStream { STREAM_RADIO, STREAM_TRACK, STREAM_MISSION_FIRST, STREAM_MISSION_LAST, NUM_STREAMS };

// Files that are played while they are read. A thread reads and decodes, half a second ahead; where the output goes
// into memory the game waits for it, so that such runs are all alike.
class cStreams {
public:
    // As soon as there is an output. The thread does `work` when there is nothing to read, until that gives false.
    void Initialise(bool waitsForThread, bool (*work)());
    void Terminate(); // before it goes

    // Begins to read; it is heard from Play() on. The path is one on disk; an empty one is silence.
    void Open(int stream, const char *path, uint32_t startMs, bool isLoop);
    bool IsLoaded(int stream, uint32_t &lengthMs) const; // 0 ms: no such file, or none that can be played
    bool IsAtEnd(int stream) const;                      // nothing is left to be heard
    uint32_t GetPosition(int stream) const;              // ms in the file: what is heard now
    void Play(int stream);
    void Pause(int stream, bool isPaused);
    void Close(int stream);

    void SetVolume(int stream, float gain);
    void SetPlace(int stream, const CVector &position); // from the listener; at 0 it comes from no side
    void Service(uint32_t passed);                      // once a frame; ms
};

extern cStreams Streams;
