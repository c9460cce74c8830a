#pragma once

// Buttons pressed or words typed in the right order change the game. The debug menu offers the same by name.
class CCheats {
public:
    static void Initialise(); // once: their entries of the debug menu
    static void Process();    // once a frame of play
    static void Reset();      // for a new or loaded game

    static void AddButton(char letter); // the newest of those pressed
    static void AddKey(char letter);
};
