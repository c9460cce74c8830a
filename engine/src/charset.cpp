/*
 * Draws text on the screen with a built-in font. The glyphs are drawn once from pen strokes into a
 * sheet of pixels, and each charset turns that sheet into a raster in its own two colours.
 * Printing only collects rectangles in one batch shared by all charsets; flushBuffer hands them to
 * the renderer. The batch holds glyphs of a single raster at a time, so a change of charset, or of
 * colours while glyphs wait, flushes it first. Charset::open must succeed before anything is
 * printed.
 */
#include "rw.h"

#include "metal/mtl.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace rw {

// 28 tiles of 9 pixels take 252 of the sheet's 256 columns, and the 256 characters need ten rows
// of 16 pixels, 160 in all.
static const Charset::Desc layout = { 256, 28, 10, 9, 16, 9, 16 };
static const int32 SHEET_SIZE = 256; // pixels of a side

// ---------------------------------------------------------------- glyphs

// The characters from ' ' to '~' as pen strokes. A point is two hexadecimal digits, x and y; points without a blank
// between them are joined. Capitals reach from row 0 to 9, small letters begin at 3, tails end at c.
static const char *const strokes[] = {
    "", "3036 39", "2023 4043", "2029 4049 0363 0666", "615010010314546568591908 3039", "6009 0010110100 5868695958",
    "691211203041420608194966", "3033", "40222749", "20424729", "3137 1256 5216", "3238 0565", "38392b", "1555", "3839",
    "6009", "100108195968615010 1851", "123039 1959", "01105061630969", "01105061635424 546568591908", "49400666",
    "600004546568591908", "6150100108195968655404", "006029", "100103145463615010 1405081959686554",
    "6515040110506168591908", "3334 3839", "3334 38392b", "521558", "1454 1757", "125518", "0110506162353536 39",
    "6919080110506166363363",
    // A to Z
    "0903306369 0666", "0009 005061635404 5465685909", "6150100108195968", "00094967624000", "60000969 0454",
    "600009 0454", "61501001081959686545", "0009 6069 0464", "1050 3039 1959", "606859190807", "0009 6005 2469",
    "000969", "0900346069", "09006960", "100108195968615010", "09005061635404", "100108195968615010 4769",
    "09005061635404 3469", "615010010314546568591908", "0060 3039", "000819596860", "003960", "0019355960", "0069 6009",
    "003460 3439", "00600969",
    // [ to `
    "40202949", "0069", "20404929", "133053", "0a6a", "2032",
    // a to z
    "13536469 65150608195968", "0009 0413536468591908", "6453130408195968", "6069 6453130408195968",
    "06666453130408195968", "60403139 1353", "6453130408195968 636b5c1c0b", "0009 0413536469", "31 233339 1959",
    "51 43535b4c1c0b", "0009 6306 2569", "203039 1959", "0903 0413233439 3443536469", "0903 0413536469",
    "130408195968645313", "030c 0413536468591908", "636c 6453130408195968", "0903 05135364", "645313040516566768591908",
    "2028395968 0353", "0308195968 6369", "033963", "0319355963", "0369 6309", "0339 632c0c", "03630969",
    // { to ~
    "504031332435384959", "303b", "102031334435382919", "051424465665"
};
static_assert(sizeof(strokes) / sizeof(strokes[0]) == '~' - ' ' + 1, "one for each character, in that order");

// Takes as many steps as the longer axis has pixels, so the line has no gaps, and rounds each
// point to the nearest pixel. From (0, 9) to (3, 0) there are 9 steps; the second gives x = 21 /
// 18 = 1 and y = 135 / 18 = 7. At least one step is taken, so that a single dot does not divide by
// zero.
static void drawLine(uint8 *cell, int32 x0, int32 y0, int32 x1, int32 y1) {
    const int32 steps = std::max({ std::abs(x1 - x0), std::abs(y1 - y0), 1 });
    for(int32 i = 0; i <= steps; i++) {
        const int32 x = (2 * (x0 * (steps - i) + x1 * i) + steps) / (2 * steps);
        const int32 y = (2 * (y0 * (steps - i) + y1 * i) + steps) / (2 * steps);
        // The margin of one column and two rows keeps strokes inside their tile: row c, the
        // lowest, lands on 14 of 0 to 15.
        cell[(y + 2) * SHEET_SIZE + x + 1] = 1;
    }
}

// Knows small letters only, so the stroke table must not use capitals.
static int32 digit(char c) { return c <= '9' ? c - '0' : c - 'a' + 10; }

// One byte a pixel, 1 where there is ink.
static uint8 *glyphSheet() {
    static uint8 sheet[SHEET_SIZE * SHEET_SIZE];
    static bool drawn;
    if(drawn)
        return sheet;
    drawn = true;
    for(int32 c = ' '; c <= '~'; c++) {
        // Tiles are numbered by character code, not from ' ': 'A' is 65, so column 65 % 28 = 9 and
        // row 65 / 28 = 2 put it at (81, 32). Tiles of codes without strokes stay blank.
        const int32 x = c % layout.glyphsPerRow * layout.tileWidth, y = c / layout.glyphsPerRow * layout.tileHeight;
        uint8 *cell = sheet + y * SHEET_SIZE + x;
        const char *points = strokes[c - ' '];
        while(*points) {
            int32 penX = digit(points[0]), penY = digit(points[1]);
            // Draws the first point by itself, so that a stroke of one point, like the dot in
            // "3036 39", leaves ink.
            drawLine(cell, penX, penY, penX, penY);
            for(points += 2; *points && *points != ' '; points += 2) {
                drawLine(cell, penX, penY, digit(points[0]), digit(points[1]));
                penX = digit(points[0]), penY = digit(points[1]);
            }
            if(*points == ' ')
                points++;
        }
    }
    return sheet;
}

// ---------------------------------------------------------------- the batch that all charsets share

static const int32 MAX_GLYPHS = 100;
static const uint32 WHITE = 0xFFFFFFFF;

// While glyphs wait here, raster must stay alive; destroy and setColors take care of that.
static struct {
    int32 numGlyphs;
    Raster *raster;
    uint16 *indices;
    mtl::Im2DVertex *vertices;
} batch;

// Fails if the batch is already open. If only one of the two allocations succeeds, close gives it
// back.
bool Charset::open() {
    if(batch.vertices || batch.indices)
        return false;
    batch = {};
    batch.indices = static_cast<uint16 *>(RW_ALLOC(MAX_GLYPHS * 6 * sizeof(uint16), LIFE_ENGINE));
    batch.vertices = static_cast<mtl::Im2DVertex *>(RW_ALLOC(MAX_GLYPHS * 4 * sizeof(mtl::Im2DVertex), LIFE_ENGINE));
    if(batch.indices && batch.vertices)
        return true;
    close();
    return false;
}

void Charset::close() {
    RW_FREE(batch.indices);
    RW_FREE(batch.vertices);
    batch = {};
}

void Charset::flushBuffer() {
    if(batch.numGlyphs > 0) {
        SetRenderStatePtr(TEXTURERASTER, batch.raster);
        SetRenderState(TEXTUREADDRESS, Texture::WRAP);
        SetRenderState(TEXTUREFILTER, Texture::NEAREST);
        // Culling and depth test are put back after drawing; the texture raster, addressing and
        // filter stay as set here.
        const uint32 cullMode = GetRenderState(CULLMODE), zTest = GetRenderState(ZTESTENABLE);
        SetRenderState(CULLMODE, CULL_NONE);
        SetRenderState(ZTESTENABLE, 0);
        im2d::RenderIndexedPrimitive(PRIM_TRILIST, batch.vertices, batch.numGlyphs * 4, batch.indices,
                                     batch.numGlyphs * 6);
        SetRenderState(CULLMODE, cullMode);
        SetRenderState(ZTESTENABLE, zTest);
    }
    batch.numGlyphs = 0;
    batch.raster = nullptr;
}

// ---------------------------------------------------------------- charsets

Charset *Charset::create(const RGBA *foreground, const RGBA *background) {
    Charset *charset = static_cast<Charset *>(RW_ALLOC(sizeof(Charset), LIFE_OBJECT));
    if(!charset)
        return RW_ERROR(MODULE_ENGINE, ERR_ALLOC, uint32(sizeof(Charset))), nullptr;
    charset->desc = layout;
    // Must be null before setColors, which destroys any raster it finds.
    charset->raster = nullptr;
    if(charset->setColors(foreground, background))
        return charset;
    RW_FREE(charset);
    return nullptr;
}

void Charset::destroy() {
    if(raster == batch.raster) // nobody can draw what was still waiting
        batch.numGlyphs = 0, batch.raster = nullptr;
    if(raster)
        raster->destroy();
    RW_FREE(this);
}

// Builds the new raster before it touches the old one, so a failure leaves the charset as it was.
// Sheet value 0 picks the background from the palette, value 1 the foreground.
Charset *Charset::setColors(const RGBA *foreground, const RGBA *background) {
    Image *image = Image::create(SHEET_SIZE, SHEET_SIZE, 8);
    if(!image)
        return nullptr;
    image->pixels = glyphSheet(); // not owned
    image->stride = SHEET_SIZE;
    image->allocate();
    memset(image->palette, 0, 256 * 4);
    memcpy(image->palette, background, 4);
    memcpy(image->palette + 4, foreground, 4);
    Raster *newRaster = Raster::createFromImage(image);
    image->destroy();
    if(!newRaster)
        return nullptr;
    if(raster) {
        // Waiting glyphs still refer to the old raster and are drawn in the old colours before it
        // goes.
        if(raster == batch.raster)
            flushBuffer();
        raster->destroy();
    }
    raster = newRaster;
    return this;
}

// Codes outside the charset are dropped silently. The others add four vertices and six indices to
// the batch, which is flushed first when it is full or belongs to another raster.
void Charset::printChar(int32 c, int32 x, int32 y) {
    if(c < 0 || c >= desc.count)
        return;
    if(batch.raster != raster || batch.numGlyphs == MAX_GLYPHS)
        flushBuffer();
    // Set after the flush, because flushBuffer clears it.
    batch.raster = raster;

    const float32 width = float32(raster->width), height = float32(raster->height);
    const float32 left = desc.tileWidth * (c % desc.glyphsPerRow) / width, right = left + desc.tileWidth / width;
    const float32 top = desc.tileHeight * (c / desc.glyphsPerRow) / height, bottom = top + desc.tileHeight / height;
    const int32 first = batch.numGlyphs * 4;
    for(int32 i = 0; i < 4; i++) {
        mtl::Im2DVertex &vertex = batch.vertices[first + i];
        // Bit 0 of i means right and bit 1 means bottom, so the corners run top left, top right,
        // bottom left, bottom right. The second glyph starts at vertex 4 and gets the indices 4,
        // 5, 6 and 6, 5, 7.
        const bool isRight = i & 1, isBottom = i & 2;
        vertex.x = float32(x + (isRight ? desc.tileWidth : 0));
        vertex.y = float32(y + (isBottom ? desc.tileHeight : 0));
        vertex.z = im2d::GetNearZ();
        vertex.cameraZ = engine->currentCamera ? engine->currentCamera->nearPlane : 1.0f;
        memcpy(&vertex.r, &WHITE, 4);
        vertex.u = isRight ? right : left;
        vertex.v = isBottom ? bottom : top;
    }
    const uint16 corners[6] = { 0, 1, 2, 2, 1, 3 };
    for(int32 i = 0; i < 6; i++)
        batch.indices[batch.numGlyphs * 6 + i] = uint16(first + corners[i]);
    batch.numGlyphs++;
}

// Leaves the glyphs in the batch, so the caller has to call flushBuffer in the end. Hidden spaces
// still advance x; shown ones paint a tile of background.
void Charset::printBuffered(const char *text, int32 x, int32 y, bool hideSpaces) {
    for(; *text; text++, x += desc.width)
        if(*text != ' ' || !hideSpaces)
            printChar(uint8(*text), x, y);
}

void Charset::print(const char *text, int32 x, int32 y, bool hideSpaces) {
    printBuffered(text, x, y, hideSpaces);
    flushBuffer();
}

} // namespace rw
