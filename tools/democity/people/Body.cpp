#include "people/Body.h"
#include "people/Atlas.h"
#include <algorithm>
#include <functional>

namespace democity {

// A level cut through a part of the body: an ellipse with its own reach to the front and to the back.
struct Ring {
    float z;
    float side, front, back;
    float x = 0, y = 0;   // middle
    float square = 0;     // 0 round to 1 box
    float colourFrom = 0; // height to take the colour from, when it is not its own
};

using Weigh = std::function<void(SkinVertex &vertex, Vec3 standing)>;

static void SetWeights(SkinVertex &vertex, std::initializer_list<std::pair<int, float>> weights) {
    std::vector<std::pair<int, float>> sorted(weights);
    std::stable_sort(sorted.begin(), sorted.end(), [](const auto &a, const auto &b) { return a.second > b.second; });
    float sum = 0;
    for(size_t i = 0; i < std::min<size_t>(4, sorted.size()); i++)
        sum += std::max(sorted[i].second, 0.0f);
    for(size_t i = 0; i < std::min<size_t>(4, sorted.size()); i++) {
        vertex.weights[i] = std::max(sorted[i].second, 0.0f) / sum;
        vertex.bones[i] = vertex.weights[i] > 0 ? uint8_t(sorted[i].first) : 0;
    }
}

// Bones from top to bottom; between two of them the skin follows both.
struct Level {
    float z;
    int bone;
};
static Weigh Along(std::vector<Level> levels) {
    return [levels = std::move(levels)](SkinVertex &vertex, Vec3 p) {
        size_t i = 0;
        while(i + 1 < levels.size() && levels[i + 1].z > p.z)
            i++;
        if(p.z >= levels[i].z || i + 1 == levels.size())
            return SetWeights(vertex, { { levels[i].bone, 1 } });
        const float t = SmoothStep(levels[i].z, levels[i + 1].z, p.z);
        SetWeights(vertex, { { levels[i].bone, 1 - t }, { levels[i + 1].bone, t } });
    };
}

class Builder {
public:
    Body body;

    // Rings from top to bottom; the ends are closed.
    void Tube(const std::vector<Ring> &rings, int segments, const Patch &patch, const Weigh &weigh) {
        const size_t first = body.vertices.size();
        const auto add = [&](const Ring &ring, float turn, float size) {
            // Turn 0 is the back; the way goes by the left, so that the picture is not mirrored.
            const float angle = turn * 2 * PI;
            float x = -std::sin(angle), y = -std::cos(angle);
            const float corner = std::max(std::abs(x), std::abs(y));
            x = Mix(x, x / corner, ring.square * 0.7f), y = Mix(y, y / corner, ring.square * 0.7f);
            SkinVertex vertex;
            const Vec3 standing = { ring.x + x * ring.side * size, ring.y + y * (y > 0 ? ring.front : ring.back) * size,
                                    ring.z };
            vertex.pos = standing - Vec3(0, 0, ORIGIN_HEIGHT);
            const float z = ring.colourFrom > 0 ? ring.colourFrom : ring.z;
            const float u = AcrossPatch(turn * 2 - 1), v = Clamp((patch.top - z) / (patch.top - patch.bottom), 0, 1);
            // Half a pixel stays free at the edges, so that neighbours do not shine through.
            vertex.uv = { (patch.x + 1.5f + u * (patch.width - 3)) / ATLAS_SIZE,
                          (patch.y + 1.5f + v * (patch.height - 3)) / ATLAS_SIZE };
            weigh(vertex, standing);
            body.vertices.push_back(vertex);
        };
        for(const Ring &ring : rings)
            for(int i = 0; i <= segments; i++)
                add(ring, float(i) / float(segments), 1);
        const int row = segments + 1;
        const auto at = [&](size_t ring, int i) { return uint16_t(first + ring * size_t(row) + size_t(i)); };
        for(size_t r = 0; r + 1 < rings.size(); r++)
            for(int i = 0; i < segments; i++) {
                Face(at(r, i), at(r + 1, i + 1), at(r + 1, i));
                Face(at(r, i), at(r, i + 1), at(r + 1, i + 1));
            }
        for(const bool top : { true, false }) {
            const size_t ring = top ? 0 : rings.size() - 1;
            const uint16_t middle = uint16_t(body.vertices.size());
            add(rings[ring], 0.5f, 0);
            for(int i = 0; i < segments; i++)
                top ? Face(middle, at(ring, i + 1), at(ring, i)) : Face(middle, at(ring, i), at(ring, i + 1));
        }
        Smooth(first, size_t(row), rings.size());
    }

    // A small solid of flat sides with one spot of colour: noses, ears, peaks of caps.
    void Solid(const std::vector<Vec3> &corners, const std::vector<std::array<int, 3>> &faces, Vec2 spot,
               const Weigh &weigh) {
        for(const auto &face : faces) {
            const Vec3 a = corners[size_t(face[0])], b = corners[size_t(face[1])], c = corners[size_t(face[2])];
            const Vec3 normal = Cross(b - a, c - a).Unit();
            for(Vec3 corner : { a, b, c }) {
                SkinVertex vertex;
                vertex.pos = corner - Vec3(0, 0, ORIGIN_HEIGHT);
                vertex.normal = normal;
                vertex.uv = { spot.x / ATLAS_SIZE, spot.y / ATLAS_SIZE };
                weigh(vertex, corner);
                body.vertices.push_back(vertex);
            }
            const size_t n = body.vertices.size();
            body.triangles.push_back({ uint16_t(n - 3), uint16_t(n - 2), uint16_t(n - 1) });
        }
    }

private:
    void Face(uint16_t a, uint16_t b, uint16_t c) { body.triangles.push_back({ a, b, c }); }

    void Smooth(size_t first, size_t row, size_t numRings) {
        for(const auto &t : body.triangles)
            if(t[0] >= first) {
                const Vec3 a = body.vertices[t[0]].pos, b = body.vertices[t[1]].pos, c = body.vertices[t[2]].pos;
                const Vec3 normal = Cross(b - a, c - a); // large faces count more
                for(uint16_t v : t)
                    body.vertices[v].normal += normal;
            }
        // The first and the last vertex of a ring stand at the same place.
        for(size_t r = 0; r < numRings; r++) {
            SkinVertex &a = body.vertices[first + r * row], &b = body.vertices[first + r * row + row - 1];
            a.normal = b.normal = a.normal + b.normal;
        }
        for(size_t i = first; i < body.vertices.size(); i++)
            body.vertices[i].normal = body.vertices[i].normal.Unit();
    }
};

// Women's arms hang closer to the middle than the skeleton's.
static constexpr float WOMANS_SHOULDER = 0.171f;

static float Thickness(Top top) {
    switch(top) {
    case Top::BARE:
    case Top::BIKINI: return 0;
    case Top::DRESS:
    case Top::VEST: return 0.004f;
    case Top::TSHIRT:
    case Top::SHIRT: return 0.008f;
    case Top::UNIFORM:
    case Top::HOODIE:
    case Top::SUIT: return 0.014f;
    case Top::JACKET: return 0.018f;
    case Top::COAT: return 0.022f;
    }
    return 0;
}

static void AddTrunk(Builder &b, const Look &look) {
    const float f = look.fat, s = look.strong, c = Thickness(look.top);
    std::vector<Ring> rings;
    const auto ring = [&](float z, float side, float front, float back, float y = 0, float square = 0) {
        rings.push_back({ z, side, front, back, 0, y, square, 0 });
    };
    if(look.woman) {
        ring(1.486f, 0.036f, 0.034f, 0.038f, -0.006f);
        ring(1.462f, 0.084f + c, 0.048f + c, 0.060f + c, -0.010f);
        ring(1.424f, 0.142f + c, 0.064f + c, 0.078f + c, -0.010f, 0.15f);
        ring(1.370f, 0.142f + c, 0.092f + c, 0.086f + c, -0.008f, 0.15f);
        ring(1.300f, 0.136f + c + f * 0.03f, 0.132f + c + f * 0.02f, 0.086f + c, -0.006f, 0.15f);
        ring(1.240f, 0.132f + c + f * 0.05f, 0.104f + c + f * 0.04f, 0.080f + c);
        ring(1.130f, 0.112f + c + f * 0.08f, 0.082f + c + f * 0.09f, 0.076f + c + f * 0.02f);
        ring(1.040f, 0.142f + c + f * 0.07f, 0.094f + c + f * 0.09f, 0.094f + c + f * 0.03f);
        ring(0.950f, 0.166f + c + f * 0.05f, 0.098f + c + f * 0.04f, 0.124f + c + f * 0.03f);
        ring(0.880f, 0.160f, 0.088f, 0.108f);
        ring(0.840f, 0.090f, 0.070f, 0.070f);
    } else {
        ring(1.490f, 0.044f + s * 0.01f, 0.040f, 0.046f, -0.006f);
        ring(1.458f, 0.105f + c + s * 0.01f, 0.056f + c, 0.070f + c, -0.010f);
        ring(1.425f, 0.168f + c + s * 0.014f, 0.076f + c, 0.090f + c, -0.010f, 0.2f);
        ring(1.370f, 0.174f + c + s * 0.02f, 0.106f + c + s * 0.01f, 0.100f + c, -0.006f, 0.25f);
        ring(1.290f, 0.166f + c + s * 0.016f + f * 0.03f, 0.114f + c + s * 0.01f + f * 0.03f, 0.098f + c, 0, 0.25f);
        ring(1.190f, 0.150f + c + f * 0.06f, 0.104f + c + f * 0.11f, 0.090f + c, 0, 0.2f);
        ring(1.100f, 0.146f + c + f * 0.08f, 0.100f + c + f * 0.14f, 0.092f + c + f * 0.02f, 0, 0.15f);
        ring(1.020f, 0.154f + c + f * 0.06f, 0.100f + c + f * 0.11f, 0.102f + c + f * 0.02f, 0, 0.15f);
        ring(0.950f, 0.162f + c + f * 0.04f, 0.100f + c + f * 0.04f, 0.116f + c + f * 0.02f, 0, 0.15f);
        ring(0.880f, 0.154f, 0.092f, 0.104f);
        ring(0.840f, 0.090f, 0.070f, 0.070f);
    }
    if(look.armour)
        for(Ring &r : rings)
            if(r.z < 1.44f && r.z > 1.08f)
                r.side += 0.012f, r.front += 0.030f, r.back += 0.026f, r.square = 0.35f;
    const Weigh upper = Along({ { 1.53f, BONE_NECK },
                                { 1.45f, BONE_CHEST },
                                { 1.26f, BONE_CHEST },
                                { 1.12f, BONE_SPINE },
                                { 1.02f, BONE_PELVIS } });
    b.Tube(rings, 12, PATCH_TRUNK, [&](SkinVertex &vertex, Vec3 p) {
        if(p.z > 0.96f)
            return upper(vertex, p);
        // The seat of the trousers goes a little with each leg.
        const float leg = SmoothStep(0.97f, 0.84f, p.z) * 0.6f, left = Clamp(0.5f - p.x / 0.12f, 0, 1);
        SetWeights(vertex,
                   { { BONE_PELVIS, 1 - leg }, { BONE_L_THIGH, leg * left }, { BONE_R_THIGH, leg * (1 - left) } });
    });
    if(look.top == Top::DRESS || look.top == Top::COAT || look.legs == Legs::SKIRT) {
        const bool coat = look.top == Top::COAT;
        const float hem = coat ? 0.52f : look.old ? 0.46f : 0.62f, wide = coat ? 0.03f : 0.02f;
        const Ring &hips = rings[8], &waist = rings[7];
        std::vector<Ring> skirt = {
            { waist.z + 0.04f, waist.side + 0.004f, waist.front + 0.004f, waist.back + 0.004f },
            { hips.z, hips.side + 0.012f, hips.front + 0.014f, hips.back + 0.012f },
            { Mix(hips.z, hem, 0.5f), hips.side + wide, hips.front + 0.02f + wide, hips.back + wide },
            { hem, hips.side + wide * 1.6f, hips.front + 0.03f + wide, hips.back + wide * 1.5f }
        };
        b.Tube(skirt, 12, PATCH_SKIRT, [](SkinVertex &vertex, Vec3 p) {
            const float leg = SmoothStep(1.0f, 0.62f, p.z) * 0.9f, left = Clamp(0.5f - p.x / 0.20f, 0, 1);
            SetWeights(vertex,
                       { { BONE_PELVIS, 1 - leg }, { BONE_L_THIGH, leg * left }, { BONE_R_THIGH, leg * (1 - left) } });
        });
    }
}

static void AddArm(Builder &b, const Look &look, float side) {
    const int upper = side < 0 ? BONE_L_UPPERARM : BONE_R_UPPERARM;
    const float strong = look.strong * 0.012f + look.fat * 0.012f - (look.woman ? 0.012f : 0);
    const float x = (look.woman ? WOMANS_SHOULDER : boneInfo[BONE_R_UPPERARM].rest.x) * side, y = -0.01f;
    // Where the sleeve ends, and how much it adds.
    float cuff = 0.90f;
    if(look.top == Top::BARE || look.top == Top::BIKINI || look.top == Top::VEST || look.top == Top::DRESS)
        cuff = 2;
    else if(look.top == Top::TSHIRT || (look.top == Top::UNIFORM && !look.stripes && !look.armour))
        cuff = 1.22f;
    const float cloth = Thickness(look.top);
    const Weigh weigh = Along({ { 1.46f, side < 0 ? BONE_L_CLAVICLE : BONE_R_CLAVICLE },
                                { 1.39f, upper },
                                { 1.19f, upper },
                                { 1.09f, upper + 1 },
                                { 0.93f, upper + 1 },
                                { 0.87f, upper + 2 } });
    std::vector<Ring> rings;
    const auto ring = [&](float z, float radius, float out = 0) {
        const float r = radius + (z >= cuff ? cloth : 0);
        rings.push_back({ z, r, r * 1.08f, r * 1.08f, x + out * side, y, 0, 0 });
    };
    ring(1.444f, 0.020f + strong, -0.040f); // shoulders slope away from the neck
    ring(1.428f, 0.040f + strong, -0.022f);
    ring(1.385f, 0.050f + strong, -0.004f);
    ring(1.300f, 0.050f + strong);
    ring(1.225f, 0.046f + strong);
    if(cuff > 1 && cuff < 2)
        ring(1.215f, 0.045f + strong);
    ring(1.140f, 0.040f + strong * 0.6f);
    ring(1.060f, 0.040f + strong * 0.6f);
    ring(0.905f, 0.027f + strong * 0.3f);
    if(cuff < 1)
        ring(0.895f, 0.025f);
    b.Tube(rings, 8, PATCH_ARM, weigh);

    const float small = look.woman ? 0.88f : 1.0f;
    const Weigh hand =
        Along({ { 0.91f, upper + 1 }, { 0.87f, upper + 2 }, { 0.82f, upper + 2 }, { 0.78f, upper + 3 } });
    b.Tube({ { 0.915f, 0.022f * small, 0.028f * small, 0.028f * small, x, y },
             { 0.870f, 0.021f * small, 0.038f * small, 0.036f * small, x, y },
             { 0.810f, 0.019f * small, 0.042f * small, 0.040f * small, x, y },
             { 0.750f, 0.015f * small, 0.036f * small, 0.036f * small, x - side * 0.008f, y },
             { 0.705f, 0.010f * small, 0.024f * small, 0.028f * small, x - side * 0.018f, y } },
           6, PATCH_HAND, hand);
    b.Tube({ { 0.862f, 0.012f, 0.014f, 0.010f, x, y + 0.034f },
             { 0.815f, 0.012f, 0.013f, 0.012f, x - side * 0.006f, y + 0.052f },
             { 0.775f, 0.008f, 0.009f, 0.008f, x - side * 0.010f, y + 0.056f } },
           5, PATCH_HAND, hand);
}

static void AddLeg(Builder &b, const Look &look, float side) {
    const int thigh = side < 0 ? BONE_L_THIGH : BONE_R_THIGH;
    const float x = 0.095f * side, f = look.fat * 0.022f + (look.woman ? 0.004f : 0) + look.strong * 0.004f;
    const bool bare = look.legs == Legs::SKIRT || look.legs == Legs::SWIM || look.top == Top::DRESS;
    const float hem = bare ? 2 : look.legs == Legs::SHORTS ? 0.54f : 0.0f;
    const float cloth = look.legs == Legs::SHORTS ? 0.018f : look.legs == Legs::TROUSERS ? 0.012f : 0.007f;
    std::vector<Ring> rings;
    const auto ring = [&](float z, float side2, float front, float back, float y = 0) {
        const float c = z >= hem && z > 0.05f ? cloth : 0;
        rings.push_back({ z, side2 + c, front + c, back + c, x, y, 0, 0 });
    };
    ring(0.970f, 0.060f + f, 0.070f + f, 0.080f + f);
    ring(0.900f, 0.080f + f, 0.084f + f, 0.094f + f);
    ring(0.800f, 0.078f + f, 0.082f + f, 0.088f + f);
    ring(0.660f, 0.066f + f, 0.070f + f, 0.070f + f);
    ring(0.545f, 0.054f + f * 0.6f, 0.060f + f * 0.6f, 0.054f + f * 0.6f);
    if(hem > 0.5f && hem < 1)
        ring(0.535f, 0.053f + f * 0.6f, 0.059f, 0.053f);
    ring(0.470f, 0.048f, 0.054f, 0.050f);
    ring(0.360f, 0.050f, 0.044f, 0.066f, -0.004f);
    ring(0.200f, hem == 0 ? 0.050f : 0.036f, hem == 0 ? 0.046f : 0.036f, hem == 0 ? 0.054f : 0.044f, -0.004f);
    ring(0.085f, hem == 0 ? 0.054f : 0.032f, hem == 0 ? 0.062f : 0.036f, hem == 0 ? 0.052f : 0.042f, -0.002f);
    b.Tube(rings, 8, PATCH_LEG,
           Along({ { 1.0f, BONE_PELVIS },
                   { 0.89f, thigh },
                   { 0.56f, thigh },
                   { 0.45f, thigh + 1 },
                   { 0.13f, thigh + 1 },
                   { 0.07f, thigh + 2 } }));

    const float small = look.woman ? 0.90f : 1.0f;
    const Weigh foot = Along({ { 0.14f, thigh + 1 }, { 0.09f, thigh + 2 } });
    b.Tube({ { 0.125f, 0.034f, 0.040f, 0.044f, x, 0 },
             { 0.090f, 0.038f, 0.066f * small, 0.054f, x, 0 },
             { 0.062f, 0.045f * small, 0.142f * small, 0.062f, x, 0 },
             { 0.034f, 0.047f * small, 0.196f * small, 0.070f, x, 0 },
             { 0.000f, 0.048f * small, 0.200f * small, 0.072f, x, 0 } },
           8, PATCH_SHOE, foot);
}

constexpr float HEAD_Y = 0.012f; // its middle
static const Vec2 PATCH_SKIN = { PATCH_HAND.x + 16, PATCH_HAND.y + 20 };

static float HeadWidth(const Look &look) { return (look.woman ? 0.94f : 1.0f) + look.fat * 0.06f; }
static float JawWidth(const Look &look) { return HeadWidth(look) * (look.woman ? 0.90f : 1.0f) + look.fat * 0.08f; }

// Everything about the head belongs to its bone.
static void WithHead(SkinVertex &vertex, Vec3) { SetWeights(vertex, { { BONE_HEAD, 1 } }); }

static void AddEars(Builder &b, const Look &look) {
    const float w = HeadWidth(look), y = HEAD_Y;
    const bool coversEars = look.hair == Hair::LONG || look.hair == Hair::BOB || look.hair == Hair::AFRO;
    if(!coversEars && look.hat != Hat::HELMET && look.hat != Hat::FIREMAN)
        for(float side : { -1.0f, 1.0f }) {
            const float x = 0.073f * w * side, out = 0.090f * w * side;
            const std::vector<Vec3> ear = { { x, y + 0.016f, 1.700f },
                                            { out, y - 0.010f, 1.706f },
                                            { x, y - 0.018f, 1.700f },
                                            { x, y + 0.010f, 1.646f },
                                            { out * 0.95f, y - 0.004f, 1.652f } };
            const std::vector<std::array<int, 3>> front = {
                { 0, 1, 4 }, { 0, 4, 3 }, { 1, 2, 4 }, { 2, 3, 4 }, { 0, 2, 1 }
            };
            std::vector<std::array<int, 3>> faces = front;
            if(side > 0)
                for(auto &face : faces)
                    std::swap(face[1], face[2]);
            b.Solid(ear, faces, PATCH_SKIN, WithHead);
        }
}

// Hair is a shell round the skull; in front it dives below the skin where the hairline is.
static void AddHair(Builder &b, const Look &look) {
    const float w = HeadWidth(look), y = HEAD_Y;
    const float h = look.hair == Hair::AFRO    ? 0.055f
                    : look.hair == Hair::CURLY ? 0.026f
                    : look.hair == Hair::CROP  ? 0.006f
                                               : 0.014f;
    const bool covered = look.hat == Hat::HELMET || look.hat == Hat::FIREMAN;
    if(look.hair != Hair::NONE && !covered) {
        const float lift = look.hat == Hat::NONE ? h : std::min(h, 0.006f);
        std::vector<Ring> shell = { { 1.812f + lift * 1.2f, 0.034f, 0.034f, 0.040f, 0, y - 0.010f },
                                    { 1.796f + lift, 0.060f * w + lift, 0.060f + lift, 0.072f + lift, 0, y - 0.006f },
                                    { 1.770f + lift * 0.5f, 0.072f * w + lift, 0.079f + lift * 0.8f, 0.092f + lift, 0,
                                      y - 0.004f },
                                    { 1.738f, 0.077f * w + lift, 0.076f, 0.100f + lift, 0, y } };
        if(look.hair == Hair::LONG || look.hair == Hair::BOB) {
            const float end = look.hair == Hair::BOB ? 1.57f : 1.38f;
            shell.push_back({ 1.690f, 0.082f * w + lift, 0.030f, 0.104f + lift, 0, y });
            shell.push_back({ 1.620f, 0.082f * w + lift, 0.010f, 0.100f + lift, 0, y - 0.004f });
            if(look.hair == Hair::LONG)
                shell.push_back({ 1.500f, 0.086f, -0.034f, 0.094f + lift, 0, y - 0.016f });
            shell.push_back({ end, 0.070f, -0.044f, 0.090f + lift, 0, y - 0.020f });
        } else {
            shell.push_back({ 1.690f, 0.074f * w + lift * 0.6f, 0.010f, 0.099f + lift, 0, y });
            shell.push_back({ 1.640f, 0.062f * w, -0.030f, 0.088f + lift * 0.6f, 0, y });
            shell.push_back({ 1.600f, 0.040f * w, -0.030f, 0.066f, 0, y });
        }
        b.Tube(shell, 12, PATCH_HAIR, Along({ { 1.62f, BONE_HEAD }, { 1.50f, BONE_HEAD }, { 1.40f, BONE_CHEST } }));
        if(look.hair == Hair::BUN)
            b.Tube({ { 1.800f, 0.020f, 0.020f, 0.020f, 0, -0.096f },
                     { 1.785f, 0.040f, 0.038f, 0.040f, 0, -0.100f },
                     { 1.755f, 0.042f, 0.040f, 0.042f, 0, -0.104f },
                     { 1.730f, 0.022f, 0.022f, 0.022f, 0, -0.100f } },
                   8, PATCH_HAIR, WithHead);
        if(look.hair == Hair::PONYTAIL)
            b.Tube({ { 1.760f, 0.018f, 0.020f, 0.016f, 0, -0.100f },
                     { 1.740f, 0.028f, 0.022f, 0.026f, 0, -0.124f },
                     { 1.640f, 0.030f, 0.022f, 0.024f, 0, -0.136f },
                     { 1.520f, 0.014f, 0.012f, 0.012f, 0, -0.122f } },
                   6, PATCH_HAIR, WithHead);
    }
}

static void AddBeard(Builder &b, const Look &look) {
    const float jaw = JawWidth(look), y = HEAD_Y;
    b.Tube({ { 1.648f, 0.070f * jaw, 0.086f, 0.004f, 0, y },
             { 1.625f, 0.073f * jaw, 0.096f, 0.004f, 0, y },
             { 1.590f, 0.066f * jaw, 0.100f, 0.004f, 0, y },
             { 1.555f, 0.040f * jaw, 0.078f, 0.004f, 0, y } },
           10, PATCH_HAIR, WithHead);
}

static void AddHat(Builder &b, const Look &look) {
    const float y = HEAD_Y;
    const auto hat = [&](std::vector<Ring> rings) { b.Tube(rings, 12, PATCH_HAT, WithHead); };
    const auto peak = [&](float z, float reach, float drop, float half) {
        const Vec2 spot = { PATCH_HAT.x + 20, PATCH_HAT.y + 58 };
        const float front = y + 0.078f;
        b.Solid({ { -half, front - 0.03f, z },
                  { half, front - 0.03f, z },
                  { half * 0.7f, front + reach, z - drop },
                  { -half * 0.7f, front + reach, z - drop },
                  { 0, front + reach * 1.2f, z - drop } },
                { { 0, 1, 2 }, { 0, 2, 3 }, { 3, 2, 4 }, { 0, 2, 1 }, { 0, 3, 2 }, { 3, 4, 2 } }, spot, WithHead);
    };
    switch(look.hat) {
    case Hat::NONE: break;
    case Hat::CAP:
        hat({ { 1.836f, 0.030f, 0.034f, 0.036f, 0, y },
              { 1.822f, 0.066f, 0.070f, 0.076f, 0, y },
              { 1.785f, 0.086f, 0.096f, 0.104f, 0, y },
              { 1.742f, 0.088f, 0.098f, 0.108f, 0, y } });
        peak(1.752f, 0.075f, 0.016f, 0.072f);
        break;
    case Hat::PEAKED:
        hat({ { 1.852f, 0.096f, 0.106f, 0.100f, 0, y },
              { 1.828f, 0.118f, 0.128f, 0.122f, 0, y },
              { 1.800f, 0.092f, 0.102f, 0.110f, 0, y },
              { 1.748f, 0.087f, 0.097f, 0.107f, 0, y } });
        peak(1.756f, 0.058f, 0.024f, 0.076f);
        break;
    case Hat::BERET:
        hat({ { 1.838f, 0.060f, 0.060f, 0.060f, 0.014f, y },
              { 1.822f, 0.102f, 0.098f, 0.110f, 0.012f, y },
              { 1.790f, 0.100f, 0.096f, 0.112f, 0.008f, y },
              { 1.756f, 0.086f, 0.095f, 0.107f, 0, y } });
        break;
    case Hat::HELMET:
        hat({ { 1.850f, 0.040f, 0.044f, 0.046f, 0, y },
              { 1.832f, 0.080f, 0.086f, 0.092f, 0, y },
              { 1.785f, 0.106f, 0.116f, 0.122f, 0, y },
              { 1.735f, 0.110f, 0.122f, 0.126f, 0, y },
              { 1.715f, 0.106f, 0.060f, 0.126f, 0, y },
              { 1.650f, 0.094f, 0.010f, 0.112f, 0, y } });
        break;
    case Hat::FIREMAN:
        hat({ { 1.866f, 0.030f, 0.046f, 0.046f, 0, y },
              { 1.846f, 0.074f, 0.090f, 0.092f, 0, y },
              { 1.790f, 0.100f, 0.112f, 0.118f, 0, y },
              { 1.756f, 0.104f, 0.118f, 0.122f, 0, y },
              { 1.742f, 0.126f, 0.150f, 0.180f, 0, y },
              { 1.734f, 0.100f, 0.100f, 0.110f, 0, y } });
        break;
    case Hat::STRAW:
        hat({ { 1.862f, 0.050f, 0.060f, 0.060f, 0, y },
              { 1.850f, 0.078f, 0.088f, 0.094f, 0, y },
              { 1.776f, 0.088f, 0.098f, 0.106f, 0, y },
              { 1.762f, 0.190f, 0.200f, 0.200f, 0, y },
              { 1.756f, 0.090f, 0.090f, 0.090f, 0, y } });
        break;
    case Hat::BANDANA:
        hat({ { 1.824f, 0.030f, 0.034f, 0.036f, 0, y },
              { 1.812f, 0.062f, 0.066f, 0.074f, 0, y },
              { 1.775f, 0.080f, 0.092f, 0.100f, 0, y },
              { 1.738f, 0.084f, 0.094f, 0.106f, 0, y } });
        break;
    }
}

static void AddHead(Builder &b, const Look &look) {
    const Weigh weigh =
        Along({ { 1.565f, BONE_HEAD }, { 1.53f, BONE_NECK }, { 1.48f, BONE_NECK }, { 1.455f, BONE_CHEST } });
    const float w = HeadWidth(look), jaw = JawWidth(look);
    const float y = HEAD_Y;
    b.Tube({ { 1.812f, 0.030f, 0.030f, 0.036f, 0, y - 0.010f },
             { 1.800f, 0.052f * w, 0.054f, 0.066f, 0, y - 0.008f },
             { 1.775f, 0.068f * w, 0.074f, 0.088f, 0, y - 0.004f },
             { 1.735f, 0.076f * w, 0.086f, 0.098f, 0, y },
             { 1.705f, 0.077f * w, 0.087f, 0.099f, 0, y },
             { 1.685f, 0.076f * w, 0.083f, 0.097f, 0, y },
             { 1.655f, 0.074f * w, 0.088f, 0.092f, 0, y },
             { 1.625f, 0.068f * jaw, 0.089f, 0.082f, 0, y },
             { 1.595f, 0.058f * jaw, 0.087f, 0.064f, 0, y },
             { 1.572f, 0.042f * jaw, 0.078f, 0.040f, 0, y },
             { 1.560f, 0.030f * jaw, 0.050f, 0.030f, 0, y },
             { 1.530f, look.woman ? 0.043f : 0.054f, 0.046f, 0.048f, 0, 0.002f },
             { 1.455f, look.woman ? 0.048f : 0.062f, 0.044f, 0.052f, 0, -0.008f } },
           14, PATCH_HEAD, weigh);
    const float tip = y + 0.116f, bridge = y + 0.084f;
    b.Solid({ { 0, bridge, 1.698f },
              { -0.016f, bridge, 1.648f },
              { 0.016f, bridge, 1.648f },
              { 0, tip, 1.656f },
              { 0, bridge, 1.642f } },
            { { 0, 1, 3 }, { 0, 3, 2 }, { 1, 4, 3 }, { 3, 4, 2 } }, PATCH_SKIN, WithHead);
    AddEars(b, look);
    AddHair(b, look);
    if(look.beard)
        AddBeard(b, look);
    AddHat(b, look);
}

Body MakeBody(const Look &look) {
    Builder b;
    AddTrunk(b, look);
    for(float side : { -1.0f, 1.0f }) {
        AddArm(b, look, side);
        AddLeg(b, look, side);
    }
    AddHead(b, look);
    b.body.rest = RestMatrices();
    for(int bone = BONE_L_UPPERARM; bone <= BONE_R_FINGERS; bone++)
        if(look.woman && bone != BONE_R_CLAVICLE)
            b.body.rest[size_t(bone)].pos.x = bone < BONE_R_CLAVICLE ? -WOMANS_SHOULDER : WOMANS_SHOULDER;
    return b.body;
}

} // namespace democity
