/*
 * Does what layers and their drawables have in common, whether pictures go to a window or stay in
 * memory. The setters only store values, which newPicture() reads when it makes a texture, so a
 * change of size or format leaves existing pictures alone.
 */
#include "gpu/vulkan/LayerVk.h"
#include "gpu/vulkan/DrawableVk.h"
#include "gpu/vulkan/MemoryLayer.h"
#include "gpu/vulkan/WindowLayer.h"
#include "window/WindowSdl.h"

namespace gpu {

static LayerVk &vk(Layer &layer) { return static_cast<LayerVk &>(layer); }

void Layer::setFormat(PixelFormat format, ColourSpace space) {
    vk(*this).m_format = format;
    vk(*this).m_space = space;
}

void Layer::setSize(uint32_t width, uint32_t height) {
    vk(*this).m_width = width;
    vk(*this).m_height = height;
}

void Layer::setDisplaySync(bool on) { vk(*this).m_displaySync = on; }
PixelFormat Layer::format() const { return static_cast<const LayerVk *>(this)->m_format; }
uint32_t Layer::width() const { return static_cast<const LayerVk *>(this)->m_width; }
uint32_t Layer::height() const { return static_cast<const LayerVk *>(this)->m_height; }
Ref<Drawable> Layer::nextDrawable() { return vk(*this).nextDrawable(); }

void Drawable::addPresentedHandler(std::function<void(double)> handler) {
    static_cast<DrawableVk *>(this)->m_handlers.push_back(std::move(handler));
}

void DrawableVk::presented(double time) {
    // Each handler hears of one presentation only, as the list is emptied afterwards. A handler
    // must not add another to the same drawable, because that could move the vector under this
    // loop.
    for(const std::function<void(double)> &handler : m_handlers)
        handler(time);
    m_handlers.clear();
}

Ref<Texture> LayerVk::newPicture(Device &device) const {
    return device.newTexture({ .format = m_format,
                               .width = m_width,
                               .height = m_height,
                               .usage = USAGE_READ | USAGE_TARGET,
                               .label = "drawable" });
}

Ref<Layer> Device::newLayer(platform::Window *window) {
    DeviceVk &self = gpu::vk(*this);
    // A window alone is not enough: without a display or the extensions for it, pictures go to
    // memory instead, and the caller still gets a layer.
    if(window && platform::hasDisplay() && self.canPresent)
        return Ref<Layer>::adopt(new WindowLayer(self, platform::sdl(*window)));
    return Ref<Layer>::adopt(new MemoryLayer(self));
}

} // namespace gpu
