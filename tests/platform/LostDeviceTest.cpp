/*
 * Blocks a Vulkan queue for good and checks that the device gives up instead of hanging: waits
 * end, completion handlers still run in order, and later commits return as well. One helper
 * commits an empty command buffer and waits for it, first on a working device, then behind the
 * blockade, then on the lost device and last after a stop. The blockade holds until the test's
 * scope ends, so what waits behind it cannot finish by itself.
 */
#include "gpu/vulkan/DeviceVk.h"
#include <chrono>
#include <gtest/gtest.h>

using namespace gpu;

namespace {

// Something in the device's queue that is never done; everything given to it afterwards waits behind it.
class Blockade {
public:
    explicit Blockade(DeviceVk &device) : m_device(device) {
        VkSemaphoreTypeCreateInfo type = {};
        type.sType = VK_STRUCTURE_TYPE_SEMAPHORE_TYPE_CREATE_INFO;
        type.semaphoreType = VK_SEMAPHORE_TYPE_TIMELINE;
        VkSemaphoreCreateInfo info = {};
        info.sType = VK_STRUCTURE_TYPE_SEMAPHORE_CREATE_INFO;
        info.pNext = &type;
        vkCreateSemaphore(device.device, &info, nullptr, &m_semaphore);

        VkSemaphoreSubmitInfo wait = {};
        wait.sType = VK_STRUCTURE_TYPE_SEMAPHORE_SUBMIT_INFO;
        wait.semaphore = m_semaphore;
        // With no initial value given, a timeline semaphore starts at 0, so a wait for 1 holds
        // until the destructor signals it.
        wait.value = 1;
        wait.stageMask = VK_PIPELINE_STAGE_2_ALL_COMMANDS_BIT;
        VkSubmitInfo2 submission = {};
        submission.sType = VK_STRUCTURE_TYPE_SUBMIT_INFO_2;
        submission.waitSemaphoreInfoCount = 1;
        submission.pWaitSemaphoreInfos = &wait;
        // Vulkan leaves it to the caller to keep two threads from using one queue at once.
        const std::lock_guard lock(device.submissions.queueMutex());
        vkQueueSubmit2(device.submissions.queue(), 1, &submission, VK_NULL_HANDLE);
    }
    ~Blockade() { // so that the driver's own threads come to an end
        VkSemaphoreSignalInfo signal = {};
        signal.sType = VK_STRUCTURE_TYPE_SEMAPHORE_SIGNAL_INFO;
        signal.semaphore = m_semaphore;
        signal.value = 1;
        vkSignalSemaphore(m_device.device, &signal);
    }

private:
    DeviceVk &m_device;
    VkSemaphore m_semaphore = VK_NULL_HANDLE;
};

} // namespace

TEST(LostDevice, TellsEveryCommandBufferAndEndsWithoutWaiting) {
    std::vector<int> order;
    const auto submit = [&order](Queue &queue) {
        const Ref<CommandBuffer> commands = queue.commandBuffer();
        // The number is taken when the handler is made, so the order 0, 1, 2 comes out only if
        // each handler has run exactly once before the next submit begins.
        commands->addCompletedHandler(
            [&order, number = int(order.size())](CommandBuffer &) { order.push_back(number); });
        commands->commit();
        commands->waitUntilCompleted();
    };

    const Ref<DeviceVk> device = DeviceVk::create();
    ASSERT_TRUE(device);
    device->submissions.setPatience(1);
    const Ref<Queue> queue = device->newQueue();
    submit(*queue);
    EXPECT_FALSE(device->isLost());

    // Declared after the device and so destroyed before it: the destructor still needs the device
    // to signal.
    const Blockade blockade(*device);
    const Ref<Texture> target = device->newTexture({ .width = 4, .height = 4, .usage = USAGE_TARGET });
    const auto begin = std::chrono::steady_clock::now();
    submit(*queue);
    EXPECT_TRUE(device->isLost());
    submit(*queue);
    EXPECT_EQ(order, (std::vector<int>{ 0, 1, 2 }));
    device->stop();
    submit(*queue);
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(30));
}
