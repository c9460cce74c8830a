#pragma once

#include "sounds/Synth.h"

namespace democity {

constexpr int NUM_STATIONS = 9;
constexpr int NUM_SONGS = 12; // one for each station, one for the menus, and those of cutscenes
constexpr int MENU_SONG = 9, ARRIVAL_SONG = 10, DEEDS_SONG = 11;

// About forty seconds that end where they begin.
Wave MakeSong(int number, int version = 0); // another version is another song in the same style

// What a station sends, again and again: two songs, and after each somebody who says what it was.
Wave MakeTape(int station);

} // namespace democity
