#pragma once

#include "fakerw/RwTypes.h"

// What model definitions ask of modules that are not there yet. Each call stands at its place already; its body joins
// the module named beside it when that lands.
namespace ModelNeighbours {

inline void AttachWorldPipe(RpAtomic *atomic) {} // CustomPipes::AttachWorldPipe: lightmaps
inline void AttachGlossPipe(RpAtomic *atomic) {} // CustomPipes::AttachGlossPipe: wet roads
inline void AttachRimPipe(RpClump *clump) {}     // CustomPipes::AttachRimPipe: light round people
inline void AttachVehiclePipe(RpClump *clump) {} // CustomPipes::AttachVehiclePipe: paint

} // namespace ModelNeighbours
