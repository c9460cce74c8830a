#pragma once
#include "people/Atlas.h"
#include "people/Body.h"
#include <functional>

namespace democity {

// A level cut through a part of the body: an ellipse with its own reach to the front and to the back.
struct Ring {
    float z;
    float side, front, back;
    float x = 0, y = 0; // middle
    float square = 0;   // 0 round to 1 box
    float fall = 0;     // how much lower its sides lie
    float lean = 0;     // how much lower its front lies
    float uneven = 0;   // share by which its corners lie further in or out
};

using Weigh = std::function<void(SkinVertex &vertex, Vec3 standing)>;

void SetWeights(SkinVertex &vertex, std::initializer_list<std::pair<int, float>> weights);

// Bones from top to bottom; between two of them the skin follows both.
struct Level {
    float z;
    int bone;
};
Weigh Along(std::vector<Level> levels);

// Skin that is laid round the bones in rows of corners; from row to row it makes tubes.
class BodyMesh {
public:
    enum Ends { BOTH_CLOSED, TOP_CLOSED, BOTTOM_CLOSED, OPEN }; // those that nobody sees stay open
    struct Row {
        size_t first;
        int count; // corners; the first stands there once more, where the picture ends
        size_t Corner(int i) const { return first + size_t(i); }
    };

    // Its picture lies the other way round, so that the inner sides of both arms look the same.
    bool isLeftLimb = false;

    // The way round begins at the back and goes by the left, so that the picture is not mirrored.
    static std::vector<Vec3> Corners(const Ring &ring, int count);
    // Takes its colours from its own heights, or all from one.
    Row AddRow(const std::vector<Vec3> &corners, const Patch &patch, const Weigh &weigh, float colourFrom = 0);
    // Skin between two rows, but for the fields that stay open.
    void Cover(Row upper, Row lower, const std::function<bool(int field)> &isOpen = {});
    void Close(Row row, bool isTop);

    // Rings from top to bottom.
    void Tube(const std::vector<Ring> &rings, int corners, const Patch &patch, const Weigh &weigh,
              Ends ends = BOTH_CLOSED);
    // Skin of any shape, each corner with its own spot of the picture.
    struct Point {
        Vec3 standing;
        Vec2 pixel;
    };
    void Skin(const std::vector<Point> &corners, const std::vector<std::array<int, 3>> &faces, const Weigh &weigh);
    // A small solid of flat sides with one spot of colour: peaks of caps.
    void Solid(const std::vector<Vec3> &corners, const std::vector<std::array<int, 3>> &faces, Vec2 spot,
               const Weigh &weigh);

    const SkinVertex &At(size_t vertex) const { return m_body.vertices[vertex]; }
    size_t NumVertices() const { return m_body.vertices.size(); }
    void Lower(size_t vertex, float by) { m_body.vertices[vertex].pos.z -= by; }
    // What stands at one place gives way alike, even when it wears another picture.
    void TakeWeights(size_t vertex, const SkinVertex &from);
    Body Finish(); // soft light over all rows

private:
    Body m_body;

    void Face(size_t a, size_t b, size_t c) { m_body.triangles.push_back({ uint16_t(a), uint16_t(b), uint16_t(c) }); }
};

void AddHead(BodyMesh &body, const Look &look);

} // namespace democity
