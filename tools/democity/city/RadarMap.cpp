#include "city/RadarMap.h"

#include "art/Paint.h"
#include "formats/Textures.h"

#include <algorithm>
#include <cstdio>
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

class RadarPainter {
public:
    // Corner of the picture, and its size in tiles.
    RadarPainter(int column, int row, int columns, int rows)
        : m_left(float(column) * TILE - MAP_EDGE), m_top(MAP_EDGE - float(row) * TILE),
          m_width(columns * PIXELS * SAMPLES), m_height(rows * PIXELS * SAMPLES),
          m_heights(size_t(m_width) * size_t(m_height), SEA), m_inks(m_heights.size(), -1) {}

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
        const float scale = float(PIXELS * SAMPLES) / TILE;
        for(int y = 0; y < m_height; y++)
            for(int x = 0; x < m_width; x++) {
                const Vec2 d = Vec2{ m_left + float(x) / scale, m_top - float(y) / scale } - middle;
                const size_t pixel = size_t(y) * size_t(m_width) + size_t(x);
                if(std::abs(d.x) < size.x && std::abs(d.y) < size.y && m_heights[pixel] < level)
                    m_inks[pixel] = -1;
            }
    }

    Image Tile(int column, int row) const {
        Image image(PIXELS, PIXELS);
        for(int y = 0; y < PIXELS; y++)
            for(int x = 0; x < PIXELS; x++) {
                Colour sum(0, 0, 0);
                for(int k = 0; k < SAMPLES * SAMPLES; k++) {
                    const Colour c =
                        At((column * PIXELS + x) * SAMPLES + k % SAMPLES, (row * PIXELS + y) * SAMPLES + k / SAMPLES);
                    sum = { sum.r + c.r, sum.g + c.g, sum.b + c.b };
                }
                image.At(x, y) = (sum * (1.0f / (SAMPLES * SAMPLES))).WithAlpha(1).ToRgba();
            }
        return image;
    }

private:
    static constexpr float SEA = 5.6f;

    void Fill(Vec3 a, Vec3 b, Vec3 c, int ink) {
        const float scale = float(PIXELS * SAMPLES) / TILE;
        const auto flat = [&](Vec3 p) { return Vec2{ (p.x - m_left) * scale, (m_top - p.y) * scale }; };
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

    float m_left, m_top;
    int m_width, m_height;
    std::vector<float> m_heights;
    std::vector<int8_t> m_inks;
};

void WriteRadarMap(const Town &town, MapWriter &map) {
    constexpr int LEFT = 2, TOP = 3, COLUMNS = 4, ROWS = 2; // tiles with land
    RadarPainter painter(LEFT, TOP, COLUMNS, ROWS);
    for(const Piece &piece : town.pieces)
        if(!piece.isFoliage)
            painter.Add(piece.mesh);
    painter.Flood(POND, POND_SIZE * 1.2f, POND_LEVEL - 0.5f);
    for(int row = 0; row < TILES; row++)
        for(int column = 0; column < TILES; column++) {
            const bool isLand = column >= LEFT && column < LEFT + COLUMNS && row >= TOP && row < TOP + ROWS;
            char name[16];
            std::snprintf(name, sizeof name, "radar%02d", row * TILES + column);
            Texture tile{ name, Image(16, 16, Colour(WATER).ToRgba()) };
            if(isLand)
                tile.image = painter.Tile(column - LEFT, row - TOP);
            map.AddDictionary(name, WriteTextureDictionary({ tile }));
        }
}

} // namespace democity
