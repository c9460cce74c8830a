#pragma once

#include <cstdint>

// The end credits: a long list of texts that moves up over the picture until it has gone, or the player presses a key
// that also ends films.
class CCredits {
public:
    static void Init() { bCreditsGoing = false; }
    static void Start();
    static void Stop() { bCreditsGoing = false; }
    static bool AreCreditsDone() { return !bCreditsGoing; }
    static void Render(); // once a frame, over the fade

    static bool bCreditsGoing;
    static uint32_t CreditsStartTime; // ms
};
