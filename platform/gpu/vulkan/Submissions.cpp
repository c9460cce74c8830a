/*
 * Hands command buffers to the Vulkan queue and tells them when the device is done. Resources
 * leave their first work in a shared setup: layouts to set, textures and buffers to fill. submit()
 * records that setup ahead of the commands and sends both together, and the device then raises a
 * timeline semaphore to the number of the submission. A thread waits for these numbers in order
 * and reports to the command buffers. m_queueMutex keeps the order of submissions, m_mutex guards
 * the lists that threads share. init() must come before the first submission; stop() ends the
 * thread.
 */
#include "gpu/vulkan/Submissions.h"
#include "gpu/vulkan/CommandBufferVk.h"
#include "gpu/vulkan/DeviceVk.h"
#include "gpu/vulkan/DrawableVk.h"
#include "gpu/vulkan/ResourcesVk.h"
#include <algorithm>
#include <cstdio>
#include <iterator>
#include <utility>

namespace gpu {

Submissions::Submissions() = default;
Submissions::~Submissions() = default;

bool Submissions::init(DeviceVk &device) {
    m_device = &device;
    vkGetDeviceQueue(device.device, device.family, 0, &m_queue);
    // A timeline semaphore holds a growing number, so a single one can stand for all submissions.
    // It starts at 0, and the first submission raises it to 1.
    VkSemaphoreTypeCreateInfo type = { VK_STRUCTURE_TYPE_SEMAPHORE_TYPE_CREATE_INFO };
    type.semaphoreType = VK_SEMAPHORE_TYPE_TIMELINE;
    VkSemaphoreCreateInfo info = { VK_STRUCTURE_TYPE_SEMAPHORE_CREATE_INFO };
    info.pNext = &type;
    if(!succeeded(vkCreateSemaphore(device.device, &info, nullptr, &m_finished), "make a semaphore"))
        return false;
    // Comes last, since the thread waits on the semaphore. If init() fails there is no thread, and
    // stop() returns at once.
    m_thread = std::thread(&Submissions::run, this);
    return true;
}

void Submissions::stop() {
    if(!m_thread.joinable())
        return;
    {
        const std::lock_guard lock(m_mutex);
        m_stopping = true;
    }
    // The thread leaves only when its list is empty, so join() returns after all that was
    // submitted has been reported.
    m_wake.notify_one();
    m_thread.join();
    // Drops the references to textures and buffers whose setup was never submitted.
    m_setup = {};
    // The null handle tells submit() that it is too late. On a lost device the semaphore and the
    // recordings are not destroyed.
    const VkSemaphore finished = std::exchange(m_finished, VK_NULL_HANDLE);
    if(m_lost)
        return;
    for(const std::unique_ptr<Recording> &recording : m_free)
        destroy(*recording);
    m_free.clear();
    vkDestroySemaphore(m_device->device, finished, nullptr);
}

// A pool lives in memory of its own where its commands are plain records. Others know best themselves.
const VkAllocationCallbacks *Submissions::memoryOf(const Recording &recording) const {
    // Vulkan wants a pool destroyed with callbacks that match those it was created with, so the
    // answer for a recording must stay the same for its whole life.
    return m_device->isCpu() ? recording.memory.callbacks() : nullptr;
}

void Submissions::destroy(Recording &recording) {
    vkDestroyCommandPool(m_device->device, recording.pool, memoryOf(recording));
    vkDestroyQueryPool(m_device->device, recording.times, nullptr);
}

// Prefers a recording that was given back, which keeps its pool and buffers, and makes a new one
// outside the lock. Null means that Vulkan refused one of the parts; those already made are
// destroyed.
std::unique_ptr<Recording> Submissions::takeRecording() {
    {
        const std::lock_guard lock(m_mutex);
        if(!m_free.empty()) {
            std::unique_ptr<Recording> recording = std::move(m_free.back());
            m_free.pop_back();
            return recording;
        }
    }
    auto recording = std::make_unique<Recording>();
    VkCommandPoolCreateInfo pool = { VK_STRUCTURE_TYPE_COMMAND_POOL_CREATE_INFO };
    pool.queueFamilyIndex = m_device->family;
    VkQueryPoolCreateInfo times = { VK_STRUCTURE_TYPE_QUERY_POOL_CREATE_INFO };
    times.queryType = VK_QUERY_TYPE_TIMESTAMP;
    times.queryCount = 2;
    if(!succeeded(vkCreateCommandPool(m_device->device, &pool, memoryOf(*recording), &recording->pool),
                  "make a command buffer") ||
       !succeeded(vkCreateQueryPool(m_device->device, &times, nullptr, &recording->times), "make a command buffer")) {
        destroy(*recording);
        return nullptr;
    }
    VkCommandBufferAllocateInfo info = { VK_STRUCTURE_TYPE_COMMAND_BUFFER_ALLOCATE_INFO };
    info.commandPool = recording->pool;
    info.level = VK_COMMAND_BUFFER_LEVEL_PRIMARY;
    // Two from the same pool: one for the setup, which is known only at submission, and one for
    // the commands themselves. Resetting or destroying the pool covers both.
    info.commandBufferCount = 2;
    VkCommandBuffer buffers[2] = {};
    if(!succeeded(vkAllocateCommandBuffers(m_device->device, &info, buffers), "make a command buffer")) {
        destroy(*recording);
        return nullptr;
    }
    recording->setup = buffers[0];
    recording->commands = buffers[1];
    return recording;
}

// The device must be done with both command buffers, because Vulkan forbids resetting a pool while
// they are pending. The reset needs no lock: nobody else can reach the recording until it is in
// the list.
void Submissions::giveBack(std::unique_ptr<Recording> recording) {
    vkResetCommandPool(m_device->device, recording->pool, 0);
    const std::lock_guard lock(m_mutex);
    m_free.push_back(std::move(recording));
}

void Submissions::prepare(TextureVk &texture) {
    const std::lock_guard lock(m_mutex);
    m_setup.created.emplace_back(&texture);
}

// Only queues the copy. The references keep the texture and the staging buffer alive until a
// submission takes them over.
void Submissions::write(TextureVk &texture, uint32_t level, Ref<BufferVk> pixels) {
    const std::lock_guard lock(m_mutex);
    m_setup.writes.push_back({ Ref(&texture), level, std::move(pixels) });
}

void Submissions::write(BufferVk &buffer, Ref<BufferVk> bytes) {
    const std::lock_guard lock(m_mutex);
    m_setup.fills.push_back({ Ref(&buffer), std::move(bytes) });
}

static void clearToZeros(VkCommandBuffer commands, const TextureVk &texture) {
    const VkImageSubresourceRange range = { aspects(texture.format()), 0, texture.levels(), 0, 1 };
    const VkClearColorValue colour = {};
    const VkClearDepthStencilValue depth = {};
    if(hasDepth(texture.format()))
        vkCmdClearDepthStencilImage(commands, texture.image, VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, &depth, 1, &range);
    else
        vkCmdClearColorImage(commands, texture.image, VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL, &colour, 1, &range);
}

// Leaves an empty setup behind in the same step, so whatever is queued from now on belongs to a
// later submission.
Submissions::Setup Submissions::takeSetup() {
    const std::lock_guard lock(m_mutex);
    return std::exchange(m_setup, {});
}

// Before what has come since.
void Submissions::giveBack(Setup setup) {
    // The older entries must stay in front, so that of two writes to the same level the later one
    // still wins.
    const std::lock_guard lock(m_mutex);
    std::move(m_setup.created.begin(), m_setup.created.end(), std::back_inserter(setup.created));
    std::move(m_setup.writes.begin(), m_setup.writes.end(), std::back_inserter(setup.writes));
    std::move(m_setup.fills.begin(), m_setup.fills.end(), std::back_inserter(setup.fills));
    m_setup = std::move(setup);
}

// The order matters: new textures reach their home layout first, because the writes below start
// from it. All that is touched is handed to owner.keep(), since the setup itself may be gone
// before the device gets to the commands.
void Submissions::recordSetup(CommandBufferVk &owner, const Setup &setup) {
    const VkCommandBuffer commands = owner.m_recording->setup;
    VkCommandBufferBeginInfo begin = { VK_STRUCTURE_TYPE_COMMAND_BUFFER_BEGIN_INFO };
    begin.flags = VK_COMMAND_BUFFER_USAGE_ONE_TIME_SUBMIT_BIT;
    vkBeginCommandBuffer(commands, &begin);

    const VkImageLayout filling = VK_IMAGE_LAYOUT_TRANSFER_DST_OPTIMAL;
    std::vector<VkImageMemoryBarrier2> changes;
    for(const Ref<TextureVk> &texture : setup.created) {
        // A target goes from its first layout to the transfer layout, is cleared and then goes
        // home. Other textures go home directly and are not cleared. Collecting the changes needs
        // two barriers for the lot instead of some for each texture.
        const bool clear = texture->usage() & USAGE_TARGET;
        const VkImageLayout before = texture->mapped() ? VK_IMAGE_LAYOUT_PREINITIALIZED : VK_IMAGE_LAYOUT_UNDEFINED;
        changes.push_back(layoutChange(*texture, before, clear ? filling : texture->home));
    }
    barrier(commands, changes.data(), uint32_t(changes.size()));
    changes.clear();
    for(const Ref<TextureVk> &texture : setup.created) {
        if(texture->usage() & USAGE_TARGET) {
            clearToZeros(commands, *texture);
            changes.push_back(layoutChange(*texture, filling, texture->home));
        }
        owner.keep(texture.get());
    }
    barrier(commands, changes.data(), uint32_t(changes.size()));

    for(const Write &write : setup.writes) {
        const TextureVk &texture = *write.texture;
        // Each write makes its own round trip from home and back, so several levels of one
        // texture, or the same level twice, can follow one another.
        VkImageMemoryBarrier2 change = layoutChange(texture, texture.home, filling);
        barrier(commands, &change, 1);
        // The zeros for row length and image height mean tightly packed rows, as Texture::write()
        // lays them out.
        VkBufferImageCopy region = {};
        region.imageSubresource = { aspects(texture.format()), write.level, 0, 1 };
        region.imageExtent = { std::max(texture.width() >> write.level, 1u),
                               std::max(texture.height() >> write.level, 1u), 1 };
        vkCmdCopyBufferToImage(commands, write.pixels->buffer, texture.image, filling, 1, &region);
        change = layoutChange(texture, filling, texture.home);
        barrier(commands, &change, 1);
        owner.keep(&texture);
        owner.keep(write.pixels.get());
    }

    for(const Fill &fill : setup.fills) {
        const VkBufferCopy whole = { 0, 0, fill.buffer->length() };
        vkCmdCopyBuffer(commands, fill.bytes->buffer, fill.buffer->buffer, 1, &whole);
        owner.keep(fill.buffer.get());
        owner.keep(fill.bytes.get());
    }
    // One barrier behind the last copy serves all the fills.
    if(!setup.fills.empty())
        barrier(commands);
    vkEndCommandBuffer(commands);
}

// Sends one or two command buffers in a single submission, the setup in front if there is any. The
// caller must hold m_queueMutex, which covers m_numSubmitted and the queue.
VkResult Submissions::submit(CommandBufferVk &commands, const Setup &setup) {
    VkCommandBufferSubmitInfo buffers[2] = {};
    uint32_t numBuffers = 0;
    if(!setup.isEmpty()) {
        recordSetup(commands, setup);
        buffers[numBuffers++] = { VK_STRUCTURE_TYPE_COMMAND_BUFFER_SUBMIT_INFO, nullptr, commands.m_recording->setup,
                                  0 };
    }
    buffers[numBuffers++] = { VK_STRUCTURE_TYPE_COMMAND_BUFFER_SUBMIT_INFO, nullptr, commands.m_recording->commands,
                              0 };

    std::vector<VkSemaphoreSubmitInfo> waits, signals;
    const auto on = [](VkSemaphore semaphore, uint64_t value) {
        VkSemaphoreSubmitInfo info = { VK_STRUCTURE_TYPE_SEMAPHORE_SUBMIT_INFO };
        info.semaphore = semaphore;
        info.value = value;
        info.stageMask = VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT;
        return info;
    };
    // The device waits until a drawable is available before it runs the commands, and signals its
    // ready semaphore after them. Either may be null and is then left out.
    for(const CommandBufferVk::Presentation &presentation : commands.m_presentations) {
        if(const VkSemaphore semaphore = presentation.drawable->available())
            waits.push_back(on(semaphore, 0));
        if(const VkSemaphore semaphore = presentation.drawable->ready())
            signals.push_back(on(semaphore, 0));
    }

    // With 7 submissions so far the semaphore is to reach 8. The counter itself moves only after
    // success, so a failed attempt leaves the 8 to the next one.
    signals.push_back(on(m_finished, m_numSubmitted + 1));
    VkSubmitInfo2 info = { VK_STRUCTURE_TYPE_SUBMIT_INFO_2 };
    info.waitSemaphoreInfoCount = uint32_t(waits.size());
    info.pWaitSemaphoreInfos = waits.data();
    info.commandBufferInfoCount = numBuffers;
    info.pCommandBufferInfos = buffers;
    info.signalSemaphoreInfoCount = uint32_t(signals.size());
    info.pSignalSemaphoreInfos = signals.data();
    return vkQueueSubmit2(m_queue, 1, &info, VK_NULL_HANDLE);
}

void Submissions::submit(CommandBufferVk &commands) {
    if(!m_finished) { // the program is at its exit
        commands.finished(false);
        return;
    }
    // From here on, so that nothing is submitted before the setup of the textures that it uses.
    const std::lock_guard queueLock(m_queueMutex);
    // Stays 0 if nothing reached the device. The thread then reports failure without waiting.
    uint64_t number = 0;
    if(!m_lost) {
        Setup setup = takeSetup();
        const VkResult result = submit(commands, setup);
        if(succeeded(result, "run a command buffer"))
            number = ++m_numSubmitted;
        else if(result == VK_ERROR_DEVICE_LOST)
            lose("it says so itself");
        else
            giveBack(std::move(setup)); // no memory: this picture is left out, the next one may find some
    }
    {
        const std::lock_guard lock(m_mutex);
        // Still under the queue lock, so the list has the same order as the numbers. Failed
        // command buffers go through it too and are reported in their turn.
        m_running.push_back({ Ref(&commands), number });
    }
    m_wake.notify_one();
}

void Submissions::lose(const char *why) {
    // Only the first caller finds false here, so only the first reason is printed.
    if(!m_lost.exchange(true))
        fprintf(stderr, "gpu: the device is lost: %s\n", why);
}

// Looks once a second, so that a program that was held for an hour does not take the hour for the device's.
bool Submissions::waitFor(uint64_t number) {
    VkSemaphoreWaitInfo wait = { VK_STRUCTURE_TYPE_SEMAPHORE_WAIT_INFO };
    wait.semaphoreCount = 1;
    wait.pSemaphores = &m_finished;
    wait.pValues = &number;
    // Each round waits for at most 1'000'000'000 nanoseconds, one second, and only a timeout leads
    // to another. Any other failure loses the device, which ends the loop. On a device already
    // lost it returns false without waiting.
    for(uint32_t second = 0; second < m_patience && !m_lost; second++) {
        const VkResult result = vkWaitSemaphores(m_device->device, &wait, 1'000'000'000);
        if(result == VK_SUCCESS)
            return true;
        if(result != VK_TIMEOUT)
            lose(resultText(result).c_str());
    }
    lose("it does not finish what it was given");
    return false;
}

bool Submissions::waitUntilIdle() {
    uint64_t number;
    {
        const std::lock_guard lock(m_queueMutex);
        // Taken under the lock, but waited for without it, so others may go on submitting; what
        // they add is not waited for. If nothing was ever submitted the number is 0, which the
        // semaphore has from the start.
        number = m_numSubmitted;
    }
    return waitFor(number);
}

void Submissions::run() {
    for(;;) {
        Submission next;
        {
            std::unique_lock lock(m_mutex);
            m_wake.wait(lock, [this] { return m_stopping || !m_running.empty(); });
            // Woken with an empty list, so stop() was called. As long as entries remain they are
            // handled first.
            if(m_running.empty())
                return;
            next = std::move(m_running.front());
            m_running.pop_front();
        }
        // Runs without the lock, so that submit() can add to the list during a long wait.
        next.commands->finished(next.number && waitFor(next.number));
    }
}

} // namespace gpu
