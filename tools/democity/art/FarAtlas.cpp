#include "art/FarAtlas.h"

#include "base/Problem.h"

#include <algorithm>
#include <iterator>

namespace democity {

constexpr int SIZE = 1024, CELL = 128, COLUMNS = SIZE / CELL;

static const char *const sources[] = { "asphalt",   "cobble",     "concrete",  "setts",     "slabs",
                                       "sand",      "soil",       "forest",    "grass",     "rock",
                                       "roof_clay", "roof_slate", "roof_dark", "roof_flat", "pavement" };
static_assert(std::size(sources) == NUM_FAR_COLOURS, "one texture for each FAR_ value, in that order");

static CellArea Area(int cell) {
    constexpr float INSET = 1.0f / SIZE;
    const float u = float(cell % COLUMNS) / COLUMNS, v = float(cell / COLUMNS) / COLUMNS;
    return { u + INSET, v + INSET, u + 1.0f / COLUMNS - INSET, v + 1.0f / COLUMNS - INSET };
}
// Small squares of one colour each fill the last cell.
constexpr int SPOT = 8, SPOTS_A_ROW = CELL / SPOT, SPOTS_CELL = COLUMNS * COLUMNS - 1;

namespace {
struct Spot {
    std::string dictionary, texture;
    CellArea part;
};
} // namespace
static std::vector<Spot> spots;

static Vec2 CornerOf(size_t spot) {
    const int x = int(spot) % SPOTS_A_ROW * SPOT, y = int(spot) / SPOTS_A_ROW * SPOT;
    return { float(SPOTS_CELL % COLUMNS * CELL + x), float(SPOTS_CELL / COLUMNS * CELL + y) };
}

Vec2 FarPoint(const std::string &dictionary, const std::string &texture, CellArea part) {
    const auto isSame = [&](const Spot &s) {
        return s.dictionary == dictionary && s.texture == texture && s.part.u0 == part.u0 && s.part.v0 == part.v0 &&
               s.part.u1 == part.u1 && s.part.v1 == part.v1;
    };
    const size_t spot = size_t(std::find_if(spots.begin(), spots.end(), isSame) - spots.begin());
    if(spot == spots.size())
        spots.push_back({ dictionary, texture, part });
    Require(spot < SPOTS_A_ROW * SPOTS_A_ROW, "the far texture has no room for the colour of %s", texture.c_str());
    return (CornerOf(spot) + Vec2{ SPOT / 2, SPOT / 2 }) * (1.0f / SIZE);
}

// Of what one can see of it.
static Rgba Mean(const Image &image, const CellArea &part) {
    float sum[3] = {}, covered = 0;
    for(int y = int(part.v0 * float(image.height)); y < int(part.v1 * float(image.height)); y++)
        for(int x = int(part.u0 * float(image.width)); x < int(part.u1 * float(image.width)); x++) {
            const Rgba p = image.At(x, y);
            const float alpha = float(p.a);
            sum[0] += float(p.r) * alpha, sum[1] += float(p.g) * alpha, sum[2] += float(p.b) * alpha, covered += alpha;
        }
    const auto mean = [&](float v) { return uint8_t(v / std::max(covered, 1.0f) + 0.5f); };
    return { mean(sum[0]), mean(sum[1]), mean(sum[2]), 255 };
}

CellArea FarWallArea(int sheet, int wall) { return Area(NUM_FAR_COLOURS + sheet * 3 + wall); }

// The lowest rows of a colour's cell show its mean.
constexpr int PLAIN_ROWS = 32;

Vec2 FarPoint(FarColour colour) {
    const CellArea area = Area(colour);
    return { (area.u0 + area.u1) / 2, area.v1 - PLAIN_ROWS * 0.5f / SIZE };
}

CellArea FarRoofArea(const std::string &texture) {
    FarColour colour = FAR_ROOF_FLAT;
    for(FarColour roof : { FAR_ROOF_CLAY, FAR_ROOF_SLATE, FAR_ROOF_DARK })
        if(texture == sources[roof])
            colour = roof;
    CellArea area = Area(colour);
    area.v1 -= float(PLAIN_ROWS) / SIZE;
    return area;
}

static void Shrink(const Image &from, int x0, int y0, int width, int height, Image &to, int toX, int toY, int size) {
    for(int y = 0; y < size; y++)
        for(int x = 0; x < size; x++) {
            const int left = x0 + x * width / size, right = x0 + (x + 1) * width / size;
            const int top = y0 + y * height / size, bottom = y0 + (y + 1) * height / size;
            int r = 0, g = 0, b = 0, count = 0;
            for(int sy = top; sy < bottom; sy++)
                for(int sx = left; sx < right; sx++) {
                    const Rgba p = from.At(sx, sy);
                    r += p.r, g += p.g, b += p.b, count++;
                }
            to.At(toX + x, toY + y) = { uint8_t(r / count), uint8_t(g / count), uint8_t(b / count), 255 };
        }
}

Texture MakeFarTexture(const std::vector<NamedDictionary> &all) {
    Image atlas(SIZE, SIZE, { 128, 128, 128, 255 });
    const auto find = [&](const std::string &name, const std::string &dictionary = "") -> const Image & {
        for(const NamedDictionary &candidate : all)
            if(dictionary.empty() || candidate.name == dictionary)
                for(const Texture &texture : candidate.textures)
                    if(texture.name == name)
                        return texture.image;
        Fail("the far texture needs %s", name.c_str());
    };
    for(size_t i = 0; i < spots.size(); i++) {
        const Vec2 corner = CornerOf(i);
        const Rgba colour = Mean(find(spots[i].texture, spots[i].dictionary), spots[i].part);
        for(int k = 0; k < SPOT * SPOT; k++)
            atlas.At(int(corner.x) + k % SPOT, int(corner.y) + k / SPOT) = colour;
    }
    for(int i = 0; i < NUM_FAR_COLOURS; i++) {
        const Image &source = find(sources[i]);
        const int x = i % COLUMNS * CELL, y = i / COLUMNS * CELL;
        Shrink(source, 0, 0, source.width, source.height, atlas, x, y, CELL);
        Image mean(1, 1);
        Shrink(source, 0, 0, source.width, source.height, mean, 0, 0, 1);
        for(int row = CELL - PLAIN_ROWS; row < CELL; row++)
            for(int column = 0; column < CELL; column++)
                atlas.At(x + column, y + row) = mean.At(0, 0);
    }
    for(size_t sheet = 0; sheet < FacadeSheets().size(); sheet++)
        for(int wall = 0; wall < 3; wall++) {
            const Image &source = find(FacadeSheets()[sheet].name);
            const int cell = NUM_FAR_COLOURS + int(sheet) * 3 + wall, size = source.width / NUM_WALL_CELLS;
            Require(cell < SPOTS_CELL, "the far texture is full");
            for(int i = 0; i < FAR_WINDOWS * FAR_WINDOWS; i++) {
                const int part = CELL / FAR_WINDOWS;
                const bool isGroundFloor = i >= FAR_STOREYS * FAR_WINDOWS;
                const int look = isGroundFloor    ? i % FAR_WINDOWS == 2 ? WALL_DOOR : WALL_SHOP
                                 : i * 7 % 5 == 0 ? WALL_WINDOW_RICH
                                                  : WALL_WINDOW;
                Shrink(source, look * size, wall * size, size, size, atlas,
                       cell % COLUMNS * CELL + i % FAR_WINDOWS * part, cell / COLUMNS * CELL + i / FAR_WINDOWS * part,
                       part);
            }
        }
    return { "far", std::move(atlas) };
}

} // namespace democity
