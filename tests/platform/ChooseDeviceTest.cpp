/*
 * Checks which of several made-up Vulkan devices chooseDevice picks and what it says about those
 * it passed over. A helper fills in the candidates, so no driver is asked. A table then pairs
 * lists of them with the expected name and message.
 */
#include "gpu/vulkan/ChooseDevice.h"
#include <cstring>
#include <gtest/gtest.h>

using namespace gpu;

static DeviceCandidate device(const char *name, VkPhysicalDeviceType type, uint32_t minorVersion, bool shows) {
    DeviceCandidate candidate;
    strcpy(candidate.properties.deviceName, name);
    candidate.properties.deviceType = type;
    candidate.properties.apiVersion = VK_MAKE_API_VERSION(0, 1, minorVersion, 0);
    candidate.hasPushDescriptors = true;
    // Only the last family can have both flags, so a device that is chosen must come with family
    // 2. If shows is false, no family has both.
    candidate.queues = { { false, true }, { true, false }, { true, shows } };
    return candidate;
}

TEST(ChooseDevice, TakesTheBestThatCanShowPicturesAndSaysWhyNotABetterOne) {
    const DeviceCandidate card = device("Card", VK_PHYSICAL_DEVICE_TYPE_DISCRETE_GPU, 3, true);
    const DeviceCandidate farCard = device("Far card", VK_PHYSICAL_DEVICE_TYPE_DISCRETE_GPU, 3, false);
    const DeviceCandidate oldCard = device("Old card", VK_PHYSICAL_DEVICE_TYPE_DISCRETE_GPU, 1, true);
    const DeviceCandidate chip = device("Chip", VK_PHYSICAL_DEVICE_TYPE_INTEGRATED_GPU, 3, true);
    const DeviceCandidate processor = device("Processor", VK_PHYSICAL_DEVICE_TYPE_CPU, 3, true);
    // A device is mentioned only if it would have ranked above the chosen one: the old card is
    // named when the processor wins, but not when the newer card does. The reasons follow the
    // order of the list.
    const struct {
        std::vector<DeviceCandidate> devices;
        const char *chosen, *passedOver;
    } cases[] = {
        { { processor, card, chip }, "Card", "" },
        { { farCard, chip, processor }, "Chip", "Far card can't show pictures on this screen" },
        { { processor, oldCard }, "Processor", "Old card has only Vulkan 1.1" },
        { { oldCard, card }, "Card", "" },
        { { oldCard, farCard }, "", "Old card has only Vulkan 1.1; Far card can't show pictures on this screen" },
        { {}, "", "" },
    };
    for(const auto &one : cases) {
        const DeviceChoice choice = chooseDevice(one.devices);
        EXPECT_STREQ(choice.device ? choice.device->properties.deviceName : "", one.chosen);
        EXPECT_EQ(choice.passedOver, one.passedOver);
        EXPECT_TRUE(!choice.device || choice.family == 2);
    }
}
