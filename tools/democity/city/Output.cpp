#include "city/Output.h"

namespace democity {

constexpr float FAR_DISTANCE = 1600, LIGHTS_DISTANCE = 900;

void WriteTown(const Town &town, MapWriter &map) {
    for(const Piece &piece : town.pieces) {
        if(piece.mesh.IsEmpty())
            continue;
        const Vec3 centre = (piece.mesh.Low() + piece.mesh.High()) * 0.5f;
        MapModel model;
        model.name = "cty" + piece.name;
        model.dictionary = piece.dictionary;
        model.district = Districts()[size_t(piece.district)].name;
        model.shapes = { piece.mesh };
        model.solid = piece.solid;
        model.origin = centre;
        model.flags = piece.flags;
        model.drawDistance = piece.drawDistance;
        map.Place(map.Add(model), centre);

        if(!piece.far.IsEmpty()) {
            MapModel far;
            far.name = "LOD" + piece.name; // found by the letters after the first three
            far.dictionary = "far";
            far.district = model.district;
            far.shapes = { piece.far };
            far.origin = centre;
            far.drawDistance = FAR_DISTANCE;
            map.Place(map.Add(far), centre);
        }
        if(!piece.lights.IsEmpty()) {
            MapModel lights;
            lights.name = "lit" + piece.name + "w"; // has no partner, so it shows at every distance
            lights.dictionary = piece.dictionary;
            lights.district = model.district;
            lights.shapes = { piece.lights };
            lights.origin = centre;
            lights.drawDistance = LIGHTS_DISTANCE;
            const int number = map.NumModels();
            lights.timeOn = 19 + number % 2;
            lights.timeOff = (23 + number * 7 % 5) % 24;
            map.Place(map.Add(lights), centre);
        }
    }
}

} // namespace democity
