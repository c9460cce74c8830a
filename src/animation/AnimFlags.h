#pragma once

#include <cstdint>

// How an animation plays on a clump, and what it means for those who move.
enum eAnimFlag : uint16_t {
    ASSOC_RUNNING = 0x1,
    ASSOC_REPEAT = 0x2,
    ASSOC_DELETE_FADED_OUT = 0x4, // goes when it has faded out
    ASSOC_FADE_OUT_WHEN_DONE = 0x8,
    ASSOC_PARTIAL = 0x10,           // lies over what the whole body does
    ASSOC_MOVEMENT = 0x20,          // walks in step with the others of its kind
    ASSOC_HAS_TRANSLATION = 0x40,   // carries its clump forward
    ASSOC_HAS_X_TRANSLATION = 0x80, // and sideways
    ASSOC_WALKS = 0x100,            // the feet come down in it
    ASSOC_FIDGET = 0x200,           // what people do who have nothing to do
    ASSOC_LETS_WALK = 0x400,        // goes on over a walk without stopping its steps
    ASSOC_KEEPS_STANCE = 0x800,     // nothing else may begin, and the player waits
    ASSOC_ON_THE_FRONT = 0x1000,    // ends lying face down
    ASSOC_IN_VEHICLE = 0x2000       // what people do in their seats
};
