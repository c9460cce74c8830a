#pragma once
#include "base/Image.h"
#include "base/Rotation.h"
#include "formats/Model.h"
#include <map>
#include <string>

// What vehicles are made of before they are cut into the parts that doors, bumpers and damage need.
namespace democity {

enum Stuff : uint8_t {
    PAINT,  // takes the vehicle's first colour
    PAINT2, // takes the second one
    SKIN,   // from the picture that all vehicles share: rubber, chrome, lamps, seats
    GLASS,
    BLUR, // blades too fast to see: the game sets how thick it is, its picture is faint
    NUM_STUFFS
};

// Places on the shared picture.
enum Swatch : uint8_t {
    RUBBER,
    BLACK,
    CHROME,
    STEEL,
    LAMP,
    REAR_LAMP,
    INDICATOR,
    GRILLE,
    PLATE,
    SEAT,
    DASH,
    TYRE,
    RIM,       // with spokes of polished metal
    RIM_PLAIN, // of pressed steel, with a hub cap
    RIM_TRUCK,
    DARK_GLASS,
    WHITE,
    RED,
    BLUE_LIGHT,
    RED_LIGHT,
    TAXI_SIGN,
    POLICE_SIGN,
    MEDIC_SIGN,
    FIRE_SIGN,
    HAZARD,
    WOOD,
    CANVAS,
    CAMOUFLAGE,
    BUS_SIGN,
    AIR_SIGN,
    WINDOWS, // a row of passengers' windows
    CHECKERS,
    BRONZE,
    NUM_SWATCHES
};

struct Face {
    Vec3 pos[3], normal[3];
    Vec2 uv[3]; // inside the swatch, 0 to 1
    Stuff stuff;
    Swatch swatch;
    uint8_t part; // a number of the vehicle's own list
    bool flat;    // edges stay sharp
};

class Shell {
public:
    std::vector<Face> faces;

    // All later faces belong to this.
    void Use(uint8_t part, Stuff stuff, Swatch swatch = WHITE) { m_part = part, m_stuff = stuff, m_swatch = swatch; }
    void Sharp(bool on) { m_flat = on; }

    // Corners counter-clockwise seen from outside; u runs from a to b, v from d to a.
    void Quad(Vec3 a, Vec3 b, Vec3 c, Vec3 d);
    void Triangle(Vec3 a, Vec3 b, Vec3 c);
    // The same on the other side of the vehicle.
    void Quads(Vec3 a, Vec3 b, Vec3 c, Vec3 d);
    void Triangles(Vec3 a, Vec3 b, Vec3 c);

    // A box whose upright and long edges are rounded off by so much.
    void Box(Vec3 low, Vec3 high, float round = 0);
    void Boxes(Vec3 low, Vec3 high, float round = 0); // and its mirror image
    void Tube(Vec3 from, Vec3 to, float radius, float endRadius, int sides, bool caps = true);
    // Cuts through a body, each a ring of equally many points, counter-clockwise as seen from before the first cut.
    void Loft(const std::vector<std::vector<Vec3>> &rings, bool closeStart, bool closeEnd);

    void Move(Vec3 by);
    void Scale(float by);
    // Soft where faces meet at less than this angle, whatever part they belong to.
    void Smooth(float degrees);

    // The faces of a part with its frame's place as the origin; a dent pushes them about.
    ModelGeometry Part(uint8_t part, Vec3 origin, float dent = 0) const;
    bool Has(uint8_t part) const;
    Vec3 Low() const;
    Vec3 High() const;

private:
    uint8_t m_part = 0;
    Stuff m_stuff = PAINT;
    Swatch m_swatch = WHITE;
    bool m_flat = false;

    void Add(Vec3 a, Vec3 b, Vec3 c, Vec2 ua, Vec2 ub, Vec2 uc);
};

inline Vec3 Mirror(Vec3 p) { return { -p.x, p.y, p.z }; }

Vec2 SwatchPoint(Swatch swatch, Vec2 uv);      // on the shared picture
Image PaintVehicleSkin();                      // the shared picture
extern const char *const VEHICLE_TEXTURES;     // its name, and that of its dictionary
extern const char *const SURROUNDINGS_TEXTURE; // in the same dictionary
Image PaintSurroundings();                     // what paint and glass mirror
Image PaintBlur();                             // of a turning rotor
Image PaintPaint();                            // how bright paint is, by height
constexpr float PAINT_HEIGHT = 1.28f;          // m over the road that it shows
extern const char *const PAINT_TEXTURE;
extern const char *const BLUR_TEXTURE;

} // namespace democity
