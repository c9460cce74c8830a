#include "city/Output.h"

#include "city/Light.h"
#include "formats/Problem.h"

#include <cstdio>

namespace democity {

constexpr float FAR_DISTANCE = 1600, LIGHTS_DISTANCE = 900;

// Things that can be knocked over have a line in OBJECT.DAT; the others are part of the scenery.
static std::map<std::string, int> WriteFurniture(MapWriter &map, DataFolder &data) {
    std::map<std::string, int> ids;
    std::string objects =
        "; model, mass, turn mass, air resistance, elasticity, under water, uproot, damage, effect, response, camera\n";
    for(FurnitureModel &thing : MakeFurniture()) {
        MapModel model;
        model.name = thing.name;
        model.dictionary = thing.dictionary;
        model.shapes = std::move(thing.shapes);
        for(Mesh &shape : model.shapes)
            BakeLightAlone(shape);
        model.solid = std::move(thing.solid);
        model.drawDistance = thing.drawDistance;
        const int id = ids[thing.name] = map.Add(model);
        map.AddEffects(id, thing.effects);
        const Physics &p = thing.physics;
        if(p.mass > 0) {
            char line[160];
            std::snprintf(line, sizeof line, "%s %.0f %.1f 0.99 0.1 50 %.0f %.1f %d 0 %d\n", thing.name.c_str(),
                          double(p.mass), double(p.turnMass), double(p.uproot), double(p.damage), p.damageEffect,
                          int(p.cameraAvoids));
            objects += line;
        }
    }
    data.AddText("DATA/OBJECT.DAT", objects + "*\n");
    return ids;
}

void WriteTown(const Town &town, MapWriter &map, DataFolder &data) {
    const std::map<std::string, int> ids = WriteFurniture(map, data);
    for(const Furniture &thing : town.furniture) {
        const auto found = ids.find(thing.model);
        Require(found != ids.end(), "there is no furniture %s", thing.model.c_str());
        map.Place(found->second, thing.pos, thing.heading);
    }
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
