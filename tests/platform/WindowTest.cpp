#include "window/Window.h"
#include "Canvas.h"
#include "VirtualDisplay.h"
#include "window/Gamepad.h"
#include "window/Modes.h"
#include <SDL.h>
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>

using namespace platform;

static void leaveDisplay() {
    unsetenv("DISPLAY");
    unsetenv("WAYLAND_DISPLAY");
    open();
}

TEST(Screens, ListEachModeOnceSmallestFirst) {
    const auto mode = [](int width, int height, int rate) { return VideoMode{ width, height, rate, 8, 8, 8 }; };
    const std::vector<VideoMode> modes = tidyModes({ mode(1920, 1080, 60), mode(1440, 900, 60), mode(1920, 1080, 60),
                                                     mode(1920, 1080, 50), mode(1280, 800, 60), mode(800, 1280, 60) });
    std::string text;
    for(const VideoMode &one : modes)
        text +=
            std::to_string(one.width) + "x" + std::to_string(one.height) + "@" + std::to_string(one.refreshRate) + " ";
    EXPECT_EQ(text, "800x1280@60 1280x800@60 1440x900@60 1920x1080@50 1920x1080@60 ");
}

TEST(Screens, OneStandsInWhereThereIsNoDisplay) {
    leaveDisplay();
    EXPECT_FALSE(hasDisplay());
    ASSERT_EQ(numScreens(), 1);
    EXPECT_STREQ(screenName(0), "Display");
    EXPECT_STREQ(screenName(1), "");
    VideoMode mode, *modes;
    EXPECT_TRUE(currentVideoMode(0, mode));
    EXPECT_TRUE(mode.width == 1280 && mode.height == 720 && mode.refreshRate == 60 && mode.blueBits == 8);
    EXPECT_FALSE(currentVideoMode(-1, mode));
    EXPECT_EQ(videoModes(0, &modes), 1);
    free(modes);
    EXPECT_EQ(videoModes(7, &modes), 0);
    EXPECT_EQ(modes, nullptr);

    Window *window = Window::create(640, 360, nullptr);
    int width, height;
    window->sizeInPixels(width, height);
    EXPECT_TRUE(width == 640 && height == 360);
    Window::destroy(window);
    Window *whole = Window::create(1, 1, "Whole", 0, &mode);
    whole->sizeInPixels(width, height);
    EXPECT_TRUE(width == 1280 && height == 720);
    Window::destroy(whole);
}

static std::vector<std::pair<int, InputEvent>> told;
static std::vector<WindowEvent> windowTold;

static void expectInput(SDL_Event event, const InputEvent &expected) {
    told.clear();
    SDL_PushEvent(&event);
    pollEvents(0.0);
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0].first, expected.kind);
    EXPECT_EQ(told[0].second.key, expected.key);
    EXPECT_EQ(told[0].second.down, expected.down);
    EXPECT_EQ(told[0].second.character, expected.character);
    EXPECT_EQ(told[0].second.button, expected.button);
    EXPECT_EQ(told[0].second.deltaX, expected.deltaX);
    EXPECT_EQ(told[0].second.deltaY, expected.deltaY);
}

TEST(Events, ReachTheHandlersUnderTheirNumbers) {
    leaveDisplay();
    Window *window = Window::create(640, 360, "Events");
    setInputHandler([](int kind, void *event) { told.push_back({ kind, *static_cast<InputEvent *>(event) }); });
    setWindowHandler([](WindowEvent event, Window *) { windowTold.push_back(event); });
    pollEvents(0.0);

    const auto key = [](uint32_t type, SDL_Scancode place, int symbol) {
        SDL_Event event = {};
        event.type = type;
        event.key.state = type == SDL_KEYDOWN ? SDL_PRESSED : SDL_RELEASED;
        event.key.keysym.scancode = place;
        event.key.keysym.sym = symbol;
        return event;
    };
    expectInput(key(SDL_KEYDOWN, SDL_SCANCODE_Z, SDLK_y), // a German keyboard
                { .kind = INPUT_KEY, .key = KEY_Z, .down = true, .character = 'y' });
    expectInput(key(SDL_KEYUP, SDL_SCANCODE_ESCAPE, SDLK_ESCAPE), { .kind = INPUT_KEY, .key = 53 });
    expectInput(key(SDL_KEYDOWN, SDL_SCANCODE_RSHIFT, SDLK_RSHIFT),
                { .kind = INPUT_MODIFIERS, .key = KEY_RIGHT_SHIFT, .down = true });
    SDL_Event mouse = {};
    mouse.type = SDL_MOUSEBUTTONDOWN;
    mouse.button.button = SDL_BUTTON_RIGHT;
    mouse.button.state = SDL_PRESSED;
    expectInput(mouse, { .kind = INPUT_MOUSE_BUTTON, .down = true, .button = MOUSE_RIGHT });
    mouse = {};
    mouse.type = SDL_MOUSEMOTION;
    mouse.motion.xrel = 3;
    mouse.motion.yrel = -2;
    expectInput(mouse, { .kind = INPUT_MOUSE_MOVED, .deltaX = 3, .deltaY = -2 });
    mouse = {};
    mouse.type = SDL_MOUSEWHEEL;
    mouse.wheel.preciseY = 1.5f;
    expectInput(mouse, { .kind = INPUT_SCROLL, .deltaY = 1.5f });

    windowTold.clear();
    SDL_Event quit = {};
    quit.type = SDL_QUIT;
    SDL_PushEvent(&quit);
    window->setFullScreen(true);
    pollEvents(0.0);
    EXPECT_NE(std::find(windowTold.begin(), windowTold.end(), WindowEvent::QUIT_REQUESTED), windowTold.end());
    EXPECT_NE(std::find(windowTold.begin(), windowTold.end(), WindowEvent::ENTERED_FULL_SCREEN), windowTold.end());
    setInputHandler(nullptr);
    setWindowHandler(nullptr);
    Window::destroy(window);
}

TEST(Gamepad, ComesAndGoesWhileTheProgramRuns) {
    leaveDisplay();
    GamepadState state;
    EXPECT_FALSE(gamepadState(0, state));
    static uint16_t shaking = 0;
    SDL_VirtualJoystickDesc desc = {};
    desc.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
    desc.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
    desc.naxes = SDL_CONTROLLER_AXIS_MAX;
    desc.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
    desc.Rumble = [](void *, uint16_t low, uint16_t) {
        shaking = low;
        return 0;
    };
    const int device = SDL_JoystickAttachVirtualEx(&desc);
    ASSERT_GE(device, 0);
    pollEvents(0.0);
    ASSERT_TRUE(gamepadState(0, state));
    EXPECT_TRUE(state.recognised);
    SDL_Joystick *joystick = SDL_JoystickOpen(device);
    SDL_JoystickSetVirtualButton(joystick, SDL_CONTROLLER_BUTTON_B, 1);
    SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_LEFTY, -32768);
    SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 32767);
    pollEvents(0.0);
    ASSERT_TRUE(gamepadState(0, state));
    for(int i = 0; i < NUM_PAD_BUTTONS; i++)
        EXPECT_EQ(state.buttons[i], i == PAD_EAST || i == PAD_RIGHT_TRIGGER) << i;
    EXPECT_EQ(state.leftY, -1.0f);
    EXPECT_EQ(state.rawButtons[SDL_CONTROLLER_BUTTON_B], 1);
    shakeGamepad(0, 0.5f, 0.2);
    EXPECT_EQ(shaking, 32767);
    SDL_JoystickClose(joystick);
    SDL_JoystickDetachVirtual(device);
    pollEvents(0.0);
    EXPECT_FALSE(gamepadState(0, state));
}

TEST(Window, LivesOnARealDisplay) {
    VirtualDisplay display(400, 300);
    if(!display.isOpen())
        GTEST_SKIP() << "no Xvfb";
    open();
    ASSERT_TRUE(hasDisplay());
    VideoMode mode;
    ASSERT_TRUE(currentVideoMode(0, mode));
    EXPECT_TRUE(mode.width == 400 && mode.height == 300 && mode.refreshRate > 0);
    Window *window = Window::create(200, 100, "Window");
    ASSERT_TRUE(window);
    EXPECT_FALSE(window->isShown());
    window->show(true);
    window->setBorder(false);
    window->setOpacity(0.5f);
    window->setPosition(40, 30);
    window->setSize(160, 120);
    pollEvents(0.05);
    const Area area = window->area();
    EXPECT_TRUE(area.x == 40 && area.y == 30 && area.width == 160 && area.height == 120);
    EXPECT_TRUE(window->isShown() && !window->isOccluded());
    EXPECT_EQ(window->maxFramesPerSecond(), mode.refreshRate);

    told.clear();
    setInputHandler([](int kind, void *event) { told.push_back({ kind, *static_cast<InputEvent *>(event) }); });
    window->setCursorPosition(25, 50);
    for(int i = 0; i < 50 && told.empty(); i++)
        pollEvents(0.02);
    float x, y;
    ASSERT_TRUE(window->cursorPosition(x, y));
    EXPECT_TRUE(x == 25 && y == 50);
    ASSERT_FALSE(told.empty());
    EXPECT_EQ(told.back().first, INPUT_MOUSE_MOVED);
    EXPECT_EQ(told.back().second.x, 25);
    setInputHandler(nullptr);

    window->setFullScreen(true);
    pollEvents(0.05);
    EXPECT_TRUE(window->isFullScreen() && window->area().width == 400);
    window->setFullScreen(false);
    window->lower();
    window->minimise();
    window->hide();
    pollEvents(0.0);
    EXPECT_TRUE(window->isOccluded());
    Window::destroy(window);
}

TEST(Layer, FollowsItsWindow) {
    VirtualDisplay display(400, 300);
    if(!display.isOpen())
        GTEST_SKIP() << "no Xvfb";
    open();
    Window *window = Window::create(200, 100, "Layer");
    ASSERT_TRUE(window);
    window->show(true);
    window->setPosition(0, 0);
    Canvas canvas(1, 1);
    gpu::Ref<gpu::Layer> layer = canvas.device->newLayer(window);
    double lastTime = 0.0;
    const auto show = [&](double red, double green, double minimumDuration = 0.0) {
        pollEvents(0.02);
        const gpu::Ref<gpu::Drawable> drawable = layer->nextDrawable();
        ASSERT_TRUE(drawable);
        drawable->addPresentedHandler([&](double time) { lastTime = time; });
        gpu::RenderPass pass;
        pass.colour[0].texture = drawable->texture();
        pass.colour[0].load = gpu::Load::CLEAR;
        pass.colour[0].clear[0] = red;
        pass.colour[0].clear[1] = green;
        canvas.commands->renderEncoder(pass)->end();
        canvas.commands->present(drawable.get(), minimumDuration);
        canvas.run();
    };
    const auto settle = [&] { // until all that was presented is on the screen
        gpu::Ref<gpu::Drawable> all[gpu::Layer::MAX_DRAWABLES];
        for(gpu::Ref<gpu::Drawable> &one : all)
            one = layer->nextDrawable();
    };

    layer->setSize(50, 50); // any size fills the window
    show(1, 0);
    settle();
    EXPECT_EQ(display.pixel(199, 99), 0xFF0000u);
    EXPECT_EQ(display.pixel(201, 99), 0u);

    window->setSize(300, 200);
    layer->setDisplaySync(false);
    layer->setFormat(gpu::PixelFormat::RGBA16_FLOAT, gpu::ColourSpace::EXTENDED_SRGB);
    show(0, 2);
    show(0, 2);
    settle();
    EXPECT_EQ(display.pixel(299, 199), 0x00FF00u);

    show(1, 0);
    settle();
    const double before = lastTime;
    show(1, 0, 0.1);
    settle();
    EXPECT_GE(lastTime, before + 0.1);

    window->minimise();
    show(0, 1);
    window->hide();
    show(0, 1);
    layer = nullptr;
    Window::destroy(window);
}
