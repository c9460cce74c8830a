#include "city/Catalogue.h"

namespace democity {

void Catalogue::AddHarbourThings() {
    Shape bollard;
    bollard.Turned(PROP_BLACK_IRON, {},
                   { { 0.3f, 0 }, { 0.2f, 0.1f }, { 0.18f, 0.45f }, { 0.3f, 0.55f }, { 0.24f, 0.68f }, { 0, 0.72f } },
                   10);
    Add("quaybollard", 90, bollard, Post(0, 0, 0.25f, 0.7f));

    Shape crates;
    crates.Box(PROP_CRATE, { -1.1f, -0.6f, 0 }, { 0.1f, 0.6f, 1.1f });
    crates.Box(PROP_CRATE, { 0.2f, -0.5f, 0 }, { 1.2f, 0.5f, 0.9f });
    crates.Box(PROP_CRATE, { -0.7f, -0.4f, 1.1f }, { 0.2f, 0.5f, 1.9f });
    Add("cratestack1", 120, crates, BoxSolid(crates.mesh, SURFACE_WOOD));

    Shape crate;
    crate.Box(PROP_CRATE, { -0.5f, -0.5f, 0 }, { 0.5f, 0.5f, 0.9f });
    Add("woodcrate1", 90, crate, BoxSolid(crate.mesh, SURFACE_WOOD), { 80, 90, 0, 1, 50, false });

    Shape nets;
    nets.Turned(PROP_NET, {}, { { 1.1f, 0 }, { 0.95f, 0.3f }, { 0.5f, 0.6f }, { 0, 0.7f } }, 9);
    nets.Turned(PROP_ORANGE, { 1.2f, 0.2f, 0 }, { { 0, 0 }, { 0.18f, 0.1f }, { 0.18f, 0.25f }, { 0, 0.35f } }, 7);
    nets.Turned(PROP_ROPE, { -1.1f, 0.5f, 0 }, { { 0.4f, 0 }, { 0.4f, 0.25f }, { 0.2f, 0.27f }, { 0, 0.1f } }, 9);
    Add("fishingnets", 80, nets, Post(0, 0, 0.9f, 0.5f, SURFACE_DEFAULT));

    for(const auto &[name, cell] : { std::pair{ "barrel4", PROP_RED }, std::pair{ "oildrum1", PROP_BLUE } }) {
        Shape barrel;
        barrel.Turned(cell, {},
                      { { 0.29f, 0 },
                        { 0.29f, 0.3f },
                        { 0.31f, 0.32f },
                        { 0.29f, 0.34f },
                        { 0.29f, 0.6f },
                        { 0.31f, 0.62f },
                        { 0.29f, 0.64f },
                        { 0.29f, 0.9f },
                        { 0, 0.88f } },
                      10);
        Add(name, 90, barrel, Post(0, 0, 0.28f, 0.9f), { 100, 60, 0 });
    }
    const PropCell paints[] = { PROP_RED, PROP_BLUE, PROP_GREEN, PROP_ORANGE };
    for(int i = 0; i < 4; i++) {
        Shape box;
        box.Box(paints[i], { -1.22f, -3.03f, 0.1f }, { 1.22f, 3.03f, 2.6f });
        for(float y = -2.8f; y < 3; y += 0.7f) // ribs
            for(float side : { -1.0f, 1.0f })
                box.Box(paints[i], { side * 1.24f - 0.03f, y - 0.06f, 0.2f },
                        { side * 1.24f + 0.03f, y + 0.06f, 2.5f });
        box.Box(PROP_BLACK, { -1.1f, -2.9f, 0 }, { 1.1f, 2.9f, 0.1f });
        const std::string name = "container" + std::to_string(i + 1);
        Add(name.c_str(), 220, box, BoxSolid(box.mesh));
    }
    Shape buoy;
    buoy.Turned(PROP_RED, {},
                { { 0, 0 }, { 0.9f, 0.4f }, { 0.9f, 1.0f }, { 0.35f, 1.3f }, { 0.2f, 2.8f }, { 0, 2.9f } }, 9);
    FurnitureModel &bouy = Add("bouy", 200, buoy, Post(0, 0, 0.7f, 2.8f),
                               { 1500, 3000, 0, 1, 0, false, 0.15f }); // ballast keeps it upright
    bouy.effects.push_back({ ModelEffect::LAMP, { 0, 0, 3 }, { 255, 60, 40, 255 }, 0.9f, 8 });
    AddBoats();
}

void Catalogue::AddBoats() {
    const PropCell hulls[] = { PROP_HULL_BLUE, PROP_HULL_RED, PROP_HULL_WHITE };
    for(int i = 0; i < 3; i++) {
        Shape boat;
        const float half = i == 2 ? 4.6f : 3.4f, wide = i == 2 ? 1.45f : 1.15f, deck = i == 2 ? 1.2f : 0.95f;
        const int ribs = 6;
        const auto edge = [&](int k, float side, float z) {
            const float t = float(k) / float(ribs); // from stern to bow
            const float breadth =
                wide * (t < 0.35f ? 0.78f + 0.22f * t / 0.35f
                                  : std::sqrt(std::max(0.0f, 1 - std::pow((t - 0.35f) / 0.65f, 2.4f))));
            const float slim = z > 0.3f ? 1.0f : 0.55f;
            return Vec3{ side * breadth * slim, Mix(-half, half, t) * (z > 0.3f ? 1.0f : 0.9f),
                         z + (z > 0.3f ? 0.35f * t * t : 0) };
        };
        for(int k = 0; k < ribs; k++) {
            boat.Quad(hulls[i], edge(k, 1, -0.3f), edge(k + 1, 1, -0.3f), edge(k + 1, 1, deck), edge(k, 1, deck));
            boat.Quad(hulls[i], edge(k + 1, -1, -0.3f), edge(k, -1, -0.3f), edge(k, -1, deck), edge(k + 1, -1, deck));
            boat.Quad(PROP_PALE_WOOD, edge(k, -1, deck - 0.18f), edge(k, 1, deck - 0.18f), edge(k + 1, 1, deck - 0.18f),
                      edge(k + 1, -1, deck - 0.18f));
        }
        boat.Quad(hulls[i], edge(0, -1, -0.3f), edge(0, 1, -0.3f), edge(0, 1, deck), edge(0, -1, deck));
        boat.Box(PROP_WHITE, { -0.7f, -half * 0.3f, deck - 0.1f }, { 0.7f, half * 0.2f, deck + 1.1f });
        boat.Box(PROP_GLASS, { -0.72f, -half * 0.2f, deck + 0.5f }, { 0.72f, half * 0.215f, deck + 0.95f });
        if(i == 2) { // a sailing boat, her sails put away
            boat.Turned(PROP_PALE_STEEL, { 0, half * 0.25f, deck }, { { 0.07f, 0 }, { 0.04f, 9.5f }, { 0, 9.5f } }, 6);
            boat.Bar(PROP_CANVAS, { 0, half * 0.2f, deck + 1.5f }, { 0, -half * 0.8f, deck + 1.45f }, 0.3f);
        } else {
            boat.Turned(PROP_WOOD, { 0, half * 0.35f, deck }, { { 0.06f, 0 }, { 0.03f, 3.2f }, { 0, 3.2f } }, 6);
            boat.Bar(PROP_WOOD, { 0, half * 0.35f, deck + 1.2f }, { 0, -half * 0.5f, deck + 2.4f }, 0.06f);
        }
        const std::string name = "mooredboat" + std::to_string(i + 1);
        Add(name.c_str(), 260, boat, BoxSolid(boat.mesh, SURFACE_WOOD));
    }
}

void Catalogue::AddGarageDoors() {
    for(const char *name : { "dk_paynspraydoor", "svegrgedoor" }) {
        Shape door;
        const PropCell paint = name[0] == 'd' ? PROP_BLUE : PROP_GREEN;
        door.Box(paint, { -0.05f, -2.58f, -1.725f }, { 0.05f, 2.58f, 1.725f });
        for(float z = -1.225f; z < 1.575f; z += 0.55f)
            door.Box(PROP_PALE_STEEL, { -0.075f, -2.58f, z }, { 0.075f, 2.58f, z + 0.05f });
        Add(name, 160, door, BoxSolid(door.mesh), { 99999, 99999, 0 });
    }
}

} // namespace democity
