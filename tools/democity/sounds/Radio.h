#pragma once

#include "formats/DataFolder.h"
#include "sounds/Songs.h"

namespace democity {

constexpr int NUM_STATIONS = 9;
constexpr int NUM_SONGS = 12; // kinds of them: one for each station, one for the menus, and those of cutscenes
constexpr int MENU_SONG = 9, ARRIVAL_SONG = 10, DEEDS_SONG = 11;

const Style *GetStyle(int song); // null for the station where they only talk

void AddMusic(DataFolder &data);

} // namespace democity
