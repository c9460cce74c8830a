#pragma once

#include "base/Image.h"
#include "formats/Bytes.h"

#include <array>
#include <map>
#include <string>
#include <vector>

// Reads back what the writers wrote, for the checker and for pictures. Nothing here is shared with the writers, so a
// mistake cannot cancel itself out; and everything that does not add up is an error with a place.
namespace democity {

class ByteReader {
public:
    ByteReader(const Bytes &data, std::string where) : m_data(data), m_end(data.size()), m_where(std::move(where)) {}

    uint32_t U8() { return Take(1); }
    uint32_t U16() { return Take(2); }
    uint32_t U32() { return Take(4); }
    int32_t I32() { return int32_t(Take(4)); }
    float F32();
    Vec3 Point() {
        const float x = F32(), y = F32(), z = F32();
        return { x, y, z };
    }
    std::string Field(size_t size);
    void Skip(size_t size) { Need(size), m_at += size; }
    size_t Left() const { return m_end - m_at; }
    const uint8_t *Here() const { return m_data.data() + m_at; }

    // The payload of the next chunk, which must have this type, and everything after it.
    ByteReader Chunk(uint32_t type);
    ByteReader Part(size_t size) const; // the next bytes, which stay unread here
    uint32_t PeekType();
    [[noreturn]] void Error(const char *text) const;

private:
    uint32_t Take(size_t size);
    void Need(size_t size) const;

    const Bytes &m_data;
    size_t m_at = 0, m_end;
    std::string m_where;
};

struct ReadMaterial {
    std::string texture;
    Rgba colour;
};

struct ReadMesh {
    int material = 0;
    std::vector<uint32_t> indices;
};

// Which bones a vertex follows, and from the model into the space of each bone.
struct ReadSkin {
    std::vector<std::array<uint8_t, 4>> bones;
    std::vector<std::array<float, 4>> weights;
    std::vector<Matrix> toBone;
};

struct ReadAtomic {
    std::string frame;
    int frameNumber = 0;
    Matrix place; // in the model
    std::vector<Vec3> positions;
    std::vector<Vec2> uvs;
    std::vector<Rgba> colours;
    std::vector<ReadMaterial> materials;
    std::vector<ReadMesh> meshes;
    size_t numTriangles = 0;
    ReadSkin skin; // of people only
};

struct ReadModel {
    std::vector<std::string> frames;
    std::vector<int> parents;
    std::vector<Matrix> locals; // each frame in its parent
    std::vector<int> bones;     // frames, as the skin counts them
    std::vector<ReadAtomic> atomics;

    // Every frame in the model, once the frames stand in their parents like this.
    std::vector<Matrix> Places(const std::vector<Matrix> &moved) const;
};

struct ReadTexture {
    std::string name;
    bool alpha = false;
    std::vector<Image> levels;
};

struct ReadCollision {
    std::string model;
    Vec3 low, high;
    struct Sphere {
        float radius;
        Vec3 centre;
    };
    std::vector<Sphere> spheres;
    std::vector<std::pair<Vec3, Vec3>> boxes; // low and high
    std::vector<Vec3> vertices;
    struct Face {
        int a, b, c, surface;
    };
    std::vector<Face> faces;
};

ReadModel ReadModelFile(const Bytes &data, const std::string &where);
std::vector<ReadTexture> ReadTextureFile(const Bytes &data, const std::string &where);
std::vector<ReadCollision> ReadCollisionFile(const Bytes &data, const std::string &where);

struct ReadDefinition {
    int id = 0;
    std::string section, name, dictionary;
    std::vector<float> distances;
    int flags = 0, timeOn = -1, timeOff = -1;
    std::vector<std::string> words; // the whole line
};

struct ReadPlacement {
    int id = 0;
    std::string name;
    Matrix place;
};

// A written data folder: loose files, the archive, and what the level lists name.
class ReadFolder {
public:
    explicit ReadFolder(const std::string &folder);
    explicit ReadFolder(const std::map<std::string, Bytes> &written); // that is still in memory

    // Finds a loose file whatever its letter case and slashes; null when missing.
    const Bytes *Find(const std::string &path) const;
    const Bytes &Get(const std::string &path) const;
    std::vector<std::string> Lines(const std::string &path) const;              // of a text
    std::vector<std::vector<std::string>> Table(const std::string &path) const; // its words, without comments

    std::map<std::string, Bytes> files;   // lower case, '/' between folders
    std::map<std::string, Bytes> archive; // lower case
    std::map<int, ReadDefinition> definitions;
    std::vector<ReadPlacement> placements;
    std::vector<std::pair<std::string, std::vector<std::string>>> mapLines; // other sections of the placements
    std::vector<std::string> levelFiles;                                    // "keyword path"

private:
    void Add(const std::string &path, const Bytes &data);
    void ReadArchive();
    void ReadLevel(const std::string &path);
    void ReadSections(const std::string &path, bool placementFile);
};

std::vector<std::string> SplitWords(std::string line);
std::string Lower(std::string text);

// A point of the network of paths as it is written: in groups of PATH_GROUP, unused ones included.
struct ReadPathPoint {
    enum { NONE, OUTER, INNER };

    int type; // 0: for people, 1: cars, 2: boats
    int kind, next;
    bool isCrossing;
    Vec3 pos;
    float width;
    int lanes;
};
constexpr size_t PATH_GROUP = 12;
std::vector<ReadPathPoint> ReadPaths(const ReadFolder &folder);

} // namespace democity
