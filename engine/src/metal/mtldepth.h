// Where in the depth range things are drawn.
#pragma once

namespace rw {
namespace mtl {

// While it is on, whatever is drawn lies at the far end of the range: with the depth test, only where nothing stands.
void drawFarthest(bool on);

} // namespace mtl
} // namespace rw
