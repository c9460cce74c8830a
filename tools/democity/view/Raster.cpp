/*
 * Draws textured triangles in software. PaintTriangles turns three corner weights into depth,
 * texture place and colour at each pixel, asks Texel for the picture's share and writes to the
 * colours and depths of the Frame; Shrunk makes an image of bytes from the result. A larger depth
 * is nearer. Solid triangles need no order, as the depths sort them out, but with blend the caller
 * must paint them after the solid ones, from the farthest on.
 */
#include "view/Raster.h"

#include <algorithm>

namespace democity {

Image Frame::Shrunk(int samples) const {
    Image picture(width / samples, height / samples);
    for(int y = 0; y < picture.height; y++)
        for(int x = 0; x < picture.width; x++) {
            Vec3 sum;
            // k runs through a square of samples: with 2, pixel (3, 1) and k = 3 give row 3,
            // column 7.
            for(int k = 0; k < samples * samples; k++)
                sum += colours[size_t(y * samples + k / samples) * size_t(width) + size_t(x * samples + k % samples)];
            const auto byte = [&](float v) { return uint8_t(Clamp(v / float(samples * samples), 0, 1) * 255 + 0.5f); };
            picture.At(x, y) = { byte(sum.x), byte(sum.y), byte(sum.z), 255 };
        }
    return picture;
}

static Vec3 Texel(const ReadTexture &texture, float u, float v, float level, float &alpha) {
    const Image &image = texture.levels[size_t(std::clamp(int(level), 0, int(texture.levels.size()) - 1))];
    // The picture repeats, and its pixels have their centres at halves: u = -0.25 at a width of 8
    // becomes 0.75, then x = 5.5, halfway between columns 5 and 6.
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

void PaintTriangles(Frame &frame, const std::vector<ScreenTriangle> &triangles, int top, int bottom, bool blend,
                    const Light &light) {
    const bool flat = frame.flat;
    for(const ScreenTriangle &t : triangles) {
        const ScreenVertex &a = t.v[0], &b = t.v[1], &c = t.v[2];
        // Corners near the camera can lie very far outside the picture.
        const double area = (double(b.x) - a.x) * (double(c.y) - a.y) - (double(c.x) - a.x) * (double(b.y) - a.y);
        const int y0 = std::max(top, int(std::floor(std::min({ a.y, b.y, c.y }))));
        const int y1 = std::min(bottom - 1, int(std::ceil(std::max({ a.y, b.y, c.y }))));
        const int x0 = std::max(0, int(std::floor(std::min({ a.x, b.x, c.x }))));
        const int x1 = std::min(frame.width - 1, int(std::ceil(std::max({ a.x, b.x, c.x }))));
        // An area of 0 is dropped too, so the division below is possible.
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
        for(int y = y0; y <= y1; y++) {
            const double py = y + 0.5 - a.y;
            // The part of the row where all three weights can be positive.
            double from = x0, to = x1;
            for(const auto &[perX, start] :
                { std::pair{ bx, py * by }, { cx, py * cy }, { -bx - cx, 1 - py * (by + cy) } }) {
                // A weight is start + perX * (x + 0.5 - a.x), and edge is where it reaches 0.
                // Growing weights limit the row on the left, shrinking ones on the right, with a
                // pixel to spare for rounding; the test of the weights inside still decides.
                const double edge = perX != 0 ? a.x - 0.5 - start / perX : 0;
                if(perX > 0)
                    from = std::max(from, edge - 1);
                else if(perX < 0)
                    to = std::min(to, edge + 1);
            }
            for(int x = int(from); x <= int(to); x++) {
                const double px = x + 0.5 - a.x;
                const float wb = float(px * bx + py * by), wc = float(px * cx + py * cy), wa = 1 - wb - wc;
                if(wa < 0 || wb < 0 || wc < 0)
                    continue;
                const float depth = wa * a.depth + wb * b.depth + wc * c.depth;
                const size_t pixel = size_t(y) * size_t(frame.width) + size_t(x);
                if(depth <= frame.depths[pixel])
                    continue;
                // Unless the frame is flat, the corners must bring depth as 1 / distance and u, v
                // and colours multiplied by it, since those are what runs evenly across the
                // screen; w takes the depth out again.
                const float w = flat ? 1 : 1 / depth;
                const auto value = [&](float ScreenVertex::*f) { return (wa * a.*f + wb * b.*f + wc * c.*f) * w; };
                const float u = value(&ScreenVertex::u), v = value(&ScreenVertex::v);
                // The slope of a quotient: u changes by its own slope less u times that of the
                // depth, all over the depth. In a flat frame the second term falls away.
                const Vec2 perX{ (dU.x - (flat ? 0 : u * dDepth.x)) * w, (dV.x - (flat ? 0 : v * dDepth.x)) * w };
                const Vec2 perY{ (dU.y - (flat ? 0 : u * dDepth.y)) * w, (dV.y - (flat ? 0 : v * dDepth.y)) * w };
                // Between the two stretches, as a filter that samples along the long one would look.
                const float stretch = std::sqrt(std::max(perX.Length() * perY.Length(), 1e-12f)) * size;
                float alpha;
                // Each doubling of the stretch goes one level further: 4 gives 2.3, so level 2.
                // The 0.3 brings the next level in from a stretch of about 1.62 on.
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
                    result = light.Fog(result, w);
                if(blend) {
                    frame.colours[pixel] = Mix(frame.colours[pixel], result, alpha);
                    // Faint pixels leave the depth alone, so they do not hide what is painted
                    // behind them later.
                    if(alpha > 0.5f)
                        frame.depths[pixel] = depth;
                } else {
                    frame.colours[pixel] = result, frame.depths[pixel] = depth;
                }
            }
        }
    }
}

} // namespace democity
