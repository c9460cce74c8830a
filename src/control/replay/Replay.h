// control/replay: the last seconds once more.
#pragma once

#include <cstdint>

enum eReplayMode : uint8_t { MODE_RECORD = 0, MODE_PLAYBACK = 1 };

// The instant replay. While it plays back, it moves the entities: everybody else skips the work of the frame.
class CReplay {
public:
    static uint8_t Mode;        // eReplayMode
    static bool bReplayEnabled; // the keys; recording goes on
    static bool bPlayingBackFromFile;

    static bool IsPlayingBack() { return Mode == MODE_PLAYBACK; }
    static bool ShouldStandardCameraBeProcessed() { return !IsPlayingBack(); }
    static void DisableReplays() { bReplayEnabled = false; }
    static void EnableReplays() { bReplayEnabled = true; }
};
