#pragma once
#include "check/Readers.h"

namespace democity {

// Every text that a table names is there, in each language.
void CheckTexts(const ReadFolder &folder);

} // namespace democity
