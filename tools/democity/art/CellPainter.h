#pragma once

#include "art/Facades.h"

namespace democity {

constexpr int CELL = 256; // pixels; about 3 m

// Paints the cells of one wall: windows, doors (CellPainter.cpp) and shops (ShopWindows.cpp).
class CellPainter {
public:
    CellPainter(const WallStyle &style, uint32_t seed)
        : m_style(style), m_seed(seed), m_bare(CELL, CELL), m_canvas(CELL, CELL) {
        m_bare.Each([&](int x, int y, Colour) { return Wall((float(x) + 0.5f) / CELL, (float(y) + 0.5f) / CELL); });
    }

    Canvas Paint(WallCell cell);
    Canvas PaintLitShop(); // in the evening, where its glass lies in the cell

private:
    Colour Wall(float u, float v) const;

    // What a pane shows: sky above, dark room below, pale curtains at the sides.
    Colour Pane(float u, float v, float curtain) const;
    void Window(float x0, float y0, float x1, float y1, int columns, float transom);
    void Surround(float x0, float y0, float x1, float y1, float width);
    void Sill(float x0, float y1, float x1);
    void Shutters(float x0, float y0, float x1, float y1);
    void FlowerBox(float x0, float y1, float x1);
    void Door();

    // What a shop window shows.
    void Books(float x0, float y0, float x1, float y1, Random &random);
    void Boxes(float x0, float y0, float x1, float y1, Random &random);
    void Figures(float x0, float y0, float x1, float y1, Random &random);
    void Tables(float x0, float y0, float x1, float y1, Random &random);
    void Crates(float x0, float y0, float x1, float y1, Random &random);
    void Pictures(float x0, float y0, float x1, float y1, Random &random);
    void Loaves(float x0, float y0, float x1, float y1, Random &random);
    void Flowers(float x0, float y0, float x1, float y1, Random &random);
    void Goods(float x0, float y0, float x1, float y1, Colour above, Colour below);
    void Shop(float x0, float y0, float x1, float y1);

    // Glass from floor to floor.
    void Curtain(WallCell cell);

    const WallStyle &m_style;
    uint32_t m_seed;
    Canvas m_bare; // the wall without anything on it, the same in all cells
    Canvas m_canvas;
};

} // namespace democity
