#pragma once
#include "check/Riders.h"
#include "view/Raster.h"
#include <memory>

namespace democity {

// A few things on an empty floor, seen from far away: for pictures that show whether they fit each other.
class Stage {
public:
    explicit Stage(const ReadFolder &folder);
    ~Stage();

    void Clear();
    // Vertices in the space of the stage, as the shape counts them.
    void Add(const ReadAtomic &shape, const std::vector<Vec3> &vertices, const std::string &dictionary);
    void AddPart(const Riders::Part &part, const std::string &dictionary);
    void AddPerson(const Riders &riders, int id, const std::vector<Playing> &motions, const Matrix &place);
    void AddFloor(Vec3 middle, float size);
    void AddMark(Vec3 middle, float radius, Rgba colour);

    // From `heading` degrees (0 from behind, 90 from the left) and `pitch` above; the picture is `wide` metres wide.
    Image Draw(Vec3 middle, float heading, float pitch, float wide, int width, int height) const;

private:
    struct Data;
    std::unique_ptr<Data> m_data;
};

// Each blow in the moment in which it lands, from the side and from above. Prints how far it reaches.
void DrawBlowSheet(const ReadFolder &folder, const std::string &path);

// Everything with wheels, hulls or rotors: people inside, a door open, somebody at the door. Prints what was measured.
void DrawVehicleSheet(const ReadFolder &folder, const std::string &path, const std::vector<std::string> &names);

} // namespace democity
