/*
 * Puts reverb and a low-pass filter on OpenAL sources through the EFX extension. Initialise looks
 * up the functions and makes one effect, one slot and one filter for all sources to share. Set
 * shapes the reverb, SetInside links a source to the slot, and SetDistance dulls its direct sound.
 * The number of sources doubles as the sign that EFX works: while it is zero, the other methods
 * leave OpenAL alone.
 */
#include "audio/oal/Room.h"

#include <cmath>

#include <AL/efx.h>

static LPALGENEFFECTS genEffects;
static LPALDELETEEFFECTS deleteEffects;
static LPALEFFECTI effecti;
static LPALEFFECTF effectf;
static LPALGENAUXILIARYEFFECTSLOTS genSlots;
static LPALDELETEAUXILIARYEFFECTSLOTS deleteSlots;
static LPALAUXILIARYEFFECTSLOTI sloti;
static LPALAUXILIARYEFFECTSLOTF slotf;
static LPALGENFILTERS genFilters;
static LPALDELETEFILTERS deleteFilters;
static LPALFILTERI filteri;
static LPALFILTERF filterf;

template <class Function>
static bool Find(Function &function, const char *name) {
    function = reinterpret_cast<Function>(alGetProcAddress(name));
    return function != nullptr;
}

static bool FindFunctions() {
    // The chain stops at the first name not found, and Initialise then uses none of them.
    return Find(genEffects, "alGenEffects") && Find(deleteEffects, "alDeleteEffects") && Find(effecti, "alEffecti") &&
           Find(effectf, "alEffectf") && Find(genSlots, "alGenAuxiliaryEffectSlots") &&
           Find(deleteSlots, "alDeleteAuxiliaryEffectSlots") && Find(sloti, "alAuxiliaryEffectSloti") &&
           Find(slotf, "alAuxiliaryEffectSlotf") && Find(genFilters, "alGenFilters") &&
           Find(deleteFilters, "alDeleteFilters") && Find(filteri, "alFilteri") && Find(filterf, "alFilterf");
}

void cRoomEffect::Initialise(ALCdevice *device, const ALuint *sources, int count) {
    *this = {};
    if(!alcIsExtensionPresent(device, "ALC_EXT_EFX") || !FindFunctions())
        return;
    // The array is not copied: it must stay in place until Terminate, which goes through it again.
    m_sources = sources;
    m_numSources = count;
    genEffects(1, &m_effect);
    effecti(m_effect, AL_EFFECT_TYPE, AL_EFFECT_REVERB);
    genSlots(1, &m_slot);
    genFilters(1, &m_filter);
    filteri(m_filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
}

void cRoomEffect::Terminate() {
    if(m_numSources == 0)
        return;
    // OpenAL refuses to delete a slot that a source still sends to, so the sources are unhooked
    // first.
    for(int i = 0; i < m_numSources; i++)
        alSource3i(m_sources[i], AL_AUXILIARY_SEND_FILTER, AL_EFFECTSLOT_NULL, 0, AL_FILTER_NULL);
    deleteSlots(1, &m_slot);
    deleteEffects(1, &m_effect);
    deleteFilters(1, &m_filter);
    *this = {};
}

void cRoomEffect::SetInside(ALuint source, bool isInside) const {
    const ALuint slot = isInside ? m_slot : AL_EFFECTSLOT_NULL;
    if(m_numSources > 0)
        alSource3i(source, AL_AUXILIARY_SEND_FILTER, static_cast<ALint>(slot), 0, AL_FILTER_NULL);
}

// A source takes over what the filter is like at the moment.
void cRoomEffect::SetDistance(ALuint source, float distance) const {
    const float HALF = 70.0f, BEHIND_WALLS = 0.1f; // m until half of the treble is lost
    if(m_numSources == 0)
        return;
    // The treble keeps 0.5 at 70 m and 0.25 at 140 m; when muffled, a tenth of that.
    filterf(m_filter, AL_LOWPASS_GAINHF, (m_isMuffled ? BEHIND_WALLS : 1.0f) * std::exp2(-distance / HALF));
    alSourcei(source, AL_DIRECT_FILTER, static_cast<ALint>(m_filter));
}

void cRoomEffect::Set(float echo, bool hasWalls, bool isMuffled) {
    if(m_numSources == 0)
        return;
    // Stored before the early return below, as SetDistance needs it even when the echo stays the
    // same.
    m_isMuffled = isMuffled;

    const float STEP = 0.1f; // each change costs a little
    // Without this, a fall from 0.05 to 0 would be less than STEP and the reverb would stay on.
    const bool isOver = echo <= 0.0f && m_echo > 0.0f;
    // Compared with the echo last applied, not last asked for, so small changes add up until they
    // count.
    if(!isOver && std::abs(echo - m_echo) < STEP && hasWalls == m_hasWalls)
        return;
    m_echo = echo;
    m_hasWalls = hasWalls;
    if(echo <= 0.0f) {
        sloti(m_slot, AL_EFFECTSLOT_EFFECT, AL_EFFECT_NULL); // under the sky it costs nothing
        return;
    }
    effectf(m_effect, AL_REVERB_DECAY_TIME, 2.2f - 1.3f * echo); // high halls ring longer
    effectf(m_effect, AL_REVERB_GAIN, hasWalls ? 1.0f : 0.35f);
    effectf(m_effect, AL_REVERB_REFLECTIONS_GAIN, hasWalls ? 0.25f : 0.05f);
    effectf(m_effect, AL_REVERB_LATE_REVERB_GAIN, hasWalls ? 2.0f : 1.26f); // a clap: 10 dB under itself, or 23
    // A slot copies the effect when it is attached, so the new values are heard only after
    // attaching it again.
    sloti(m_slot, AL_EFFECTSLOT_EFFECT, static_cast<ALint>(m_effect));
    slotf(m_slot, AL_EFFECTSLOT_GAIN, 0.3f + 0.5f * echo);
}
