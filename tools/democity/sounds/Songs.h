#pragma once

#include "sounds/Instruments.h"

// Writes songs and has them played.
namespace democity {

enum Scale { MAJOR, MINOR, DORIAN, MIXOLYDIAN };

// Beats are written as one letter for each step of a bar, '.' is none. Drums: x, and o for a soft one. Others: 1, 3, 5,
// 7 and 8 a tone of the chord, a one that leads to the next chord, x the chord struck short, X one that rings on.
struct Player {
    Instrument instrument = NOBODY;
    const char *beats = "";
    float volume = 0.0f;
    float side = 0.0f; // -1 left, 1 right
};

struct DrumPart {
    Drum drum = NO_DRUM;
    const char *beats = "";
    float volume = 0.0f;
};

struct Style {
    float tempo;              // beats a minute
    int beats = 4, steps = 4; // of a bar, of a beat
    int key;                  // half tones from a'
    Scale scale;
    const char *verse, *chorus, *bridge; // a chord for each bar: the step of the scale that it stands on, from 0
    bool hasSevenths = false;
    Player bass = {}, comp = {}, colour = {}; // colour comes in with the chorus
    Instrument lead, otherLead;
    float leadVolume = 0.3f;
    const char *motifs[4];         // how a bar of the tune may go: x a note, _ its end
    const char *question, *answer; // how the fourth and the eighth bar end
    DrumPart drums[4] = {};        // the last one waits for the chorus
    float swing = 0.0f;            // share of a step that every second one comes late
    float room = 0.2f;
    float pump = 0.0f; // how far the others step back at each beat of the big drum
};

// Verse, chorus, another verse, a bridge, and the chorus once more; the end dies away. Another number is another song
// in the same style.
Stereo MakeSong(const Style &style, int number);
Stereo MakeLoop(const Style &style); // shorter, and its end leads to its beginning

} // namespace democity
