#include "city/Filling.h"

#include "formats/Collision.h"
#include "formats/Model.h"

#include <sstream>

namespace democity {

constexpr int MAX_SIMPLE = 3885 - 8; // the program makes eight itself
constexpr int MAX_TIMED = 385;
constexpr int MAX_PLACED = 7000;
constexpr int FIRST_ID = 2500; // behind those of the city

// How many lines of a section the files have.
static int CountLines(DataFolder &data, const std::string &section, std::initializer_list<const char *> paths) {
    int count = 0;
    for(const char *path : paths) {
        std::istringstream text(data.Sections(path).Text());
        bool isInside = false;
        for(std::string line; std::getline(text, line);) {
            if(line.starts_with("end"))
                isInside = false;
            count += isInside;
            isInside = isInside || line.starts_with(section);
        }
    }
    return count;
}

static ModelGeometry MakeFloat() {
    ModelGeometry g;
    g.positions = { { -1, -1, 0 }, { 1, -1, 0 }, { 0, 1, 0 }, { 0, 0, 2 } };
    g.triangles = { { { 0, 1, 3 } }, { { 1, 2, 3 } }, { { 2, 0, 3 } } };
    g.materials.emplace_back().colour = { 200, 60, 40, 255 };
    return g;
}

void FillMap(DataFolder &data) {
    const auto definitions = { "DATA/MAPS/CITY.IDE", "DATA/VEHICLES.IDE", "DATA/WEAPONS.IDE" };
    const int numSimple = MAX_SIMPLE - CountLines(data, "objs", definitions);
    const int numTimed = MAX_TIMED - CountLines(data, "tobj", definitions);
    const int numPlaced = MAX_PLACED - CountLines(data, "inst", { "DATA/MAPS/CITY.IPL" });

    SectionFile &models = data.Sections("DATA/MAPS/FULL.IDE"), &places = data.Sections("DATA/MAPS/FULL.IPL");
    Bytes collision;
    const auto nameOf = [](int i) { return "float" + std::to_string(i); };
    for(int i = 0; i < numSimple + numTimed; i++) {
        const std::string name = nameOf(i);
        if(i < numSimple)
            models.Add("objs", "%d, %s, props, 1, 150, 0", FIRST_ID + i, name.c_str());
        else
            models.Add("tobj", "%d, %s, props, 1, 150, 0, 20, 6", FIRST_ID + i, name.c_str());
        Model model;
        model.Add(name, MakeFloat());
        data.AddToArchive(name + ".dff", WriteModel(model));
        Collision hull;
        hull.boxes.push_back({ { -1, -1, 0 }, { 1, 1, 2 } });
        const Bytes record = WriteCollision(name, hull);
        collision.insert(collision.end(), record.begin(), record.end());
    }
    // Rows across the whole map, but for the land in its middle.
    int x = -2300, y = -1900;
    for(int i = 0; i < numPlaced; i++) {
        const int model = i % (numSimple + numTimed);
        places.Add("inst", "%d, %s, 0, %d, %d, 5, 1, 1, 1, 0, 0, 0, 1", FIRST_ID + model, nameOf(model).c_str(), x, y);
        x += 40;
        if(y > -600 && y < 600 && x > -900 && x < 900)
            x = 900;
        if(x > 1500)
            x = -2300, y += 40;
    }
    data.AddFile("models/coll/full.col", std::move(collision));
    data.UseInLevel(DataFolder::LEVEL_MAP, "IDE", "DATA/MAPS/FULL.IDE");
    data.UseInLevel(DataFolder::LEVEL_MAP, "COLFILE", "models/coll/full.col");
    data.UseInLevel(DataFolder::LEVEL_MAP, "IPL", "DATA/MAPS/FULL.IPL");
}

} // namespace democity
