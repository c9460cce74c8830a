// A street full of things: what 2,000 meshes in view cost the thread that plays the game. The time is that thread's
// own, without the waiting for the picture, which other threads or a GPU draw.

#include "TestStudio.h"
#include "engine/SampleBox.h"

#include <benchmark/benchmark.h>

#include <ctime>
#include <vector>

using namespace rw;

namespace {

const int32 NUM_MESHES = 2000;
const int32 NUM_MODELS = 200; // each stands in several places
const int32 NUM_TEXTURES = 50;

double threadSeconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec + time.tv_nsec * 1e-9;
}

Texture *makeTexture(int32 number) {
    Image *image = Image::create(8, 8, 24);
    image->allocate();
    for(int32 i = 0; i < 64 * 3; i++)
        image->pixels[i] = uint8(60 + number * 3 + i % 7 * 5);
    Texture *texture = Texture::create(Raster::createFromImage(image));
    texture->setFilter(Texture::LINEAR);
    image->destroy();
    return texture;
}

struct Street : TestStudio {
    std::vector<Texture *> textures;
    std::vector<Atomic *> things;

    Street() : TestStudio(320, 180) {
        for(int32 i = 0; i < NUM_TEXTURES; i++)
            textures.push_back(makeTexture(i));
        std::vector<Geometry *> models;
        for(int32 i = 0; i < NUM_MODELS; i++)
            models.push_back(makeSampleBox(0.1f, textures[i % NUM_TEXTURES]));
        for(int32 i = 0; i < NUM_MESHES; i++) {
            Atomic *atomic = Atomic::create();
            atomic->setGeometry(models[i % NUM_MODELS], 0);
            atomic->setFrame(Frame::create());
            const V3d place = { i % 50 * 0.4f - 10.0f, 20.0f, i / 50 * 0.3f - 6.0f };
            atomic->getFrame()->translate(&place, COMBINE_REPLACE);
            things.push_back(atomic);
        }
        for(Geometry *model : models)
            model->destroy();
    }
    ~Street() {
        for(Atomic *atomic : things) {
            Frame *frame = atomic->getFrame();
            atomic->destroy();
            frame->destroy();
        }
        for(Texture *texture : textures)
            texture->destroy();
    }
    void draw() {
        for(Atomic *atomic : things)
            atomic->render();
    }
};

} // namespace

static void Draw2000Meshes(benchmark::State &state) {
    if(Engine::state == Engine::STARTED) // by another benchmark
        return state.SkipWithError("needs a process of its own: --benchmark_filter=Draw2000Meshes");
    Street street;
    street.Take("street", { 0, 0, 0 }, { 0, 20, 0 }, [&] { street.draw(); }); // what is made at the first draw
    RwCamera *camera = street.GetCamera();
    for(auto _ : state) {
        const double start = threadSeconds();
        RwRGBA background = { 130, 160, 190, 255 };
        RwCameraClear(camera, &background, CLEAR_COLOR | CLEAR_DEPTH);
        RwCameraBeginUpdate(camera);
        street.draw();
        RwCameraEndUpdate(camera);
        RwCameraShowRaster(camera, nullptr, 0);
        state.SetIterationTime(threadSeconds() - start);
    }
    state.SetItemsProcessed(state.iterations() * NUM_MESHES);
}
BENCHMARK(Draw2000Meshes)->UseManualTime()->Unit(benchmark::kMillisecond);
