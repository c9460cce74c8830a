/*
 * Lets a caller put the tables of behaviour into a data folder.
 */
#pragma once

#include "formats/DataFolder.h"

namespace democity {

void AddHabits(DataFolder &data);

} // namespace democity
