/*
 * Measures how much each coarse model differs from the detailed one it replaces, at the distance
 * where it does so. FindPairs matches the two by name and brings their points into the world; Run
 * then loads the textures in one thread and lets Compare draw and measure the pairs in parallel.
 * Each pair carries its own results, which give the order, the report, the sheet of pictures and
 * the number returned. Depths here grow towards the viewer, and 0 marks a pixel that counts as
 * sky.
 */
#include "view/FarPairs.h"

#include "art/Lettering.h"
#include "base/Parallel.h"
#include "base/Problem.h"
#include "view/Raster.h"
#include "view/TextureStore.h"

#include <algorithm>
#include <cstdio>

namespace democity {

constexpr float PIXELS_WIDE = 1280, VIEW = 1.4f; // the screen, and how wide the view is at 1 m
constexpr int NUM_SIDES = 4;
constexpr float PITCH = 9;                                         // degrees from above
constexpr float MOST_TONE = 50, MOST_SIZE = 1.7f, LEAST_AREA = 60; // pixels: smaller things are specks
// Depth is MIDDLE_DEPTH less the distance along the view from the middle of the model, so it stays
// above 0 as long as points lie less than 2000 m behind that middle.
constexpr float SEA = 5.5f, MIDDLE_DEPTH = 2000;
constexpr Vec3 SKY{ 0.68f, 0.82f, 0.93f }, NOON{ 0.5f, 0.5f, 0.52f }, NIGHT{ 0.07f, 0.08f, 0.14f };

namespace {

// A model where it stands.
struct Thing {
    const ReadDefinition *definition;
    ReadAtomic shape; // in the world
};

struct Pair {
    std::string name;
    float distance; // m, where the far version takes over
    std::vector<Thing> near;
    Thing far;
    float tone = 0, size = 1;        // the difference of their colours, of 255; how many times as large one is
    std::array<Image, 2> pictures{}; // near and far, from the side where they differ most

    // Both are measured by their limits: tone 25 and size 1.7 give 1.5. IsWrong asks for one limit
    // alone, so tone 55 with size 1 is wrong at 1.69, while tone 40 with size 1.6 is not, at 1.74.
    float Difference() const { return tone / MOST_TONE + size / MOST_SIZE; }
    bool IsWrong() const { return tone > MOST_TONE || size > MOST_SIZE; }
};

class Comparison {
public:
    Comparison(const ReadFolder &folder) : m_folder(folder), m_textures(folder) {}

    std::vector<Pair> Run() {
        std::vector<Pair> pairs = FindPairs();
        for(const Pair &pair : pairs) { // the store is filled by one thread
            FindTextures(pair.far);
            for(const Thing &thing : pair.near)
                FindTextures(thing);
        }
        // Each task writes to its own pair, and the store has been asked for the textures that Add
        // will look up.
        InParallel(pairs.size(), [&](size_t i) { Compare(pairs[i]); });
        std::sort(pairs.begin(), pairs.end(),
                  [](const Pair &a, const Pair &b) { return a.Difference() > b.Difference(); });
        return pairs;
    }

private:
    static bool IsFar(const ReadDefinition &definition) { return definition.distances.back() > 300; }

    void FindTextures(const Thing &thing) {
        // Add uses the textures without a check for null, so each one must be found here first.
        for(const ReadMaterial &material : thing.shape.materials)
            Require(m_textures.Find(thing.definition->dictionary, material.texture), "%s: no texture %s",
                    thing.definition->name.c_str(), material.texture.c_str());
    }

    // A far version is named like its detailed model from the fourth letter on.
    std::vector<Pair> FindPairs() const {
        // Where several placements share a name, the last one counts. substr throws for names of
        // fewer than three letters.
        std::map<std::string, const ReadPlacement *> detailed;
        std::vector<const ReadPlacement *> trees;
        for(const ReadPlacement &placement : m_folder.placements) {
            if(!IsFar(m_folder.definitions.at(placement.id)))
                detailed[placement.name.substr(3)] = &placement;
            if(placement.name.starts_with("veg_"))
                trees.push_back(&placement);
        }
        std::vector<Pair> pairs;
        for(const ReadPlacement &placement : m_folder.placements) {
            const auto near = detailed.find(placement.name.substr(3));
            if(!IsFar(m_folder.definitions.at(placement.id)) || near == detailed.end())
                continue;
            const float distance = m_folder.definitions.at(near->second->id).distances.back();
            Pair pair{ near->first, distance, {}, Read(placement, distance) };
            // The detailed model must come first: Compare frames the picture by near[0], and the
            // report counts its triangles.
            pair.near.push_back(Read(*near->second, distance));
            for(const ReadPlacement *tree : trees) // from afar they are a part of the land
                if(HasTopOver(pair.far.shape, tree->place.pos.Flat()))
                    pair.near.push_back(Read(*tree, distance));
            pairs.push_back(std::move(pair));
        }
        return pairs;
    }

    // Height is left out: a corner of the far shape within 2 cm of the tree's place, seen from
    // above, means that the tree is part of it.
    static bool HasTopOver(const ReadAtomic &shape, Vec2 place) {
        return std::any_of(shape.positions.begin(), shape.positions.end(),
                           [place](Vec3 p) { return (p.Flat() - place).Length() < 0.02f; });
    }

    Thing Read(const ReadPlacement &placement, float distance) const {
        const ReadDefinition &definition = m_folder.definitions.at(placement.id);
        const std::string file = Lower(definition.name) + ".dff";
        ReadModel model = ReadModelFile(m_folder.archive.at(file), file);
        // Takes the first level that reaches as far as the distance, or the last if none does:
        // with distances 100 and 300, level 0 serves at 100 and level 1 at 300.
        size_t level = 0;
        while(level + 1 < definition.distances.size() && definition.distances[level] < distance)
            level++;
        Thing thing{ &definition, std::move(model.atomics.at(level)) };
        // From the atomic's own place to the model, then from the model to the world.
        for(Vec3 &p : thing.shape.positions)
            p = placement.place.Point(thing.shape.place.Point(p));
        return thing;
    }

    // From far away all rays are parallel.
    struct View {
        Vec3 middle, forward, right, up;
        float perPixel; // m
        int size;       // pixels

        View(const std::vector<Vec3> &positions, float heading, float distance) {
            Vec3 low{ 1e9f, 1e9f, 1e9f }, high = low * -1;
            // What lies under water counts as at its surface, so that it does not enlarge the
            // picture.
            for(Vec3 p : positions)
                p.z = std::max(p.z, SEA), low = Lowest(low, p), high = Highest(high, p);
            const float p = PITCH * PI / 180;
            middle = (low + high) * 0.5f;
            forward = { std::sin(heading) * std::cos(p), std::cos(heading) * std::cos(p), -std::sin(p) };
            right = { std::cos(heading), -std::sin(heading), 0 }, up = Cross(right, forward);
            perPixel = distance * VIEW / PIXELS_WIDE;
            // The diagonal fits from each side, with 12 pixels to spare. At 300 m a pixel is 0.328
            // m, so a diagonal of 65.7 m gives 212. Larger things are cut off at 640, but both
            // versions in the same way.
            size = std::clamp(int((high - low).Length() / perPixel) + 12, 16, 640);
        }
    };

    void Add(const Thing &thing, const View &view, std::vector<ScreenTriangle> &solid,
             std::vector<ScreenTriangle> &seeThrough) {
        const ReadAtomic &shape = thing.shape;
        for(const ReadMesh &mesh : shape.meshes) {
            const ReadTexture *texture =
                m_textures.Find(thing.definition->dictionary, shape.materials[size_t(mesh.material)].texture);
            for(size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
                ScreenTriangle t;
                t.texture = texture, t.distance = 0;
                for(size_t k = 0; k < 3; k++) {
                    const uint32_t index = mesh.indices[i + k];
                    const Vec3 d = shape.positions[index] - view.middle;
                    const Rgba c = shape.colours[index];
                    const Vec2 uv = shape.uvs[index];
                    t.v[k] = { float(view.size) / 2 + Dot(d, view.right) / view.perPixel,
                               float(view.size) / 2 - Dot(d, view.up) / view.perPixel,
                               MIDDLE_DEPTH - Dot(d, view.forward),
                               uv.x,
                               uv.y,
                               float(c.r) / 255,
                               float(c.g) / 255,
                               float(c.b) / 255 };
                    // The sum of three corners will do, since it is only compared with other sums.
                    t.distance += Dot(d, view.forward);
                }
                (texture->alpha ? seeThrough : solid).push_back(t);
            }
        }
    }

    Frame Draw(const std::vector<Thing> &things, const View &view, Vec3 ambient) {
        std::vector<ScreenTriangle> solid, seeThrough;
        for(const Thing &thing : things)
            Add(thing, view, solid, seeThrough);
        // Blending needs the farthest first, over solid things that are already there.
        std::stable_sort(seeThrough.begin(), seeThrough.end(),
                         [](const ScreenTriangle &a, const ScreenTriangle &b) { return a.distance > b.distance; });
        Frame frame(view.size, view.size, true);
        std::fill(frame.colours.begin(), frame.colours.end(), SKY);
        Light light;
        light.ambient = ambient;
        PaintTriangles(frame, solid, 0, view.size, false, light);
        PaintTriangles(frame, seeThrough, 0, view.size, true, light);
        Flood(frame, view);
        return frame;
    }

    // The sea hides what lies below it.
    static void Flood(Frame &frame, const View &view) {
        for(int y = 0; y < view.size; y++) {
            const float above = (float(view.size) / 2 - float(y) - 0.5f) * view.perPixel;
            // Follows the ray of this row to the height of the sea: with the middle at 15.5 m and
            // above = 0 it falls 10 m in 63.9 m, so the depth is 1936.1. The view looks down by
            // PITCH, so forward.z is not 0, and right has no z, so one value serves the whole row.
            const float sea = MIDDLE_DEPTH - (SEA - view.middle.z - view.up.z * above) / view.forward.z;
            for(int x = 0; x < view.size; x++) {
                const size_t i = size_t(y) * size_t(view.size) + size_t(x);
                // A depth of 0 takes the pixel out of what Looks counts.
                if(frame.depths[i] < sea)
                    frame.colours[i] = SKY, frame.depths[i] = 0;
            }
        }
    }

    // What covers the sky: its mean colour, and how many pixels.
    struct Looks {
        Vec3 colour;
        float area = 0;

        explicit Looks(const Frame &frame) {
            for(size_t i = 0; i < frame.colours.size(); i++)
                if(frame.depths[i] > 0)
                    colour += frame.colours[i], area++;
            // The mean, scaled to 255; an empty picture divides by 1 instead of 0.
            colour = colour * (255 / std::max(area, 1.0f));
        }
    };

    void Compare(Pair &pair) {
        float worst = -1;
        // Eight views, 45 degrees apart, with noon and night in turn: four sides get the one and
        // the four between them the other.
        for(int i = 0; i < 2 * NUM_SIDES; i++) {
            const View view(pair.near[0].shape.positions, 0.5f + PI * float(i) / NUM_SIDES, pair.distance);
            const Vec3 ambient = i % 2 ? NIGHT : NOON;
            const Frame near = Draw(pair.near, view, ambient), far = Draw({ pair.far }, view, ambient);
            const Looks a(near), b(far);
            // Skipped only if both are specks: a version that vanishes beside a large one must
            // count.
            if(std::max(a.area, b.area) < LEAST_AREA)
                continue;
            const float tone = (a.colour - b.colour).Length() * (i % 2 ? 1.5f : 1); // where all is dark, little is much
            // The 10 pixels keep small areas from weighing too much and the divisor above 0: 100
            // against 60 gives 1.57, 60 against none gives 7.
            const float size = (std::max(a.area, b.area) + 10) / (std::min(a.area, b.area) + 10);
            // The worst tone and the worst size may come from different views; the pictures come
            // from the view with the highest sum.
            pair.tone = std::max(pair.tone, tone), pair.size = std::max(pair.size, size);
            if(const float both = tone / MOST_TONE + size / MOST_SIZE; both > worst)
                worst = both, pair.pictures = { near.Shrunk(1), far.Shrunk(1) };
        }
    }

    const ReadFolder &m_folder;
    TextureStore m_textures;
};

} // namespace

static void SaveSheet(const std::vector<Pair> &pairs, const std::string &path) {
    constexpr int COLUMNS = 6, TILE = 210; // each the near one, and the far one on its right
    constexpr size_t MOST_PAIRS = 60;
    const size_t count = std::min(pairs.size(), MOST_PAIRS);
    // Rounded up to whole rows: 13 pairs need 3.
    Canvas sheet(COLUMNS * 2 * TILE, int(count + COLUMNS - 1) / COLUMNS * TILE, Colour(0xFFFFFF));
    for(size_t i = 0; i < count; i++)
        for(size_t k = 0; k < 2; k++) {
            const Image &picture = pairs[i].pictures[k];
            const int left = (int(i) % COLUMNS * 2 + int(k)) * TILE, top = int(i) / COLUMNS * TILE;
            // Pictures over 208 pixels show their middle: of 640, 216 are skipped on each side.
            const int size = std::min(picture.width, TILE - 2), skip = (picture.width - size) / 2;
            for(int y = 0; y < size; y++)
                for(int x = 0; x < size; x++) {
                    const Rgba p = picture.At(x + skip, y + skip);
                    sheet.At(left + x, top + y) = Colour(float(p.r) / 255, float(p.g) / 255, float(p.b) / 255);
                }
            if(k == 0)
                WriteLetters(sheet, pairs[i].name, float(left) + 4, float(top) + float(TILE) - 16, 10, 0.12f,
                             Colour(0x202030u));
        }
    Require(sheet.ToImage().SavePng(path), "cannot write %s", path.c_str());
}

int CompareFarVersions(const ReadFolder &folder, const std::string &path) {
    const std::vector<Pair> pairs = Comparison(folder).Run();
    int wrong = 0;
    float tone = 0;
    for(const Pair &pair : pairs) {
        tone += pair.tone, wrong += pair.IsWrong();
        // Without a picture only the wrong ones are listed.
        if(!path.empty() || pair.IsWrong())
            std::printf("%-20s another colour by %3.0f, another size by %.2f, %zu triangles for %zu\n",
                        pair.name.c_str(), double(pair.tone), double(pair.size), pair.far.shape.numTriangles,
                        pair.near[0].shape.numTriangles);
    }
    std::printf("%zu far versions, their colours differ by %.0f in the mean; %d can be told from the near ones\n",
                pairs.size(), double(tone) / double(std::max<size_t>(pairs.size(), 1)), wrong);
    if(!path.empty())
        SaveSheet(pairs, path);
    return wrong;
}

} // namespace democity
