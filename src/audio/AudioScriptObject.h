#pragma once

#include "audio/RzAudio.h"

// A sound that belongs to a place. One-shots need no longer life than the call that plays them.
class cAudioScriptObject {
public:
    int16_t AudioId = 0; // eScriptSound
    CVector Posn = CVector(0.0f, 0.0f, 0.0f);
    int AudioEntity = NO_AUDIO_ENTITY;

    // From their pool; null when it is full.
    static void *operator new(size_t size) noexcept;
    static void operator delete(void *object, size_t size);
};
