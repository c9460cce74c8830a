#pragma once

#include "city/Town.h"
#include "formats/Model.h"
#include "formats/Textures.h"

namespace democity {

// A picture of the whole town from above: the light that its street lamps throw on the ground, seen near and far.
class LampLight {
public:
    explicit LampLight(const Town &town);

    static constexpr const char *TEXTURE = "lamplight";
    static bool IsLit(const Piece &piece) { return piece.dictionary == "street" || piece.dictionary == "ground"; }
    Texture MakeTexture() const { return { TEXTURE, m_image, TEXTURE_PLAIN, false }; }
    // A second texture for all materials. The geometry's positions are relative to the origin.
    void Add(ModelGeometry &geometry, Vec3 origin) const;

private:
    bool StandsAbove(Vec3 p) const;

    const GroundIndex &m_ground;
    Vec2 m_low;
    float m_size = 1; // m a side
    Image m_image;
};

} // namespace democity
