#include "city/Output.h"

namespace democity {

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
    }
}

} // namespace democity
