// Draws with the real device and looks at the pixels that come out.

#include "metal/mtl.h"
#include "rw.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <filesystem>

using namespace rw;

namespace {

const int32 WIDTH = 320, HEIGHT = 240;

struct Pixel {
    uint8 r, g, b;
};

std::ostream &operator<<(std::ostream &out, const Pixel &p) {
    return out << int(p.r) << ' ' << int(p.g) << ' ' << int(p.b);
}

bool isNear(const Pixel &p, int r, int g, int b, int tolerance = 2) {
    return std::abs(p.r - r) <= tolerance && std::abs(p.g - g) <= tolerance && std::abs(p.b - b) <= tolerance;
}

} // namespace

class PictureTest : public ::testing::Test {
protected:
    void *window = nullptr;
    World *world;
    Camera *camera;
    Image *picture = nullptr;

    PictureTest() {
        Engine::init();
        registerMeshPlugin();
        registerNativeDataPlugin();
        registerAtomicRightsPlugin();
        registerMaterialRightsPlugin();
        registerHAnimPlugin();
        registerSkinPlugin();
        registerMatFXPlugin();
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
        Geometry *geometry = Geometry::create(
            4, 2, Geometry::POSITIONS | Geometry::NORMALS | Geometry::LIGHT | Geometry::TEXTURED | Geometry::MODULATE);
        const V3d corners[4] = { { 1, 1, 2 }, { -1, 1, 2 }, { 1, -1, 2 }, { -1, -1, 2 } };
        const TexCoords texCoords[4] = { { 0, 0 }, { 1, 0 }, { 0, 1 }, { 1, 1 } };
        for(int32 i = 0; i < 4; i++) {
            geometry->morphTargets[0].vertices[i] = corners[i];
            geometry->morphTargets[0].normals[i] = { 0, 0, -1 };
            geometry->texCoords[0][i] = texCoords[i];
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
    static Texture *makeLetter() {
        const char *rows[8] = { "........", ".#####..", ".#......", ".####...",
                                ".#......", ".#......", ".#......", "........" };
        Image *image = Image::create(8, 8, 24);
        image->allocate();
        for(int32 i = 0; i < 64; i++)
            memset(image->pixels + i * 3, rows[i / 8][i % 8] == '#' ? 255 : 40, 3);
        Texture *texture = Texture::create(Raster::createFromImage(image));
        image->destroy();
        return texture;
    }
};

TEST_F(PictureTest, LetteringReadsTheRightWayRound) {
    Texture *letter = makeLetter();
    Atomic *square = makeSquare({ 255, 255, 255, 255 }, letter);
    Light *ambient = addLight(Light::AMBIENT, 1.0f, { 0, 0, 1 }, 0);
    take("letter", [&] { square->render(); }, { 0, 0, 200, 255 });
    // The square covers x 80 to 240 and y 40 to 200, a texel 20 by 20 pixels.
    EXPECT_TRUE(isNear(at(5, 120), 0, 0, 200)) << at(5, 120);
    EXPECT_GT(at(110, 170).r, 200) << "the stem reaches down on the left";
    EXPECT_LT(at(210, 170).r, 80);
    EXPECT_GT(at(190, 70).r, 200) << "the upper arm goes to the right";
    EXPECT_LT(at(190, 130).r, 80);
    removeLight(world, ambient);
    destroy(square);
    letter->destroy();
}

TEST_F(PictureTest, LightFallsByItsAngle) {
    Atomic *square = makeSquare({ 255, 255, 255, 255 }, nullptr);
    Light *sun = addLight(Light::DIRECTIONAL, 1.0f, { 0, 1, 0 }, 60);
    take("light", [&] { square->render(); });
    EXPECT_TRUE(isNear(at(160, 120), 127, 127, 127, 1)) << at(160, 120);
    removeLight(world, sun);
    destroy(square);
}

TEST_F(PictureTest, EditedGeometryIsDrawnAnew) {
    Atomic *square = makeSquare({ 255, 0, 0, 255 }, nullptr);
    Light *ambient = addLight(Light::AMBIENT, 1.0f, { 0, 0, 1 }, 0);
    take("before", [&] { square->render(); });
    EXPECT_TRUE(isNear(at(100, 120), 255, 0, 0)) << at(100, 120);
    Geometry *geometry = square->geometry;
    geometry->lock(Geometry::LOCK_VERTICES);
    for(int32 i = 0; i < 4; i++)
        geometry->morphTargets[0].vertices[i].x -= 1.0f; // to the right
    geometry->unlock();
    take("after", [&] { square->render(); });
    EXPECT_TRUE(isNear(at(100, 120), 0, 0, 0)) << at(100, 120);
    EXPECT_TRUE(isNear(at(300, 120), 255, 0, 0)) << at(300, 120);
    removeLight(world, ambient);
    destroy(square);
}

TEST_F(PictureTest, FlatShapes) {
    const auto vertex = [](float32 x, float32 y, uint8 r, uint8 g, uint8 b, uint8 a = 255) {
        return mtl::Im2DVertex{ x, y, 0.0f, 1.0f, r, g, b, a, 0.0f, 0.0f };
    };
    take("flat", [&] {
        SetRenderState(ZTESTENABLE, 0);
        mtl::Im2DVertex fan[] = { vertex(10, 10, 255, 0, 0), vertex(60, 10, 255, 0, 0), vertex(60, 60, 255, 0, 0),
                                  vertex(10, 60, 255, 0, 0) };
        im2d::RenderPrimitive(PRIM_TRIFAN, fan, 4);
        mtl::Im2DVertex strip[] = { vertex(70, 10, 0, 255, 0), vertex(70, 60, 0, 255, 0), vertex(120, 10, 0, 255, 0),
                                    vertex(120, 60, 0, 255, 0) };
        im2d::RenderPrimitive(PRIM_TRISTRIP, strip, 4);
        uint16 indices[] = { 0, 1, 2, 2, 1, 3 };
        for(mtl::Im2DVertex &v : strip)
            v.x += 60, v.g = 0, v.b = 255;
        im2d::RenderIndexedPrimitive(PRIM_TRILIST, strip, 4, indices, 6);
        mtl::Im2DVertex line[] = { vertex(10, 100.5f, 255, 255, 0), vertex(200, 100.5f, 255, 255, 0) };
        im2d::RenderLine(line, 2, 0, 1);

        // Half transparent over the red one, then added to the green one.
        SetRenderState(VERTEXALPHA, 1);
        for(mtl::Im2DVertex &v : fan)
            v = vertex(v.x, v.y + 25, 0, 0, 255, 128);
        im2d::RenderPrimitive(PRIM_TRIFAN, fan, 4);
        SetRenderState(DESTBLEND, BLEND_ONE);
        SetRenderState(SRCBLEND, BLEND_ONE);
        for(mtl::Im2DVertex &v : fan)
            v = vertex(v.x + 60, v.y, 100, 100, 100, 255);
        im2d::RenderPrimitive(PRIM_TRIFAN, fan, 4);
        // Nearly clear pixels fail the alpha test.
        for(mtl::Im2DVertex &v : fan)
            v.x += 60, v.a = 9;
        im2d::RenderPrimitive(PRIM_TRIFAN, fan, 4);
    });
    EXPECT_TRUE(isNear(at(20, 20), 255, 0, 0)) << at(20, 20);
    EXPECT_TRUE(isNear(at(80, 20), 0, 255, 0)) << at(80, 20);
    EXPECT_TRUE(isNear(at(140, 20), 0, 0, 255)) << at(140, 20);
    EXPECT_TRUE(isNear(at(100, 100), 255, 255, 0)) << at(100, 100);
    EXPECT_TRUE(isNear(at(20, 50), 127, 0, 128)) << at(20, 50);
    EXPECT_TRUE(isNear(at(80, 50), 100, 255, 100)) << at(80, 50);
    EXPECT_TRUE(isNear(at(140, 70), 0, 0, 0)) << at(140, 70);
    EXPECT_TRUE(isNear(at(9, 20), 0, 0, 0)) << "edges lie on pixels";
    EXPECT_TRUE(isNear(at(60, 20), 0, 0, 0));
}

TEST_F(PictureTest, RastersKeepTheirPixels) {
    Image *image = Image::create(4, 2, 32);
    image->allocate();
    for(int32 i = 0; i < 32; i++)
        image->pixels[i] = uint8(i * 7);
    Raster *raster = Raster::createFromImage(image);
    Image *copy = raster->toImage();
    ASSERT_TRUE(copy);
    EXPECT_EQ(memcmp(copy->pixels, image->pixels, 32), 0);
    copy->destroy();
    image->destroy();
    raster->destroy();

    raster = Raster::create(256, 64, 32, int32(Raster::TEXTURE) | Raster::C8888 | Raster::MIPMAP);
    EXPECT_EQ(raster->getNumLevels(), 9);
    ASSERT_TRUE(raster->lock(2, Raster::LOCK_READ));
    EXPECT_EQ(raster->width, 64);
    raster->unlock(2);
    EXPECT_EQ(raster->width, 256);
    raster->destroy();
}
