/*
 * Draws shaded, textured triangles, boxes and small lettering into one picture that may hold
 * several views. View sets the camera and the part of the picture that later triangles go to, so
 * it has to come before them; lettering needs no view. A distance kept for each sample decides
 * which triangle is seen, whatever the order of drawing. Everything is drawn at twice the size
 * each way, and Finish averages it into the final picture.
 */
#include "view/Sheet.h"
#include <algorithm>
#include <cctype>

namespace democity {

// Distances are kept here, so smaller is nearer and 1e9 means empty. m_depth takes its size from
// m_image, which must therefore be declared first.
Sheet::Sheet(int width, int height, Rgba background)
    : m_image(width * SAMPLES, height * SAMPLES, background), m_depth(m_image.pixels.size(), 1e9f) {}

// The area must lie within the picture, because Triangle limits itself to the area alone. The
// distances are not cleared, so views that overlap hide parts of each other.
void Sheet::View(int x, int y, int width, int height, Vec3 eye, Vec3 target, float fovDegrees) {
    m_x = x * SAMPLES, m_y = y * SAMPLES, m_width = width * SAMPLES, m_height = height * SAMPLES;
    // Looking straight up or down leaves no direction for `right`, as the cross product becomes
    // zero.
    const Vec3 forward = (target - eye).Unit(), right = Cross(forward, { 0, 0, 1 }).Unit();
    // The matrix is filled as right, forward, up: m_camera.up therefore holds the forward
    // direction and m_camera.at the upward one.
    m_camera = { right, forward, Cross(right, forward), eye };
    // The field of view spans the height here. An area 300 pixels high has 600 samples, so 90
    // degrees give 300 samples for each unit at a distance of 1.
    m_scale = float(m_height) * 0.5f / std::tan(Radians(fovDegrees) * 0.5f);
}

void Sheet::Triangle(const Corner &a, const Corner &b, const Corner &c, const Image *texture) {
    constexpr float NEAR = 0.05f;
    const Vec3 sun = Vec3(-0.45f, 0.6f, 0.7f).Unit();
    const Vec3 face = Cross(b.pos - a.pos, c.pos - a.pos).Unit();

    struct Point {
        float x, y, depth; // 1 / distance, which is straight on the screen
        float values[6];   // light, u, v, colour: all divided by the distance
    };
    struct Seen {
        Vec3 pos; // right, forward, up of the eye
        float values[6];
    };
    Seen corners[3];
    const Corner *given[3] = { &a, &b, &c };
    for(int i = 0; i < 3; i++) {
        const Corner &from = *given[i];
        const Vec3 offset = from.pos - m_camera.pos;
        const Vec3 normal = from.normal == Vec3() ? face : from.normal;
        // A face turned straight up gets about 0.99, one turned straight down 0.31. A given normal
        // is used at the length it has.
        const float light = 0.48f + 0.17f * normal.z + 0.5f * std::max(Dot(normal, sun), 0.0f);
        corners[i] = { { Dot(offset, m_camera.right), Dot(offset, m_camera.up), Dot(offset, m_camera.at) },
                       { light, from.uv.x, from.uv.y, float(from.colour.r), float(from.colour.g),
                         float(from.colour.b) } };
    }
    // Cut off what is behind the eye: up to four corners remain.
    Seen kept[4];
    // Goes round the three edges and adds a corner wherever one crosses NEAR. One corner behind
    // leaves four, two leave three, and three leave none, so that nothing is drawn. The cut also
    // keeps the later division by the distance away from zero.
    int numKept = 0;
    for(int i = 0; i < 3; i++) {
        const Seen &p = corners[i], &q = corners[(i + 1) % 3];
        if(p.pos.y >= NEAR)
            kept[numKept++] = p;
        if((p.pos.y >= NEAR) != (q.pos.y >= NEAR)) {
            const float t = (NEAR - p.pos.y) / (q.pos.y - p.pos.y);
            Seen &cut = kept[numKept++];
            cut.pos = Mix(p.pos, q.pos, t);
            for(int v = 0; v < 6; v++)
                cut.values[v] = Mix(p.values[v], q.values[v], t);
        }
    }
    const auto project = [&](const Seen &p) {
        Point point;
        point.depth = 1.0f / p.pos.y;
        point.x = float(m_x) + float(m_width) * 0.5f + p.pos.x * m_scale * point.depth;
        point.y = float(m_y) + float(m_height) * 0.5f - p.pos.z * m_scale * point.depth;
        for(int v = 0; v < 6; v++)
            point.values[v] = p.values[v] * point.depth;
        return point;
    };
    for(int i = 1; i + 1 < numKept; i++) {
        const Point p = project(kept[0]), q = project(kept[i]), r = project(kept[i + 1]);
        const float area = (q.x - p.x) * (r.y - p.y) - (q.y - p.y) * (r.x - p.x);
        // Corners that run anticlockwise as seen from the front give a negative area. Zero is
        // dropped as well, since the weights are divided by it.
        if(area >= 0.0f) // seen from behind: y runs down the picture
            continue;
        const int left = std::max(int(std::min({ p.x, q.x, r.x })), m_x);
        const int right = std::min(int(std::max({ p.x, q.x, r.x })) + 1, m_x + m_width - 1);
        const int top = std::max(int(std::min({ p.y, q.y, r.y })), m_y);
        const int bottom = std::min(int(std::max({ p.y, q.y, r.y })) + 1, m_y + m_height - 1);
        for(int y = top; y <= bottom; y++)
            for(int x = left; x <= right; x++) {
                const float px = float(x) + 0.5f, py = float(y) + 0.5f;
                // Both parts are negative inside the triangle, so the weights come out between 0
                // and 1. A sample exactly on a shared edge belongs to both neighbours, which
                // leaves no gap; at equal distance the first one drawn stays.
                const float wq = ((px - p.x) * (r.y - p.y) - (py - p.y) * (r.x - p.x)) / area;
                const float wr = ((q.x - p.x) * (py - p.y) - (q.y - p.y) * (px - p.x)) / area;
                const float wp = 1.0f - wq - wr;
                if(wp < 0.0f || wq < 0.0f || wr < 0.0f)
                    continue;
                // Halfway on the screen between distances 2 and 4 this is 0.375, a distance of
                // about 2.67 and not 3. Dividing the mixed values by it brings back light, texture
                // place and colour.
                const float depth = p.depth * wp + q.depth * wq + r.depth * wr;
                float &nearest = m_depth[size_t(y) * size_t(m_image.width) + size_t(x)];
                if(1.0f / depth >= nearest)
                    continue;
                float v[6];
                for(int k = 0; k < 6; k++)
                    v[k] = (p.values[k] * wp + q.values[k] * wq + r.values[k] * wr) / depth;
                if(texture) {
                    // Rounding down instead of towards zero keeps the texture even where
                    // coordinates are negative.
                    const Rgba texel = texture->Wrapped(int(std::floor(v[1] * float(texture->width))),
                                                        int(std::floor(v[2] * float(texture->height))));
                    // Skipped before the distance is stored, so that holes in a texture do not
                    // hide what is behind them.
                    if(texel.a < 128)
                        continue;
                    v[3] *= float(texel.r) / 255.0f, v[4] *= float(texel.g) / 255.0f, v[5] *= float(texel.b) / 255.0f;
                }
                nearest = 1.0f / depth;
                // Light can rise to about 1.1, so bright colours have to be held at 255 before
                // they become a byte.
                const auto channel = [&](float value) { return uint8_t(Clamp(value * v[0], 0, 255)); };
                m_image.At(x, y) = { channel(v[3]), channel(v[4]), channel(v[5]), 255 };
            }
    }
}

void Sheet::Box(const Matrix &place, Vec3 low, Vec3 high, Rgba colour) {
    // The bits of the number choose the high side: 1 for x, 2 for y, 4 for z. Corner 5 is high x,
    // low y, high z. The empty normal makes Triangle light each face flat.
    const auto corner = [&](int i) {
        return Corner{
            place.Point({ i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z }), {}, {}, colour
        };
    };
    // Each face runs anticlockwise seen from outside, or Triangle would drop it as a back. This
    // needs `low` below `high` and a place that does not mirror.
    static constexpr int faces[6][4] = { { 0, 2, 3, 1 }, { 4, 5, 7, 6 }, { 0, 1, 5, 4 },
                                         { 2, 6, 7, 3 }, { 0, 4, 6, 2 }, { 1, 3, 7, 5 } };
    for(const auto &f : faces) {
        Triangle(corner(f[0]), corner(f[1]), corner(f[2]));
        Triangle(corner(f[0]), corner(f[2]), corner(f[3]));
    }
}

// Three dots wide, five high; the rows from top to bottom, the left dot first.
static const char *Glyph(char c) {
    static const char *letters[] = { "010101111101101", "110101110101110", "011100100100011", "110101101101110",
                                     "111100110100111", "111100110100100", "011100101101011", "101101111101101",
                                     "111010010010111", "001001001101010", "101101110101101", "100100100100111",
                                     "101111111101101", "110101101101101", "010101101101010", "110101110100100",
                                     "010101101110011", "110101110101101", "011100010001110", "111010010010010",
                                     "101101101101111", "101101101101010", "101101111111101", "101101010101101",
                                     "101101010010010", "111001010100111" };
    static const char *digits[] = { "111101101101111", "010110010010111", "110001010100111", "110001010001110",
                                    "101101111001001", "111100110001110", "011100111101111", "111001010010010",
                                    "111101111101111", "111101111001110" };
    // Small letters are drawn as capitals. The cast is needed because toupper does not take
    // negative values other than EOF.
    c = char(std::toupper(static_cast<unsigned char>(c)));
    if(c >= 'A' && c <= 'Z')
        return letters[c - 'A'];
    if(c >= '0' && c <= '9')
        return digits[c - '0'];
    if(c == '.')
        return "000000000000010";
    if(c == '-' || c == '_')
        return c == '-' ? "000000111000000" : "000000000000111";
    return nullptr;
}

// A dot is 2 pixels wide, so a letter takes 6 by 10 and the step of 8 leaves a gap of 2. Unknown
// characters, spaces among them, only take the step. Distances are neither tested nor stored, so
// triangles drawn later can cover the text.
void Sheet::Text(int x, int y, const std::string &text, Rgba colour) {
    constexpr int DOT = 2 * SAMPLES;
    for(char c : text) {
        if(const char *glyph = Glyph(c))
            for(int i = 0; i < 15 * DOT * DOT; i++) {
                // One counter covers dots and samples, 16 to a dot: i = 70 is dot 4, the middle of
                // the second row, at column 2 and row 1 within it.
                const int dot = i / (DOT * DOT), px = x * SAMPLES + dot % 3 * DOT + i % DOT,
                          py = y * SAMPLES + dot / 3 * DOT + i / DOT % DOT;
                if(glyph[dot] == '1' && px >= 0 && py >= 0 && px < m_image.width && py < m_image.height)
                    m_image.At(px, py) = colour;
            }
        x += 8;
    }
}

Image Sheet::Finish() const {
    Image image(m_image.width / SAMPLES, m_image.height / SAMPLES);
    for(int y = 0; y < image.height; y++)
        for(int x = 0; x < image.width; x++) {
            // The sums are divided as integers, which rounds down: two samples of 255 and two of 0
            // give 127. The result is opaque whatever the background's alpha was.
            int r = 0, g = 0, b = 0;
            for(int i = 0; i < SAMPLES * SAMPLES; i++) {
                const Rgba p = m_image.At(x * SAMPLES + i % SAMPLES, y * SAMPLES + i / SAMPLES);
                r += p.r, g += p.g, b += p.b;
            }
            constexpr int N = SAMPLES * SAMPLES;
            image.At(x, y) = { uint8_t(r / N), uint8_t(g / N), uint8_t(b / N), 255 };
        }
    return image;
}

} // namespace democity
