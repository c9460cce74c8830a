#include "view/Splash.h"

#include "art/MenuTextures.h"
#include "formats/Textures.h"
#include "view/Renderer.h"

namespace democity {

constexpr float WIDE = 16.0f / 9.0f, NARROW = 4.0f / 3.0f; // the shape in which the game shows it

// In a texture whose sides are powers of two: the game stretches it back. Compressed, the skies would have stripes.
static Image TakePicture(Renderer &renderer, Camera camera, float shape = WIDE) {
    constexpr int WIDTH = 1024, HEIGHT = 512;
    camera.width = WIDTH, camera.height = int(WIDTH / shape);
    const Image wide = renderer.Draw(camera);
    Image squeezed(WIDTH, HEIGHT);
    for(int y = 0; y < HEIGHT; y++) {
        const float from = (float(y) + 0.5f) * float(wide.height) / HEIGHT - 0.5f;
        const int row = std::min(std::max(int(from), 0), wide.height - 2);
        const float t = Clamp(from - float(row), 0, 1);
        for(int x = 0; x < WIDTH; x++) {
            const Rgba a = wide.At(x, row), b = wide.At(x, row + 1);
            const auto mix = [t](uint8_t p, uint8_t q) { return uint8_t(Mix(float(p), float(q), t) + 0.5f); };
            squeezed.At(x, y) = { mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), 255 };
        }
    }
    return squeezed;
}

// The harbour at dusk in strong colours, but neither dark nor bright anywhere: both white and black words stand before
// it.
static Texture MakeMenuBackground(Renderer &renderer) {
    constexpr float LIGHT = 0.64f, COLOUR = 1.9f, VEIL = 0.28f;
    Camera camera;
    camera.pos = { 20, 180, 14 }, camera.heading = 118, camera.pitch = 2, camera.hour = 19.6f;
    Image image = TakePicture(renderer, camera);
    for(int y = 0; y < image.height; y++)
        for(int x = 0; x < image.width; x++) {
            Rgba &p = image.At(x, y);
            const float grey = 0.3f * float(p.r) + 0.59f * float(p.g) + 0.11f * float(p.b);
            const auto soften = [grey](uint8_t v) {
                return uint8_t(Clamp(Mix(Mix(grey, float(v), COLOUR) * LIGHT, 255, VEIL), 0, 255));
            };
            p = { soften(p.r), soften(p.g), soften(p.b), 255 };
        }
    return { "background", std::move(image), TEXTURE_PLAIN, false };
}

void AddSplashScreens(DataFolder &data) {
    static const struct {
        const char *name;
        Vec3 pos;
        float heading, pitch, hour, shape = WIDE;
    } pictures[] = {
        { "loadsc0", { -176, 152, 9 }, -125, 5, 18.6f },     // the old quay
        { "loadsc1", { -100, 98, 10 }, 176, 6, 9.5f },       // market and town hall
        { "loadsc2", { -429, -76, 10.6f }, -100, 4, 16.8f }, // the park
        { "loadsc3", { -62, -96, 22.5f }, -118, 4, 17.6f },  // up on the hill
        { "outro", { 20, 180, 14 }, 122, 2, 20.3f, NARROW },
    };
    const ReadFolder city(data.Files());
    Renderer renderer(city);
    for(const auto &p : pictures) {
        Camera camera;
        camera.pos = p.pos, camera.heading = p.heading, camera.pitch = p.pitch, camera.hour = p.hour;
        const Texture picture{ p.name, TakePicture(renderer, camera, p.shape), TEXTURE_PLAIN, false };
        data.AddFile(std::string("models/") + p.name + ".txd", WriteTextureDictionary({ picture }));
    }
    std::vector<Texture> menu = MakeMenuSigns();
    menu.push_back(MakeMenuBackground(renderer));
    data.AddFile("models/fronten1.txd", WriteTextureDictionary(menu));
}

} // namespace democity
