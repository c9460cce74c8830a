#pragma once

#include "TestData.h"

#include <cstdint>
#include <cstring>
#include <fstream>
#include <iterator>
#include <map>
#include <string>
#include <vector>

// The files of the demo city's archive with this ending, by name: DemoArchive(".dff")["taxi.dff"].
inline std::map<std::string, std::vector<uint8_t>> DemoArchive(const std::string &ending) {
    const auto load = [](const char *name) {
        std::ifstream file(TestData(name), std::ios::binary);
        return std::vector<uint8_t>(std::istreambuf_iterator<char>(file), {});
    };
    const std::vector<uint8_t> directory = load("models/qor3.dir"), archive = load("models/qor3.img");
    struct {
        uint32_t offset, size; // in sectors
        char name[24];
    } entry;
    const size_t SECTOR = 2048;
    std::map<std::string, std::vector<uint8_t>> files;
    for(size_t i = 0; i + sizeof(entry) <= directory.size(); i += sizeof(entry)) {
        memcpy(&entry, &directory[i], sizeof(entry));
        const std::string name(entry.name, strnlen(entry.name, sizeof(entry.name)));
        const auto begin = archive.begin() + entry.offset * SECTOR;
        if(name.ends_with(ending))
            files[name].assign(begin, begin + entry.size * SECTOR);
    }
    return files;
}
