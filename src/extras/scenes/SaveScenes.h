#pragma once

// Saved games in the debug menu.
class CSaveScenes {
public:
    static void Init();
    static void Process();           // saves and loads what the debug menu wants
    static void CompareLoadedGame(); // with its file, as long as that is switched on
};
