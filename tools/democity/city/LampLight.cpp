/*
 * Adds up the light of the street lamps in a square picture of the town from above, then lays that
 * picture over models as a second texture. The constructor does all the painting: it sizes the
 * square by the lit pieces, gathers the light of each placed lamp in floats and squeezes the sums
 * into bytes. Add only works out where a model's corners fall in the square, and sends whatever
 * stands clear of the ground to one black pixel.
 */
#include "city/LampLight.h"

#include "base/Polygons.h"
#include "city/Furniture.h"

#include <algorithm>
#include <cmath>

namespace democity {

static constexpr int PIXELS = 1024;

static std::map<std::string, std::vector<ModelEffect>> LampsByModel() {
    std::map<std::string, std::vector<ModelEffect>> lamps;
    for(const FurnitureModel &model : MakeFurniture())
        for(const ModelEffect &effect : model.effects)
            if(effect.kind == ModelEffect::LAMP)
                lamps[model.name].push_back(effect);
    return lamps;
}

// Keeps a reference to the town's ground, which StandsAbove reads later, so the town must outlive
// this object.
LampLight::LampLight(const Town &town) : m_ground(town.ground), m_image(PIXELS, PIXELS) {
    Bounds lit;
    for(const Piece &piece : town.pieces)
        if(IsLit(piece))
            for(const MeshVertex &v : piece.mesh.vertices)
                lit.Include(v.pos.Flat());
    m_low = lit.low;
    // The longer side serves both ways, so one scale fits x and y.
    m_size = std::max(lit.high.x - lit.low.x, lit.high.y - lit.low.y);

    const auto lamps = LampsByModel();
    std::vector<Vec3> light(size_t(PIXELS) * PIXELS);
    for(const Furniture &thing : town.furniture) {
        const auto found = lamps.find(thing.model);
        if(found == lamps.end())
            continue;
        const float c = std::cos(thing.heading), s = std::sin(thing.heading);
        for(const ModelEffect &lamp : found->second) {
            const Vec2 place{ thing.pos.x + c * lamp.pos.x - s * lamp.pos.y,
                              thing.pos.y + s * lamp.pos.x + c * lamp.pos.y };
            // At least 2 m of height keeps the divisor below from reaching zero right under a
            // lamp.
            const float perPixel = m_size / PIXELS, height = std::max(lamp.pos.z, 2.0f), reach = lamp.reach * 1.6f;
            const int x0 = int((place.x - reach - m_low.x) / perPixel),
                      x1 = int((place.x + reach - m_low.x) / perPixel);
            const int y0 = int((place.y - reach - m_low.y) / perPixel),
                      y1 = int((place.y + reach - m_low.y) / perPixel);
            // Lamps near the border reach past the picture, so the range is cut to it.
            for(int y = std::max(y0, 0); y <= std::min(y1, PIXELS - 1); y++)
                for(int x = std::max(x0, 0); x <= std::min(x1, PIXELS - 1); x++) {
                    const float dx = m_low.x + (float(x) + 0.5f) * perPixel - place.x;
                    const float dy = m_low.y + (float(y) + 0.5f) * perPixel - place.y;
                    // Falls to zero at the reach, which leaves the corners of the box unlit.
                    const float flat = dx * dx + dy * dy, edge = std::max(0.0f, 1 - flat / (reach * reach));
                    const float slant = height / std::sqrt(flat + height * height); // as the ground sees it
                    // With a lamp 4 m up and a spot 3 m aside, slant is 4/5 and its cube 0.512.
                    const float strength = slant * slant * slant * edge * 0.8f;
                    light[size_t(y) * PIXELS + size_t(x)] +=
                        Vec3{ float(lamp.colour.r), float(lamp.colour.g), float(lamp.colour.b) } * strength;
                }
        }
    }
    for(size_t i = 0; i < light.size(); i++) {
        constexpr float MOST = 100; // near by, each lamp adds its own pool of light
        // Sums of 0, 100 and 200 give 0, 70 and 91, so overlapping pools still brighten but never
        // pass MOST.
        const auto level = [](float v) { return uint8_t(MOST * (1 - std::exp(-1.2f * v / MOST)) + 0.5f); };
        m_image.pixels[i] = { level(light[i].x), level(light[i].y), level(light[i].z), 255 };
    }
    // Must follow the loop, which writes this pixel too; Add points at its centre.
    m_image.At(0, 0) = { 0, 0, 0, 255 }; // for what no lamp lights
}

bool LampLight::StandsAbove(Vec3 p) const {
    constexpr float NOWHERE = -100;
    const float ground = m_ground.At(p.Flat(), NOWHERE);
    return ground != NOWHERE && p.z > ground + 1;
}

void LampLight::Add(ModelGeometry &geometry, Vec3 origin) const {
    // Triangles find these by the index of the position, so lightUvs must come in empty.
    for(Vec3 p : geometry.positions)
        geometry.lightUvs.push_back({ (p.x + origin.x - m_low.x) / m_size, (p.y + origin.y - m_low.y) / m_size });
    // Far versions bring their trees, which are as dark as the near ones.
    for(const ModelTriangle &triangle : geometry.triangles)
        if(std::ranges::any_of(triangle.v, [&](auto i) { return StandsAbove(geometry.positions[i] + origin); }))
            for(const auto i : triangle.v)
                geometry.lightUvs[i] = { 0.5f / PIXELS, 0.5f / PIXELS };
    for(ModelMaterial &material : geometry.materials)
        material.plugins.push_back(SecondTexture(TEXTURE));
}

} // namespace democity
