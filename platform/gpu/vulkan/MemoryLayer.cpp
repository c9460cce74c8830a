#include "gpu/vulkan/MemoryLayer.h"
#include "gpu/vulkan/DeviceVk.h"
#include "gpu/vulkan/DrawableVk.h"
#include "window/Window.h"
#include <chrono>

namespace gpu {

class MemoryDrawable final : public DrawableVk {
public:
    MemoryDrawable(std::shared_ptr<MemoryLayer::Slots> slots, Ref<Texture> texture) : m_slots(std::move(slots)) {
        m_texture = std::move(texture);
    }
    ~MemoryDrawable() override {
        presented(0.0);
        {
            const std::lock_guard lock(m_slots->mutex);
            m_slots->numTaken--;
            m_slots->textures.push_back(std::move(m_texture));
        }
        m_slots->freed.notify_one();
    }
    void show(double) override { presented(platform::time()); }

private:
    std::shared_ptr<MemoryLayer::Slots> m_slots;
};

Ref<Drawable> MemoryLayer::nextDrawable() {
    Ref<Texture> texture;
    {
        std::unique_lock lock(m_slots->mutex);
        const auto oneIsFree = [this] { return m_slots->numTaken < MAX_DRAWABLES; };
        if(!m_slots->freed.wait_for(lock, std::chrono::seconds(1), oneIsFree))
            return nullptr;
        m_slots->numTaken++;
        if(!m_slots->textures.empty()) {
            texture = std::move(m_slots->textures.back());
            m_slots->textures.pop_back();
        }
    }
    if(!texture || texture->format() != m_format || texture->width() != m_width || texture->height() != m_height)
        texture = newPicture(*m_device);
    if(texture)
        return Ref<Drawable>::adopt(new MemoryDrawable(m_slots, std::move(texture)));
    const std::lock_guard lock(m_slots->mutex);
    m_slots->numTaken--;
    return nullptr;
}

} // namespace gpu
