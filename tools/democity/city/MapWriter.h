#pragma once

#include "art/Mesh.h"
#include "city/Furniture.h"
#include "city/LampLight.h"
#include "formats/DataFolder.h"

#include <map>
#include <set>

namespace democity {

// A model of the map and how it is shown.
struct MapModel {
    std::string name{}; // 4 to 19 letters. A far version has the same name from the fourth letter on
    std::string dictionary{};
    std::string district{};     // whose streamed collision file holds it; empty: always loaded
    std::vector<Mesh> shapes{}; // whole and, if it can break, damaged
    Mesh coarser{};             // takes the place of the first from `coarserFrom` on; or none
    float coarserFrom = 0;
    Solid solid{};
    Vec3 origin{};            // shapes and solid are given in the coordinates that have this point as their centre
    float drawDistance = 290; // at most 300; more makes a far version
    int flags = 0;
    int timeOn = -1, timeOff = -1;        // hours; -1: always there
    const LampLight *lampLight = nullptr; // lies on it at night; its texture is in the model's dictionary
};

enum ModelFlag {
    MODEL_WET_LOOK = 1,  // roads: shine in the rain, and are drawn after houses
    MODEL_DRAW_LAST = 4, // has see-through parts
    MODEL_NO_DEPTH_WRITE = 64,
    MODEL_WINDOW = 512 // breaks like glass
};

// Gives models their numbers, writes their files and their lines in the definition and placement files.
class MapWriter {
public:
    MapWriter(DataFolder &data, int firstId) : m_data(data), m_nextId(firstId) {}

    int Add(const MapModel &model); // returns the model's number
    void AddEffects(int id, const std::vector<ModelEffect> &effects);
    void Place(int id, Vec3 pos, float heading = 0, int area = 0); // of an interior: its number
    void AddDictionary(const std::string &name, Bytes file);
    // Models with such a texture are drawn after the others.
    void AddSeeThrough(const std::string &texture) { m_seeThrough.insert(texture); }
    // Writes the collision files; after the last model.
    void Finish();

    int NumModels() const { return int(m_names.size()); }

private:
    DataFolder &m_data;
    int m_nextId;
    std::map<int, std::string> m_names;
    std::map<std::string, Bytes> m_collision; // by district
    std::set<std::string> m_seeThrough;
};

} // namespace democity
