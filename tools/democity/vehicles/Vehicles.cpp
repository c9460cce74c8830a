/*
 * Writes the data of the whole fleet into the data folder. AddVehicles walks the list of
 * AllVehicles() and gives each its model, a collision record and a line of definition, then adds
 * what they share: textures, wheels, handling and colours, and the flights last. The table of
 * wheels ties three places together: its ids and names go into the definitions, its names and rims
 * into the wheel model, and WheelOf picks the id that a car's own line refers to.
 */
#include "vehicles/Vehicles.h"
#include "art/Paint.h"
#include "base/Format.h"
#include "formats/Textures.h"
#include "vehicles/Flights.h"

namespace democity {

// Wheels are models of their own, one metre across: each vehicle says how large it wants them.
struct Wheel {
    int id;
    const char *name;
    Swatch rim;
};
static constexpr Wheel SPORTS_WHEEL = { 250, "wheel_car", RIM }, TRUCK_WHEEL = { 251, "wheel_truck", RIM_TRUCK },
                       PLAIN_WHEEL = { 252, "wheel_plain", RIM_PLAIN };
static constexpr Wheel wheels[] = { SPORTS_WHEEL, TRUCK_WHEEL, PLAIN_WHEEL };

// Spokes are for those who can pay for them.
static const Wheel &WheelOf(const Vehicle &vehicle) {
    // A std::string, so that == below compares letters and not pointers.
    const std::string owner = vehicle.carClass;
    // Size goes first: a big vehicle gets the truck wheel whatever its class.
    return vehicle.Is(BIG) ? TRUCK_WHEEL : owner == "executive" || owner == "richfamily" ? SPORTS_WHEEL : PLAIN_WHEEL;
}

static Model MakeWheels() {
    Model model;
    model.frames.push_back({ "wheels", -1, {}, {} });
    for(const Wheel &wheel : wheels)
        for(const bool far : { false, true }) {
            const bool truck = wheel.id == TRUCK_WHEEL.id;
            Shell s;
            const float w = truck ? 0.17f : 0.15f;
            const int sides = far ? 8 : 16;
            // Points of a circle around the x axis, from y = -r over the top: with 16 sides, i = 4
            // gives y = 0, z = r. The first point is not repeated at the end.
            const auto ring = [&](float x, float r) {
                std::vector<Vec3> points;
                for(int i = 0; i < sides; i++)
                    points.push_back({ x, -std::cos(float(i) / float(sides) * 2 * PI) * r,
                                       std::sin(float(i) / float(sides) * 2 * PI) * r });
                return points;
            };
            s.Use(0, SKIN, TYRE);
            if(far)
                s.Loft({ ring(-w, 0.5f), ring(w, 0.5f) }, true, false);
            else
                s.Loft({ ring(-w, 0.44f), ring(-w * 0.8f, 0.5f), ring(w * 0.8f, 0.5f), ring(w, 0.45f) }, true, false);
            s.Use(0, SKIN, wheel.rim); // the outer side looks along x
            const std::vector<Vec3> outer = ring(w, far ? 0.5f : 0.45f);
            // The hub lies a little inside the outer edge, which makes the rim a shallow dish.
            const Vec3 hub = { w - (truck ? 0.05f : 0.02f), 0, 0 };
            for(int i = 0; i < sides; i++) {
                // The order i + 1 before i turns the face outwards, and the remainder closes the
                // fan: of 16 sides the last joins points 0 and 15.
                s.Triangle(hub, outer[size_t((i + 1) % sides)], outer[size_t(i)]);
                Face &face = s.faces.back();
                // Maps y and z from -0.5 to 0.5 onto 0 to 1, with z turned over: the hub gets 0.5,
                // 0.5, and a point at z = 0.45 gets v = 0.05.
                for(int k = 0; k < 3; k++)
                    face.uv[k] = { 0.5f + face.pos[k].y, 0.5f - face.pos[k].z };
            }
            s.Smooth(50);
            model.Add(std::string(wheel.name) + (far ? "_l1" : "_l0"), s.Part(0, {}), 0);
        }
    return model;
}

// Seventy colours, in rows of eight from dark to light; 0 and 68 are asked for by number.
static std::string MakeColours() {
    const uint32_t rows[] = {
        0x1E1E22, 0x5A6068, 0x3E5A74, 0x7A1E22, 0xC8A020, 0x2E5A46, 0x30609A, 0x8A5A30, 0x5E5A52
    };
    std::string text = "# colours of paint, by number\ncol\n";
    for(int i = 0; i < 70; i++) {
        // The step within the row says how much light grey is mixed in: 12 is row 1, step 4, so
        // 0.34 of it; step 0 is the row's own colour. The last row stops after six.
        Colour c = Mix(Colour(rows[i / 8]), Colour(0xD8D4CCu), 0.085f * float(i % 8));
        // These replace the mixed colour. Vehicles name them by number, such as 16 and 1 for the
        // fire engine, so a change here repaints them.
        const std::pair<int, uint32_t> fixed[] = { { 0, 0x0A0A0C },  { 1, 0xEEEEEA },  { 16, 0xB8221C },
                                                   { 20, 0xF0B81E }, { 24, 0xE07818 }, { 30, 0x1E3C78 },
                                                   { 36, 0x2E9AB0 }, { 42, 0x5A6040 }, { 45, 0x2A8A6A },
                                                   { 52, 0x6AA0C8 }, { 58, 0x7A2E7A }, { 68, 0xF080B8 } };
        for(const auto &[number, colour] : fixed)
            if(number == i)
                c = Colour(colour);
        const Rgba b = c.ToRgba();
        text += Format("%d %d %d\n", b.r, b.g, b.b);
    }
    text += "end\n# which vehicles wear which: first and second colour\ncar\n";
    for(const Vehicle &v : AllVehicles()) {
        text += v.name;
        for(const auto &pair : v.colours)
            text += Format(" %d %d", pair[0], pair[1]);
        text += "\n";
    }
    return text + "end\n";
}

void AddVehicles(DataFolder &data) {
    SectionFile &definitions = data.Sections("DATA/VEHICLES.IDE");
    // The far version of a car has its own wheels, from 70 m on.
    for(const Wheel &wheel : wheels)
        definitions.Add("objs", "%d, %s, %s, 2, 20, 70, 0", wheel.id, wheel.name, VEHICLE_TEXTURES);
    Bytes collision;
    for(const Vehicle &v : AllVehicles()) {
        data.AddToArchive(std::string(v.name) + ".dff", WriteModel(MakeVehicleModel(v)));
        const Bytes record = WriteCollision(v.name, MakeVehicleCollision(v));
        collision.insert(collision.end(), record.begin(), record.end());
        const std::string kind = v.kind;
        // Ends the definition line, with its own comma in front since the format below adds none.
        // A car with the plain wheel at 0.7 gets ", 252, 0.70"; kinds not named below keep the
        // zeros.
        std::string last = ", 0, 0";
        if(kind == "bike")
            last = Format(", %.0f, %.2f", double(v.built.fork), double(v.built.wheel));
        else if(kind == "car")
            last = Format(", %d, %.2f", WheelOf(v).id, double(v.built.wheel));
        else if(kind == "plane")
            last = ", -1, 1";
        definitions.Add("cars", "%d, %s, %s, %s, %s, %s, %s, %s, %d, 0, %x%s", v.id, v.name, VEHICLE_TEXTURES, v.kind,
                        v.handling, v.key, v.animFile, v.carClass, v.frequency, v.extraRules, last.c_str());
    }
    data.UseInLevel(DataFolder::LEVEL_RESIDENT, "IDE", "DATA/VEHICLES.IDE");
    data.AddFile("models/coll/vehicles.col", std::move(collision));
    data.UseInLevel(DataFolder::LEVEL_RESIDENT, "COLFILE", "models/coll/vehicles.col");
    // Wheels stay loaded, so their picture lies outside the archive; vehicles stream their own copy.
    const Bytes textures = WriteTextureDictionary({ { VEHICLE_TEXTURES, PaintVehicleSkin() },
                                                    { BLUR_TEXTURE, PaintBlur(), TEXTURE_PLAIN },
                                                    { PAINT_TEXTURE, PaintPaint(), TEXTURE_PLAIN },
                                                    { SURROUNDINGS_TEXTURE, PaintSurroundings(), TEXTURE_PLAIN } });
    data.AddToArchive(std::string(VEHICLE_TEXTURES) + ".txd", textures);
    data.AddFile("models/generic/wheels.txd", textures);
    data.UseInLevel(DataFolder::LEVEL_RESIDENT, "TEXDICTION", "models/generic/wheels.txd");
    data.AddFile("models/generic/wheels.dff", WriteModel(MakeWheels()));
    data.UseInLevel(DataFolder::LEVEL_RESIDENT, "MODELFILE", "models/generic/wheels.dff");
    data.AddText("DATA/HANDLING.CFG", MakeHandling());
    data.AddText("DATA/CARCOLS.DAT", MakeColours());
    AddFlights(data);
}

} // namespace democity
