/*
 * Gives out drawables for a window and presents them from a thread of their own. nextDrawable()
 * first reserves one of a limited number of places with the Presenter, then gets an image from the
 * chain and wraps both in a WindowDrawable. Showing that drawable queues it; the thread presents
 * it when its time has come, and its destructor returns the image if it was not shown, and then
 * the place. Drawables share ownership of the presenter and of the chain they came from, so both
 * outlast the layer or a change of chain for as long as a drawable needs them.
 */
#include "gpu/vulkan/WindowLayer.h"
#include "gpu/vulkan/DrawableVk.h"
#include "gpu/vulkan/ResourcesVk.h"
#include "window/WindowSdl.h"
#include <SDL.h>
#include <SDL_vulkan.h>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <deque>
#include <mutex>
#include <thread>

namespace gpu {

const double LONGEST_WAIT = 1.0; // s, for a drawable

class WindowDrawable;

// Hands finished pictures to the window, each at its time, on a thread of its own. Drawables that outlive the layer
// still give themselves back to it, but are shown no more.
class Presenter {
public:
    Presenter() : m_thread(&Presenter::run, this) {}
    void stop(); // after the pictures that are waiting

    // Of the MAX_DRAWABLES drawables; false when none came free. The texture is one that was used before, or null.
    bool take(Ref<Texture> &outTexture, double until);
    void giveBack(Ref<Texture> texture);
    void show(Ref<WindowDrawable> drawable, double minimumDuration);
    // Returns true once at most exceptFor places are still taken, and false if that has not
    // happened by the given time.
    bool waitUntilBack(uint32_t exceptFor, double until);

private:
    struct Show {
        Ref<WindowDrawable> drawable;
        double minimumDuration;
    };
    void run();

    std::mutex m_mutex;
    std::condition_variable m_changed;
    // Places in use, from a successful take() to the matching giveBack(). A place without a
    // texture counts too.
    uint32_t m_numTaken = 0;
    std::vector<Ref<Texture>> m_textures;
    std::deque<Show> m_shows;
    bool m_stopping = false;
    // Declared last because the thread starts while the presenter is being constructed and uses
    // the mutex, the condition and the queue at once. They must exist before it.
    std::thread m_thread;
};

class WindowDrawable final : public DrawableVk {
public:
    // The texture is the window's own image, or copied into it at the end.
    WindowDrawable(std::shared_ptr<Presenter> presenter, std::shared_ptr<Chain> chain, const Chain::Image &image,
                   Ref<Texture> texture, bool isCopied)
        : m_presenter(std::move(presenter)), m_chain(std::move(chain)), m_image(image), m_isCopied(isCopied) {
        m_texture = std::move(texture);
    }
    // The order matters. An image that was not presented goes back to its chain first; then the
    // drawable lets go of the chain, and only then is the place freed. Whoever waits for the
    // places may destroy the surface next, and by then no drawable may hold a swapchain made from
    // it.
    ~WindowDrawable() override {
        if(!m_shown)
            m_chain->giveBack(m_image);
        presented(0.0);
        m_chain = nullptr;
        m_presenter->giveBack(m_isCopied ? std::move(m_texture) : nullptr);
    }

    void recordEnd(VkCommandBuffer commands) override {
        if(m_isCopied)
            m_chain->copy(commands, m_image, vk(*m_texture));
    }
    VkSemaphore available() override { return m_image.available; }
    VkSemaphore ready() override { return m_chain->ready(m_image); }
    void show(double minimumDuration) override { m_presenter->show(Ref(this), minimumDuration); }

    void showNow() {
        // Set before presenting and whatever the outcome, so that the destructor does not also
        // give back an image that has been handed to present().
        m_shown = true;
        const bool reached = m_chain->present(m_image) >= 0;
        presented(reached ? platform::time() : 0.0);
    }

private:
    std::shared_ptr<Presenter> m_presenter;
    std::shared_ptr<Chain> m_chain;
    Chain::Image m_image;
    const bool m_isCopied;
    bool m_shown = false;
};

// Waits and sleeps come out right only if platform::time() counts seconds from the same start as
// steady_clock.
static std::chrono::steady_clock::time_point toClock(double time) {
    return std::chrono::steady_clock::time_point(
        std::chrono::duration_cast<std::chrono::steady_clock::duration>(std::chrono::duration<double>(time)));
}

void Presenter::stop() {
    {
        const std::lock_guard lock(m_mutex);
        m_stopping = true;
    }
    m_changed.notify_all();
    m_thread.join();
}

// On success the caller owes one giveBack(), directly or through the destructor of a
// WindowDrawable; without it the place is lost for good. The texture stays as it was passed in
// when no used one is waiting, and its size and format are for the caller to check.
bool Presenter::take(Ref<Texture> &outTexture, double until) {
    std::unique_lock lock(m_mutex);
    if(!m_changed.wait_until(lock, toClock(until), [this] { return m_numTaken < Layer::MAX_DRAWABLES; }))
        return false;
    m_numTaken++;
    if(!m_textures.empty()) {
        outTexture = std::move(m_textures.back());
        m_textures.pop_back();
    }
    return true;
}

void Presenter::giveBack(Ref<Texture> texture) {
    {
        const std::lock_guard lock(m_mutex);
        m_numTaken--;
        if(texture)
            m_textures.push_back(std::move(texture));
    }
    // Wakes all waiters, because take(), waitUntilBack() and run() sleep on the same condition
    // with different demands.
    m_changed.notify_all();
}

void Presenter::show(Ref<WindowDrawable> drawable, double minimumDuration) {
    {
        const std::lock_guard lock(m_mutex);
        // The drawable is dropped when the function's parameter dies, after the lock is released.
        // Its destructor may call giveBack(), which takes the same mutex.
        if(m_stopping)
            return;
        m_shows.push_back({ std::move(drawable), minimumDuration });
    }
    m_changed.notify_all();
}

bool Presenter::waitUntilBack(uint32_t exceptFor, double until) {
    std::unique_lock lock(m_mutex);
    return m_changed.wait_until(lock, toClock(until), [&] { return m_numTaken <= exceptFor; });
}

void Presenter::run() {
    double lastTime = 0.0;
    for(;;) {
        Show show;
        {
            std::unique_lock lock(m_mutex);
            m_changed.wait(lock, [this] { return m_stopping || !m_shows.empty(); });
            // Empty here means that stop() was called and the queue has been worked off; pictures
            // that were waiting are still shown before the thread ends.
            if(m_shows.empty())
                return;
            show = std::move(m_shows.front());
            m_shows.pop_front();
        }
        // The time counts from when the last picture was presented: after one at 10.000 s, a
        // minimum of 0.033 s holds this one until 10.033 s. If that has passed, there is no wait.
        // The lock is not held, so others can queue meanwhile.
        if(show.minimumDuration > 0.0)
            std::this_thread::sleep_until(toClock(lastTime + show.minimumDuration));
        show.drawable->showNow();
        lastTime = platform::time();
    }
}

WindowLayer::WindowLayer(DeviceVk &device, platform::WindowSdl &window)
    : m_device(&device), m_window(window), m_presenter(std::make_shared<Presenter>()) {}

WindowLayer::~WindowLayer() {
    // Waits before stopping, so that pictures still on their way can be shown and their places
    // come back. Then the chain goes before the surface, as Vulkan demands that a swapchain be
    // destroyed before its surface.
    const bool allAreBack = m_presenter->waitUntilBack(0, platform::time() + LONGEST_WAIT);
    m_presenter->stop();
    m_chain = nullptr;
    if(allAreBack) // a drawable that somebody keeps still has images of the surface
        vkDestroySurfaceKHR(m_device->instance, m_surface, nullptr);
}

bool WindowLayer::ensureChain() {
    int width, height;
    m_window.sizeInPixels(width, height);
    const Chain::Wishes wishes = { { uint32_t(width), uint32_t(height) },
                                   m_displaySync,
                                   m_space == ColourSpace::EXTENDED_LINEAR_SRGB };
    // A change of size, display sync or colour space makes a new chain, as does one that calls
    // itself outdated.
    if(m_chain && !m_chain->isOutdated() && m_chain->wishes == wishes)
        return true;

    if(!m_surface) {
        if(!SDL_Vulkan_CreateSurface(m_window.sdl, m_device->instance, &m_surface)) {
            fprintf(stderr, "gpu: can't draw into the window: %s\n", SDL_GetError());
            m_surface = VK_NULL_HANDLE;
            return false;
        }
        // A surface can exist that this queue family cannot present to. The handle is cleared
        // again then, so the next call starts from the beginning.
        VkBool32 canPresent = VK_FALSE;
        vkGetPhysicalDeviceSurfaceSupportKHR(m_device->physical, m_device->family, m_surface, &canPresent);
        if(!canPresent) {
            fprintf(stderr, "gpu: %s can't show pictures in this window\n", m_device->name());
            vkDestroySurfaceKHR(m_device->instance, m_surface, nullptr);
            m_surface = VK_NULL_HANDLE;
            return false;
        }
    }
    VkResult result;
    std::shared_ptr<Chain> chain = Chain::create(*m_device, m_surface, wishes, m_chain.get(), result);
    // Replaced only after create() has returned, since the old chain is passed to it. Drawables
    // that are out keep the old one alive.
    m_chain = std::move(chain);
    // A lost one is made anew for the next drawable. The caller has one of the drawables that are out.
    if(result == VK_ERROR_SURFACE_LOST_KHR && m_presenter->waitUntilBack(1, platform::time() + LONGEST_WAIT)) {
        vkDestroySurfaceKHR(m_device->instance, m_surface, nullptr);
        m_surface = VK_NULL_HANDLE;
    }
    return m_chain != nullptr;
}

// Null when no place comes free within LONGEST_WAIT, when there is no chain, when no image can be
// had in that time, or when a texture cannot be made. The place taken at the start is returned on
// each of these later exits.
Ref<Drawable> WindowLayer::nextDrawable() {
    const double until = platform::time() + LONGEST_WAIT;
    Ref<Texture> texture;
    if(!m_presenter->take(texture, until))
        return nullptr;
    while(ensureChain()) {
        Chain::Image image;
        const VkResult result = m_chain->acquire(image);
        if(result == VK_SUCCESS) {
            // Where the chain lends its image as a texture, nothing is copied at the end, and a
            // used texture that take() may have handed out is let go.
            if(Ref<TextureVk> own = m_chain->texture(image, m_format, m_width, m_height))
                return Ref<Drawable>::adopt(
                    new WindowDrawable(m_presenter, m_chain, image, Ref<Texture>(own.get()), false));
            // A used texture serves again only if format and size are still as wanted, so after a
            // resize the old ones are replaced one by one as they come up.
            if(!texture || texture->format() != m_format || texture->width() != m_width ||
               texture->height() != m_height)
                texture = newPicture(*m_device);
            if(texture)
                return Ref<Drawable>::adopt(new WindowDrawable(m_presenter, m_chain, image, std::move(texture), true));
            m_chain->giveBack(image);
            break;
        }
        if(platform::time() > until)
            break;
        // Other failures go round at once, through ensureChain(), which can make a new chain. This
        // one waits half a millisecond so that the loop does not keep a processor busy.
        if(result == VK_NOT_READY) // the window still shows or awaits all of them
            std::this_thread::sleep_for(std::chrono::microseconds(500));
    }
    m_presenter->giveBack(std::move(texture));
    return nullptr;
}

} // namespace gpu
