#pragma once

#include "gpu/Object.h"
#include "gpu/Resources.h"
#include <functional>

namespace gpu {

enum class ColourSpace : uint8_t { SRGB, EXTENDED_SRGB, EXTENDED_LINEAR_SRGB, EXTENDED_DISPLAY_P3 };

// One picture on its way to the screen. Draw into its texture, then hand it to CommandBuffer::present().
// One that is dropped instead is never shown.
class Drawable : public Object {
public:
    Texture *texture() const { return m_texture.get(); }

    // Called on another thread with the time (platform::time()) at which the picture was shown, 0 when it never was.
    void addPresentedHandler(std::function<void(double time)> handler);

protected:
    Ref<Texture> m_texture;
};

// The pictures of a window. Resizing, minimising and a lost display need nothing from the caller. The layer and its
// drawables go before the window does.
class Layer : public Object {
public:
    static const uint32_t MAX_DRAWABLES = 3;

    // These apply from the next drawable on.
    void setFormat(PixelFormat format, ColourSpace space = ColourSpace::SRGB); // BGRA8 at first
    void setSize(uint32_t width, uint32_t height);                             // pixels of a drawable
    void setDisplaySync(bool on);                                              // on at first

    PixelFormat format() const;
    uint32_t width() const;
    uint32_t height() const;

    // Waits while all drawables are on their way to the screen; null when none comes free within a second.
    Ref<Drawable> nextDrawable();
};

} // namespace gpu
