#pragma once

#include "check/Readers.h"

namespace democity {

// Reads every file of a written folder and looks up every name that one file uses of another, as well as the limits of
// the game's stores. Prints what is wrong and a summary; returns the number of mistakes.
int CheckFolder(const ReadFolder &folder);

} // namespace democity
