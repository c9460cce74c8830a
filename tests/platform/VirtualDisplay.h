#pragma once

#include <cstdint>
#include <string>
#include <sys/types.h>
#include <vector>

// An X server that draws into a file: a real display for a real window, on a machine that has none.
class VirtualDisplay {
public:
    VirtualDisplay(int width, int height); // becomes DISPLAY
    ~VirtualDisplay();

    bool isOpen() const { return m_process > 0; } // false where no Xvfb is installed
    uint32_t pixel(int x, int y) const;           // 0xRRGGBB, what a viewer would see now
    std::vector<uint8_t> rgba() const;

private:
    pid_t m_process = -1;
    int m_width, m_height;
    std::string m_folder;
};
