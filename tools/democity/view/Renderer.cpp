#include "view/Renderer.h"

#include "formats/Problem.h"

#include <algorithm>
#include <array>
#include <sstream>
#include <thread>

namespace democity {

constexpr int SAMPLES = 2; // each way: the picture is drawn larger and averaged
constexpr float NEAR_CLIP = 0.3f;
constexpr float WATER_DRAWN = -0.5f; // the game draws water half a metre below its height

struct Light {
    Vec3 ambient, skyTop, skyBottom, water;
    float farClip = 1000, fogStart = 300;
};

// A corner on the screen: depth is 1 / distance, and the rest is divided by the distance as well.
struct ScreenVertex {
    float x, y, depth, u, v, r, g, b;
};

struct ScreenTriangle {
    std::array<ScreenVertex, 3> v;
    const ReadTexture *texture;
    float distance;
};

struct Water {
    float height;
    Vec2 low, high;
};

struct Renderer::Data {
    const ReadFolder &folder;
    std::map<std::string, std::map<std::string, ReadTexture>> dictionaries;
    std::map<int, ReadModel> models;
    std::map<int, float> nearDistances; // of far versions: where the detailed model takes over
    std::array<Light, 24> clearDay;
    std::vector<Water> water;
    ReadTexture plain;

    explicit Data(const ReadFolder &f) : folder(f) {}
    const ReadTexture *FindTexture(const std::string &dictionary, const std::string &name);
    const ReadModel &FindModel(const ReadDefinition &definition);
    Light LightAt(float hour) const;
    bool IsShown(const ReadDefinition &definition, float distance, const Camera &camera) const;
    void Raster(const std::vector<ScreenTriangle> &triangles, std::vector<Vec3> &colours, std::vector<float> &depths,
                int width, int top, int bottom, bool blend, const Light &light, const Camera &camera) const;
};

static std::vector<float> Numbers(const std::string &line) {
    std::istringstream stream(line);
    std::vector<float> numbers;
    for(float value; stream >> value;)
        numbers.push_back(value);
    return numbers;
}

Renderer::Renderer(const ReadFolder &folder) : m_data(std::make_unique<Data>(folder)) {
    m_data->plain.levels.push_back(Image(1, 1, { 255, 0, 255, 255 }));

    const Bytes cycle = folder.Get("data/timecyc.dat");
    std::istringstream lines(std::string(cycle.begin(), cycle.end()));
    size_t hour = 0;
    for(std::string line; std::getline(lines, line) && hour < 24;) {
        if(line.empty() || line[0] == '/' || line[0] == ' ')
            continue;
        const std::vector<float> n = Numbers(line);
        Require(n.size() == 52, "TIMECYC.DAT: a line has %zu numbers", n.size());
        const auto colour = [&n](size_t i) { return Vec3{ n[i], n[i + 1], n[i + 2] } * (1 / 255.0f); };
        m_data->clearDay[hour++] = { colour(6), colour(15), colour(18), colour(48), n[33], n[34] };
    }
    constexpr float GAP = 0.11f; // the game floods whole squares, so neighbours meet
    const Bytes water = folder.Get("data/water.dat");
    std::istringstream levels(std::string(water.begin(), water.end()));
    for(std::string line; std::getline(levels, line);)
        if(const std::vector<float> n = Numbers(line); line[0] != ';' && n.size() == 5)
            m_data->water.push_back({ n[0] + WATER_DRAWN, { n[1] - GAP, n[2] - GAP }, { n[3] + GAP, n[4] + GAP } });

    // A far version is named like its detailed model from the fourth letter on.
    std::map<std::string, const ReadDefinition *> detailed;
    for(const auto &[id, definition] : folder.definitions)
        if(!definition.distances.empty() && definition.distances[0] <= 300)
            detailed[definition.name.substr(3)] = &definition;
    for(const auto &[id, definition] : folder.definitions)
        if(!definition.distances.empty() && definition.distances[0] > 300)
            if(const auto found = detailed.find(definition.name.substr(3)); found != detailed.end())
                m_data->nearDistances[id] = found->second->distances.back();
}

Renderer::~Renderer() = default;

const ReadTexture *Renderer::Data::FindTexture(const std::string &dictionary, const std::string &name) {
    auto found = dictionaries.find(dictionary);
    if(found == dictionaries.end()) {
        found = dictionaries.emplace(dictionary, std::map<std::string, ReadTexture>()).first;
        const auto file = folder.archive.find(dictionary + ".txd");
        const Bytes *data = file != folder.archive.end() ? &file->second : folder.Find("models/" + dictionary + ".txd");
        if(data)
            for(ReadTexture &texture : ReadTextureFile(*data, dictionary + ".txd"))
                found->second.emplace(texture.name, std::move(texture));
    }
    const auto texture = found->second.find(name);
    return texture == found->second.end() ? &plain : &texture->second;
}

const ReadModel &Renderer::Data::FindModel(const ReadDefinition &definition) {
    auto found = models.find(definition.id);
    if(found == models.end()) {
        std::string file = definition.name + ".dff";
        std::transform(file.begin(), file.end(), file.begin(), [](unsigned char c) { return char(std::tolower(c)); });
        const auto data = folder.archive.find(file);
        Require(data != folder.archive.end(), "%s is not in the archive", file.c_str());
        found = models.emplace(definition.id, ReadModelFile(data->second, file)).first;
    }
    return found->second;
}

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
        if(on < off ? hour < on || hour >= off : hour < on && hour >= off)
            return false;
    }
    const float reach = definition.distances[0];
    if(camera.mapWidth > 0)
        return reach <= 300;
    if(reach > 300)
        if(const auto near = nearDistances.find(definition.id); near != nearDistances.end() && distance < near->second)
            return false;
    return distance < reach;
}

static Vec3 Sky(const Light &light, float elevation) {
    return Mix(light.skyBottom, light.skyTop, SmoothStep(-0.02f, 0.55f, elevation));
}

static Vec3 Texel(const ReadTexture &texture, float u, float v, float level, float &alpha) {
    const Image &image = texture.levels[size_t(std::clamp(int(level), 0, int(texture.levels.size()) - 1))];
    const float x = (u - std::floor(u)) * float(image.width) - 0.5f,
                y = (v - std::floor(v)) * float(image.height) - 0.5f;
    const int ix = int(std::floor(x)), iy = int(std::floor(y));
    const float fx = x - float(ix), fy = y - float(iy);
    float r = 0, g = 0, b = 0;
    alpha = 0;
    for(int k = 0; k < 4; k++) {
        const Rgba p = image.Wrapped(ix + (k & 1), iy + (k >> 1));
        const float w = ((k & 1) ? fx : 1 - fx) * ((k >> 1) ? fy : 1 - fy) / 255;
        r += w * float(p.r), g += w * float(p.g), b += w * float(p.b), alpha += w * float(p.a);
    }
    return { r, g, b };
}

void Renderer::Data::Raster(const std::vector<ScreenTriangle> &triangles, std::vector<Vec3> &colours,
                            std::vector<float> &depths, int width, int top, int bottom, bool blend, const Light &light,
                            const Camera &camera) const {
    const bool flat = camera.mapWidth > 0;
    for(const ScreenTriangle &t : triangles) {
        const ScreenVertex &a = t.v[0], &b = t.v[1], &c = t.v[2];
        // Corners near the camera can lie very far outside the picture.
        const double area = (double(b.x) - a.x) * (double(c.y) - a.y) - (double(c.x) - a.x) * (double(b.y) - a.y);
        const int y0 = std::max(top, int(std::floor(std::min({ a.y, b.y, c.y }))));
        const int y1 = std::min(bottom - 1, int(std::ceil(std::max({ a.y, b.y, c.y }))));
        const int x0 = std::max(0, int(std::floor(std::min({ a.x, b.x, c.x }))));
        const int x1 = std::min(width - 1, int(std::ceil(std::max({ a.x, b.x, c.x }))));
        if(area >= 0 || y0 > y1 || x0 > x1) // seen from behind: y grows downwards
            continue;
        const double inverse = 1 / area;
        // What a step to the right and down changes of the two weights that vary freely.
        const double bx = (double(c.y) - a.y) * inverse, by = -(double(c.x) - a.x) * inverse;
        const double cx = -(double(b.y) - a.y) * inverse, cy = (double(b.x) - a.x) * inverse;
        const auto slope = [&](float ScreenVertex::*f) {
            return Vec2{ float(bx * (b.*f - a.*f) + cx * (c.*f - a.*f)),
                         float(by * (b.*f - a.*f) + cy * (c.*f - a.*f)) };
        };
        const Vec2 dDepth = slope(&ScreenVertex::depth), dU = slope(&ScreenVertex::u), dV = slope(&ScreenVertex::v);
        const float size = float(std::max(t.texture->levels[0].width, t.texture->levels[0].height));
        for(int y = y0; y <= y1; y++)
            for(int x = x0; x <= x1; x++) {
                const double px = x + 0.5 - a.x, py = y + 0.5 - a.y;
                const float wb = float(px * bx + py * by), wc = float(px * cx + py * cy), wa = 1 - wb - wc;
                if(wa < 0 || wb < 0 || wc < 0)
                    continue;
                const float depth = wa * a.depth + wb * b.depth + wc * c.depth;
                const size_t pixel = size_t(y) * size_t(width) + size_t(x);
                if(depth <= depths[pixel])
                    continue;
                const float w = flat ? 1 : 1 / depth;
                const auto value = [&](float ScreenVertex::*f) { return (wa * a.*f + wb * b.*f + wc * c.*f) * w; };
                const float u = value(&ScreenVertex::u), v = value(&ScreenVertex::v);
                const Vec2 perX{ (dU.x - (flat ? 0 : u * dDepth.x)) * w, (dV.x - (flat ? 0 : v * dDepth.x)) * w };
                const Vec2 perY{ (dU.y - (flat ? 0 : u * dDepth.y)) * w, (dV.y - (flat ? 0 : v * dDepth.y)) * w };
                // Between the two stretches, as a filter that samples along the long one would look.
                const float stretch = std::sqrt(std::max(perX.Length() * perY.Length(), 1e-12f)) * size;
                float alpha;
                const Vec3 texel = Texel(*t.texture, u, v, std::log2(std::max(stretch, 1.0f)) + 0.3f, alpha);
                if(alpha < (blend ? 0.02f : 0.5f))
                    continue;
                const auto lit = [&](float ScreenVertex::*f, float ambient, float colour) {
                    return std::min(value(f) + ambient, 1.0f) * colour;
                };
                Vec3 result{ lit(&ScreenVertex::r, light.ambient.x, texel.x),
                             lit(&ScreenVertex::g, light.ambient.y, texel.y),
                             lit(&ScreenVertex::b, light.ambient.z, texel.z) };
                if(!flat)
                    result = Mix(result, light.skyBottom,
                                 Clamp((w - light.fogStart) / (light.farClip - light.fogStart), 0, 1));
                if(blend) {
                    colours[pixel] = Mix(colours[pixel], result, alpha);
                    if(alpha > 0.5f)
                        depths[pixel] = depth;
                } else {
                    colours[pixel] = result, depths[pixel] = depth;
                }
            }
    }
}

Image Renderer::Draw(const Camera &camera, ViewCounts *counts) {
    const int width = camera.width * SAMPLES, height = camera.height * SAMPLES;
    const bool flat = camera.mapWidth > 0;
    const Light light = m_data->LightAt(camera.hour);
    const float h = camera.heading * PI / 180, p = camera.pitch * PI / 180;
    const Vec3 forward =
        flat ? Vec3{ 0, 0, -1 } : Vec3{ -std::sin(h) * std::cos(p), std::cos(h) * std::cos(p), std::sin(p) };
    const Vec3 right = flat ? Vec3{ 1, 0, 0 } : Vec3{ std::cos(h), std::sin(h), 0 };
    const Vec3 up = Cross(right, forward);
    const float window = flat ? 1 : std::tan(camera.fieldOfView * PI / 360);
    const float scale = flat ? float(width) / camera.mapWidth : float(width) / (2 * window);

    std::vector<ScreenTriangle> solid, seeThrough;
    ViewCounts seen;
    for(const ReadPlacement &placement : m_data->folder.placements) {
        const auto found = m_data->folder.definitions.find(placement.id);
        if(found == m_data->folder.definitions.end())
            continue;
        const ReadDefinition &definition = found->second;
        const float distance = (placement.place.pos - camera.pos).Length();
        if(!m_data->IsShown(definition, distance, camera))
            continue;
        const ReadModel &model = m_data->FindModel(definition);
        const ReadAtomic &atomic = model.atomics.front();
        std::vector<Vec3> corners;
        for(Vec3 pos : atomic.positions) {
            const Vec3 d = placement.place.Point(atomic.place.Point(pos)) - camera.pos;
            corners.push_back({ Dot(d, right), Dot(d, up), Dot(d, forward) });
        }
        // Outside one side of the view, or behind it.
        const auto outside = [&](auto test) { return std::all_of(corners.begin(), corners.end(), test); };
        const float tall = window * float(height) / float(width);
        if(flat ? outside([&](Vec3 c) { return std::abs(c.x) > camera.mapWidth; })
                : outside([&](Vec3 c) { return c.z < NEAR_CLIP; }) ||
                      outside([&](Vec3 c) { return c.x > window * c.z; }) ||
                      outside([&](Vec3 c) { return -c.x > window * c.z; }) ||
                      outside([&](Vec3 c) { return c.y > tall * c.z; }) ||
                      outside([&](Vec3 c) { return -c.y > tall * c.z; }))
            continue;
        seen.models++;
        for(const ReadMesh &mesh : atomic.meshes) {
            if(mesh.indices.empty())
                continue;
            seen.meshes++;
            seen.triangles += mesh.indices.size() / 3;
            const std::string &name = atomic.materials[size_t(mesh.material)].texture;
            const ReadTexture *texture = m_data->FindTexture(definition.dictionary, name);
            for(size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
                struct Corner {
                    Vec3 pos, colour;
                    Vec2 uv;
                };
                std::vector<Corner> polygon;
                for(size_t k = 0; k < 3; k++) {
                    const uint32_t index = mesh.indices[i + k];
                    const Rgba c = atomic.colours.empty() ? Rgba{ 64, 64, 64, 255 } : atomic.colours[index];
                    polygon.push_back({ corners[index], Vec3{ float(c.r), float(c.g), float(c.b) } * (1 / 255.0f),
                                        atomic.uvs.empty() ? Vec2{} : atomic.uvs[index] });
                }
                std::vector<Corner> clipped;
                for(size_t k = 0; k < 3; k++) {
                    const Corner &a = polygon[k], &b = polygon[(k + 1) % 3];
                    const bool insideA = flat || a.pos.z > NEAR_CLIP, insideB = flat || b.pos.z > NEAR_CLIP;
                    if(insideA)
                        clipped.push_back(a);
                    if(insideA != insideB) {
                        const float t = (NEAR_CLIP - a.pos.z) / (b.pos.z - a.pos.z);
                        clipped.push_back({ Mix(a.pos, b.pos, t), Mix(a.colour, b.colour, t), Mix(a.uv, b.uv, t) });
                    }
                }
                std::vector<ScreenVertex> screen;
                for(const Corner &c : clipped) {
                    const float w = flat ? 1 : 1 / c.pos.z;
                    screen.push_back({ float(width) / 2 + c.pos.x * scale * w, float(height) / 2 - c.pos.y * scale * w,
                                       flat ? 1000 - c.pos.z : w, c.uv.x * w, c.uv.y * w, c.colour.x * w,
                                       c.colour.y * w, c.colour.z * w });
                }
                for(size_t k = 2; k < screen.size(); k++)
                    (texture->alpha ? seeThrough : solid)
                        .push_back({ { screen[0], screen[k - 1], screen[k] }, texture, clipped[0].pos.z });
            }
        }
    }
    std::stable_sort(seeThrough.begin(), seeThrough.end(),
                     [](const ScreenTriangle &a, const ScreenTriangle &b) { return a.distance > b.distance; });

    std::vector<Vec3> colours(size_t(width) * size_t(height));
    std::vector<float> depths(colours.size(), 0);
    const auto band = [&](int top, int bottom) {
        const auto direction = [&](int x, int y) {
            return (forward + right * ((float(x) + 0.5f - float(width) / 2) / scale) -
                    up * ((float(y) + 0.5f - float(height) / 2) / scale));
        };
        for(int y = top; y < bottom; y++)
            for(int x = 0; x < width; x++)
                colours[size_t(y) * size_t(width) + size_t(x)] =
                    flat ? light.water * 0.9f : Sky(light, direction(x, y).Unit().z);
        m_data->Raster(solid, colours, depths, width, top, bottom, false, light, camera);
        for(int y = top; y < bottom; y++)
            for(int x = 0; x < width; x++) {
                const size_t pixel = size_t(y) * size_t(width) + size_t(x);
                Vec3 d = direction(x, y);
                const Vec2 below{ camera.pos.x + (float(x) - float(width) / 2) / scale,
                                  camera.pos.y - (float(y) - float(height) / 2) / scale };
                float distance = 0;
                for(const Water &w : m_data->water) {
                    const float t = (w.height - camera.pos.z) / d.z;
                    const Vec2 at = flat ? below : camera.pos.Flat() + d.Flat() * t;
                    if(t > 0 && at.x >= w.low.x && at.x <= w.high.x && at.y >= w.low.y && at.y <= w.high.y)
                        distance = distance > 0 ? std::min(distance, t) : t;
                }
                if(distance <= 0 || depths[pixel] > (flat ? 1000 - distance : 1 / distance))
                    continue;
                const float glance = flat ? 1 : -d.Unit().z;
                const Vec3 surface = Mix(Sky(light, 0.2f), light.water, SmoothStep(0, 0.35f, glance));
                Vec3 result = Mix(colours[pixel], surface, 0.78f);
                if(!flat)
                    result = Mix(result, light.skyBottom,
                                 Clamp((distance - light.fogStart) / (light.farClip - light.fogStart), 0, 1));
                colours[pixel] = result;
                depths[pixel] = flat ? 1000 - distance : 1 / distance;
            }
        m_data->Raster(seeThrough, colours, depths, width, top, bottom, true, light, camera);
    };
    std::vector<std::thread> threads;
    constexpr int BANDS = 4;
    for(int i = 0; i < BANDS; i++)
        threads.emplace_back(band, height * i / BANDS, height * (i + 1) / BANDS);
    for(std::thread &thread : threads)
        thread.join();

    Image picture(camera.width, camera.height);
    for(int y = 0; y < camera.height; y++)
        for(int x = 0; x < camera.width; x++) {
            Vec3 sum;
            for(int k = 0; k < SAMPLES * SAMPLES; k++)
                sum += colours[size_t(y * SAMPLES + k / SAMPLES) * size_t(width) + size_t(x * SAMPLES + k % SAMPLES)];
            const auto byte = [](float v) { return uint8_t(Clamp(v / (SAMPLES * SAMPLES), 0, 1) * 255 + 0.5f); };
            picture.At(x, y) = { byte(sum.x), byte(sum.y), byte(sum.z), 255 };
        }
    if(counts)
        *counts = seen;
    return picture;
}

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
                    const Vec3 a = corner(0), b = corner(1), c = corner(2);
                    const Vec2 ab = (b - a).Flat(), ac = (c - a).Flat(), ap = Vec2{ x, y } - a.Flat();
                    const float area = Cross(ab, ac);
                    if(area < 1e-6f)
                        continue;
                    const float wb = Cross(ap, ac) / area, wc = Cross(ab, ap) / area;
                    const float z = a.z + (b.z - a.z) * wb + (c.z - a.z) * wc;
                    if(wb >= 0 && wc >= 0 && wb + wc <= 1 && z <= from)
                        best = std::max(best, z);
                }
    }
    return best;
}

} // namespace democity
