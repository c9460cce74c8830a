#pragma once

#include <AL/al.h>
#include <AL/alc.h>

// What the place does to the sounds of the world: it echoes, or keeps the high ones away, as the air between does too.
// Where the library cannot do that, sounds stay as they are.
class cRoomEffect {
public:
    void Initialise(ALCdevice *device, const ALuint *sources, int count);
    void Terminate();
    void Set(float echo, bool isMuffled);                  // echo: 0 under the open sky to 1 in a small room
    void SetDistance(ALuint source, float distance) const; // m; in each frame

private:
    const ALuint *m_sources = nullptr;
    int m_numSources = 0;
    ALuint m_slot = 0, m_effect = 0, m_filter = 0;
    float m_echo = 0.0f;
    bool m_isMuffled = false;
};
