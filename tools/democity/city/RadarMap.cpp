#include "city/RadarMap.h"

#include "art/Paint.h"
#include "base/Format.h"
#include "formats/Textures.h"

#include <algorithm>
#include <string_view>

namespace democity {

constexpr float TILE = 500, MAP_EDGE = 2000; // m
constexpr int TILES = 8, PIXELS = 256;       // of a tile
constexpr int SAMPLES = 2;                   // each way, for every pixel

struct Ink {
    const char *texture; // that it begins with
    uint32_t colour;
    bool isHouse;
};

// The first line that fits counts. What is not in the list is a house of some kind.
static const Ink inks[] = {
    { "street", 0xFBF7EC, false },    { "oldstreet", 0xFBF7EC, false }, { "asphalt", 0xFBF7EC, false },
    { "oldsetts", 0xFBF7EC, false },  { "taxiway", 0xE4E2DC, false },   { "runway", 0xE4E2DC, false },
    { "pavement", 0xE6DCC6, false },  { "grass", 0xAEC48A, false },     { "forest", 0x8CA873, false },
    { "beds", 0xC2C98E, false },      { "sand", 0xEEDFB0, false },      { "rock", 0xB9AE9C, false },
    { "gravel", 0xEFE8D4, false },    { "court", 0xD8A07C, false },     { "roof_clay", 0xC9805F, true },
    { "roof_slate", 0x8C9AA8, true }, { "roof_dark", 0x8E7C72, true },  { "roof_flat", 0xB0A89E, true },
    { "cobble", 0xD8CDB8, false },    { "setts", 0xE2D7C0, false },     { "slabs", 0xDDD6C8, false },
    { "concrete", 0xD2CEC4, false },  { "quaywall", 0xB9AE9C, false },  { "", 0xA39A90, true },
};
constexpr uint32_t WATER = 0x86B0C4;

class MapPainter {
public:
    // Its north-western corner, and its size in pixels.
    MapPainter(Vec2 corner, Vec2 pixelsPerMetre, int width, int height)
        : m_corner(corner), m_scale(pixelsPerMetre * SAMPLES), m_width(width * SAMPLES), m_height(height * SAMPLES),
          m_heights(size_t(m_width) * size_t(m_height), SEA), m_inks(m_heights.size(), -1) {}

    void Add(const Town &town) {
        for(const Piece &piece : town.pieces)
            if(!piece.isFoliage)
                Add(piece.mesh);
        Flood(POND, POND_SIZE * 1.2f, POND_LEVEL - 0.5f);
    }

    Image Cut(int left, int top, int size) const {
        Image image(size, size);
        for(int y = 0; y < size; y++)
            for(int x = 0; x < size; x++) {
                Colour sum(0, 0, 0);
                for(int k = 0; k < SAMPLES * SAMPLES; k++) {
                    const Colour c = At((left + x) * SAMPLES + k % SAMPLES, (top + y) * SAMPLES + k / SAMPLES);
                    sum = { sum.r + c.r, sum.g + c.g, sum.b + c.b };
                }
                image.At(x, y) = (sum * (1.0f / (SAMPLES * SAMPLES))).WithAlpha(1).ToRgba();
            }
        return image;
    }

private:
    static constexpr float SEA = 5.6f;

    void Add(const Mesh &mesh) {
        std::vector<int> ink;
        for(const std::string &texture : mesh.textures)
            ink.push_back(int(std::find_if(std::begin(inks), std::end(inks),
                                           [&](const Ink &i) { return texture.starts_with(i.texture); }) -
                              std::begin(inks)));
        for(const MeshFace &f : mesh.faces)
            Fill(mesh.vertices[f.a].pos, mesh.vertices[f.b].pos, mesh.vertices[f.c].pos, ink[f.texture]);
    }

    // Water above the sea.
    void Flood(Vec2 middle, Vec2 size, float level) {
        for(int y = 0; y < m_height; y++)
            for(int x = 0; x < m_width; x++) {
                const Vec2 d = m_corner + Vec2{ float(x) / m_scale.x, -float(y) / m_scale.y } - middle;
                const size_t pixel = size_t(y) * size_t(m_width) + size_t(x);
                if(std::abs(d.x) < size.x && std::abs(d.y) < size.y && m_heights[pixel] < level)
                    m_inks[pixel] = -1;
            }
    }

    void Fill(Vec3 a, Vec3 b, Vec3 c, int ink) {
        const auto flat = [&](Vec3 p) {
            return Vec2{ (p.x - m_corner.x) * m_scale.x, (m_corner.y - p.y) * m_scale.y };
        };
        const Vec2 p = flat(a), q = flat(b), r = flat(c);
        const float area = Cross(q - p, r - p);
        if(area > -1e-3f) // upright, or seen from below: y runs downwards here
            return;
        const int x0 = std::max(0, int(std::min({ p.x, q.x, r.x }))),
                  y0 = std::max(0, int(std::min({ p.y, q.y, r.y })));
        const int x1 = std::min(m_width - 1, int(std::max({ p.x, q.x, r.x }))),
                  y1 = std::min(m_height - 1, int(std::max({ p.y, q.y, r.y })));
        for(int y = y0; y <= y1; y++)
            for(int x = x0; x <= x1; x++) {
                const Vec2 at = Vec2{ float(x) + 0.5f, float(y) + 0.5f } - p;
                const float v = Cross(at, r - p) / area, w = Cross(q - p, at) / area;
                if(v < 0 || w < 0 || v + w > 1)
                    continue;
                const float height = a.z + (b.z - a.z) * v + (c.z - a.z) * w;
                const size_t pixel = size_t(y) * size_t(m_width) + size_t(x);
                if(height > m_heights[pixel])
                    m_heights[pixel] = height, m_inks[pixel] = int8_t(ink);
            }
    }

    // Houses have a dark outline.
    Colour At(int x, int y) const {
        const auto ink = [&](int dx, int dy) {
            return m_inks[size_t(std::clamp(y + dy, 0, m_height - 1)) * size_t(m_width) +
                          size_t(std::clamp(x + dx, 0, m_width - 1))];
        };
        const int own = ink(0, 0);
        const Colour colour(own < 0 ? WATER : inks[own].colour);
        if(own < 0 || !inks[own].isHouse)
            return colour;
        for(const auto &[dx, dy] : { std::pair{ 1, 0 }, { -1, 0 }, { 0, 1 }, { 0, -1 } })
            if(const int other = ink(dx, dy); other < 0 || !inks[other].isHouse)
                return colour * 0.62f;
        return colour;
    }

    Vec2 m_corner, m_scale;
    int m_width, m_height;
    std::vector<float> m_heights;
    std::vector<int8_t> m_inks;
};

void WriteRadarMap(const Town &town, MapWriter &map) {
    constexpr int LEFT = 2, TOP = 3, COLUMNS = 4, ROWS = 2; // tiles with land
    MapPainter painter({ LEFT * TILE - MAP_EDGE, MAP_EDGE - TOP * TILE }, { PIXELS / TILE, PIXELS / TILE },
                       COLUMNS * PIXELS, ROWS * PIXELS);
    painter.Add(town);
    for(int row = 0; row < TILES; row++)
        for(int column = 0; column < TILES; column++) {
            const bool isLand = column >= LEFT && column < LEFT + COLUMNS && row >= TOP && row < TOP + ROWS;
            const std::string name = Format("radar%02d", row * TILES + column);
            Texture tile{ name, Image(16, 16, Colour(WATER).ToRgba()) };
            if(isLand)
                tile.image = painter.Cut((column - LEFT) * PIXELS, (row - TOP) * PIXELS, PIXELS);
            map.AddDictionary(name, WriteTextureDictionary({ tile }));
        }
}

std::vector<Texture> MakeMenuMap(const Town &town) {
    // What the game takes its menu map to show; not quite a square, and not quite round the origin.
    constexpr float WEST = -2220.15f, NORTH = 1666.8f, WIDE = 1199.04f, HIGH = 1191.54f; // m
    constexpr int SIZE = 512;
    MapPainter painter({ WEST + WIDE, NORTH - HIGH }, { SIZE / WIDE, SIZE / HIGH }, 2 * SIZE,
                       SIZE); // the two with land
    painter.Add(town);
    std::vector<Texture> pieces;
    for(const char *row : { "mapTop0", "mapMid0", "mapBot0" })
        for(int column = 0; column < 3; column++) {
            const bool isLand = std::string_view(row) == "mapMid0" && column > 0;
            pieces.push_back(
                { row + std::to_string(column + 1),
                  isLand ? painter.Cut((column - 1) * SIZE, 0, SIZE) : Image(16, 16, Colour(WATER).ToRgba()),
                  TEXTURE_BLOCKS, false });
        }
    return pieces;
}

} // namespace democity
