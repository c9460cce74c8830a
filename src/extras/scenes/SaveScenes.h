#pragma once

// Saved games in the debug menu.
class CSaveScenes {
public:
    static void Init();
    static void Process();           // damaged games are loaded, as long as that is switched on
    static void CompareLoadedGame(); // with its file, as long as that is switched on
};
