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
        Add("container" + std::to_string(i + 1), 220, box, BoxSolid(box.mesh));
    }
    Shape buoy;
    buoy.Turned(PROP_RED, {},
                { { 0, 0 }, { 0.9f, 0.4f }, { 0.9f, 1.0f }, { 0.35f, 1.3f }, { 0.2f, 2.8f }, { 0, 2.9f } }, 9);
    FurnitureModel &bouy = Add("bouy", 200, buoy, Post(0, 0, 0.7f, 2.8f),
                               { 1500, 3000, 0, 1, 0, false, 0.15f }); // ballast keeps it upright
    bouy.effects.push_back({ ModelEffect::LAMP, { 0, 0, 3 }, { 255, 60, 40, 255 }, 0.9f, 8 });
}

// The Good Intent, an old freighter. By night one sees where she is by her lamps, long before one sees her.
void Catalogue::AddFreighter() {
    constexpr float HALF = 24, WIDE = 4.8f, WATERLINE = 1.1f, DECK = 4.2f;
    constexpr int RIBS = 12;
    Shape ship;
    const auto edge = [&](int rib, float side, float z) {
        const float t = float(rib) / RIBS; // from stern to bow
        const float breadth = t < 0.2f ? 0.8f + t : std::sqrt(std::max(0.0f, 1 - std::pow((t - 0.2f) / 0.8f, 4.0f)));
        const float sheer = z < DECK ? 0 : 1.8f * t * t * t;
        return Vec3{ side * WIDE * breadth * (z < 0 ? 0.7f : 1), Mix(-HALF, HALF, t) * (z < 0 ? 0.94f : 1), z + sheer };
    };
    const auto strake = [&](PropCell paint, float low, float high) {
        for(int k = 0; k < RIBS; k++) {
            ship.Quad(paint, edge(k, 1, low), edge(k + 1, 1, low), edge(k + 1, 1, high), edge(k, 1, high));
            ship.Quad(paint, edge(k + 1, -1, low), edge(k, -1, low), edge(k, -1, high), edge(k + 1, -1, high));
        }
        ship.Quad(paint, edge(0, -1, low), edge(0, 1, low), edge(0, 1, high), edge(0, -1, high));
    };
    strake(PROP_HULL_RED, -1.5f, WATERLINE), strake(PROP_BLACK, WATERLINE, DECK);
    for(int k = 0; k < RIBS; k++)
        ship.Quad(PROP_OLD_WOOD, edge(k, -1, DECK), edge(k, 1, DECK), edge(k + 1, 1, DECK), edge(k + 1, -1, DECK));

    // The house aft, three rows of lit windows, the bridge on top.
    ship.Box(PROP_WHITE, { -3.6f, -21, DECK }, { 3.6f, -11, DECK + 5.2f });
    ship.Box(PROP_WHITE, { -4.6f, -14, DECK + 5.2f }, { 4.6f, -10.5f, DECK + 7.6f });
    ship.Box(PROP_LAMP, { -4.4f, -10.48f, DECK + 6.1f }, { 4.4f, -10.42f, DECK + 7.2f }, 0.9f);
    for(const float z : { 1.2f, 3.6f })
        for(float y = -20; y < -11.5f; y += 1.7f)
            ship.Box(PROP_LAMP, { -3.66f, y, DECK + z }, { 3.66f, y + 0.8f, DECK + z + 0.8f }, 0.85f);
    ship.Tube(PROP_RED, { 0, -17.5f, DECK + 5.2f }, 1.3f, 1.2f, 4.6f, 12);
    ship.Tube(PROP_BLACK, { 0, -17.5f, DECK + 9.8f }, 1.25f, 1.2f, 0.8f, 12);
    for(const float y : { -6.0f, 2.5f, 11.0f }) // hatches
        ship.Box(PROP_GREEN, { -2.6f, y - 2.4f, DECK }, { 2.6f, y + 2.4f, DECK + 1.1f });
    const float masts[] = { -1.8f, 6.8f };
    for(const float y : masts) {
        ship.Tube(PROP_PALE_WOOD, { 0, y, DECK }, 0.25f, 0.14f, 13, 8);
        for(const float side : { -1.0f, 1.0f })
            ship.Bar(PROP_PALE_WOOD, { 0, y, DECK + 2 }, { side * 2.2f, y + 4, DECK + 9 }, 0.18f);
    }

    FurnitureModel &model = Add("goodintent", 290, ship, BoxSolid(ship.mesh));
    const auto lamp = [&model](Vec3 place, Rgba colour, float size) {
        model.effects.push_back({ ModelEffect::LAMP, place, colour, size, 14, 400 });
    };
    for(const float y : masts)
        lamp({ 0, y, DECK + 13.2f }, WARM, 2.6f);
    lamp({ 0, HALF - 1, DECK + 3.4f }, WARM, 2.2f), lamp({ 0, -HALF + 0.5f, DECK + 1.5f }, WARM, 2.0f);
    lamp({ -4.8f, -12, DECK + 7.8f }, { 255, 40, 30, 255 }, 1.8f); // port and starboard
    lamp({ 4.8f, -12, DECK + 7.8f }, { 40, 255, 80, 255 }, 1.8f);
}

// From one bollard of the quay to the next: who walks along the water stays dry.
void Catalogue::AddQuayChain() {
    constexpr int LINKS = 8;
    constexpr float SAG = 0.28f, TOP = 0.62f;
    Shape chain;
    const auto at = [](int i) {
        const float t = 2 * float(i) / LINKS - 1;
        return Vec3{ QUAY_CHAIN * float(i) / LINKS, 0, TOP - SAG * (1 - t * t) };
    };
    for(int i = 0; i < LINKS; i++)
        chain.Bar(PROP_BLACK_IRON, at(i), at(i + 1), 0.07f);
    Solid solid;
    solid.boxes.push_back({ { 0, -0.05f, 0 }, { QUAY_CHAIN, 0.05f, 0.8f }, SURFACE_METAL });
    Add("quaychain", 90, chain, solid);
}

// The base for an Alderman, and who stands on it in the end: hat, suitcase, and one arm towards the sea.
void Catalogue::AddMonument() {
    Shape base;
    base.Box(PROP_GRANITE, { -1.5f, -1.5f, -0.4f }, { 1.5f, 1.5f, 0.25f });
    base.Box(PROP_GRANITE, { -1.1f, -1.1f, 0.25f }, { 1.1f, 1.1f, MONUMENT_BASE });
    base.Box(PROP_BRASS, { -0.7f, -1.13f, 0.7f }, { 0.7f, -1.09f, 1.15f });
    Add("monumentbase", 150, base, BoxSolid(base.mesh));

    Shape ned;
    for(const float side : { -1.0f, 1.0f }) {
        ned.Tube(PROP_BRASS, { side * 0.17f, 0, 0.1f }, 0.14f, 0.17f, 1.05f, 8);
        ned.Box(PROP_BRASS, { side * 0.17f - 0.12f, -0.14f, 0 }, { side * 0.17f + 0.12f, 0.32f, 0.14f });
    }
    ned.Turned(PROP_BRASS, { 0, 0, 0.85f },
               { { 0.42f, 0 }, { 0.36f, 0.3f }, { 0.34f, 0.7f }, { 0.42f, 1.1f }, { 0.3f, 1.32f }, { 0.1f, 1.4f } },
               10);
    ned.Turned(PROP_BRASS, { 0, 0.03f, 2.2f }, { { 0.1f, 0 }, { 0.2f, 0.12f }, { 0.21f, 0.28f }, { 0.16f, 0.42f } },
               10);
    ned.Turned(PROP_BRASS, { 0, 0.03f, 2.52f },
               { { 0.36f, 0 }, { 0.36f, 0.04f }, { 0.22f, 0.06f }, { 0.2f, 0.24f }, { 0, 0.24f } }, 12);
    ned.Bar(PROP_BRASS, { -0.38f, 0, 2.05f }, { -0.52f, 0.5f, 2.2f }, 0.2f);
    ned.Bar(PROP_BRASS, { -0.52f, 0.5f, 2.2f }, { -0.5f, 1.05f, 2.42f }, 0.16f);
    ned.Bar(PROP_BRASS, { 0.4f, 0, 2.05f }, { 0.56f, 0, 1.15f }, 0.18f);
    ned.Box(PROP_BRASS, { 0.46f, -0.42f, 0.5f }, { 0.7f, 0.42f, 1.08f });
    Add("monumentned", 200, ned, BoxSolid(ned.mesh));
}

void Catalogue::AddGarageDoors() {
    for(const char *name : { "dk_paynspraydoor", "svegrgedoor" }) {
        Shape door;
        const PropCell paint = name[0] == 'd' ? PROP_HULL_RED : PROP_GREEN; // counters are blue, and stand before it
        door.Box(paint, { -0.05f, -2.58f, -1.725f }, { 0.05f, 2.58f, 1.725f });
        for(float z = -1.225f; z < 1.575f; z += 0.55f)
            door.Box(PROP_PALE_STEEL, { -0.075f, -2.58f, z }, { 0.075f, 2.58f, z + 0.05f });
        Add(name, 160, door, BoxSolid(door.mesh), { 99999, 99999, 0 });
    }
}

} // namespace democity
