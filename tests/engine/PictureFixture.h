#pragma once

#include "metal/mtl.h"
#include "rw.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <filesystem>
#include <string>

using namespace rw;

const int32 WIDTH = 320, HEIGHT = 240; // of every picture

struct Pixel {
    uint8 r, g, b;
};

inline std::ostream &operator<<(std::ostream &out, const Pixel &p) {
    return out << int(p.r) << ' ' << int(p.g) << ' ' << int(p.b);
}

inline bool isNear(const Pixel &p, int r, int g, int b, int tolerance = 2) {
    return std::abs(p.r - r) <= tolerance && std::abs(p.g - g) <= tolerance && std::abs(p.b - b) <= tolerance;
}

// Draws with the real device and looks at the pixels that come out.
class PictureTest : public ::testing::Test {
protected:
    void *window = nullptr;
    World *world;
    Camera *camera;
    Image *picture = nullptr;
    static inline int numStarts; // of the device in this process

    PictureTest() {
        numStarts++;
        Engine::backend = &mtl::backend;
        Engine::init();
        registerMeshPlugin();
        registerNativeDataPlugin();
        registerAtomicRightsPlugin();
        registerMaterialRightsPlugin();
        registerHAnimPlugin();
        registerSkinPlugin();
        registerMatFXPlugin();
        mtl::registerVelocityPlugins();
        EngineOpenParams params = { &window, WIDTH, HEIGHT, "pictures" };
        EXPECT_TRUE(Engine::open(&params));
        EXPECT_TRUE(Engine::start());
        world = World::create();
        camera = Camera::create();
        camera->setFrame(Frame::create());
        camera->frameBuffer = Raster::create(WIDTH, HEIGHT, 0, Raster::CAMERA);
        camera->zBuffer = Raster::create(WIDTH, HEIGHT, 0, Raster::ZBUFFER);
        camera->setNearPlane(1.0f);
        camera->setFarPlane(100.0f);
        const V2d view = { 1.0f, 0.75f };
        camera->setViewWindow(&view);
        world->addCamera(camera);
    }

    ~PictureTest() {
        if(picture)
            picture->destroy();
        world->removeCamera(camera);
        camera->frameBuffer->destroy();
        camera->zBuffer->destroy();
        Frame *frame = camera->getFrame();
        camera->destroy();
        frame->destroy();
        world->destroy();
        Engine::stop();
        Engine::close();
        Engine::term();
    }

    // Draws a frame and keeps it; PICTURES names a folder for all pictures, to look at them.
    template <class Draw>
    void take(const char *name, Draw draw, RGBA background = { 0, 0, 0, 255 }) {
        camera->clear(&background, CLEAR_COLOR | CLEAR_DEPTH | CLEAR_STENCIL);
        camera->beginUpdate();
        draw();
        camera->endUpdate();
        mtl::mfxRequestOutputCapture();
        camera->showRaster(0);
        int32 width, height;
        const uint8 *pixels = nullptr;
        while(!(pixels = mtl::mfxOutputCapture(&width, &height)))
            ;
        if(picture)
            picture->destroy();
        picture = Image::create(width, height, 24);
        picture->allocate();
        memcpy(picture->pixels, pixels, size_t(width) * height * 3);
        if(const char *folder = getenv("PICTURES")) {
            std::filesystem::create_directories(folder);
            writePNG(picture, (std::string(folder) + "/" + name + ".png").c_str());
        }
    }

    Pixel at(int32 x, int32 y) const {
        const uint8 *p = picture->pixels + (y * picture->width + x) * 3;
        return { p[0], p[1], p[2] };
    }

    Light *addLight(int32 type, float32 brightness, const V3d &axis, float32 degrees) {
        Light *light = Light::create(type);
        light->setColor(brightness, brightness, brightness);
        light->setFrame(Frame::create());
        light->getFrame()->rotate(&axis, degrees, COMBINE_REPLACE);
        world->addLight(light);
        return light;
    }

    static void removeLight(World *world, Light *light) {
        world->removeLight(light);
        Frame *frame = light->getFrame();
        light->destroy();
        frame->destroy();
    }

    // A square of two metres that faces the camera at a distance of two.
    static Atomic *makeSquare(const RGBA &color, Texture *texture) {
        Geometry *geometry = Geometry::create(4, 2,
                                              Geometry::POSITIONS | Geometry::NORMALS | Geometry::LIGHT |
                                                  Geometry::TEXTURED | Geometry::MODULATE | Geometry::PRELIT);
        const V3d corners[4] = { { 1, 1, 2 }, { -1, 1, 2 }, { 1, -1, 2 }, { -1, -1, 2 } };
        const TexCoords texCoords[4] = { { 0, 0 }, { 1, 0 }, { 0, 1 }, { 1, 1 } };
        for(int32 i = 0; i < 4; i++) {
            geometry->morphTargets[0].vertices[i] = corners[i];
            geometry->morphTargets[0].normals[i] = { 0, 0, -1 };
            geometry->texCoords[0][i] = texCoords[i];
            geometry->colors[i] = { 0, 0, 0, 255 };
        }
        geometry->triangles[0] = { { 0, 2, 1 }, 0 };
        geometry->triangles[1] = { { 1, 2, 3 }, 0 };
        Material *material = Material::create();
        material->color = color;
        material->setTexture(texture);
        geometry->materialList.appendMaterial(material);
        material->destroy();
        geometry->calculateBoundingSphere();
        geometry->buildMeshes();
        Atomic *atomic = Atomic::create();
        atomic->setGeometry(geometry, 0);
        geometry->destroy();
        atomic->setFrame(Frame::create());
        return atomic;
    }

    static void destroy(Atomic *atomic) {
        Frame *frame = atomic->getFrame();
        atomic->destroy();
        frame->destroy();
    }

    // The letter F: no turn and no mirror image of it looks the same.
    static Texture *makeLetter(uint8 ink = 255, uint8 paper = 40) {
        const char *rows[8] = { "........", ".#####..", ".#......", ".####...",
                                ".#......", ".#......", ".#......", "........" };
        Image *image = Image::create(8, 8, 24);
        image->allocate();
        for(int32 i = 0; i < 64; i++)
            memset(image->pixels + i * 3, rows[i / 8][i % 8] == '#' ? ink : paper, 3);
        Texture *texture = Texture::create(Raster::createFromImage(image));
        image->destroy();
        return texture;
    }
};
