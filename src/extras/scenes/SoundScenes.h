#pragma once

// Sounds one by one, from the debug menu.
class CSoundScenes {
public:
    static void Init();
};
