/*
 * Draws the same scene into an offscreen texture and into a window on a virtual display, saves
 * both pictures and checks a few pixels with the same expectations. The window is put at the
 * display's top left corner, so the scene's pixels have the same positions in both pictures and
 * only the row width differs.
 */
#include "Scene.h"
#include "VirtualDisplay.h"
#include "window/Window.h"
#include <filesystem>
#include <lodepng.h>

using namespace gpu;

static void writePicture(const std::string &name, const std::vector<uint8_t> &rgba, int width, int height) {
    std::filesystem::create_directories(TEST_PICTURES);
    EXPECT_EQ(lodepng::encode(TEST_PICTURES "/" + name, rgba, width, height), 0u);
}

static void expectScene(const std::vector<uint8_t> &rgba, int width) {
    const auto at = [&](int x, int y) { return &rgba[(size_t(y) * width + x) * 4]; };
    const uint8_t *sky = at(20, 10), *floor = at(35, 340), *crate = at(205, 195), *glass = at(290, 250);
    // Only relations between channels are checked, so small differences in rounding or filtering
    // do not matter.
    EXPECT_TRUE(sky[2] > sky[1] && sky[1] > sky[0]);
    EXPECT_TRUE(crate[0] > 2 * crate[2]);
    // The yellow pane lifts red and green above blue, whatever shade lies behind it.
    EXPECT_TRUE(glass[0] > glass[2] + 30 && glass[1] > glass[2] + 30);
    EXPECT_TRUE(floor[0] < 200 && floor[2] < 200);
}

TEST(Scene, IsDrawnWithoutADisplay) {
    Canvas canvas(640, 360);
    drawScene(canvas, canvas.target.get());
    const std::vector<uint8_t> pixels = canvas.read<uint8_t>(canvas.target.get());
    writePicture("scene.png", pixels, 640, 360);
    expectScene(pixels, 640);
}

TEST(Scene, IsShownInAWindow) {
    VirtualDisplay display(800, 450);
    if(!display.isOpen())
        GTEST_SKIP() << "no Xvfb";
    platform::open();
    ASSERT_TRUE(platform::hasDisplay());
    platform::Window *window = platform::Window::create(640, 360, "Scene");
    ASSERT_TRUE(window);
    window->show(true);
    window->setPosition(0, 0);
    platform::pollEvents(0.1);

    Canvas canvas(1, 1);
    Ref<Layer> layer = canvas.device->newLayer(window);
    layer->setSize(640, 360);
    for(int frame = 0; frame < 5; frame++) {
        const Ref<Drawable> drawable = layer->nextDrawable();
        ASSERT_TRUE(drawable);
        drawScene(canvas, drawable->texture());
        // Presenting is recorded after the drawing and before the run, in the same commands.
        canvas.commands->present(drawable.get());
        canvas.run();
        platform::pollEvents(0.0);
    }
    // The layer was made for this window, so it is let go before the window is destroyed.
    layer = nullptr;
    const std::vector<uint8_t> pixels = display.rgba();
    writePicture("window.png", pixels, 800, 450);
    expectScene(pixels, 800);
    platform::Window::destroy(window);
}
