#include "audio/oal/Sources.h"

#include <algorithm>

#include <AL/alext.h>

// The library lists its ways from the coarsest to the finest. Its own choice is among the first: straight lines between
// the values of a recording, which mirror a tone of 7 kHz to 15 kHz. The finest takes 1 % of a core for 40 voices.
static ALint FindResampler() { return std::max(alGetInteger(AL_NUM_RESAMPLERS_SOFT) - 1, 0); }

bool MakeSources(int count, ALuint *sources) {
    alGetError();
    alGenSources(count, sources);
    if(alGetError() != AL_NO_ERROR)
        return false;
    if(!alIsExtensionPresent("AL_SOFT_source_resampler"))
        return true;
    const ALint resampler = FindResampler();
    for(int i = 0; i < count; i++)
        alSourcei(sources[i], AL_SOURCE_RESAMPLER_SOFT, resampler);
    return true;
}
