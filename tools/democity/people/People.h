#pragma once

#include "formats/DataFolder.h"

namespace democity {

// Who lives in the town: models, pictures, definitions, and the tables about people.
void AddPeople(DataFolder &data);

} // namespace democity
