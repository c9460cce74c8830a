#pragma once

#include "gpu/Layer.h"

namespace gpu {

class LayerVk : public Layer {
public:
    virtual Ref<Drawable> nextDrawable() = 0;

protected:
    friend class Layer;
    PixelFormat m_format = PixelFormat::BGRA8;
    ColourSpace m_space = ColourSpace::SRGB;
    uint32_t m_width = 1;
    uint32_t m_height = 1;
    bool m_displaySync = true;
};

} // namespace gpu
