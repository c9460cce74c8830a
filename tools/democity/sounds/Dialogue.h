#pragma once

#include "formats/DataFolder.h"

namespace democity {

// The voices of the story: a file for each text of the mission script that begins with who says it ("ORLA: ..."), under
// the name of the text.
void AddDialogue(DataFolder &data);

} // namespace democity
