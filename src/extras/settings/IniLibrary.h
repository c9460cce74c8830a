#pragma once

#include <cstddef>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

// Text files of settings: [sections] with key=value lines. A file that a player has edited keeps its comments, blank
// lines and order when the game writes it. Letter case matters in sections and keys.
namespace inifile {

namespace INIStringUtil {
extern const char *const WHITESPACE;
std::string trim(const std::string &text);                                             // both ends
std::string replace(std::string text, const std::string &from, const std::string &to); // every `from`, left to right
} // namespace INIStringUtil

// Values by name, in the order in which they came. White space around a name does not count.
template <class T>
class INIMap {
public:
    using Item = std::pair<std::string, T>;

    // The value of a key that is not there is an empty one, made at the end.
    T &operator[](const std::string &key) {
        const std::string name = INIStringUtil::trim(key);
        const auto found = m_places.find(name);
        return found != m_places.end() ? m_items[found->second].second : setEmpty(name);
    }
    T get(const std::string &key) const {
        const T *value = find(key);
        return value ? *value : T();
    }
    const T *find(const std::string &key) const & { // null when it is not there
        const auto found = m_places.find(INIStringUtil::trim(key));
        return found != m_places.end() ? &m_items[found->second].second : nullptr;
    }
    const T *find(const std::string &key) const && = delete; // it would outlive its map
    bool has(const std::string &key) const { return find(key) != nullptr; }
    bool remove(const std::string &key) { // whether it was there
        const auto found = m_places.find(INIStringUtil::trim(key));
        if(found == m_places.end())
            return false;
        const size_t gap = found->second;
        m_places.erase(found);
        m_items.erase(m_items.begin() + gap);
        for(auto &place : m_places)
            if(place.second > gap)
                place.second--;
        return true;
    }
    void clear() {
        m_items.clear();
        m_places.clear();
    }
    size_t size() const { return m_items.size(); }
    typename std::vector<Item>::const_iterator begin() const { return m_items.begin(); }
    typename std::vector<Item>::const_iterator end() const { return m_items.end(); }

private:
    T &setEmpty(const std::string &name) {
        m_places[name] = m_items.size();
        m_items.emplace_back(name, T());
        return m_items.back().second;
    }

    std::vector<Item> m_items;
    std::unordered_map<std::string, size_t> m_places;
};

using INISection = INIMap<std::string>;
using INIStructure = INIMap<INISection>;

class INIFile {
public:
    explicit INIFile(const std::string &name) : m_name(name) {}
    bool read(INIStructure &structure) const; // false, and an empty structure, when the file cannot be read

private:
    std::string m_name;
};

// The parts behind it. The reader can keep the lines of the file as they stand there, for the writer.
class INIReader {
public:
    explicit INIReader(const std::string &name, bool keepLines = false);
    bool operator>>(INIStructure &structure);
    const std::vector<std::string> &getLines() const { return m_keptLines; }

private:
    std::vector<std::string> m_lines;
    std::vector<std::string> m_keptLines;
    bool m_isReadable;
    bool m_keepLines;
};

// Writes a new file. Like the writer it replaces an old one only by a complete new one; false leaves the old one.
class INIGenerator {
public:
    explicit INIGenerator(const std::string &name) : m_name(name) {}
    bool operator<<(const INIStructure &structure) const;
    bool prettyPrint = false; // blanks around '=', empty lines between sections

private:
    std::string m_name;
};

// Changes the values in the file that is there, or makes a new one.
class INIWriter {
public:
    explicit INIWriter(const std::string &name) : m_name(name) {}
    bool operator<<(const INIStructure &structure) const;
    bool prettyPrint = false;

private:
    std::string m_name;
};

} // namespace inifile
