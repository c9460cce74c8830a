#pragma once

#include "audio/RzAudio.h"

// A sound that belongs to a place. One-shots need no longer life than the call that plays them.
class cAudioScriptObject {
public:
    int16_t AudioId = 0; // eScriptSound
    CVector Posn = ZERO_VECTOR;
    int AudioEntity = NO_AUDIO_ENTITY;

    // From their pool; null when it is full.
    static void *operator new(size_t size) noexcept;
    static void operator delete(void *object, size_t size);

    // Block of the saved game: the sounds that scripts placed, under the handles that the scripts know.
    static void SaveAllAudioScriptObjects(uint8_t *buffer, uint32_t *size);
    static bool LoadAllAudioScriptObjects(const uint8_t *buffer, uint32_t size); // the old ones are gone before
};
