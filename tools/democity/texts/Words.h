#pragma once

#include <span>

namespace democity {

// What the game says, in UTF-8.
struct Words {
    const char *key; // at most 7 letters
    const char *english;
    const char *french;
};

std::span<const Words> MenuWords(); // and what players are told while they play
std::span<const Words> StatisticsWords();
std::span<const Words> TownWords(); // the map's legend, houses for sale, help

} // namespace democity
