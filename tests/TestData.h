#pragma once

#include <filesystem>
#include <string>

// The demo city that the build made for this test program: TestData("models/qor3.img").
inline std::string TestData(const std::string &name = "") {
    // build/<preset>/bin/game_tests -> build/<preset>/democity
    static const std::filesystem::path preset =
        std::filesystem::canonical("/proc/self/exe").parent_path().parent_path();
    return preset / "democity" / name;
}
