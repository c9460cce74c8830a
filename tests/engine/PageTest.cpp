#include "PictureFixture.h"
#include "platform/VirtualDisplay.h"

#include "metal/mtlplatform.h"

#include <algorithm>

// A page with everything that 2D drawing can do, in memory and in a window.

namespace {

const RGBA SOURCE = { 200, 100, 40, 160 }, DESTINATION = { 60, 120, 200, 100 };
const int32 CELL = 14, CELLS_LEFT = 8, CELLS_TOP = 72; // of the table of blend functions

mtl::Im2DVertex vertex(float32 x, float32 y, const RGBA &c) {
    return { x, y, 0.0f, 1.0f, c.red, c.green, c.blue, c.alpha, 0.0f, 0.0f };
}

// Its left side in one colour, its right side in the other.
void drawRectangle(float32 x, float32 y, float32 width, float32 height, const RGBA &left, const RGBA &right) {
    mtl::Im2DVertex corners[] = { vertex(x, y, left), vertex(x, y + height, left), vertex(x + width, y, right),
                                  vertex(x + width, y + height, right) };
    im2d::RenderPrimitive(PRIM_TRISTRIP, corners, 4);
}

void drawDisc(float32 x, float32 y, float32 radius, const RGBA &middle, const RGBA &edge) {
    mtl::Im2DVertex fan[34] = { vertex(x, y, middle) };
    for(int32 i = 0; i < 33; i++)
        fan[i + 1] = vertex(x + radius * std::cos(i * 0.19634954f), y + radius * std::sin(i * 0.19634954f), edge);
    im2d::RenderPrimitive(PRIM_TRIFAN, fan, 34);
}

void drawShapes() {
    const RGBA white = { 255, 255, 255, 255 }, yellow = { 255, 220, 60, 255 }, red = { 230, 60, 50, 255 },
               blue = { 60, 110, 240, 255 };
    mtl::Im2DVertex star[16], zigzag[9];
    for(int32 i = 0; i < 8; i++) {
        star[i * 2] = vertex(34.5f, 32.5f, white);
        star[i * 2 + 1] =
            vertex(34.5f + 24 * std::cos(i * 0.7853982f), 32.5f + 24 * std::sin(i * 0.7853982f), i % 2 ? red : blue);
    }
    im2d::RenderPrimitive(PRIM_LINELIST, star, 16);
    for(int32 i = 0; i < 9; i++)
        zigzag[i] = vertex(70.5f + i * 6, i % 2 ? 56.5f : 8.5f, i % 2 ? yellow : red);
    im2d::RenderPrimitive(PRIM_POLYLINE, zigzag, 9);

    mtl::Im2DVertex triangles[] = { vertex(132, 56, red),   vertex(156, 56, blue),   vertex(144, 8, yellow),
                                    vertex(160, 8, yellow), vertex(172, 56, yellow), vertex(184, 8, blue) };
    im2d::RenderPrimitive(PRIM_TRILIST, triangles, 6);
    mtl::Im2DVertex strip[10];
    for(int32 i = 0; i < 10; i++)
        strip[i] = vertex(194 + i * 6, i % 2 ? 50 + i % 4 * 2 : 8 + i % 4 * 4, i % 4 < 2 ? blue : white);
    im2d::RenderPrimitive(PRIM_TRISTRIP, strip, 10);
    drawDisc(284, 32, 24, white, red);
}

// Columns: functions of the source; rows: of what is there.
void drawBlendTable() {
    drawRectangle(CELLS_LEFT, CELLS_TOP, CELL * 11, CELL * 11, DESTINATION, DESTINATION);
    SetRenderState(VERTEXALPHA, 1);
    for(int32 row = 0; row < 11; row++)
        for(int32 column = 0; column < 11; column++) {
            SetRenderState(SRCBLEND, BLEND_ZERO + column);
            SetRenderState(DESTBLEND, BLEND_ZERO + row);
            drawRectangle(CELLS_LEFT + column * CELL + 1, CELLS_TOP + row * CELL + 1, CELL - 2, CELL - 2, SOURCE,
                          SOURCE);
        }
}

void drawAlphaTests() {
    SetRenderState(SRCBLEND, BLEND_ONE);
    SetRenderState(DESTBLEND, BLEND_ZERO);
    SetRenderState(ALPHATESTREF, 128);
    for(int32 function = 0; function < 3; function++) {
        SetRenderState(ALPHATESTFUNC, function);
        drawRectangle(180, 72 + function * 28, 128, 20, { 255, 120, 0, 0 }, { 0, 200, 255, 255 });
    }
    SetRenderState(ALPHATESTFUNC, ALPHATEST_ALWAYS);
}

// A disc is cut into the stencil; then one colour passes inside of it and another one outside.
void drawThroughStencil() {
    const auto setStencil = [](uint32 function, uint32 pass) {
        SetRenderState(STENCILFUNCTION, function);
        SetRenderState(STENCILPASS, pass);
    };
    const uint32 EQUAL = 3, NOT_EQUAL = 6, ALWAYS = 8, KEEP = 1, REPLACE = 3;
    SetRenderState(STENCILENABLE, 1);
    SetRenderState(STENCILFUNCTIONREF, 5);
    setStencil(ALWAYS, REPLACE);
    SetRenderState(SRCBLEND, BLEND_ZERO);
    SetRenderState(DESTBLEND, BLEND_ONE);
    drawDisc(244, 192, 24, SOURCE, SOURCE);
    SetRenderState(SRCBLEND, BLEND_ONE);
    SetRenderState(DESTBLEND, BLEND_ZERO);
    setStencil(EQUAL, KEEP);
    drawRectangle(180, 160, 128, 64, { 255, 0, 160, 255 }, { 255, 255, 0, 255 });
    setStencil(NOT_EQUAL, KEEP);
    drawRectangle(180, 160, 128, 64, { 0, 60, 60, 255 }, { 0, 120, 90, 255 });
    SetRenderState(STENCILENABLE, 0);
}

void drawPage() {
    SetRenderState(ZTESTENABLE, 0);
    SetRenderState(ZWRITEENABLE, 0);
    drawShapes();
    drawBlendTable();
    drawAlphaTests();
    drawThroughStencil();
}

// One channel's factor of a blend function.
float32 factor(int32 function, float32 source, float32 sourceAlpha, float32 there, float32 alphaThere) {
    const float32 factors[] = { 0,
                                1,
                                source,
                                1 - source,
                                sourceAlpha,
                                1 - sourceAlpha,
                                alphaThere,
                                1 - alphaThere,
                                there,
                                1 - there,
                                std::min(sourceAlpha, 1 - alphaThere) };
    return factors[function];
}

int blended(int32 column, int32 row, uint8 source, uint8 there) {
    const float32 s = source / 255.0f, sa = SOURCE.alpha / 255.0f, d = there / 255.0f, da = DESTINATION.alpha / 255.0f;
    return int(std::min(s * factor(column, s, sa, d, da) + d * factor(row, s, sa, d, da), 1.0f) * 255 + 0.5f);
}

} // namespace

class PageTest : public PictureTest {};

TEST_F(PageTest, ShowsWhatItIsTold) {
    take("page", drawPage);
    EXPECT_TRUE(isNear(at(284, 32), 255, 255, 255, 12)) << "the fan's middle: " << at(284, 32);
    EXPECT_GT(at(34, 20).r + at(34, 20).b, 200) << "a line of the star";
    EXPECT_TRUE(isNear(at(58, 10), 0, 0, 0));
    for(int32 row = 0; row < 11; row++)
        for(int32 column = 0; column < 11; column++) {
            const Pixel seen = at(CELLS_LEFT + column * CELL + CELL / 2, CELLS_TOP + row * CELL + CELL / 2);
            EXPECT_TRUE(isNear(seen, blended(column, row, SOURCE.red, DESTINATION.red),
                               blended(column, row, SOURCE.green, DESTINATION.green),
                               blended(column, row, SOURCE.blue, DESTINATION.blue)))
                << "source function " << column + 1 << ", destination function " << row + 1 << ": " << seen;
        }
    const bool expected[3][2] = { { true, true }, { false, true }, { true, false } }; // left and right of the reference
    for(int32 function = 0; function < 3; function++)
        for(int32 side = 0; side < 2; side++) {
            const Pixel seen = at(side ? 250 : 238, 82 + function * 28);
            EXPECT_EQ(seen.b > 0, expected[function][side]) << "function " << function << ", side " << side;
        }
    EXPECT_GT(at(244, 192).r, 250) << "inside of the disc";
    EXPECT_EQ(at(200, 170).r, 0) << "outside of it";
}

// The display is there before the engine looks for it.
struct WithDisplay {
    VirtualDisplay display{ WIDTH, HEIGHT };
};
class WindowPageTest : private WithDisplay, public PictureTest {
protected:
    const VirtualDisplay &screen() const { return display; }
};

TEST_F(WindowPageTest, LooksTheSameInAWindow) {
    if(!screen().isOpen())
        GTEST_SKIP() << "no Xvfb";
    if(numStarts > 1)
        GTEST_SKIP() << "a device that was first used without a display shows nothing on this one";
    mtl::platformShowWindow(window, true);
    mtl::platformPollEvents(0.1);
    for(int32 frame = 0; frame < 5; frame++) { // until the window's own pictures have all been there
        take("page in a window", drawPage);
        mtl::platformPollEvents(0.0);
    }
    int32 numDifferent = -1;
    for(int32 tries = 0; tries < 100 && numDifferent != 0; tries++) { // the server draws when it likes
        const std::vector<uint8_t> shown = screen().rgba();
        numDifferent = 0;
        for(int32 i = 0; i < WIDTH * HEIGHT; i++)
            numDifferent += !isNear(at(i % WIDTH, i / WIDTH), shown[i * 4], shown[i * 4 + 1], shown[i * 4 + 2]);
        mtl::platformPollEvents(0.05);
    }
    EXPECT_EQ(numDifferent, 0) << "pixels";
}
