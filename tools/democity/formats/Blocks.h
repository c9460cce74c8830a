#pragma once

#include "base/Image.h"
#include "formats/Bytes.h"

namespace democity {

// 4 x 4 pixel blocks: two end colours and a 2-bit choice a pixel; with soft alpha also two end alphas and a 3-bit
// choice. Pictures smaller than a block fill it by repeating their edge.
Bytes CompressBlocks(const Image &image, bool softAlpha);

} // namespace democity
