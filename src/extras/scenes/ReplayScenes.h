#pragma once

// The instant replay from its other places, on the page "Replay" of the debug menu.
class CReplayScenes {
public:
    static void Init();
};
