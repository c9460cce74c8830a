#pragma once
#include "check/Readers.h"

namespace democity {

// Every text that a table or the mission script names is there, in each language, and what is said at the foot of the
// screen can be read in its time.
void CheckTexts(const ReadFolder &folder);

} // namespace democity
