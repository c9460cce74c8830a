// audio/oal: voices and streams. The only room that knows the sound library.
#pragma once

#include "audio/Samples.h"
#include "core/math/Vector.h"

// The sound output and the bank of effects. Voices are numbered; who may have which is decided by others.
//
// Without a sound card, and in runs without a player, the output goes into memory: Advance() computes what would have
// been heard in the meantime. So everything keeps the same timing, and PELTO_WAV names a file that it is written to.
class cSampleManager {
public:
    static constexpr int NUM_VOICES = 56;
    static constexpr int RATE = 44100; // of the output into memory

    bool Initialise(bool wantsDevice); // false: nothing can be played
    void Terminate();
    bool IsOpen() const;
    bool HasDevice() const;      // somebody can hear it
    bool IsDeviceGone() const;   // somebody pulled the plug
    static bool IsDeviceThere(); // to be opened; the first look takes long, others no time

    // Sound cards to choose from, as they were when the output was opened. The choice holds from the next Initialise()
    // on; without one, or when that card is gone, the system decides.
    int GetNumDevices() const;
    const char *GetDeviceName(int device) const; // "" when there is no such one
    void ChooseDevice(const char *name);         // "" for the system's choice
    int GetChosenDevice() const;                 // -1: the system's choice, or the chosen one is not there

    int GetNumTakes(eSample sample) const;              // 0: there is no such file
    uint32_t GetLength(eSample sample, int take) const; // ms

    // Positions are metres from the listener, in the axes of the world; of plain sounds in his own, x to the right.
    void SetListener(const CVector &forward, const CVector &up);
    // A loop may begin where another one is.
    bool Start(int voice, eSample sample, int take, const CVector &position, float gain, float pitch,
               int inStepWith = -1);
    void Set(int voice, const CVector &position, float gain, float pitch);
    void Stop(int voice);
    void Pause(int voice, bool isPaused); // in each frame, before Set()
    bool IsPlaying(int voice) const;      // also while it is paused

    void SetHeadphones(bool on); // then above and behind sound different too; also on the next device
    void SetRoom(float echo, bool hasWalls, bool isMuffled); // see cRoomEffect

    void BeginChanges(); // what is set in between is heard at once
    void EndChanges();
    void Advance(uint32_t ms);
};

extern cSampleManager SampleManager;
