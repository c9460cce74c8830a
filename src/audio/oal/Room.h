#pragma once

#include <AL/al.h>
#include <AL/alc.h>

// What the place does to the sounds of the world: it echoes, or keeps the high ones away, as the air between does too.
// Where the library cannot do that, sounds stay as they are.
class cRoomEffect {
public:
    void Initialise(ALCdevice *device, const ALuint *sources, int count);
    void Terminate();
    // echo: 0 under the open sky to 1 below a low ceiling. Much more comes back from walls all round.
    void Set(float echo, bool hasWalls, bool isMuffled);
    void SetInside(ALuint source, bool isInside) const;    // the menu's sounds are not: no walls send them back
    void SetDistance(ALuint source, float distance) const; // m; in each frame

private:
    const ALuint *m_sources = nullptr;
    int m_numSources = 0;
    ALuint m_slot = 0, m_effect = 0, m_filter = 0;
    float m_echo = 0.0f;
    bool m_hasWalls = false, m_isMuffled = false;
};
