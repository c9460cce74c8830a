#include "art/CellPainter.h"

#include <algorithm>
#include <cmath>

namespace democity {

Canvas CellPainter::Paint(WallCell cell) {
    m_canvas = m_bare;
    const CellArea glass = GlassArea(cell, m_style.material);
    const float x0 = glass.u0 * CELL, y0 = glass.v0 * CELL, x1 = glass.u1 * CELL, y1 = glass.v1 * CELL;
    const bool modern = m_style.material == WALL_OF_PANELS;
    if(m_style.material == WALL_OF_GLASS) {
        Curtain(cell);
        return m_canvas;
    }
    switch(cell) {
    case WALL_PLAIN:
    case NUM_WALL_CELLS: break;
    case WALL_WINDOW:
        Surround(x0, y0, x1, y1, modern ? 3 : 9);
        Window(x0, y0, x1, y1, modern ? 1 : 2, modern ? 0.0f : 0.36f);
        Sill(x0, y1, x1);
        break;
    case WALL_WINDOW_RICH:
        if(modern) { // down to the floor, with a rail in front
            Window(x0, y0, x1, y1, 2, 0);
            for(float x = x0 - 6; x < x1 + 8; x += 7)
                m_canvas.Rect(x, y1 - 70, x + 2, y1, Colour(0x2A2E32));
            m_canvas.Rect(x0 - 8, y1 - 72, x1 + 8, y1 - 68, Colour(0x2A2E32));
        } else {
            Surround(x0, y0, x1, y1, 6);
            Window(x0, y0, x1, y1, 2, 0.36f);
            Shutters(x0, y0, x1, y1);
            Sill(x0, y1, x1);
            FlowerBox(x0, y1, x1);
        }
        break;
    case WALL_WINDOW_WIDE:
        Surround(x0, y0, x1, y1, modern ? 3 : 8);
        Window(x0, y0, x1, y1, modern ? 3 : 4, modern ? 0.0f : 0.34f);
        Sill(x0, y1, x1);
        break;
    case WALL_DOOR: Door(); break;
    case WALL_SHOP: Shop(x0, y0, x1, y1); break;
    case WALL_SMALL_WINDOW:
        Surround(x0, y0, x1, y1, 6);
        Window(x0, y0, x1, y1, 2, 0.5f);
        Sill(x0, y1, x1);
        break;
    case WALL_BACK_WINDOW:
        Window(x0, y0, x1, y1, 2, 0);
        Sill(x0, y1, x1);
        break;
    }
    return m_canvas;
}

Colour CellPainter::Wall(float u, float v) const {
    const Colour wall(m_style.wall);
    const float stain = Clouds(u, v, 3, 5, m_seed);
    switch(m_style.material) {
    case WALL_OF_PLASTER: {
        const float grain = Clouds(u, v, 60, 2, m_seed + 3);
        return wall * (0.9f + 0.2f * (stain - 0.5f) + 0.12f * grain);
    }
    case WALL_OF_BRICK: {
        const Brick b = FindBrick(u, v, 12, 40, 0.5f, 0, m_seed);
        const float tone = 0.82f + 0.32f * float(b.id & 255) / 255;
        const Colour brick =
            Mix(wall * tone, wall * Colour(0.75f, 0.8f, 0.9f) * tone, (b.id >> 9 & 7) == 0 ? 0.7f : 0.0f);
        return Mix(wall * Colour(1.12f, 1.16f, 1.2f), brick, SmoothStep(0.05f, 0.2f, b.edge)) * (0.92f + 0.16f * stain);
    }
    case WALL_OF_PLANKS: {
        const float at = u * 20, board = std::floor(at), inside = at - board;
        const float tone =
            0.9f + 0.16f * Noise(board + 0.5f, 0.5f, 20, m_seed) + 0.1f * (Clouds(u * 8, v, 8, 3, m_seed) - 0.5f);
        const float gap = SmoothStep(0.0f, 0.14f, std::min(inside, 1 - inside));
        return wall * tone * (0.55f + 0.45f * gap);
    }
    case WALL_OF_PANELS: {
        const Brick b = FindBrick(u, v, 2, 2, 0, 0, m_seed);
        return wall * (0.95f + 0.06f * float(b.id & 255) / 255 + 0.05f * (stain - 0.5f)) *
               (0.6f + 0.4f * SmoothStep(0.004f, 0.016f, b.edge));
    }
    case WALL_OF_GLASS: return Colour(m_style.frame) * (0.95f + 0.1f * stain);
    }
    return wall;
}

Colour CellPainter::Pane(float u, float v, float curtain) const {
    const Colour sky(0xA9C4D6), room(0x1B252D);
    const float shine =
        SmoothStep(0.75f, 0.0f, v + 0.25f * u) * 0.62f + 0.1f * Clouds(u * 0.4f, v * 0.4f, 4, 3, m_seed + 8);
    Colour glass = Mix(room, sky, shine);
    const float fold = 0.8f + 0.2f * std::sin(u * 70);
    const float reach = 0.2f + 0.12f * v * v;
    if(u < reach || u > 1 - reach)
        glass = Mix(glass, Colour(0xE6E0D2) * fold, curtain);
    return glass;
}

void CellPainter::Window(float x0, float y0, float x1, float y1, int columns, float transom) {
    const Colour frame(m_style.frame);
    for(int y = int(y0); y < int(y1); y++)
        for(int x = int(x0); x < int(x1); x++)
            m_canvas.Blend(x, y, Pane((float(x) - x0) / (x1 - x0), (float(y) - y0) / (y1 - y0), 0.6f));
    const float bar = 4;
    m_canvas.Frame(x0, y0, x1, y1, 5, frame);
    for(int i = 1; i < columns; i++) {
        const float x = Mix(x0, x1, float(i) / float(columns));
        m_canvas.Rect(x - bar / 2, y0, x + bar / 2, y1, frame * (i * 2 == columns ? 1 : 0.95f));
    }
    if(transom > 0)
        m_canvas.Rect(x0, Mix(y0, y1, transom) - bar / 2, x1, Mix(y0, y1, transom) + bar / 2, frame);
    // The window lies behind the wall: its lintel and one side throw a shadow on it.
    m_canvas.Rect(x0, y0, x1, y0 + 7, Colour(0, 0, 0).WithAlpha(0.5f));
    m_canvas.Rect(x0, y0 + 7, x1, y0 + 13, Colour(0, 0, 0).WithAlpha(0.22f));
    m_canvas.Rect(x0, y0 + 7, x0 + 4, y1, Colour(0, 0, 0).WithAlpha(0.3f));
}

void CellPainter::Surround(float x0, float y0, float x1, float y1, float width) {
    const Colour trim = Mix(Colour(m_style.frame), Colour(0xE9E3D4), 0.5f);
    m_canvas.Rect(x0 - width - 1, y0 - width - 2, x1 + width + 2, y1 + 2, Colour(0, 0, 0).WithAlpha(0.18f));
    m_canvas.Rect(x0 - width, y0 - width - 2, x1 + width, y1, trim * 0.94f);
    m_canvas.Rect(x0 - width, y0 - width - 2, x1 + width, y0 - width, trim * 1.08f);
}

void CellPainter::Sill(float x0, float y1, float x1) {
    m_canvas.Rect(x0 - 10, y1, x1 + 10, y1 + 7, Colour(0xD8D2C4));
    m_canvas.Rect(x0 - 10, y1 + 7, x1 + 10, y1 + 14, Colour(0, 0, 0).WithAlpha(0.28f));
    for(float x : { x0 - 7, x1 + 3 }) // rain runs down at the ends
        m_canvas.Rect(x, y1 + 14, x + 3, y1 + 50, Colour(0, 0, 0).WithAlpha(0.07f));
}

void CellPainter::Shutters(float x0, float y0, float x1, float y1) {
    const Colour paint(m_style.door);
    const float width = (x1 - x0) * 0.48f;
    for(float x : { x0 - width - 6, x1 + 6 }) {
        m_canvas.Rect(x - 1, y0, x + width + 3, y1 + 4, Colour(0, 0, 0).WithAlpha(0.3f));
        m_canvas.Rect(x, y0 - 2, x + width, y1, paint * 1.1f);
        for(float y = y0 + 6; y < y1 - 8; y += 6) {
            m_canvas.Rect(x + 5, y, x + width - 5, y + 3, paint * 0.7f);
            m_canvas.Rect(x + 5, y + 3, x + width - 5, y + 5, paint * 1.35f);
        }
        m_canvas.Rect(x + 4, (y0 + y1) / 2 - 4, x + width - 4, (y0 + y1) / 2 + 2, paint * 1.1f);
    }
}

void CellPainter::FlowerBox(float x0, float y1, float x1) {
    m_canvas.Rect(x0 - 4, y1 - 6, x1 + 4, y1 + 10, Colour(0x7A4A32));
    Random random("flowers", m_seed);
    for(int i = 0; i < 90; i++) {
        const float x = random.Between(x0 - 6, x1 + 6), y = y1 - random.Between(-4, 24) * random.Between(0.4f, 1);
        static const uint32_t colours[] = { 0x4E7A3A, 0x3C6430, 0x5E8C44, 0xD8383A, 0xE87A9A, 0xF4F0E6 };
        m_canvas.Ellipse(x, y, 3.2f, 2.8f, Colour(colours[random.Below(i < 55 ? 3 : 6)]));
    }
}

void CellPainter::Door() {
    const Colour paint(m_style.door), trim = Mix(Colour(m_style.frame), Colour(0xE9E3D4), 0.5f);
    const float x0 = 78, x1 = 178, y0 = 30;
    m_canvas.Rect(x0 - 13, y0 - 12, x1 + 14, CELL, Colour(0, 0, 0).WithAlpha(0.2f));
    m_canvas.Rect(x0 - 12, y0 - 12, x1 + 12, CELL, trim);
    m_canvas.Rect(x0 - 18, y0 - 18, x1 + 18, y0 - 10, trim * 1.06f);
    m_canvas.Rect(x0, y0, x1, CELL, paint * 0.5f);
    // A light above the door, then two panelled leaves.
    for(int y = int(y0) + 6; y < 66; y++)
        for(int x = int(x0) + 6; x < int(x1) - 6; x++)
            m_canvas.Blend(x, y, Pane(0.5f, float(y - y0) / 50, 0));
    for(float x : { x0 + 4, (x0 + x1) / 2 + 1 }) {
        const float w = (x1 - x0) / 2 - 5;
        m_canvas.Rect(x, 72, x + w, CELL, paint);
        for(float y : { 82.0f, 146.0f, 204.0f }) {
            const float h = y < 100 ? 54 : 44;
            m_canvas.Rect(x + 8, y, x + w - 8, y + h, paint * 0.72f);
            m_canvas.Rect(x + 11, y + 3, x + w - 8, y + h, paint * 1.15f);
            m_canvas.Rect(x + 12, y + 4, x + w - 11, y + h - 3, paint * 0.95f);
        }
    }
    m_canvas.Ellipse((x0 + x1) / 2 - 7, 160, 3.5f, 3.5f, Colour(0xD8B860));
    m_canvas.Rect(x0, y0, x1, y0 + 8, Colour(0, 0, 0).WithAlpha(0.4f));
}

void CellPainter::Curtain(WallCell cell) {
    const Colour tint(m_style.wall), frame(m_style.frame);
    const CellArea glass = GlassArea(WALL_WINDOW, WALL_OF_GLASS);
    const bool doors = cell == WALL_DOOR || cell == WALL_SHOP;
    m_canvas.Each([&](int x, int y, Colour old) {
        const float u = float(x) / CELL, v = float(y) / CELL;
        if(cell == WALL_PLAIN)
            return old;
        if(u < glass.u0 || u > glass.u1 || v > glass.v1)
            return old;
        const float cloud = Clouds(u, v, 3, 4, m_seed + uint32_t(cell));
        if(v < glass.v0) // the floor slab behind darker glass
            return tint * (0.45f + 0.12f * cloud);
        const float blind = cell == WALL_WINDOW_RICH && v < 0.45f ? 0.35f : 0;
        // Each pane hangs a little differently, so that the sky in it breaks off at its frame.
        const float shift = (u < 0.5f ? 0.0f : 0.2f) + 0.09f * float(cell % 4), mirrored = v + 0.45f * u - shift;
        const float sky = SmoothStep(0.85f, 0.25f, mirrored + 0.3f * (cloud - 0.5f));
        const Colour pane = Mix(tint * (0.46f + 0.2f * cloud), Mix(tint, Colour(0xE4EEF2), 0.5f), sky);
        return Mix(doors ? Mix(pane, Colour(0x2A2E30), 0.35f) : pane, Colour(0xD8D4C8), blind);
    });
    for(float x : { 0.05f, 0.5f, 0.95f })
        m_canvas.Rect(x * CELL - 3, 0, x * CELL + 3, CELL, frame * 0.92f);
    m_canvas.Rect(0, glass.v0 * CELL - 3, CELL, glass.v0 * CELL + 3, frame);
    m_canvas.Rect(0, glass.v1 * CELL, CELL, CELL, frame * 0.85f);
    if(doors) {
        m_canvas.Rect(0, 70, CELL, 76, frame);
        m_canvas.Rect(0.5f * CELL - 10, 130, 0.5f * CELL - 6, 190, Colour(0xE8E8E4));
        m_canvas.Rect(0.5f * CELL + 6, 130, 0.5f * CELL + 10, 190, Colour(0xE8E8E4));
    }
}

} // namespace democity
