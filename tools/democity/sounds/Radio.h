#pragma once

#include "sounds/Synth.h"

namespace democity {

constexpr int NUM_SONGS = 12; // the nine stations, one for the menus, and those of cutscenes
constexpr int MENU_SONG = 9, ARRIVAL_SONG = 10, DEEDS_SONG = 11;

// About forty seconds that end where they begin.
Wave MakeSong(int number);

} // namespace democity
