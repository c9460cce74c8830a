#pragma once
#include "art/Paint.h"

namespace democity {

// A picture with more pixels than it is told of: places and sizes keep their numbers, edges get finer.
class FineCanvas {
public:
    FineCanvas(int size, int fineness, Colour fill)
        : m_fine(float(fineness)), m_canvas(size * fineness, size * fineness, fill) {}

    void Rect(float x0, float y0, float x1, float y1, Colour colour) {
        m_canvas.Rect(x0 * m_fine, y0 * m_fine, x1 * m_fine, y1 * m_fine, colour);
    }
    void Ellipse(float cx, float cy, float rx, float ry, Colour colour) {
        m_canvas.Ellipse(cx * m_fine, cy * m_fine, rx * m_fine, ry * m_fine, colour);
    }
    void Line(float x0, float y0, float x1, float y1, float thickness, Colour colour) {
        m_canvas.Line(x0 * m_fine, y0 * m_fine, x1 * m_fine, y1 * m_fine, thickness * m_fine, colour);
    }
    void Frame(float x0, float y0, float x1, float y1, float thickness, Colour colour) {
        m_canvas.Frame(x0 * m_fine, y0 * m_fine, x1 * m_fine, y1 * m_fine, thickness * m_fine, colour);
    }
    Image ToImage() const { return m_canvas.ToImage(); }

protected:
    float m_fine;
    Canvas m_canvas;
};

} // namespace democity
