// A small program that shows a model of the city, written against the game's names of the engine alone.

#include "DemoArchive.h"
#include "fakerw/Rp.h"
#include "fakerw/Rt.h"
#include "rw/MemoryMgr.h"
#include "rw/TexRead.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <set>

static const int32_t WIDTH = 480, HEIGHT = 360;

// Calls read(stream) behind the chunk's header.
template <class Read>
static auto readFile(std::vector<uint8_t> &bytes, uint32_t chunk, Read read) {
    const RwMemoryBlock memory = { bytes.data(), uint32_t(bytes.size()) };
    RwStream *stream = RwStreamOpen(rwSTREAMMEMORY, rwSTREAMREAD, &memory);
    auto *object = RwStreamFindChunk(stream, chunk, nullptr, nullptr) ? read(stream) : nullptr;
    RwStreamClose(stream, nullptr);
    return object;
}

static RpLight *addLight(RpWorld *world, int32_t type, float brightness) {
    RpLight *light = RpLightCreate(type);
    const RwRGBAf color = { brightness, brightness, brightness, 1 };
    RpLightSetColor(light, &color);
    RpLightSetFrame(light, RwFrameCreate());
    RpWorldAddLight(world, light);
    return light;
}

TEST(Show, ModelWithItsTextures) {
    void *window;
    RwEngineOpenParams params = { &window, WIDTH, HEIGHT, "show" };
    RwEngineInit(&memFuncs, 0, 0);
    RpWorldPluginAttach();
    RpMatFXPluginAttach();
    RpAnisotPluginAttach();
    ASSERT_TRUE(RwEngineOpen(&params));
    ASSERT_TRUE(RwEngineStart());

    RwTexDictionary *textures =
        readFile(DemoArchive(".txd").at("props.txd"), rw::ID_TEXDICTIONARY, RwTexDictionaryQorStreamRead);
    ASSERT_TRUE(textures);
    RwTexDictionarySetCurrent(textures);
    RpClump *clump = readFile(DemoArchive(".dff").at("marketstall1.dff"), rw::ID_CLUMP, RpClumpStreamRead);
    ASSERT_TRUE(clump);

    RpWorld *world = RpWorldCreate(nullptr);
    RwCamera *camera = RwCameraCreate();
    RwCameraSetFrame(camera, RwFrameCreate());
    RwCameraSetRaster(camera, RwRasterCreate(WIDTH, HEIGHT, 0, rw::Raster::CAMERA));
    RwCameraSetZRaster(camera, RwRasterCreate(WIDTH, HEIGHT, 0, rw::Raster::ZBUFFER));
    RwCameraSetNearClipPlane(camera, 0.5f);
    RwCameraSetFarClipPlane(camera, 100.0f);
    const RwV2d opening = { 0.4f, 0.3f };
    RwCameraSetViewWindow(camera, &opening);
    RpWorldAddCamera(world, camera);
    RpLight *sky = addLight(world, rw::Light::AMBIENT, 0.6f), *sun = addLight(world, rw::Light::DIRECTIONAL, 0.6f);

    // Cameras look along z with y up, and the model stands with z up: half a turn between the two, then down and aside.
    RwFrame *view = RwCameraGetFrame(camera);
    const RwV3d between = { 0, 1, 1 }, across = { 1, 0, 0 }, up = { 0, 0, 1 }, place = { -5.5f, -8.0f, 4.5f };
    RwFrameRotate(view, &between, 180.0f, rwREPLACE);
    RwFrameRotate(view, &across, -18.0f, rwPOSTCOMBINE);
    RwFrameRotate(view, &up, -34.0f, rwPOSTCOMBINE);
    RwFrameTranslate(view, &place, rwPOSTCOMBINE);
    RwFrameRotate(RpLightGetFrame(sun), &across, 140.0f, rwREPLACE);

    RwRGBA background = { 0, 0, 255, 255 };
    RwCameraClear(camera, &background, rw::CLEAR_COLOR | rw::CLEAR_DEPTH);
    RwCameraBeginUpdate(camera);
    RwRenderStateSet(rwSTATECULLMODE, reinterpret_cast<void *>(rw::CULL_BACK));
    RpClumpRender(clump);
    RwCameraEndUpdate(camera);

    const uint8_t *pixels = RwRasterLock(RwCameraGetRaster(camera), 0, rw::Raster::LOCK_READ);
    ASSERT_TRUE(pixels);
    RwImage *picture = RwImageAllocatePixels(RwImageCreate(WIDTH, HEIGHT, 24));
    std::copy(pixels, pixels + WIDTH * HEIGHT * 3, RwImageGetPixels(picture));
    RwRasterUnlock(RwCameraGetRaster(camera));
    if(const char *folder = getenv("PICTURES")) {
        std::filesystem::create_directories(folder);
        RtPNGImageWrite(picture, (std::string(folder) + "/show.png").c_str());
    }
    std::set<uint32_t> colors;
    int32_t numEmpty = 0;
    for(const uint8_t *p = RwImageGetPixels(picture), *end = p + WIDTH * HEIGHT * 3; p < end; p += 3) {
        colors.insert(p[0] << 16 | p[1] << 8 | p[2]);
        numEmpty += p[0] == 0 && p[1] == 0 && p[2] == 255;
    }
    EXPECT_GT(colors.size(), 1000u) << "flat colours: the textures are missing";
    EXPECT_TRUE(numEmpty > WIDTH * HEIGHT / 10 && numEmpty < WIDTH * HEIGHT * 9 / 10);
    RwImageDestroy(picture);

    RpClumpDestroy(clump);
    RwTexDictionaryDestroy(textures);
    for(RpLight *light : { sky, sun }) {
        RpWorldRemoveLight(world, light);
        RwFrame *frame = RpLightGetFrame(light);
        RpLightDestroy(light);
        RwFrameDestroy(frame);
    }
    RpWorldRemoveCamera(world, camera);
    RwRasterDestroy(RwCameraGetRaster(camera));
    RwRasterDestroy(RwCameraGetZRaster(camera));
    RwFrame *frame = RwCameraGetFrame(camera);
    RwCameraDestroy(camera);
    RwFrameDestroy(frame);
    RpWorldDestroy(world);
    RwEngineStop();
    RwEngineClose();
    RwEngineTerm();
}
