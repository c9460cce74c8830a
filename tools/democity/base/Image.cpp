#include "base/Image.h"

#include <algorithm>
#include <lodepng.h>

namespace democity {

bool Image::HasAlpha() const {
    return std::any_of(pixels.begin(), pixels.end(), [](const Rgba &p) { return p.a != 255; });
}

Image Image::HalfSize() const {
    Image half(std::max(width / 2, 1), std::max(height / 2, 1));
    for(int y = 0; y < half.height; y++)
        for(int x = 0; x < half.width; x++) {
            int r = 0, g = 0, b = 0, a = 0, weight = 0, count = 0;
            for(int dy = 0; dy < (height > 1 ? 2 : 1); dy++)
                for(int dx = 0; dx < (width > 1 ? 2 : 1); dx++) {
                    const Rgba &p = At(x * 2 * (width > 1) + dx, y * 2 * (height > 1) + dy);
                    const int w = p.a + 1;
                    r += p.r * w, g += p.g * w, b += p.b * w, a += p.a, weight += w, count++;
                }
            half.At(x, y) = { uint8_t((r + weight / 2) / weight), uint8_t((g + weight / 2) / weight),
                              uint8_t((b + weight / 2) / weight), uint8_t((a + count / 2) / count) };
        }
    return half;
}

bool Image::SavePng(const std::string &path) const {
    return lodepng_encode32_file(path.c_str(), reinterpret_cast<const unsigned char *>(pixels.data()), unsigned(width),
                                 unsigned(height)) == 0;
}

} // namespace democity
