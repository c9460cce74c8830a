#pragma once

#include "sounds/Synth.h"

namespace democity {

constexpr int NUM_SONGS = 10; // the nine stations, and one for the menus
constexpr int MENU_SONG = 9;

// About forty seconds that end where they begin.
Wave MakeSong(int number);

} // namespace democity
