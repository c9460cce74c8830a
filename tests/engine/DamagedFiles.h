#pragma once

#include "EngineFixture.h"

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <utility>

// Files with which the fuzzer (tests/fuzz) once broke something, by name.
inline std::vector<std::pair<std::string, Bytes>> damagedFiles() {
    const std::filesystem::path program = std::filesystem::canonical("/proc/self/exe"); // build/<preset>/bin
    const std::filesystem::path folder = program / "../../../../tests/engine/damaged";
    std::vector<std::pair<std::string, Bytes>> files;
    for(const auto &entry : std::filesystem::directory_iterator(folder.lexically_normal())) {
        std::ifstream file(entry.path(), std::ios::binary);
        files.push_back({ entry.path().filename(), Bytes(std::istreambuf_iterator<char>(file), {}) });
    }
    EXPECT_FALSE(files.empty());
    return files;
}
