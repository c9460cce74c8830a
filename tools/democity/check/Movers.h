#pragma once
#include "check/Readers.h"

namespace democity {

// People, vehicles and weapons: what the game asks for by number or name is there, and their tables fit together.
void CheckMovers(const ReadFolder &folder);

} // namespace democity
