// Where in the depth range things are drawn.
#pragma once

namespace rw {
namespace mtl {

// While it is on, whatever is drawn lies at the far end of the range: with the depth test, only where nothing stands.
void drawFarthest(bool on);
// While it is on, no depths are tested or written. A processor draws flat pictures and rectangles several times as fast
// where there are none; on other devices nothing changes.
void drawWithoutDepth(bool on);

} // namespace mtl
} // namespace rw
