/*
 * Checks upscaling and frame interpolation by drawing a patterned room with a box in it and
 * comparing the pictures with ones drawn at full size. configure() picks the mode and gives the
 * camera rasters of the matching size, look() draws one frame from a camera position and returns
 * its pixels, and dump() asks for files that load() or a test reads afterwards. Frames build on
 * those before them, so the order of the look() calls is part of each test. One test checks the
 * camera offsets without drawing.
 */
#include "PictureFixture.h"
#include "SampleBox.h"
#include "mfxframe.h"

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <vector>

// ---------------------------------------------------------------- the camera's trembling, and the way back

TEST(MfxFrame, TremblesInACircle) {
    MfxFrame frame;
    MfxFrameParams params;
    mfxFrameInit(&frame);
    mfxFrameStartTemporal(&frame, 0);
    // These are the Halton sequences of base 2 and 3, less a half: the second entry is 1/4 - 1/2
    // and 2/3 - 1/2.
    const float32 expected[4][2] = {
        { 0, -1 / 6.0f }, { -0.25f, 1 / 6.0f }, { 0.25f, -7 / 18.0f }, { -0.375f, -1 / 18.0f }
    };
    for(int32 i = 0; i < 32; i++) {
        mfxFrameEnd(&frame, &params, 1.0 + i);
        if(i < 4) {
            EXPECT_NEAR(params.jitterX, expected[i][0], 1e-6f);
            EXPECT_NEAR(params.jitterY, expected[i][1], 1e-6f);
        }
    }
    // params holds the offset of the frame that just ended, while frame already holds the next
    // one. After 32 ends the next one is the first again.
    EXPECT_NEAR(frame.jitterX, 0.0f, 1e-6f) << "after 32 frames from the start";
    EXPECT_NEAR(frame.jitterY, -1 / 6.0f, 1e-6f);
    EXPECT_EQ(params.motionValid, 0) << "no camera was ever seen";
}

// ---------------------------------------------------------------- pictures

namespace {

using Picture = std::vector<uint8>;

// Of 255, squared and averaged, as decibels: more is closer.
double closeness(const Picture &a, const Picture &b) {
    EXPECT_EQ(a.size(), b.size());
    double sum = 0.0;
    for(size_t i = 0; i < a.size(); i++)
        sum += (a[i] - b[i]) * (a[i] - b[i]);
    return 10.0 * std::log10(255.0 * 255.0 / (sum / a.size() + 1e-9));
}

class Upscale : public PictureTest {
protected:
    // The members are set up in the order of their declaration, and drawnThing needs the texture,
    // so the texture has to stay before it.
    Texture *texture = makePattern();
    Atomic *room = Atomic::create(), *thing = Atomic::create();
    Light *light = addLight(Light::AMBIENT, 1.0f, { 0, 0, 1 }, 0.0f);
    Geometry *drawnThing = makeSampleBox(1.0f, texture); // what it shows, for the draw only
    // The process number keeps test runs at the same time out of each other's folder.
    std::string folder = std::filesystem::temp_directory_path() / ("upscale" + std::to_string(getpid()));

    Upscale() {
        setenv("PELTO_UPSCALE", "1", 1);
        std::filesystem::create_directories(folder);
        for(Atomic *atomic : { room, thing }) {
            Geometry *geometry = makeSampleBox(atomic == room ? 12.0f : 1.0f, texture);
            atomic->setGeometry(geometry, 0);
            // The atomic holds its own reference by now, so this gives back only the one from
            // creating the geometry.
            geometry->destroy();
            atomic->setFrame(Frame::create());
        }
        place(thing, { 1.5f, 0.5f, 7.0f });
    }
    ~Upscale() {
        drawnThing->destroy();
        destroy(room);
        destroy(thing);
        removeLight(world, light);
        texture->destroy();
        // Upscaling is switched off again, so that the next test does not start with the mode of
        // this one.
        mtl::mfxConfigure(0, 0, 0);
        unsetenv("PELTO_UPSCALE");
        std::filesystem::remove_all(folder);
    }

    // Lines and dots of all sizes.
    static Texture *makePattern() {
        const int32 SIZE = 256;
        Image *image = Image::create(SIZE, SIZE, 32);
        image->allocate();
        for(int32 y = 0; y < SIZE; y++)
            for(int32 x = 0; x < SIZE; x++) {
                // Tiles of 32 pixels get cells 2 to 6 pixels wide and one pixel higher than wide.
                // At x = 40, y = 0 the tile is 1 and the cell 3; 40 / 3 is 13, which is odd, so
                // the level is 210.
                const int32 cell = (x / 32 + y / 32 * 8) % 5 + 2;
                const uint8 level = (x / cell + y / (cell + 1)) % 2 ? 210 : 50;
                const uint8 pixel[4] = { level, uint8(255 - level), uint8(x), 255 };
                memcpy(image->pixels + (y * SIZE + x) * 4, pixel, 4);
            }
        Raster *raster = Raster::create(SIZE, SIZE, 32,
                                        int32(Raster::TEXTURE) | Raster::C8888 | Raster::MIPMAP | Raster::AUTOMIPMAP);
        raster->setFromImage(image);
        image->destroy();
        Texture *texture = Texture::create(raster);
        texture->setFilter(Texture::LINEAR_MIPLINEAR);
        return texture;
    }

    static void place(Atomic *atomic, const V3d &position) {
        atomic->getFrame()->translate(&position, COMBINE_REPLACE);
    }

    void configure(int32 scale, int32 upscale, int32 interp) {
        mtl::mfxConfigure(scale, upscale, interp);
        // A failed ASSERT leaves only this helper, before the camera's rasters are replaced; the
        // test that called it goes on.
        ASSERT_EQ(mtl::reconfigure(0, 1), 1);
        int32 width = WIDTH, height = HEIGHT;
        // The rasters get the size that is drawn, not the size of the window: at scale 50 that is
        // half in both directions.
        mtl::mapMetalFXSize(&width, &height);
        camera->frameBuffer->destroy();
        camera->zBuffer->destroy();
        camera->frameBuffer = Raster::create(width, height, 0, Raster::CAMERA);
        camera->zBuffer = Raster::create(width, height, 0, Raster::ZBUFFER);
    }

    // As the game draws somebody who is far away.
    void drawThing() {
        // The pointers are swapped without touching reference counts, so the atomic's own geometry
        // must be back before anything releases it. The atomic stays the same while the drawn
        // geometry is another one, and its motion still has to be found.
        Geometry *const own = thing->geometry;
        thing->geometry = drawnThing;
        thing->render();
        thing->geometry = own;
    }

    // In parts of the picture, from its upper left corner.
    static void drawRectangle(float32 left, float32 top, float32 right, float32 bottom) {
        mtl::Im2DVertex corners[4] = {};
        // The corners run left top, left bottom, right top, right bottom, the order a strip needs
        // for two triangles.
        for(int32 i = 0; i < 4; i++) {
            corners[i].x = i / 2 ? right : left;
            corners[i].y = i % 2 ? bottom : top;
            corners[i].cameraZ = 1.0f;
            corners[i].r = corners[i].g = corners[i].b = corners[i].a = 255;
        }
        SetRenderState(VERTEXALPHA, 1);
        SetRenderState(ZTESTENABLE, 0);
        SetRenderStatePtr(TEXTURERASTER, nullptr);
        im2d::RenderPrimitive(PRIM_TRISTRIP, corners, 4);
        // The depth test goes back on and vertex alpha off, because these states outlast the call
        // and would affect what is drawn next.
        SetRenderState(ZTESTENABLE, 1);
        SetRenderState(VERTEXALPHA, 0);
    }

    // Draws one frame in a fixed order: room and box inside the velocity capture, fleeting things
    // in their own bracket within it, then the flush, and last the layer that keeps the window's
    // full size. Both callbacks may be left out, since an empty function counts as false. The
    // result is a copy with three bytes per pixel, so later frames do not change it.
    Picture look(float32 x, const char *name = "upscale", const std::function<void()> &drawLayer = nullptr,
                 const std::function<void()> &drawFleeting = nullptr) {
        const V3d position = { x, 0.0f, 0.0f };
        camera->getFrame()->translate(&position, COMBINE_REPLACE);
        take(name, [&] {
            mtl::velocityCaptureBegin();
            room->render();
            drawThing();
            mtl::fleetingBegin();
            if(drawFleeting)
                drawFleeting();
            mtl::fleetingEnd();
            mtl::velocityCaptureEnd();
            mtl::velocityFlush();
            mtl::uiSplitBegin();
            if(drawLayer)
                drawLayer();
            mtl::uiSplitEnd();
        });
        return Picture(picture->pixels, picture->pixels + WIDTH * HEIGHT * 3);
    }

    // A missing file fails the test but yields an empty picture instead of reading through a null
    // image.
    Picture load(const char *ending) {
        Image *image = readPNG((folder + "/dump" + ending).c_str());
        EXPECT_TRUE(image) << ending;
        const Picture pixels = image ? Picture(image->pixels, image->pixels + WIDTH * HEIGHT * 3) : Picture();
        if(image)
            image->destroy();
        return pixels;
    }
    // This is only a request: it has to come before the look() whose data is wanted.
    void dump(uint32 bits) { mtl::mfxRequestDump((folder + "/dump").c_str(), bits); }
};

} // namespace

TEST_F(Upscale, GathersDetailsOverSomeFrames) {
    const float32 STEP = 0.03f;
    const int32 NUM_FRAMES = 24;
    // The references come first, while the camera still has its full size. The second stands at 23
    // * 0.03 = 0.69, where the moving run below ends.
    const Picture still = look(0.0f, "full"), moved = look(STEP * (NUM_FRAMES - 1));
    configure(50, 0, 0);
    const double plainStill = closeness(look(0.0f, "plain"), still);
    const double plainMoved = closeness(look(STEP * (NUM_FRAMES - 1)), moved);
    configure(50, 1, 0);
    Picture last;
    for(int32 i = 0; i < NUM_FRAMES; i++)
        last = look(0.0f, "temporal");
    const double temporalStill = closeness(last, still);
    // The history of the standing run carries on here, from the same position 0.
    for(int32 i = 0; i < NUM_FRAMES; i++)
        last = look(STEP * i, "temporal_moving");
    const double temporalMoved = closeness(last, moved);
    printf("standing: plain %.1f dB, temporal %.1f; moving: %.1f, %.1f\n", plainStill, temporalStill, plainMoved,
           temporalMoved);
    // A lead of 2 dB means that the mean squared error is smaller by a factor of about 1.6. In
    // motion any lead is enough.
    EXPECT_GT(temporalStill, plainStill + 2.0);
    EXPECT_GT(temporalMoved, plainMoved);
}

TEST_F(Upscale, FindsThePictureInBetween) {
    const V3d places[3] = { { 1.5f, 0.5f, 7.0f }, { 1.6f, 0.5f, 7.0f }, { 1.7f, 0.5f, 7.0f } };
    Picture truth[3];
    for(int32 i = 0; i < 3; i++) {
        place(thing, places[i]);
        truth[i] = look(0.1f * i);
    }
    configure(100, 0, 1);
    // i = -2, 0, 2 puts the camera at 0, 0.1 and 0.2 and the box at 1.5, 1.6 and 1.7, the same
    // steps as the references. The dump is requested just before the last frame.
    for(int32 i = -2; i <= 2; i += 2) { // the first two frames tell it how things move
        place(thing, { 1.6f + 0.05f * i, 0.5f, 7.0f });
        if(i == 2)
            dump(3);
        look(0.1f + 0.05f * i);
    }
    // The last step led from 0.1 to 0.2 m.
    place(thing, { 1.65f, 0.5f, 7.0f });
    const Picture between = load("-interp.png");
    configure(0, 0, 0);
    // The yardstick is drawn without interpolation, with camera and box halfway through the last
    // step.
    const Picture middle = look(0.15f, "between_truth");
    const double found = closeness(between, middle);
    const double before = closeness(truth[1], middle), after = closeness(truth[2], middle);
    printf("in between %.1f dB, the frame before %.1f, after %.1f\n", found, before, after);
    // 3 dB is about half the squared error, so repeating either neighbouring frame would not pass.
    EXPECT_GT(found, before + 3.0);
    EXPECT_GT(found, after + 3.0);
}

// Somebody runs before the camera, which follows: the wall behind moves 20 pixels, he stands.
TEST_F(Upscale, NothingInBetweenHasASecondOutline) {
    const float32 STEP = 1.5f;
    // Box and camera shift by the same x, so the box keeps its place in the picture while the wall
    // behind it slides.
    const auto lookAt = [this](float32 x, const char *name) {
        place(thing, { 0.5f + x, 0.0f, 4.0f });
        return look(x, name);
    };
    configure(100, 0, 1);
    for(int32 i = 0; i < 3; i++) {
        if(i == 2)
            dump(3);
        // The camera stands at -3, -1.5 and 0, so the middle of the last step is -0.75, which is
        // STEP * -0.5 below.
        lookAt(STEP * (i - 2), "follow");
    }
    const Picture between = load("-interp.png");
    configure(0, 0, 0);
    const Picture truth = lookAt(STEP * -0.5f, "follow_truth");
    int32 numWrong = 0; // beyond what smoothing does
    // Steps of three bytes look at the first channel only, so a pixel counts once.
    for(size_t i = 0; i < truth.size(); i += 3)
        numWrong += std::abs(truth[i] - between[i]) > 60;
    printf("%d pixels differ\n", numWrong);
    EXPECT_LT(numWrong, WIDTH * HEIGHT / 128);
}

TEST_F(Upscale, ShowsWhatLastsForOneFrame) {
    configure(50, 1, 0);
    Picture before;
    // Twelve equal frames let the history settle, so that before is a steady picture to compare
    // with.
    for(int32 i = 0; i < 12; i++)
        before = look(0.0f);
    // The coordinates are those of the half-size picture: 20 to 22 across and 10 to 60 down become
    // 40 to 44 and 20 to 120 in the window, with the tested pixel 42, 60 inside.
    const auto flash = [] { drawRectangle(20.0f, 10.0f, 22.0f, 60.0f); };
    look(0.0f, "flash", nullptr, flash);
    EXPECT_TRUE(isNear(at(42, 60), 255, 255, 255, 8)) << at(42, 60);
    const Picture after = look(0.0f, "after_flash");
    const size_t there = (60 * WIDTH + 42) * 3;
    EXPECT_NEAR(after[there], before[there], 12) << "nothing of it stays";
}

TEST_F(Upscale, TellsHowEachPixelMoved) {
    configure(50, 1, 0);
    // This frame gives the next one something to measure its motion against.
    look(0.0f);
    place(thing, { 1.5f, 0.7f, 7.0f });
    dump(1);
    look(0.2f);
    std::ifstream file(folder + "/dump-motion.npy", std::ios::binary);
    std::vector<char> bytes(std::istreambuf_iterator<char>(file), {});
    const int32 width = WIDTH / 2, height = HEIGHT / 2;
    // Behind 128 bytes of header come six floats, 24 bytes, per pixel of the half-size picture.
    // The check must stop the test here, because the pointers below reach into this array
    // unchecked.
    ASSERT_EQ(bytes.size(), size_t(128 + width * height * 24));
    const auto pixelAt = [&](const V3d &p, float32 cameraX) { // x of the picture runs to the left of the world
        const float32 *pixels = reinterpret_cast<const float32 *>(&bytes[128]);
        // The view is as wide at depth z as from -z to z. For the wall point, (-3 - 0.2) / 12 is
        // -0.267, which lands at 0.633 of the width.
        const int32 x = int32((0.5f - (p.x - cameraX) / p.z * 0.5f) * width);
        const int32 y = int32((0.5f - p.y / p.z * 0.5f / 0.75f) * height);
        return pixels + (y * width + x) * 6;
    };
    const float32 *wall = pixelAt({ -3.0f, 0.0f, 12.0f }, 0.2f);
    // The first two floats lead from a pixel to its place in the frame before. The wall point was
    // at 0.625 of the width and is now at 0.633, so the value is negative.
    EXPECT_NEAR(wall[0], -0.2f * width / (2.0f * 12.0f), 0.05f) << "back where the camera came from";
    EXPECT_NEAR(wall[1], 0.0f, 0.05f);
    EXPECT_EQ(wall[3], 0.0f);
    // The box reaches 1 to each side of its centre at depth 7, so its front lies at depth 6. It
    // rose by 0.2 itself, while its sideways shift comes from the camera alone.
    const float32 *front = pixelAt({ 1.5f, 0.7f, 6.0f }, 0.2f);
    EXPECT_EQ(front[3], 1.0f) << "it moved by itself";
    EXPECT_NEAR(front[0], -0.2f * width / (2.0f * 6.0f), 0.05f);
    EXPECT_NEAR(front[1], 0.2f * height / (2.0f * 0.75f * 6.0f), 0.05f) << "it came from below";
}

// A line of half a picture's pixel is a pixel of the window.
TEST_F(Upscale, TextsKeepTheirFullSize) {
    // 50 to 50.5 in the half-size picture is exactly column 100 of the window. Drawn at half size
    // and enlarged, the line would spill into columns 99 or 101.
    const auto drawLine = [] { drawRectangle(50.0f, 10.0f, 50.5f, 100.0f); };
    for(const int32 usesHistory : { 0, 1 }) {
        configure(50, usesHistory, 0);
        look(0.0f, usesHistory ? "layer_temporal" : "layer_plain", drawLine);
        EXPECT_TRUE(isNear(at(100, 60), 255, 255, 255)) << at(100, 60);
        EXPECT_FALSE(isNear(at(99, 60), 255, 255, 255, 20)) << at(99, 60);
        EXPECT_FALSE(isNear(at(101, 60), 255, 255, 255, 20)) << at(101, 60);
    }
}

TEST_F(Upscale, KnowsItsSizes) {
    const auto mapped = [](int32 scale, int32 upscale) {
        mtl::mfxConfigure(scale, upscale, 0);
        mtl::reconfigure(0, 1);
        int32 width = 1920, height = 1080;
        mtl::mapMetalFXSize(&width, &height);
        // Both sizes go into one number: 1286 by 723 becomes 12860723.
        return width * 10000 + height;
    };
    // 67 percent of 1920 by 1080 is 1286.4 by 723.6, cut to whole pixels.
    EXPECT_EQ(mapped(67, 0), 12860723);
    // 33 percent would be 633 wide, but the temporal mode does not go below a third, 640 by 360.
    // Without history the floor is a half, so 40 gives 960 by 540.
    EXPECT_EQ(mapped(33, 1), 6400360);
    EXPECT_EQ(mapped(40, 0), 9600540);
    // 32 and 101 lie outside the accepted scales, and the size stays as it was.
    EXPECT_EQ(mapped(32, 1), 19201080);
    EXPECT_EQ(mapped(101, 1), 19201080);
}
