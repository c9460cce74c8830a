#include "city/StarterBlock.h"

#include "art/Paint.h"

namespace democity {

constexpr float GROUND = 8;

static Texture Plain(const char *name, uint32_t colour, float grain) {
    Canvas canvas(128, 128, Colour(colour));
    canvas.Grain(grain, 8, 5, uint32_t(Random::Hash(name)));
    return { name, canvas.ToImage() };
}

static Texture Facade(const char *name, uint32_t colour) {
    Canvas canvas(128, 128, Colour(colour));
    canvas.Grain(0.08f, 4, 5, colour);
    canvas.Rect(38, 30, 90, 104, Colour(0xF0ECE0));
    canvas.Rect(43, 35, 85, 99, Colour(0x2C3A48));
    canvas.Rect(62, 35, 66, 99, Colour(0xF0ECE0)), canvas.Rect(43, 58, 85, 61, Colour(0xF0ECE0));
    canvas.Rect(34, 104, 94, 109, Colour(0xC8C0B0));
    return { name, canvas.ToImage() };
}

static Mesh House(const std::string &wall, float width, float depth, int storeys) {
    const float height = 3.2f * float(storeys), ridge = height + width * 0.45f, w = width / 2, d = depth / 2;
    const float bays = std::round(width / 3.2f);
    Mesh mesh;
    mesh.Quad(wall, { -w, -d, 0 }, { w, -d, 0 }, { w, -d, height }, { -w, -d, height }, { 0, float(storeys) },
              { bays, 0 });
    mesh.Quad(wall, { w, d, 0 }, { -w, d, 0 }, { -w, d, height }, { w, d, height }, { 0, float(storeys) }, { bays, 0 });
    mesh.Quad(wall, { w, -d, 0 }, { w, d, 0 }, { w, d, height }, { w, -d, height }, { 0, float(storeys) }, { 3, 0 });
    mesh.Quad(wall, { -w, d, 0 }, { -w, -d, 0 }, { -w, -d, height }, { -w, d, height }, { 0, float(storeys) },
              { 3, 0 });
    mesh.Triangle(wall, { -w, -d, height }, { w, -d, height }, { 0, -d, ridge }, { 0, 0 }, { 0.2f, 0 }, { 0.1f, 0.1f });
    mesh.Triangle(wall, { w, d, height }, { -w, d, height }, { 0, d, ridge }, { 0, 0 }, { 0.2f, 0 }, { 0.1f, 0.1f });
    mesh.Quad("roof", { w, -d, height }, { w, d, height }, { 0, d, ridge }, { 0, -d, ridge }, { 0, 3 }, { 5, 0 });
    mesh.Quad("roof", { -w, d, height }, { -w, -d, height }, { 0, -d, ridge }, { 0, d, ridge }, { 0, 3 }, { 5, 0 });
    return mesh;
}

void AddStarterBlock(MapWriter &map) {
    const uint32_t walls[] = { 0xD9A066, 0xC8705A, 0x8FA8A0, 0xE4D3A8, 0x7C90B0, 0xB8B49C };
    std::vector<Texture> textures{ Plain("roof", 0x8C4A3A, 0.2f) };
    for(size_t i = 0; i < 6; i++)
        textures.push_back(Facade(("wall" + std::to_string(i)).c_str(), walls[i]));
    map.AddDictionary("starter", textures);
    map.AddDictionary("ground", { Plain("tarmac", 0x55585C, 0.12f), Plain("grass", 0x6C8450, 0.25f),
                                  Plain("paving", 0xA8A49A, 0.1f), Plain("iron", 0x3A4A44, 0.1f) });

    const auto add = [&](const char *name, const char *dictionary, Mesh mesh, uint8_t surface, float distance) {
        Solid solid;
        if(surface == SURFACE_DEFAULT)
            solid.boxes.push_back({ mesh.Low(), mesh.High(), surface });
        else
            for(const MeshFace &f : mesh.faces)
                solid.Triangle(mesh.vertices[f.a].pos, mesh.vertices[f.b].pos, mesh.vertices[f.c].pos, surface);
        return map.Add({ .name = name,
                         .dictionary = dictionary,
                         .district = "starter",
                         .shapes = { std::move(mesh) },
                         .solid = std::move(solid),
                         .drawDistance = distance });
    };
    const auto slab = [](const char *texture, float x0, float y0, float x1, float y1, float z) {
        Mesh mesh;
        const float tiles = 1 / 8.0f;
        mesh.Quad(texture, { x0, y0, z }, { x1, y0, z }, { x1, y1, z }, { x0, y1, z }, { x0 * tiles, y0 * tiles },
                  { x1 * tiles, y1 * tiles });
        return mesh;
    };
    map.Place(add("str_road_ew", "ground", slab("tarmac", -120, -5, 120, 5, 0), SURFACE_TARMAC, 290), { 0, 0, GROUND });
    map.Place(add("str_road_n", "ground", slab("tarmac", -5, 5, 5, 120, 0), SURFACE_TARMAC, 290), { 0, 0, GROUND });
    map.Place(add("str_road_s", "ground", slab("tarmac", -5, -120, 5, -5, 0), SURFACE_TARMAC, 290), { 0, 0, GROUND });
    map.Place(add("str_lot_ne", "ground", slab("paving", 5, 5, 120, 120, 0.14f), SURFACE_PAVEMENT, 290),
              { 0, 0, GROUND });
    map.Place(add("str_lot_nw", "ground", slab("grass", -120, 5, -5, 120, 0.14f), SURFACE_GRASS, 290),
              { 0, 0, GROUND });
    map.Place(add("str_lot_sw", "ground", slab("paving", -120, -120, -5, -5, 0.14f), SURFACE_PAVEMENT, 290),
              { 0, 0, GROUND });
    map.Place(add("str_lot_se", "ground", slab("paving", 5, -120, 120, -5, 0.14f), SURFACE_PAVEMENT, 290),
              { 0, 0, GROUND });

    for(int i = 0; i < 8; i++) {
        const std::string name = "str_house" + std::to_string(i);
        const float width = 8 + 2 * float(i % 3);
        const int id = add(name.c_str(), "starter", House("wall" + std::to_string(i % 6), width, 11, 2 + i % 3),
                           SURFACE_DEFAULT, 290);
        const bool north = i < 4;
        map.Place(id, { 16 + 14 * float(i % 4), north ? 14.5f : -14.5f, GROUND + 0.14f }, north ? 0 : PI);
    }
    Mesh lamp, bin, bench, tree, crate;
    lamp.Tube("iron", { 0, 0, 0 }, 0.09f, 0.06f, 5.5f, 8, true);
    lamp.Box("iron", { -0.2f, -0.2f, 5.3f }, { 0.2f, 0.2f, 5.8f }, 1);
    bin.Tube("iron", { 0, 0, 0 }, 0.3f, 0.34f, 0.9f, 10, true);
    bench.Box("iron", { -0.9f, -0.25f, 0.35f }, { 0.9f, 0.25f, 0.45f }, 1);
    tree.Tube("iron", { 0, 0, 0 }, 0.2f, 0.12f, 3, 8, false);
    tree.Tube("grass", { 0, 0, 2.4f }, 1.6f, 0.3f, 4, 8, true);
    crate.Box("paving", { -0.6f, -0.6f, 0 }, { 0.6f, 0.6f, 1.2f }, 1.2f);
    const int lampId = add("str_lamp", "ground", lamp, SURFACE_DEFAULT, 150);
    const int binId = add("str_bin", "ground", bin, SURFACE_DEFAULT, 60);
    const int benchId = add("str_bench", "ground", bench, SURFACE_DEFAULT, 60);
    const int treeId = add("str_tree", "ground", tree, SURFACE_DEFAULT, 200);
    const int crateId = add("str_crate", "ground", crate, SURFACE_DEFAULT, 80);
    for(int i = 0; i < 5; i++) {
        const float x = 12 + 20 * float(i);
        map.Place(lampId, { x, 6.2f, GROUND + 0.14f }), map.Place(lampId, { -x, -6.2f, GROUND + 0.14f });
        map.Place(treeId, { -x, 16 + 3 * float(i), GROUND + 0.14f });
        map.Place(crateId, { -x, -20, GROUND + 0.14f });
        map.Place(binId, { x + 3, 6.4f, GROUND + 0.14f }), map.Place(benchId, { -x - 4, 6.6f, GROUND + 0.14f });
    }
}

} // namespace democity
