#pragma once

#include <span>

namespace democity {

// What the game says, in UTF-8.
struct Words {
    const char *key; // at most 7 letters
    const char *english;
    const char *french;
};

std::span<const Words> AllWords();

} // namespace democity
