#pragma once

#include "TempFolder.h"
#include "TestData.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string>
#include <vector>

// An archive of a test's own, from made files and from those of the demo city.
class TestArchive {
public:
    static constexpr uint32_t SECTOR = 2048;

    void Add(const std::string &name, const std::string &bytes) {
        char field[24] = {};
        memcpy(field, name.data(), std::min(name.size(), sizeof(field)));
        const uint32_t place[] = { static_cast<uint32_t>(m_files.size() / SECTOR),
                                   static_cast<uint32_t>((bytes.size() + SECTOR - 1) / SECTOR) };
        m_directory.append(reinterpret_cast<const char *>(place), sizeof(place)).append(field, sizeof(field));
        m_files += bytes;
        m_files.resize((m_files.size() + SECTOR - 1) / SECTOR * SECTOR);
    }
    // A file of the demo city, under its own name or another; the ending stays.
    void AddDemo(const std::string &name, const std::string &newName = "") {
        Add(newName.empty() ? name : newName, ReadDemo(name));
    }
    void AddGap(uint32_t numSectors) { m_files.append(numSectors * SECTOR, '\0'); }

    void Write(const TempFolder &folder, const std::string &name = "models/qor3") const {
        folder.Write(name + ".img", m_files);
        folder.Write(name + ".dir", m_directory);
    }

    size_t GetSize() const { return m_files.size(); }

    static std::string ReadDemo(const std::string &name) {
        std::ifstream directory(TestData("models/qor3.dir"), std::ios::binary);
        struct {
            uint32_t offset, size;
            char name[24];
        } entry;
        while(directory.read(reinterpret_cast<char *>(&entry), sizeof(entry)))
            if(name == entry.name) {
                std::string bytes(entry.size * SECTOR, '\0');
                std::ifstream(TestData("models/qor3.img"), std::ios::binary)
                    .seekg(uint64_t(entry.offset) * SECTOR)
                    .read(bytes.data(), bytes.size());
                return bytes;
            }
        ADD_FAILURE() << "the demo city has no " << name;
        return "";
    }

private:
    std::string m_files, m_directory;
};
