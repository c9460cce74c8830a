#pragma once

#include "sounds/Synth.h"

// The band that plays on all stations.
namespace democity {

enum Instrument {
    NOBODY,
    STEEL_STRING,
    MUTED_STRING,
    BASS,
    UPRIGHT,
    SYNTH_BASS,
    POWER_CHORD, // a guitar with its fifth, much too loud
    ELECTRIC_PIANO,
    ORGAN,
    PAD,
    BOWS,
    ACCORDION,
    SYNTH,
    BARS,
    VIBES,
    GLASS,
    FLUTE,
    SAXOPHONE,
    BRASS,
    SOLO_GUITAR,
    FIDDLE,
    NUM_INSTRUMENTS
};

enum Drum {
    NO_DRUM,
    KICK,
    SNARE,
    BRUSH,
    CLAP,
    RIM,
    TOM,
    HAT,
    OPEN_HAT,
    RIDE,
    CRASH,
    SHAKER,
    TAMBOURINE,
    CONGA,
    NUM_DRUMS
};

// How far the two halves of what is played on both sides are out of tune; 0: it stands in one place.
float GetWidth(Instrument instrument);

Wave PlayNote(Instrument instrument, float hz, float seconds);
Wave PlayDrum(Drum drum);

} // namespace democity
