#include "TestData.h"
#include "TestStudio.h"
#include "core/files/FileMgr.h"
#include "core/game/Clock.h"
#include "core/game/Scene.h"
#include "extras/looks/CustomPipes.h"
#include "extras/looks/TweakTables.h"
#include "renderer/light/Lights.h"
#include "renderer/sky/TimeCycle.h"
#include "renderer/sky/Weather.h"
#include "rw/RwHelper.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

RwTexture *MakeTexture(const char *name, uint8_t red, uint8_t green, uint8_t blue) {
    const uint8_t pixel[4] = { red, green, blue, 255 };
    RwImage *image = RwImageCreate(2, 2, 32);
    RwImageAllocatePixels(image);
    for(int i = 0; i < 4; i++)
        memcpy(RwImageGetPixels(image) + i * 4, pixel, 4);
    RwRaster *raster = RwRasterCreate(2, 2, 32, int32_t(rw::Raster::TEXTURE) | rw::Raster::C8888);
    RwRasterSetFromImage(raster, image);
    RwImageDestroy(image);
    return RwTextureSetName(RwTextureCreate(raster), name);
}

// A white board of 2 x 2 m that faces south, with a little light of its own.
class Board {
public:
    explicit Board(const char *textureName, RwTexture *second = nullptr) {
        const uint32_t flags = RpGeometry::POSITIONS | RpGeometry::PRELIT | RpGeometry::NORMALS | RpGeometry::LIGHT |
                               RpGeometry::TEXTURED2;
        RpGeometry *geometry = RpGeometryCreate(4, 2, flags);
        RpMorphTarget *shape = RpGeometryGetMorphTarget(geometry, 0);
        for(int i = 0; i < 4; i++) {
            const float x = i == 1 || i == 2 ? 1.0f : -1.0f, z = i >= 2 ? 1.0f : -1.0f;
            RpMorphTargetGetVertices(shape)[i] = { x, 0.0f, z };
            RpMorphTargetGetVertexNormals(shape)[i] = { 0.0f, -1.0f, 0.0f };
            RpGeometryGetPreLightColors(geometry)[i] = { 64, 64, 64, 255 };
            RpGeometryGetVertexTexCoords(geometry, 1)[i] =
                RpGeometryGetVertexTexCoords(geometry, 2)[i] = { 0.5f, 0.5f };
        }
        RpMaterial *material = RpMaterialCreate();
        material->surfaceProps = { 0.0f, 1.0f, 0.0f }; // lit by nothing else; shines
        RwTexture *texture = MakeTexture(textureName, 255, 255, 255);
        RpMaterialSetTexture(material, texture);
        RwTextureDestroy(texture);
        if(second) {
            RpMatFXMaterialSetEffects(material, rw::MatFX::DUAL);
            rw::MatFX::get(material)->setDualTexture(second);
            RwTextureDestroy(second);
        }
        RpTriangle *triangles = RpGeometryGetTriangles(geometry);
        RpGeometryTriangleSetVertexIndices(geometry, &triangles[0], 0, 1, 2);
        RpGeometryTriangleSetVertexIndices(geometry, &triangles[1], 0, 2, 3);
        for(int i = 0; i < 2; i++)
            RpGeometryTriangleSetMaterial(geometry, &triangles[i], material);
        RpGeometryUnlock(geometry);
        m_atomic = RpAtomicCreate();
        RpAtomicSetGeometry(m_atomic, geometry, 0);
        RpAtomicSetFrame(m_atomic, RwFrameCreate());
        RpMaterialDestroy(material);
        RpGeometryDestroy(geometry);
    }
    ~Board() {
        RwFrame *frame = RpAtomicGetFrame(m_atomic);
        RpAtomicDestroy(m_atomic);
        RwFrameDestroy(frame);
    }
    operator RpAtomic *() { return m_atomic; }

private:
    RpAtomic *m_atomic;
};

class Looks : public testing::Test {
public:
    Looks() : m_before(std::filesystem::current_path()), m_studio(64, 64) {
        std::filesystem::current_path(TestData());
        CFileMgr::Initialise();
        Scene.world = RpWorldCreate(nullptr);
        EXPECT_TRUE(CustomPipes::CustomPipeInit());
        CClock::ms_nGameClockHours = 0;
        CClock::ms_nGameClockMinutes = CClock::ms_nGameClockSeconds = 0;
    }
    ~Looks() {
        CustomPipes::VehiclePipeSwitch = CustomPipes::RimlightEnable = 0;
        CustomPipes::LightmapEnable = CustomPipes::GlossEnable = 1;
        CWeather::WetRoads = 0.0f;
        CustomPipes::CustomPipeShutdown();
        RpWorldDestroy(Scene.world);
        Scene.world = nullptr;
        std::filesystem::current_path(m_before);
    }

    // The colour in the middle of the board, seen from that point.
    RwRGBA Draw(const char *name, RpAtomic *atomic, const RwV3d &eye = { 0.0f, -4.0f, 0.0f }) {
        m_studio.Take(name, eye, { 0.0f, 0.0f, 0.0f }, [atomic] { RpAtomicRender(atomic); });
        return m_studio.At({ 0.0f, 0.0f, 0.0f });
    }

private:
    std::filesystem::path m_before;
    TestStudio m_studio;
};

} // namespace

TEST_F(Looks, LightMapsAddTheirLightAtNight) {
    Board board("wall", MakeTexture("map", 255, 0, 0));
    CustomPipes::AttachWorldPipe(board);
    CustomPipes::LightmapEnable = 0;
    const RwRGBA off = Draw("lightmap_off", board);
    EXPECT_NEAR(off.red, 64, 2);
    EXPECT_NEAR(off.green, 64, 2);

    CustomPipes::LightmapEnable = 1;
    CustomPipes::LightmapMult = 0.5f;
    const RwRGBA on = Draw("lightmap_on", board);
    EXPECT_NEAR(on.red, 64 + 127, 3);
    EXPECT_NEAR(on.green, 64, 2);

    CClock::ms_nGameClockHours = 12;
    CClock::ms_nGameClockSeconds = 1; // values are kept for a second
    EXPECT_NEAR(Draw("lightmap_noon", board).red, 64, 2);
    CustomPipes::LightmapMult = 1.0f;
}

TEST_F(Looks, WetRoadsShineWhereOneLooksAlongThem) {
    Board road("street"), wall("bricks");
    const RwV3d turned = { 1.0f, 0.0f, 0.0f };
    for(RpAtomic *atomic : { static_cast<RpAtomic *>(road), static_cast<RpAtomic *>(wall) }) {
        RwFrameRotate(RpAtomicGetFrame(atomic), &turned, -90.0f, rwREPLACE);
        CustomPipes::AttachGlossPipe(atomic);
    }
    const RwV3d flat = { 0.0f, -4.0f, 0.4f }, above = { 0.0f, -0.4f, 4.0f };
    SetFogColour(255, 0, 0); // what lies low over the horizon
    const int dry = Draw("gloss_dry", road, flat).red;
    CWeather::WetRoads = 1.0f;
    const int wet = Draw("gloss_wet", road, flat).red;
    EXPECT_GT(wet, dry + 10);
    rw::SetRenderState(rw::GSALPHATEST, 1);
    EXPECT_EQ(Draw("gloss_two_passes", road, flat).red, wet) << "soft edges in two passes wet it only once";
    rw::SetRenderState(rw::GSALPHATEST, 0);
    EXPECT_LT(Draw("gloss_above", road, above).red, dry - 20) << "straight down one sees the ground, which is darker";
    EXPECT_NEAR(Draw("gloss_wall", wall, flat).red, dry, 2) << "has no gloss texture";
    CustomPipes::GlossEnable = 0;
    EXPECT_NEAR(Draw("gloss_off", road, flat).red, dry, 2);
    SetFogColour(0, 0, 0);
}

TEST_F(Looks, PaintMirrorsItsSurroundings) {
    Board board("paint");
    CustomPipes::AttachVehiclePipe(board);
    const int dull = Draw("paint_off", board).red;
    EXPECT_NEAR(dull, 64, 2);
    CustomPipes::VehiclePipeSwitch = 1;
    // All fog: what lies below the horizon is a third as bright.
    const int straight = Draw("paint_on", board).red, aslant = Draw("paint_aslant", board, { -4.0f, -0.5f, 0.0f }).red;
    EXPECT_NE(straight, dull);
    EXPECT_NE(aslant, straight) << "more of a mirror the flatter one looks";
}

TEST_F(Looks, PeopleHaveALightRim) {
    Board board("coat");
    CustomPipes::AttachRimPipe(board);
    const RwV3d aslant = { -4.0f, -0.3f, 0.0f };
    const int off = Draw("rim_off", board, aslant).red;
    CustomPipes::RimlightEnable = 1;
    EXPECT_GT(Draw("rim_on", board, aslant).red, off + 40);
    EXPECT_NEAR(Draw("rim_front", board).red, 64, 2);
    EXPECT_EQ(CustomPipes::MakeRimBlock(false).strength, 0.0f);
}

TEST_F(Looks, LampsNearAVehicleComeWithTwiceTheExponent) {
    LightsCreate(Scene.world);
    AddAnExtraDirectionalLight(Scene.world, 0.0f, 0.0f, 1.0f, 1.0f, 0.5f, 0.25f);
    RwCameraBeginUpdate(Scene.camera = CameraCreate(64, 64, false));
    const CustomPipes::VehicleBlock block = CustomPipes::MakeVehicleBlock();
    RwCameraEndUpdate(Scene.camera);
    EXPECT_EQ(block.lightDirections[1][2], -1.0f);
    EXPECT_EQ(block.lightDirections[1][3], 2.0f * CustomPipes::Power.Get());
    EXPECT_EQ(block.lampColours[0][1], 0.5f);
    EXPECT_EQ(block.lightDirections[2][3], 1.0f) << "off";
    EXPECT_EQ(block.lampColours[1][0], 0.0f);
    RemoveExtraDirectionalLights(Scene.world);
    CameraDestroy(Scene.camera);
    Scene.camera = nullptr;
    LightsDestroy(Scene.world);
}
