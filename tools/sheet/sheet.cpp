/*
 * Builds a contact sheet in memory and saves it as the last step. Each picture is loaded, shrunk
 * to a common width, given its label and kept as a tile. Pasting waits until all tiles exist,
 * because the tallest one sets the row height. A picture that fails to load ends the run with 1
 * before anything is written.
 */
#include "art/Lettering.h"

#include <cstdio>
#include <cstdlib>
#include <lodepng.h>

// sheet OUT.png COLUMNS LABEL=PICTURE.png ...   all pictures side by side, small, with their labels

using namespace democity;

static const int TILE_WIDTH = 480;
static const int GAP = 4;
static const int LETTER_HEIGHT = 14;

static bool Load(const std::string &path, Image &image) {
    std::vector<unsigned char> rgba;
    unsigned width, height;
    if(const unsigned error = lodepng::decode(rgba, width, height, path)) {
        std::fprintf(stderr, "sheet: %s: %s\n", path.c_str(), lodepng_error_text(error));
        return false;
    }
    image = Image(int(width), int(height));
    // The alpha of the file is dropped, so a transparent pixel shows its stored colour.
    for(size_t i = 0; i < image.pixels.size(); i++)
        image.pixels[i] = { rgba[i * 4], rgba[i * 4 + 1], rgba[i * 4 + 2], 255 };
    return true;
}

// Each pixel is the mean of what it covers.
static Canvas Shrink(const Image &image) {
    // Keeps the proportions: 1920 x 1080 becomes 480 x 270. Very wide pictures still get one row.
    const int height = std::max(1, image.height * TILE_WIDTH / image.width);
    Canvas small(TILE_WIDTH, height);
    small.Each([&](int x, int y, Colour) {
        // In a picture 960 wide, x = 10 covers columns 20 and 21. In one 240 wide, x = 0 would
        // cover 0 to 0, so max widens it to one column and the division below never sees an empty
        // area.
        const int x0 = x * image.width / TILE_WIDTH, x1 = std::max(x0 + 1, (x + 1) * image.width / TILE_WIDTH);
        const int y0 = y * image.height / height, y1 = std::max(y0 + 1, (y + 1) * image.height / height);
        int sum[3] = {};
        for(int v = y0; v < y1; v++)
            for(int u = x0; u < x1; u++) {
                const Rgba &p = image.At(u, v);
                sum[0] += p.r, sum[1] += p.g, sum[2] += p.b;
            }
        const float scale = 1.0f / float(255 * (x1 - x0) * (y1 - y0));
        return Colour(float(sum[0]) * scale, float(sum[1]) * scale, float(sum[2]) * scale);
    });
    return small;
}

int main(int argc, char **argv) {
    // atoi gives 0 for a word that is no number, which ends in the usage text too.
    const int columns = argc > 3 ? std::atoi(argv[2]) : 0;
    if(columns < 1) {
        std::fprintf(stderr, "sheet OUT.png COLUMNS LABEL=PICTURE.png ...\n");
        return 1;
    }
    std::vector<Canvas> tiles;
    int tileHeight = 1;
    for(int i = 3; i < argc; i++) {
        const std::string word = argv[i];
        // The first equals sign splits the word, so a path may contain more of them but a label
        // may not.
        const size_t equals = word.find('=');
        Image image;
        if(equals == std::string::npos || !Load(word.substr(equals + 1), image))
            return 1;
        Canvas tile = Shrink(image);
        const std::string label = word.substr(0, equals);
        // The width is needed before the box can be drawn, and the box must come before the white
        // letters or it would darken them.
        const float width = WriteLetters(tile, label, 0, 0, LETTER_HEIGHT, 0.15f, {}, false);
        tile.Rect(0, 0, width + 16, LETTER_HEIGHT + 12, Colour(0, 0, 0, 0.55f));
        WriteLetters(tile, label, 8, LETTER_HEIGHT + 6, LETTER_HEIGHT, 0.15f, { 1, 1, 1 });
        tileHeight = std::max(tileHeight, tile.Height());
        tiles.push_back(std::move(tile));
    }
    // Rounds up, so 7 tiles in 3 columns take 3 rows.
    const int rows = (int(tiles.size()) + columns - 1) / columns;
    Canvas sheet(columns * (TILE_WIDTH + GAP) + GAP, rows * (tileHeight + GAP) + GAP, { 1, 1, 1 });
    // With 3 columns, tile 4 lands in column 1 of row 1, at x = 4 + 484 = 488.
    for(int i = 0; i < int(tiles.size()); i++)
        sheet.Paste(tiles[size_t(i)], GAP + i % columns * (TILE_WIDTH + GAP), GAP + i / columns * (tileHeight + GAP));
    if(!sheet.ToImage().SavePng(argv[1])) {
        std::fprintf(stderr, "sheet: %s cannot be written\n", argv[1]);
        return 1;
    }
    return 0;
}
