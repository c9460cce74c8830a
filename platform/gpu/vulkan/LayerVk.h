#pragma once

#include "gpu/Layer.h"

namespace gpu {

class Device;

class LayerVk : public Layer {
public:
    virtual Ref<Drawable> nextDrawable() = 0;

protected:
    friend class Layer;
    Ref<Texture> newPicture(Device &device) const; // of the layer's format and size

    PixelFormat m_format = PixelFormat::BGRA8;
    ColourSpace m_space = ColourSpace::SRGB;
    uint32_t m_width = 1;
    uint32_t m_height = 1;
    bool m_displaySync = true;
};

} // namespace gpu
