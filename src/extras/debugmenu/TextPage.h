#pragma once

// A screen full of text in every way that the game can write it, to see a change of the fonts at a glance. Debug menu:
// "Debug|Show page of text".
class CTextPage {
public:
    static void Initialise(); // adds it to the debug menu
    static void Draw();       // once a frame; nothing while it is off
    static bool ms_bShown;
};
