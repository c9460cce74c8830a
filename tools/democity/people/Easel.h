#pragma once
#include "art/FineCanvas.h"
#include "people/Atlas.h"
#include "people/Body.h"

namespace democity {

// The picture of a person while it is painted. Places and sizes are told in pixels of the atlas, however fine it is.
class Easel : public FineCanvas {
public:
    struct Spot {
        float side, z; // as a patch counts them
    };

    Easel(int fineness, Colour fill) : FineCanvas(int(ATLAS_SIZE), fineness, fill) {}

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
};

void PaintFace(Easel &easel, const Look &look);
void PaintHair(Easel &easel, const Look &look);
void ShadeClothes(Easel &easel, const Look &look); // folds, seams, and where little light comes

} // namespace democity
