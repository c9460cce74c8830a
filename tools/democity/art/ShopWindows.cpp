/*
 * Paints shop windows, by day and lit. Goods fills the glass with a background and picks one
 * painter for the wares by m_style.goods; the painters draw straight onto m_canvas, back to front.
 * Shop builds the whole front and lays a reflected sky over the goods. PaintLitShop then works on
 * the canvas as it stands: it draws the goods afresh over those reflections and keeps the front
 * around them, so the front has to be painted before.
 */
#include "art/CellPainter.h"

#include <algorithm>
#include <cmath>

namespace democity {

// Three shelves at 0.42, 0.70 and 0.98 of the height. Spines stand on foot and grow upwards; the
// board is drawn after them.
void CellPainter::Books(float x0, float y0, float x1, float y1, Random &random) {
    for(int shelf = 0; shelf < 3; shelf++) {
        const float foot = Mix(y0, y1, 0.42f + 0.28f * float(shelf));
        for(float x = x0 + 8; x < x1 - 14;) {
            const float w = random.Between(8, 20), h = random.Between(12, 30);
            static const uint32_t goods[] = { 0xC9563C, 0xD9A84A, 0x5E8A72, 0x4E6E94, 0xE6DCC6, 0x8A5A3A };
            m_canvas.Rect(x, foot - h, x + w, foot, Colour(goods[random.Below(6)]) * 0.75f);
            x += w + random.Between(2, 8);
        }
        m_canvas.Rect(x0, foot, x1, foot + 3, Colour(0x6A5A46));
    }
}

// Bottles and boxes on three shelves. A new one starts only more than 26 pixels before the right
// edge, and 26 is the greatest width, so none sticks out.
void CellPainter::Boxes(float x0, float y0, float x1, float y1, Random &random) {
    static const uint32_t goods[] = { 0xE6DCC6, 0xB8483C, 0x4E7EA0, 0xE0B04A, 0x5E8A5A, 0xD0D8DC };
    for(int shelf = 0; shelf < 3; shelf++) {
        const float foot = Mix(y0, y1, 0.38f + 0.27f * float(shelf));
        for(float x = x0 + 10; x < x1 - 26;) {
            const Colour paint = Colour(goods[random.Below(6)]) * 0.85f, label = Colour(goods[random.Below(6)]);
            const bool isBottle = random.Chance(0.4f);
            const float w = isBottle ? 8 : random.Between(16, 26), h = isBottle ? 24 : random.Between(12, 24);
            // A bottle's body takes the lower 0.7 of its 24 pixels, and the neck the rest, at 0.4
            // of the width. A box has its full height.
            m_canvas.Rect(x, foot - h * (isBottle ? 0.7f : 1), x + w, foot, paint);
            if(isBottle) // its neck
                m_canvas.Rect(x + w * 0.3f, foot - h, x + w * 0.7f, foot - h * 0.7f, paint * 0.8f);
            m_canvas.Rect(x + 1, foot - h * 0.55f, x + w - 1, foot - h * 0.25f, label * 0.9f);
            x += w + random.Between(3, 9);
        }
        m_canvas.Rect(x0, foot, x1, foot + 3, Colour(0x8A7A62));
    }
}

// Five dummies on a low stage, whose top at y1 - 14 is where their legs end.
void CellPainter::Figures(float x0, float y0, float x1, float y1, Random &random) {
    m_canvas.Rect(x0, y1 - 14, x1, y1, Colour(0x8A7458) * 0.7f);
    static const uint32_t cloth[] = { 0xB4483C, 0x3E5E80, 0xD8C69A, 0x567A5C, 0x8A5A78, 0xE0DCD0 };
    for(int i = 0; i < 5; i++) {
        // Even places, each moved by up to 0.15 of the gap between two, so that the row does not
        // look ruled.
        const float x = Mix(x0 + 22, x1 - 22, (float(i) + random.Between(-0.15f, 0.15f)) / 4), h = y1 - y0;
        const Colour coat = Colour(cloth[random.Below(6)]) * 0.8f, other = Colour(cloth[random.Below(6)]) * 0.55f;
        // Measured in parts of the window's height, so the figures grow with it; head and limbs
        // keep their widths in pixels.
        const float shoulder = y0 + h * random.Between(0.27f, 0.33f), waist = shoulder + h * 0.3f;
        m_canvas.Ellipse(x, shoulder - 11, 5, 7, Colour(0xD8CDBE) * 0.8f);
        m_canvas.Rect(x - 10, shoulder, x + 10, waist, coat), m_canvas.Rect(x - 8, waist, x - 1, y1 - 14, other);
        m_canvas.Rect(x + 1, waist, x + 8, y1 - 14, other), m_canvas.Rect(x - 13, shoulder + 2, x - 10, waist, coat);
        m_canvas.Rect(x + 10, shoulder + 2, x + 13, waist, coat);
    }
}

// Four tables, each under its own lamp; the lamps hang 22 and 28 pixels down by turns.
void CellPainter::Tables(float x0, float y0, float x1, float y1, Random &random) {
    for(int i = 0; i < 4; i++) { // lamps over the tables
        const float x = Mix(x0 + 20, x1 - 20, float(i) / 3), lamp = y0 + 22 + 6 * float(i % 2);
        m_canvas.Rect(x - 0.7f, y0, x + 0.7f, lamp, Colour(0x14161A));
        // Three faint discs of radius 26, 20 and 14 make the glow. They add up towards the middle,
        // where the cover is 1 - 0.88 * 0.88 * 0.88, about 0.32.
        for(float r = 26; r > 8; r -= 6)
            m_canvas.Ellipse(x, lamp + 5, r, r * 0.8f, Colour(0xFFC870).WithAlpha(0.12f));
        m_canvas.Ellipse(x, lamp + 3, 7, 5, Colour(0xFFE0A0));
        const float table = y1 - 30;
        m_canvas.Rect(x - 15, table, x + 15, table + 4, Colour(0x9A6A44)),
            m_canvas.Rect(x - 1.5f, table, x + 1.5f, y1, Colour(0x3A2E26));
        // Drawn after the table, so the guest sits in front of its right end.
        if(random.Chance(0.7f)) { // a guest
            static const uint32_t cloth[] = { 0x7A3A34, 0x36506A, 0x5A6A4A, 0xA08A6A };
            m_canvas.Ellipse(x + 19, table - 20, 5, 6, Colour(0xB08A70)),
                m_canvas.Rect(x + 11, table - 13, x + 27, table + 16, Colour(cloth[random.Below(4)]) * 0.9f);
        }
        m_canvas.Rect(x - 8, table - 7, x - 4, table, Colour(0xE8E4D8));
    }
}

// Five crates in each of three rows. The fruit comes first and the crate's front after it: fruit
// can hang down to y + 9.5, and the board from y + 3 hides that, so it seems to lie inside.
void CellPainter::Crates(float x0, float y0, float x1, float y1, Random &random) {
    for(int row = 0; row < 3; row++)
        for(int i = 0; i < 5; i++) {
            const float w = (x1 - x0 - 12) / 5, x = x0 + 6 + w * float(i), y = Mix(y0, y1, 0.4f + 0.22f * float(row));
            static const uint32_t fruit[] = { 0xD8403A, 0xE89A3A, 0x7EA040, 0xE8D060, 0x8A4A7A, 0xE6DCC0 };
            const Colour colour = Colour(fruit[random.Below(6)]) * 0.85f;
            for(int k = 0; k < 14; k++)
                m_canvas.Ellipse(x + random.Between(5, w - 5), y + random.Between(-5, 5), 4.5f, 4.5f,
                                 colour * random.Between(0.75f, 1.15f));
            m_canvas.Rect(x + 1, y + 3, x + w - 1, y + 17, Colour(0x9A7448) * 0.85f),
                m_canvas.Rect(x + 1, y + 9, x + w - 1, y + 11, Colour(0x5E4428));
        }
}

// Two rows of framed pictures, each with a band of ground across its lower part and a spot above
// it.
void CellPainter::Pictures(float x0, float y0, float x1, float y1, Random &random) {
    for(int row = 0; row < 2; row++)
        for(float x = x0 + 8; x < x1 - 26;) {
            const float w = random.Between(22, 44), h = random.Between(26, 38),
                        y = Mix(y0, y1, 0.16f + 0.42f * float(row)) + random.Between(0, 6);
            static const uint32_t paint[] = { 0x7EA8C0, 0xD8B070, 0xB85A4A, 0x5E7E5A, 0xE4D8C0, 0x44546E };
            // The last picture is cut short at the edge. As none starts within 26 pixels of x1, at
            // least 20 remain, enough for the frame of 3 on both sides.
            const float right = std::min(x + w, x1 - 6);
            m_canvas.Rect(x, y, right, y + h, Colour(0xB08A4A) * 0.8f),
                m_canvas.Rect(x + 3, y + 3, right - 3, y + h - 3, Colour(paint[random.Below(6)]) * 0.85f);
            m_canvas.Rect(x + 3, y + h * 0.6f, right - 3, y + h - 3, Colour(paint[random.Below(6)]) * 0.7f);
            m_canvas.Ellipse(Mix(x, right, 0.6f), y + h * 0.45f, 5, 5, Colour(paint[random.Below(6)]));
            x = right + random.Between(5, 12);
        }
}

// One crust colour for each shelf, varied a little from loaf to loaf. The middle shelf holds long
// loaves, 30 wide at steps of 34; the others hold round ones, 18 wide at steps of 21.
void CellPainter::Loaves(float x0, float y0, float x1, float y1, Random &random) {
    static const uint32_t crusts[] = { 0xB87A3A, 0xC8924E, 0x9A5E2C, 0xD8AC68 };
    for(int shelf = 0; shelf < 3; shelf++) {
        const float foot = Mix(y0, y1, 0.4f + 0.25f * float(shelf));
        const bool isLong = shelf == 1;
        const Colour crust = Colour(crusts[random.Below(4)]);
        for(float x = x0 + 18; x < x1 - 10; x += isLong ? 34.0f : 21.0f) {
            // The middle of the ellipse lies one height above the shelf, so the loaf just touches
            // the board.
            const float width = isLong ? 15.0f : 9.0f, height = isLong ? 6.0f : 8.0f, y = foot - height;
            const Colour one = crust * random.Between(0.8f, 1.05f);
            m_canvas.Ellipse(x, y, width, height, one * 0.7f);
            m_canvas.Ellipse(x, y - 1.5f, width * 0.9f, height * 0.75f, one);
            for(float cut = -width * 0.5f; cut <= width * 0.5f; cut += width * 0.5f) // where the crust opened
                m_canvas.Line(x + cut - 2, y + 1, x + cut + 2, y - height * 0.6f, 1.6f, Colour(0xF0D8A8) * 0.9f);
        }
        m_canvas.Rect(x0, foot, x1, foot + 4, Colour(0xB89468) * 0.8f);
    }
}

// Two rows of five buckets, the front one near the bottom of the window. Leaves, petals and bucket
// follow in that order, so the blossoms lie on the leaves and the bucket hides the lowest stems.
void CellPainter::Flowers(float x0, float y0, float x1, float y1, Random &random) {
    static const uint32_t petals[] = { 0xE0485A, 0xF0C040, 0xE88AB0, 0xF0ECE0, 0x8A6AC0, 0xE87A3A };
    for(int row = 0; row < 2; row++)
        for(int i = 0; i < 5; i++) {
            const float x = Mix(x0 + 20, x1 - 20, float(i) / 4), foot = row == 0 ? Mix(y0, y1, 0.56f) : y1 - 4;
            const Colour petal(petals[random.Below(6)]);
            for(int k = 0; k < 16; k++)
                m_canvas.Ellipse(x + random.Between(-15, 15), foot - random.Between(16, 40), 5, 5,
                                 Colour(0x4E7A3A) * random.Between(0.6f, 1.1f));
            for(int k = 0; k < 12; k++)
                m_canvas.Ellipse(x + random.Between(-14, 14), foot - random.Between(22, 46), 3.6f, 3.6f,
                                 petal * random.Between(0.8f, 1.1f));
            m_canvas.Rect(x - 9, foot - 20, x + 9, foot, Colour(0x8C9498) * 0.9f); // a bucket
            m_canvas.Rect(x - 9, foot - 20, x + 9, foot - 17, Colour(0xC0C8CC));
        }
}

// Lays a gradient from above to below, then the wares. The painters draw until they reach x1, so
// the number of random draws depends on the width: day and night match only if both pass the same
// rectangle.
void CellPainter::Goods(float x0, float y0, float x1, float y1, Colour above, Colour below) {
    for(int y = int(y0); y < int(y1); y++)
        for(int x = int(x0); x < int(x1); x++)
            m_canvas.Blend(x, y, Mix(above, below, (float(y) - y0) / (y1 - y0)));
    Random random("goods", uint64_t(m_style.goods)); // the same by day and by night
    switch(m_style.goods) {
    case GOODS_BOXES: Boxes(x0, y0, x1, y1, random); break;
    case GOODS_BOOKS: Books(x0, y0, x1, y1, random); break;
    case GOODS_CLOTHES: Figures(x0, y0, x1, y1, random); break;
    case GOODS_TABLES: Tables(x0, y0, x1, y1, random); break;
    case GOODS_FRUIT: Crates(x0, y0, x1, y1, random); break;
    case GOODS_PICTURES: Pictures(x0, y0, x1, y1, random); break;
    case GOODS_BREAD: Loaves(x0, y0, x1, y1, random); break;
    case GOODS_FLOWERS: Flowers(x0, y0, x1, y1, random); break;
    case NUM_GOODS: break;
    }
}

// The window by night. Changes m_canvas itself and returns a copy, so it belongs after all uses of
// the day picture, and a second call would tint the front again.
Canvas CellPainter::PaintLitShop() {
    const CellArea glass = GlassArea(WALL_SHOP, m_style.material);
    // GlassArea speaks in parts of a cell, so this turns it into pixels. It has to be the
    // rectangle that Shop was given.
    const float x0 = glass.u0 * CELL, y0 = glass.v0 * CELL, x1 = glass.u1 * CELL, y1 = glass.v1 * CELL;
    Goods(x0, y0, x1, y1, Colour(0xC4A274), Colour(0x5C4630));
    // Runs over the whole cell, not just the glass: a warm tint, 1.3 times as bright at the top of
    // the window and falling to 0.85 at its foot. Clamp holds those two values above and below it.
    m_canvas.Each([&](int, int y, Colour old) { // lamps below the ceiling
        return old * Colour(1.22f, 1.1f, 0.94f) * Mix(1.3f, 0.85f, Clamp((float(y) - y0) / (y1 - y0), 0, 1));
    });
    // Bar and frame are painted again after the light, dark against the bright room; the new goods
    // had covered the bar.
    m_canvas.Rect((x0 + x1) / 2 - 3, y0, (x0 + x1) / 2 + 3, y1, Colour(0x2E2620));
    m_canvas.Frame(x0 - 2, y0 - 2, x1 + 2, y1 + 2, 6, Colour(0x2E2620));
    return m_canvas;
}

// The order makes the depth: painted front, goods, sky on the glass, and last the frame, which
// covers the ragged edges of what lies behind.
void CellPainter::Shop(float x0, float y0, float x1, float y1) {
    const Colour paint(m_style.door);
    m_canvas.Rect(x0 - 14, 20, x1 + 14, CELL, paint);
    m_canvas.Rect(x0 - 14, 20, x1 + 14, 26, paint * 1.4f);
    m_canvas.Rect(x0 - 14, 62, x1 + 14, 68, paint * 0.6f); // a sign hangs above this line
    Goods(x0, y0, x1, y1, Colour(0x4A3E30), Colour(0x1A1C20));
    for(int y = int(y0); y < int(y1); y++) // the sky in the glass
        for(int x = int(x0); x < int(x1); x++) {
            // Streaks run at 45 degrees and repeat every 46 pixels. With x - y = 23 the fraction
            // is 0.5 and the streak is full; with 46 it is 0 and there is none. std::floor keeps
            // the fraction from 0 to 1 even where x is less than y.
            const float slant = float(x - y) / 46;
            const float streak = SmoothStep(0.3f, 0.0f, std::abs(slant - std::floor(slant) - 0.5f) - 0.1f);
            // The cover is at most 0.22, in a streak at the top, and sinks to 0.08 at the foot,
            // where the goods show best.
            m_canvas.Blend(x, y, Colour(0xB8D0DE), 0.08f + 0.14f * streak * (1 - (float(y) - y0) / (y1 - y0)));
        }
    m_canvas.Frame(x0 - 2, y0 - 2, x1 + 2, y1 + 2, 6, paint * 1.25f);
    m_canvas.Rect((x0 + x1) / 2 - 3, y0, (x0 + x1) / 2 + 3, y1, paint * 1.25f);
    // The shadow that the frame throws on the glass; it follows the frame and the bar, and so
    // darkens the bar's top too.
    m_canvas.Rect(x0, y0, x1, y0 + 8, Colour(0, 0, 0).WithAlpha(0.45f));
    // Two panels under the glass, one for each half, set in by 6 pixels on either side.
    for(float x : { x0 + 6, (x0 + x1) / 2 + 6 })
        m_canvas.Frame(x, y1 + 10, x + (x1 - x0) / 2 - 12, CELL - 8, 3, paint * 0.65f);
}

} // namespace democity
