#pragma once
#include "people/Atlas.h"
#include "people/Body.h"

namespace democity {

// The picture of a person while it is painted. Places and sizes are told in pixels of the atlas, however fine it is.
class Easel {
public:
    struct Spot {
        float side, z; // as a patch counts them
    };

    Easel(int fineness, Colour fill)
        : m_fine(float(fineness)), m_canvas(int(ATLAS_SIZE) * fineness, int(ATLAS_SIZE) * fineness, fill) {}

    void Rect(float x0, float y0, float x1, float y1, Colour colour) {
        m_canvas.Rect(x0 * m_fine, y0 * m_fine, x1 * m_fine, y1 * m_fine, colour);
    }
    void Ellipse(float cx, float cy, float rx, float ry, Colour colour) {
        m_canvas.Ellipse(cx * m_fine, cy * m_fine, rx * m_fine, ry * m_fine, colour);
    }
    void Line(float x0, float y0, float x1, float y1, float thickness, Colour colour) {
        m_canvas.Line(x0 * m_fine, y0 * m_fine, x1 * m_fine, y1 * m_fine, thickness * m_fine, colour);
    }
    void Fill(const Patch &p, Colour colour) { Rect(p.x, p.y, p.x + p.width, p.y + p.height, colour); }

    // Asks `Colour rule(Spot, Colour old)` for every pixel of a patch between two heights.
    template <typename Rule>
    void Each(const Patch &patch, float top, float bottom, Rule rule) {
        const int x0 = int(patch.x * m_fine), x1 = int((patch.x + patch.width) * m_fine);
        const int y0 = int(patch.y * m_fine), y1 = int((patch.y + patch.height) * m_fine);
        for(int y = y0; y < y1; y++) {
            const float z = patch.HeightAt((float(y) + 0.5f) / m_fine);
            for(int x = x0; x < x1 && z <= top && z >= bottom; x++)
                m_canvas.At(x, y) = rule(Spot{ patch.SideAt((float(x) + 0.5f) / m_fine), z }, m_canvas.At(x, y));
        }
    }
    template <typename Rule>
    void Each(const Patch &patch, Rule rule) {
        Each(patch, patch.top, patch.bottom, rule);
    }

    Image ToImage() const { return m_canvas.ToImage(); }

private:
    float m_fine;
    Canvas m_canvas;
};

void PaintFace(Easel &easel, const Look &look);
void PaintHair(Easel &easel, const Look &look);
void ShadeClothes(Easel &easel, const Look &look); // folds, seams, and where little light comes

} // namespace democity
