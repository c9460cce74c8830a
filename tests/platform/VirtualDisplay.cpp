#include "VirtualDisplay.h"
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sys/wait.h>
#include <unistd.h>

VirtualDisplay::VirtualDisplay(int width, int height) : m_width(width), m_height(height) {
    char folder[] = "/tmp/displayXXXXXX";
    m_folder = mkdtemp(folder);
    const std::string screen = std::to_string(width) + "x" + std::to_string(height) + "x24";
    int number[2];
    if(pipe(number) != 0)
        return;
    const pid_t process = fork();
    if(process == 0) {
        close(number[0]);
        const std::string toNumber = std::to_string(number[1]);
        if(!freopen("/dev/null", "w", stderr))
            _exit(1);
        execlp("Xvfb", "Xvfb", "-displayfd", toNumber.c_str(), "-screen", "0", screen.c_str(), "-fbdir", folder,
               "-nolisten", "tcp", nullptr);
        _exit(1);
    }
    close(number[1]);
    std::string text; // a number and a line end, not always in one piece, once the server is ready
    for(char letter; !text.ends_with('\n') && read(number[0], &letter, 1) == 1;)
        text += letter;
    close(number[0]);
    if(!text.ends_with('\n')) {
        kill(process, SIGTERM);
        waitpid(process, nullptr, 0);
        return;
    }
    m_process = process;
    setenv("DISPLAY", (":" + std::to_string(atoi(text.c_str()))).c_str(), 1);
}

VirtualDisplay::~VirtualDisplay() {
    if(isOpen()) {
        kill(m_process, SIGTERM);
        waitpid(m_process, nullptr, 0);
    }
    std::filesystem::remove_all(m_folder);
}

// The file is an X window dump: a header of big-endian words, the first of which is its length, 256 colours of 12 bytes
// and the pixels as blue, green, red and an unused byte.
std::vector<uint8_t> VirtualDisplay::rgba() const {
    std::ifstream file(m_folder + "/Xvfb_screen0", std::ios::binary);
    const std::vector<char> dump((std::istreambuf_iterator<char>(file)), std::istreambuf_iterator<char>());
    const auto word = [&](size_t i) {
        const uint8_t *bytes = reinterpret_cast<const uint8_t *>(dump.data()) + i * 4;
        return size_t(bytes[0]) << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3];
    };
    const size_t bytesPerLine = word(12), begin = word(0) + word(19) * 12;
    std::vector<uint8_t> pixels;
    for(int y = 0; y < m_height; y++)
        for(int x = 0; x < m_width; x++) {
            const char *pixel = &dump.at(begin + y * bytesPerLine + x * 4);
            pixels.insert(pixels.end(), { uint8_t(pixel[2]), uint8_t(pixel[1]), uint8_t(pixel[0]), 255 });
        }
    return pixels;
}

uint32_t VirtualDisplay::pixel(int x, int y) const {
    const std::vector<uint8_t> pixels = rgba();
    const uint8_t *pixel = &pixels[(size_t(y) * m_width + x) * 4];
    return uint32_t(pixel[0]) << 16 | pixel[1] << 8 | pixel[2];
}
