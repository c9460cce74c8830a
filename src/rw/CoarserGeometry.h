#pragma once

#include "fakerw/RwTypes.h"

// A copy with about this share of the triangles, skin included, for models that are seen from afar. It uses the
// materials of the original, so that whoever changes a texture or a colour changes both. Takes a third of a millisecond
// for a person; null when there is nothing to leave out. Give it back with RpGeometryDestroy().
RpGeometry *MakeCoarserGeometry(RpGeometry *geometry, float share);
