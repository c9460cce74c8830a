#include "check/Checker.h"
#include "check/Blows.h"
#include "check/Mistakes.h"
#include "check/Movers.h"
#include "check/Riders.h"
#include "check/Texts.h"
#include "check/Transitions.h"
#include "check/Ways.h"

#include <algorithm>
#include <cstdio>
#include <set>

namespace democity {

class Checker {
public:
    explicit Checker(const ReadFolder &folder) : m_folder(folder) {}

    int Run() {
        ReadDictionaries();
        ReadCollisions();
        ReadResidentModels();
        CheckDefinitions();
        CheckPlacements();
        CheckFarVersions();
        CheckEffects();
        CheckPaths();
        CheckWays(m_folder, m_collisions);
        CheckZones();
        CheckTables();
        CheckMovers(m_folder);
        CheckTexts(m_folder);
        const Riders riders(m_folder);
        CheckRiders(m_folder, riders);
        CheckBlows(m_folder, riders);
        CheckTransitions(riders);
        std::printf("%zu definitions, %zu placements, %zu dictionaries with %zu textures, %zu collision files with %zu "
                    "records, "
                    "%zu triangles\n",
                    m_folder.definitions.size(), m_folder.placements.size(), m_dictionaries.size(), m_numTextures,
                    m_collisionFiles, m_collisions.size(), m_numTriangles);
        return NumMistakes();
    }

private:
    static std::string Extension(const std::string &name) { return name.substr(name.find_last_of('.') + 1); }
    static std::string Stem(const std::string &name) {
        const size_t slash = name.find_last_of('/');
        const std::string file = slash == std::string::npos ? name : name.substr(slash + 1);
        return file.substr(0, file.find_last_of('.'));
    }

    void ReadDictionaries() {
        const auto read = [this](const std::string &name, const Bytes &data) {
            std::set<std::string> &textures = m_dictionaries[Stem(name)];
            for(const ReadTexture &texture : ReadTextureFile(data, name)) {
                if(!textures.insert(Lower(texture.name)).second)
                    Wrong("%s holds %s twice", name.c_str(), texture.name.c_str());
                m_numTextures++;
            }
        };
        for(const auto &[name, data] : m_folder.archive)
            if(Extension(name) == "txd")
                read(name, data);
        for(const auto &[name, data] : m_folder.files)
            if(Extension(name) == "txd")
                read(name, data);
        if(m_dictionaries.size() > 1385)
            Wrong("%zu dictionaries: the game holds 1385", m_dictionaries.size());
    }

    void ReadCollisions() {
        int streamed = 0;
        const auto read = [this](const std::string &name, const Bytes &data) {
            for(const ReadCollision &record : ReadCollisionFile(data, name)) {
                if(!m_collisions.emplace(Lower(record.model), record).second)
                    Wrong("%s: the second collision of %s", name.c_str(), record.model.c_str());
                if(!m_names.contains(Lower(record.model)))
                    Wrong("%s: there is no model %s", name.c_str(), record.model.c_str());
            }
            m_collisionFiles++;
        };
        for(const auto &[id, definition] : m_folder.definitions)
            m_names.emplace(Lower(definition.name), id);
        for(const auto &[name, data] : m_folder.archive)
            if(Extension(name) == "col")
                read(name, data), streamed++;
        for(const std::string &line : m_folder.levelFiles)
            if(line.starts_with("COLFILE "))
                read(line.substr(8), m_folder.Get(line.substr(8)));
        if(streamed < 10 || streamed > 30)
            Wrong("%d streamed collision files: a city has 10, and the game holds 30", streamed);
    }

    // A model file of a level list holds several models, each named by its frame; "_l" and a digit tell the shape.
    void ReadResidentModels() {
        for(const std::string &line : m_folder.levelFiles)
            if(line.starts_with("MODELFILE "))
                for(const ReadAtomic &atomic : ReadModelFile(m_folder.Get(line.substr(10)), line.substr(10)).atomics) {
                    std::string name = Lower(atomic.frame);
                    if(const size_t end = name.rfind("_l"); end != std::string::npos && end + 3 == name.size())
                        name.resize(end);
                    if(!m_names.contains(name))
                        Wrong("%s: there is no model %s", line.c_str(), name.c_str());
                    m_resident.insert(name);
                }
    }

    void CheckDefinitions() {
        std::set<std::string> names;
        for(const auto &[id, d] : m_folder.definitions) {
            const char *name = d.name.c_str();
            if(d.name.size() < 4 || d.name.size() > 19)
                Wrong("%s: a model name has 4 to 19 letters", name);
            if(!names.insert(Lower(d.name)).second)
                Wrong("%s is defined twice", name);
            if(id < 0 || id > 6499)
                Wrong("%s: there is no model number %d", name, id);
            if(!m_dictionaries.contains(Lower(d.dictionary)))
                Wrong("%s: there is no dictionary %s", name, d.dictionary.c_str());
            const auto file = m_folder.archive.find(Lower(d.name) + ".dff");
            if(file == m_folder.archive.end()) {
                if(!d.distances.empty() && !m_resident.contains(Lower(d.name)))
                    Wrong("%s has no model file", name);
                continue;
            }
            const ReadModel model = ReadModelFile(file->second, file->first);
            if(!d.distances.empty())
                CheckShapes(d, model);
            for(const ReadAtomic &atomic : model.atomics) {
                m_numTriangles += atomic.numTriangles;
                for(const ReadMaterial &material : atomic.materials)
                    if(!material.texture.empty() && !HasTexture(d.dictionary, material.texture))
                        Wrong("%s: there is no texture %s in %s", name, material.texture.c_str(), d.dictionary.c_str());
            }
        }
    }

    bool HasTexture(const std::string &dictionary, const std::string &texture) const {
        for(const std::string &place : { Lower(dictionary), std::string("generic") })
            if(const auto found = m_dictionaries.find(place);
               found != m_dictionaries.end() && found->second.contains(Lower(texture)))
                return true;
        return false;
    }

    void CheckShapes(const ReadDefinition &d, const ReadModel &model) {
        if(Lower(d.name).find("shad") != std::string::npos)
            Wrong("%s would count as a shadow", d.name.c_str());
        if(model.atomics.size() != d.distances.size())
            Wrong("%s has %zu shapes and %zu distances", d.name.c_str(), model.atomics.size(), d.distances.size());
        for(const ReadAtomic &atomic : model.atomics)
            if(atomic.materials.size() > 3)
                Wrong("%s has %zu materials", d.name.c_str(), atomic.materials.size());
        if(!m_collisions.contains(Lower(d.name)))
            Wrong("%s has no collision", d.name.c_str());
    }

    void CheckPlacements() {
        std::set<std::string> placed; // dictionaries
        for(const ReadPlacement &p : m_folder.placements) {
            const auto found = m_folder.definitions.find(p.id);
            if(found == m_folder.definitions.end() || found->second.name != p.name) {
                Wrong("placement of %s: model %d is another one, or none", p.name.c_str(), p.id);
                continue;
            }
            placed.insert(Lower(found->second.dictionary));
            if(const auto record = m_collisions.find(Lower(p.name)); record != m_collisions.end())
                for(Vec3 corner : { record->second.low, record->second.high }) {
                    const Vec3 at = p.place.Point(corner);
                    if(at.x < -2400 || at.x > 1600 || at.y < -2000 || at.y > 2000)
                        Wrong("%s leaves the map", p.name.c_str());
                }
        }
        if(placed.size() < 40)
            Wrong("%zu dictionaries on the map are too few to show that they come and go", placed.size());
        if(m_folder.placements.size() > 9000)
            Wrong("%zu placements: the game holds 7000 buildings and 2340 dummies", m_folder.placements.size());
    }

    // A far version and its model find each other by the letters behind the third. Nobody else may have the same ones.
    void CheckFarVersions() {
        std::map<std::string, std::vector<const ReadDefinition *>> ends;
        for(const auto &[id, d] : m_folder.definitions)
            if(!d.distances.empty())
                ends[d.name.substr(3)].push_back(&d);
        for(const auto &[end, group] : ends) {
            const auto isFar = [](const ReadDefinition *d) { return d->distances[0] > 300; };
            const size_t far = size_t(std::count_if(group.begin(), group.end(), isFar));
            if(far > 0 && group.size() > 2)
                Wrong("%zu models end in %s", group.size(), end.c_str());
        }
    }

    void CheckEffects() {
        int last = -1, count = 0;
        std::set<int> seen;
        for(const auto &[section, words] : m_folder.mapLines) {
            if(section != "2dfx")
                continue;
            const int id = std::atoi(words[0].c_str());
            if(!m_folder.definitions.contains(id))
                Wrong("an effect belongs to model %d, which is not defined", id);
            if(id != last && !seen.insert(id).second)
                Wrong("the effects of model %d do not follow each other", id);
            last = id, count++;
            for(const std::string &word : words)
                if(word.front() == '"' && !HasTexture("particle", word.substr(1, word.size() - 2)))
                    Wrong("an effect of model %d: there is no texture %s", id, word.c_str());
        }
        if(count > 1210)
            Wrong("%d effects: the game holds 1210", count);
    }

    // Each outer point must meet exactly one other.
    void CheckPaths() {
        struct Outer {
            Vec3 pos;
            int partners = 0;
        };
        std::map<int, std::vector<Outer>> outers;
        std::map<int, int> groups, nodes;
        const std::vector<ReadPathPoint> points = ReadPaths(m_folder);
        for(size_t i = 0; i < points.size(); i++) {
            const ReadPathPoint &point = points[i];
            groups[point.type] += i % PATH_GROUP == 0;
            nodes[point.type] += point.kind == ReadPathPoint::INNER;
            if(point.kind == ReadPathPoint::OUTER)
                outers[point.type].push_back({ point.pos });
        }
        for(auto &[kind, list] : outers)
            for(size_t i = 0; i < list.size(); i++) {
                for(size_t k = 0; k < list.size(); k++)
                    if(k != i && std::abs(list[i].pos.x - list[k].pos.x) < 1 &&
                       std::abs(list[i].pos.y - list[k].pos.y) < 1)
                        list[i].partners++;
                if(list[i].partners != 1)
                    Wrong("a path of type %d has %d partners at %.1f, %.1f", kind, list[i].partners,
                          double(list[i].pos.x), double(list[i].pos.y));
            }
        if(groups[0] > 1214 || groups[1] + groups[2] > 1024 || nodes[0] + nodes[1] + nodes[2] > 9650)
            Wrong("%d, %d and %d path groups are more than the game holds", groups[0], groups[1], groups[2]);
        std::printf("paths: %d groups for people, %d for cars, %d for boats, %d nodes\n", groups[0], groups[1],
                    groups[2], nodes[0] + nodes[1] + nodes[2]);
    }

    void CheckZones() {
        std::map<int, int> count;
        for(const auto &[section, words] : m_folder.mapLines)
            if(section == "zone") {
                if(words.size() != 9 || words[0].size() > 7)
                    Wrong("zone %s has the wrong form", words[0].c_str());
                count[std::atoi(words.at(1).c_str())]++;
            }
        if(count[0] + count[1] > 19 || count[2] > 168 || count[3] > 38)
            Wrong("there are more zones than the game holds");
    }

    void CheckTables() {
        int rows = 0;
        for(const std::string &line : m_folder.Lines("data/timecyc.dat"))
            if(!line.empty() && line[0] != '/' && line[0] != ' ') {
                rows++;
                if(SplitWords(line).size() != 52)
                    Wrong("TIMECYC.DAT: row %d has %zu numbers", rows, SplitWords(line).size());
            }
        if(rows != 168)
            Wrong("TIMECYC.DAT has %d rows", rows);
        const std::vector<std::string> water = m_folder.Lines("data/water.dat");
        if(std::count_if(water.begin(), water.end(), [](const std::string &l) { return l[0] != ';' && l[0] != '*'; }) >
           48)
            Wrong("WATER.DAT has more than 48 levels");
        for(const std::vector<std::string> &words : m_folder.Table("data/object.dat")) {
            if(words[0][0] == '*') // the end
                continue;
            if(words.size() < 11)
                Wrong("OBJECT.DAT: %s has %zu values", words[0].c_str(), words.size());
            if(!m_names.contains(Lower(words[0])))
                Wrong("OBJECT.DAT: there is no model %s", words[0].c_str());
        }
        for(int tile = 0; tile < 64; tile++) {
            const std::string name = (tile < 10 ? "radar0" : "radar") + std::to_string(tile);
            if(!m_dictionaries.contains(name))
                Wrong("the map's piece %s is missing", name.c_str());
        }
        for(const char *path :
            { "data/surface.dat", "models/hud.txd", "models/particle.txd", "models/generic.txd", "models/loadsc0.txd" })
            m_folder.Get(path);
    }

    const ReadFolder &m_folder;
    std::map<std::string, std::set<std::string>> m_dictionaries; // by name: its textures
    std::map<std::string, ReadCollision> m_collisions;
    std::map<std::string, int> m_names;
    std::set<std::string> m_resident; // models that a level list loads for good
    size_t m_numTextures = 0, m_collisionFiles = 0, m_numTriangles = 0;
};

int CheckFolder(const ReadFolder &folder) { return Checker(folder).Run(); }

} // namespace democity
