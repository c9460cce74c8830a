#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

// An empty folder that is the working directory for the length of a test, then gone.
class TempFolder {
public:
    TempFolder() : m_before(std::filesystem::current_path()) {
        std::string name = std::filesystem::temp_directory_path() / "pelto-test-XXXXXX";
        m_path = std::filesystem::canonical(mkdtemp(name.data()));
        std::filesystem::current_path(m_path);
    }
    ~TempFolder() {
        std::filesystem::current_path(m_before);
        std::filesystem::remove_all(m_path);
    }
    TempFolder(const TempFolder &) = delete;
    TempFolder &operator=(const TempFolder &) = delete;

    const std::filesystem::path &Path() const { return m_path; }

    // Makes the folders on the way too.
    void Write(const std::string &name, const std::string &content) const {
        std::filesystem::create_directories((m_path / name).parent_path());
        std::ofstream(m_path / name, std::ios::binary) << content;
    }
    std::string Read(const std::string &name) const {
        std::ifstream file(m_path / name, std::ios::binary);
        return { std::istreambuf_iterator<char>(file), {} };
    }

private:
    std::filesystem::path m_before;
    std::filesystem::path m_path;
};
