/*
 * Turns placed models, water rectangles and hourly light into a picture, all in software. Each
 * view is projected into two sorted lists of screen triangles; then sky, solid surfaces, water and
 * see-through surfaces are painted in that order, in bands of rows that run in parallel. A camera
 * above the sea first gets a second, mirrored picture, from which the water takes its reflections.
 * Models are loaded on first use and kept, which is why gathering is finished before the bands
 * begin. The picture is painted at twice its size each way and averaged down at the end.
 */
#include "view/Renderer.h"

#include "art/Paint.h"
#include "base/MapCells.h"
#include "base/Parallel.h"
#include "base/Problem.h"
#include "view/Raster.h"
#include "view/TextureStore.h"

#include <algorithm>
#include <sstream>

namespace democity {

constexpr int SAMPLES = 2; // each way: the picture is drawn larger and averaged
constexpr float NEAR_CLIP = 0.3f;
// A map's depth is this less the distance below the camera, so larger is nearer there too: 480
// below gives 520. Empty pixels hold 0, so water more than 1000 below the camera is not painted.
constexpr float MAP_HEIGHT = 1000;   // heights on a map count from here
constexpr float WATER_DRAWN = -0.5f; // the game draws water half a metre below its height

struct Water {
    float height;
    Vec2 low, high;
};

// How the camera looks at the world.
struct Lens {
    // These defaults are the map view: straight down, east to the right, which makes `up` point
    // north.
    Vec3 pos, right{ 1, 0, 0 }, up, forward{ 0, 0, -1 };
    int width, height; // pixels, with all samples
    bool flat;
    float window = 1, scale; // half the width of the view at a distance of 1, and pixels for each unit there

    // Members are set in the order they are declared, so `width` must stay ahead of `scale`. This
    // scale is the one for maps: 2560 samples over 1280 metres make 2 for each metre. A normal
    // view replaces it in the body.
    explicit Lens(const Camera &camera)
        : pos(camera.pos), width(camera.width * SAMPLES), height(camera.height * SAMPLES), flat(camera.mapWidth > 0),
          scale(float(width) / camera.mapWidth) {
        if(!flat) {
            const float h = camera.heading * PI / 180, p = camera.pitch * PI / 180;
            forward = { -std::sin(h) * std::cos(p), std::cos(h) * std::cos(p), std::sin(p) };
            right = { std::cos(h), std::sin(h), 0 };
            // The field of view spans the width, and PI / 360 halves the angle as it turns it into
            // radians. At 90 degrees `window` is 1, and 2560 samples give a scale of 1280.
            window = std::tan(camera.fieldOfView * PI / 360), scale = float(width) / (2 * window);
        }
        up = Cross(right, forward);
    }

    // Not of unit length: its part along `forward` is exactly 1. So t times this vector lies at z
    // = t in camera space, and water can be compared with triangles by depth. Use Unit() where the
    // angle matters.
    Vec3 Direction(int x, int y) const {
        return forward + right * ((float(x) + 0.5f - float(width) / 2) / scale) -
               up * ((float(y) + 0.5f - float(height) / 2) / scale);
    }
    // Where a pixel of a map lies.
    Vec2 Below(int x, int y) const {
        return { pos.x + (float(x) - float(width) / 2) / scale, pos.y - (float(y) - float(height) / 2) / scale };
    }
};

struct Scene {
    std::vector<ScreenTriangle> solid, seeThrough;
    ViewCounts seen;
};

// Not yet divided by the distance, because Clip mixes corners linearly in space. The division
// comes after all cutting.
struct Corner {
    Vec3 pos, colour; // to the right, up, and away from the camera
    Vec2 uv;
};

// What of a polygon lies where `inside` is above zero.
template <class Inside>
static std::vector<Corner> Clip(const std::vector<Corner> &polygon, const Inside &inside) {
    std::vector<Corner> result;
    // Walks round the edges, the last one leading back to the first corner, and keeps their order.
    // One cut can turn three corners into four, a second one into five. If nothing is inside, the
    // result is empty.
    for(size_t k = 0; k < polygon.size(); k++) {
        const Corner &a = polygon[k], &b = polygon[(k + 1) % polygon.size()];
        const float da = inside(a.pos), db = inside(b.pos);
        if(da > 0)
            result.push_back(a);
        if((da > 0) != (db > 0)) {
            // Just one of the two is above zero, so the divisor cannot be zero. With da = 3 and db
            // = -1, t is 0.75: three quarters of the way to b.
            const float t = da / (da - db);
            result.push_back({ Mix(a.pos, b.pos, t), Mix(a.colour, b.colour, t), Mix(a.uv, b.uv, t) });
        }
    }
    return result;
}

struct Renderer::Data {
    // Only a reference, so the folder must outlive the renderer.
    const ReadFolder &folder;
    TextureStore textures;
    std::map<int, ReadModel> models;
    std::map<int, float> nearDistances; // of far versions: where the detailed model takes over
    std::array<Light, 24> clearDay;
    std::vector<Water> water;
    ReadTexture plain;

    explicit Data(const ReadFolder &f) : folder(f), textures(f) {}
    const ReadModel &FindModel(const ReadDefinition &definition);
    Light LightAt(float hour) const;
    bool IsShown(const ReadDefinition &definition, float distance, const Camera &camera) const;
    Scene Gather(const Camera &camera, const Lens &lens, float lowest);
    Frame Paint(const Camera &camera, float lowest, const Frame *mirrored, ViewCounts *counts);
    void PaintWater(Frame &frame, const Lens &lens, const Light &light, const Frame *mirrored, int top, int bottom);
};

// Stops at the first thing that is not a number, so text behind the numbers does no harm to them.
static std::vector<float> Numbers(const std::string &line) {
    std::istringstream stream(line);
    std::vector<float> numbers;
    for(float value; stream >> value;)
        numbers.push_back(value);
    return numbers;
}

Renderer::Renderer(const ReadFolder &folder) : m_data(std::make_unique<Data>(folder)) {
    m_data->plain.levels.push_back(Image(1, 1, { 255, 0, 255, 255 }));

    size_t hour = 0;
    for(const std::string &line : folder.Lines("data/timecyc.dat")) {
        // The first 24 lines of data fill the hours from midnight on; later ones are passed over
        // without a check.
        if(hour == 24 || line.empty() || line[0] == '/' || line[0] == ' ')
            continue;
        const std::vector<float> n = Numbers(line);
        Require(n.size() == 52, "TIMECYC.DAT: a line has %zu numbers", n.size());
        // Three numbers from 0 to 255 become a colour from 0 to 1. The list below follows the
        // order of the fields in Light.
        const auto colour = [&n](size_t i) { return Vec3{ n[i], n[i + 1], n[i + 2] } * (1 / 255.0f); };
        m_data->clearDay[hour++] = { colour(6), colour(15), colour(18), colour(48), n[33], n[34] };
    }
    constexpr float GAP = 0.11f; // the game floods whole squares, so neighbours meet
    // Five numbers make a rectangle: height, low x, low y, high x, high y. A height of 6 is stored
    // as 5.5, and each side moves outwards by GAP. Lines with another count are skipped.
    for(const std::string &line : folder.Lines("data/water.dat"))
        if(const std::vector<float> n = Numbers(line); line[0] != ';' && n.size() == 5)
            m_data->water.push_back({ n[0] + WATER_DRAWN, { n[1] - GAP, n[2] - GAP }, { n[3] + GAP, n[4] + GAP } });

    // A far version is named like its detailed model from the fourth letter on.
    std::map<std::string, const ReadDefinition *> detailed;
    // All detailed models must be known before the far ones look for their partners. Names need at
    // least three letters, or substr throws; where two detailed names share an ending, the one
    // visited last wins.
    for(const auto &[id, definition] : folder.definitions)
        if(!definition.distances.empty() && definition.distances[0] <= 300)
            detailed[definition.name.substr(3)] = &definition;
    for(const auto &[id, definition] : folder.definitions)
        if(!definition.distances.empty() && definition.distances[0] > 300)
            if(const auto found = detailed.find(definition.name.substr(3)); found != detailed.end())
                m_data->nearDistances[id] = found->second->distances.back();
}

// Defined here because unique_ptr can only delete Data where the type is complete, and the header
// merely declares it.
Renderer::~Renderer() = default;

// Reads a model once and then returns the stored one. Entries of a std::map do not move, so
// earlier references stay valid while more are added. There is no lock: call it from one thread at
// a time.
const ReadModel &Renderer::Data::FindModel(const ReadDefinition &definition) {
    auto found = models.find(definition.id);
    if(found == models.end()) {
        const std::string file = Lower(definition.name) + ".dff";
        const auto data = folder.archive.find(file);
        Require(data != folder.archive.end(), "%s is not in the archive", file.c_str());
        found = models.emplace(definition.id, ReadModelFile(data->second, file)).first;
    }
    return found->second;
}

// Mixes the two full hours around the time, with 0 following 23: 23.25 takes three quarters of
// hour 23 and one quarter of hour 0. The hour must not be negative, as it is converted to size_t.
Light Renderer::Data::LightAt(float hour) const {
    const Light &a = clearDay[size_t(hour) % 24], &b = clearDay[size_t(hour + 1) % 24];
    const float t = hour - std::floor(hour);
    return { Mix(a.ambient, b.ambient, t), Mix(a.skyTop, b.skyTop, t),   Mix(a.skyBottom, b.skyBottom, t),
             Mix(a.water, b.water, t),     Mix(a.farClip, b.farClip, t), Mix(a.fogStart, b.fogStart, t) };
}

bool Renderer::Data::IsShown(const ReadDefinition &definition, float distance, const Camera &camera) const {
    if(definition.distances.empty())
        return false;
    if(definition.timeOn >= 0) {
        const int hour = int(camera.hour), on = definition.timeOn, off = definition.timeOff;
        // Hours may run past midnight: on 20 and off 6 shows the model from 20 to 23 and from 0 to
        // 5. Equal hours never hide it.
        if(on < off ? hour < on || hour >= off : hour < on && hour >= off)
            return false;
    }
    const float reach = definition.distances[0];
    // Distance does not count on a map, whose camera may hang far above. Far versions are left
    // out, or they would lie among the detailed models.
    if(camera.mapWidth > 0)
        return reach <= 300;
    // A far version gives way to its detailed model: if that one's last distance is 150, the far
    // one shows from 150 up to its own reach. Without a partner it shows close up as well.
    if(reach > 300)
        if(const auto near = nearDistances.find(definition.id); near != nearDistances.end() && distance < near->second)
            return false;
    return distance < reach;
}

// Everything in view, as triangles on the screen; nothing below the height `lowest`.
Scene Renderer::Data::Gather(const Camera &camera, const Lens &lens, float lowest) {
    Scene scene;
    for(const ReadPlacement &placement : folder.placements) {
        const auto found = folder.definitions.find(placement.id);
        if(found == folder.definitions.end())
            continue;
        const ReadDefinition &definition = found->second;
        if(!IsShown(definition, (placement.place.pos - lens.pos).Length(), camera))
            continue;
        const ReadModel &model = FindModel(definition);
        const ReadAtomic &atomic = model.atomics.front();
        std::vector<Vec3> corners;
        for(Vec3 pos : atomic.positions) {
            const Vec3 d = placement.place.Point(atomic.place.Point(pos)) - lens.pos;
            corners.push_back({ Dot(d, lens.right), Dot(d, lens.up), Dot(d, lens.forward) });
        }
        // Outside one side of the view, or behind it.
        const auto outside = [&](auto test) { return std::all_of(corners.begin(), corners.end(), test); };
        // A model is dropped only when all its corners are beyond the same side, since corners
        // beyond different sides may still span the picture. One without corners is dropped too,
        // as all_of is true for nothing.
        const float wide = lens.window, tall = wide * float(lens.height) / float(lens.width);
        if(lens.flat ? outside([&](Vec3 c) { return std::abs(c.x) > camera.mapWidth; })
                     : outside([&](Vec3 c) { return c.z < NEAR_CLIP; }) ||
                           outside([&](Vec3 c) { return c.x > wide * c.z; }) ||
                           outside([&](Vec3 c) { return -c.x > wide * c.z; }) ||
                           outside([&](Vec3 c) { return c.y > tall * c.z; }) ||
                           outside([&](Vec3 c) { return -c.y > tall * c.z; }))
            continue;
        scene.seen.models++;
        for(const ReadMesh &mesh : atomic.meshes) {
            if(mesh.indices.empty())
                continue;
            scene.seen.meshes++;
            // Counted before any cutting, so these are the triangles of the models in view, not
            // the ones that end up visible.
            scene.seen.triangles += mesh.indices.size() / 3;
            const std::string &name = atomic.materials[size_t(mesh.material)].texture;
            const ReadTexture *texture = textures.Find(definition.dictionary, name);
            if(!texture)
                texture = &plain;
            for(size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
                std::vector<Corner> polygon;
                for(size_t k = 0; k < 3; k++) {
                    const uint32_t index = mesh.indices[i + k];
                    const Rgba c = atomic.colours.empty() ? Rgba{ 64, 64, 64, 255 } : atomic.colours[index];
                    polygon.push_back({ corners[index], Vec3{ float(c.r), float(c.g), float(c.b) } * (1 / 255.0f),
                                        atomic.uvs.empty() ? Vec2{} : atomic.uvs[index] });
                }
                // Has to come before the projection, which divides by z: a corner at the eye would
                // land at infinity and one behind it on the wrong side. Maps do not divide.
                if(!lens.flat)
                    polygon = Clip(polygon, [](Vec3 p) { return p.z - NEAR_CLIP; });
                // Turns camera space back into a height in the world; `right` is always level, so
                // p.x plays no part. The -100 merely tells a real height from the -1000 that means
                // everything.
                if(lowest > -100)
                    polygon = Clip(
                        polygon, [&](Vec3 p) { return lens.pos.z + lens.up.z * p.y + lens.forward.z * p.z - lowest; });
                std::vector<ScreenVertex> screen;
                for(const Corner &c : polygon) {
                    // Values divided by the distance change evenly across the screen. With z = 4
                    // and a scale of 1280, a corner 2 to the right lands 640 samples right of the
                    // middle.
                    const float w = lens.flat ? 1 : 1 / c.pos.z, x = c.pos.x * lens.scale * w,
                                y = c.pos.y * lens.scale * w;
                    screen.push_back({ float(lens.width) / 2 + x, float(lens.height) / 2 - y,
                                       lens.flat ? MAP_HEIGHT - c.pos.z : w, c.uv.x * w, c.uv.y * w, c.colour.x * w,
                                       c.colour.y * w, c.colour.z * w });
                }
                // A fan round the first corner: four corners give 0 1 2 and 0 2 3, fewer than
                // three give nothing. The z of that first corner stands for the whole polygon when
                // sorting.
                for(size_t k = 2; k < screen.size(); k++)
                    (texture->alpha ? scene.seeThrough : scene.solid)
                        .push_back({ { screen[0], screen[k - 1], screen[k] }, texture, polygon[0].pos.z });
            }
        }
    }
    // What lies in front is painted first, so that little is painted in vain; what one sees through, the other way
    // round.
    std::stable_sort(scene.solid.begin(), scene.solid.end(),
                     [](const ScreenTriangle &a, const ScreenTriangle &b) { return a.distance < b.distance; });
    std::stable_sort(scene.seeThrough.begin(), scene.seeThrough.end(),
                     [](const ScreenTriangle &a, const ScreenTriangle &b) { return a.distance > b.distance; });
    return scene;
}

// Sends a ray through each pixel and keeps the nearest rectangle hit in front of the camera; a
// distance of 0 means none. The solid surfaces must be painted already, as they shine through and
// may hide the water.
void Renderer::Data::PaintWater(Frame &frame, const Lens &lens, const Light &light, const Frame *mirrored, int top,
                                int bottom) {
    for(int y = top; y < bottom; y++)
        for(int x = 0; x < frame.width; x++) {
            const size_t pixel = size_t(y) * size_t(frame.width) + size_t(x);
            const Vec3 d = lens.Direction(x, y);
            float distance = 0;
            for(const Water &w : water) {
                const float t = (w.height - lens.pos.z) / d.z;
                // On a map d.z is -1, so t is simply the drop from the camera to the water, and
                // the place comes from Below instead of the ray.
                const Vec2 at = lens.flat ? lens.Below(x, y) : lens.pos.Flat() + d.Flat() * t;
                if(t > 0 && at.x >= w.low.x && at.x <= w.high.x && at.y >= w.low.y && at.y <= w.high.y)
                    distance = distance > 0 ? std::min(distance, t) : t;
            }
            const float depth = lens.flat ? MAP_HEIGHT - distance : 1 / distance;
            if(distance <= 0 || frame.depths[pixel] > depth)
                continue;
            Vec3 surface = light.water;
            if(mirrored) {
                // Waves throw the picture about, less far away.
                const Vec3 at = lens.pos + d * distance;
                const float wave = Noise(at.x * 0.7f + 4096, at.y * 1.6f + 4096, 8192, 1) +
                                   0.5f * Noise(at.x * 2 + 4096, at.y * 4 + 4096, 16384, 2) - 0.75f;
                // The limit of 0.05 holds up to a distance of 14, where 0.7 / 14 equals it. With
                // 1440 rows a wave of 1 shifts by 72 rows there, but by about 14 at a distance of
                // 70.
                const float shift = wave * float(frame.height) * std::min(0.7f / distance, 0.05f);
                const int mx = std::clamp(x + int(shift * 0.4f), 0, frame.width - 1);
                // The mirrored camera looks up where this one looks down, so its rows are read
                // from the other end: row 1000 of 1440 reads row 439. Clamping keeps shifted reads
                // inside the picture.
                const int my = std::clamp(frame.height - 1 - y + int(shift), 0, frame.height - 1);
                const float glance = -d.Unit().z;
                // `glance` is 0 along the surface and 1 straight down. The water's own colour
                // weighs 0.25 at the horizon and 0.85 from 30 degrees down; the reflection gets
                // the rest.
                surface = Mix(mirrored->colours[size_t(my) * size_t(frame.width) + size_t(mx)], light.water * 0.85f,
                              0.25f + 0.6f * SmoothStep(0, 0.5f, glance));
            }
            const Vec3 result = Mix(frame.colours[pixel], surface, mirrored ? 0.86f : 0.78f);
            frame.colours[pixel] = lens.flat ? result : light.Fog(result, distance);
            frame.depths[pixel] = depth;
        }
}

Frame Renderer::Data::Paint(const Camera &camera, float lowest, const Frame *mirrored, ViewCounts *counts) {
    const Lens lens(camera);
    const Light light = LightAt(camera.hour);
    const Scene scene = Gather(camera, lens, lowest);
    Frame frame(lens.width, lens.height, lens.flat);
    constexpr size_t BANDS = 16;
    // The bottom of one band is the top of the next, so 1000 rows split into 0 to 62, 62 to 125
    // and so on. Each band writes only its own rows and the scene is only read, so no lock is
    // needed.
    InParallel(BANDS, [&](size_t band) {
        const int top = frame.height * int(band) / int(BANDS), bottom = frame.height * int(band + 1) / int(BANDS);
        for(int y = top; y < bottom; y++)
            for(int x = 0; x < frame.width; x++)
                frame.colours[size_t(y) * size_t(frame.width) + size_t(x)] =
                    lens.flat ? light.water * 0.9f : light.Sky(lens.Direction(x, y).Unit().z);
        PaintTriangles(frame, scene.solid, top, bottom, false, light);
        // The mirrored pass comes with a real height and gets no water, since it has to look up
        // through that surface.
        if(lowest < -100)
            PaintWater(frame, lens, light, mirrored, top, bottom);
        PaintTriangles(frame, scene.seeThrough, top, bottom, true, light);
    });
    if(counts)
        *counts = scene.seen;
    return frame;
}

Image Renderer::Draw(const Camera &camera, ViewCounts *counts) {
    constexpr float EVERYTHING = -1000, SEA = 6 + WATER_DRAWN;
    std::unique_ptr<Frame> mirrored;
    if(camera.mapWidth == 0 && camera.pos.z > SEA) {
        // What the sea shows is seen by a camera as far below it, upside down.
        Camera below = camera;
        // With the sea at 5.5, a camera at 20 moves to -9 and a pitch of -10 becomes 10. Cutting
        // at SEA removes the sea bed, which would block the view from down there. Null counts keep
        // this pass out of the statistics.
        below.pos.z = 2 * SEA - camera.pos.z, below.pitch = -camera.pitch;
        mirrored = std::make_unique<Frame>(m_data->Paint(below, SEA, nullptr, nullptr));
    }
    const Frame frame = m_data->Paint(camera, EVERYTHING, mirrored.get(), counts);
    return frame.Shrunk(SAMPLES);
}

// Starts from the drawn sea level, which is also the answer where no model is hit. With surfaces
// at 7, 12 and 30 and `from` at 20, the result is 12. Placements count only if their origin is
// within 150 metres, and their models are loaded if need be.
float Renderer::GroundUnder(float x, float y, float from) const {
    float best = 6 + WATER_DRAWN;
    for(const ReadPlacement &placement : m_data->folder.placements) {
        const auto found = m_data->folder.definitions.find(placement.id);
        if(found == m_data->folder.definitions.end() || found->second.distances.empty() ||
           found->second.distances[0] > 300 || (placement.place.pos.Flat() - Vec2{ x, y }).Length() > 150)
            continue;
        for(const ReadAtomic &atomic : m_data->FindModel(found->second).atomics)
            for(const ReadMesh &mesh : atomic.meshes)
                for(size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
                    const auto corner = [&](size_t k) {
                        return placement.place.Point(atomic.place.Point(atomic.positions[mesh.indices[i + k]]));
                    };
                    const Slope slope{ corner(0), corner(1), corner(2) };
                    const std::optional<float> z = slope.HeightAt({ x, y });
                    if(z && *z <= from && slope.Area() > 0)
                        best = std::max(best, *z);
                }
    }
    return best;
}

} // namespace democity
