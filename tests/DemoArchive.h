#pragma once

#include "TestData.h"

#include <cstdint>
#include <cstring>
#include <fstream>
#include <map>
#include <string>
#include <vector>

// The files of the demo city's archive with this ending, by name: DemoArchive(".dff")["taxi.dff"].
inline std::map<std::string, std::vector<uint8_t>> DemoArchive(const std::string &ending) {
    struct {
        uint32_t offset, size; // in sectors
        char name[24];
    } entry;
    const size_t SECTOR = 2048;
    std::map<std::string, std::vector<uint8_t>> files;
    std::ifstream directory(TestData("models/qor3.dir"), std::ios::binary);
    std::ifstream archive(TestData("models/qor3.img"), std::ios::binary);
    while(directory.read(reinterpret_cast<char *>(&entry), sizeof(entry))) {
        const std::string name(entry.name, strnlen(entry.name, sizeof(entry.name)));
        if(!name.ends_with(ending))
            continue;
        std::vector<uint8_t> &file = files[name];
        file.resize(entry.size * SECTOR);
        archive.seekg(entry.offset * SECTOR);
        archive.read(reinterpret_cast<char *>(file.data()), file.size());
    }
    return files;
}
