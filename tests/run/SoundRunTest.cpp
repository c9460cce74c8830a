#include "run/GameRun.h"

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>
#include <iterator>

// On foot, then at the wheel: what is written to a file is as long as the game, and it tells the two apart.
TEST(SoundRun, DriveIsHeard) {
    GameRun run("wait 1200\n"
                "key F\n"
                "wait 6000\n"
                "shot sits\n"
                "hold W\n"
                "wait 1500\n"
                "release W\n"
                "quit\n");
    const std::string path = (run.Folder() / "heard.wav").string();
    run.SetEnvironment("PELTO_WAV", path);
    ASSERT_EQ(run.Play(), 0) << run.Output();
    const size_t HEADER = 44, SECOND = 44100 * 4; // bytes; two channels of 16 bits
    std::ifstream file(path, std::ios::binary);
    const std::string bytes{ std::istreambuf_iterator<char>(file), {} };
    ASSERT_GT(bytes.size(), HEADER + SECOND);
    const auto getLoudness = [&bytes](float from, float to) {
        double power = 0.0, count = 0.0;
        for(size_t i = HEADER + size_t(from * 44100.0f) * 4; i + 1 < HEADER + size_t(to * 44100.0f) * 4; i += 2) {
            if(i + 1 >= bytes.size())
                break;
            const int16_t value = static_cast<int16_t>(uint8_t(bytes[i]) | uint8_t(bytes[i + 1]) << 8);
            power += std::pow(value / 32768.0, 2.0);
            count++;
        }
        return std::sqrt(power / std::max(count, 1.0));
    };
    const float length = static_cast<float>(bytes.size() - HEADER) / SECOND;
    EXPECT_NEAR(length, 9.0f, 1.0f);
    EXPECT_GT(getLoudness(length - 1.5f, length), 1.5 * getLoudness(0.3f, 1.2f)) << "engine and radio";
}
