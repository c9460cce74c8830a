#pragma once

#include "Canvas.h"

// Boxes on a tiled floor behind a pane of coloured glass, with a small picture from above in a corner: textured,
// blended, clipped, depth-tested and multisampled, into a colour texture of any size.
void drawScene(Canvas &canvas, gpu::Texture *into);
