#pragma once

#include "check/Readers.h"

#include <array>

namespace democity {

struct Light {
    Vec3 ambient, skyTop, skyBottom, water;
    float farClip = 1000, fogStart = 300;

    Vec3 Sky(float elevation) const { return Mix(skyBottom, skyTop, SmoothStep(-0.02f, 0.55f, elevation)); }
    Vec3 Fog(Vec3 colour, float distance) const {
        return Mix(colour, skyBottom, Clamp((distance - fogStart) / (farClip - fogStart), 0, 1));
    }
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

// A picture while it is painted.
struct Frame {
    int width, height;
    bool flat; // a map, without perspective
    std::vector<Vec3> colours;
    std::vector<float> depths; // larger is nearer

    Frame(int w, int h, bool f)
        : width(w), height(h), flat(f), colours(size_t(w) * size_t(h)), depths(colours.size(), 0) {}

    Image Shrunk(int samples) const; // each pixel from so many, each way
};

// Paints the rows from `top` to `bottom`. Soft textures blend with what is there already.
void PaintTriangles(Frame &frame, const std::vector<ScreenTriangle> &triangles, int top, int bottom, bool blend,
                    const Light &light);

} // namespace democity
