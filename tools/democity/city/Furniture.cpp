#include "city/Furniture.h"

#include "art/PropAtlas.h"
#include "art/Trees.h"
#include "base/Random.h"
#include "city/MapWriter.h"

namespace democity {

constexpr Rgba WARM{ 255, 214, 150, 255 }, COOL{ 226, 236, 255, 255 };

static Solid Post(float x, float y, float radius, float height, uint8_t surface = SURFACE_METAL) {
    Solid solid;
    solid.boxes.push_back({ { x - radius, y - radius, 0 }, { x + radius, y + radius, height }, surface });
    return solid;
}

static Solid BoxSolid(const Mesh &mesh, uint8_t surface = SURFACE_METAL) {
    Solid solid;
    solid.boxes.push_back({ mesh.Low(), mesh.High(), surface });
    return solid;
}

// Stands for ever, but is a thing and no building: the camera looks past it.
static const Physics FIXED{ 99999, 99999, 0, 1, 0, false, 0 };

class Catalogue {
public:
    std::vector<FurnitureModel> models;

    void Make() {
        AddLamps();
        AddTrafficLight();
        AddStreetThings();
        AddSeats();
        AddTramStop();
        AddMarket();
        AddHarbourThings();
        AddBeachThings();
        AddCampsite();
        AddGarageDoors();
        AddTrees();
        models.push_back(MakeCraneTop("doc_crane_cab01", "crane"));
        models.push_back(MakeCraneTop("doc_crane_cab02", "bluecrane"));
    }

private:
    FurnitureModel &Add(const char *name, float distance, Shape shape, Solid solid, Physics physics = {}) {
        models.push_back({ name, "props", distance, { std::move(shape.mesh) }, std::move(solid), physics, {} });
        return models.back();
    }

    void AddLamps() {
        // Over the street: the pole stands on the side, its arm reaches back across the kerb.
        Shape arm;
        const float x = 0.744f;
        arm.Turned(PROP_GREY_STEEL, { x, 0, 0 },
                   { { 0.16f, 0 }, { 0.15f, 0.8f }, { 0.08f, 0.9f }, { 0.055f, 7.2f }, { 0, 7.2f } }, 8);
        arm.Bar(PROP_GREY_STEEL, { x, 0, 7.1f }, { -0.8f, 0, 7.5f }, 0.09f);
        arm.Box(PROP_GREY_STEEL, { -1.5f, -0.16f, 7.42f }, { -0.7f, 0.16f, 7.58f });
        arm.Box(PROP_LAMP, { -1.42f, -0.12f, 7.36f }, { -0.8f, 0.12f, 7.42f }, 0.95f);
        Shape bent;
        bent.Bar(PROP_GREY_STEEL, { x, 0, 0 }, { x - 0.5f, 0.3f, 3.4f }, 0.14f);
        bent.Bar(PROP_GREY_STEEL, { x - 0.5f, 0.3f, 3.4f }, { x - 2.6f, 0.8f, 5.4f }, 0.1f);
        FurnitureModel &lamp = Add("lamppost1", 190, arm, Post(x, 0, 0.12f, 7.3f), { 600, 2400, 60, 1, 1, false });
        lamp.shapes.push_back(bent.mesh);
        lamp.effects.push_back({ ModelEffect::LAMP, { -1.1f, 0, 7.3f }, COOL, 0.9f, 14 });

        // The old town keeps its lanterns.
        Shape lantern;
        lantern.Turned(PROP_GREEN_IRON, { 0.043f, 0, 0 },
                       { { 0.2f, 0 },
                         { 0.2f, 0.25f },
                         { 0.1f, 0.4f },
                         { 0.12f, 0.9f },
                         { 0.055f, 1.1f },
                         { 0.045f, 3.3f },
                         { 0.14f, 3.5f } },
                       8);
        lantern.Turned(PROP_LAMP, { 0.043f, 0, 3.5f }, { { 0.14f, 0 }, { 0.23f, 0.55f } }, 6);
        for(MeshVertex &v : lantern.mesh.vertices)
            if(v.pos.z > 3.49f)
                v.glow = 0.8f;
        lantern.Turned(PROP_GREEN_IRON, { 0.043f, 0, 4.05f },
                       { { 0.28f, 0 }, { 0.1f, 0.22f }, { 0.05f, 0.4f }, { 0, 0.42f } }, 6);
        FurnitureModel &old =
            Add("lamppost2", 170, lantern, Post(0.043f, 0, 0.14f, 4.2f), { 500, 1500, 60, 1, 0, false });
        old.effects.push_back({ ModelEffect::LAMP, { 0.043f, 0, 3.8f }, WARM, 0.8f, 10 });

        // Two arms, for squares and quays.
        Shape pair;
        pair.Turned(PROP_GREEN_IRON, { 0, -0.048f, 0 },
                    { { 0.26f, 0 }, { 0.24f, 0.5f }, { 0.1f, 0.7f }, { 0.06f, 5.2f }, { 0.12f, 5.3f }, { 0, 5.7f } },
                    8);
        for(float side : { -1.0f, 1.0f }) {
            pair.Bar(PROP_GREEN_IRON, { 0, -0.048f, 4.9f }, { side * 0.95f, -0.048f, 5.15f }, 0.07f);
            pair.Turned(PROP_LAMP, { side * 0.95f, -0.048f, 4.55f },
                        { { 0, 0 }, { 0.2f, 0.12f }, { 0.24f, 0.3f }, { 0.12f, 0.5f } }, 8);
            for(MeshVertex &v : pair.mesh.vertices)
                if(std::abs(v.pos.x) > 0.6f && v.pos.z < 5.06f)
                    v.glow = 0.8f;
            pair.Turned(PROP_GREEN_IRON, { side * 0.95f, -0.048f, 5.03f }, { { 0.2f, 0 }, { 0, 0.16f } }, 8);
        }
        FurnitureModel &two =
            Add("doublestreetlght1", 190, pair, Post(0, -0.048f, 0.16f, 5.6f), { 800, 2600, 80, 1, 0, false });
        for(float side : { -0.95f, 0.95f })
            two.effects.push_back({ ModelEffect::LAMP, { side, -0.048f, 4.75f }, WARM, 0.8f, 12 });

        Shape bollard;
        bollard.Turned(PROP_BLACK_IRON, {},
                       { { 0.12f, 0 }, { 0.11f, 0.7f }, { 0.14f, 0.74f }, { 0.14f, 0.95f }, { 0, 1.02f } }, 8);
        FurnitureModel &low = Add("bollardlight", 70, bollard, Post(0, 0, 0.13f, 1), { 120, 90, 20, 1, 0, false });
        low.effects.push_back({ ModelEffect::LAMP, { 0, 0, 0.85f }, WARM, 0.35f, 4 });
    }

    void AddTrafficLight() {
        constexpr float POLE_X = 2.957f, POLE_Y = 0.147f;
        Shape shape;
        shape.Turned(PROP_GREEN_IRON, { POLE_X, POLE_Y, 0 },
                     { { 0.17f, 0 }, { 0.15f, 1 }, { 0.08f, 1.1f }, { 0.07f, 5.9f }, { 0, 6 } }, 8);
        shape.Bar(PROP_GREEN_IRON, { POLE_X, POLE_Y, 5.7f }, { -0.3f, 0, 5.7f }, 0.1f);
        const auto head = [&shape](float x, float y, float z) {
            shape.Box(PROP_BLACK, { x - 0.19f, y - 0.16f, z - 0.66f }, { x + 0.19f, y + 0.16f, z + 0.66f });
            for(int i = 0; i < 3; i++)
                for(float side : { -1.0f, 1.0f }) {
                    const float lens = z - 0.42f + 0.42f * float(i), h = 0.15f, at = y + side * 0.17f, s = side * h;
                    shape.Quad(PROP_LENS_DARK, { x + s, at, lens - h }, { x - s, at, lens - h },
                               { x - s, at, lens + h }, { x + s, at, lens + h });
                }
        };
        head(0, 0, 5.0f);
        head(POLE_X, POLE_Y, 3.0f);
        FurnitureModel &light =
            Add("trafficlight1", 160, shape, Post(POLE_X, POLE_Y, 0.15f, 6), { 700, 3000, 80, 1, 0, false });
        for(float y : { 0.2f, -0.2f })
            for(float z : { 5.42f, 5.0f, 4.58f })
                light.effects.push_back({ ModelEffect::POINT, { 0, y, z } });
    }

    void AddStreetThings() {
        Shape hydrant;
        hydrant.Turned(PROP_RED, {},
                       { { 0.2f, 0 },
                         { 0.2f, 0.08f },
                         { 0.13f, 0.1f },
                         { 0.13f, 0.62f },
                         { 0.17f, 0.64f },
                         { 0.12f, 0.78f },
                         { 0, 0.84f } },
                       8);
        hydrant.Bar(PROP_YELLOW, { -0.24f, 0, 0.45f }, { 0.24f, 0, 0.45f }, 0.11f);
        Add("fire_hydrant", 80, hydrant, Post(0, 0, 0.18f, 0.84f), { 300, 250, 40 });

        Shape bin;
        bin.Turned(PROP_GREEN_IRON, {},
                   { { 0.24f, 0 },
                     { 0.3f, 0.75f },
                     { 0.33f, 0.8f },
                     { 0.3f, 0.84f },
                     { 0.26f, 0.84f },
                     { 0.2f, 0.6f },
                     { 0, 0.58f } },
                   9);
        Add("bin1", 80, bin, Post(0, 0, 0.28f, 0.84f),
            { 60, 50, 20, 1, 0, false }); // else who runs into it stands on it

        Shape wheelie;
        wheelie.Box(PROP_GREEN, { -0.28f, -0.33f, 0.06f }, { 0.28f, 0.33f, 1.0f });
        wheelie.Box(PROP_BLACK, { -0.3f, -0.36f, 1.0f }, { 0.3f, 0.36f, 1.08f });
        Add("wastebin", 80, wheelie, BoxSolid(wheelie.mesh), { 50, 60, 20 });

        Shape skip;
        skip.Box(PROP_YELLOW, { -1.7f, -0.85f, 0.1f }, { 1.7f, 0.85f, 1.2f });
        skip.Box(PROP_RUST, { -1.5f, -0.7f, 1.2f }, { 1.5f, 0.7f, 1.28f });
        Add("dump1", 110, skip, BoxSolid(skip.mesh), { 1500, 3500, 0, 1, 0, true });

        Shape letters;
        letters.Box(PROP_RED, { -0.26f, -0.2f, 0.3f }, { 0.26f, 0.2f, 1.35f });
        letters.Turned(PROP_BLACK_IRON, {}, { { 0.16f, 0 }, { 0.12f, 0.3f } }, 8);
        letters.Quad(PROP_SIGN_POST, { -0.2f, -0.21f, 0.75f }, { 0.2f, -0.21f, 0.75f }, { 0.2f, -0.21f, 1.15f },
                     { -0.2f, -0.21f, 1.15f });
        Add("postbox1", 90, letters, Post(0, 0, 0.26f, 1.35f), { 250, 300, 40 });

        Shape booth;
        booth.Box(PROP_GREEN_IRON, { -0.5f, -0.5f, 0 }, { 0.5f, 0.5f, 0.14f });
        booth.Box(PROP_GREEN_IRON, { -0.55f, -0.55f, 2.2f }, { 0.55f, 0.55f, 2.5f });
        for(float x : { -0.46f, 0.46f })
            for(float y : { -0.46f, 0.46f })
                booth.Box(PROP_GREEN_IRON, { x - 0.04f, y - 0.04f, 0.14f }, { x + 0.04f, y + 0.04f, 2.2f });
        booth.TwoSided(PROP_GLASS, { 0.46f, 0.46f, 0.14f }, { -0.46f, 0.46f, 0.14f }, { -0.46f, 0.46f, 2.2f },
                       { 0.46f, 0.46f, 2.2f });
        booth.Box(PROP_GREY_STEEL, { -0.2f, 0.28f, 1.0f }, { 0.2f, 0.44f, 1.7f });
        booth.Quad(PROP_SIGN_PHONE, { -0.4f, -0.56f, 2.22f }, { 0.4f, -0.56f, 2.22f }, { 0.4f, -0.56f, 2.48f },
                   { -0.4f, -0.56f, 2.48f }, 0.7f);
        Add("phonebooth1", 110, booth, BoxSolid(booth.mesh, SURFACE_GLASS)); // rings only where it stands for good

        Shape meter;
        meter.Turned(PROP_GREY_STEEL, {},
                     { { 0.05f, 0 }, { 0.035f, 1.1f }, { 0.1f, 1.12f }, { 0.1f, 1.4f }, { 0, 1.46f } }, 8);
        meter.Quad(PROP_METER, { -0.08f, -0.101f, 1.15f }, { 0.08f, -0.101f, 1.15f }, { 0.08f, -0.101f, 1.36f },
                   { -0.08f, -0.101f, 1.36f });
        Add("parkingmeter", 50, meter, Post(0, 0, 0.08f, 1.4f), { 60, 60, 20 });

        Shape cash;
        cash.Box(PROP_GREY_STEEL, { -0.45f, -0.25f, 0 }, { 0.45f, 0.35f, 1.9f });
        cash.Box(PROP_BLUE, { -0.5f, -0.3f, 1.9f }, { 0.5f, 0.4f, 2.2f });
        cash.Quad(PROP_METER, { -0.3f, -0.26f, 1.0f }, { 0.3f, -0.26f, 1.0f }, { 0.3f, -0.26f, 1.6f },
                  { -0.3f, -0.26f, 1.6f });
        cash.Box(PROP_BLACK_IRON, { -0.35f, -0.34f, 0.9f }, { 0.35f, -0.25f, 0.98f });
        Add("cashmachine1", 90, cash, BoxSolid(cash.mesh))
            .effects.push_back({ ModelEffect::CASH_MACHINE, { 0, -0.8f, 0.5f } });

        AddSign("bussign1", PROP_SIGN_BUS, 2.7f);
        AddSign("noparkingsign1", PROP_SIGN_NO_PARKING, 2.5f);
        AddSign("parkingsign1", PROP_SIGN_PARKING, 2.5f);
        AddSign("tramsign1", PROP_SIGN_TRAM, 2.8f);

        Shape board; // lamps show the words of the evening on it
        board.Box(PROP_BLACK_IRON, { -3.7f, -0.12f, 2.9f }, { 3.7f, 0.12f, 3.9f });
        Solid boardSolid;
        boardSolid.boxes.push_back({ { -3.7f, -0.12f, 2.9f }, { 3.7f, 0.12f, 3.9f }, SURFACE_METAL });
        for(float x : { -3.3f, 3.3f }) {
            board.Box(PROP_GREEN, { x - 0.09f, -0.09f, 0 }, { x + 0.09f, 0.09f, 2.9f });
            boardSolid.boxes.push_back({ { x - 0.09f, -0.09f, 0 }, { x + 0.09f, 0.09f, 2.9f }, SURFACE_METAL });
        }
        Add("eventboard", 160, board, boardSolid);

        Shape kiosk;
        kiosk.Box(PROP_GREEN, { -1.3f, -0.8f, 0 }, { 1.3f, 0.8f, 1.05f });
        kiosk.Quad(PROP_NEWSPAPERS, { -1.2f, -0.82f, 0.1f }, { 1.2f, -0.82f, 0.1f }, { 1.2f, -0.82f, 1.0f },
                   { -1.2f, -0.82f, 1.0f });
        for(float x : { -1.25f, 1.25f })
            for(float y : { -0.75f, 0.75f })
                kiosk.Box(PROP_GREEN, { x - 0.05f, y - 0.05f, 1.05f }, { x + 0.05f, y + 0.05f, 2.2f });
        kiosk.Quad(PROP_NEWSPAPERS, { 1.2f, 0.7f, 1.05f }, { -1.2f, 0.7f, 1.05f }, { -1.2f, 0.7f, 2.2f },
                   { 1.2f, 0.7f, 2.2f });
        kiosk.Quad(PROP_NEWSPAPERS, { -1.2f, 0.68f, 1.05f }, { 1.2f, 0.68f, 1.05f }, { 1.2f, 0.68f, 2.2f },
                   { -1.2f, 0.68f, 2.2f });
        kiosk.Box(PROP_TURQUOISE, { -1.5f, -1.3f, 2.2f }, { 1.5f, 0.95f, 2.36f });
        Add("newsstand1", 130, kiosk, BoxSolid(kiosk.mesh, SURFACE_WOOD), { 800, 2000, 80, 1, 0, true });

        Shape column; // for posters
        column.Turned(PROP_GREEN_IRON, {}, { { 0.72f, 0 }, { 0.72f, 0.3f }, { 0.62f, 0.34f } }, 12);
        for(int i = 0; i < 12; i++) {
            const float a = float(i) * PI / 6, b = float(i + 1) * PI / 6, r = 0.62f;
            const PropCell poster = i / 4 == 0 ? PROP_POSTER_A : i / 4 == 1 ? PROP_POSTER_B : PROP_POSTER_C;
            const CellArea area = PropArea(poster);
            const float u0 = Mix(area.u0, area.u1, float(i % 4) / 4), u1 = Mix(area.u0, area.u1, float(i % 4 + 1) / 4);
            const Vec3 p{ r * std::cos(a), r * std::sin(a), 0 }, q{ r * std::cos(b), r * std::sin(b), 0 },
                up{ 0, 0, 1 };
            column.mesh.Quad("props", p + up * 0.34f, q + up * 0.34f, q + up * 2.7f, p + up * 2.7f, { u0, area.v1 },
                             { u1, area.v0 });
        }
        column.Turned(PROP_GREEN_IRON, { 0, 0, 2.7f },
                      { { 0.74f, 0 }, { 0.74f, 0.16f }, { 0.3f, 0.5f }, { 0.06f, 0.7f }, { 0, 1.0f } }, 12);
        Add("postercolumn", 140, column, Post(0, 0, 0.6f, 2.9f));

        Shape cone;
        cone.Box(PROP_BLACK, { -0.2f, -0.2f, 0 }, { 0.2f, 0.2f, 0.04f });
        cone.Turned(PROP_ORANGE, { 0, 0, 0.04f }, { { 0.15f, 0 }, { 0.1f, 0.22f } }, 8);
        cone.Turned(PROP_WHITE, { 0, 0, 0.26f }, { { 0.1f, 0 }, { 0.07f, 0.14f } }, 8);
        cone.Turned(PROP_ORANGE, { 0, 0, 0.4f }, { { 0.07f, 0 }, { 0.03f, 0.2f }, { 0, 0.2f } }, 8);
        Add("trafficcone", 60, cone, Post(0, 0, 0.15f, 0.6f, SURFACE_DEFAULT),
            { .mass = 8, .turnMass = 4, .uproot = 0, .response = 2 });

        // What the police lays before cars, one piece of it; mines for the road and for the water.
        Shape spikes;
        spikes.Box(PROP_BLACK, { -0.5f, -0.12f, 0 }, { 0.5f, 0.12f, 0.03f });
        for(float x = -0.45f; x < 0.5f; x += 0.1f)
            spikes.Turned(PROP_GREY_STEEL, { x, 0, 0.03f }, { { 0.02f, 0 }, { 0, 0.07f } }, 4);
        Add("plc_stinger", 90, spikes, BoxSolid(spikes.mesh), { 99999, 99999, 0 });
        Shape landMine;
        landMine.Turned(PROP_GREY_STEEL, {}, { { 0.24f, 0 }, { 0.26f, 0.08f }, { 0.10f, 0.12f }, { 0, 0.13f } }, 12);
        landMine.Turned(PROP_RED, { 0, 0, 0.12f }, { { 0.05f, 0 }, { 0, 0.04f } }, 6);
        Add("barrel1", 70, landMine, Post(0, 0, 0.24f, 0.13f));
        Shape seaMine;
        seaMine.Turned(PROP_RUST, {},
                       { { 0, -0.42f }, { 0.30f, -0.30f }, { 0.42f, 0 }, { 0.30f, 0.30f }, { 0, 0.42f } }, 10);
        for(int i = 0; i < 6; i++) {
            const float turn = float(i) * PI / 3;
            const Vec3 out = { std::cos(turn), std::sin(turn), 0.2f };
            seaMine.Bar(PROP_BLACK_IRON, out * 0.36f, out * 0.54f, 0.06f);
        }
        Add("barrel2", 120, seaMine, Post(0, 0, 0.4f, 0.4f));

        Shape barrier;
        for(float z : { 0.45f, 0.8f })
            barrier.Box(PROP_BARRIER, { -1.2f, -0.03f, z }, { 1.2f, 0.03f, z + 0.22f });
        for(float x : { -0.95f, 0.95f }) {
            barrier.Bar(PROP_GREY_STEEL, { x, -0.35f, 0 }, { x, 0, 1.05f }, 0.06f);
            barrier.Bar(PROP_GREY_STEEL, { x, 0.35f, 0 }, { x, 0, 1.05f }, 0.06f);
        }
        Add("roadworkbarrier1", 90, barrier, BoxSolid(barrier.mesh), { 60, 100, 0 });
    }

    // A shelter at a tram stop. Its panes are things of their own, so that they can break.
    void AddTramStop() {
        Shape stop;
        Solid solid;
        for(float x : { -1.22f, 1.22f }) // wider, people take it for a house and walk against it
            for(float y : { -0.45f, 0.6f }) {
                stop.Box(PROP_GREEN_IRON, { x - 0.05f, y - 0.05f, 0 }, { x + 0.05f, y + 0.05f, 2.3f });
                solid.boxes.push_back({ { x - 0.05f, y - 0.05f, 0 }, { x + 0.05f, y + 0.05f, 2.3f }, SURFACE_METAL });
            }
        stop.Box(PROP_GREEN_IRON, { -0.03f, 0.57f, 0 }, { 0.03f, 0.63f, 2.3f });
        stop.Box(PROP_GREEN_IRON, { -1.44f, -0.95f, 2.3f }, { 1.44f, 0.8f, 2.42f });
        stop.Box(PROP_SIGN_TRAM, { -0.3f, -1.0f, 2.42f }, { 0.3f, -0.94f, 3.0f });
        stop.Box(PROP_WOOD, { -0.99f, 0.15f, 0.42f }, { 0.99f, 0.45f, 0.48f });
        for(float x : { -0.84f, 0.84f })
            stop.Box(PROP_BLACK_IRON, { x - 0.04f, 0.2f, 0 }, { x + 0.04f, 0.4f, 0.42f });
        solid.boxes.push_back({ { -0.99f, 0.15f, 0 }, { 0.99f, 0.42f, 0.48f }, SURFACE_WOOD });
        solid.boxes.push_back({ { -1.44f, -0.95f, 2.3f }, { 1.44f, 0.8f, 2.42f }, SURFACE_METAL });
        FurnitureModel &shelter = Add("tramstop1", 150, stop, solid);
        shelter.effects.push_back({ ModelEffect::BUS_STOP, { 0.46f, -0.6f, 0.5f } });
        shelter.effects.push_back({ ModelEffect::SEAT, { -0.46f, -0.26f, 0.5f } });
        shelter.effects.push_back({ ModelEffect::SHELTER, { 0.9f, 0, 0.5f } });

        Mesh pane;
        const Vec3 a{ -0.55f, 0, 0 }, b{ 0.55f, 0, 0 }, up{ 0, 0, 1.8f };
        pane.Quad("glasspane", a, b, b + up, a + up, { 0, 1 }, { 1, 0 });
        pane.Quad("glasspane", b, a, a + up, b + up, { 0, 1 }, { 1, 0 });
        Solid thin;
        thin.boxes.push_back({ { -0.55f, -0.02f, 0 }, { 0.55f, 0.02f, 1.8f }, SURFACE_GLASS });
        models.push_back({ "glasspane1", "glass", 90, { pane }, thin, { 500, 500, 60 }, {}, MODEL_WINDOW });
    }

    void AddSign(const char *name, PropCell face, float height) {
        Shape sign;
        sign.Turned(PROP_GREY_STEEL, {}, { { 0.045f, 0 }, { 0.04f, height }, { 0, height } }, 6);
        const float h = 0.3f, z = height - h;
        sign.Quad(face, { -h, -0.05f, z - h }, { h, -0.05f, z - h }, { h, -0.05f, z + h }, { -h, -0.05f, z + h });
        sign.Quad(PROP_GREY_STEEL, { h, -0.04f, z - h }, { -h, -0.04f, z - h }, { -h, -0.04f, z + h },
                  { h, -0.04f, z + h });
        Add(name, 80, sign, Post(0, 0, 0.07f, height), { 80, 200, 25 });
    }

    void AddSeats() {
        Shape bench;
        for(int i = 0; i < 3; i++)
            bench.Box(PROP_WOOD, { -0.9f, -0.26f + 0.17f * float(i), 0.42f },
                      { 0.9f, -0.12f + 0.17f * float(i), 0.46f });
        for(int i = 0; i < 2; i++)
            bench.Box(PROP_WOOD, { -0.9f, 0.28f, 0.58f + 0.2f * float(i) }, { 0.9f, 0.32f, 0.74f + 0.2f * float(i) });
        for(float x : { -0.75f, 0.75f }) {
            bench.Box(PROP_BLACK_IRON, { x - 0.03f, -0.24f, 0 }, { x + 0.03f, 0.26f, 0.42f });
            bench.Bar(PROP_BLACK_IRON, { x, 0.24f, 0.4f }, { x, 0.34f, 0.96f }, 0.05f);
        }
        FurnitureModel &seat = Add("parkbench1", 90, bench, BoxSolid(bench.mesh, SURFACE_WOOD), { 120, 160, 30 });
        for(float x : { -0.45f, 0.45f }) // one stands before it, and sits down backwards
            seat.effects.push_back({ ModelEffect::SEAT, { x, -0.67f, 0.45f } });

        Shape table;
        table.Box(PROP_WOOD, { -0.95f, -0.4f, 0.72f }, { 0.95f, 0.4f, 0.78f });
        for(float y : { -0.85f, 0.62f })
            table.Box(PROP_WOOD, { -0.95f, y, 0.42f }, { 0.95f, y + 0.24f, 0.46f });
        for(float x : { -0.7f, 0.7f })
            for(float side : { -1.0f, 1.0f })
                table.Bar(PROP_OLD_WOOD, { x, side * 0.75f, 0 }, { x, side * 0.2f, 0.72f }, 0.08f);
        Add("parktable1", 90, table, BoxSolid(table.mesh, SURFACE_WOOD), { 150, 200, 30 });

        // A cafe table with two chairs and a parasol, each café in its own colours.
        for(int look = 0; look < 2; look++) {
            Shape cafe;
            const PropCell cloth = look ? PROP_BLUE_STRIPES : PROP_RED_STRIPES;
            cafe.Turned(PROP_BLACK_IRON, {}, { { 0.25f, 0 }, { 0.04f, 0.05f }, { 0.03f, 2.5f } }, 6);
            cafe.Turned(PROP_WHITE, { 0, 0, 0.72f }, { { 0, 0 }, { 0.42f, 0.01f }, { 0.42f, 0.04f }, { 0, 0.04f } },
                        10);
            cafe.Turned(cloth, { 0, 0, 2.25f }, { { 1.5f, 0 }, { 0.05f, 0.45f } }, 8);
            cafe.Turned(cloth, { 0, 0, 2.25f }, { { 0.05f, 0.43f }, { 1.5f, -0.02f } }, 8);
            for(float side : { -1.0f, 1.0f }) {
                cafe.Box(PROP_PALE_WOOD, { side * 0.78f - 0.2f, -0.2f, 0.43f }, { side * 0.78f + 0.2f, 0.2f, 0.47f });
                cafe.Box(PROP_PALE_WOOD, { side * 0.97f - 0.02f, -0.2f, 0.47f }, { side * 0.97f + 0.02f, 0.2f, 0.9f });
                for(float x : { -0.17f, 0.17f })
                    for(float y : { -0.17f, 0.17f })
                        cafe.Box(PROP_BLACK_IRON, { side * 0.78f + x - 0.015f, y - 0.015f, 0 },
                                 { side * 0.78f + x + 0.015f, y + 0.015f, 0.43f });
            }
            Solid solid = Post(0, 0, 0.4f, 0.78f, SURFACE_WOOD);
            solid.boxes.push_back(
                { { -1.1f, -1.1f, 2.2f }, { 1.1f, 1.1f, 2.6f }, SURFACE_WOOD }); // it falls on its shade
            Add(look ? "cafetable2" : "cafetable1", 100, cafe, solid, { 60, 80, 0, 1, 0, false, 0.15f });
        }
    }

    void AddMarket() {
        const PropCell cloths[] = { PROP_RED_STRIPES, PROP_BLUE_STRIPES, PROP_CANVAS };
        const PropCell goods[] = { PROP_VEGETABLES, PROP_FISH, PROP_FLOWERS };
        for(int look = 0; look < 3; look++) {
            Shape stall;
            stall.Box(PROP_PALE_WOOD, { -1.5f, -0.9f, 0 }, { 1.5f, -0.1f, 0.8f });
            // Boxes lean towards the customer.
            stall.Quad(goods[look], { -1.45f, -0.95f, 0.82f }, { 1.45f, -0.95f, 0.82f }, { 1.45f, -0.1f, 1.08f },
                       { -1.45f, -0.1f, 1.08f });
            stall.Box(PROP_PALE_WOOD, { -1.5f, -0.12f, 0.8f }, { 1.5f, -0.06f, 1.1f });
            for(float x : { -1.5f, 1.5f })
                for(float y : { -1.1f, 0.9f })
                    stall.Box(PROP_WHITE, { x - 0.03f, y - 0.03f, 0 }, { x + 0.03f, y + 0.03f, y < 0 ? 2.15f : 2.55f });
            stall.TwoSided(cloths[look], { -1.75f, -1.45f, 2.05f }, { 1.75f, -1.45f, 2.05f }, { 1.75f, 1.05f, 2.6f },
                           { -1.75f, 1.05f, 2.6f });
            stall.TwoSided(cloths[look], { -1.75f, -1.45f, 1.82f }, { 1.75f, -1.45f, 1.82f }, { 1.75f, -1.45f, 2.05f },
                           { -1.75f, -1.45f, 2.05f });
            stall.Box(PROP_CRATE, { 0.7f, 0.2f, 0 }, { 1.3f, 0.7f, 0.4f });
            const std::string name = "marketstall" + std::to_string(look + 1);
            FurnitureModel &open = Add(name.c_str(), 150, stall, BoxSolid(stall.mesh, SURFACE_WOOD));
            open.effects.push_back({ ModelEffect::STALL, { 0, -1.9f, 0.5f } });
        }
        // Little flags on a line from house to house.
        Shape bunting;
        constexpr int FLAGS = 22;
        constexpr float SPAN = 15;
        const auto rope = [](float t) { return Vec3{ SPAN * (t - 0.5f), 0, 4 * 0.9f * (t - 0.5f) * (t - 0.5f) }; };
        for(int i = 0; i < FLAGS; i++) {
            const Vec3 a = rope(float(i) / FLAGS), b = rope(float(i + 1) / FLAGS);
            bunting.Bar(PROP_WHITE, a, b, 0.02f);
            const PropCell colours[] = { PROP_RED, PROP_WHITE, PROP_BLUE, PROP_YELLOW };
            const CellArea area = PropArea(colours[i % 4]);
            const Vec3 p = Mix(a, b, 0.12f), q = Mix(a, b, 0.88f), tip = Mix(a, b, 0.5f) - Vec3{ 0, 0.06f, 0.5f };
            bunting.mesh.Triangle("props", p, tip, q, { area.u0, area.v0 }, { area.u1, area.v1 }, { area.u1, area.v0 });
            bunting.mesh.Triangle("props", q, tip, p, { area.u1, area.v0 }, { area.u1, area.v1 }, { area.u0, area.v0 });
        }
        Add("bunting1", 120, bunting, {});
        Shape pole;
        pole.Turned(PROP_WHITE, {}, { { 0.09f, 0 }, { 0.05f, 8 }, { 0.1f, 8.05f }, { 0, 8.2f } }, 8);
        pole.TwoSided(PROP_RED_STRIPES, { 0.06f, 0, 6.9f }, { 1.5f, 0.15f, 7.0f }, { 1.5f, 0.15f, 7.8f },
                      { 0.06f, 0, 7.9f });
        Add("flagpole1", 160, pole, Post(0, 0, 0.08f, 8), FIXED);

        Shape planter;
        planter.Box(PROP_STONE, { -0.8f, -0.4f, 0 }, { 0.8f, 0.4f, 0.5f });
        planter.Box(PROP_FLOWERS, { -0.72f, -0.32f, 0.5f }, { 0.72f, 0.32f, 0.75f });
        Add("planter1", 90, planter, BoxSolid(planter.mesh));
    }

    void AddHarbourThings() {
        Shape bollard;
        bollard.Turned(
            PROP_BLACK_IRON, {},
            { { 0.3f, 0 }, { 0.2f, 0.1f }, { 0.18f, 0.45f }, { 0.3f, 0.55f }, { 0.24f, 0.68f }, { 0, 0.72f } }, 10);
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

    // Small boats that lie at their moorings.
    void AddBoats() {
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
                boat.Quad(hulls[i], edge(k + 1, -1, -0.3f), edge(k, -1, -0.3f), edge(k, -1, deck),
                          edge(k + 1, -1, deck));
                boat.Quad(PROP_PALE_WOOD, edge(k, -1, deck - 0.18f), edge(k, 1, deck - 0.18f),
                          edge(k + 1, 1, deck - 0.18f), edge(k + 1, -1, deck - 0.18f));
            }
            boat.Quad(hulls[i], edge(0, -1, -0.3f), edge(0, 1, -0.3f), edge(0, 1, deck), edge(0, -1, deck));
            boat.Box(PROP_WHITE, { -0.7f, -half * 0.3f, deck - 0.1f }, { 0.7f, half * 0.2f, deck + 1.1f });
            boat.Box(PROP_GLASS, { -0.72f, -half * 0.2f, deck + 0.5f }, { 0.72f, half * 0.215f, deck + 0.95f });
            if(i == 2) { // a sailing boat, her sails put away
                boat.Turned(PROP_PALE_STEEL, { 0, half * 0.25f, deck }, { { 0.07f, 0 }, { 0.04f, 9.5f }, { 0, 9.5f } },
                            6);
                boat.Bar(PROP_CANVAS, { 0, half * 0.2f, deck + 1.5f }, { 0, -half * 0.8f, deck + 1.45f }, 0.3f);
            } else {
                boat.Turned(PROP_WOOD, { 0, half * 0.35f, deck }, { { 0.06f, 0 }, { 0.03f, 3.2f }, { 0, 3.2f } }, 6);
                boat.Bar(PROP_WOOD, { 0, half * 0.35f, deck + 1.2f }, { 0, -half * 0.5f, deck + 2.4f }, 0.06f);
            }
            const std::string name = "mooredboat" + std::to_string(i + 1);
            Add(name.c_str(), 260, boat, BoxSolid(boat.mesh, SURFACE_WOOD));
        }
    }

    void AddBeachThings() {
        Shape ball;
        std::vector<Vec2> outline;
        for(int i = 0; i <= 6; i++)
            outline.push_back({ 0.3f * std::sin(float(i) * PI / 6), 0.3f - 0.3f * std::cos(float(i) * PI / 6) });
        ball.Turned(PROP_BALL, {}, outline, 10);
        Solid round;
        round.spheres.push_back({ 0.3f, { 0, 0, 0.3f }, SURFACE_DEFAULT });
        Add("beachball", 80, ball, round, { 2, 0.2f, 0 });

        for(int i = 0; i < 4; i++) {
            Shape towel;
            towel.Box(PropCell(PROP_TOWEL_A + i), { -0.45f, -0.95f, 0 }, { 0.45f, 0.95f, 0.025f });
            const std::string name = "beachtowel0" + std::to_string(i + 1);
            Add(name.c_str(), 60, towel, BoxSolid(towel.mesh, SURFACE_SAND), { 10, 10, 0 });
        }
        Shape lounger;
        lounger.Box(PROP_PALE_WOOD, { -0.35f, -0.9f, 0.28f }, { 0.35f, 0.4f, 0.34f });
        lounger.Quad(PROP_BLUE_STRIPES, { -0.33f, -0.88f, 0.35f }, { 0.33f, -0.88f, 0.35f }, { 0.33f, 0.4f, 0.35f },
                     { -0.33f, 0.4f, 0.35f });
        lounger.TwoSided(PROP_BLUE_STRIPES, { -0.33f, 0.4f, 0.35f }, { 0.33f, 0.4f, 0.35f }, { 0.33f, 0.95f, 0.85f },
                         { -0.33f, 0.95f, 0.85f });
        for(float x : { -0.32f, 0.32f })
            for(float y : { -0.8f, 0.3f })
                lounger.Box(PROP_PALE_WOOD, { x - 0.03f, y - 0.03f, 0 }, { x + 0.03f, y + 0.03f, 0.28f });
        Add("lounge_wood_up", 80, lounger, BoxSolid(lounger.mesh, SURFACE_WOOD), { 40, 60, 0 });

        Shape castle;
        castle.Box(PROP_SAND, { -0.4f, -0.4f, 0 }, { 0.4f, 0.4f, 0.22f });
        for(float x : { -0.35f, 0.35f })
            for(float y : { -0.35f, 0.35f })
                castle.Turned(PROP_SAND, { x, y, 0 }, { { 0.17f, 0 }, { 0.13f, 0.38f }, { 0, 0.52f } }, 7);
        Add("sandcastle1", 50, castle, BoxSolid(castle.mesh, SURFACE_SAND), { 20, 20, 0, 4, 20, false });

        for(int look = 0; look < 3; look++) { // changing huts
            Shape hut;
            const PropCell paint = look == 0 ? PROP_HULL_WHITE : look == 1 ? PROP_HULL_BLUE : PROP_HULL_RED;
            hut.Box(PROP_OLD_WOOD, { -1.2f, -1.5f, 0 }, { 1.2f, 1.4f, 0.25f });
            hut.Box(paint, { -1, -1, 0.25f }, { 1, 1.3f, 2.3f });
            for(float y : { -1.001f, 1.301f }) {
                const Vec3 a{ -1, y, 2.3f }, b{ 1, y, 2.3f }, c{ 0, y, 3.1f };
                const CellArea area = PropArea(paint);
                if(y < 0)
                    hut.mesh.Triangle("props", a, b, c, { area.u0, area.v1 }, { area.u1, area.v1 },
                                      { area.u1, area.v0 });
                else
                    hut.mesh.Triangle("props", b, a, c, { area.u0, area.v1 }, { area.u1, area.v1 },
                                      { area.u1, area.v0 });
            }
            const PropCell roof = look == 1 ? PROP_RED : PROP_TURQUOISE;
            hut.TwoSided(roof, { 1.2f, -1.25f, 2.12f }, { 1.2f, 1.5f, 2.12f }, { 0, 1.5f, 3.12f },
                         { 0, -1.25f, 3.12f });
            hut.TwoSided(roof, { -1.2f, 1.5f, 2.12f }, { -1.2f, -1.25f, 2.12f }, { 0, -1.25f, 3.12f },
                         { 0, 1.5f, 3.12f });
            hut.Quad(look == 0 ? PROP_BLUE : PROP_WHITE, { -0.4f, -1.02f, 0.25f }, { 0.4f, -1.02f, 0.25f },
                     { 0.4f, -1.02f, 2.1f }, { -0.4f, -1.02f, 2.1f });
            const std::string name = "beachhut" + std::to_string(look + 1);
            Add(name.c_str(), 200, hut, BoxSolid(hut.mesh, SURFACE_WOOD));
        }
    }

    // They swing up and inwards under the ceiling; x looks into the hall. They are found by name.
    void AddGarageDoors() {
        for(const char *name : { "dk_paynspraydoor", "svegrgedoor" }) {
            Shape door;
            const PropCell paint = name[0] == 'd' ? PROP_BLUE : PROP_GREEN;
            door.Box(paint, { -0.05f, -2.58f, -1.725f }, { 0.05f, 2.58f, 1.725f });
            for(float z = -1.225f; z < 1.575f; z += 0.55f)
                door.Box(PROP_PALE_STEEL, { -0.075f, -2.58f, z }, { 0.075f, 2.58f, z + 0.05f });
            Add(name, 160, door, BoxSolid(door.mesh), { 99999, 99999, 0 });
        }
    }

    void AddCampsite() {
        const PropCell cloths[] = { PROP_CANVAS, PROP_TURQUOISE, PROP_ORANGE };
        for(int look = 0; look < 3; look++) {
            Shape tent;
            const PropCell cloth = cloths[look];
            const float wide = 1.3f, back = 2.2f, high = 1.6f;
            tent.TwoSided(cloth, { -wide, back, 0 }, { -wide, -0.4f, 0 }, { 0, -0.4f, high }, { 0, back, high });
            tent.TwoSided(cloth, { wide, -0.4f, 0 }, { wide, back, 0 }, { 0, back, high }, { 0, -0.4f, high });
            const CellArea area = PropArea(cloth), dark = PropArea(PROP_BLACK);
            const Vec3 l{ -wide, 0, 0 }, r{ wide, 0, 0 }, top{ 0, 0, high }, away{ 0, back, 0 };
            tent.mesh.Triangle("props", r + away, l + away, top + away, { area.u0, area.v1 }, { area.u1, area.v1 },
                               { area.u1, area.v0 });
            tent.mesh.Triangle("props", l, r, top, { dark.u0, dark.v1 }, { dark.u1, dark.v1 }, { dark.u1, dark.v0 });
            tent.TwoSided(cloth, { -wide, -0.02f, 0 }, { -0.5f, -0.25f, 0 }, { -0.1f, -0.1f, high * 0.9f },
                          { -0.1f, -0.02f, high * 0.92f });
            const std::string name = "tent" + std::to_string(look + 1);
            Add(name.c_str(), 130, tent, BoxSolid(tent.mesh, SURFACE_DEFAULT));
        }
        Shape home;
        home.Box(PROP_HULL_WHITE, { -2.2f, -1, 0.5f }, { 2.2f, 1, 2.5f });
        home.Box(PROP_TURQUOISE, { -2.21f, -1.01f, 0.8f }, { 2.21f, 1.01f, 1.0f });
        home.Box(PROP_GREY_STEEL, { -2.3f, -1.05f, 2.5f }, { 2.3f, 1.05f, 2.6f });
        for(float side : { -1.0f, 1.0f }) {
            for(float x : { -1.3f, 0.9f })
                home.Quad(PROP_GLASS, { x - side * -0.5f * -1, side * 1.02f, 1.3f },
                          { x - side * -0.5f, side * 1.02f, 1.3f }, { x - side * -0.5f, side * 1.02f, 2.1f },
                          { x - side * -0.5f * -1, side * 1.02f, 2.1f });
            home.Turned(PROP_BLACK, { 0.2f, side * 0.85f, 0 },
                        { { 0.02f, 0 }, { 0.3f, 0.1f }, { 0.3f, 0.5f }, { 0, 0.6f } }, 8);
        }
        home.Quad(PROP_HULL_BLUE, { -0.4f, -1.02f, 0.55f }, { 0.3f, -1.02f, 0.55f }, { 0.3f, -1.02f, 2.3f },
                  { -0.4f, -1.02f, 2.3f });
        home.Bar(PROP_GREY_STEEL, { 2.2f, 0, 0.55f }, { 3.3f, 0, 0.45f }, 0.08f);
        Add("caravan1", 170, home, BoxSolid(home.mesh));

        Shape goal;
        for(float x : { -2.4f, 2.4f })
            goal.Bar(PROP_WHITE, { x, 0, 0 }, { x, 0, 2.1f }, 0.11f);
        goal.Bar(PROP_WHITE, { -2.45f, 0, 2.1f }, { 2.45f, 0, 2.1f }, 0.11f);
        for(float x : { -2.4f, 2.4f })
            goal.Bar(PROP_WHITE, { x, 0, 2.1f }, { x, 1.2f, 0 }, 0.05f);
        Solid posts = Post(-2.4f, 0, 0.07f, 2.1f);
        posts.boxes.push_back({ { 2.33f, -0.07f, 0 }, { 2.47f, 0.07f, 2.1f }, SURFACE_METAL });
        Add("goal1", 140, goal, posts);
    }

    void AddTrees() {
        uint32_t seed = 1;
        for(const TreeModel &tree : TreeModels()) {
            const TreeForm form = FormOf(tree.kind);
            Solid trunk;
            if(form.trunk > 0)
                trunk = Post(0, 0, 0.22f * tree.size, (form.trunk + 2) * tree.size, SURFACE_WOOD);
            models.push_back({ tree.name,
                               DictionaryOf(tree.kind),
                               form.trunk > 0 ? 280.0f : 130.0f,
                               { MakeTree(tree.kind, seed, tree.size) },
                               trunk,
                               form.trunk > 0 ? FIXED : Physics(),
                               {},
                               0,
                               MakeTree(tree.kind, seed, tree.size, true) });
            seed++;
        }
    }
};

std::vector<FurnitureModel> MakeFurniture() {
    Catalogue catalogue, fromAfar;
    catalogue.Make();
    Shape::isForAfar = true;
    fromAfar.Make();
    Shape::isForAfar = false;
    for(size_t i = 0; i < catalogue.models.size(); i++)
        if(catalogue.models[i].coarser.IsEmpty())
            catalogue.models[i].coarser = std::move(fromAfar.models[i].shapes[0]);
    return std::move(catalogue.models);
}

} // namespace democity
