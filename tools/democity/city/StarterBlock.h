#pragma once

#include "city/MapWriter.h"

namespace democity {

// One street corner with houses and street furniture round the origin.
void AddStarterBlock(MapWriter &map);

} // namespace democity
